/*
 * Lets the user type the order note or give it as a picture. Typed text goes straight to the
 * session, while a pasted or dropped picture goes to readNotePicture, and the session's state
 * brings back the text and a status line. While the session is busy, typing, pasting and dropping
 * are all held off.
 */
import type { ClipboardEvent } from "react";
import { useDropTarget } from "../../ui/useDropTarget";
import { ORDER_NOTE_MAX_CHARS } from "../limits";
import type { ExtractSession } from "../session/extractSession";
import type { ExtractState } from "../session/extractState";

const isPicture = ({ type }: { type: string }) => type.startsWith("image/");
/**
 * Looks at items and not at files, because a browser keeps the file list empty during a drag and
 * reveals just the kinds and types until the drop.
 */
const carriesPicture = ({ items }: DataTransfer) => [...items].some(isPicture);

/** The customer's wish in words. A screenshot of a chat may be pasted or dropped: its wishes are read into the note. */
export function OrderNote({ session, state }: { session: ExtractSession; state: ExtractState }) {
  const { note, busy, noteStatus } = state;
  // Takes the first picture and ignores the rest: of a text file and two screenshots, the first
  // screenshot alone is read.
  const read = (files: readonly File[]) => {
    const picture = files.find(isPicture);
    if (picture) void session.readNotePicture(picture);
  };
  const { isOver, target } = useDropTarget({ wants: carriesPicture, disabled: busy, onFiles: read });
  const paste = (event: ClipboardEvent) => {
    const pasted = [...event.clipboardData.files];
    // Returning before preventDefault leaves a paste without a picture to the textarea, so plain
    // text is still inserted as usual.
    if (busy || !pasted.some(isPicture)) return;
    event.preventDefault(); // a copied picture may bring its address as a text
    read(pasted);
  };
  return (
    <div className={isOver ? "intake-note over" : "intake-note"} onPaste={paste} {...target}>
      <OrderNoteBox value={note} onChange={session.setNote} disabled={busy} />
      {noteStatus && <p role="status">{noteStatus}</p>}
    </div>
  );
}

interface OrderNoteBoxProps {
  value: string;
  onChange: (note: string) => void;
  disabled: boolean;
}

const OrderNoteBox = ({ value, onChange, disabled }: OrderNoteBoxProps) => (
  <>
    <label>
      下单说明（选填）
      <textarea
        autoFocus
        className="input"
        aria-label="下单说明"
        placeholder="例：A3 彩色卡纸 2 份；A2 蓝图叠图 1 份；周五下午取"
        value={value}
        disabled={disabled}
        onChange={(event) => onChange(event.target.value)}
      />
    </label>
    <small>
      说明只用于本次识别，不写日志；可 Ctrl+V 粘贴微信截图（AI 只读制作要求，不读姓名电话）。
      <span className="num">{`${value.length}/${ORDER_NOTE_MAX_CHARS}`}</span>
    </small>
    {value.length >= ORDER_NOTE_MAX_CHARS && <small className="warn">已到 500 字上限，请精简说明或分多单填写。</small>}
  </>
);
