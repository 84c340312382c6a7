import type { CellValue } from "../../../cloud/ai/answerBlocks";
import type { ClarifyAnswer, ClarifyOption, ClarifyRequest, ClarifySlot } from "../../../cloud/ai/harnessAnswers";
import { isSoundDay, wrongDayText } from "../../../core/basics/dates";
import { readAmount } from "../../../core/basics/typedAmount";
import type { Customer } from "../../../core/records/customer";
import type { Product } from "../../../core/records/product";

// What has been filled into a task's form, and what goes back to the service.

/** By the slot's key. Numbers are kept as they were typed. */
export type SlotValues = Readonly<Record<string, CellValue | undefined>>;

const MINUTE_MS = 60_000;

export const isClarifyExpired = ({ expiresAt }: Pick<ClarifyRequest, "expiresAt">, now: number) =>
  expiresAt !== undefined && expiresAt <= now;

export const clarifyMinutesLeft = (expiresAt: number, now: number) =>
  Math.max(0, Math.ceil((expiresAt - now) / MINUTE_MS));

export const sortSuggestedFirst = (options: readonly ClarifyOption[] = []) => [
  ...options.filter(({ suggested }) => suggested),
  ...options.filter(({ suggested }) => !suggested),
];

/** Whether one of the options is the answer, and nothing is typed. */
export const isChoice = ({ kind, options }: ClarifySlot) =>
  options.length > 0 && (kind === "enum" || kind === "customer");

const DEFAULT_TEXT_LENGTH = 200;
const NAME_LENGTH = 60;

/** How much text the slot's box takes. */
export function lengthLimit({ kind, constraints }: ClarifySlot): number {
  return kind === "text" || kind === "enum" ? (constraints.maxLength ?? DEFAULT_TEXT_LENGTH) : NAME_LENGTH;
}

/** What the form begins with: whatever the service filled in beforehand, unless the box could not hold it. */
export function startValues({ slots }: Pick<ClarifyRequest, "slots">): SlotValues {
  const known = slots.flatMap((slot): [string, CellValue][] => {
    const { key, prefill, options } = slot;
    if (prefill === undefined) return [];
    if (isChoice(slot)) return options.some(({ value }) => value === prefill) ? [[key, prefill]] : [];
    return [[key, typeof prefill === "string" ? prefill.slice(0, lengthLimit(slot)) : prefill]];
  });
  return Object.fromEntries(known);
}

const isBlank = (value: CellValue | undefined): value is undefined =>
  value === undefined || String(value).trim() === "";

/** Why what was filled in cannot be sent; empty when it can, or when there is nothing. */
export function slotProblem({ kind, constraints: { min, max } }: ClarifySlot, value: CellValue | undefined): string {
  if (isBlank(value)) return "";
  if (kind === "date") return isSoundDay(String(value)) ? "" : wrongDayText();
  if (kind !== "number") return "";
  const { state, value: number } = readAmount(String(value));
  if (state !== "number") return "请填一个数字";
  if (number >= (min ?? -Infinity) && number <= (max ?? Infinity)) return "";
  if (min === undefined) return `最多 ${max}`;
  return max === undefined ? `最少 ${min}` : `请填 ${min} 到 ${max}`;
}

const isSkipped = ({ key, allowSkip }: ClarifySlot, skipped: ReadonlySet<string>) => allowSkip && skipped.has(key);

/** The slot holds nothing up. */
export const isSlotSettled = (slot: ClarifySlot, values: SlotValues, skipped: ReadonlySet<string>) => {
  const value = values[slot.key];
  return isSkipped(slot, skipped) || (isBlank(value) ? !slot.required : slotProblem(slot, value) === "");
};

export function buildClarifyAnswer(
  { clarifyId, slots }: Pick<ClarifyRequest, "clarifyId" | "slots">,
  values: SlotValues,
  skipped: ReadonlySet<string>,
  action: ClarifyAnswer["action"] = "submit",
  now = Date.now(),
): ClarifyAnswer {
  const answer = (slot: ClarifySlot): ClarifyAnswer["answers"] => {
    const { key, kind, options } = slot;
    const filled = values[key];
    if (isSkipped(slot, skipped)) return [{ key, value: "", skipped: true }];
    if (isBlank(filled) || slotProblem(slot, filled)) return [];
    const text = String(filled).trim();
    const label = options.find(({ value }) => value === filled)?.label ?? text.slice(0, NAME_LENGTH);
    const value = kind === "number" ? readAmount(text).value : filled;
    return [{ key, value: typeof value === "string" ? text : value, label }];
  };
  return { clarifyId, action, answers: action === "submit" ? slots.flatMap(answer) : [], submittedAt: now };
}

export interface LocalOption {
  value: string;
  label: string;
  /** What tells it from others of a similar name. */
  description?: string;
}

interface ShopRecords {
  customers: readonly Pick<Customer, "name" | "active">[];
  products: readonly Pick<Product, "name" | "active" | "spec" | "unit">[];
}

const MOST_OPTIONS = 6;

/** The shop's own records that a slot without options may mean. */
export function clarifyLocalOptions(
  { kind }: Pick<ClarifySlot, "kind">,
  { customers, products }: ShopRecords,
  typed: string,
  limit = MOST_OPTIONS,
): LocalOption[] {
  const wanted = typed.trim().toLowerCase();
  const matches = ({ name, active }: { name: string; active: boolean }) =>
    active && name.trim() !== "" && name.toLowerCase().includes(wanted);
  const option = (name: string, description = ""): LocalOption => ({
    value: name.slice(0, NAME_LENGTH),
    label: name.slice(0, 30),
    description: description.slice(0, NAME_LENGTH) || undefined,
  });
  if (kind === "customer") return firstOf(customers, matches, limit).map(({ name }) => option(name));
  if (kind !== "product") return [];
  return firstOf(products, matches, limit).map(({ name, spec, unit }) =>
    option(name, [spec, unit].filter(Boolean).join(" · ")),
  );
}

/** Stops looking when there are enough: a shop may have thousands. */
function firstOf<Entry>(entries: readonly Entry[], matches: (entry: Entry) => boolean, limit: number): Entry[] {
  const found: Entry[] = [];
  for (const entry of entries) {
    if (found.length >= limit) break;
    if (matches(entry)) found.push(entry);
  }
  return found;
}
