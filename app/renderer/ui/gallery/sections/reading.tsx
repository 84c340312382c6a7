/*
 * Draws a sample report from constants: a bar with the period, figures, a warning, two cards side
 * by side and a table of accounts. It holds no state, and the chosen period is a constant too.
 * AGES and COSTS feed the mapped figures and bars, while the other amounts are written straight
 * into the markup. Nothing is added up here, so amounts that belong together have to be changed
 * together.
 */
import { Button } from "../../Button";
import { Card } from "../../Card";
import { Figure, Figures } from "../../Figure";
import { Notice } from "../../Notice";
import { SegmentedControl } from "../../SegmentedControl";

export const title = "阅读页面";

/**
 * Label, amount, hint and share in percent. The amounts add up to the 69,561.21 of the first
 * figure and the counts to its 105 documents; 26,343.07 of that total is 38 percent. The order
 * matters, since the place in the list picks the class, age-1 to age-4. Without "as const" the
 * share would be typed as string or number.
 */
const AGES = [
  ["账龄 0–30 天", "26,343.07", "47 张未结单据", 38],
  ["账龄 31–60 天", "27,259.40", "38 张未结单据", 39],
  ["账龄 61–90 天", "12,191.84", "15 张未结单据", 18],
  ["账龄 90 天以上", "3,766.90", "5 张未结单据", 5],
] as const;

/**
 * The share is both printed and used as the bar's width. It is measured against 23,809.90, which
 * is turnover less purchases less net profit in the card beside it: 13,600.00 of that is 57
 * percent. These three rows make up 91 percent of it.
 */
const COSTS = [
  ["员工工资", "13,600.00", 57],
  ["房租", "6,800.00", 29],
  ["水电费", "1,286.40", 5],
] as const;

/**
 * Value and label are the same text, so the value given to the control must be spelled exactly
 * like one of these.
 */
const PERIODS = ["今天", "近 7 天", "本月"].map((label) => ({ value: label, label }));

/** A page to read scrolls as a whole: a line that governs it, figures, cards in two columns, lists. */
export function Section() {
  // The 16.8% beside the net profit is its part of the turnover, 13,276.08 of 78,890.13. In the
  // accounts table, index 3 marks the fourth name as switched off, so a new order of names moves
  // that mark to another account.
  return (
    <div className="page">
      <section className="card bar">
        <SegmentedControl value="本月" options={PERIODS} onChange={() => {}} />
        <span className="muted">
          统计区间：<span className="num">2026-12-01 ~ 2026-12-31</span>
        </span>
        <div className="end">
          <Button icon="excel">导出员工绩效</Button>
        </div>
      </section>
      <Figures deep>
        <Figure label="未结合计" value="69,561.21" hint="11 位客户 · 105 张单据" />
        <Figure label="逾期未结" tone="bad" value="34,996.90" hint="已超过各自账期的部分" />
        {AGES.map(([label, value, hint, share], index) => (
          <Figure
            key={label}
            label={label}
            value={value}
            hint={hint}
            meter={{ share, className: `age-${index + 1}` }}
          />
        ))}
      </Figures>
      <Notice tone="warn" actions={<Button small>一键按结算方式归集</Button>}>
        有 14 条历史流水还挂在「待分配账户」上，余额暂时都算在它名下。
      </Notice>
      <div className="halves">
        <Card title="利润分层" note="毛利 − 日常开销 = 净利润">
          <div className="sums ruled">
            <div className="sum">
              <span>营业额（应收）</span>
              <b className="num">78,890.13</b>
            </div>
            <div className="sum">
              <span>减：进货成本</span>
              <b className="num bad">−41,804.15</b>
            </div>
            <div className="sum result last">
              <span>净利润</span>
              <small>16.8%</small>
              <b className="num ok">13,276.08</b>
            </div>
          </div>
        </Card>
        <Card title="开销构成" note="按费用类别汇总">
          <ul className="shares">
            {COSTS.map(([name, amount, share]) => (
              <li key={name}>
                <span>{name}</span>
                <span className="meter">
                  <i style={{ width: `${share}%` }} />
                </span>
                <b className="num">{amount}</b>
                <small className="num">{share}%</small>
              </li>
            ))}
          </ul>
        </Card>
      </div>
      <Card list title="账户" note="余额按流水实时计算" actions={<Button small>刷新</Button>}>
        <div className="list-scroll">
          <table className="data one-line" data-col-resize="off">
            <thead>
              <tr>
                <th>账户名称</th>
                <th className="num">收入合计</th>
                <th className="num">支出合计</th>
                <th className="num">当前余额</th>
              </tr>
            </thead>
            <tbody>
              {["现金抽屉", "微信零钱", "对公账户", "支付宝"].map((name, index) => (
                <tr key={name} className={index === 3 ? "off" : undefined}>
                  <td>{name}</td>
                  <td className="num ok">7,750.00</td>
                  <td className="num bad">46.00</td>
                  <td className="num">
                    <b>9,704.00</b>
                  </td>
                </tr>
              ))}
            </tbody>
          </table>
        </div>
      </Card>
    </div>
  );
}
