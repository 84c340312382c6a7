import { isA } from "../../../core/reading/pieces";
import type { ShopWords } from "../../../core/reading/readSentence";
import type { QueryCondition, QueryEntity, QuerySpec } from "../querySpec";
import { fieldLabel, QUERY_DEFAULT_LIMIT, QUERY_ENTITIES } from "./entities";
import { nameCondition } from "./names";
import type { Question } from "./question";
import { EARLIEST } from "./questionDays";
import type { Name } from "./questionPieces";
import type { Asked } from "./questionWords.data";
import { addsUp, type Given, MEASURES, ROLE_FIELDS, STATES, type Way } from "./ways";

// The query of a way, with the days, names, goods and states that the question tells.

/** A4 and KT板, but 157g. */
const asWritten = (word: string) => (/^\d/.test(word) ? word : word.toUpperCase());

/**
 * Some work is a category of the price list, some only a line of it. 彩色 is a kind of printing where there is such a
 * category: 黑白打印 on 彩色激光纸 is none.
 */
export function goodsGiven({ goods }: Question, { products = [] }: ShopWords): QueryCondition[] {
  let meant = products;
  const conditionFor = (piece: Question["goods"][number]): QueryCondition => {
    const [word, fields] =
      piece.kind === "goods"
        ? [piece.word, ["name", "category"] as const]
        : [piece.value.toLowerCase(), ["category", "name"] as const];
    for (const field of fields) {
      const found = meant.filter((product) => product[field]?.toLowerCase().includes(word));
      if (found.length === 0) continue;
      meant = found;
      return { field, op: "contains", value: asWritten(word) };
    }
    return { field: "name", op: "contains", value: asWritten(word) };
  };
  // The article first: 彩色名片 is no kind of printing.
  const articles = new Map(goods.filter(isA("goods")).map((piece) => [piece, conditionFor(piece)] as const));
  return goods.map((piece) => (piece.kind === "goods" && articles.get(piece)) || conditionFor(piece));
}

/** The records of whoever is named; of several those of each. */
function namesGiven(entity: QueryEntity, names: readonly Name[], shop: ShopWords): Given[] {
  const fields = new Map<string, Name[]>();
  for (const name of names) {
    const field = ROLE_FIELDS[entity][name.kind];
    if (field) fields.set(field, [...(fields.get(field) ?? []), name]);
  }
  return [...fields].map(([field, [first, ...others]]) => {
    const meant = [first, ...others].flatMap((name) => name?.meant ?? []);
    const [name = ""] = meant;
    if (others.length > 0) return { cond: { field, op: "in", value: meant }, label: meant.join("、") };
    const rivals = { customer: shop.customerNames, supplier: shop.supplierNames }[String(first?.kind)];
    const cond: QueryCondition = rivals ? nameCondition(field, name, rivals) : { field, op: "eq", value: name };
    // 小李欠多少 must not be told what everybody owes on the orders that 小李 has written.
    const category = first && !name.includes(first.text) ? `${name}（「${first.text}」记在这一类）` : name;
    const label = { operatorName: `${name}经手`, category }[field];
    return { cond, label: label ?? `「${name}」` };
  });
}

/** 微信和支付宝 are two kinds of one column: either will do. */
function eitherOf(states: readonly Given[]): Given[] {
  const fields = new Set(states.map(({ cond }) => cond.field));
  return [...fields].flatMap((field) => {
    const same = states.filter(({ cond }) => cond.field === field);
    const isChoice = same.length > 1 && same.every(({ cond }) => cond.op === "eq" || cond.op === "in");
    if (!isChoice) return same.slice(0, 1);
    const value = [...new Set(same.flatMap(({ cond }) => cond.value))];
    return { cond: { field, op: "in", value }, label: [...new Set(same.map(({ label }) => label))].join("、") };
  });
}

const describeLimit = ({ op, value }: Pick<QueryCondition, "op" | "value">) =>
  Array.isArray(value) ? value.join("~") : `${{ gte: "≥", eq: "=" }[String(op)] ?? "≤"}${value}`;

function sortOf(
  { about }: Question,
  entity: QueryEntity,
  { by, latest, isOldestFirst }: Way,
  amount?: string,
): QuerySpec["sort"] {
  const day = QUERY_ENTITIES[entity].dateField;
  const isOldest = isOldestFirst || about.has("earliest");
  if (day && !by && (latest || about.has("latest") || isOldest)) {
    return { field: day, dir: isOldest ? "asc" : "desc" };
  }
  const isRanked = by !== undefined || ["most", "ranking", "first"].some((how) => about.has(how as Asked));
  const dir = about.has("least") ? "asc" : "desc";
  return amount && (isRanked || dir === "asc") ? { field: amount, dir } : undefined;
}

const FLOWS = { by: ["direction"], sum: ["amount"] };
const DIMENSIONS: Readonly<Record<string, string>> = { name: "货品", category: "类目" };

