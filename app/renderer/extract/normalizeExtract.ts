/*
 * Turns a model's answer, which may have any shape, into an OrderExtract whose fields all have the
 * right type and lie within limits. normalizeOrderExtract walks through the answer and hands its
 * parts to a normalizer each, and these rest on small readers for texts, numbers, dates and fixed
 * words. A value that cannot be read becomes empty, null, 0 or "unknown" instead of an error. The
 * paths of some such values are collected as issues through the note function that is passed down.
 * Only an answer that is no plain object yields no extract.
 */
import { parseDate } from "../core/basics/dates";
import { asObject, isPlainObject } from "../core/basics/values";
import { isSummaryLabel } from "../documents/imports/listRows";
import { EXTRACT_MAX_ITEMS, EXTRACT_MAX_QUESTIONS } from "./limits";
import {
  BRIEF_CATEGORIES,
  type BriefCategory,
  DOC_TYPES,
  type DocType,
  type ExtractBrief,
  type ExtractQuestion,
  type OrderExtract,
  type OrderExtractItem,
} from "./orderExtract";

// A model wrote the answer: every member is checked before anything is made of it.

const LARGEST_CENTS = 1_000_000_000;

/**
 * Such characters are removed without a blank in their place, so "A4", a line break and "双面"
 * become "A4双面".
 */
const isControl = (char: string) => char < " " || char === "\x7f";

/** The text on one line, without its ends' blanks, cut to a length. */
export const cleanText = (value: unknown, maxChars: number) =>
  typeof value === "string"
    ? Array.from(value, (char) => (isControl(char) ? "" : char))
        .join("")
        .trim()
        .slice(0, maxChars)
    : "";

/** A number within its bounds, also out of a text such as "¥12"; null for any other value. */
function readWithin(value: unknown, min: number, max: number): number | null {
  // The empty text needs its own check, as Number would make it 0 and a field left blank would
  // become a real zero.
  if (value === "" || (typeof value !== "string" && typeof value !== "number")) return null;
  // Drops currency signs, commas and units: "1,234.5元" reads as 1234.5. What is left must still be
  // one number, so "3-5" gives null.
  const number = Number(typeof value === "string" ? value.replace(/[^\d.-]/g, "") : value);
  return Number.isFinite(number) && number >= min && number <= max ? number : null;
}

/**
 * The bounds are checked before rounding: with a least of 1, 0.6 gives null and not 1.
 */
export function clampInt(value: unknown, min: number, max: number): number | null {
  const number = readWithin(value, min, max);
  return number === null ? null : Math.round(number);
}

export function clampQty(value: unknown): number | null {
  // The lower bound makes a quantity of 0 null, that is unknown. Four decimals are kept, so
  // 1.23456 becomes 1.2346.
  const number = readWithin(value, 0.0001, 1_000_000);
  return number === null ? null : Math.round(number * 10_000) / 10_000;
}

/** 0 to 1 with two decimals; a number above 1 is a percentage. */
export function clampConfidence(value: unknown): number {
  // 85 becomes 0.85, and 250 is held at 1. A text like "80%" is no number to Number and gives 0,
  // as its sign is not stripped here.
  const number = Number(value);
  if (!Number.isFinite(number) || number <= 0) return 0;
  return Math.round(Math.min(1, number > 1 ? number / 100 : number) * 100) / 100;
}

export const isIsoDate = (text: string) => text.length === 10 && parseDate(text) !== undefined;

export function isDeliveryTime(text: string): boolean {
  // Takes a date alone or a date, one blank and a time such as 09:30. A second blank leaves a
  // third part and fails, and so do seconds.
  const [date = "", time, ...more] = text.trim().split(" ");
  return isIsoDate(date) && more.length === 0 && (time === undefined || /^([01]\d|2[0-3]):[0-5]\d$/.test(time));
}

