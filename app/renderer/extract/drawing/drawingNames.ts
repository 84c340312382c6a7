import { trimmed } from "../../core/basics/texts";

// What a set of drawings is called: by the title block of its first sheet, else by its file.

const LONGEST_NAME = 40;

/** Where the title ends and the next entry of the title block begins. */
const TITLE_END = /图\s*号|比\s*例|日\s*期|设\s*计|制\s*图|绘\s*图|审\s*核|校\s*对|批\s*准|共\s*\d+\s*张|第\s*\d+\s*页/;

/** A title without what stands beside it; empty when nothing is left that could be one. */
export function cleanDrawingTitle(text: string): string {
  const [title = ""] = text.replace(/\s+/g, " ").trim().split(TITLE_END);
  const bare = title.replace(/^[\s:：\-—_·、,，.。]+|[\s:：\-—_·、,，.。;；]+$/g, "");
  return bare.length >= 2 && /[\p{Script=Han}A-Za-z]/u.test(bare) ? bare.slice(0, LONGEST_NAME) : "";
}

export function projectNameFromLines(lines: readonly string[]): string {
  for (const line of lines) {
    const title = cleanDrawingTitle(/(?:图名|工程名称|项目名称|项目名)\s*[:：](.*)/.exec(line)?.[1] ?? "");
    if (title) return title;
  }
  return "";
}

/** Marks that people add to a file's name when they change it. */
const COPY_MARK = /\s*[(（](?:\d{1,2}|副本|copy)[)）]$/i;
const STATE_MARK = /[-_\s]+(?:副本|copy|最终版|最终|定稿|最新版|最新|已修改)$/i;

export function drawingProjectName(fileName: string, titleText: string): string {
  const title = cleanDrawingTitle(titleText);
  if (title) return title;
  const name = trimmed(fileName.replace(/\.[a-z\d]{1,6}$/i, ""))
    .replace(COPY_MARK, "")
    .replace(STATE_MARK, "")
    .replace(/[-_\s·.]+$/, "");
  return name.slice(0, LONGEST_NAME) || "工程图纸";
}
