import { readNumeral } from "../../core/numerals";
import { addPick, type DraftPick, nameOfPrint, type QuoteCandidate } from "./draftProducts";
import { containsAny, HOW_TO_WORDS, LONGEST_REVISION, namesDocument, normalizeDraftText, wordList } from "./draftText";
import { isSoldByArea, isSoldByLength } from "./orderMeasures";
import { withoutSizes } from "./orderText";
import type { QuoteDraft } from "./quoteDraft";
import { isQuoteIntent, parseBudget } from "./quoteText";
import { findRecount } from "./recount";

// "去掉覆膜，再加一个名片": what the next sentence changes in a quote draft.

export interface QuoteRevision {
  /** Words of the lines to take out. */
  remove: string[];
  /** Words of the products to add. */
  add: string[];
  budget?: number;
}

const REVISION_WORDS = wordList(
  "改 调整 换成 换一个 换个 变成 加一 加两 加个 加上 加一点 多加 多一点 少一点 增加 减少 去掉 删掉 删除 不要 别要 减去 移除 取消 降低 " +
    "提高 贵一点 便宜 接近 凑到 控制在 不超过 别超过 预算 重新拟 重新做 再改 再加 再来 补充 增添 要一份 要一个 降 翻倍 加倍 " +
    "×2 x2 折扣 打折",
);
const REMOVE_WORDS = wordList("去掉 删掉 删除 不要 别要 减去 移除 取消");
const ADD_WORDS = wordList("加一 加两 加个 加上 加一点 多加 增加 再来 补充 再加 要一份 要一个 增添");

/** Words of somebody who notes down what was spent. */
const BOOKKEEPING_WORDS = wordList(
  "记一笔 记一下 记个账 记账 登记一笔 登记一下 记上 买 采购 花 付了 付款 支付 交了 充值 支出",
);

/** A sentence that is nothing but a new budget. */
const BARE_BUDGET =
  /^(?:预算|改成|调整到|控制在|大约|大概)?(\d{3,7}|[一二两三四五六七八九][万千百])(?:[元块]|左右|以内|上下)?$/;

const parseBareBudget = (text: string) => readNumeral(BARE_BUDGET.exec(normalizeDraftText(text))?.[1] ?? "");

/** Whether the sentence changes the last draft, and is no new request. */
export function isQuoteDraftRevision(text: string, lastDraft: Pick<QuoteDraft, "items"> | null | undefined): boolean {
  if (!lastDraft?.items.length || namesDocument(text)) return false;
  const normalized = normalizeDraftText(text);
  if (!normalized || normalized.length > LONGEST_REVISION || isQuoteIntent(text)) return false;
  if (containsAny(normalized, HOW_TO_WORDS) || containsAny(normalized, BOOKKEEPING_WORDS)) return false;
  // The ×2 of 120×240 doubles nothing.
  return containsAny(normalizeDraftText(withoutSizes(text)), REVISION_WORDS) || BARE_BUDGET.test(normalized);
}

/** What a clause wants changed: the longer part before or after the word of change. */
function findSubject(clause: string, changeWords: readonly string[]): string {
  const [first = ""] = changeWords
    .filter((word) => clause.includes(word))
    .sort((a, b) => clause.indexOf(a) - clause.indexOf(b));
  const at = clause.indexOf(first);
  const [before, after] = [clause.slice(0, at), clause.slice(at + first.length)];
  return normalizeDraftText(withoutSizes(before.length >= after.length ? before : after))
    .replace(/^(?:[\d一两二三四五六七八九十]+[个张份本块]|[把将这那一个项行条再给的也都请]|帮我)+/, "")
    .replace(/[\d一两二三四五六七八九十百]+[个张份本块套条面]$/, "")
    .replace(/[的这那一项行条吧了]+$/, "")
    .slice(0, 12);
}

export function parseQuoteRevision(text: string): QuoteRevision {
  const revision: QuoteRevision = { remove: [], add: [], budget: parseBudget(text) ?? parseBareBudget(text) };
  for (const clause of text.split(/[，。；,;、\n\r]/)) {
    const removes = containsAny(clause, REMOVE_WORDS);
    if (!removes && !containsAny(clause, ADD_WORDS)) continue;
    const subject = findSubject(clause, removes ? REMOVE_WORDS : ADD_WORDS);
    if (subject) revision[removes ? "remove" : "add"].push(subject);
  }
  return revision;
}

const isSubject = (word: string) => word.length >= 2;
const isMeant = (word: string, ...texts: string[]) => texts.some((text) => normalizeDraftText(text).includes(word));

/** The lines with the quantity that the text names for one of them; null when it names none, or not for which. */
export function reviseQuantity(text: string, lines: QuoteDraft["items"]): DraftPick[] | null {
  const recount = findRecount(
    text,
    lines.map((line) => ({ ...line, category: line.group })),
  );
  const meant = recount && lines[recount.place];
  // Three boards are no three square metres.
  if (!meant || isSoldByArea(meant) || isSoldByLength(meant)) return null;
  return lines.map((line) => ({ productId: line.productId, qty: line === meant ? recount.count : line.qty }));
}

/** The picks with one more for each word; `missing` are the words without a product. */
export function addWantedPicks(
  picks: readonly DraftPick[],
  words: readonly string[],
  candidates: readonly QuoteCandidate[],
): { picks: DraftPick[]; missing: string[] } {
  const missing: string[] = [];
  let all = [...picks];
  for (const word of words.filter(isSubject)) {
    const candidate = candidates.find(({ name, category }) => isMeant(word, name, category));
    if (!candidate) missing.push(word);
    all = addPick(all, candidate);
  }
  return { picks: all, missing };
}

/** The draft's products without those to remove and with those to add. */
export function applyQuoteRevision(
  { items }: Pick<QuoteDraft, "items">,
  { remove, add }: QuoteRevision,
  candidates: readonly QuoteCandidate[],
): DraftPick[] {
  const isRemoved = ({ name, group }: QuoteDraft["items"][number]) =>
    remove.filter(isSubject).some((word) => isMeant(nameOfPrint(word, [{ name, category: group }]), name, group));
  const kept = items.filter((item) => !isRemoved(item)).map(({ productId, qty }) => ({ productId, qty }));
  return addWantedPicks(kept, add, candidates).picks;
}
