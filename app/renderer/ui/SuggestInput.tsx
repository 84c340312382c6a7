import {
  type ComponentProps,
  type FocusEvent,
  type KeyboardEvent,
  type ReactNode,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { AnchoredPanel, PanelToggle } from "./AnchoredPanel";
import type { PanelShape } from "./panelPlacement";
import { useAnchoredPanel } from "./useAnchoredPanel";

export interface Suggestion {
  name: string;
  /** What tells it from others of a similar name. */
  detail?: string;
}

interface SuggestInputProps<Suggested extends Suggestion> {
  label: string;
  /** What the arrow at its end does, for those who cannot see it. */
  toggleLabel?: string;
  listLabel?: string;
  value: string;
  onChange: (text: string) => void;
  /** Without it the picked name takes the place of the text. */
  onPick?: (suggestion: Suggested) => void;
  /** Asked only while the list is open. */
  suggest: () => readonly Suggested[];
  /** Without it there is no list while nothing matches. */
  emptyText?: string;
  placeholder?: string;
  maxLength?: number;
  /** Whenever it changes, the field takes the focus. */
  focusKey?: string;
  /** Of the list, where the usual panel is too large: for units, groups, categories. */
  shape?: Partial<PanelShape>;
  /** Most texts are no name of the list: it shows while somebody types, and Enter takes only what it shows as chosen. */
  isFree?: boolean;
  /** What the arrow at its end opens in place of the list, and the arrow down where nothing is offered. */
  other?: { isOpen: boolean; toggle: (field: HTMLElement) => void };
  onLeave?: () => void;
  input?: Pick<ComponentProps<"input">, "title" | "aria-invalid" | "onDoubleClick">;
  /** Stands before the arrow. */
  children?: ReactNode;
}

const isPartOf = (text: string, name: string) => name.toLowerCase().includes(text.trim().toLowerCase());

/** Only a way to find a name: initials or a phone number, which nobody means to write down as one. */
const isShort = (text: string) => /^[\da-z]+$/i.test(text);

/**
 * Where any text will do: whether such a short way was typed for the first name of the list. Capitals that are no part of it
 * are a name of their own: LOGO, PS. So is the whole of a name.
 */
function isShortFor(typed: string, suggestions: readonly Suggestion[]): boolean {
  const [first] = suggestions;
  const text = typed.trim();
  if (!first || !/^[a-z][\da-z]+$/i.test(text) || suggestions.some(({ name }) => name.trim() === text)) return false;
  return text === text.toLowerCase() || isPartOf(text, first.name);
}

/**
 * A text field that offers known names. The arrow keys choose one, Enter takes it, or the first for initials that are part of
 * no name. For a part of a name Enter only points at the first with it: what was typed may be a name of its own. So may the
 * name of somebody's contact. Where any text will do, the list shows beforehand what Enter and Tab take.
 */
export function SuggestInput<Suggested extends Suggestion>(props: SuggestInputProps<Suggested>) {
  const { label, toggleLabel = `选择${label}`, value, onChange, onPick, suggest, emptyText, focusKey, shape } = props;
  const { isFree = false, other } = props;
  const panel = useAnchoredPanel<string>(shape);
  const isOpen = panel.isOpen(label);
  const suggestions = isOpen ? suggest() : [];
  const [active, setActive] = useState(-1);
  const chosen = active < 0 && isFree && isShortFor(value, suggestions) ? 0 : active;
  const field = useRef<HTMLDivElement>(null);
  const input = useRef<HTMLInputElement>(null);
  const isTyped = useRef(false);
  const id = useId();

  // Before the paint, and before the page would give the focus back to the button that was pressed last.
  useLayoutEffect(() => {
    if (focusKey) input.current?.focus();
  }, [focusKey]);

  const open = () => {
    if (isOpen || !field.current) return;
    setActive(-1);
    panel.open(label, field.current);
  };
  const pick = (suggestion: Suggested) => {
    panel.close();
    isTyped.current = false;
    if (onPick) onPick(suggestion);
    else onChange(suggestion.name);
  };
  const pointAt = (place: number) => {
    const next = Math.max(0, Math.min(place, suggestions.length - 1));
    setActive(next);
    panel.panelRef.current?.querySelectorAll('[role="option"]')[next]?.scrollIntoView({ block: "nearest" });
  };

  /** Whether records are offered and the text does not say which of them is meant. */
  const isOpenChoice = () => {
    const text = value.trim();
    const named = suggestions.filter(({ name }) => name === text);
    return (
      onPick !== undefined && !isFree && isTyped.current && text !== "" && suggestions.length > 0 && named.length !== 1
    );
  };
  const pressed = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    // Without records nothing is looked for by initials: "kg" is a unit of its own.
    const literal = suggestions.findIndex(({ name }) => !onPick || isFree || isPartOf(value, name));
    const meant = suggestions[chosen] ?? (literal < 0 && isShort(value) ? suggestions[0] : undefined);
    if (event.key === "ArrowDown" && other && suggestions.length === 0 && field.current) other.toggle(field.current);
    else if (event.key === "ArrowDown" && !isOpen) open();
    else if (event.key === "ArrowDown") pointAt(active + 1);
    else if (event.key === "ArrowUp" && isOpen) pointAt(active - 1);
    else if (event.key === "Enter" && meant) {
      pick(meant);
      // The record is found, and the same key leads on.
      if (onPick) return;
    } else if (event.key === "Enter" && literal >= 0 && isOpenChoice()) pointAt(literal);
    // Here the list shows one as chosen only when it is meant. The key leads on by itself.
    else if (event.key === "Tab" && isFree && meant) return pick(meant);
    else return;
    event.preventDefault();
  };
  const left = ({ relatedTarget, currentTarget }: FocusEvent) => {
    if (currentTarget.contains(relatedTarget)) return;
    isTyped.current = false;
    if (isOpen) panel.close();
    props.onLeave?.();
  };

  return (
    <div className="input-group" ref={field} onBlur={left}>
      <input
        ref={input}
        type="text"
        {...props.input}
        className="input"
        role="combobox"
        aria-label={label}
        aria-expanded={isOpen}
        aria-controls={`list-${id}`}
        aria-autocomplete="list"
        aria-activedescendant={suggestions[chosen] && `${id}-${chosen}`}
        autoComplete="off"
        placeholder={props.placeholder}
        maxLength={props.maxLength}
        value={value}
        onChange={(event) => {
          setActive(-1);
          open();
          isTyped.current = true;
          onChange(event.target.value);
        }}
        onClick={isFree ? undefined : open}
        onKeyDown={pressed}
        // Tab is let go in the field that it led to. The list stays closed when the focus only comes back from a dialog.
        onKeyUp={(event) => event.key === "Tab" && !isFree && open()}
      />
      {props.children}
      <PanelToggle
        label={toggleLabel}
        open={other ? other.isOpen : isOpen}
        onToggle={(element) => (other ? other.toggle(element) : panel.toggle(label, element))}
        tabIndex={-1}
      />
      {(suggestions.length > 0 || emptyText) && (
        <AnchoredPanel panel={panel}>
          <div
            className="floating-body menu suggestions"
            role="listbox"
            id={`list-${id}`}
            aria-label={props.listLabel ?? label}
          >
            {suggestions.length === 0 && <p className="muted">{emptyText}</p>}
            {suggestions.map((suggestion, index) => (
              <button
                key={index}
                id={`${id}-${index}`}
                type="button"
                role="option"
                aria-selected={index === chosen}
                className={index === chosen ? "active" : undefined}
                tabIndex={-1}
                onClick={() => pick(suggestion)}
              >
                <span className="ellipsis">{suggestion.name}</span>
                {suggestion.detail && <small className="ellipsis">{suggestion.detail}</small>}
              </button>
            ))}
          </div>
        </AnchoredPanel>
      )}
    </div>
  );
}
