/*
 * Builds an order draft from a document's fields and the shop's customers and products.
 * mapExtractToDraft runs the whole path: the fields are mapped to an order, the order is matched
 * with the records, quantities and units are settled on that same order object, and
 * buildExtractOrderDraft turns the result into lines, a total and a list of what is missing. It
 * then lays the document's title, requirements and source over the built draft. Lines and matches
 * belong together by index, so neither list may be reordered in between.
 */
import { newId } from "../../core/basics/ids";
import { roundMoney } from "../../core/basics/numbers";
import { priceForCustomer } from "../../core/orderMath";
import type { Customer } from "../../core/records/customer";
import type { Product } from "../../core/records/product";
import { draftTotal, type OrderDraft, type OrderDraftItem } from "../drafts/orderDraft";
import type { OrderExtract } from "../orderExtract";
import type { ArchiveMatch } from "./archiveMatch";
import { mapExtractOrder } from "./mapOrder";
import type { MappedExtract, MappedItem, MappedOrder } from "./mappedOrder";
import { matchArchive } from "./matchArchive";
import { pickProjectName } from "./projectTitle";
import { fillAreaQuantities, settleUnits } from "./settleQuantities";
import { isAreaUnit, standardUnit } from "./units";

// A document that was matched with the shop's records, as the draft of an order. Nothing is saved here.

export interface ExtractDraftInput {
  order: MappedOrder;
  archive: ArchiveMatch;
  customers: readonly Customer[];
  products: readonly Product[];
  fileName?: string;
  previewImageId?: string;
  fileTaskId?: string;
  sourceDocId?: string;
  intent?: string;
}

/** Tells how much of its product one piece of a draft's line takes, when the line is sold by another unit. */
export function productQtyOf(
  product: Pick<Product, "unit"> | undefined,
  { unit, pieceSqm }: { unit: string; pieceSqm: number | null },
): { productQty?: number } {
  // Nothing is added without a product or a unit, or when both units have the same standard form.
  if (!product || !unit || standardUnit(unit) === standardUnit(product.unit)) return {};
  // A line counted in pieces of 0.5 square metres, for a product sold by area, gives 0.5. An
  // unknown piece size, or a product not sold by area, gives 0.
  return { productQty: isAreaUnit(product.unit) && pieceSqm ? pieceSqm : 0 };
}

function draftItem(item: MappedItem, product: Product | undefined, customer: Customer | undefined): OrderDraftItem {
  // A quantity that is null or negative counts as 0, which later puts 数量 among the missing words.
  const qty = Math.max(0, item.quantity.value ?? 0);
  // The document's own price goes first, even one of 0, since only null falls through to the
  // customer's price for the product. With neither, the price is 0.
  const price = item.unitPrice.value ?? (product ? priceForCustomer(product, customer) : 0);
  const unit = item.unit.value ?? product?.unit ?? "";
  return {
    productId: product?.id ?? "",
    name: product?.name ?? item.name.value ?? "",
    category: product?.category ?? "文件下单",
    unit,
    spec: item.spec.value ?? "",
    qtyExpr: item.quantity.value === null ? "" : String(item.quantity.value),
    qtyPerCopy: qty,
    copies: 1,
    qty,
    price,
    amount: roundMoney(qty * price),
    remark: item.remark.value ?? "",
    ...productQtyOf(product, { unit, pieceSqm: item.pieceSqm }),
  };
}

const DEFAULT_TIME = "18:00";

function deliveryOf(text: string): { deliveryAt: string; hasTime: boolean } {
  // A date without a time gets 18:00, and hasTime stays false so that the note asks the user to
  // check it. Without a date deliveryAt is empty, which counts as a missing 交期.
  const [, date, time] = /(20\d\d-\d\d-\d\d)(?:\s+(\d\d:\d\d))?/.exec(text) ?? [];
  return { deliveryAt: date ? `${date} ${time ?? DEFAULT_TIME}` : "", hasTime: /\d{1,2}:\d\d/.test(text) };
}

const MOST_EVIDENCE = 10;

