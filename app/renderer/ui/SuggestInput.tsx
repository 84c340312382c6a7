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
import { isWholeName } from "../core/names/searchText";
import { isPersonal } from "../core/namesakes";
import { AnchoredPanel, PanelToggle } from "./AnchoredPanel";
import type { PanelShape } from "./panelPlacement";
import { expectAnew, typedAnew } from "./typedAnew";
import { useAnchoredPanel } from "./useAnchoredPanel";

export interface Suggestion {
  name: string;
  /** What tells it from others of a similar name. */
  detail?: string;
  /** Whoever types it means this one, whatever its name is. */
  code?: string;
}

interface Kind {
  /** Most texts are no name of the list: it shows only while somebody types, and Tab takes what is marked as well. */
  isFree?: boolean;
  /** With `isFree`: what is typed stands as it is, unless it is a whole code. */
  isLiteral?: boolean;
  /** Only a name of the list will do: Tab takes what is marked as well. */
  isBound?: boolean;
}

interface SuggestInputProps<Suggested extends Suggestion> extends Kind {
  label: string;
  /** What the arrow at its end does, for those who cannot see it. */
  toggleLabel?: string;
  listLabel?: string;
  value: string;
  onChange: (text: string) => void;
  /** Without it the picked name takes the place of the text. `isAssumed` for the one that was marked by itself. */
  onPick?: (suggestion: Suggested, isAssumed: boolean) => void;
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
  /** What the arrow at its end opens in place of the list, and the arrow down where nothing is offered. */
  other?: { isOpen: boolean; toggle: (field: HTMLElement) => void };
  onLeave?: () => void;
  input?: Pick<ComponentProps<"input">, "title" | "aria-invalid" | "onDoubleClick">;
  /** Stands before the arrow. */
  children?: ReactNode;
}

const isSame = (text: string, name: string) => name.trim().toLowerCase() === text.toLowerCase();
const isPartOf = (text: string, name: string) => name.toLowerCase().includes(text.toLowerCase());

/** Only a way to find a name: initials or a phone number, which nobody means to write down as one. */
const isShort = (text: string) => /^[\da-z]+$/i.test(text);

/** Where any text will do, capitals that are no part of the first name are a name of their own: LOGO, PS. */
const isShortFor = (text: string, name: string) =>
  /^[a-z][\da-z]+$/i.test(text) && (text === text.toLowerCase() || isPartOf(text, name));

/**
 * Whether a name is called what was typed, or has each word of it. One that only has its letters somewhere is another thing: a
 * binding of A4 for A4纸. So is one that only says it in brackets: a print on 封皮纸.
 */
function isNameFor(text: string, name: string): boolean {
  const plain = name.replace(/（.*?）/g, "");
  const hasWords = text.split(/\s+/).every((word) => word.length > 1 && isPartOf(word, plain));
  return hasWords || isPartOf(text, plain) || isPartOf(name.slice(0, 1), text);
}

/** The place of the one that is marked while somebody types, or −1: the name of a customer's contact may be that of somebody new. */
function meantPlace(text: string, suggestions: readonly Suggestion[], { isFree, isLiteral, isBound }: Kind): number {
  const [first] = suggestions;
  if (!first || !text) return -1;
  if (isFree) {
    const isMeant = !isLiteral && (isShort(text) ? isShortFor : isNameFor)(text, first.name);
    return isMeant || isSame(text, first.code ?? "") ? 0 : -1;
  }
  const places = [isSame, isWholeName, isPartOf].map((fits) => suggestions.findIndex(({ name }) => fits(text, name)));
  const found = places.find((place) => place >= 0);
  // Nobody new can be meant.
  if (isBound) return found ?? 0;
  if (found === undefined) return isShort(text) ? 0 : -1;
  const name = suggestions[found]?.name ?? "";
  // 陈建 is no beginning of 陈建国 but somebody else; 金石 is one of 金石监理.
  const lacksOne = name.startsWith(text) && name.length <= text.length + 1;
  return isPersonal(text) && isPersonal(name) && lacksOne ? -1 : found;
}

/**
 * A text field that offers known names. While somebody types, the one that is meant is marked, and Enter takes what is marked;
 * the last entry keeps the text as it is. Of several with the typed name Enter only points at the first.
 */
