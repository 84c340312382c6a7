import { FIRST_DAY } from "../../../core/basics/dates";
import { isA } from "../../../core/reading/pieces";
import type { Goods } from "../../../core/reading/priceList";
import type { ShopWords } from "../../../core/reading/readSentence";
import { alsoCalled } from "../../../core/reading/words";
import type { QueryCondition, QueryEntity, QuerySpec } from "../querySpec";
import { isAbout } from "./besideWords";
import { fieldLabel, QUERY_DEFAULT_LIMIT, QUERY_ENTITIES } from "./entities";
import { nameCondition } from "./names";
import type { Question } from "./question";
import type { Name } from "./questionPieces";
import { type Asked, askedWords, type ByWord } from "./questionWords.data";
import { SHAPE_WORDS, shapeOf } from "./shape";
import { FILED, type Given, MEASURES, ROLE_FIELDS, STATES, type Topic } from "./topics";

// The query for the records of a topic, with the days, names, goods and states that the question tells.

/** A4 and KT板, but 157g. */
const asWritten = (word: string) => (/^\d/.test(word) ? word : word.toUpperCase());

/** How the price list calls it: 打印纸 may be 复印纸 there. Paper for copies is no copy. */
function wordInList(word: string, products: readonly Goods[]): string {
  const isListed = (each: string) =>
    products.some(({ name, category = "" }) =>
      `${name} ${category}`.toLowerCase().replace(`${each}纸`, "").includes(each),
    );
  return isListed(word) ? word : (alsoCalled(word).find(isListed) ?? word);
}

/** A4双面彩印 is what an article is called, and its parts mean no others. */
function nameSaid(goods: Question["goods"], products: readonly Goods[]): string | undefined {
  const said = goods.map(({ text }) => text).join("");
  return goods.length > 1 ? products.find(({ name }) => name.toLowerCase() === said.toLowerCase())?.name : undefined;
}

const COLOUR_PRINTS = ["彩色打印", "彩印", "彩打"];

/** 彩印 is a category, and may be what the shop calls an article in another one. */
const isColourPrint = ({ goods }: Question, { products = [] }: ShopWords) =>
  goods.every(isA("trait")) &&
  products.some(({ name, category = "" }) => /彩[印打]/.test(name) && !category.includes("彩色"));

/**
 * Some work is a category of the price list, some only a line of it. 彩色 is a kind of printing where there is such a
 * category: 黑白打印 on 彩色激光纸 is none.
 */
