/*
 * Turns the tables of a file into a quote or order draft, together with a note on what the reader
 * should check. Each table is read into wanted rows, the rows are matched to the shop's products
 * as lines, and the lines are priced as a quote. An order goes the same way and is converted from
 * that quote at the end. The helpers at the top each word one kind of doubt about the lines and
 * give an empty string where there is none, so the note can simply drop them.
 */
import { formatFixed, normalizeDiscountRate, roundMoney, sumMoney } from "../../../core/basics/numbers";
import { readSentence, type Sentence } from "../../../core/reading/readSentence";
import { readOrder } from "../../../extract/drafts/asOrder";
import { deliveryFields } from "../../../extract/drafts/orderDraft";
import { quoteOf } from "../../../extract/drafts/quoteDraft";
import { type ListLine, listLine } from "../../../extract/matching/listLines";
import { readWantedList, type WantedRow } from "../../../extract/wantedList";
import { replyWith } from "../aiAnswers";
import type { QueryData } from "../askOptions";
import type { AssistantReply } from "../assistantReply";
import { orderOfOffer } from "./draftOfOther";
import { draftedCustomer, rateText, sumText } from "./draftPicks";

/**
 * Longer lists in the note are cut to this many names, followed by the full count.
 */
const MOST_TOLD = 5;
const quoted = (names: readonly string[]) => names.map((name) => `「${name}」`).join("");

/**
 * Sets the order in which the gaps are told; each text follows directly on the quoted names.
 */
const OPEN: readonly (readonly [lacks: ListLine["lacks"], told: string])[] = [
  ["单价", "还没有单价"],
  ["尺寸", "没写尺寸"],
  ["数量", "的数量没看懂"],
];

/** What of the lines is still to be filled in. */
function tellOpen(lines: readonly ListLine[], page: string): string {
  const told = OPEN.flatMap(([lacks, text]) => {
    // The set names a product once even if several of its lines lack the same thing.
    const names = new Set(lines.flatMap((line) => (line.lacks === lacks ? line.item.name : [])));
    return names.size > 0 ? quoted([...names]) + text : [];
  });
  return told.length > 0 ? `**${told.join("，")}，带入${page}后请填上。**` : "";
}

/** The other prices of the shop's own list. */
function tellPrices(lines: readonly ListLine[]): string {
  const others = lines.flatMap(({ item, listed }) =>
    listed === undefined ? [] : `「${item.name}」表里 ${formatFixed(item.price)}，本店 ${formatFixed(listed)}`,
  );
  // The count is of all differences, not of those left out: with seven, five are shown and the
  // text ends in 等 7 项.
  const more = others.length > MOST_TOLD ? `，等 ${others.length} 项` : "";
  return others.length > 0 ? `**单价和货品档案不一样：${others.slice(0, MOST_TOLD).join("；")}${more}。**` : "";
}

/** The rows whose own sum is another one. */
function tellSums(lines: readonly ListLine[]): string {
  // A line without a sum to compare has no value here and is skipped.
  const others = lines.flatMap(({ item, theirs }) =>
    theirs === undefined ? [] : `「${item.name}」表里 ${formatFixed(theirs)} 元，这里 ${formatFixed(item.amount)} 元`,
  );
  const more = others.length > MOST_TOLD ? `，等 ${others.length} 项` : "";
  return others.length > 0 ? `**金额和表里不一样：${others.slice(0, MOST_TOLD).join("；")}${more}，请核对。**` : "";
}

/** A table of a file; the sheets of a workbook have names. */
export interface NamedTable {
  name?: string;
  rows: readonly (readonly string[])[];
}

