import { newId } from "../../../core/basics/ids";
import type { ParsedDoc } from "../../../documents/read/parsedDoc";
import type { OrderDraft } from "../../../extract/drafts/orderDraft";
import { cleanContextText } from "../../../parts/handoff/contextParts";
import type { FileReport, SessionFile, SessionFileFields, SessionFileKind } from "../../answers/fileRecords";
import { fileKindLabel, sessionFileKind } from "./attachments";

// How a file of the conversation is remembered, by what was found out about it.

const LONGEST_TEXT = 80;
const clip = (text: string | undefined, most = LONGEST_TEXT) => cleanContextText(text, most);

export const describeCounts = (kind: SessionFileKind, pages?: number, tables?: number) =>
  [fileKindLabel(kind), pages && `${pages} 页`, tables && `${tables} 张表`].filter(Boolean).join(" · ");

/** How sure the recognition of a text is, in whole percent; nothing when none was recognised. */
const ocrPercent = (confidence: unknown) =>
  typeof confidence === "number" && confidence > 0 ? Math.min(100, Math.max(1, Math.round(confidence))) : undefined;

export interface SessionFilePlace {
  group?: string;
  fields?: SessionFileFields;
}

const fileFacts = (file: File, group = file.name) => ({
  id: newId("sfile"),
  name: file.name || "未命名文件",
  kind: sessionFileKind(file),
  size: file.size,
  group: group || "未命名文件",
  file,
});

function describeReport(report: FileReport): string {
  if (report.kind === "pdf") {
    const { colorPages, bwPages, paperSize } = report;
    return `彩 ${colorPages} / 黑白 ${bwPages} 页${paperSize && ` · ${paperSize}`}`;
  }
  const { widthPx, heightPx, textChars } = report;
  return `${widthPx}×${heightPx}px${textChars > 0 ? ` · 识别 ${textChars} 字` : ""}`;
}

/** Whether the report is about this file. Customers send many a 平面图.pdf. */
export const isReportOf = ({ name, sizeBytes }: FileReport, file: Pick<SessionFile, "name" | "size">) =>
  file.name === name && file.size === sizeBytes;

/** The file as an answer about it has measured it; without the file itself it cannot be read again. */
export function sessionFileFromReport(
  file: File | undefined,
  report: FileReport,
  { group, fields }: SessionFilePlace = {},
): SessionFile {
  const name = report.name || file?.name || "未命名文件";
  return {
    id: newId("sfile"),
    name,
    kind: file ? sessionFileKind(file) : report.kind,
    size: file?.size ?? report.sizeBytes,
    status: "parsed",
    group: group || name,
    pages: report.kind === "pdf" ? report.pages : 1,
    tables: 0,
    ocr: report.kind === "image" ? ocrPercent(report.confidence) : undefined,
    fields,
    summary: clip(describeReport(report)),
    sent: report.sent,
    file,
  };
}

export const countsOf = (doc: ParsedDoc) => ({
  pages: doc.pages.length || undefined,
  tables: doc.tables.length || undefined,
});

export function sessionFileFromDoc(file: File, doc: ParsedDoc, group?: string): SessionFile {
  const facts = fileFacts(file, group);
  const { pages, tables } = countsOf(doc);
  return {
    ...facts,
    status: "parsed",
    pages,
    tables,
    ocr: ocrPercent(doc.metadata.ocrConfidence),
    summary: describeCounts(facts.kind, pages, tables),
    doc,
  };
}

/** A file that could not be read, or ("deferred") that another task takes. */
export const failedSessionFile = (
  file: File,
  message: string,
  { status = "failed", group }: { status?: "failed" | "deferred"; group?: string } = {},
): SessionFile => ({ ...fileFacts(file, group), status, error: clip(message) ?? "解析失败" });

/** What the conversation may tell of the draft that came with a file. */
export function draftFieldDigest({
  customerName,
  items,
  missing,
}: Pick<OrderDraft, "customerName" | "items" | "missing">): SessionFileFields | undefined {
  const customer = clip(customerName, 40);
  if (!customer && items.length === 0 && missing.length === 0) return undefined;
  return {
    ...(customer && { customer }),
    ...(items.length > 0 && { itemCount: items.length }),
    ...(missing.length > 0 && { missingCount: missing.length }),
  };
}