export function goodsGiven({ goods, about }: Question, { products = [] }: ShopWords): QueryCondition[] {
  const whole = nameSaid(goods, products);
  if (whole) return [{ field: "name", op: "contains", value: whole }];
  let meant = products;
  const conditionFor = (piece: Question["goods"][number]): QueryCondition => {
    const [word, fields] =
      piece.kind === "goods"
        ? [wordInList(piece.word, products), ["name", "category"] as const]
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
  // 手提袋和无纺布袋各剩多少; A4 belongs to A4复印纸
  const traits = new Map(goods.filter(isA("trait")).map((piece) => [piece.at + piece.text.length, piece.text]));
  if (
    about.has("each") &&
    articles.size > 1 &&
    [...articles.keys()].filter(({ at }) => traits.has(at)).length === traits.size
  ) {
    const value = [...articles].map(([{ at }, cond]) => `${traits.get(at)?.toUpperCase() ?? ""}${cond.value}`);
    return [{ field: "name", op: "contains", value }];
  }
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

const DIMENSION_LABELS: Readonly<Record<string, string>> = { name: "货品", category: "类目" };

/** Orders that hold goods are told one by one: what else they hold is no part of a sum. */
const HOLDERS: readonly QueryEntity[] = ["order", "purchase", "quote"];
const SOLD_ALONE: readonly QueryEntity[] = ["item", "product", "supply"];

const told = <Value>(about: Question["about"], words: ByWord<Value | readonly Value[]> = {}) =>
  (Object.keys(words) as Asked[]).filter((word) => about.has(word)).flatMap<Value>((word) => words[word] ?? []);

/** Whether each word of the question has its place in a query for these records. */
function isCovered({ about, names }: Question, says: string, also: string, { entity, day }: Topic): boolean {
  const hasDay = (day ?? QUERY_ENTITIES[entity].dateField) !== undefined;
  const known = new Set<string>([
    ...askedWords(`${says} ${also}`),
    ...SHAPE_WORDS,
    // 有提成的单子 is no sum of commissions: a topic has to say that it tells them.
    ...Object.keys(STATES[entity] ?? {}).filter((word) => !(word in (MEASURES[entity] ?? {}))),
    ...Object.keys(ROLE_FIELDS[entity]),
    ...(hasDay ? ["period"] : []),
    ...([...HOLDERS, ...SOLD_ALONE].includes(entity) ? ["goods", "supply"] : []),
    ...(names.length > 1 ? ["each"] : []),
    ...(entity === "order" ? ["orderCode"] : []),
  ]);
  return [...about].every((word) => known.has(word));
}

/** The query that asks a topic for what the question wants to know; nothing when it holds more than that. */
export function specOf(
  question: Question,
  [says, also, topic]: readonly [says: string, also: string, topic: Topic],
  shop: ShopWords,
): QuerySpec | undefined {
  const { about, names, days, limit, code, unread, quantity } = question;
  const { entity, after = "", sum: columns } = topic;
  if (!isAbout(about, says) || (topic.needsWord && unread.length === 0)) return undefined;
  if (!isCovered(question, says, also, topic)) return undefined;
  const isPointed =
    code !== undefined || limit?.op === "eq" || about.has("walkIn") || names.some(isA("customer", "supplier"));
  if ((topic.isTicket && !isPointed) || (quantity && entity !== "item" && !about.has("owed"))) return undefined;

  const { label, amountField, sumFields, textFields } = QUERY_ENTITIES[entity];
  const dateField = topic.day ?? QUERY_ENTITIES[entity].dateField ?? "";
  const measure = columns?.at(-1) ?? told(about, MEASURES[entity])[0] ?? amountField ?? sumFields[0];
  const shape = shapeOf(question, topic, measure);
  if (!shape) return undefined;

  const period = days.map(({ from, to }): Given => {
    return {
      cond: { field: dateField, op: "between", value: [from, to] },
      label: from === FIRST_DAY ? `${to} 以前` : `${from} ~ ${to}`,
    };
  });
  // What is bought stands in no category of the price list.
  const isWork = entity === "item" && isColourPrint(question, shop);
  const goods = goodsGiven(question, shop).map((cond): QueryCondition => {
    if (isWork && cond.value === "彩色") return { ...cond, field: "work", value: COLOUR_PRINTS };
    return entity === "supply" ? { ...cond, field: "name" } : cond;
  });
  const named = namesGiven(entity, names, shop);
  // 王芳和小李谁做得多 compares these two.
  const several = named.find(({ cond }) => cond.op === "in")?.cond.field;
  const isByTime = shape.by.some((field) => field === "month" || field === dateField);
  // 金鼎物业欠的是哪几张单，各欠多少: of one there is nothing to compare.
  const isOne = (field: string) =>
    field === "customerName" && !several && named.some(({ cond }) => cond.field === field);
  const by = several && shape.by.length > 0 && !isByTime ? [several] : shape.by.filter((field) => !isOne(field));
  // Whoever only passed by is no great customer.
  const isGreat = by.includes("customerName") && isAbout(about, "most|ranking|first !owed");
  const states = eitherOf([
    ...(topic.given ?? []),
    ...(isGreat ? [FILED] : []),
    // Those of a ticket are asked for; of whom it is, is told.
    ...told(topic.isTicket ? new Set([...about].filter((word) => word === "walkIn")) : about, STATES[entity]),
  ]).filter(({ cond }) => !(topic.isBothWays && cond.field === "direction"));

  // The orders that hold it: what else they hold is no matter.
  const held = HOLDERS.includes(entity) ? goods.map(({ value }) => value).join("") : "";
  // What is owed on them is owed, whatever else they hold.
  const isOwed = measure === "unpaidAmount" && names.length > 0;
  const isSum =
    (!held || isOwed) && entity !== "product" && (columns !== undefined || about.has("much") || about.has("yuan"));
  // 谁买的台历最多 asks for no sum of all that was on these orders.
  if (held && !isOwed && shape.by.length > 0 && !shape.isCounted) return undefined;
  // Money in and money out together are no figure that anybody asks for.
  const isFlow = entity === "ledger" && isSum && !states.some(({ cond }) => cond.field === "direction");
  const groups = isFlow && by.length === 0 ? ["direction"] : by;
  // Discounts and days of credit add up to nothing.
  const sums = columns ?? (measure && !/^(?:discountRate|creditDays)$/.test(measure) ? [measure] : []);

  const limits: QueryCondition[] = [
    ...(limit && measure ? [{ field: measure, ...limit }] : []),
    // 上次还钱是哪天: the last order may not be paid at all.
    ...(measure && /^(?:netReceived|paid)Amount$/.test(measure) && about.has("last")
      ? [{ field: measure, op: "gte" as const, value: 0.01 }]
      : []),
    // 库存最少 and 不到20个 ask for none that nobody counts.
    ...(measure === "stock" && (limit || about.has("least")) ? [{ field: measure, op: "gte" as const, value: 1 }] : []),
  ];
  // Goods that are not counted have a stock of 0: those that are come first. Who may not know it is refused.
  const [first] = topic.show ?? [];
  const sort =
    shape.sort ??
    (measure === "stock" ? { field: measure, dir: "desc" as const } : undefined) ??
    (first && groups.length === 0 ? { field: first, dir: "asc" as const } : undefined);
  const show = groups.length === 0 ? [...new Set([...(topic.show ?? []), ...shape.show])] : shape.show;

  const text = [held, ...unread].filter(Boolean).join(" ");
  const conds = [
    ...(held ? [] : goods),
    ...(quantity && entity === "item" ? [{ field: "qty", op: "eq" as const, value: quantity }] : []),
    ...(code ? [{ field: topic.field ?? "code", op: "contains" as const, value: code }] : []),
    ...[...period, ...states, ...named].map(({ cond }) => cond),
    ...(groups.length > 0 ? [] : limits),
  ];
  const limited = limits.slice(0, 1).map(describeLimit).join("");
  const grouped =
    groups.length > 0 &&
    (topic.grouped && groups[0] === "customerName"
      ? topic.grouped
      : `按${groups.map((field) => DIMENSION_LABELS[field] ?? fieldLabel(entity, field)).join("、")}汇总`);
  const title = [
    label,
    goods.length > 0 && `「${goods.map(({ value }) => [value].flat().join("、")).join("")}」`,
    quantity && entity === "item" && `数量 ${quantity}`,
    code?.toUpperCase(),
    unread.length > 0 && `含「${unread.join(" ")}」`,
    period[0]?.label ?? (dateField && columns && !about.has("owed") && "全部"),
    ...states.map((state) => state.label).filter((state) => !`有${after}${grouped}`.includes(state)),
    ...named.map((name) => name.label),
    groups.length === 0 && limited && `${fieldLabel(entity, measure ?? "")} ${limited}`,
    after,
    grouped && `${grouped}${limited ? `（${limited}）` : ""}`,
  ];
  const [filled = ""] = textFields;
  const isGrouped = groups.length > 0;
  return {
    entity,
    // A list of everything is asked for by the field that every record fills.
    conds: conds.length > 0 || text || isGrouped ? conds : [{ field: filled, op: "notempty" }],
    ...(text && { text }),
    ...(sort && { sort }),
    limit: shape.limit ?? QUERY_DEFAULT_LIMIT,
    sum: isSum && !isGrouped ? [...sums] : [],
    ...(isGrouped && {
      group: {
        by: [...groups],
        aggs: [
          ...(shape.isCounted ? [{ field: "", op: "count" as const }] : []),
          ...sums.map((field) => ({ field, op: "sum" as const })),
        ],
      },
    }),
    ...(isGrouped && limits.length > 0 && { having: limits }),
    ...(show.length > 0 && { show: [...show] }),
    label: title.filter(Boolean).join(" · "),
  };
}
