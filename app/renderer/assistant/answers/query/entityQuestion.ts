import { characterPairs } from "../../../core/basics/texts";
import type { QueryEntity, QuerySpec } from "../querySpec";
import { describeLimit, findAmountLimit } from "./amounts";
import { fieldLabel, QUERY_DEFAULT_LIMIT, QUERY_ENTITIES } from "./entities";
import {
  COUNTED,
  KIND_WORDS,
  MEASURES,
  NOUNS,
  PURCHASING,
  QUESTION,
  RARE,
  RULES,
  SEARCH,
  SORTS,
  SUM,
} from "./entityRules";
import { wordsOf } from "./filler";
import { type Draft, levelGiven } from "./queryDraft";
import { daysGiven, type Given, NAMED, namesGiven, type Question } from "./question";
import { literally } from "./reading";
import { DEBT, ENTITY_WORDS, isKindWord, isOwnDebt, ORDER_NOUNS } from "./words";

// Questions for the records of one kind: what is said of them becomes conditions.

const LONGEST_HIT = 4;

/** The kind of records that the longest word names, and that word's length. */
export function detectQueryEntity(text: string): { entity: QueryEntity; hit: number } | null {
  let best: { entity: QueryEntity; word: string } | undefined;
  for (const [entity, words] of ENTITY_WORDS) {
    for (const word of words) {
      if (text.includes(word) && word.length > (best?.word.length ?? 0)) best = { entity, word };
    }
  }
  if (!best) return null;
  const hit = Math.min(LONGEST_HIT, best.word.length);
  if (best.entity === "order" || !ORDER_NOUNS.test(text)) return { entity: best.entity, hit };
  const orderWords = ENTITY_WORDS.find(([entity]) => entity === "order")?.[1] ?? [];
  const orderHit = Math.max(...orderWords.filter((word) => text.includes(word)).map((word) => word.length));
  return orderHit >= hit ? { entity: "order", hit: Math.min(LONGEST_HIT, orderHit) } : { entity: best.entity, hit };
}

function categoryGiven({ text, use, context }: Question, entity: QueryEntity): Given[] {
  const { productCategories = [], expenseCategories = [] } = context;
  const categories = entity === "product" ? productCategories : entity === "expense" ? expenseCategories : [];
  const whole = categories.find((category) => category && text.includes(category.toLowerCase()));
  if (whole) use(literally(whole.toLowerCase()));
  const category = whole ?? (entity === "expense" ? spokenCategory(text, use, categories) : undefined);
  return category ? [{ cond: { field: "category", op: "eq", value: category }, label: category }] : [];
}

const partsOf = (categories: readonly string[]) =>
  categories
    .flatMap((category) => characterPairs(category).map((part) => ({ category, part })))
    .filter(({ part }) => !/支出|费用/.test(part));

/** 水电 is booked as 水电费, 工资 as 员工工资. */
function spokenCategory(text: string, use: Question["use"], categories: readonly string[]): string | undefined {
  const found = partsOf(categories).filter(({ part }) => text.includes(part));
  const [first] = found;
  if (!first || found.some(({ category }) => category !== first.category)) return undefined;
  for (const { part } of found) use(new RegExp(`${literally(part).source}费?`));
  return first.category;
}

export interface EntityDraft extends Draft {
  score: number;
  /** The query looks for words that may mean something else. */
  isGuess: boolean;
}

const isPaidBy = (text: string) => KIND_WORDS.some(([words]) => words.test(text));

const SUPPLIERS = /供[货应]商/;
const TRADED = /进|采购|欠|付|货款|最|排/;

/** The kind of records that is meant. It is the purchases when a supplier's name, or 欠 before the name, says so. */
function entityOf({ text, mentions, context }: Question): { entity: QueryEntity; hit: number } | null {
  const found = detectQueryEntity(text);
  // An expense tells no account; the flow of money does.
  if (!found && mentions.some(({ account }) => account)) return { entity: "account", hit: LONGEST_HIT };
  // How many suppliers there are stands on their own page.
  if (found?.entity === "purchase" && SUPPLIERS.test(text) && !TRADED.test(text)) return null;
  const asksForAccount = mentions.some(({ account }) => account) || isPaidBy(text);
  if (found?.entity === "expense" && asksForAccount) return { ...found, entity: "ledger" };
  if (found?.entity === "ledger" && PURCHASING.test(text) && /花/.test(text) && !asksForAccount) {
    return { ...found, entity: "purchase" };
  }
  // 房租花了多少 is booked as an expense.
  const isExpense = partsOf(context.expenseCategories ?? []).some(({ part }) => text.includes(part));
  if (found?.entity === "ledger" && /花/.test(text) && isExpense && !asksForAccount) {
    return { ...found, entity: "expense" };
  }
  // What a customer spends comes in.
  if (found?.entity === "ledger" && /花了/.test(text) && mentions.some(({ customer }) => customer)) {
    return { ...found, entity: "order" };
  }
  const suppliers = mentions.filter(({ supplier }) => supplier);
  const isOwedTo = new RegExp(`欠[了着]?\\s*${NAMED}`).test(text);
  const isSupplier = suppliers.some(({ customer }) => !customer || isOwedTo);
  if (found?.entity !== "order") return found;
  // What a supplier owes the shop stands nowhere, nor does what the shop owes a customer.
  if (isSupplier && DEBT.test(text)) return /欠[了着]?我/.test(text) ? null : { ...found, entity: "purchase" };
  return isOwedTo || isOwnDebt(text) ? null : found;
}

