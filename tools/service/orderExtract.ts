import { toCents } from "../../app/renderer/core/basics/numbers";
import type { ShopCall } from "./backend";
import { fieldsOf, invalid } from "./input";
import type { Shop } from "./state";

// Reads an order out of a document by rule, so that another document gives another draft:
//   客户：晨光设计院
//   项目：综合楼
//   交期：2025-06-03 09:30
//   要求：覆哑膜
//   户内KT板 | 60×90cm | 2 张 | 45.00
//   合计：90.00 元

const SURE = 0.95;
const CACHED_MS = 30 * 60_000;

const asked = new WeakMap<Shop, Map<string, number>>();

/** Whether the shop has asked the same within half an hour. */
function wasAsked(shop: Shop, question: string): boolean {
  const questions = asked.get(shop) ?? new Map<string, number>();
  asked.set(shop, questions);
  const before = questions.get(question) ?? Number.NEGATIVE_INFINITY;
  questions.set(question, Date.now());
  return Date.now() - before < CACHED_MS;
}

const textOf = (value: unknown) => (typeof value === "string" ? value : "");

/** Text recognition puts single blanks between Chinese characters; several part two columns. */
const withoutGaps = (text: string) => text.replace(/(?<=\p{Script=Han}) (?=\p{Script=Han})/gu, "");

const inCents = (text = "") => {
  const amount = /\d[\d,]*(?:\.\d+)?/.exec(text)?.[0].replaceAll(",", "");
  return amount === undefined ? null : toCents(amount);
};

const QUANTITY = /^(\d+(?:\.\d+)?)\s*([^\d\s.]*)$/;

/** Name, spec, quantity, price and amount between strokes; a table without strokes may lack the spec. */
function readItem(line: string) {
  const [name = "", ...cells] = line.split(/[|｜\t]| {2,}/).map((cell) => cell.trim());
  const place = /[|｜]/.test(line) ? 1 : cells.findIndex((cell) => QUANTITY.test(cell));
  const [, qty, unit] = QUANTITY.exec(cells[place] ?? "") ?? [];
  if (!name || qty === undefined) return [];
  const spec = cells.slice(0, place).join(" ");
  const [unitPriceCents, amountCents] = [inCents(cells[place + 1]), inCents(cells[place + 2])];
  return [{ name, spec, unit, qty: Number(qty), unitPriceCents, amountCents, confidence: SURE }];
}

/** Of an order note alone: "彩色打印 20 份". */
function readWish(wish: string) {
  const [, name = "", qty, unit] = /^(.*?)[\s，,]*(\d+)\s*([份张本块个套页面条幅])$/.exec(wish.trim()) ?? [];
  return name ? [{ name, qty: Number(qty), unit, confidence: 0.7 }] : [];
}

export function extractOrder({ shop, body }: ShopCall) {
  const fields = fieldsOf(body);
  const [text, note, image] = [withoutGaps(textOf(fields.text)), textOf(fields.note), textOf(fields.image)];
  if (!text && !note && !image) throw invalid("缺少单据内容");
  const lines = text.split("\n").map((line) => line.trim());
  const allSaid = (word: string) => {
    const pattern = new RegExp(`^${word}\\s*[:：](.*)`);
    return lines.flatMap((line) => pattern.exec(line)?.[1]?.trim() || []);
  };
  const said = (word: string) => allSaid(word)[0] ?? "";

  const read = lines.flatMap(readItem);
  const isPictureOnly = image !== "" && read.length === 0;
  const seen = { name: "海报", spec: "60×90cm", unit: "张", qty: 1, confidence: 0.6 };
  const wished = text ? [] : note.split(/[\n；;。]/).flatMap(readWish);
  const title = said("项目");
  return {
    docType: said("合计") ? "quote" : "order",
    customer: { name: said("客户"), phone: said("电话"), confidence: said("客户") ? SURE : 0 },
    order: {
      title,
      businessDate: said("日期"),
      deliveryAt: said("交期"),
      remark: said("备注"),
      confidence: said("交期") ? SURE : 0.5,
    },
    items: isPictureOnly ? [seen] : [...read, ...wished],
    totals: { amountCents: inCents(said("合计")), confidence: said("合计") ? SURE : 0 },
    source: isPictureOnly ? "image" : "text",
    usage: { promptTokens: text.length + note.length, completionTokens: 40 * read.length },
    cached: wasAsked(shop, JSON.stringify(body)),
    ...(fields.brief === true && { brief: { category: title, title, requirements: allSaid("要求"), confidence: 0.9 } }),
  };
}

/** What any screenshot of a chat asks for. */
export const extractNote = () => ({ text: "A3 彩色打印 20 份\n周五下午取" });
