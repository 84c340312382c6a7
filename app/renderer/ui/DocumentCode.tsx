interface DocumentCodeProps {
  code: string;
  /** Otherwise the mark of the computer that gave the number offline has a line of its own. */
  oneLine?: boolean;
}

/** "0005-2" has room enough. */
const SHORT = 10;

/** A document's number in a table cell. One that is too long loses its beginning: its end tells it from the others. */
export function DocumentCode({ code, oneLine = false }: DocumentCodeProps) {
  const mark = (!oneLine && code.length > SHORT && code.match(/-\w+$/)?.[0]) || "";
  return (
    <>
      <span className="document-code">
        <bdi>{code.slice(0, code.length - mark.length)}</bdi>
      </span>
      {mark && <small>{mark}</small>}
    </>
  );
}
