import { type ComponentProps, type FormEvent, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { typedAnew } from "./typedAnew";
import { useRefusal } from "./useRefusal";

/** What a box makes of a text: the text to show, or the sentence that says why it is refused. */
export type ReadText = { text: string } | { refusal: string };

interface FiguresInputProps extends Omit<ComponentProps<"input">, "value" | "onChange"> {
  text: string;
  read: (typed: string) => ReadText;
  /** Gets what `read` has let through. */
  onText: (text: string) => void;
  /** Name under which the assistant finds the box. */
  field?: string;
}

const COMMA = /[,，]/;
const placeIn = ({ selectionStart, selectionEnd }: HTMLInputElement) => `${selectionStart} ${selectionEnd}`;

/**
 * A box for figures. What cannot be read never gets in: it leaves text and selection as they were, and the box says so. A
 * plain text field would lose the selected amount first, so that "-5" typed over 20 became 205.
 */
export function FiguresInput({ text, read, onText, field, className, ...input }: FiguresInputProps) {
  // What an input method is still putting together belongs to it until it is done.
  const [composed, setComposed] = useState<string>();
  const selection = useRef<[number, number]>([0, 0]);
  const restoring = useRef<ReturnType<typeof setTimeout>>(undefined);
  // What was typed up to here since a comma, or a sign that was refused: the box shows "1,28" as 1.28, which the next 0 makes
  // 1280, and without it "50+30" would make 5030.
  const pending = useRef<{ typed: string; place: string; refusal?: string }>(undefined);
  const { refuse, refusal } = useRefusal();

  const take = (box: HTMLInputElement, typed: string): boolean => {
    const result = read(typed);
    if ("refusal" in result) refuse(box, result.refusal);
    else onText(result.text);
    return !("refusal" in result);
  };

  const beforeInput = (event: FormEvent<HTMLInputElement> & { data?: string }) => {
    const box = event.currentTarget;
    if (composed !== undefined || !event.data) return;
    clearTimeout(restoring.current);
    const [before, after] = [box.value.slice(0, box.selectionStart ?? 0), box.value.slice(box.selectionEnd ?? 0)];
    const place = placeIn(box);
    const held = pending.current?.place === place ? pending.current.typed : undefined;
    const begun = (held ?? before) + event.data.replace(/[\r\n]+/g, "");
    const typed = begun + after;
    const result = read(typed);
    if (held === undefined && "text" in result && result.text === typed) return;
    event.preventDefault();
    if ("refusal" in result) {
      const isHeld = held !== undefined || /^[,，−+＋*＊×/-]$/.test(event.data);
      pending.current = isHeld ? { typed: begun, place, refusal: result.refusal } : undefined;
      refuse(box, result.refusal);
      // The browser still moves the caret after a sign that an input method hands over by itself, such as "，".
      const { selectionStart, selectionEnd } = box;
      restoring.current = setTimeout(() => {
        if (document.activeElement === box) box.setSelectionRange(selectionStart, selectionEnd);
      });
      return;
    }
    replaceText(box, before, after, result.text);
    if (COMMA.test(begun)) pending.current = { typed: begun, place: placeIn(box) };
  };

  return (
    <>
      <input
        type="text"
        autoComplete="off"
        {...input}
        {...typedAnew}
        className={className ? `input num ${className}` : "input num"}
        data-ai-field={field}
        value={composed ?? text}
        onFocus={(event) => {
          pending.current = undefined;
          typedAnew.onFocus(event);
        }}
        onBeforeInput={beforeInput}
        // Half of what was typed is missing: the key leads on when it is pressed again.
        onKeyDown={(event) => {
          const { refusal = "" } = pending.current ?? {};
          if (event.key !== "Enter" || !refusal) return;
          event.preventDefault();
          pending.current = undefined;
          refuse(event.currentTarget, refusal);
        }}
        onChange={({ target, nativeEvent }) => {
          pending.current = undefined;
          if ((nativeEvent as InputEvent).isComposing) setComposed(target.value);
          else take(target, target.value);
        }}
        onCompositionStart={({ currentTarget: { selectionStart, selectionEnd } }) => {
          selection.current = [selectionStart ?? 0, selectionEnd ?? 0];
        }}
        onCompositionEnd={({ currentTarget: box }) => {
          const typed = box.value;
          flushSync(() => setComposed(undefined));
          const isTaken = flushSync(() => take(box, typed));
          if (!isTaken) box.setSelectionRange(...selection.current);
          else if (COMMA.test(typed)) pending.current = { typed, place: placeIn(box) };
        }}
      />
      {refusal}
    </>
  );
}

/** Writes as typing does, so that Ctrl+Z takes it back, and only what differs, so that the caret stays. */
function replaceText(box: HTMLInputElement, before: string, after: string, text: string) {
  const fits = text.length >= before.length + after.length && text.startsWith(before) && text.endsWith(after);
  if (!fits) box.select();
  const added = fits ? text.slice(before.length, text.length - after.length) : text;
  if (added) document.execCommand("insertText", false, added);
  else if (box.selectionStart !== box.selectionEnd) document.execCommand("delete");
}
