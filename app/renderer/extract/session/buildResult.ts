import { todayDate } from "../../core/basics/dates";
import type { PriceBook } from "../../core/pricing/priceBook";
import type { Customer } from "../../core/records/customer";
import type { Product } from "../../core/records/product";
import type { ExtractNotes, ExtractSource } from "../extractResult";
import { buildWorkItems } from "../items/buildWorkItems";
import { findDuplicateFingerprint, loadFingerprints } from "../items/fingerprints";
import type { ExtractFileRef } from "../items/workItem";
import { mapExtractToDraft } from "../matching/extractDraft";
import { applyDrawingFallback, type ExtractPart } from "../merge/drawingFallback";
import { mergeExtractParts } from "../merge/mergeParts";
import type { ExtractFileEntry, ExtractRunResult } from "./extractState";
import { filesName, joinPreviews, summarizeSources } from "./fileTexts";

// All that was read of the files becomes one order for the review card.

/** What one file gave. */
export interface ReadFile extends ExtractNotes {
  part: ExtractPart;
  source: ExtractSource;
}

const DUPLICATE_MESSAGE = "可能重复开单：同一文件指纹 + 同一客户 + 同一天已有记录，请确认不是重复单。";

const refOf = ({ id, file, role, kindLabel, pageCount, hash }: ExtractFileEntry): ExtractFileRef => ({
  id,
  fileName: file.name,
  role,
  sizeBytes: file.size,
  kindLabel,
  ...(pageCount !== undefined && { pageCount }),
  ...(hash && { hash }),
});

export interface ResultInput {
  read: readonly ReadFile[];
  files: readonly ExtractFileEntry[];
  failureLines: readonly string[];
  note: string;
  priceBook: PriceBook | null;
  customers: readonly Customer[];
  products: readonly Product[];
}

export function buildResult(input: ResultInput): ExtractRunResult {
  const { read, files, failureLines, priceBook, customers, products } = input;
  const note = input.note.trim();
  const sources = read.map(({ source }) => source);
  const parts = read.map(({ part }) => part);
  const partFiles = read.map(({ part: { fileId, fileName }, source: { pageCount, pageSizeGroups } }) => {
    const entry = files.find(({ id }) => id === fileId);
    return {
      fileId,
      fileName,
      role: entry?.role ?? "source",
      pageCount: pageCount ?? entry?.pageCount ?? 0,
      pageSizeGroups,
    };
  });
  const fallback = applyDrawingFallback(parts, partFiles);
  const merged = mergeExtractParts(fallback.parts);
  const fileName = filesName(parts.map((part) => part.fileName));
  const mapped = mapExtractToDraft({ extract: merged.extract, customers, products, fileName });
  const refs = files.map(refOf);
  const { items, conflicts, warnings } = buildWorkItems({
    draftItems: mapped.draft.items,
    extractItems: merged.extract.items,
    archive: mapped.archive,
    products,
    files: refs,
    itemFileIds: merged.itemFileIds,
    note,
    priceBook,
  });

  // "第 1 页…" says nothing where there are several first pages.
  const told = (key: "notes" | "alerts") =>
    read.flatMap((one) => one[key].map((text) => (read.length > 1 ? `${one.part.fileName}：${text}` : text)));
  const date = merged.extract.order.businessDate || todayDate();
  const fileHashes = files.flatMap(({ hash }) => hash || []);
  const checkedCustomer = mapped.draft.customerName || merged.extract.customer.name;
  const made = findDuplicateFingerprint(loadFingerprints(), { fileHashes, customerName: checkedCustomer, date });
  return {
    mapped,
    source: summarizeSources(sources),
    notes: [...fallback.notes, ...told("notes"), ...merged.notes, ...warnings],
    alerts: [...fallback.alerts, ...told("alerts"), ...merged.alerts, ...failureLines],
    workItems: items,
    conflicts,
    itemFileIds: merged.itemFileIds,
    files: refs,
    textPreview: joinPreviews(sources.map(({ textPreview }) => textPreview)),
    imageUrl: files.find(({ kind, previewUrl }) => kind === "image" && previewUrl)?.previewUrl ?? "",
    fileHashes,
    date,
    checkedCustomer,
    duplicateMessage: made ? DUPLICATE_MESSAGE : null,
  };
}
