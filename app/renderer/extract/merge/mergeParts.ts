/*
 * Joins the extracts of several files into one order and gathers what the user must check.
 * mergeExtractParts lists the lines in file order, cuts them to the limit, and then looks for
 * repeated lines and differing customers. Single values are picked from the files by confidence or
 * by the first that has one, while lists are joined without duplicates. A single file takes the
 * same path but keeps its own totals.
 */
import type { ExtractNotes } from "../extractResult";
import { EXTRACT_MAX_ITEMS, EXTRACT_MAX_QUESTIONS } from "../limits";
import { coreCustomerName } from "../matching/customerMatch";
import type { ExtractBrief, ExtractQuestion, OrderExtract, OrderExtractItem } from "../orderExtract";
import type { ExtractPart } from "./drawingFallback";

// Several files of one customer become one order. Their totals are never added up: a document may repeat another.

const MOST_WARNINGS = 20;

export interface MergedExtract extends ExtractNotes {
  /**
   * Its items run in step with itemFileIds and itemFileNames: the same index means the same line
   * in all three, so none may be filtered or sorted alone.
   */
  extract: OrderExtract;
  /** The file of each line. */
  itemFileIds: string[];
  itemFileNames: string[];
}

/**
 * Keeps the first occurrence and its place, so texts stay in the order of the files.
 */
const distinct = <Value>(values: readonly Value[]) => [...new Set(values)];

/** The first of those with the highest confidence. */
const mostConfident = <Part extends { confidence: number }>(parts: readonly Part[]): Part | undefined =>
  [...parts].sort((a, b) => b.confidence - a.confidence)[0];

const highest = (parts: readonly { confidence: number }[]) => mostConfident(parts)?.confidence ?? 0;

export function mergeExtractParts(parts: readonly ExtractPart[]): MergedExtract {
  const extracts = parts.map(({ extract }) => extract);
  const [first] = extracts;
  if (!first) throw new Error("没有可合并的识别结果");
  const isMerged = parts.length > 1;
  const lines = parts.flatMap(({ fileId, fileName, extract }) =>
    extract.items.map((item) => ({ item, fileId, fileName })),
  );
  // The cut falls on the end of the joined list, so it is the last files that lose lines.
  const kept = lines.slice(0, EXTRACT_MAX_ITEMS);

  const alerts: string[] = [];
  const dropped = lines.length - kept.length;
  if (dropped > 0) {
    alerts.push(
      `多文件明细超过 ${EXTRACT_MAX_ITEMS} 行，本次只保留前 ${EXTRACT_MAX_ITEMS} 行，另有 ${dropped} 行没有带入。`,
    );
  }
  // Looks at the kept lines only: a repeat that was cut off needs no check by the user.
  const repeated = repeatedNames(kept);
  if (repeated.length > 0) {
    const names = repeated.slice(0, 5).join("、");
    alerts.push(`不同文件识别到相同明细：${names}；可能是同一段下单说明被重复使用，请核对后合并或删除。`);
  }
  const customers = otherCustomers(parts);
  // One name is the normal case, and files without any name do not count as another customer.
  if (customers.length > 1) {
    const names = customers.map(({ name, fileName }) => `「${name}」（${fileName}）`).join("、");
    alerts.push(`这些文件写着不同的客户：${names}；不是同一家请分开开单，否则都会记到一家名下。`);
  }

  const warnings = distinct(extracts.flatMap((extract) => extract.warnings));
  // The push goes to the fresh array that distinct made, not to the warnings of an extract.
  if (isMerged) warnings.push("多文件订单：合计请在表单里逐项核对，不要按文件合计直接相加");
  const totalsConfidence = highest(extracts.map(({ totals }) => totals));
  const brief = mergeBriefs(extracts.flatMap((extract) => extract.brief ?? []));
  const questions = mergeQuestions(extracts.flatMap((extract) => extract.questions ?? []));
  // Nameless customers are left out first, or one with a high confidence could push out a real
  // name. Phone and address come along from the same file, never mixed.
  const customer = mostConfident(extracts.map((extract) => extract.customer).filter(({ name }) => name !== ""));
  const sumOf = (key: "promptTokens" | "completionTokens") => extracts.reduce((sum, { usage }) => sum + usage[key], 0);

  // The cached flag is set only if every file's extract was cached, and a single image among the
  // files makes the whole source an image.
  return {
    extract: {
      docType: extracts.find(({ docType }) => docType !== "unknown")?.docType ?? "unknown",
      customer: customer ?? { name: "", phone: "", address: "", confidence: 0 },
      order: mergeOrderHeads(extracts),
      items: kept.map(({ item }) => item),
      totals: isMerged
        ? { amountCents: null, taxCents: null, depositCents: null, confidence: totalsConfidence }
        : first.totals,
      missing: distinct(extracts.flatMap((extract) => extract.missing)),
      warnings: warnings.slice(0, MOST_WARNINGS),
      source: extracts.some(({ source }) => source === "image") ? "image" : "text",
      usage: { promptTokens: sumOf("promptTokens"), completionTokens: sumOf("completionTokens") },
      ...(extracts.every(({ cached }) => cached) && { cached: true }),
      ...(brief && { brief }),
      ...(questions.length > 0 && { questions }),
    },
    itemFileIds: kept.map(({ fileId }) => fileId),
    itemFileNames: kept.map(({ fileName }) => fileName),
    notes: isMerged ? [`已合并 ${parts.length} 个文件的识别结果；整单合计以表单核对为准，不替你相加。`] : [],
    alerts,
  };
}

