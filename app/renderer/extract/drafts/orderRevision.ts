import { formatFixed, roundMoney, roundQty } from "../../core/basics/numbers";
import { evaluateQtyExpr, priceForCustomer } from "../../core/orderMath";
import { isA, type Piece } from "../../core/reading/pieces";
import type { ShopWords } from "../../core/reading/readSentence";
import type { Customer } from "../../core/records/customer";
import type { Product } from "../../core/records/product";
import { parseDeliveryText } from "./deliveryText";
import { lineMeant, readDraftChange } from "./draftChange";
import { draftLines } from "./draftLines";
import { LONGEST_REVISION } from "./draftText";
import { findOffers } from "./matchProducts";
import { buildOrderDraft, deliveryFields, draftTotal, type OrderDraft, type OrderDraftItem } from "./orderDraft";
import { parseOrderText, readOrder } from "./orderText";
import { isSoldByArea, isSoldByLength, sidesOf } from "./quantities";
import type { WantedItem } from "./wantedItems";

// "交期改成后天上午", "海报不要了": what the next sentence corrects in an order draft.

/** What the shop sells, and who pays for it. */
export interface DraftShop extends ShopWords {
  products?: readonly Product[];
  customer?: Customer;
}

export interface OrderRevision<Draft> {
  draft: Draft;
  /** What was done: 已把…。 */
  told: string;
}

interface Change {
  fields: Partial<OrderDraft>;
  /** For the draft's note, and for the answer. */
  noted: string;
  told: string;
  /** What the draft lacks no more. */
  settles: readonly string[];
}

const isChange = (piece: Piece | undefined) => piece?.kind === "deed" && piece.deed === "change";

function changeCustomer(pieces: readonly Piece[], name: string): Change | undefined {
  const said = pieces.filter(({ kind }) => kind !== "blank");
  // 给启明小学的 says no more than that.
  const isAlone =
    said.some(isA("customer")) && said.every((piece) => isA("customer", "filler", "link")(piece) || isChange(piece));
  const isNamed = isAlone || said.some((piece, place) => piece.text.startsWith("客户") && isChange(said[place + 1]));
  const customerName = name.replace(/[吧啊哦呀了的]+$/, "").trim();
  if (!isNamed || !customerName) return undefined;
  const told = `客户改成 ${customerName}`;
  return { fields: { customerName }, noted: told, told, settles: ["客户"] };
}

/** The line in another size or number; nothing when the figures are none of its own. */
function resized(line: OrderDraftItem, { figures }: WantedItem) {
  const sides = sidesOf(figures);
  const [area, length, count] = [figures.area, figures.length, figures.count].map((each) =>
    each && "value" in each ? each.value : 0,
  );
  const isArea = isSoldByArea(line);
  const expr = isArea
    ? sides.join("*") || (area ? String(area) : "")
    : isSoldByLength(line) && length
      ? String(length)
      : "";
  if (!expr && (!count || !Number.isInteger(count))) return undefined;
  const qtyExpr = expr || line.qtyExpr;
  const qtyPerCopy = evaluateQtyExpr(qtyExpr) ?? 1;
  const copies = count || (area ? 1 : line.copies);
  const qty = roundQty(copies * qtyPerCopy);
  const item = { ...line, qtyExpr, qtyPerCopy, copies, qty, amount: roundMoney(qty * line.price) };
  const noted = expr ? `数量 ${qty} ${isArea ? "平米" : line.unit}` : `「${line.name}」改成 ${copies} 份`;
  return { item, noted, told: noted.replace("数量 ", "数量改成 "), settles: expr ? ["尺寸", "数量"] : ["数量"] };
}

