import { useEffect, useRef } from "react";
import { AnchoredPanel } from "../../../ui/AnchoredPanel";
import { moveInMenu } from "../../../ui/moveInMenu";
import type { AnchoredPanelControl } from "../../../ui/useAnchoredPanel";

export const LINE_MENU_SHAPE = { width: 190, height: 240, enoughBelow: 190, gap: 2, endsWithField: true };

interface LineMenuProps {
  panel: AnchoredPanelControl<string>;
  name: string;
  place: number;
  /** The last place of the list. */
  last: number;
  /** Of the products that carry the name. */
  count: number;
  isBuiltin: boolean;
  onMove: (place: number) => void;
  onRename: () => void;
  onRemove: () => void;
}

/** What can be done with one name. */
export function LineMenu(props: LineMenuProps) {
  const { panel, name, place, last, count, isBuiltin, onMove, onRename, onRemove } = props;
  const menu = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const opener = document.activeElement;
    const box = menu.current;
    box?.querySelector<HTMLElement>("[role=menuitem]:enabled")?.focus();
    return () => {
      if (opener instanceof HTMLElement && (!document.activeElement || document.activeElement === document.body)) {
        opener.focus();
      }
    };
  }, []);

  const removal = (count > 0 && `删除（在用 ${count} 个）`) || (isBuiltin ? "不再推荐（从下拉隐藏）" : "删除");
  const items: [text: string, isDisabled: boolean, act: () => void, title?: string][] = [
    ["移到顶部", place === 0, () => onMove(0)],
    ["上移一位", place === 0, () => onMove(place - 1)],
    ["下移一位", place === last, () => onMove(place + 1)],
    ["移到底部", place === last, () => onMove(last)],
    isBuiltin
      ? ["改名（内置项不支持）", true, onRename, "内置项不能改名（默认货品目录锁定着它）"]
      : ["改名…", false, onRename],
    [removal, count > 0, onRemove, count > 0 ? "还有货品在用，先给它们改掉" : undefined],
  ];
  return (
    <AnchoredPanel panel={panel}>
      <div ref={menu} className="floating-body menu" role="menu" aria-label={`${name} 的操作`} onKeyDown={moveInMenu}>
        {items.map(([text, isDisabled, act, title]) => (
          <button
            key={text}
            type="button"
            role="menuitem"
            disabled={isDisabled}
            title={title}
            onClick={() => {
              panel.close();
              act();
            }}
          >
            {text}
          </button>
        ))}
      </div>
    </AnchoredPanel>
  );
}
