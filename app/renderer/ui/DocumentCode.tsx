/** A document's number in a table cell. The mark of the computer that gave it offline has a line of its own. */
export function DocumentCode({ code }: { code: string }) {
  const mark = code.match(/-\w+$/)?.[0] ?? "";
  return (
    <>
      {code.slice(0, code.length - mark.length)}
      {mark && <small>{mark}</small>}
    </>
  );
}
