import { datePart } from "../../../core/basics/dates";
import { formatFixed } from "../../../core/basics/numbers";
import { compareTexts } from "../../../core/basics/texts";
import { customerNameNow } from "../../../core/customers";
import { isA, textOf } from "../../../core/reading/pieces";
import { readSentence, type Sentence } from "../../../core/reading/readSentence";
import type { Quote } from "../../../core/records/quote";
import { readOrder } from "../../../extract/drafts/asOrder";
import { draftAsSaved } from "../../../extract/drafts/quoteDraft";
import { reviseQuoteDraft } from "../../../extract/drafts/quoteRevision";
import type { QueryData } from "../askOptions";
import { mostSoldFirst } from "./draftPicks";
import { soundsLikeChange } from "./storedOrder";

// 林律师那个宣传册的报价，四十本改六十本: what is to become of a quote that is in the books. The user changes it on its page.

const QUOTE = /^.*?报价单?[里上]?的?[,，\s]*/;

/** The quote with what the sentence changes in it, in words; empty where only its page can tell. */
export function changeOfQuote(sentence: Sentence, data: QueryData): { quote: Quote; told: string } | undefined {
  // 律所 is 东方律所 here as in an order.
  const { pieces, shop, now } = readOrder(sentence);
  const said = textOf(pieces);
  const [name, other] = pieces.find(isA("customer"))?.meant ?? [];
  if (!name || other || !QUOTE.test(said) || !soundsLikeChange(sentence)) return undefined;
  const theirs = data.quotes
    .filter((quote) => customerNameNow(data.customers, quote) === name)
    .sort((one, next) => compareTexts(next.date, one.date));
  const quote = theirs.find(({ title }) => title && said.includes(title)) ?? theirs[0];
  if (!quote) return undefined;
  const draft = draftAsSaved({ items: [], source: "local" }, quote, data.customers);
  const change = readSentence(said.replace(QUOTE, ""), shop, now);
  const revision = reviseQuoteDraft(draft, change, { ...data, products: mostSoldFirst(data) });
  if (!revision || "question" in revision || revision.isAnother || revision.draft.items.length === 0)
    return { quote, told: "" };
  const { total, due = total } = revision.draft;
  const sum = due === quote.totalAmount ? "" : `，合计 ${formatFixed(quote.totalAmount)} 元变成 ${formatFixed(due)} 元`;
  return { quote, told: revision.told + sum };
}

/** BJ2703150001（东方律所「宣传册」，2027-03-15） */
export const nameOfQuote = ({ code, customerName, title, date }: Quote) =>
  `${code}（${customerName}${title && `「${title}」`}，${datePart(date)}）`;
