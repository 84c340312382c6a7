import type { CompressedImage } from "../../cloud/images";
import { newId } from "../../core/ids";
import { roundMoney, roundQty, sumMoney, toNumber } from "../../core/numbers";
import { evaluateQtyExpr } from "../../core/orderMath";
import type { Money } from "../../core/records/common";
import type { OrderItem } from "../../core/records/order";
import type { PriceOverride } from "../protocol/orderDrafts";
import type { Delivery } from "./deliveryText";
import { type DraftPick, matchesWord, papersIn, type QuoteCandidate } from "./draftProducts";
import {
  hasUnreadSize,
  isSoldByArea,
  isSoldByLength,
  type Measures,
  measuresOf,
  otherWorkIn,
  sheetsOf,
} from "./orderMeasures";
import type { ParsedOrderText } from "./orderText";

// How picked products become the draft of an order.

type DraftProduct = Omit<QuoteCandidate, "score">;

export interface OrderDraftItem
  extends Pick<
    OrderItem,
    | "productId"
    | "name"
    | "category"
    | "unit"
    | "spec"
    | "copies"
    | "qtyPerCopy"
    | "qty"
    | "price"
    | "amount"
    | "remark"
  > {
  qtyExpr: string;
  /**
   * How much of its product one piece takes, in the product's own unit, when it is sold by another one: a job priced as
   * a whole, a sheet of what is sold by area. 0 when that is not known. Such a line keeps its unit and description.
   */
  productQty?: number;
  /** The open price question of the draft that this line waits for. */
  gapKey?: string;
}

/** A price that the shop's list lacks; the lines that wait for it carry its key. */
export interface PriceGap {
  key: string;
  /** Place of the first line that waits for it. */
  itemIndex: number;
  sizeLabel: string;
  /** "594×841mm" */
  sizeText: string;
  /** Sheets; a set of drawings counts those of one copy. */
  pages: number;
  /** Square metres of one sheet. */
  areaExpr: string;
  suggestedName: string;
  suggestedSpec: string;
  /** Of one sheet, worked out from a size that has a price, and the product that it comes from. */
  suggestedPrice?: Money;
  suggestedFrom?: string;
  candidates: { id: string; name: string; spec: string; unit: string; price: Money; reason: string }[];
  /** The user leaves the price open. */
  skipped?: true;
}

/** What a careful shop owner would look at before such an order is saved. */
export interface OrderDraftRisk {
  level: "danger" | "warn" | "info";
  text: string;
}

/** A picture of the customer's file. It joins the shop's library only with the order that takes the draft over. */
export interface DraftPreview extends CompressedImage {
  keyword: string;
}

/** What order entry is handed, whoever made it. The user checks it and saves it there. */
export interface OrderDraft {
  id: string;
  customerName: string;
  taskName: string;
  projectName: string;
  requirement: string;
  /** "YYYY-MM-DD HH:MM", or empty. */
  deliveryAt: string;
  deliveryText: string;
  items: OrderDraftItem[];
  total: Money;
  /** What the user still has to settle. */
  missing: string[];
  note: string;
  /** Who chose the products: the program's own rules or the service, now or for an earlier question. */
  source: "local" | "ai" | "cache";
  previewImageId?: string;
  preview?: DraftPreview;
  priceOverride?: PriceOverride;
  /** The customer was told the lines' prices: their rate is not taken off again. */
  hasAgreedPrices?: boolean;
  /** The record that the user has checked; order entry looks for no other. */
  customerId?: string;
  /** The user has checked the name: only a customer of exactly this name is meant. */
  isCustomerChecked?: boolean;
  priceGaps?: PriceGap[];
  risks?: OrderDraftRisk[];
  sourceFileName?: string;
  fileTaskId?: string;
  sourceDocId?: string;
  intent?: string;
  /** The words of the file that the values were taken from. */
  evidence?: { label: string; source?: string; evidence: string }[];
  requiresConfirmation?: true;
  /** Nothing is missing. */
  canConfirm?: boolean;
}

const COLOURS = "黑白还是彩色";
const UNSAID = ["客户", "规格", "数量", "尺寸", "单价", "交期", COLOURS];

/** Whether the sentence lacks it, and not the price list. */
export const isUnsaid = (missing: string) => UNSAID.includes(missing);

/** How much of the product: pieces, metres, or square metres for each of them. */
function quantityOf(product: DraftProduct, pick: DraftPick, { dims, areaQty, copies: said, length, pages }: Measures) {
  const copies = said !== null && said > 1 ? said : undefined;
  const picked = Math.max(1, Math.round(toNumber(pick.qty)));
  if (isSoldByLength(product) && length !== null) return { qtyExpr: String(length), copies: copies ?? 1 };
  const sheets = sheetsOf(product, pages);
  if (sheets !== null) return { qtyExpr: String(sheets), copies: copies ?? 1 };
  if (!isSoldByArea(product)) return { qtyExpr: "1", copies: copies ?? picked };
  const area = dims[0]?.expr ?? areaQty ?? (copies ? 1 : picked);
  return { qtyExpr: String(area), copies: copies ?? 1 };
}