export function specOf(question: Question, chosen: Way, shop: ShopWords): QuerySpec {
  const { about, names, days, limit, figures, code, unread } = question;
  const { entity, after = "" } = chosen;
  const { label, amountField, sumFields, textFields } = QUERY_ENTITIES[entity];
  const dateField = chosen.day ?? QUERY_ENTITIES[entity].dateField ?? "";
  const told = <Value>(words: Readonly<Partial<Record<Asked, Value>>> = {}) =>
    (Object.keys(words) as Asked[]).filter((word) => about.has(word)).flatMap((word) => words[word] ?? []);

  const period = days.map(({ from, to }): Given => {
    return {
      cond: { field: dateField, op: "between", value: [from, to] },
      label: from === EARLIEST ? `${to} 以前` : `${from} ~ ${to}`,
    };
  });
  const goods = goodsGiven(question, shop);
  const named = namesGiven(entity, names, shop);
  // 王芳和小李谁做得多 compares these two, and not their customers.
  const several = named.find(({ cond }) => cond.op === "in")?.cond.field;
  const isEach = several !== undefined && chosen.sum && (!chosen.by || about.has("who") || about.has("whichOne"));
  const states = eitherOf([...((!isEach && chosen.given) || []), ...told(STATES[entity])]);

  const isSum = addsUp(chosen, about);
  // Money in and money out together are no figure that anybody asks for.
  const isFlow = entity === "ledger" && isSum && !states.some(({ cond }) => cond.field === "direction");
  const way = { ...chosen, ...(isEach && { by: [several] }), ...(isFlow && FLOWS) };
  const { by, sum } = way;
  const measure = (by && sum?.at(-1)) ?? told(MEASURES[entity])[0] ?? amountField ?? sumFields[0];
  // 库存最少 asks for none that nobody counts.
  const isCounted = measure === "stock" && about.has("least");
  const limits: QueryCondition[] =
    limit && measure ? [{ field: measure, ...limit }] : isCounted ? [{ field: measure, op: "gte", value: 1 }] : [];
  // Goods that are not counted have a stock of 0: those that are come first. Who may not know it is refused.
  const isStock = entity === "product" && (limit !== undefined || measure === "stock");
  // 那单1475 tells which order it is, and not what somebody's orders come to.
  const isExact = limit?.op === "eq";
  const counted = way.isCounted || isExact ? [{ field: "", op: "count" as const }] : [];
  const sort =
    sortOf(question, entity, way, measure) ?? (isStock && measure ? { field: measure, dir: "desc" } : undefined);

  // The orders that hold it: what else they hold is no matter.
  const held = ["order", "purchase", "quote"].includes(entity) ? goods.map(({ value }) => value).join("") : "";
  const text = held || unread.join(" ");
  const conds = [
    ...(held ? [] : goods),
    ...(code && way.field ? [{ field: way.field, op: "contains" as const, value: code }] : []),
    ...[...period, ...states, ...named].map(({ cond }) => cond),
    ...(by && !isExact ? [] : limits),
  ];
  const limited = limits.map(describeLimit).join("");
  const grouped = by && `按${by.map((field) => DIMENSIONS[field] ?? fieldLabel(entity, field)).join("、")}汇总`;
  const title = [
    label,
    goods.length > 0 && `「${goods.map(({ value }) => value).join("")}」`,
    code?.toUpperCase(),
    unread.length > 0 && `含「${text}」`,
    period[0]?.label ?? (dateField && sum && !about.has("owed") && "全部"),
    ...states.map((state) => state.label).filter((state) => !after.includes(state)),
    ...named.map((name) => name.label),
    !by && limited && `${fieldLabel(entity, measure ?? "")} ${limited}`,
    (after || grouped) && `${after || grouped}${by && limited ? `（${limited}）` : ""}`,
  ];
  const [first = ""] = textFields;
  // 彩色A4打印多少钱一张 speaks of one sheet, and of no first line.
  const [figure] = about.has("price") ? [] : figures;
  const top = about.has("oneOrder") ? 1 : figure && "value" in figure ? figure.value : undefined;
  return {
    entity,
    // A list of everything is asked for by the field that every record fills.
    conds: conds.length > 0 || text || by ? conds : [{ field: first, op: "notempty" }],
    ...(text && { text }),
    ...(sort && { sort: way.isCounted ? { ...sort, field: "count" } : sort }),
    // All who owe so much, not the first of them.
    limit: top ?? way.latest ?? (by && limited ? undefined : way.limit) ?? QUERY_DEFAULT_LIMIT,
    sum: isSum && !by && entity !== "product" && measure ? [...(sum ?? [measure])] : [],
    ...(by && {
      group: {
        by: [...by],
        aggs: [...counted, ...((!isExact && sum) || []).map((field) => ({ field, op: "sum" as const }))],
      },
    }),
    ...(by && limits.length > 0 && !isExact && { having: limits }),
    label: title.filter(Boolean).join(" · "),
  };
}
