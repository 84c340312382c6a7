import { asListOf, asObject, asText, asTexts } from "../../app/renderer/core/basics/values";
import type { ShopCall } from "./backend";
import { fieldsOf, text } from "./input";

// Picks, an expense and a summary, made by rule of nothing but what the program sends.

const readOffer = (value: unknown) => {
  const { id, name } = asObject(value);
  return asText(id) ? { id: asText(id), name: asText(name) } : null;
};

/** "彩色打印，A4" is of the kind 彩色打印. */
const kindOf = ({ name }: { name: string }) => name.split(/[，,（(]/)[0] ?? "";

/** The first offer of each kind that the question names, else the first of all. */
function findOffers(question: string, list: unknown) {
  const offers = asListOf(list, readOffer);
  const named = offers.filter((offer) => kindOf(offer) !== "" && question.includes(kindOf(offer)));
  const firsts = named.filter((offer, at) => named.findIndex((other) => kindOf(other) === kindOf(offer)) === at);
  return firsts.length > 0 ? firsts : offers.slice(0, 1);
}

export function pickForOrder({ body }: ShopCall) {
  const picks = findOffers(text(fieldsOf(body), "question", 2000), fieldsOf(body).products);
  return { picks: picks.map(({ id }) => ({ productId: id, qty: 1 })), source: "ai", note: "" };
}

const TAKEN_OUT = /(?:去掉|删掉|删除|不要)([^，。；、\s]+)/g;

/** A new quote gets one hundred of each thing; the lines of the last one stay, but for those to be taken out. */
export function pickForQuote({ body }: ShopCall) {
  const fields = fieldsOf(body);
  const question = text(fields, "question", 2000);
  if (!Array.isArray(fields.previous)) {
    const picks = findOffers(question, fields.candidates).map(({ id }) => ({ productId: id, qty: 100 }));
    return { picks, source: "ai", note: "数量先按 100 份配。" };
  }
  const gone = [...question.matchAll(TAKEN_OUT)].map(([, word = ""]) => word);
  const names = new Map(asListOf(fields.candidates, readOffer).map(({ id, name }) => [id, name]));
  const picks = fields.previous.filter((pick) => {
    const name = names.get(asText(asObject(pick).productId)) ?? "";
    return !gone.some((word) => name.includes(word));
  });
  return { picks, source: "ai", note: "其余保持上一版。" };
}

/** The category whose name the sentence begins to say, and the amount when only one figure stands there. */
export function readExpense({ body }: ShopCall) {
  const fields = fieldsOf(body);
  const question = text(fields, "question", 2000);
  const figures = question.replace(/(\d),(?=\d{3})/g, "$1").match(/\d+(?:\.\d+)?/g) ?? [];
  const category = asTexts(fields.categories).find((name) => question.includes(name.slice(0, 2)));
  return { ...(figures.length === 1 && { amount: Number(figures[0]) }), category, source: "ai" };
}

export function wordBrief({ body }: ShopCall) {
  const day = fieldsOf(body);
  const debtor = asText(asObject(Array.isArray(day.debtors) ? day.debtors[0] : undefined).name);
  const lines = [
    `${text(day, "date")} 开单 ${day.orders} 张，营收 ${day.revenue} 元，实收 ${day.received} 元。`,
    `支出 ${day.expenseTotal} 元，净利约 ${day.netProfit} 元。`,
    debtor && `客户共欠 ${day.unpaidTotal} 元，先催「${debtor}」。`,
  ];
  return { text: lines.filter(Boolean).join("\n"), source: "ai" };
}