/**
 * Each field is looked up on its own, so the code may come from one file and the title from
 * another. The confidence is the highest of all heads, not that of the file which gave a field.
 */
function mergeOrderHeads(extracts: readonly OrderExtract[]): OrderExtract["order"] {
  const heads = extracts.map(({ order }) => order);
  const firstOf = (key: "code" | "businessDate" | "deliveryAt" | "title" | "remark") =>
    heads.map((head) => head[key].trim()).find((text) => text !== "") ?? "";
  return {
    code: firstOf("code"),
    businessDate: firstOf("businessDate"),
    deliveryAt: firstOf("deliveryAt"),
    title: firstOf("title"),
    remark: firstOf("remark"),
    confidence: highest(heads),
  };
}

/** One file for each customer; a name that lies in another is the same one, written shorter. */
function otherCustomers(parts: readonly ExtractPart[]) {
  const named: { name: string; key: string; fileName: string }[] = [];
  for (const { extract, fileName } of parts) {
    const name = extract.customer.name.trim();
    const key = coreCustomerName(name);
    // An empty key must stay out, because every text includes the empty one and all later
    // customers would pass for known. A name is compared with those listed so far, in both
    // directions: the longer may come first or second.
    if (key && !named.some((other) => other.key.includes(key) || key.includes(other.key))) {
      named.push({ name, key, fileName });
    }
  }
  return named;
}

/** Lines that stand in more than one file. */
function repeatedNames(lines: readonly { item: OrderExtractItem; fileId: string }[]): string[] {
  const files = new Map<string, string>();
  const repeated = lines.filter(({ item: { name, spec, qty, unit }, fileId }) => {
    // As JSON the four fields keep their borders, so "AB" with "C" does not equal "A" with "BC",
    // and a quantity that is null has a key too.
    const key = JSON.stringify([name, spec, qty, unit]);
    const seenIn = files.get(key);
    // Keeps the file that had the line first. Lines in files a, a, b therefore report only the
    // third: the second is a repeat within its own file.
    files.set(key, seenIn ?? fileId);
    return seenIn !== undefined && seenIn !== fileId;
  });
  return distinct(repeated.map(({ item }) => item.name));
}

export function mergeBriefs(briefs: readonly ExtractBrief[]): ExtractBrief | null {
  if (briefs.length === 0) return null;
  // A category of "unknown" must not win by its confidence over one that was recognized. The title
  // is chosen separately and may come from a brief of unknown category.
  const known = briefs.filter(({ category }) => category !== "unknown");
  return {
    category: mostConfident(known)?.category ?? "unknown",
    title: mostConfident(briefs.filter(({ title }) => title.trim() !== ""))?.title.trim() ?? "",
    requirements: distinct(briefs.flatMap(({ requirements }) => requirements)).slice(0, 8),
    unsupported: distinct(briefs.flatMap(({ unsupported }) => unsupported)).slice(0, 3),
    confidence: highest(briefs),
  };
}

/** Answers are kept by the question's id, and each file counts its own from the same start. */
function mergeQuestions(questions: readonly ExtractQuestion[]): ExtractQuestion[] {
  const merged: ExtractQuestion[] = [];
  for (const question of questions) {
    const text = question.question.trim();
    // The same question in two files is asked once, with the options of the first.
    if (!text || merged.some((kept) => kept.question.trim() === text)) continue;
    const isTaken = merged.some(({ id }) => id === question.id);
    // The suffix is the place among the kept questions: three different questions that all come as
    // q1 end as q1, q1-2 and q1-3.
    merged.push(isTaken ? { ...question, id: `${question.id}-${merged.length + 1}` } : question);
  }
  return merged.slice(0, EXTRACT_MAX_QUESTIONS);
}
