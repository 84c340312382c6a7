/*
 * Builds one newline-joined prompt text: two lines for each entity, then the grouping rules, then
 * the table of spoken phrases. The entity lines are read from QUERY_ENTITIES at each call. The
 * rules and the phrases are handwritten and name entities and fields as plain strings, so the type
 * checker does not notice when a key is renamed there.
 */
import type { QueryEntity } from "../querySpec";
import { QUERY_ENTITIES, type QueryField } from "./entities";

// What the service has to know to turn a question into a query.

function describeField({ key, label, words }: QueryField): string {
  // With words { a: "甲", b: "乙" } the field reads key(label{a=甲|b=乙}), so the stored value stands
  // before its word. An empty words object still gives the braces, as an empty array is truthy.
  const values = words && Object.entries(words).map(([value, word]) => `${value}=${word}`);
  return values ? `${key}(${label}{${values.join("|")}})` : `${key}(${label})`;
}

/**
 * Fields marked isOwn are left out of the field line only; the default columns are printed
 * unfiltered.
 */
const describeEntity = (entity: QueryEntity) => {
  const { label, columns, fields } = QUERY_ENTITIES[entity];
  return [
    `${label} [entity=${entity}] 默认展示: ${columns.join(",")}`,
    `  字段: ${fields
      .filter(({ isOwn }) => !isOwn)
      .map(describeField)
      .join(" ")}`,
  ];
};

/**
 * Printed as JSON inside GROUPING, so it has to keep the rules told there: sort names the summed
 * field, and therefore ranks customers by their total.
 */
const GROUP_EXAMPLE = {
  entity: "order",
  conds: [{ field: "status", op: "in", value: ["unpaid", "partial"] }],
  group: { by: ["customerName"], aggs: [{ field: "unpaidAmount", op: "sum" }] },
  sort: { field: "unpaidAmount", dir: "desc" },
  limit: 10,
  sum: [],
};

/**
 * Joined without a separator into one prompt line, so each piece brings its own punctuation. Why
 * having matters: two orders of 3000 each fail a cond of gte 5000, though their customer owes
 * 6000.
 */
const GROUPING = [
  "「分组汇总」问「哪个…最多」「按…汇总」「每个…合计」时，在 spec 里加 group：by 是 1～2 个非数字字段，",
  "aggs 最多 3 个，op 为 sum（数字字段求和）或 count（数行数，可不写 field）。",
  "sort 的 field 写被汇总的字段，就按汇总值排序；按笔数排序写 count。limit 取前 N 名。",
  `例：谁欠款最多 → ${JSON.stringify(GROUP_EXAMPLE)}。`,
  "针对汇总值的门槛（如「欠款超过5000的客户」）写进 having（unpaidAmount gte 5000），不要写进 conds：",
  "conds 只筛单张单据，客户的合计仍可能低于门槛。按类目看营业额、成本、毛利，用 item（一行明细一条）。",
].join("");

/**
 * The right side is prose that goes into the prompt as it stands; nothing here checks it against
 * the entities.
 */
const SPOKEN: readonly (readonly [said: string, query: string])[] = [
  ["营业额、营收、做了多少钱、接了多少活", "order，加日期条件，sum totalAmount（应收合计就是营业额）"],
  ["已收、实收、收了多少钱、回款", "order，sum netReceivedAmount（已扣退款；不要用毛额 receivedAmount）"],
  ["未结、挂账、还欠多少钱（全店）", "order，sum unpaidAmount"],
  ["谁欠款最多、欠款排行", "order，group 按 customerName，sum unpaidAmount，降序"],
  ["某客户消费了多少", "order，customerName contains 客户名，sum totalAmount"],
  ["支出、花了多少钱、费用", "expense，sum amount；水电费、房租、工资等再加 category contains 该词"],
  ["进货花了多少／欠供货商多少钱", "purchase，sum totalAmount／sum unpaidAmount"],
  ["其他收入、废纸回收等", "income，sum amount"],
  ["毛利、赚了多少", "item，sum profitAmount（按类目：group 按 category，sum profitAmount）"],
  ["账户余额／某账户的流水", "account，sum balance／ledger，accountName contains 账户名"],
  [
    "现金、微信、支付宝、银行各收了多少",
    "ledger，direction 条件加 accountKind in（如 现金、微信），group 按 accountKind，sum amount；不要写两个 accountName contains，那样永远查不到",
  ],
  ["核销、坏账", "order，sum writeOffAmount"],
  ["信用额度、账期", "customer，name contains 客户名，看 creditLimit 和 creditDays"],
  ["绩效、提成", "order，sum performance（某人：operatorName contains 姓名）"],
  ["开票金额、本月开票多少", "order，invoiceStatus eq 已开票，日期条件用 invoiceDate，sum invoiceAmount"],
  ["未开票、待开票", "order，invoiceStatus eq 待开票（pending）；不要用 empty，那只表示旧单据没有这个字段"],
  ["退款、退了多少钱", "order，sum refundAmount"],
  ["多收、客户付多了多少", "order，sum overpaidAmount（退给客户以前都算）"],
  ["VIP 或同行客户消费", "order，customerLevel eq vip（同行为 trade），sum totalAmount"],
];

/**
 * The supply entity is withheld from the prompt, so no phrase or rule above should send a question
 * to it.
 */
export const buildQuerySchemaPrompt = (): string =>
  [
    ...(Object.keys(QUERY_ENTITIES) as QueryEntity[]).filter((entity) => entity !== "supply").flatMap(describeEntity),
    GROUPING,
    "「用户口语 → 查询口径」按下表把口语换成查询；词和字段名对不上时不要放弃：",
    ...SPOKEN.map(([said, query]) => `- ${said} → ${query}`),
  ].join("\n");
