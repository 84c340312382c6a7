import { RELEASE_NOTES } from "../../cloud/releaseNotes";
import { Modal } from "../../ui/Modal";
import { NoteList } from "./NoteList";

/** What every version of the program has brought. */
export const ReleaseNotesDialog = ({ onClose }: { onClose: () => void }) => (
  <Modal title="版本更新" onClose={onClose}>
    <div className="stack">
      {RELEASE_NOTES.map(({ version, date, items }) => (
        <section key={version}>
          <h4>
            v{version} {date && <small className="muted">{date}</small>}
          </h4>
          <NoteList notes={items} />
        </section>
      ))}
    </div>
  </Modal>
);
