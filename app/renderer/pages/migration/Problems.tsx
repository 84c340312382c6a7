import { Notice } from "../../ui/Notice";

/** More of them nobody reads here, and thousands would hold up the window; the list of problems has them all. */
const MOST_LINES = 200;

export const Problems = ({ tone, lines }: { tone: "bad" | "warn"; lines: readonly string[] }) =>
  lines.length > 0 && (
    <Notice tone={tone}>
      <ul className="problems">
        {lines.slice(0, MOST_LINES).map((line, index) => (
          <li key={index}>{line}</li>
        ))}
        {lines.length > MOST_LINES && <li>{`……还有 ${lines.length - MOST_LINES} 条，请下载问题清单查看`}</li>}
      </ul>
    </Notice>
  );
