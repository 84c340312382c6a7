import { useState } from "react";
import { AmountInput } from "../../AmountInput";
import { Button } from "../../Button";
import { Card } from "../../Card";
import { DateInput } from "../../DateInput";
import { Field } from "../../Field";
import { NumberInput } from "../../NumberInput";
import { SearchInput } from "../../SearchInput";
import { SmsCodeButton } from "../../SmsCodeButton";
import { Switch } from "../../Switch";
import { QtyExpressionInput } from "../../sheetCells";

export const title = "表单";

const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

export function Section() {
  const [qtyExpr, setQtyExpr] = useState("0.4*0.4");
  const [price, setPrice] = useState(12);
  const [copies, setCopies] = useState(0);
  const [balance, setBalance] = useState("0");
  const [day, setDay] = useState("2026-12-31");
  const [search, setSearch] = useState("");
  const [dark, setDark] = useState(true);
  const [codesFail, setCodesFail] = useState(false);

  return (
    <>
      <Card title="客户与制作信息" note="必填项只有经营项目">
        <div className="form-grid">
          <Field label="客户单位" hint="客户分组：同行">
            <input className="input" defaultValue="北京图文广告有限公司" />
          </Field>
          <Field label="联系电话">
            <input className="input num" type="tel" placeholder="手机或座机" />
          </Field>
          <Field label="交付时间" error="交付时间不能早于业务日期">
            <input className="input num" type="datetime-local" defaultValue="2026-12-31T18:00" />
          </Field>
          <Field label="结算方式">
            <select className="input">
              <option>微信</option>
              <option>月结挂账</option>
            </select>
          </Field>
          <Field label="计量明细">
            <QtyExpressionInput label="计量明细" value={qtyExpr} isWrong={false} onChange={setQtyExpr} />
          </Field>
          <Field label="数量">
            <input className="input num auto" readOnly value="0.16" />
          </Field>
          <Field label="金额小计">
            <input className="input num money" readOnly value="38.40" />
          </Field>
          <Field label="单据编号">
            <input className="input num" disabled value="GD2612310008" />
          </Field>
          <div className="whole">
            <Field label="制作要求">
              <textarea className="input" placeholder="如：双面彩印、覆膜、骑马钉、按样张颜色" />
            </Field>
          </div>
        </div>
      </Card>
      <Card title="数字、搜索、开关">
        <div className="form-grid">
          <Field label="实价">
            <NumberInput label="实价" value={price} onChange={setPrice} />
          </Field>
          <Field label="份数">
            <NumberInput label="份数" value={copies} onChange={setCopies} decimals={0} allowNegative={false} />
          </Field>
          <Field label="读到的数">
            <output data-testid="numbers" className="num">{`${price} / ${copies}`}</output>
          </Field>
          <Field label="下一单从空白开始">
            <Button onClick={() => setPrice(0)}>保存</Button>
          </Field>
          <Field label="期初余额" hint="留着填的原样：1.2.3 会标红，保存时拒绝，不会当成 0">
            <AmountInput label="期初余额" value={balance} onChange={setBalance} />
          </Field>
          <Field label="支出日期">
            <DateInput label="支出日期" value={day} onChange={setDay} />
          </Field>
          <Field label="验证码">
            <input className="input code" inputMode="numeric" placeholder="6 位数字" />
          </Field>
          <Field label="手机号">
            <input className="input num" placeholder="手机号" />
            <SmsCodeButton
              onRequest={async () => {
                await wait(300);
                if (codesFail) throw new Error("短信没有发出");
              }}
            />
          </Field>
          <SearchInput value={search} onChange={setSearch} placeholder="搜索客户名称 / 联系人 / 电话" />
          <Switch checked={dark} onChange={setDark} label="深色主题" hint="深色界面夜间看店更舒适护眼" />
          <Switch checked={codesFail} onChange={setCodesFail} label="短信发送失败" />
        </div>
      </Card>
    </>
  );
}