/** Distinct texts, without empty ones. */
export function cleanTextList(value: unknown, maxCount: number, maxChars: number): string[] {
  if (!Array.isArray(value)) return [];
  const kept = new Set<string>();
  for (const entry of value) {
    // Counts the kept texts, so empty and repeated entries do not use up the limit.
    if (kept.size >= maxCount) break;
    const text = cleanText(entry, maxChars);
    if (text) kept.add(text);
  }
  return [...kept];
}

function normalizeWord<Word extends string>(
  value: unknown,
  words: readonly Word[],
  patterns: readonly [word: Word, pattern: RegExp][],
): Word | undefined {
  const text = typeof value === "string" ? value.trim().toLowerCase() : "";
  // An exact word wins over all patterns; after that the first pattern in the list decides. The
  // text is in lower case by then, so words and patterns must be written that way.
  return words.find((word) => word === text) ?? patterns.find(([, pattern]) => pattern.test(text))?.[0];
}

/**
 * The order matters where several fit: "送货订单" becomes a delivery because that row stands before
 * order. The broad words for an order therefore come last.
 */
const DOC_TYPE_WORDS: readonly [DocType, RegExp][] = [
  ["quote", /quot|报价/],
  ["delivery", /delivery|送货|配送/],
  ["invoice", /invoice|发票/],
  ["chat", /chat|聊天|微信/],
  ["handwritten", /hand|手写/],
  ["price_list", /price|价目/],
  ["order", /order|订单|施工|工单/],
];

export const normalizeDocType = (value: unknown): DocType =>
  normalizeWord(value, DOC_TYPES, DOC_TYPE_WORDS) ?? "unknown";

/**
 * Here too the first row that fits wins: "图纸扫描" is a drawing and not a scan. The last row is tied
 * to both ends, so that 其他 inside a longer text does not count.
 */
const BRIEF_WORDS: readonly [BriefCategory, RegExp][] = [
  ["drawing", /drawing|图纸|施工图|竣工图|平面图|蓝图|白图|工程图|cad|晒图/],
  ["bid", /bid|标书|投标|招标|技术标|商务标/],
  ["brochure", /brochure|画册|宣传册|样本|样册|图册/],
  ["poster", /poster|海报|展板|背胶|kt板/],
  ["banner", /banner|条幅|横幅|竖幅|绶带/],
  ["card", /card|名片|证卡|胸牌|工牌/],
  ["book", /book|书刊|书籍|画集|作品集|装订成书/],
  ["menu", /menu|菜单|价目表|菜谱|酒水单/],
  ["packaging", /packaging|包装|礼盒|纸袋|手提袋|盒子/],
  ["sticker", /sticker|不干胶|贴纸|标签|标贴/],
  ["display", /display|展架|易拉宝|拉网|背景板|桁架/],
  ["photo", /photo|照片|冲印|洗照片|证件照/],
  ["scan", /scan|扫描|复印/],
  ["seal", /seal|印章|刻章|公章|章子/],
  ["other", /^(?:其它|其他)$/],
];

export const normalizeBriefCategory = (value: unknown): BriefCategory =>
  normalizeWord(value, BRIEF_CATEGORIES, BRIEF_WORDS) ?? "unknown";

/** Nothing for a brief that says nothing. */
export function normalizeExtractBrief(value: unknown): ExtractBrief | undefined {
  const fields = asObject(value);
  const brief: ExtractBrief = {
    category: normalizeBriefCategory(fields.category),
    title: cleanText(fields.title, 80),
    requirements: cleanTextList(fields.requirements, 8, 80),
    unsupported: cleanTextList(fields.unsupported, 3, 100),
    confidence: clampConfidence(fields.confidence),
  };
  // The confidence does not count: a brief that holds nothing else is dropped as empty.
  const isEmpty = !brief.title && brief.requirements.length + brief.unsupported.length === 0;
  return isEmpty && brief.category === "unknown" ? undefined : brief;
}

const MOST_OPTIONS = 5;
/** Entries that are looked at: a long list of broken ones must not be searched for a good one. */
const QUESTIONS_READ = 6;

