import { roundMoney } from "../../core/basics/numbers";
import { BUILD_EDITION, type Edition } from "../../core/edition";
import { type KeyFigure, KPI_MAX } from "../../core/keyFigures";
import type { Money } from "../../core/records/common";
import type { CapKey } from "../../core/vocabulary";

// What pages tell the assistant of themselves is made of these parts. All of them are short, no amount goes to a user
// who may not see it, and telephone numbers and e-mail addresses never leave the page.

/** What the user may see and do, as far as the assistant needs to know. */
export const CONTEXT_CAPS = [
  "viewRevenue",
  "viewCost",
  "viewProfit",
  "viewPerformance",
  "viewReceivables",
  "viewCustomers",
  "manageCustomers",
  "manageProducts",
  "managePrepay",
  "manageSettings",
] as const satisfies readonly CapKey[];
export type ContextCap = (typeof CONTEXT_CAPS)[number];

export const pickContextCaps = (can: (cap: CapKey) => boolean): ContextCap[] => CONTEXT_CAPS.filter((cap) => can(cap));

/** Each of these shows the amount of the selected record. */
const CONTEXT_AMOUNT_CAPS: readonly ContextCap[] = ["viewRevenue", "viewProfit", "viewReceivables"];

export interface ContextEnvironment {
  caps: readonly ContextCap[];
  edition: Edition;
  online: boolean;
}

/** What every description of a page says of the user and the program. */
export const snapshotEnvironment = (caps: readonly ContextCap[]): ContextEnvironment => ({
  caps,
  edition: BUILD_EDITION,
  online: globalThis.navigator?.onLine ?? true,
});

/** The text on one line, cut to its length; nothing when none is left. */
export const cleanContextText = (text: string | undefined, maxLength: number): string | undefined =>
  text
    ?.replace(/\s+/g, " ")
    .replace(/\p{Cc}/gu, "")
    .trim()
    .slice(0, maxLength) || undefined;

/** Hides long numbers and e-mail addresses. Codes that begin with letters stay. */
export const maskContextText = (text: string) =>
  text.replace(/\b\d{8,}\b/g, "***").replace(/[\w.+-]+@[\w-]+(\.[\w-]+)+/g, "***");

export const cleanMaskedText = (text: string | undefined, maxLength: number) =>
  cleanContextText(text && maskContextText(text), maxLength);

/** A short word that the program itself made, such as the name of a dialog. */
export function cleanContextId(text: string | undefined, maxLength: number): string | undefined {
  const id = text?.trim().slice(0, maxLength) ?? "";
  return /^[A-Za-z\d-]+$/.test(id) ? id : undefined;
}

/** The first filled texts of a list. */
export const cleanContextList = (
  texts: readonly string[] = [],
  most: number,
  maxLength: number,
  clean: typeof cleanContextText = cleanContextText,
): string[] => texts.flatMap((text) => clean(text, maxLength) ?? []).slice(0, most);

export const ENTITY_KIND_LABELS = {
  customer: "客户",
  order: "单据",
  product: "货品",
  quote: "报价",
  purchase: "进货单",
  account: "账户",
  expense: "支出",
  invoice: "发票",
} as const;

/** The record that the user has chosen. */
export interface ContextEntity {
  kind: keyof typeof ENTITY_KIND_LABELS;
  label: string;
  id?: string;
  status?: string;
  amount?: Money;
}

/** The record as pages name it; nothing while it has no name. */
export function makeContextEntity(
  kind: ContextEntity["kind"],
  label: string | undefined,
  extra: Omit<ContextEntity, "kind" | "label"> = {},
): ContextEntity | undefined {
  const name = cleanContextText(label, 40);
  return name === undefined ? undefined : { kind, label: name, ...extra };
}

const MOST_MONEY = 1e9;

