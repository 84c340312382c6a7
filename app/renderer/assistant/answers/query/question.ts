import { joinThousands, readNumeral } from "../../../core/basics/numerals";
import { fixTypos } from "../../../core/names/typo";
import { findDateRange } from "../../../core/reading/days";
import type { QueryCondition, QueryEntity } from "../querySpec";
import { QUERY_ENTITIES } from "./entities";
import { type FoundName, findName, findWholeName, nameCondition } from "./names";
import type { ParseContext } from "./parseContext";
import { literally, type Reading, startReading } from "./reading";

// What every question is asked for first: whom it names, and which days.

type Role = "customer" | "supplier" | "account" | "operator";

/** Somebody who is named. One name may be that of a customer and of a supplier. */
type Mention = Partial<Record<Role, string>>;

const ROLE_FIELDS: Readonly<Record<QueryEntity, Mention>> = {
  order: { customer: "customerName", operator: "operatorName" },
  item: { customer: "customerName", operator: "operatorName" },
  customer: { customer: "name" },
  account: { account: "name" },
  ledger: {
    account: "accountName",
    customer: "counterparty",
    supplier: "counterparty",
    operator: "operatorName",
  },
  purchase: { supplier: "supplierName", operator: "operatorName" },
  expense: { supplier: "payee", operator: "operatorName" },
  income: { operator: "operatorName" },
  quote: { customer: "customerName", operator: "operatorName" },
  product: {},
};

/** Stands in the text where a name stood: 蓝天喷绘 must not be taken for a kind of work. */
export const NAMED = "\u0002";

/** A condition and how the title tells of it. */
export interface Given {
  cond: QueryCondition;
  label: string;
}

export interface Question extends Reading {
  context: Partial<ParseContext>;
  mentions: readonly Mention[];
  range: { from: string; to: string; words: string } | null;
  /** A name is only guessed: nobody of that name is known. */
  isUnknownName: boolean;
}

const QUOTED = /[「『“"'‘]([^」』”"'’]{2,20})[」』”"'’]/;

type Candidate = FoundName & { role: Role };

function findMentions(text: string, context: Partial<ParseContext>): { mentions: Mention[]; text: string } {
  const { customerNames = [], supplierNames = [], accountNames = [], operatorNames = [] } = context;
  const categories = [...(context.productCategories ?? []), ...(context.expenseCategories ?? [])];
  const found: Record<Role, FoundName | undefined> = {
    customer: findName(text, customerNames, categories),
    supplier: findName(text, supplierNames, categories),
    account: findWholeName(text, accountNames),
    operator: findWholeName(text, operatorNames),
  };
  const candidates = (Object.keys(found) as Role[])
    .flatMap((role): Candidate[] => (found[role] ? [{ ...found[role], role }] : []))
    .sort((a, b) => b.words.length - a.words.length || Number(b.isWhole) - Number(a.isWhole));

  const taken: (Candidate & { mention: Mention })[] = [];
  let rest = text;
  for (const candidate of candidates) {
    const { role, name, words, isWhole } = candidate;
    const same = taken.find((each) => each.words === words && each.isWhole === isWhole);
    if (same) same.mention[role] = name;
    else if (rest.includes(words)) {
      rest = rest.replace(words, NAMED);
      taken.push({ ...candidate, mention: { [role]: name } });
    }
  }
  return { mentions: taken.map(({ mention }) => mention), text: rest };
}

const DIALECT: readonly (readonly [RegExp, string])[] = [
  [/礼拜/g, "星期"],
  [/好多(?=$|[钱账单张笔生的])|几多/g, "多少"],
];

/** 十一月二十五号, 近七天, 前十名 */
const SPELT_NUMBER =
  /[一二三四五六七八九十]{1,3}(?=[月号日])|(?<=近|过去)[一二两三四五六七八九十]{1,3}(?=天)|(?<=前|哪|最[多高大]的?)[一二两三四五六七八九十]{1,3}(?=[名家个位])/g;

/** What is said in dialect or spelt out, as it is usually written. */
export const plainly = (text: string) =>
  DIALECT.reduce((plain, [said, meant]) => plain.replace(said, meant), text).replace(SPELT_NUMBER, (words) =>
    String(readNumeral(words) ?? words),
  );

const RECEIVABLE = /应收(?:账?款)?(?=(?:一共|总共|总计|合计|还有|有|是)*多少|合计|总[计额])/;

export function readQuestion(question: string, context: Partial<ParseContext>, now: Date): Question {
  const typed = question.trim().toLowerCase();
  const found = findMentions(typed, context);
  const quoted = QUOTED.exec(found.text);
  const name = quoted?.[1]?.trim();
  const isUnknownName = name !== undefined && name !== NAMED;
  if (isUnknownName) found.mentions.push({ customer: name, supplier: name });
  const text = plainly(fixTypos(joinThousands(quoted ? found.text.replace(quoted[0], NAMED) : found.text)));
  const { mentions } = found;
  const range = findDateRange(text, now);
  // Of some days 应收 is what was sold, else what is still owed.
  const asked = range ? text : text.replace(RECEIVABLE, "未结");
  return { ...startReading(asked), context, mentions, range, isUnknownName };
}

/** The condition that the days of the question put on the records; none for records without a day. */
export function daysGiven({ range, use }: Question, entity: QueryEntity): Given[] {
  const { dateField } = QUERY_ENTITIES[entity];
  if (!range || !dateField) return [];
  const { from, to, words } = range;
  use(literally(words));
  return [{ cond: { field: dateField, op: "between", value: [from, to] }, label: `${from} ~ ${to}` }];
}

/** The conditions that its names put on them; null when one cannot be told by these records. */
export function namesGiven({ text, mentions, context }: Question, entity: QueryEntity): Given[] | null {
  // 小李的工资 was booked by somebody else.
  const isBooker = entity !== "expense" || /经手|登记/.test(text);
  const given = mentions.map((mention) => {
    const roles = (Object.keys(mention) as Role[]).filter(
      (role) => ROLE_FIELDS[entity][role] && (role !== "operator" || isBooker),
    );
    const fields = new Set(roles.map((role) => ROLE_FIELDS[entity][role]));
    const [[role] = [], [field] = []] = [roles, [...fields]];
    const name = role && mention[role];
    if (!name || !field || fields.size > 1) return null;
    const rivals = role === "supplier" ? context.supplierNames : context.customerNames;
    const isExact = role === "account" || role === "operator";
    const cond = isExact ? { field, op: "eq" as const, value: name } : nameCondition(field, name, rivals ?? []);
    // 小李欠多少 must not be told what everybody owes on the orders that 小李 has written.
    return { cond, label: role === "operator" ? `${name}经手` : `「${name}」` };
  });
  return given.includes(null) ? null : given.filter((each) => each !== null);
}
