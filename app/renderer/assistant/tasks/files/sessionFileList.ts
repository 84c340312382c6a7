import type { AnswerBlock, BlockFile } from "../../../cloud/ai/answerBlocks";
import { IS_LOCAL_EDITION } from "../../../core/edition";
import type { ContextFile } from "../../../parts/handoff/contextParts";
import type { SentContent, SessionFile } from "../../answers/fileRecords";

// The files of the conversation as a list.

const MOST_FILES = 5;

const isSameFile = (a: SessionFile, b: SessionFile) => a.name === b.name && a.size === b.size;
const partOf = ({ splitPages, splitTables }: SessionFile) => (splitPages ?? splitTables)?.join(",");
/** Two jobs that were cut out of one file. */
const areTwoParts = (a: SessionFile, b: SessionFile) =>
  partOf(a) !== undefined && partOf(b) !== undefined && partOf(a) !== partOf(b);
const isUnread = ({ status }: SessionFile) => status === "failed" || status === "deferred";

/** Keeps the first reading of each file; one that failed gives way to the next try. */
export function dedupeSessionFiles(items: readonly SessionFile[]): { kept: SessionFile[]; duplicates: SessionFile[] } {
  const kept = new Set<SessionFile>();
  for (const item of items) {
    const earlier = [...kept].filter((each) => isSameFile(each, item) && !areTwoParts(each, item));
    if (!earlier.every(isUnread)) continue;
    for (const each of earlier) kept.delete(each);
    kept.add(item);
  }
  return { kept: [...kept], duplicates: items.filter((item) => !kept.has(item)) };
}

/** The files by job, in the order in which the jobs came up. */
export function groupSessionFiles(items: readonly SessionFile[]): { label: string; files: SessionFile[] }[] {
  const groups = new Map<string, SessionFile[]>();
  for (const item of items) {
    const label = item.group || item.name;
    const files = groups.get(label);
    if (files) files.push(item);
    else groups.set(label, [item]);
  }
  return [...groups].map(([label, files]) => ({ label, files }));
}

/** Makes one job of the chosen files. What was read of them stays. */
export const mergeSessionFileGroup = (
  items: readonly SessionFile[],
  chosen: readonly SessionFile[],
  group = "合并文件组",
): SessionFile[] => items.map((item) => (chosen.some(({ id }) => id === item.id) ? { ...item, group } : item));

/** How many pages and tables the item has. */
export const countParts = ({ doc, pages = 0, tables = 0 }: SessionFile) =>
  doc
    ? { pages: doc.pages.length, tables: doc.tables.length }
    : { pages: Math.floor(pages), tables: Math.floor(tables) };

/** Whether there is something to part the file by. */
export function splittableParts(item: SessionFile): { pages: boolean; tables: boolean } {
  const { pages, tables } = countParts(item);
  return { pages: pages > 1, tables: tables > 1 };
}

/** What a question tells of the files: never their text. Nothing when there are none. */
export function sessionFileDigest(items: readonly SessionFile[]): ContextFile[] | undefined {
  const told = items.slice(-MOST_FILES).map(
    ({ name, kind, status, pages, tables, ocr, group, fields, summary }): ContextFile => ({
      name: name.slice(0, 60),
      kind,
      status,
      ...(pages && { pages }),
      ...(tables && { tables }),
      ...(ocr && { ocr }),
      ...(group && { group: group.slice(0, 20) }),
      ...(fields && { fields }),
      ...(summary && { summary }),
    }),
  );
  return told.length > 0 ? told : undefined;
}

const SENT_CONTENT: readonly [content: SentContent, name: string][] = [
  ["picture", "压缩后的图片"],
  ["text", "开头的文字"],
];

/** What has left this computer for the answers about the files, in words for the user. */
export function describeSent(items: readonly Pick<SessionFile, "name" | "sent">[]): string {
  if (IS_LOCAL_EDITION) return "文件只在本机解析，没有上传。";
  const sent = SENT_CONTENT.flatMap(([content, label]) => {
    const names = [...new Set(items.filter((item) => item.sent?.includes(content)).map(({ name }) => name))];
    return names.length > 0 ? `「${names.join("」「")}」${label}` : [];
  });
  if (sent.length === 0) return "文件只在本机解析；上云的只有文件名、页数、表数与 OCR 置信度，没有原文。";
  return `文件在本机解析；为了回答，${sent.join("、")}发给过云端，此外上云的只有文件名、页数、表数与 OCR 置信度。`;
}

/** The files as a card of an answer. */
export const fileGroupBlock = (items: readonly SessionFile[], title = "本次会话的附件"): AnswerBlock<"fileGroup"> => ({
  kind: "fileGroup",
  title,
  groups: groupSessionFiles(items).map(({ label, files }) => ({
    label: label.slice(0, 30),
    files: files.slice(0, MOST_FILES).map(
      ({ name, kind, status, pages, tables, ocr, summary }): BlockFile => ({
        name,
        kind,
        status,
        ...(pages && { pages }),
        ...(tables && { tables }),
        ...(ocr && { ocr }),
        ...(summary && { summary }),
      }),
    ),
  })),
  note: describeSent(items),
});
