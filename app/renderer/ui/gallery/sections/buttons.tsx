/*
 * Lays out the buttons in their kinds and both sizes, then disabled, as a link within a sentence,
 * and beside chips and choices. Nothing here keeps state or reacts to a press: it is all there to
 * be looked at.
 */
import { Button } from "../../Button";
import { Card } from "../../Card";
import { Icon } from "../../icons/Icon";
import { SegmentedControl } from "../../SegmentedControl";

export const title = "按钮";

/**
 * The text serves as the React key within a row, so it must differ from entry to entry. The first
 * entry passes no kind at all.
 */
const KINDS = [
  [undefined, "查看账本"],
  ["primary", "新开一单"],
  ["danger", "确认删除"],
  ["success", "收款"],
  ["ghost", "取消"],
] as const;

export function Section() {
  // Buttons with an icon alone carry an aria-label, as they have no text to be named by. The
  // segmented control is always given "month" and its handler does nothing. The classes "active"
  // and "on" are fixed, to show both looks of a choice.
  return (
    <Card>
      <div className="stack">
        {[false, true].map((small) => (
          <div className="row" key={String(small)}>
            {KINDS.map(([kind, text]) => (
              <Button key={text} kind={kind} small={small}>
                {text}
              </Button>
            ))}
            <Button small={small} kind="quick" icon="plus">
              记一笔
            </Button>
            <Button small={small} icon="excel">
              导出 Excel
            </Button>
            <Button small={small} icon="refresh" aria-label="刷新" />
            <Button small={small} kind="ghost" icon="more" aria-label="更多" />
          </div>
        ))}
        <div className="row">
          {KINDS.map(([kind, text]) => (
            <Button key={text} kind={kind} disabled title="当前离线，暂时不能保存">
              {text}
            </Button>
          ))}
          <span>
            取号失败，
            <Button kind="link">点此重试</Button>
          </span>
        </div>
        <div className="row">
          <SegmentedControl
            value="month"
            options={[
              { value: "today", label: "今天" },
              { value: "week", label: "近 7 天" },
              { value: "month", label: "本月" },
            ]}
            onChange={() => {}}
          />
          <span className="chip">2026-12-31 10:24</span>
          <button type="button" className="choice active">
            全部 <span className="count">128</span>
          </button>
          <button type="button" className="choice">
            黑白打印 <span className="count">36</span>
          </button>
          <button type="button" className="choice on">
            有标签：急件 <Icon name="close" size={12} />
          </button>
        </div>
      </div>
    </Card>
  );
}