export function SuggestInput<Suggested extends Suggestion>(props: SuggestInputProps<Suggested>) {
  const { label, toggleLabel = `选择${label}`, value, onChange, onPick, suggest, emptyText, focusKey, shape } = props;
  const { isFree = false, isBound = false, other } = props;
  const panel = useAnchoredPanel<string>(shape);
  const isOpen = panel.isOpen(label);
  const suggestions = isOpen ? suggest() : [];
  const [active, setActive] = useState(-1);
  const [isTyped, setTyped] = useState(false);
  const text = value.trim();
  const isNamed = ({ name }: Suggestion) => name.trim() === text;
  const named = suggestions.filter(isNamed);
  // Without records nothing is looked for: "kg" is a unit of its own.
  const isSought = isTyped && onPick !== undefined && named.length === 0 && suggestions.length > 0 && text !== "";
  const offersText = isSought && !isBound && (isFree || !isShort(text));
  const count = suggestions.length + Number(offersText);
  const meant = isSought ? meantPlace(text, suggestions, props) : -1;
  const usual = meant < 0 && offersText ? suggestions.length : meant;
  const chosen = active < 0 ? usual : active;
  const field = useRef<HTMLDivElement>(null);
  const input = useRef<HTMLInputElement>(null);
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
  const pick = (suggestion: Suggested, isAssumed = false) => {
    panel.close();
    setTyped(false);
    expectAnew();
    if (onPick) onPick(suggestion, isAssumed);
    else onChange(suggestion.name);
  };
  /** From either end it goes on at the other: the text itself is one key away. */
  const pointAt = (place: number) => {
    const next = place < 0 ? count - 1 : place % count;
    setActive(next);
    panel.panelRef.current?.querySelectorAll('[role="option"]')[next]?.scrollIntoView({ block: "nearest" });
  };

  const pressed = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    const marked = suggestions[chosen];
    if (event.key === "ArrowDown" && other && suggestions.length === 0 && field.current) other.toggle(field.current);
    else if (event.key === "ArrowDown" && !isOpen) open();
    else if (event.key === "ArrowDown" && count > 0) pointAt(chosen + 1);
    else if (event.key === "ArrowUp" && count > 0) pointAt(chosen - 1);
    else if (event.key === "Enter" && marked) {
      pick(marked, active < 0);
      // The record is found, and the same key leads on.
      if (onPick) return;
    } else if (event.key === "Enter" && isTyped && onPick && named.length > 1) pointAt(suggestions.findIndex(isNamed));
    // The key leads on by itself.
    else if (event.key === "Tab" && (isFree || isBound) && marked) return pick(marked);
    else return;
    event.preventDefault();
  };
  const left = ({ relatedTarget, currentTarget }: FocusEvent) => {
    if (currentTarget.contains(relatedTarget)) return;
    setTyped(false);
    if (isOpen) panel.close();
    props.onLeave?.();
  };

  return (
    <div className="input-group" ref={field} onBlur={left}>
      <input
        ref={input}
        type="text"
        {...props.input}
        {...(!isFree && typedAnew)}
        className="input"
        role="combobox"
        aria-label={label}
        aria-expanded={isOpen}
        aria-controls={`list-${id}`}
        aria-autocomplete="list"
        aria-activedescendant={chosen < 0 ? undefined : `${id}-${chosen}`}
        autoComplete="off"
        placeholder={props.placeholder}
        maxLength={props.maxLength}
        value={value}
        onChange={(event) => {
          setActive(-1);
          open();
          setTyped(true);
          onChange(event.target.value);
        }}
        onClick={() => {
          // No other record is called as a part of the chosen name.
          if (isBound && !isTyped) expectAnew();
          if (!isFree) open();
        }}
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
            {offersText && (
              <button
                id={`${id}-${suggestions.length}`}
                type="button"
                role="option"
                aria-selected={chosen === suggestions.length}
                className={chosen === suggestions.length ? "as-typed active" : "as-typed"}
                tabIndex={-1}
                onClick={panel.close}
              >
                <span className="ellipsis">按原文录入「{text}」</span>
              </button>
            )}
          </div>
        </AnchoredPanel>
      )}
    </div>
  );
}
