import { formatFixed } from "../../../core/basics/numbers";
import { readSentence, type Sentence } from "../../../core/reading/readSentence";
import type { Customer } from "../../../core/records/customer";
import type { Product } from "../../../core/records/product";
import { isSoldByArea, isSoldByLength } from "../../../core/sizes";
import { readOrder } from "../../../extract/drafts/asOrder";
import { draftLines } from "../../../extract/drafts/draftLines";
import { findOffers } from "../../../extract/drafts/matchProducts";
import { draftItem, type OrderDraftItem } from "../../../extract/drafts/orderDraft";
import { parseOrderText } from "../../../extract/drafts/orderText";
import { type QuoteDraftItem, quoteItemsOf, quoteOf } from "../../../extract/drafts/quoteDraft";
import { mapExtractToDraft } from "../../../extract/matching/extractDraft";
import { extractWantedList } from "../../../extract/wantedList";
import { replyWith } from "../aiAnswers";
import type { QueryData } from "../askOptions";
import type { AssistantReply } from "../assistantReply";
import { orderOfOffer } from "./draftOfOther";
import { draftedCustomer, rateText, sumText } from "./draftPicks";

/** A line of the customer's table: what they have written beside it stays. */
function lineOf(item: OrderDraftItem, known: string): QuoteDraftItem[] {
  const { qty, remark, category, productId } = item;
  const isMeasured = isSoldByArea(item) || isSoldByLength(item);
  const counted = isMeasured || !Number.isInteger(qty) ? item : { ...item, qtyExpr: "1", qtyPerCopy: 1, copies: qty };
  const told = [item.spec, remark.replace(/^工艺：/, "")].filter(Boolean).join(" ");
  const spec = known && !told.startsWith(known) ? `${known} ${told}`.trim() : told;
  return quoteItemsOf([{ ...counted, spec, category: productId ? category : "" }]);
}

/** 易拉宝 80*200 is one of those that the price list has by their size; null where more is said than one of them is. */
function lineAsSaid(item: OrderDraftItem, { shop }: Sentence, products: readonly Product[], customer?: Customer) {
  const { name, spec, qty, unit } = item;
  const { items, unread } = parseOrderText(readSentence(`${name} ${spec} ${qty}${unit}`, shop));
  const [line, other] = draftLines(findOffers(items, products), products, customer);
  if (!line?.product || other || line.isVariantOpen) return null;
  const isAll = ![...unread, ...line.unmet, ...line.item.unknown].some(Boolean);
  return isAll ? draftItem(line, line.product) : null;
}

const MOST_TOLD = 5;
const quoted = (names: readonly string[]) => names.map((name) => `「${name}」`).join("");

/** 给恒润地产报价 or 帮我开单 with their list of what they want; null where the tables hold none. */
export function answerList(
  sentence: Sentence,
  tables: readonly (readonly string[][])[],
  data: QueryData,
  kind: "quote" | "order",
): AssistantReply | null {
  const { customers, products } = data;
  const page = kind === "quote" ? "报价单" : "开单";
  const { customer, customerName, whichOne } = draftedCustomer(readOrder(sentence).customerName, customers);
  const extract = extractWantedList(tables, customer?.name ?? "");
  if (!extract) return null;
  const { draft: read, archive } = mapExtractToDraft({ extract, customers, products });
  const items = read.items.flatMap((item) => {
    const said = item.productId || item.price > 0 ? null : lineAsSaid(item, sentence, products, customer);
    return said ? quoteItemsOf([said]) : lineOf(item, products.find(({ id }) => id === item.productId)?.spec ?? "");
  });
  const hasAgreedPrices = extract.items.some(({ unitPriceCents }) => unitPriceCents);
  const draft = quoteOf(items, { customer, customerName, source: "local", hasAgreedPrices });
  const unpriced = items.filter(({ price }) => price === 0).map(({ name }) => name);
  const uncounted = items.filter(({ qty }) => qty === 0).map(({ name }) => name);
  const otherwise = archive.items.flatMap(({ priceConflict, extractedName, documentUnitPrice, archiveUnitPrice }) =>
    priceConflict
      ? `「${extractedName}」表里 ${formatFixed(documentUnitPrice)}，本店 ${formatFixed(archiveUnitPrice)}`
      : [],
  );
  const note = [
    unpriced.length > 0 && `**${quoted(unpriced)}还没有单价，带入${page}后请填上。**`,
    uncounted.length > 0 && `**${quoted(uncounted)}的数量没看懂，请填上。**`,
    otherwise.length > 0 &&
      `**单价和货品档案不一样：${otherwise.slice(0, MOST_TOLD).join("；")}${otherwise.length > MOST_TOLD ? `，等 ${otherwise.length} 项` : ""}。**`,
    "表里写了单价的照表里的价，没写的按货品档案。这份只是草稿，没有写进系统。",
  ];
  const left = note.filter(Boolean).join("");
  const open = unpriced.length > 0 ? `，${unpriced.length} 项还没有单价` : "";
  if (kind === "order") {
    const { orderDraft, told } = orderOfOffer(draft, sentence, data, left);
    const said = `开单草稿：照清单拟了 ${items.length} 项${told}，${sumText(orderDraft)}${open}。`;
    return replyWith([said, rateText(orderDraft, customer, "开单页"), whichOne].filter(Boolean).join(" "), {
      orderDraft,
    });
  }
  const said = `${customerName ? draft.title : "报价草稿"}：照清单拟了 ${items.length} 项，${sumText(draft, "报")}${open}。`;
  return replyWith([said, rateText(draft, customer, "报价单"), whichOne].filter(Boolean).join(" "), {
    quoteDraft: { ...draft, note: left },
  });
}
