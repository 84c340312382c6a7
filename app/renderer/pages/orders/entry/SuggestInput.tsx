import { type FocusEvent, type KeyboardEvent, useEffect, useId, useRef, useState } from "react";
import { AnchoredPanel, PanelToggle } from "../../../ui/AnchoredPanel";
import { useAnchoredPanel } from "../../../ui/useAnchoredPanel";
import type { Suggestion } from "./customers";

interface SuggestInputProps {
  label: string;
  /** What the arrow at its end does, for those who cannot see it. */
  toggleLabel: string;
  value: string;
  onChange: (text: string) => void;
  onPick: (suggestion: Suggestion) => void;
  /** Asked only while the list is open. */
  suggest: () => readonly Suggestion[];
  emptyText: string;
  placeholder?: string;
  maxLength?: number;
  /** Whenever it changes, the field takes the focus. */
  focusKey?: string;
}

/** A text field that offers known names. The arrow keys choose one, Enter takes it. */
export function SuggestInput(props: SuggestInputProps) {
  const { label, toggleLabel, value, onChange, onPick, suggest, emptyText, placeholder, maxLength, focusKey } = props;
  const panel = useAnchoredPanel<string>();
  const isOpen = panel.isOpen(label);
  const suggestions = isOpen ? suggest() : [];
  const [active, setActive] = useState(-1);
  const field = useRef<HTMLDivElement>(null);
  const input = useRef<HTMLInputElement>(null);
  const id = useId();

  useEffect(() => {
    if (focusKey) input.current?.focus();
  }, [focusKey]);

  const open = () => {
    if (isOpen || !field.current) return;
    setActive(-1);
    panel.open(label, field.current);
  };
  const pick = (suggestion: Suggestion) => {
    panel.close();
    onPick(suggestion);
  };
  const move = (step: number) => {
    const next = Math.max(0, Math.min(active + step, suggestions.length - 1));
    setActive(next);
    panel.panelRef.current?.querySelectorAll('[role="option"]')[next]?.scrollIntoView({ block: "nearest" });
  };

  const pressed = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    const chosen = suggestions[active];
    if (event.key === "ArrowDown" && !isOpen) open();
    else if (event.key === "ArrowDown") move(1);
    else if (event.key === "ArrowUp" && isOpen) move(-1);
    else if (event.key === "Enter" && chosen) pick(chosen);
    else return;
    event.preventDefault();
  };
  const left = ({ relatedTarget, currentTarget }: FocusEvent) => {
    if (isOpen && !currentTarget.contains(relatedTarget)) panel.close();
  };

  return (
    <div className="input-group" ref={field} onBlur={left}>
      <input
        ref={input}
        type="text"
        className="input"
        role="combobox"
        aria-label={label}
        aria-expanded={isOpen}
        aria-controls={`list-${id}`}
        aria-autocomplete="list"
        aria-activedescendant={suggestions[active] && `${id}-${active}`}
        autoComplete="off"
        placeholder={placeholder}
        maxLength={maxLength}
        value={value}
        onChange={(event) => {
          setActive(-1);
          open();
          onChange(event.target.value);
        }}
        onClick={open}
        onKeyDown={pressed}
        // Tab is let go in the field that it led to. The list stays closed when the focus only comes back from a dialog.
        onKeyUp={(event) => event.key === "Tab" && open()}
      />
      <PanelToggle
        label={toggleLabel}
        open={isOpen}
        onToggle={(element) => panel.toggle(label, element)}
        tabIndex={-1}
      />
      <AnchoredPanel panel={panel}>
        <div className="floating-body menu suggestions" role="listbox" id={`list-${id}`} aria-label={label}>
          {suggestions.length === 0 && <p className="muted">{emptyText}</p>}
          {suggestions.map((suggestion, index) => (
            <button
              key={suggestion.name}
              id={`${id}-${index}`}
              type="button"
              role="option"
              aria-selected={index === active}
              className={index === active ? "active" : undefined}
              tabIndex={-1}
              onClick={() => pick(suggestion)}
            >
              <span className="ellipsis">{suggestion.name}</span>
              <small className="ellipsis">{suggestion.detail}</small>
            </button>
          ))}
        </div>
      </AnchoredPanel>
    </div>
  );
}
