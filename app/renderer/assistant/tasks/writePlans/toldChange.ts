import { roundMoney } from "../../../core/basics/numbers";
import { leftOver } from "../../../core/reading/leftOver";
import { isA, type Piece } from "../../../core/reading/pieces";
import { readSentence } from "../../../core/reading/readSentence";
import type { Product } from "../../../core/records/product";
import type { WritePlanStep } from "../../answers/planRecords";
import { matchRecordByName, type PlanRecords } from "./recordNames";
import type { WriteEntity } from "./writeTools";

// A change that its pieces tell without a word for changing: 启明小学以后打95折, 胸牌涨一块, 名片停用.

const OUT_OF_USE = /停用|下架|启用|上架|恢复使用/;
const NUMBER = /电话|手机|号码?/;

const piecesOf = (text: string, { products, customers, suppliers }: PlanRecords) =>
  readSentence(text, {
    products,
    customerNames: customers.map(({ name }) => name),
    supplierNames: suppliers.map(({ name }) => name),
  }).pieces;

/** 涨5块, but 涨到20 tells the price itself. */
const isStep = (piece: Piece) =>
  piece.kind === "deed" && (piece.deed === "raise" || piece.deed === "lower") && !piece.text.endsWith("到");

/** The figures that no step takes: 手提袋改5块，送3个. A price that was raised by so much holds them. */
export function figuresLeft(text: string, steps: readonly WritePlanStep[], records: PlanRecords): string[] {
  const pieces = piecesOf(text, records);
  const values = steps.flatMap(({ args }) => Object.values(args).map(String)).join("\n");
  const isFigure = isA("money", "number", "count", "rate", "code");
  const isUsed = (piece: Piece) => values.includes("value" in piece ? String(piece.value) : piece.text.trim());
  return pieces.some(isStep) ? [] : leftOver(pieces, (piece) => !isFigure(piece) || isUsed(piece));
}

/** The kind of record that the sentence changes; nothing when it orders, or names no record of the shop. */
export function findToldChange(text: string, records: PlanRecords): WriteEntity | undefined {
  const pieces = piecesOf(text, records);
  if (pieces.some(isA("asks", "size", "area"))) return undefined;
  const person = pieces.find(isA("customer", "supplier"));
  const goods = pieces.some(isA("goods"));
  const isOrder = goods && pieces.some((piece) => piece.kind === "count" && piece.unit !== "块");
  if (isOrder) return undefined;
  if (person && !goods && pieces.some(isA("rate"))) return person.kind;
  if (person && NUMBER.test(text) && pieces.some(isA("code"))) return person.kind;
  const isChange = (piece: Piece) =>
    piece.kind === "deed" && (piece.deed === "change" ? text.includes("单价") : /[涨降]到/.test(piece.text));
  const isPriced = pieces.some(isChange);
  return goods && (isPriced || OUT_OF_USE.test(text) || pieces.some(isStep)) ? "product" : undefined;
}

/** 涨5块: the price that the article has then; nothing for a share of it, or where it is not clear which article. */
export function steppedPrice(text: string, records: PlanRecords, target: string): Product["price"] | undefined {
  const pieces = piecesOf(text, records);
  const step = pieces.find(isStep);
  const by = pieces.find(isA("money", "count", "number"));
  const product = records.products.find(({ id }) => id === matchRecordByName(records.products, target).hit?.id);
  if (!step || !by || !product || pieces.some(isA("rate")) || text.includes("%")) return undefined;
  const price = roundMoney(product.price + (step.kind === "deed" && step.deed === "lower" ? -by.value : by.value));
  return price > 0 ? price : undefined;
}
