import "./release.css";

/** What is new, one line each. */
export const NoteList = ({ notes }: { notes: readonly string[] }) => (
  <ul className="release-notes">
    {notes.map((note, index) => (
      <li key={index}>{note}</li>
    ))}
  </ul>
);
