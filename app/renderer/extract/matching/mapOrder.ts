import { roundMoney, toNumber } from "../../core/basics/numbers";
import type { OrderExtract, OrderExtractItem } from "../orderExtract";
import type { ExtractField, MappedItem, MappedOrder, NumberField } from "./mappedOrder";
import { pieceArea, standardUnit } from "./units";

// The fields of a document in the shape that the archives are searched with. Money turns from cents into yuan.

const field = <Value extends string | number>(
  value: Value | null,
  confidence: number,
  evidence: string,
): ExtractField<Value> => ({
  value,
  confidence: Math.min(1, Math.max(0, toNumber(confidence))),
  source: { kind: "text" },
  evidence,
});

const textField = (text: string, confidence: number, evidence = text.trim()) =>
  field<string>(text.trim() || null, confidence, evidence);

const moneyField = (yuan: number | null, confidence: number): NumberField =>
  field(yuan, confidence, yuan === null ? "" : `${yuan} 元`);

const toYuan = (cents: number | null) => (cents === null ? null : roundMoney(cents / 100));

const joined = (separator: string, ...texts: (string | false)[]) => texts.filter((text) => text).join(separator);

const MONEY_TOLERANCE = 0.005;

/** A line; whatever does not add up is told in `warnings`. */
export function mapExtractItem(item: OrderExtractItem, index: number, warnings: string[]): MappedItem {
  const { qty, confidence } = item;
  const amount = toYuan(item.amountCents);
  const hasTotal = amount !== null && qty !== null && qty > 0;
  const unitPrice = toYuan(item.unitPriceCents) ?? (hasTotal ? roundMoney(amount / qty) : null);
  if (hasTotal && unitPrice !== null) {
    // Also for a price that was reckoned from the amount: below a cent it cannot give it back.
    const computed = roundMoney(unitPrice * qty);
    if (Math.abs(computed - amount) > MONEY_TOLERANCE) {
      const figures = `文件 ${amount} 元，按单价算 ${computed} 元`;
      warnings.push(`第 ${index + 1} 行金额与单价×数量不一致（${figures}），请核对`);
    }
  }
  const unit = standardUnit(item.unit);
  const evidence = joined(" ", item.name, item.spec, qty !== null && `× ${qty}`, unit);
  const remark = item.processes.length > 0 ? `工艺：${item.processes.join("、")}` : "";
  return {
    name: textField(item.name, confidence, evidence),
    spec: textField(item.spec, confidence),
    quantity: field(qty, confidence, evidence),
    unit: textField(unit, confidence),
    unitPrice: moneyField(unitPrice, confidence),
    amount: moneyField(amount, confidence),
    remark: textField(remark, confidence),
    pieceSqm: pieceArea(item.spec, item),
    evidence,
    confidence,
  };
}

export function mapExtractOrder({ customer, order, items, totals, warnings }: OrderExtract): MappedOrder {
  const found = [...warnings];
  const mapped = items.map((item, index) => mapExtractItem(item, index, found));
  const confidences = [customer, order, ...items].map(({ confidence }) => confidence);
  return {
    customerName: textField(customer.name, customer.confidence),
    orderNo: textField(order.code, order.confidence),
    orderDate: textField(order.businessDate, order.confidence),
    deliveryDate: textField(order.deliveryAt, order.confidence),
    notes: textField(joined("；", order.title.trim(), order.remark.trim()), order.confidence),
    totalAmount: moneyField(toYuan(totals.amountCents), totals.confidence),
    items: mapped,
    missing: [],
    warnings: found,
    parser: "rule",
    confidence: roundMoney(confidences.reduce((sum, each) => sum + each, 0) / confidences.length),
  };
}
