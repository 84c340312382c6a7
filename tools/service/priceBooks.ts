/*
 * Keeps a shop's price books as a list of versions, newest first, and checks calculated totals
 * against the active one. Publishing, bringing back an old version and the first read without an
 * active book all end in publish, which archives what came before, so that one version is active
 * at a time. logCalculation does not create a first book: without an active one it refuses with
 * the version mismatch.
 */
import { randomUUID } from "node:crypto";
import { calculateQuote, type QuoteCalcInput } from "../../app/renderer/core/pricing/calculateQuote";
import {
  newPriceProcess,
  newPriceRule,
  type PriceBook,
  type PriceBookVersion,
  type PriceProcess,
  type PriceRule,
  type ProcessUnit,
} from "../../app/renderer/core/pricing/priceBook";
import { QuoteError } from "../../app/renderer/core/pricing/priceValues";
import { validatePriceBook } from "../../app/renderer/core/pricing/validatePriceBook";
import type { ShopCall } from "./backend";
import { fieldsOf, invalid, optionalText, text, wholeNumber } from "./input";
import { Refusal } from "./refusal";
import type { Shop } from "./state";

/**
 * The helpers rule and process are function declarations and so are hoisted, which lets this
 * constant call them above their own place; as const arrows they would throw on load.
 */
const HEAD_OFFICE_BOOK: PriceBook = {
  currency: "CNY",
  policies: {
    lossRateBp: 300,
    minMarginBp: 2000,
    maxDiscountBp: 8000,
    rounding: "0.1",
    rushFactors: [
      { id: "normal", name: "普通", factor: 1 },
      { id: "today", name: "当天取", factor: 1.3 },
      { id: "now", name: "立等可取", factor: 1.6 },
    ],
  },
  rules: [
    rule("copy-bw", "A4 黑白打印", "黑白打印", { unit: "page", basePriceCents: 30 }),
    rule("copy-color", "A4 彩色打印", "彩色打印", {
      unit: "page",
      basePriceCents: 150,
      mode: "tiered",
      tiers: [
        { minQty: 1, maxQty: 50, unitPriceCents: 150 },
        { minQty: 51, maxQty: 500, unitPriceCents: 100 },
        { minQty: 501, maxQty: 100_000, unitPriceCents: 70 },
      ],
    }),
    rule("poster", "写真海报", "写真喷绘", {
      unit: "sqm",
      basePriceCents: 3500,
      mode: "area",
      minChargeCents: 1500,
      processIds: ["film"],
    }),
    rule("card", "名片", "印刷", { unit: "box", basePriceCents: 2500, setupFeeCents: 1000 }),
  ],
  processes: [
    process("film", "覆膜", "per_sqm", 800),
    process("eyelet", "打扣眼", "per_piece", 50),
    process("binding", "胶装", "per_piece", 500),
  ],
};

function rule(id: string, name: string, category: string, prices: Partial<PriceRule>): PriceRule {
  // The given prices are spread last, so they replace the defaults of newPriceRule.
  return { ...newPriceRule(id), name, category, ...prices };
}

function process(id: string, name: string, unit: ProcessUnit, priceCents: number): PriceProcess {
  return { ...newPriceProcess(id), name, unit, priceCents };
}

function publish(shop: Shop, content: Pick<PriceBookVersion, "name" | "effectiveFrom" | "createdBy" | "book">) {
  for (const earlier of shop.priceBooks) earlier.status = "archived";
  // The length serves as a counter because older entries are archived and not removed: after three
  // books the next is version 4. Removing entries would hand out a number twice.
  const version = shop.priceBooks.length + 1;
  // Only the top level of the book is copied, to set its version. Repeated versions share their
  // rules, policies and processes, so changing those in place would alter history too, and for the
  // head office's book also other shops.
  const published: PriceBookVersion = {
    ...content,
    id: randomUUID(),
    version,
    status: "active",
    createdAt: new Date().toISOString(),
    book: { ...content.book, version },
  };
  shop.priceBooks.unshift(published);
  return published;
}

/** The book in force; a shop without one gets a copy of the head office's. */
export function activePriceBook({ shop }: ShopCall) {
  const active = shop.priceBooks.find(({ status }) => status === "active");
  if (active) return active;
  const first = { name: "总部模板", effectiveFrom: "", createdBy: "总部", book: HEAD_OFFICE_BOOK };
  // The mark "created" sits on the returned copy and not on the stored version, so later reads do
  // not carry it.
  return { ...publish(shop, first), created: true };
}

export const listPriceBooks = ({ shop }: ShopCall) => ({ versions: shop.priceBooks });

export function publishPriceBook({ shop, account, body }: ShopCall) {
  const fields = fieldsOf(body);
  // The body is unknown data until this check passes; the cast to PriceBook below rests on it.
  const faults = validatePriceBook(fields.data);
  if (faults.length > 0) throw invalid(faults.join("；"));
  const book = fields.data as PriceBook;
  const [name, effectiveFrom] = [optionalText(fields, "name"), optionalText(fields, "effectiveFrom")];
  return { version: publish(shop, { name, effectiveFrom, createdBy: account.name, book }).version };
}

/** History is not rewritten: the chosen version is repeated as the newest one. */
export function activatePriceBook({ shop, account, params }: ShopCall) {
  const chosen = shop.priceBooks.find(({ id }) => id === params.id);
  if (!chosen) throw new Refusal(404, "book_not_found", "找不到这个价目表版本");
  const { name, effectiveFrom, book } = chosen;
  // Choosing version 2 of 5 adds version 6 with a new id, and version 2 stays archived.
  return { version: publish(shop, { name, effectiveFrom, createdBy: account.name, book }).version };
}

/** Prices the job again: what the window shows must follow from the book in force. */
export function logCalculation({ shop, body }: ShopCall) {
  const fields = fieldsOf(body);
  const [bookId, bookVersion] = [text(fields, "bookId"), wholeNumber(fields, "bookVersion")];
  const totalCents = wholeNumber(fields, "totalCents");
  const input = fieldsOf(fields.input);
  const active = shop.priceBooks.find(({ status }) => status === "active");
  // Without an active book the left side is undefined, which differs from the non-empty bookId, so
  // the lines after this check can rely on active being there.
  if (active?.id !== bookId || active.version !== bookVersion) {
    throw new Refusal(409, "book_version_mismatch", "价目表已更新，请重新打开算价");
  }
  if (priceAgain(active.book, input) !== totalCents) {
    throw new Refusal(409, "total_mismatch", "金额与服务端重新计算的不一致，请重新打开算价");
  }
}

function priceAgain(book: PriceBook, input: object): number {
  try {
    return calculateQuote(book, input as QuoteCalcInput).totalCents;
  } catch (error) {
    // A QuoteError becomes a 400 that keeps its own code and message; other errors pass through
    // unchanged.
    if (error instanceof QuoteError) throw new Refusal(400, error.code, error.message);
    throw error;
  }
}
