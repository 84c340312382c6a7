import { Button } from "../../ui/Button";
import { Field } from "../../ui/Field";
import { Icon } from "../../ui/icons/Icon";
import { Tag } from "../../ui/Tag";
import { Slip } from "./Slip";
import { Verdict } from "./Verdict";

export const title = "助手卡片的部件";

const LINES = [
  ["蓝图 A1", "复印打印", "A1", "1", "36", "6.00", "216.00"],
  ["幼儿园改造施工图（含结构、给排水、电气三个专业）.pdf", "文件下单", "A1+1/4", "1", "8", "", ""],
];

/** What the cards of a conversation are made of, as wide as the assistant's panel lets them be. */
export const Section = () => (
  <div className="row" style={{ alignItems: "flex-start" }}>
    {[370, 490, 760].map((width) => (
      <div key={width} className="stack" style={{ width }}>
        <Slip icon="order" title="开单草稿" detail="2 行" tag={<Tag tone="warn">等待店主复核</Tag>}>
          <table className="data lines stacks">
            <thead>
              <tr>
                <th>项目</th>
                <th>规格</th>
                <th className="num">计量</th>
                <th className="num">数量</th>
                <th className="num">单价</th>
                <th className="num">小计</th>
              </tr>
            </thead>
            <tbody>
              {LINES.map(([name, group, spec, measure, count, price, amount]) => (
                <tr key={name}>
                  <td>
                    <b>{name}</b> <small>· {group}</small>
                  </td>
                  <td>{spec}</td>
                  <td className="num">{measure}</td>
                  <td className="num">
                    {count} <small>张</small>
                  </td>
                  <td className={price ? "num" : "num open"}>{price || "待定价"}</td>
                  <td className="num">{amount || "-"}</td>
                </tr>
              ))}
            </tbody>
            <tfoot>
              <tr>
                <td colSpan={6}>
                  已定价合计 <strong className="num">216.00</strong> <small className="warn">另有 1 项待定价</small>
                </td>
              </tr>
            </tfoot>
          </table>
          <p className="risk bad">
            <Icon name="warn" size={14} />
            其中 1,860.00 已逾期。
          </p>
          <p className="risk">
            <Icon name="eye" size={14} />
            该客户当前还有未结 3,240.00。
          </p>
          <div className="ask">
            <Icon name="warn" size={14} />
            <b>缺价目：A1+1/4 · 8 张</b>
            <p>货品库里没有这个规格的价目。</p>
            <Button small kind="primary" icon="plus">
              帮我建价目
            </Button>
            <Button small>先留空</Button>
          </div>
          <p className="slip-note">这只是草稿。</p>
          <Verdict tone="warn">先处理上面的缺价项，再带入开单。</Verdict>
          <div className="slip-foot">
            <Button kind="ghost">收起草稿</Button>
          </div>
        </Slip>
        <Slip>
          <div className="cells">
            <Field label="日期">
              <input className="input num" type="date" defaultValue="2026-12-31" />
            </Field>
            <Field label="金额（元）">
              <input className="input num money" defaultValue="326.00" />
            </Field>
            <Field label="类别" className="doubt" hint="请核对">
              <input className="input" defaultValue="水电费" />
            </Field>
            <Field label="收款方" className="lack">
              <input className="input" />
            </Field>
            <Field label="账户" className="whole">
              <output>微信零钱</output>
            </Field>
          </div>
          <div className="choose">
            <label>
              <input type="radio" name={`order${width}`} defaultChecked />
              <span>
                <b>启明小学</b> <small>· GD2612290014 · 2026-12-29</small>
              </span>
              <Tag tone="ok">金额吻合</Tag>
              <small className="num">未结 ¥1,480.00 / 应收 ¥2,480.00</small>
            </label>
          </div>
          <Verdict tone="bad">还差：收款方</Verdict>
          <div className="slip-foot">
            <Button kind="primary" icon="check">
              确认记账
            </Button>
            <Button kind="ghost">收起草稿</Button>
          </div>
        </Slip>
        <Slip icon="pdf" title="开学物料清单.pdf" detail="812 KB" state="over">
          <dl className="cells">
            <div className="field">
              <dt>页数</dt>
              <dd className="num">3 页</dd>
            </div>
            <div className="field doubt">
              <dt>OCR 置信度</dt>
              <dd className="num">54%（偏低，请核对）</dd>
            </div>
          </dl>
          <ol className="steps">
            <li>
              <Icon name="check" size={14} />
              <span>打开「应收账款」</span>
            </li>
            <li className="bad">
              <Icon name="warn" size={14} />
              <span>指出「收款」</span>
              <small>没找到标记，可能当前页还没有这个字段</small>
            </li>
          </ol>
          <div className="slip-foot">
            <Button className="done" icon="check" disabled>
              已记账
            </Button>
          </div>
        </Slip>
      </div>
    ))}
  </div>
);
