import { roundMoney } from "../../core/numbers";
import { parseDeliveryText } from "./deliveryText";
import { containsAny, HOW_TO_WORDS, LONGEST_REVISION, normalizeDraftText, wordList } from "./draftText";
import { deliveryFields, draftTotal, isSoldByArea, type OrderDraft } from "./orderDraft";
import { parseAreaQty } from "./orderText";

// "交期改成后天上午": what the next sentence corrects in an order draft.

const CUSTOMER_CHANGE = /客户(?:名|单位)?.{0,4}(?:改成|改为|换成)/;
const NEW_CUSTOMER = /客户(?:名|单位)?(?:改成|改为|换成)([^\s，。！？]{1,20})/;

const DELIVERY_WORDS = wordList(
  "交期 取件 取货 送货 发货 日期 时间 提前 推迟 延后 改到 改成 明天 后天 下周 上午 中午 下午 傍晚 晚上",
);
const CHANGE_WORDS = wordList("改 换 调整 提前 推迟 延后 定在 安排在 取 要");

const CORRECTION = /不对|错了|说错|应该是|改成|改为|换成|按|^就?是|才对$/;
const isAreaCorrection = (text: string) => parseAreaQty(text) !== null && CORRECTION.test(normalizeDraftText(text));

/** Whether the sentence corrects the last draft. */
export function isOrderDraftRevision(text: string, lastDraft: Pick<OrderDraft, "items"> | null | undefined): boolean {
  if (!lastDraft?.items.length) return false;
  const normalized = normalizeDraftText(text);
  if (!normalized || normalized.length > LONGEST_REVISION || containsAny(normalized, HOW_TO_WORDS)) return false;
  if (CUSTOMER_CHANGE.test(normalized) || isAreaCorrection(text)) return true;
  return containsAny(normalized, DELIVERY_WORDS) && containsAny(normalized, CHANGE_WORDS);
}

/** The draft with another customer, area or delivery; the same draft when the sentence names none. */
export function reviseOrderDraft<Draft extends OrderDraft>(draft: Draft, text: string, now = new Date()): Draft {
  const revised = (change: Partial<OrderDraft>, what: string): Draft => ({
    ...draft,
    ...change,
    note: `这是在你上一张开单草稿上改的：${what}。`,
  });

  const customerName = NEW_CUSTOMER.exec(text)?.[1]?.trim();
  if (customerName) return revised({ customerName }, `客户改成 ${customerName}`);

  const area = isAreaCorrection(text) ? parseAreaQty(text) : null;
  const line = draft.items.findIndex(isSoldByArea);
  if (area !== null && line >= 0) {
    const items = draft.items.map((item, index) => {
      if (index !== line) return item;
      const amount = roundMoney(area * item.price);
      return { ...item, qtyExpr: String(area), qtyPerCopy: area, qty: area, copies: 1, amount };
    });
    return revised({ items, total: draftTotal(items) }, `数量 ${area} 平米`);
  }

  const delivery = parseDeliveryText(text, now);
  return delivery ? revised(deliveryFields(delivery), `交期 ${delivery.text}`) : draft;
}
