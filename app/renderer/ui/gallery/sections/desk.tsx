import { type ReactNode, useState } from "react";
import { formatMoney } from "../../../core/basics/numbers";
import { AmountInput } from "../../AmountInput";
import { Button } from "../../Button";
import { DateInput } from "../../DateInput";
import { Field } from "../../Field";
import { Icon } from "../../icons/Icon";
import { NumberInput } from "../../NumberInput";
import { SuggestInput } from "../../SuggestInput";
import { Tag } from "../../Tag";

export const title = "单据工作台";

const PRODUCTS = ["CAD蓝图，A1", "CAD白图，A3", "户内KT板", "黑白打印，A4，双面，70g（普通纸）"];
const suggest = (typed: string, names: readonly string[]) => () =>
  names.filter((name) => name.includes(typed)).map((name) => ({ name }));

/** A record with lines and a total: work at the left, at the right a rail that never leaves the window. */
export function Section() {
  const [count, setCount] = useState(5);
  const [prices, setPrices] = useState<Record<number, number>>({});
  const [day, setDay] = useState("2026-12-31 10:24");
  const [customer, setCustomer] = useState("金石监理");
  const [received, setReceived] = useState("");
  const lines = Array.from({ length: count }, (_, index) => ({ index, price: prices[index] ?? 4 + index }));
  const total = lines.reduce((sum, { price }) => sum + price * 12, 0);
  const due = formatMoney(total);

  return (
    <div className="frame-body">
      <div className="page fill desk">
        <header className="page-bar">
          <div>
            <span>单据编号</span>
            <b className="num">GD2612310009</b>
          </div>
          <div>
            <span>业务日期（精确到分钟）</span>
            <DateInput label="业务日期（精确到分钟）" withTime className="small" value={day} onChange={setDay} />
          </div>
          <div className="page-bar-end">
            <Button small kind="ghost" icon="refresh">
              重置
            </Button>
            <Button small kind="ghost" onClick={() => setCount(count === 5 ? 300 : 5)}>
              {count === 5 ? "三百行" : "五行"}
            </Button>
          </div>
        </header>
        <section className="card padded">
          <header className="card-head">
            <h2>客户与制作信息</h2>
            <small className="ellipsis">信用额度：原有未结 1,264.00，额度 3,000.00 元（账期 30 天）。</small>
          </header>
          <div className="form-grid">
            <Field tight label="客户单位" hint="客户分组：协议">
              <SuggestInput
                label="客户单位"
                value={customer}
                onChange={setCustomer}
                suggest={suggest(customer, ["金石监理", "金石装饰", "启明小学"])}
              />
            </Field>
            <Field tight label="联系电话">
              <input className="input num" defaultValue="010-5555 0128" />
            </Field>
            <Field tight label="本单联络" hint="这个单位来过：冯工、小邓、资料室、梁工…">
              <input className="input" defaultValue="冯工" />
            </Field>
          </div>
        </section>
        <section className="card lines">
          <header className="card-head">
            <h2>经营项目明细</h2>
            <small>共 {count} 行</small>
          </header>
          <div className="table-wrap sheet-scroll">
            <table className="data sheet" data-col-resize="off">
              <thead>
                <tr>
                  <th className="line-no" style={{ width: "4rem" }}>
                    #
                  </th>
                  <th>经营项目</th>
                  <th className="num" style={{ width: "7rem" }}>
                    数量<span className="auto-badge">自动</span>
                  </th>
                  <th className="num" style={{ width: "7rem" }}>
                    实价
                  </th>
                  <th className="num" style={{ width: "10rem" }}>
                    金额小计<span className="auto-badge">自动</span>
                  </th>
                  <th aria-label="删除" style={{ width: "3.5rem" }} />
                </tr>
              </thead>
              <tbody>
                {lines.map(({ index, price }) => (
                  <tr key={index}>
                    <td className="line-no num">{index + 1}</td>
                    <td>
                      <ProductCell first={PRODUCTS[index % PRODUCTS.length] ?? ""} />
                    </td>
                    <td className="num auto">12.00</td>
                    <td>
                      <NumberInput
                        label="实价"
                        value={price}
                        onChange={(next) => setPrices({ ...prices, [index]: next })}
                      />
                    </td>
                    <td className="num money">{formatMoney(price * 12)}</td>
                    <td>
                      <button type="button" className="cell-button remove" title="删除该行">
                        <Icon name="trash" size={15} />
                      </button>
                    </td>
                  </tr>
                ))}
              </tbody>
            </table>
            <footer className="sheet-foot">
              <Button kind="ghost" icon="plus" onClick={() => setCount(count + 1)}>
                增加空行
              </Button>
              <span className="spacer" />
              <ul className="legend">
                <li>白底 = 手动填写</li>
                <li className="auto">灰底 = 自动计算</li>
                <li className="money">绿底 = 本单金额</li>
              </ul>
            </footer>
          </div>
        </section>
        <aside className="rail">
          <section className="rail-body" aria-label="结算">
            <Sum label="明细合计">
              <b className="num">{due}</b>
            </Sum>
            <Sum label="折扣让利">
              <span className="num">−0.00</span>
            </Sum>
            <div className="due">
              <span>应收金额（实售）</span>
              <small>折扣已自动计入</small>
              <strong className="num">{due}</strong>
            </div>
            <div className="take">
              <Sum label="已收金额（毛，退款前）">
                <Tag>抹零依据</Tag>
              </Sum>
              <AmountInput label="已收金额" value={received} onChange={setReceived} />
              <small className="sum-hint" title="填 0 = 挂账；差额 ≤ 1.00 元自动抹零">
                填 0 = 挂账；差额 ≤ 1.00 元自动抹零
              </small>
            </div>
            <Sum label="未结金额">
              <b className="num bad">{due}</b>
            </Sum>
            <div className="pay-choice">
              <Field label="结算方式">
                <select className="input small">
                  <option>微信</option>
                </select>
              </Field>
              <Field label="收款账户">
                <select className="input small">
                  <option>微信零钱 · 前台收款码</option>
                </select>
              </Field>
            </div>
          </section>
          <footer className="rail-foot">
            <Button kind="primary" className="main">
              收款并保存
            </Button>
            <Button className="main">记账并保存</Button>
            <Button small>仅保存，继续开下一单</Button>
            <Button small>保存并预览单据</Button>
            <Button kind="link">查看上一张单据预览</Button>
            <output>
              应收<b className="num">{due}</b>未结<b className="num">{due}</b>
            </output>
          </footer>
        </aside>
      </div>
    </div>
  );
}

const Sum = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="sum">
    <span>{label}</span>
    {children}
  </div>
);

function ProductCell({ first }: { first: string }) {
  const [name, setName] = useState(first);
  return (
    <SuggestInput
      label="经营项目"
      value={name}
      onChange={setName}
      suggest={suggest(name, PRODUCTS)}
      shape={{ width: 300 }}
    />
  );
}
