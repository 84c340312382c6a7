import type { ReactNode } from "react";
import { APP_VERSION } from "../../core/edition";
import { NoteList } from "./NoteList";

interface UpdateNotesProps {
  latest: string;
  date?: string;
  notes: readonly string[];
  /** What becomes of the shop's data. */
  children: ReactNode;
}

/** The version in use, the newest one and what that brings. */
export const UpdateNotes = ({ latest, date, notes, children }: UpdateNotesProps) => (
  <div className="stack">
    <p>
      当前版本 <strong>v{APP_VERSION}</strong> · 最新版本 <strong>v{latest}</strong>
      {date && ` · ${date}`}
    </p>
    {notes.length > 0 ? <NoteList notes={notes} /> : <p>新版本已发布，升级后即可使用最新功能；账目数据不受影响。</p>}
    <p className="muted">{children}</p>
  </div>
);