function normalizeOptions(value: unknown): ExtractQuestion["options"] {
  const options: ExtractQuestion["options"] = [];
  for (const entry of Array.isArray(value) ? value : []) {
    const fields = asObject(entry);
    const label = cleanText(fields.label, 30);
    // The label stands in for a missing value, so a model that lists labels only still gives
    // usable options.
    const option = { value: cleanText(fields.value, 40) || label, label };
    // Both are compared, since two options with one value could not be told apart in the answer,
    // nor two with one label on the screen.
    const isKnown = options.some((kept) => kept.value === option.value || kept.label === label);
    if (label && !isKnown && options.length < MOST_OPTIONS) options.push(option);
  }
  return options;
}

export function normalizeExtractQuestions(value: unknown): ExtractQuestion[] {
  const questions: ExtractQuestion[] = [];
  // The index is the place in the model's list: if the first entry is dropped, a second one
  // without an id still becomes q2.
  for (const [index, entry] of (Array.isArray(value) ? value : []).slice(0, QUESTIONS_READ).entries()) {
    if (questions.length >= EXTRACT_MAX_QUESTIONS) break;
    const fields = asObject(entry);
    const question = cleanText(fields.question, 80);
    const options = normalizeOptions(fields.options);
    // With fewer than two usable options there is nothing to choose, so the question goes, even if
    // it would allow a custom answer.
    if (!question || options.length < 2 || questions.some((kept) => kept.question === question)) continue;
    questions.push({
      id: cleanText(fields.id, 24) || `q${index + 1}`,
      question,
      options,
      allowCustom: fields.allowCustom !== false,
      required: fields.required === true,
    });
  }
  return questions;
}

/**
 * Tells a field that was left out, which is no issue, from one that holds something unusable; 0
 * and false count as given.
 */
const isGiven = (value: unknown) => value !== undefined && value !== null && value !== "";

/** What an answer was worth; the issues are the paths of what had to be dropped. */
export interface NormalizedExtract {
  /** Nothing when the answer is none at all. */
  extract?: OrderExtract;
  /**
   * An extract may come along with issues; only "root" stands for an answer that gave none.
   */
  issues: string[];
  /** Lines beyond the most that an order takes. */
  droppedItems: number;
}

export function normalizeOrderExtract(answer: unknown): NormalizedExtract {
  if (!isPlainObject(answer)) return { issues: ["root"], droppedItems: 0 };
  const issues: string[] = [];
  const note = (isWrong: boolean, path: string) => {
    if (isWrong) issues.push(path);
  };

  const docType = normalizeDocType(answer.docType);
  // A model that says "unknown" itself, in whatever case, is not at fault; only a word that
  // nothing recognizes is noted.
  note(isGiven(answer.docType) && docType === "unknown" && !/^unknown$/i.test(String(answer.docType)), "docType");
  const customer = normalizeCustomer(answer.customer, note);
  const order = normalizeOrderHead(answer.order, note);
  const listed = Array.isArray(answer.items) ? answer.items : [];
  note(isGiven(answer.items) && !Array.isArray(answer.items), "items");
  note(listed.length > EXTRACT_MAX_ITEMS, "items.length");
  // The cut comes before the lines are read, so nameless lines and sums use up places too. The
  // index is that of the model's list, and a path such as items[3].name still points there after
  // others were left out.
  const items = listed.slice(0, EXTRACT_MAX_ITEMS).flatMap((item, index) => normalizeItem(item, index, note));
  note(isGiven(answer.source) && answer.source !== "text" && answer.source !== "image", "source");

  const totals = asObject(answer.totals);
  const usage = asObject(answer.usage);
  const brief = normalizeExtractBrief(answer.brief);
  const questions = normalizeExtractQuestions(answer.questions);
  const extract: OrderExtract = {
    docType,
    customer,
    order,
    items,
    totals: {
      amountCents: readCents(totals.amountCents),
      taxCents: readCents(totals.taxCents),
      depositCents: readCents(totals.depositCents),
      confidence: clampConfidence(totals.confidence),
    },
    missing: cleanTextList(answer.missing, 20, 60),
    warnings: cleanTextList(answer.warnings, 20, 80),
    source: answer.source === "image" ? "image" : "text",
    usage: { promptTokens: readTokens(usage.promptTokens), completionTokens: readTokens(usage.completionTokens) },
    ...(answer.cached === true && { cached: true }),
    ...(brief && { brief }),
    ...(questions.length > 0 && { questions }),
  };
  // With three lines too many, droppedItems is 3 and the issues hold "items.length". Lines left
  // out for lack of a name are not counted here.
  return { extract, issues, droppedItems: Math.max(0, listed.length - EXTRACT_MAX_ITEMS) };
}