/** The lines as the sentence wants them; null when it is not clear which. */
function changeLines(
  draft: OrderDraft,
  pieces: readonly Piece[],
  { products = [], customer }: DraftShop,
): Change | null {
  const change = readDraftChange(pieces, [...products, ...draft.items]);
  if (!change) return null;
  let items = [...draft.items];
  const noted: string[] = [];
  const told: string[] = [];
  const settles: string[] = [];
  for (const removed of change.removed) {
    const line = lineMeant(removed, items);
    if (!line) return null;
    items = items.filter((each) => each !== line);
    noted.push(`去掉「${line.name}」`);
    told.push(`「${line.name}」去掉`);
  }
  for (const changed of change.changed) {
    const line = changed.unknown.length > 0 ? undefined : lineMeant(changed, items);
    const next = line && resized(line, changed);
    if (!next) return null;
    items = items.map((each) => (each === line ? next.item : each));
    noted.push(next.noted);
    told.push(next.told);
    settles.push(...next.settles);
  }
  const lines = draftLines(findOffers(change.added, products), products, customer);
  const added = buildOrderDraft({ ...parseOrderText(""), items: change.added }, lines, "local");
  if (added.missing.length > 0 && added.items.length < lines.length) return null;
  for (const { name } of added.items) {
    noted.push(`加上「${name}」`);
    told.push(`「${name}」加上`);
  }
  items = [...items, ...added.items];
  if (items.length === 0) return null;
  const fields = { items, total: draftTotal(items), missing: [...draft.missing, ...added.missing] };
  return { fields, noted: noted.join("，"), told: told.join("，"), settles };
}

/** 按15块一本算: the price of the one line. */
function changePrice({ items: [line, other] }: OrderDraft, pieces: readonly Piece[]): Change | undefined {
  const price = pieces.find(isA("money"));
  if (price?.role !== "price" || price.value <= 0 || !line || other) return undefined;
  const items = [{ ...line, price: price.value, amount: roundMoney(line.qty * price.value) }];
  const noted = `「${line.name}」单价 ${formatFixed(price.value)}`;
  const priceOverride = { target: "item", value: price.value } as const;
  return {
    fields: { items, total: draftTotal(items), priceOverride },
    noted,
    told: noted.replace("单价", "单价改成"),
    settles: ["单价"],
  };
}

function changeDelivery(text: string, pieces: readonly Piece[], now: Date): Change | undefined {
  const isMeant =
    pieces.some(isChange) || pieces.some(({ kind, text: said }) => kind === "day" && /[要取交送拿]/.test(said));
  const delivery = isMeant && !pieces.some(isA("goods", "size")) ? parseDeliveryText(text, now) : null;
  if (!delivery) return undefined;
  const fields = deliveryFields(delivery);
  return { fields, noted: `交期 ${delivery.text}`, told: `交期改成 ${fields.deliveryText}`, settles: ["交期"] };
}

/** The draft as the sentence corrects it; null when it corrects nothing of it. */
export function reviseOrderDraft<Draft extends OrderDraft>(
  draft: Draft | null | undefined,
  text: string,
  shop: DraftShop = {},
  now = new Date(),
): OrderRevision<Draft> | null {
  if (!draft?.items.length) return null;
  const { pieces, customerName } = readOrder(text, {
    ...shop,
    products: [...(shop.products ?? []), ...draft.items],
  });
  // Whoever names a stored order, or asks something, speaks of no draft.
  if (text.length > LONGEST_REVISION || pieces.some(isA("code", "asks"))) return null;
  const change =
    changeCustomer(pieces, customerName) ??
    changePrice(draft, pieces) ??
    changeDelivery(text, pieces, now) ??
    changeLines(draft, pieces, shop);
  if (!change) return null;
  const missing = (change.fields.missing ?? draft.missing).filter((word) => !change.settles.includes(word));
  const canConfirm = draft.canConfirm !== undefined && { canConfirm: missing.length === 0 };
  const note = `这是在你上一张开单草稿上改的：${change.noted}。`;
  return { draft: { ...draft, ...change.fields, missing, ...canConfirm, note }, told: change.told };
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