/** 给恒润地产报价 or 帮我开单 with their list of what they want; null where the tables hold none. */
export function answerList(
  sentence: Sentence,
  tables: readonly NamedTable[],
  data: QueryData,
  kind: "quote" | "order",
): AssistantReply | null {
  const { customers, products } = data;
  const read = tables.map(({ name, rows }) => ({ name, rows, list: readWantedList(rows) }));
  const lists = read.flatMap(({ list }) => (list && list.rows.length > 0 ? list : []));
  // Without a single wanted row there is nothing to draft, and null leaves the sentence to other
  // answers.
  if (lists.length === 0) return null;
  // Other tables did give rows, so those that gave none are reported by name. A table without a
  // name, or one with no rows, is passed over silently.
  const unread = read.flatMap(({ name, rows, list }) => (name && rows.length > 0 && !list?.rows.length ? name : []));
  // The first list that yields a customer wins; where its own field is empty, its heading is read
  // like a sentence.
  const [named] = lists.flatMap(
    (list) => list.customerName || readSentence(list.heading, sentence.shop).customerName || [],
  );
  // A customer named in the sentence goes before the one in the file.
  const told = readOrder(sentence).customerName || (named ?? "");
  const { customer, customerName, whichOne } = draftedCustomer(told, customers);
  const shop = { words: sentence.shop, products, customer };
  const lines = lists.flatMap(({ rows }) => rows.map((row) => listLine(row, shop)));
  const items = lines.map(({ item }) => item);
  // The amount counts just where the price is absent, and a zero counts as no price.
  const hasPrice = ({ price, amount }: WantedRow) => Boolean(price ?? amount);
  const wantedRows = lists.flatMap(({ rows }) => rows);
  // One priced row is enough to mark the whole draft as having agreed prices, which is why a lost
  // discount is looked for below.
  const hasAgreedPrices = wantedRows.some(hasPrice);
  const options = { customer, customerName, source: "local", hasAgreedPrices } as const;
  const whole = quoteOf(items, options);
  const less = sumMoney(lists, (list) => list.less);
  // The list's reduction comes off what would be payable: 1000 with 50 off sets the whole to 950.
  // If it would eat up the whole sum, the draft stays as it was.
  const value = roundMoney((whole.due ?? whole.total) - less);
  const draft =
    less > 0 && value > 0 ? quoteOf(items, { ...options, priceOverride: { target: "total", value } }) : whole;
  const uncounted = lists.flatMap((list) => list.uncounted);
  const page = kind === "quote" ? "报价单" : "开单";
  const rate = normalizeDiscountRate(customer?.discountRate);
  // The rate is one of the whole.
  const isRateLost = rate < 100 && hasAgreedPrices && !wantedRows.every(hasPrice);
  const sums = lists.flatMap(({ sum }) => sum ?? []);
  const theirs = sumMoney(sums, (sum) => sum.value);
  // The payable sum is compared if there is one, otherwise the total.
  const { due: ours = draft.total } = draft;
  // The sums are compared only when each list has one; otherwise part of the lines would be held
  // against the sum of all. Falsy entries are filtered out, and the set tells a shared assumption
  // once.
  const note = [
    unread.length > 0 && `**工作表${quoted(unread)}里没找到名称和数量，没有算进去。**`,
    uncounted.length > 0 &&
      `**${quoted(uncounted.slice(0, MOST_TOLD))}${uncounted.length > MOST_TOLD ? `等 ${uncounted.length} 项` : ""}没写数量，没有算进去。**`,
    tellOpen(lines, page),
    sums.length === lists.length &&
      theirs !== ours &&
      `**表里${sums.map(({ label }) => label)[0]} ${formatFixed(theirs)} 元，这里 ${formatFixed(ours)} 元，请核对。**`,
    tellSums(lines),
    tellPrices(lines),
    isRateLost && `**表里有的写了单价，所以客户的 ${rate}% 协议折扣整单都没有算进去，请核对。**`,
    ...new Set(lines.map(({ assumed }) => assumed)),
    "表里写了单价的照表里的价，没写的按货品档案。这份只是草稿，没有写进系统。",
  ]
    .filter(Boolean)
    .join("");
  // Counts lines lacking anything, be it price, size or quantity, and not just those without a
  // price.
  const unpriced = lines.filter(({ lacks }) => lacks).length;
  const open = unpriced > 0 ? `，${unpriced} 项还要补` : "";
  // The draft has room for one delivery date, so the first list that has one decides.
  const [wantedOn] = lists.flatMap((list) => list.wantedOn || []);
  const wishes = wantedOn
    ? { ...deliveryFields({ date: wantedOn, time: "18:00", text: "照清单" }), requirement: "" }
    : undefined;
  if (kind === "order") {
    // The conversion may change things by the sentence, so the reply takes its sum from the order
    // draft and not from the quote.
    const { orderDraft, told: changed } = orderOfOffer({ ...draft, wishes }, sentence, data, note);
    const said = `开单草稿：照清单拟了 ${items.length} 项${changed}，${sumText(orderDraft)}${open}。`;
    return replyWith([said, rateText(orderDraft, customer, "开单页"), whichOne].filter(Boolean).join(" "), {
      orderDraft,
    });
  }
  const said = `${customerName ? draft.title : "报价草稿"}：照清单拟了 ${items.length} 项，${sumText(draft, "报")}${open}。`;
  return replyWith([said, rateText(draft, customer, "报价单"), whichOne].filter(Boolean).join(" "), {
    quoteDraft: { ...draft, ...(wishes && { wishes }), note },
  });
}
