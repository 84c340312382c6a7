import { roundMoney, roundQty } from "../../core/numbers";
import { priceForCustomer } from "../../core/orderMath";
import type { Customer } from "../../core/records/customer";
import type { Product } from "../../core/records/product";
import { parseDeliveryText } from "./deliveryText";
import { containsAny, HOW_TO_WORDS, LONGEST_REVISION, namesDocument, normalizeDraftText, wordList } from "./draftText";
import { deliveryFields, draftTotal, type OrderDraft } from "./orderDraft";
import { isSoldByArea } from "./orderMeasures";
import { isOrderIntent, parseAreaQty } from "./orderText";
import { findRecount } from "./recount";

// "交期改成后天上午": what the next sentence corrects in an order draft.

const CUSTOMER_CHANGE = /客户(?:名|单位)?.{0,4}(?:改成|改为|换成)/;
const NEW_CUSTOMER = /客户(?:名|单位)?(?:改成|改为|换成)([^\s，。！？]{1,20})/;

const DELIVERY_WORDS = wordList(
  "交期 取件 取货 送货 发货 日期 时间 提前 推迟 延后 改到 改成 明天 后天 下周 上午 中午 下午 傍晚 晚上",
);
const CHANGE_WORDS = wordList("改 换 调整 提前 推迟 延后 定在 安排在 取 要");

const MOVED = /改|换|调整|提前|推迟|延后/;

const CORRECTION = /不对|错了|说错|应该是|改成|改为|换成|按|^就?是|才对$/;
const isAreaCorrection = (text: string) => parseAreaQty(text) !== null && CORRECTION.test(normalizeDraftText(text));

/** Whether the sentence corrects the last draft. */
export function isOrderDraftRevision(text: string, lastDraft: Pick<OrderDraft, "items"> | null | undefined): boolean {
  if (!lastDraft?.items.length || namesDocument(text)) return false;
  const normalized = normalizeDraftText(text);
  if (!normalized || normalized.length > LONGEST_REVISION || containsAny(normalized, HOW_TO_WORDS)) return false;
  if (CUSTOMER_CHANGE.test(normalized) || isAreaCorrection(text) || findRecount(text, lastDraft.items)) return true;
  // "做两张KT板，明天要" is the next customer's order, and none of the last one's dates.
  const isNewOrder = isOrderIntent(text) && !MOVED.test(normalized);
  return !isNewOrder && containsAny(normalized, DELIVERY_WORDS) && containsAny(normalized, CHANGE_WORDS);
}

/** The draft with another customer, area or delivery; the same draft when the sentence names none. */
export function reviseOrderDraft<Draft extends OrderDraft>(draft: Draft, text: string, now = new Date()): Draft {
  const revised = (change: Partial<OrderDraft>, what: string, settled: readonly string[]): Draft => {
    const missing = draft.missing.filter((word) => !settled.includes(word));
    const canConfirm = draft.canConfirm !== undefined && { canConfirm: missing.length === 0 };
    return { ...draft, ...change, missing, ...canConfirm, note: `这是在你上一张开单草稿上改的：${what}。` };
  };

  const customerName = NEW_CUSTOMER.exec(text)?.[1]
    ?.replace(/[吧啊哦呀了的]+$/, "")
    .trim();
  if (customerName) return revised({ customerName }, `客户改成 ${customerName}`, ["客户"]);

  const area = isAreaCorrection(text) ? parseAreaQty(text) : null;
  const line = draft.items.findIndex(isSoldByArea);
  if (area !== null && line >= 0) {
    const items = draft.items.map((item, index) => {
      if (index !== line) return item;
      const amount = roundMoney(area * item.price);
      return { ...item, qtyExpr: String(area), qtyPerCopy: area, qty: area, copies: 1, amount };
    });
    return revised({ items, total: draftTotal(items) }, `数量 ${area} 平米`, ["尺寸", "数量"]);
  }

  const recount = findRecount(text, draft.items);
  if (recount) {
    const { place, count: copies } = recount;
    const items = draft.items.map((item, index) => {
      const qty = roundQty(copies * item.qtyPerCopy);
      return index === place ? { ...item, copies, qty, amount: roundMoney(qty * item.price) } : item;
    });
    const { name = "" } = items[place] ?? {};
    return revised({ items, total: draftTotal(items) }, `「${name}」改成 ${copies} 份`, ["数量"]);
  }

  const delivery = parseDeliveryText(text, now);
  return delivery ? revised(deliveryFields(delivery), `交期 ${delivery.text}`, ["交期"]) : draft;
}

/** The draft for another customer: what still costs what the old one paid costs what the new one pays. */
export function priceForNewCustomer<Draft extends OrderDraft>(
  { customerId: _checked, isCustomerChecked: _isChecked, ...draft }: Draft,
  products: readonly Product[],
  { before, now }: { before: Customer | undefined; now: Customer | undefined },
) {
  const productsById = new Map(products.map((product) => [product.id, product]));
  const items = draft.items.map((item) => {
    const product = productsById.get(item.productId);
    const isOfArchive = product && item.productQty === undefined && item.price === priceForCustomer(product, before);
    if (!isOfArchive) return item;
    const price = priceForCustomer(product, now);
    return { ...item, price, amount: roundMoney(item.qty * price) };
  });
  return { ...draft, customerName: now?.name ?? draft.customerName, items, total: draftTotal(items) };
}
