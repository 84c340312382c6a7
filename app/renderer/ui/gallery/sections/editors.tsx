import { useState } from "react";
import { AmountInput } from "../../AmountInput";
import { Button } from "../../Button";
import { Card } from "../../Card";
import { Field } from "../../Field";
import { Icon } from "../../icons/Icon";
import { Modal } from "../../Modal";
import { NumberInput } from "../../NumberInput";
import { SuggestInput } from "../../SuggestInput";
import { Switch } from "../../Switch";

export const title = "编辑与设置";

const GROUPS = ["普通", "协议", "月结"];
const LABELS = ["老客户", "图纸", "急件", "同行", "学校"];

/** What is edited in a dialog, and settings that act at once. */
export function Section() {
  const [isEditing, setEditing] = useState(false);
  const [dark, setDark] = useState(false);
  return (
    <div className="page narrow">
      <Card title="显示" icon="eye" note="桌面版默认最佳性能">
        <div className="settings">
          <Switch label="深色主题" hint="深色界面夜间看店更舒适护眼" checked={dark} onChange={setDark} />
          <Field label="显示倍率" hint="2K / 4K 屏上字小就调到 125% / 150%，整个界面等比放大；只影响这台电脑">
            <select className="input">
              <option>100%</option>
            </select>
          </Field>
          <Field label="备份密码（可选）">
            <input className="input" type="password" placeholder="不填 = 明文备份" />
          </Field>
        </div>
        <p className="note">说明：桌面版始终以最佳性能渲染，动画与过渡完整保留。</p>
      </Card>
      <Card title="数据管理" icon="layers" note="本机缓存占用：12.34 MB">
        <dl className="facts">
          <div>
            <dt>单据数量</dt>
            <dd className="num">927 张</dd>
          </div>
          <div>
            <dt>最近备份时间</dt>
            <dd className="num">2026-12-28 18:30:12</dd>
          </div>
        </dl>
        <div className="told">
          <p>导出后请把文件存到 U 盘或另一台电脑。</p>
          <Button onClick={() => setEditing(true)}>编辑客户</Button>
        </div>
      </Card>
      <Card title="店铺与单据信息" icon="store" note="将显示在单据预览与导出的 PDF 上">
        <div className="work">
          <div className="editor">
            <Field label="店铺名称" hint="留空则界面左上角与单据上都不显示店名">
              <input className="input" defaultValue="晨光图文" />
            </Field>
            <Field label="门店名称">
              <input className="input" defaultValue="旗舰店" />
            </Field>
          </div>
          <footer className="save-bar">
            <span className="warn">有未保存的修改</span>
            <Button>还原</Button>
            <Button kind="primary" icon="save">
              保存店铺信息
            </Button>
          </footer>
        </div>
      </Card>
      {isEditing && <CustomerEditor onClose={() => setEditing(false)} />}
    </div>
  );
}

function CustomerEditor({ onClose }: { onClose: () => void }) {
  const [group, setGroup] = useState("月结");
  const [chosen, setChosen] = useState(["老客户", "图纸"]);
  const [rate, setRate] = useState(90);
  const [limit, setLimit] = useState("8000");
  const [onAccount, setOnAccount] = useState(true);
  const footer = (
    <>
      <Button onClick={onClose}>取消</Button>
      <Button kind="primary">保存</Button>
    </>
  );
  return (
    <Modal title="编辑客户" onClose={onClose} footer={footer}>
      <div className="editor">
        <Field className="w4" label="客户名称" hint="与单据上的客户单位保持一致，才能自动关联历史单据">
          <input className="input" defaultValue="恒远建筑设计院" />
        </Field>
        <Field label="客户等级">
          <select className="input">
            <option>VIP 客户</option>
          </select>
        </Field>
        <Field className="whole" label="其他联系人">
          <div className="sheet-box">
            <table className="data sheet" data-col-resize="off">
              <thead>
                <tr>
                  <th>姓名</th>
                  <th>手机</th>
                  <th aria-label="删除" style={{ width: "3rem" }} />
                </tr>
              </thead>
              <tbody>
                {["邓小璐", "梁工"].map((name) => (
                  <tr key={name}>
                    <td>
                      <input className="input" aria-label="姓名" defaultValue={name} />
                    </td>
                    <td>
                      <input className="input" aria-label="手机" defaultValue="010-5555 0143" />
                    </td>
                    <td>
                      <button type="button" className="cell-button remove" title="删除该联系人">
                        <Icon name="trash" size={15} />
                      </button>
                    </td>
                  </tr>
                ))}
              </tbody>
            </table>
          </div>
        </Field>
        <Field label="分组" hint="单选；建议 普通 / 协议 / 月结，也可自填">
          <SuggestInput
            label="分组"
            value={group}
            onChange={setGroup}
            suggest={() => GROUPS.map((name) => ({ name }))}
            shape={{ width: 180 }}
          />
        </Field>
        <Field className="w4" label="标签" hint="可多选；点一下切换，列表可按标签筛">
          <div className="choices">
            {LABELS.map((name) => {
              const isChosen = chosen.includes(name);
              return (
                <button
                  key={name}
                  type="button"
                  className={isChosen ? "choice active" : "choice"}
                  aria-pressed={isChosen}
                  onClick={() => setChosen(isChosen ? chosen.filter((each) => each !== name) : [...chosen, name])}
                >
                  {name}
                </button>
              );
            })}
          </div>
        </Field>
        <hr />
        <Field label="协议折扣率（%）" hint="9 折，开单时自动带出">
          <NumberInput label="协议折扣率（%）" value={rate} onChange={setRate} allowNegative={false} />
        </Field>
        <Field label="信用额度" hint="0 表示不限额度">
          <AmountInput label="信用额度" value={limit} onChange={setLimit} />
        </Field>
        <div className="whole">
          <Switch
            label="是挂账客户"
            hint="打开后，开单时默认推荐「记账并保存」"
            checked={onAccount}
            onChange={setOnAccount}
          />
        </div>
        <Field className="whole" label="备注">
          <textarea className="input" rows={2} />
        </Field>
        <label className="check whole">
          <input type="checkbox" defaultChecked />
          启用（停用后开单时不再推荐该客户）
        </label>
      </div>
    </Modal>
  );
}