export function buildExtractOrderDraft(input: ExtractDraftInput): OrderDraft {
  // What is left in given goes into the draft as it is. A field newly added to the input would get
  // there too, unless it is taken out here.
  const { order, archive, customers, products, fileName = "", previewImageId, ...given } = input;
  // Only a sure match has a selectedId. Otherwise customer is undefined, the draft's name stays
  // empty and 客户 is missing.
  const customer = customers.find(({ id }) => id === archive.customer.selectedId);
  const lines = order.items.map((item, index) => {
    const product = products.find(({ id }) => id === archive.items[index]?.selectedProductId);
    return { item, product, drafted: draftItem(item, product, customer) };
  });
  const items = lines.map(({ drafted }) => drafted);
  const delivery = order.deliveryDate.value ?? "";
  const { deliveryAt, hasTime } = deliveryOf(delivery);

  // The order here is the order of the words in the note. 单价 is missing only where the document
  // has no price and no product was matched to give one.
  const lacks: readonly [word: string, isMissing: boolean][] = [
    ["客户", !customer],
    ["货品", lines.some(({ product }) => !product)],
    ["规格", items.some(({ spec }) => spec === "")],
    ["数量", items.some(({ qty }) => qty <= 0)],
    ["单价", lines.some(({ item, product }) => item.unitPrice.value === null && !product)],
    ["交期", deliveryAt === ""],
  ];
  const missing = lacks.flatMap(([word, isMissing]) => (isMissing ? word : []));
  // The length is checked as well because an order without lines passes each of the some() tests
  // above.
  const canConfirm = missing.length === 0 && items.length > 0;
  const named = order.customerName.value ? [{ label: "客户", evidence: order.customerName.evidence }] : [];
  // Labels count from 1. The customer's evidence comes first, so when there is one, at most 9
  // lines keep theirs.
  const read = order.items.map(({ evidence }, index) => ({ label: `明细 ${index + 1}`, evidence }));
  const first = items[0]?.name || "文件开单";
  return {
    id: newId("draft"),
    customerName: customer?.name ?? "",
    taskName: first,
    projectName: items.length > 1 ? `${first} 等 ${items.length} 项` : first,
    requirement: order.notes.value ?? `按文件开单：${fileName}`,
    deliveryAt,
    deliveryText: delivery.slice(0, 40),
    items,
    total: draftTotal(items),
    ...(previewImageId && { previewImageId }),
    missing,
    note: canConfirm
      ? `按文件生成了 ${items.length} 行草稿；字段齐全，确认后才会写入账本，可撤销。${hasTime ? "" : `交期时间默认 ${DEFAULT_TIME}，保存前请核对。`}`
      : `还有 ${missing.join("、") || "未确认项"} 未确认，不能保存。`,
    source: "local",
    ...given,
    ...(fileName && { sourceFileName: fileName }),
    evidence: [...named, ...read].slice(0, MOST_EVIDENCE),
    requiresConfirmation: true,
    canConfirm,
  };
}

/** The whole way from a document's fields to a draft with the shop's own customer, products and prices. */
export function mapExtractToDraft({
  extract,
  customers,
  products,
  fileName = "",
  previewImageId,
}: {
  extract: OrderExtract;
  customers: readonly Customer[];
  products: readonly Product[];
  fileName?: string;
  previewImageId?: string;
}): MappedExtract {
  const order = mapExtractOrder(extract);
  const archive = matchArchive(order, customers, products);
  // Both calls work on order itself, with their results read from it afterwards. They need the
  // matches from matchArchive and must come before the draft is built, which copies quantities,
  // prices and units into its lines.
  fillAreaQuantities(order, extract, archive, products);
  settleUnits(order, archive, products);
  const built = buildExtractOrderDraft({ order, archive, customers, products, fileName, previewImageId });
  const { brief, cached } = extract;
  // Undefined without a brief and empty without requirements; both fall back to the built
  // requirement.
  const wishes = brief?.requirements.join("；");
  // The fields after the spread must stay after it, or the built name, requirement and "local"
  // source would win. Warnings that both steps give are shown once, in the order they first came.
  return {
    draft: {
      ...built,
      projectName: pickProjectName([brief?.title, extract.order.title], fileName) || built.projectName,
      requirement: wishes || built.requirement,
      source: cached ? "cache" : "ai",
    },
    archive,
    missingPaths: extract.missing,
    warnings: [...new Set([...order.warnings, ...archive.warnings])],
    extract,
  };
}