export function cleanEntity(entity: ContextEntity | undefined, caps: readonly ContextCap[]): ContextEntity | undefined {
  const label = cleanMaskedText(entity?.label, 40);
  if (!entity || !label) return undefined;
  const { kind, id, status, amount } = entity;
  const showsAmount =
    amount !== undefined && Math.abs(amount) <= MOST_MONEY && CONTEXT_AMOUNT_CAPS.some((cap) => caps.includes(cap));
  return {
    kind,
    label,
    id: cleanContextText(id, 40),
    status: cleanMaskedText(status, 20),
    amount: showsAmount ? roundMoney(amount) : undefined,
  };
}

export const FILTER_KEY_LABELS = {
  status: "状态",
  from: "起",
  to: "止",
  range: "时间范围",
  group: "分组",
  tag: "标签",
  category: "分类",
  operator: "经办人",
  customer: "客户",
  kind: "类型",
  payMethod: "收款方式",
  basis: "口径",
} as const;
export type ContextFilterKey = keyof typeof FILTER_KEY_LABELS;

export type ContextFilters = Partial<Record<ContextFilterKey, string | number | boolean>>;

/** The first filters that are set; nothing when none is. */
export function cleanFilters(filters: ContextFilters = {}, most?: number): ContextFilters | undefined {
  const kept = Object.entries(filters)
    .map(([key, value]) => [key, typeof value === "string" ? cleanMaskedText(value, 24) : value])
    .filter(([, value]) => value !== undefined)
    .slice(0, most);
  return kept.length > 0 ? Object.fromEntries(kept) : undefined;
}

/** A file of the conversation, as far as it was read. */
export interface ContextFile {
  name: string;
  /** Such as "pdf". */
  kind: string;
  status: string;
  pages?: number;
  tables?: number;
  /** How sure the text recognition is, in percent. */
  ocr?: number;
  group?: string;
  fields?: { customer?: string; itemCount?: number; missingCount?: number };
  summary?: string;
}

const countAbove0 = (value = 0) => Math.round(value) || undefined;

export function cleanFiles(files: readonly ContextFile[] = [], most: number): ContextFile[] | undefined {
  const cleaned = files.slice(0, most).flatMap((file): ContextFile[] => {
    const name = cleanContextText(file.name, 60);
    const kind = cleanContextText(file.kind, 20);
    const status = cleanContextText(file.status, 20);
    if (!name || !kind || !status) return [];
    const { customer, itemCount, missingCount } = file.fields ?? {};
    const fields = {
      customer: cleanMaskedText(customer, 40),
      itemCount: countAbove0(itemCount),
      missingCount: countAbove0(missingCount),
    };
    const hasFields = Object.values(fields).some((value) => value !== undefined);
    return [
      {
        name,
        kind,
        status,
        pages: countAbove0(file.pages),
        tables: countAbove0(file.tables),
        ocr: countAbove0(file.ocr),
        group: cleanContextText(file.group, 20),
        fields: hasFields ? fields : undefined,
        summary: cleanMaskedText(file.summary, 80),
      },
    ];
  });
  return cleaned.length > 0 ? cleaned : undefined;
}

export function cleanKpis(figures: readonly KeyFigure[] = []): KeyFigure[] | undefined {
  const cleaned = figures.slice(0, KPI_MAX).flatMap(({ label, value, unit }): KeyFigure[] => {
    const name = cleanContextText(label, 20);
    const shown = typeof value === "number" ? roundMoney(value) : cleanMaskedText(value, 40);
    return name && shown !== undefined ? [{ label: name, value: shown, unit: cleanContextText(unit, 8) }] : [];
  });
  return cleaned.length > 0 ? cleaned : undefined;
}

/** Room for the whole description of a page, in characters of JSON. */
const CONTEXT_BUDGET = 900;

/** Shortens a description step by step, and no further than it must. */
export function fitBudget<Context>(
  context: Context,
  steps: readonly ((context: Context) => Context)[],
  toJson: (context: Context) => string,
): Context {
  let fitted = context;
  for (const shorten of steps) {
    if (toJson(fitted).length <= CONTEXT_BUDGET) break;
    fitted = shorten(fitted);
  }
  return fitted;
}
