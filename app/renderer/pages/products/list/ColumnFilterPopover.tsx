import { useState } from "react";
import { AnchoredPanel } from "../../../ui/AnchoredPanel";
import { Button } from "../../../ui/Button";
import { Icon } from "../../../ui/icons/Icon";
import { SearchInput } from "../../../ui/SearchInput";
import type { AnchoredPanelControl } from "../../../ui/useAnchoredPanel";
import { usePagedList } from "../../../ui/usePagedList";

interface FilterButtonProps {
  label: string;
  /** Number of chosen values. */
  chosen: number;
  isOpen: boolean;
  onToggle: (button: HTMLElement) => void;
}

/** Opens the values of a column from its head. */
export const FilterButton = ({ label, chosen, isOpen, onToggle }: FilterButtonProps) => (
  <button
    type="button"
    className={chosen > 0 ? "panel-toggle active" : "panel-toggle"}
    aria-label={`筛选${label}`}
    aria-expanded={isOpen}
    title={chosen > 0 ? `${label}：已选 ${chosen} 项` : `按${label}筛选`}
    onClick={({ currentTarget }) => onToggle(currentTarget)}
  >
    <Icon name="filter" size={12} />
    {chosen > 0 && chosen}
  </button>
);

/** Placed below its button; the values scroll. */
export const FILTER_PANEL_SHAPE = { width: 260, height: 326, enoughBelow: 320, gap: 6 };

const BLANK = "（未填）";
const MOST_SEARCHED = 40;

interface ColumnFilterPopoverProps {
  panel: Pick<AnchoredPanelControl<unknown>, "anchor" | "panelRef" | "close">;
  label: string;
  options: readonly { value: string; count: number }[];
  selected: readonly string[];
  onChange: (selected: readonly string[]) => void;
}

/** The values of a column, of which the list shows those that are ticked; without a tick it shows all. */
export function ColumnFilterPopover({ panel, label, options, selected, onChange }: ColumnFilterPopoverProps) {
  const [search, setSearch] = useState("");
  const wanted = search.toLowerCase();
  const listed = options.filter(({ value }) => (value || BLANK).toLowerCase().includes(wanted));
  // Nearly every product may have a specification of its own.
  const { visible, hasMore, loadMore } = usePagedList(listed, search);
  return (
    <AnchoredPanel panel={panel}>
      <header>
        <b>{label}</b>
        <span className="spacer" />
        <Button kind="link" onClick={() => onChange([...new Set([...selected, ...listed.map(({ value }) => value)])])}>
          全选
        </Button>
        <Button kind="link" onClick={() => onChange([])}>
          清空
        </Button>
      </header>
      <SearchInput
        placeholder="搜索本列的值"
        value={search}
        onChange={(text) => setSearch(text.slice(0, MOST_SEARCHED))}
      />
      <div
        className="options"
        onScroll={({ currentTarget: { scrollTop, clientHeight, scrollHeight } }) => {
          if (hasMore && scrollTop + 2 * clientHeight > scrollHeight) loadMore();
        }}
      >
        {listed.length === 0 && <p className="muted">没有匹配的值</p>}
        {visible.map(({ value, count }) => (
          <label key={value}>
            <input
              type="checkbox"
              checked={selected.includes(value)}
              onChange={({ target }) =>
                onChange(target.checked ? [...selected, value] : selected.filter((each) => each !== value))
              }
            />
            <span className="ellipsis" title={value}>
              {value || BLANK}
            </span>
            <span className="num">{count}</span>
          </label>
        ))}
      </div>
      <footer>
        {selected.length > 0 ? `已选 ${selected.length} 项` : "未筛选（全部显示）"}
        <span className="spacer" />
        <Button small onClick={panel.close}>
          完成
        </Button>
      </footer>
    </AnchoredPanel>
  );
}