function draftLine(product: DraftProduct, pick: DraftPick, measures: Measures): OrderDraftItem {
  const { id, name, category, unit, spec, price } = product;
  const { qtyExpr, copies } = quantityOf(product, pick, measures);
  const qtyPerCopy = evaluateQtyExpr(qtyExpr) ?? 1;
  const qty = roundQty(copies * qtyPerCopy);
  const size = isSoldByArea(product) ? "" : measures.dims[0]?.text;
  return {
    productId: id,
    name,
    category: category || "其他服务",
    unit: unit || "个",
    spec: joinTexts(" ", spec, size),
    qtyExpr,
    qtyPerCopy,
    copies,
    qty,
    price,
    amount: roundMoney(qty * price),
    remark: "",
  };
}

const joinTexts = (separator: string, ...texts: (string | undefined)[]) => texts.filter(Boolean).join(separator);

export const draftTotal = (items: readonly Pick<OrderDraftItem, "amount">[]): Money =>
  sumMoney(items, ({ amount }) => amount);

export const deliveryFields = (delivery: Delivery | null) => ({
  deliveryAt: delivery ? `${delivery.date} ${delivery.time}` : "",
  deliveryText: delivery ? `${delivery.date} ${delivery.time}（${delivery.text}）` : "",
});

const SAID_MONEY = [
  /(?:单价|总价|每[张块个份本平套条面盒米]|已付|先付|付了|定金|押金|收了)\s*\d+(?:\.\d+)?(?![\d.]*\s*[张个份本页套条面盒平米])\s*[元块毛角]?/g,
  /[打按]\s*[\d.一二三四五六七八九]+\s*折(?![页叠])/g,
  /按\s*[\d.]+\s*[元块毛角]/g,
];

/** What the sentence says of money, which only the page can take: "单价50", "已付100", "打八折". */
export function moneyNotTaken(question: string, page: "开单" | "报价单"): string {
  const said = SAID_MONEY.flatMap((words) => question.match(words) ?? []).map((words) => words.trim());
  return said.length > 0 ? `**你说的「${said.join("、")}」还没有算进去，带入${page}后请填上。**` : "";
}

/** What the sentence orders and no line of the draft is: one of two papers, or of single and double sides. */
function leftOut(parsed: ParsedOrderText, items: readonly OrderDraftItem[]): string[] {
  const names = items.map(({ name }) => name).join();
  // A3图文 may be the customer.
  const order = parsed.question.replace(parsed.customerName, " ");
  const papers = papersIn(names).length > 0 ? papersIn(order).filter((paper) => !names.includes(paper)) : [];
  const sides = ["单面", "双面"].every((side) => order.includes(side))
    ? ["单面", "双面"].filter((side) => !names.includes(side))
    : [];
  return [...otherWorkIn(parsed), ...papers, ...sides];
}

/** The draft of the picked products, with what the sentence says of them. */
export function buildOrderDraft(
  parsed: ParsedOrderText,
  products: readonly DraftProduct[],
  picks: readonly DraftPick[],
  source: OrderDraft["source"],
): OrderDraft {
  const { customerName, dims, areaQty, materials, crafts, delivery, question } = parsed;
  const unknown = [...materials, ...crafts].filter((word) => !products.some((product) => matchesWord(word, product)));
  const items = picks
    .flatMap((pick) => {
      const product = products.find(({ id }) => id === pick.productId);
      return product ? measuresOf(product, parsed).map((measures) => draftLine(product, pick, measures)) : [];
    })
    .filter(({ qty }) => qty > 0);
  const firstWord = materials[0] ?? items[0]?.name;
  // One square metre stands in for a size that nobody has told.
  const isUnmeasured = areaQty === null && items.some((item) => isSoldByArea(item) && item.qtyExpr === "1");
  const lacksSize = isUnmeasured || hasUnreadSize(question);
  const isPrint = ({ name, category }: OrderDraftItem) => /[打复]印/.test(name + category);
  const lacksColours = /[打复]印/.test(question) && !/[打复]印/.test(unknown.join()) && !items.some(isPrint);
  const lacking = leftOut(parsed, items);
  const notFound = `「${unknown.join("、")}」在货品档案里没找到对应项目，先在「货品管理」建好再开单。`;
  return {
    id: newId("odraft"),
    customerName,
    taskName: joinTexts(" · ", items[0]?.name ?? firstWord, crafts.join("、")),
    projectName: joinTexts(" ", dims[0]?.text, firstWord),
    requirement: question,
    ...deliveryFields(delivery),
    items,
    total: draftTotal(items),
    missing: [...unknown, ...(lacksSize ? ["尺寸"] : []), ...(lacksColours ? [COLOURS] : [])],
    note: joinTexts(
      "",
      moneyNotTaken(question, "开单"),
      lacking.length > 0 ? `**「${lacking.join("、")}」的那一项没有拟进来，带入开单后请补上。**` : "",
      "单价取自本店货品档案（专属价优先），数量、交期都可以在开单页改。",
      unknown.length > 0 ? notFound : "",
      "这份只是草稿，点「带入开单」后自己点保存才落库。",
    ),
    source,
  };
}
