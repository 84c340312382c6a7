/*
 * Shows how a draft looks while a person still has to confirm it: a contradiction to settle, a
 * doubtful field, a missing one, and a footer that holds back the main button. Price and tick live
 * in the state and together decide whether that button can be pressed. The customer can be edited
 * too but has no part in that, and the project name is left to the browser's own input.
 */
import { useState } from "react";
import { Button } from "../../Button";
import { Field } from "../../Field";
import { Icon } from "../../icons/Icon";

export const title = "核对识别结果";

/** What the program read or guessed, to be checked before it counts. */
export function Section() {
  const [customer, setCustomer] = useState("启明小");
  // Kept as typed, and repeated as the amount and the total without being calculated or formatted.
  // While it is empty, the field has the class "lack".
  const [price, setPrice] = useState("");
  const [isChecked, setChecked] = useState(false);
  // Any text counts as a price here. With "12" and no tick the button stays disabled; ticking
  // enables it, and clearing the price disables it again.
  const isReady = isChecked && price !== "";
  return (
    <div className="card">
      <div className="stack" style={{ padding: "var(--s3) var(--s4)" }}>
        <div className="ask">
          <Icon name="warn" size={15} />
          <b>说明写 300，文件是 200，请确认按哪个</b>
          <Button small>按说明</Button>
          <Button small>按文件</Button>
        </div>
        <div className="cells">
          <Field label="项目名称">
            <input className="input" defaultValue="开学物料" />
          </Field>
          <Field label="客户单位" className="doubt" hint="请核对">
            <input className="input" value={customer} onChange={(event) => setCustomer(event.target.value)} />
          </Field>
          <Field label="单价（元）" className={price ? undefined : "lack"}>
            <input className="input" value={price} onChange={(event) => setPrice(event.target.value)} />
          </Field>
          <Field label="金额">
            <output className="num">{price || "待填写"}</output>
          </Field>
        </div>
        <div className="picks">
          {["128g 铜版纸", "157g 铜版纸"].map((paper) => (
            <label key={paper}>
              <input type="radio" name="paper" />
              {paper}
            </label>
          ))}
        </div>
      </div>
      <footer className="sign-off">
        <div className="ticks">
          <label className="check">
            <input type="checkbox" checked={isChecked} onChange={(event) => setChecked(event.target.checked)} />
            我已核对每行数量
          </label>
        </div>
        {!isReady && (
          <p className="stops">
            <Icon name="warn" size={15} />
            还不能带入：单价、勾选确认
          </p>
        )}
        <output>
          合计 <strong className="num">{price || "0.00"}</strong> 元
        </output>
        <div className="press">
          <Button kind="primary" icon="plus" disabled={!isReady}>
            带入开单
          </Button>
          <Button>换一份文件</Button>
        </div>
        <small>这里只是草稿。</small>
      </footer>
    </div>
  );
}
