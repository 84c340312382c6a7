import { formatFixed, roundMoney, roundQty } from "../../../core/basics/numbers";
import { matchedCustomer } from "../../../core/customers";
import { evaluateQtyExpr, priceForCustomer } from "../../../core/orderMath";
import type { Customer } from "../../../core/records/customer";
import type { Product } from "../../../core/records/product";
import { isSoldByArea } from "../../../core/sizes";
import { draftTotal, type OrderDraft, type OrderDraftItem, type PriceGap } from "../../../extract/drafts/orderDraft";
import type { ProductDraft } from "../../../parts/handoff/handoffs";
import type { AssistantMessage } from "../message";

// What the user does about sizes that the shop's list has no price for. Only the conversation changes: the order is
// written in order entry.

export type PriceGapCandidate = PriceGap["candidates"][number];

/** The conversation with one of its order drafts changed; a message or a draft that is gone changes nothing. */
const changeOrderDraft = (
  messages: readonly AssistantMessage[],
  messageId: string,
  change: (draft: OrderDraft) => OrderDraft,
): AssistantMessage[] =>
  messages.map((message) =>
    message.id === messageId && message.answer?.orderDraft
      ? { ...message, answer: { ...message.answer, orderDraft: change(message.answer.orderDraft) } }
      : message,
  );

/** How much of an entry names the gap: "A1" also lies in "蓝图价目（A1+1/4）", where a longer name fits better. */
const lengthOfName = (entry: string, { sizeLabel, sizeText }: PriceGap) =>
  Math.max(0, ...[sizeLabel, sizeText].filter((name) => entry.includes(name)).map((name) => name.length));

/** What is still missing once the gap is settled. Another open gap may be of the same size. */
const missingWithout = ({ missing, priceGaps = [] }: OrderDraft, gap: PriceGap) =>
  missing.filter((entry) => {
    const own = lengthOfName(entry, gap);
    const isOfOther = priceGaps.some((other) => other !== gap && !other.skipped && lengthOfName(entry, other) >= own);
    return own === 0 || isOfOther;
  });

/** The line with a product and its price; its quantity counts sheets until then. */
function pricedLine(line: OrderDraftItem, gap: PriceGap, product: Product, customer?: Customer): OrderDraftItem {
  const { gapKey: _, ...rest } = line;
  const qtyExpr = (isSoldByArea(product) && gap.areaExpr) || "1";
  const qtyPerCopy = evaluateQtyExpr(qtyExpr) ?? 1;
  const qty = roundQty(qtyPerCopy * line.qty);
  const price = priceForCustomer(product, customer);
  return {
    ...rest,
    productId: product.id,
    name: product.name,
    category: product.category || "文件下单",
    unit: product.unit,
    spec: gap.sizeText || gap.sizeLabel || product.spec,
    qtyExpr,
    qtyPerCopy,
    copies: line.qty,
    qty,
    price,
    amount: roundMoney(qty * price),
  };
}

function fillGap(draft: OrderDraft, gapKey: string, product: Product, customers: readonly Customer[]): OrderDraft {
  const { items, priceGaps = [] } = draft;
  const gap = priceGaps.find(({ key }) => key === gapKey);
  if (!gap || items.every((line) => line.gapKey !== gapKey)) return draft;
  const customer = matchedCustomer(customers, draft);
  const priced = items.map((line) => (line.gapKey === gapKey ? pricedLine(line, gap, product, customer) : line));
  const rest = priceGaps.filter((each) => each !== gap);
  return {
    ...draft,
    items: priced,
    total: draftTotal(priced),
    priceGaps: rest,
    missing: missingWithout(draft, gap),
    note:
      rest.length > 0
        ? `已替换「${gap.sizeLabel}」这一行，还有 ${rest.length} 项待定价。`
        : `已为「${gap.sizeLabel}」选择已有价目；带入开单后请核对。`,
  };
}

function leaveGapOpen(draft: OrderDraft, gapKey: string): OrderDraft {
  const { priceGaps = [] } = draft;
  const gap = priceGaps.find(({ key }) => key === gapKey);
  if (!gap) return draft;
  const gaps = priceGaps.map((each): PriceGap => (each === gap ? { ...each, skipped: true } : each));
  const open = gaps.filter(({ skipped }) => !skipped).length;
  return {
    ...draft,
    priceGaps: gaps,
    missing: missingWithout(draft, gap),
    note:
      open > 0
        ? `「${gap.sizeLabel}」已选择先留空；还有 ${open} 项待定价。`
        : "缺价项已选择先留空；带入开单后请在开单页选货品，这部分未计入合计。",
  };
}

/** Puts a product of the shop on the lines that wait for the price, at the price of the draft's customer. */
export const applyGapCandidate = (
  messages: readonly AssistantMessage[],
  messageId: string,
  gapKey: string,
  product: Product,
  customers: readonly Customer[],
) => changeOrderDraft(messages, messageId, (draft) => fillGap(draft, gapKey, product, customers));

/** Leaves the price to order entry. */
export const skipPriceGap = (messages: readonly AssistantMessage[], messageId: string, gapKey: string) =>
  changeOrderDraft(messages, messageId, (draft) => leaveGapOpen(draft, gapKey));

/** The product that the shop's list lacks, for the products page, and what to tell the user there. */
export function createPriceFromGap({ suggestedName: name, suggestedSpec: spec, suggestedPrice: price = 0 }: PriceGap): {
  product: ProductDraft;
  told: string;
} {
  const next = price > 0 ? `，建议价 ¥${formatFixed(price)}/张；请核对单价并保存` : "；请填写单价并保存";
  return {
    product: { name, spec, unit: "张", price, category: "复印打印" },
    told: `已带入货品建档草稿：${name}${next}，保存后重新上传文件即可按新价目报价`,
  };
}