/** What the question says of the state of the records, and of what kind they are. */
function statesGiven({ use }: Question, entity: QueryEntity): Given[] {
  const found = (RULES[entity] ?? []).map((rules) => rules.find(({ words }) => use(words)));
  return found.filter((rule) => rule !== undefined);
}

interface Amount {
  /** The column that the question speaks of, by whatever word. */
  field?: string;
  given: Given[];
  /** It has to be told below the table: no column shows it, or it is owed. */
  isTold: boolean;
}

function readAmount({ text, use }: Question, entity: QueryEntity): Amount {
  const { columns, amountField } = QUERY_ENTITIES[entity];
  const measure = MEASURES[entity]?.find(([words]) => use(words))?.[1];
  const field = measure ?? amountField;
  const label = field ? fieldLabel(entity, field) : "";
  const given: Given[] = [];
  if (field && RARE.includes(field)) {
    given.push({ cond: { field, op: "gte", value: 0.01 }, label: `有${label.replace("已", "")}` });
  }
  const limit = field && findAmountLimit(text);
  if (limit) {
    const { op, value, words } = limit;
    use(literally(words));
    given.push({ cond: { field, op, value }, label: `${label} ${describeLimit(limit)}` });
  }
  const isShown = measure !== "unpaidAmount" && columns.includes(measure ?? "");
  return { ...(field && { field }), given, isTold: measure !== undefined && !isShown && !ORDER_NOUNS.test(text) };
}

function readSort({ text, use }: Question, entity: QueryEntity, amount?: string): QuerySpec["sort"] {
  for (const [words, by, dir] of SORTS) {
    const field = by === "date" ? QUERY_ENTITIES[entity].dateField : amount;
    if (field && words.test(text) && use(words)) return { field, dir };
  }
  return undefined;
}

/** A time that no rule reads. It is no word to look for. */
const UNREAD_TIME = /近|半年|季度|个月|[\d一二两三四五六七八九十]\s*[天日号周月年]|[之以]?[前后]/;
const WORDS_SEARCHED = 3;
const LONGEST_SEARCH = 20;

/** What is left of the question may be what the records are about. */
function readSearch({ rest, use }: Question): string {
  const left = rest();
  const words = wordsOf(left).filter((word) => !isKindWord(word));
  const searched = words.slice(0, WORDS_SEARCHED);
  const text = searched.join(" ");
  if (UNREAD_TIME.test(left) || text.length > LONGEST_SEARCH) return "";
  for (const word of searched) use(literally(word));
  return text;
}

const FLOWS: QuerySpec["group"] = { by: ["direction"], aggs: [{ field: "amount", op: "sum" }] };

export function readEntityQuestion(question: Question): EntityDraft | null {
  const { text, use } = question;
  const found = entityOf(question);
  if (!found) return null;
  const { entity, hit } = found;
  const { label, sumFields, textFields } = QUERY_ENTITIES[entity];

  const days = daysGiven(question, entity);
  const states = statesGiven(question, entity);
  const names = namesGiven(question, entity);
  const categories = categoryGiven(question, entity);
  const levels = entity === "order" ? levelGiven(question) : [];
  const amount = readAmount(question, entity);
  const given = [...days, ...states, ...(names ?? []), ...categories, ...levels, ...amount.given];
  const sort = readSort(question, entity, amount.field);

  const isSum = amount.isTold || (SUM.test(text) && !COUNTED.test(text));
  // Money in and money out together are no figure that anybody asks for.
  const isFlow = entity === "ledger" && isSum && !states.some(({ cond }) => cond.field === "direction");
  const sumField = entity === "product" ? undefined : (amount.field ?? sumFields[0]);

  use(NOUNS[entity]);
  const isSearch = given.length === 0 || SEARCH.test(text) || entity === "product";
  const searched = isSearch ? readSearch(question) : "";
  const isGuess = searched !== "";

  const isQuestion = QUESTION.test(text);
  if (given.length === 0 && !isGuess && !sort && !isQuestion) return null;
  const score = 0.15 * hit + (isQuestion ? 0.3 : 0) + 0.15 * Math.min(3, given.length) + (isGuess ? 0.1 : 0);
  const [first = ""] = textFields;
  const spec: QuerySpec = {
    entity,
    conds: given.length > 0 || isGuess ? given.map(({ cond }) => cond) : [{ field: first, op: "notempty" }],
    ...(isGuess && { text: searched }),
    ...(sort && { sort }),
    limit: QUERY_DEFAULT_LIMIT,
    sum: isSum && sumField && !isFlow ? [sumField] : [],
    ...(isFlow && { group: FLOWS }),
    label: [label, ...given.map((each) => each.label), isGuess && `含「${searched}」`].filter(Boolean).join(" · "),
  };
  // One sum is no answer for each of several.
  const isForEach = isSum && /各|每/.test(text);
  return { spec, isNamed: names !== null && !isForEach, score: Math.min(1, Math.round(score * 100) / 100), isGuess };
}
