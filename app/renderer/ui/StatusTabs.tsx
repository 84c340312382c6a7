import type { KeyboardEvent } from "react";

interface StatusTabsProps<Key extends string> {
  tabs: readonly { key: Key; label: string; count?: number }[];
  value: Key;
  onChange: (key: Key) => void;
  ariaLabel: string;
  /** Name under which the assistant finds the strip. */
  anchor?: string;
}

/** The tab that a key leads to from the one at `index`, or nothing when the key is not for tabs. */
function tabAfterKey(key: string, index: number, count: number): number | undefined {
  if (key === "ArrowRight") return (index + 1) % count;
  if (key === "ArrowLeft") return (index + count - 1) % count;
  if (key === "Home") return 0;
  return key === "End" ? count - 1 : undefined;
}

/** A strip of tabs over a list. Arrow keys, Home and End select at once. */
export function StatusTabs<Key extends string>({ tabs, value, onChange, ariaLabel, anchor }: StatusTabsProps<Key>) {
  const selected = tabs.findIndex((tab) => tab.key === value);

  const selectByKey = (event: KeyboardEvent<HTMLElement>) => {
    if (selected < 0) return;
    const next = tabAfterKey(event.key, selected, tabs.length);
    const tab = next === undefined ? undefined : tabs[next];
    if (next === undefined || !tab) return;
    event.preventDefault();
    onChange(tab.key);
    event.currentTarget.querySelectorAll<HTMLElement>("[role=tab]")[next]?.focus();
  };

  return (
    <div className="table-tabs" role="tablist" aria-label={ariaLabel} data-ai-anchor={anchor} onKeyDown={selectByKey}>
      {tabs.map((tab, index) => (
        <button
          key={tab.key}
          type="button"
          role="tab"
          aria-selected={index === selected}
          // With nothing selected the first tab is the way in.
          tabIndex={index === Math.max(selected, 0) ? 0 : -1}
          className={index === selected ? "active" : undefined}
          onClick={() => onChange(tab.key)}
        >
          {tab.label}
          {tab.count !== undefined && <span className="count">{tab.count}</span>}
        </button>
      ))}
    </div>
  );
}
