import { foldName, trimmed } from "../../../core/basics/texts";
import type { Supplier } from "../../../core/records/purchasing";
import { containsAny } from "../../../extract/drafts/draftText";
import { SIGN_TRADE_WORDS } from "./tradeWords.data";

// Which of the shop's suppliers a question concerns.

const SEEKING = /哪家|哪个厂|推荐|外协|代工|能做|可以做什么|加工厂|供应商|厂家|上哪儿找/;

/** Whether the question looks for somebody to buy from or to have work done by. */
export const asksForSupplier = (question: string) => SEEKING.test(foldName(question));

function relevance({ name, category, remark }: Supplier, asked: string): number {
  const [foldedName, foldedRemark] = [foldName(trimmed(name)), foldName(trimmed(remark))];
  const isNamed = foldedName.length >= 2 && asked.includes(foldedName);
  const makesSigns = containsAny(foldedRemark, SIGN_TRADE_WORDS);
  const advertises = asked.includes("广告") && `${foldedName} ${foldedRemark}`.includes("广告");
  return (category === "外协加工" ? 3 : 0) + (isNamed ? 5 : 0) + (makesSigns ? 1 : 0) + (advertises ? 2 : 0);
}

const MOST_SUPPLIERS = 12;
const REMARK_LENGTH = 200;

/** Those who may help, the likeliest first, as the service learns of them. */
export function rankRelevantSuppliers(question: string, suppliers: readonly Supplier[]) {
  const asked = foldName(question);
  return suppliers
    .filter(({ name }) => trimmed(name) !== "")
    .map((supplier) => ({ supplier, score: relevance(supplier, asked) }))
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score)
    .slice(0, MOST_SUPPLIERS)
    .map(({ supplier: { name, category, remark } }) => ({
      name,
      category: category ?? "",
      remark: trimmed(remark).slice(0, REMARK_LENGTH),
    }));
}

const SHORTEST_MENTION = 3;

/** The shop's own suppliers that an answer names, with how to reach them. */
export function citedSuppliers(answer: string, cited: readonly string[], suppliers: readonly Supplier[]) {
  const byName = new Map(suppliers.map((supplier) => [trimmed(supplier.name), supplier]));
  // A shorter name stands in many a text that does not mean it.
  const mentioned = [...byName.keys()].filter((name) => name.length >= SHORTEST_MENTION && answer.includes(name));
  return [...new Set([...cited.map(trimmed), ...mentioned])].flatMap((name) => {
    const supplier = name ? byName.get(name) : undefined;
    return supplier ? [{ name, contact: trimmed(supplier.contact), phone: trimmed(supplier.phone) }] : [];
  });
}