type Note = (isWrong: boolean, path: string) => void;

/**
 * The value is taken as cents already: "¥1,250" gives 1250 cents. A negative amount or one above
 * the limit gives null.
 */
const readCents = (value: unknown) => clampInt(value, 0, LARGEST_CENTS);
/**
 * Falls back to 0 and not null, so that token counts can be added up when files are merged.
 */
const readTokens = (value: unknown) => clampInt(value, 0, 100_000_000) ?? 0;

function normalizeCustomer(value: unknown, note: Note): OrderExtract["customer"] {
  const { name, phone, address, confidence } = asObject(value);
  // Only a name of the wrong type is noted; an unusable phone or address just becomes empty.
  note(isGiven(name) && typeof name !== "string", "customer.name");
  return {
    name: cleanText(name, 60),
    phone: cleanText(phone, 20),
    address: cleanText(address, 100),
    confidence: clampConfidence(confidence),
  };
}

function normalizeOrderHead(value: unknown, note: Note): OrderExtract["order"] {
  const { code, businessDate, deliveryAt, title, remark, confidence } = asObject(value);
  // A date must fit exactly, blanks included, while the delivery time is allowed blanks at its
  // ends and is trimmed.
  const date = typeof businessDate === "string" && isIsoDate(businessDate) ? businessDate : "";
  const delivery = typeof deliveryAt === "string" && isDeliveryTime(deliveryAt) ? deliveryAt.trim() : "";
  // A given date that was refused is noted, so an empty field in the result can be told from one
  // the model never filled.
  note(isGiven(businessDate) && !date, "order.businessDate");
  note(isGiven(deliveryAt) && !delivery, "order.deliveryAt");
  return {
    code: cleanText(code, 40),
    businessDate: date,
    deliveryAt: delivery,
    title: cleanText(title, 60),
    remark: cleanText(remark, 120),
    confidence: clampConfidence(confidence),
  };
}

/** A line without a name is left out, and so is the sum below the lines: it would double the order. */
function normalizeItem(value: unknown, index: number, note: Note): OrderExtractItem[] {
  const fields = asObject(value);
  const name = cleanText(fields.name, 80);
  note(!name, `items[${index}].name`);
  // A nameless line has been noted by now, but a summary line goes without an issue, as leaving it
  // out is no loss.
  if (!name || isSummaryLabel(name)) return [];
  const cents = (key: "unitPriceCents" | "amountCents") => {
    const price = readCents(fields[key]);
    // Stricter than isGiven: an empty text counts as a wrong price here, and only null or a
    // missing field passes without a note.
    note((fields[key] ?? null) !== null && price === null, `items[${index}].${key}`);
    return price;
  };
  // One line or none comes back as a list, which the caller's flatMap joins. Sizes start at 1 mm,
  // so a width of 0 becomes null, whereas 0 copies stay 0.
  return [
    {
      name,
      spec: cleanText(fields.spec, 120),
      category: cleanText(fields.category, 20),
      unit: cleanText(fields.unit, 10),
      widthMm: clampInt(fields.widthMm, 1, 100_000),
      heightMm: clampInt(fields.heightMm, 1, 100_000),
      qty: clampQty(fields.qty),
      copies: clampInt(fields.copies, 0, 100_000),
      unitPriceCents: cents("unitPriceCents"),
      amountCents: cents("amountCents"),
      processes: cleanTextList(fields.processes, 10, 20),
      confidence: clampConfidence(fields.confidence),
    },
  ];
}
