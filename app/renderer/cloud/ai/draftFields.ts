/*
 * Turns a draft into rows of key, label, kind and raw value, from which its difference is built. A
 * table holds the fixed fields for each kind of draft; orders and quotes add their item lines, a
 * total and a price override from the payload. An update goes another way: its rows come from the
 * recorded changes, and the old values go into a map under the same keys. Values pass through
 * unchecked, so whoever reads the rows has to cope with any type.
 */
import { asObject, isPlainObject } from "../../core/basics/values";
import { type DraftKind, isDraftKind, type PageKey } from "../../core/pageTitles";

// The fields of a draft in the order in which its differences are shown.

export type DraftFieldKind = "text" | "date" | "number" | "money" | "enum" | "bool";

export type DraftFieldSpec = { key: string; label: string; kind: DraftFieldKind; value: unknown };

export type Severity = "normal" | "attention" | "danger";
export type ValueClass = "absent" | "null" | "masked" | "present";

export type DiffField = {
  key: string;
  label: string;
  kind: DraftFieldKind;
  from: unknown;
  to: unknown;
  fromClass: ValueClass;
  toClass: ValueClass;
  /**
   * A fraction of the old value, such as 0.15 for 200 to 230, negative for a fall.
   */
  deltaPct?: number;
  severity: Severity;
};

export type DraftDiff = {
  v: 1;
  draftId: string;
  type: string;
  entity: { page: PageKey; entityId?: string; mode: "create" | "update" };
  fields: DiffField[];
  missing: string[];
  redline: { code: string }[];
  summary: string;
  hash: string;
};

type FieldRow = readonly [key: string, label: string, kind: DraftFieldKind];

/**
 * A row is listed even when the payload lacks its key, so adding or relabelling one changes the
 * hash of drafts that create a record of that kind.
 */
const FIELDS: Record<DraftKind, readonly FieldRow[]> = {
  order: [
    ["customerName", "客户", "text"],
    ["taskName", "任务", "text"],
    ["projectName", "项目", "text"],
    ["requirement", "制作要求", "text"],
    ["deliveryAt", "交付日期", "date"],
  ],
  quote: [
    ["title", "报价标题", "text"],
    ["customerName", "客户", "text"],
  ],
  expense: [
    ["date", "日期", "date"],
    ["category", "类别", "enum"],
    ["amount", "金额", "money"],
    ["payee", "收款方", "text"],
    ["payMethod", "支付方式", "enum"],
    ["settled", "已结清", "bool"],
    ["invoiceNo", "票据号", "text"],
    ["remark", "备注", "text"],
  ],
  product: [
    ["name", "货品名", "text"],
    ["spec", "规格", "text"],
    ["unit", "单位", "enum"],
    ["price", "售价", "money"],
    ["category", "分类", "enum"],
  ],
  customer: [
    ["name", "客户名", "text"],
    ["contact", "联系人", "text"],
    ["phone", "电话", "text"],
    ["address", "地址", "text"],
    ["group", "分组", "text"],
    ["level", "等级", "enum"],
    ["discountRate", "折扣%", "number"],
    ["creditLimit", "信用额度", "money"],
    ["creditDays", "账期(天)", "number"],
    ["remark", "备注", "text"],
  ],
};

/** Any unknown kind of draft is read as a customer. */
export const toDraftKind = (type: string): DraftKind => (isDraftKind(type) ? type : "customer");

export function getDraftFieldSpecs(type: string, payload: unknown): DraftFieldSpec[] {
  const kind = toDraftKind(type);
  const values = asObject(payload);
  const field = ([key, label, valueKind]: FieldRow) => ({ key, label, kind: valueKind, value: values[key] });
  const fields = FIELDS[kind].map(field);
  if (kind !== "order" && kind !== "quote") return fields;

  // A budget of 0 is shown; only null and undefined leave it out. The push goes into the array
  // that map has just made, so the shared table stays as it is.
  if (kind === "quote" && values.budget != null) fields.push(field(["budget", "客户预算", "money"]));
  const lines = Array.isArray(values.items) ? values.items.flatMap(lineFieldSpecs) : [];
  const total = field(["total", kind === "order" ? "应收合计" : "报价合计", "money"]);
  // The summary finds the total by its plain key. Line keys such as items[0].amount can't be
  // mistaken for it.
  return [...fields, ...lines, total, ...priceOverrideFieldSpecs(values)];
}

function lineFieldSpecs(item: unknown, index: number): DraftFieldSpec[] {
  // A null item still gives its five rows, with undefined values, so the lines after it keep their
  // numbers.
  const { name, spec, qty, price, amount } = asObject(item);
  // Keys count from 0 and labels from 1: the second line is items[1] and 明细 2. countDiffRows in
  // the summary matches this form of key, so both must change together.
  const [key, label] = [`items[${index}]`, `明细 ${index + 1}`];
  return [
    { key: `${key}.name`, label: `${label} 名称`, kind: "text", value: name },
    { key: `${key}.spec`, label: `${label} 规格`, kind: "text", value: spec },
    { key: `${key}.qty`, label: `${label} 数量`, kind: "number", value: qty },
    { key: `${key}.unitPrice`, label: `${label} 单价`, kind: "money", value: price },
    { key: `${key}.amount`, label: `${label} 金额`, kind: "money", value: amount },
  ];
}

/** The price that the user set for this draft alone, when there is one. */
function priceOverrideFieldSpecs({ priceOverride }: Record<string, unknown>): DraftFieldSpec[] {
  if (!isPlainObject(priceOverride)) return [];
  const { target, value } = priceOverride;
  const key = "priceOverride.value";
  // A rate is a number and not money, which keeps it out of the amount limits and out of the sums
  // that the summary picks from.
  if (target === "rate") return [{ key, label: "折扣率 %", kind: "number", value }];
  return [{ key, label: target === "item" ? "临时单价" : "临时价合计", kind: "money", value }];
}

export type DraftUpdate = {
  orderId?: string;
  changes?: { field: string; label: string; before: unknown; after: unknown }[];
};

/** The fields that a draft changes in a stored record, and their old values by key. */
export function getUpdateFieldSpecs({ update }: { update?: DraftUpdate }) {
  // The prefixed key goes into both the rows and the map, so that buildDraftDiff finds the old
  // value of each row. Without changes both are empty.
  const changes = (update?.changes ?? []).map((change) => ({ ...change, key: `update.${change.field}` }));
  // Fields other than deliveryAt are text, and for neither text nor date is a relative change
  // computed.
  const specs = changes.map(
    ({ key, field, label, after }): DraftFieldSpec => ({
      key,
      label,
      kind: field === "deliveryAt" ? "date" : "text",
      value: after,
    }),
  );
  return { specs, from: new Map(changes.map(({ key, before }) => [key, before])) };
}
