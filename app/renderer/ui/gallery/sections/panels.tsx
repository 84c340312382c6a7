/*
 * One floating list of customers serves three input fields. The panel's key is the row it stands
 * at: focus or the toggle opens it for a row, and a click on a name writes that name into the row
 * and closes the panel.
 */
import { useState } from "react";
import { AnchoredPanel, PanelToggle } from "../../AnchoredPanel";
import { Card } from "../../Card";
import { useAnchoredPanel } from "../../useAnchoredPanel";

export const title = "浮动面板";

/**
 * Each name is followed by its branch, so six names give twelve entries. They serve as React keys
 * and must differ.
 */
const CUSTOMERS = ["北京图文广告有限公司", "启明小学", "晨光设计", "城南装饰工程", "学府书店", "蓝天航空服务"].flatMap(
  (name) => [name, `${name}（分部）`],
);

export function Section() {
  const panel = useAnchoredPanel<number>();
  const [names, setNames] = useState(["", "", ""]);
  // Copies the list with one entry replaced, since React redraws only for a new array.
  const setName = (row: number, name: string) => setNames(names.map((old, index) => (index === row ? name : old)));
  return (
    <Card>
      <div className="form-grid">
        {names.map((name, row) => (
          <div className="input-group" key={row}>
            <input
              className="input"
              aria-label={`客户单位 ${row + 1}`}
              value={name}
              onFocus={(event) => panel.open(row, event.currentTarget)}
              onChange={(event) => setName(row, event.target.value)}
            />
            <PanelToggle label="展开客户单位" open={panel.isOpen(row)} onToggle={(field) => panel.toggle(row, field)} />
          </div>
        ))}
      </div>
      <AnchoredPanel panel={panel}>
        <div className="floating-body menu">
          {CUSTOMERS.map((name) => (
            <button
              key={name}
              type="button"
              className={name === names[panel.anchor?.key ?? 0] ? "active" : undefined}
              onClick={() => {
                // Tests the anchor and not its key: the first row has key 0, which would count as
                // false.
                if (panel.anchor) setName(panel.anchor.key, name);
                panel.close();
              }}
            >
              {name}
              <small>同行 · 010-5555 0123</small>
            </button>
          ))}
        </div>
      </AnchoredPanel>
    </Card>
  );
}
