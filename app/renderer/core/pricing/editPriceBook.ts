import { canonicalJson } from "../basics/canonicalJson";
import { toCents } from "../basics/numbers";
import { trimmed } from "../basics/texts";
import {
  newPriceProcess,
  newPriceRule,
  nextProcessId,
  nextRuleId,
  type PriceBook,
  type PriceBookVersion,
  type PriceProcess,
  type PriceRule,
  priceBookWorkingCopy,
  type RuleMode,
  wholeRangeTier,
} from "./priceBook";

// What the price-book pages do to the working copy and its entries. Nothing here reaches the service.

/** Typed yuan in cents, or a typed percentage in basis points; an empty box is 0. */
export const typedHundredths = (typed: unknown) => toCents(typed);

/** Without a loss rate of its own an entry takes the next general one. */
export function withTypedLossRate<Entry extends { lossRateBp?: number }>(entry: Entry, typed: string): Entry {
  const { lossRateBp: _, ...rest } = entry;
  return (typed.trim() === "" ? rest : { ...entry, lossRateBp: typedHundredths(typed) }) as Entry;
}

export function changeRuleMode(rule: PriceRule, mode: RuleMode): PriceRule {
  if (mode === "area") return { ...rule, mode, unit: "sqm" };
  if (mode !== "tiered" || rule.tiers?.length) return { ...rule, mode };
  return { ...rule, mode, tiers: [wholeRangeTier(rule.basePriceCents)] };
}

/** The new tier goes on where the last one ends. */
export function addTier(rule: PriceRule): PriceRule {
  const tiers = rule.tiers ?? [];
  const qty = (tiers.at(-1)?.maxQty ?? 0) + 1;
  return { ...rule, tiers: [...tiers, { minQty: qty, maxQty: qty, unitPriceCents: rule.basePriceCents }] };
}

/** The entry as it is kept, and what keeps it from being so; only publishing checks it against the others. */
interface Checked<Entry> {
  entry: Entry;
  fault?: string;
}

const isPrice = (cents: number) => Number.isInteger(cents) && cents > 0;

export function checkRuleForm(rule: PriceRule): Checked<PriceRule> {
  const { name, category, remark, basePriceCents, minChargeCents, setupFeeCents, mode, tiers } = rule;
  const entry = { ...rule, name: trimmed(name), category: trimmed(category), remark: trimmed(remark) };
  if (!entry.name) return { entry, fault: "规则名称不能为空" };
  if (!isPrice(basePriceCents)) return { entry, fault: "基础价必须大于 0" };
  if (minChargeCents < 0 || setupFeeCents < 0) return { entry, fault: "起步价 / 开机费不能为负" };
  if (mode === "tiered" && !tiers?.length) return { entry, fault: "阶梯价至少需要一档" };
  return { entry };
}

export function checkProcessForm(process: PriceProcess): Checked<PriceProcess> {
  const entry = { ...process, name: trimmed(process.name), remark: trimmed(process.remark) };
  if (!entry.name) return { entry, fault: "工艺名称不能为空" };
  if (!isPrice(process.priceCents)) return { entry, fault: "单价必须大于 0" };
  if (process.minChargeCents < 0) return { entry, fault: "起步价不能为负" };
  return { entry };
}

export const addRule = (book: PriceBook): PriceBook => ({
  ...book,
  rules: [...book.rules, newPriceRule(nextRuleId(book))],
});

export const addProcess = (book: PriceBook): PriceBook => ({
  ...book,
  processes: [...book.processes, newPriceProcess(nextProcessId(book))],
});

/** The rules that use the process go on without it. */
export function deleteProcess(book: PriceBook, index: number): PriceBook {
  const deleted = book.processes[index]?.id;
  return {
    ...book,
    processes: book.processes.filter((_, place) => place !== index),
    rules: book.rules.map((rule) => ({ ...rule, processIds: rule.processIds.filter((id) => id !== deleted) })),
  };
}

/** The names of a rule's processes; one that is gone shows its id. */
export function processNames({ processIds }: Pick<PriceRule, "processIds">, { processes }: PriceBook): string {
  const names = processIds.map((id) => processes.find((process) => process.id === id)?.name ?? id);
  return names.join("、") || "-";
}

/** The next version as far as it is edited. */
export type PriceBookDraft = Pick<PriceBookVersion, "name" | "effectiveFrom" | "book">;

export const draftOfVersion = ({ name, effectiveFrom, book }: PriceBookVersion): PriceBookDraft => ({
  name,
  effectiveFrom,
  book: priceBookWorkingCopy(book),
});

/** Whether publishing would change anything. A value that was changed and changed back is no change. */
export const hasUnpublishedChanges = (active: PriceBookVersion, draft: PriceBookDraft) =>
  canonicalJson(draft) !== canonicalJson(draftOfVersion(active));
