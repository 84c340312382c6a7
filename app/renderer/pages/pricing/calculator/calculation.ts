import type { PriceCalcLog } from "../../../cloud/serverOperations";
import { toCents, toNumber } from "../../../core/basics/numbers";
import { messageOf, trimmed } from "../../../core/basics/texts";
import { calculateQuote, type QuoteCalcInput, type QuoteCalcResult } from "../../../core/pricing/calculateQuote";
import { NORMAL_RUSH_ID, type PriceBook, type PriceBookVersion, type PriceRule } from "../../../core/pricing/priceBook";
import type { Customer } from "../../../core/records/customer";
import type { Product } from "../../../core/records/product";
import { isSameUnit } from "../../../core/units";

/** The calculator as it is filled in: numbers as typed, and empty ids for no choice. */
export interface CalculatorForm {
  ruleId: string;
  customerId: string;
  productId: string;
  width: string;
  height: string;
  meters: string;
  qty: string;
  processIds: readonly string[];
  rushId: string;
}

const USUAL_SIDE_MM = "1000";

/** What is on offer: stopped rules and processes are not. */
export const activeRules = ({ rules }: PriceBook) => rules.filter(({ active }) => active);
export const activeProcesses = ({ processes }: PriceBook) => processes.filter(({ active }) => active);

/** The rule with what belongs to it. A size that was typed stays; the usual one goes with the rule that brought it. */
export function chooseRule(form: CalculatorForm, rule: PriceRule, book: PriceBook): CalculatorForm {
  // A stopped process has no box to untick, and with it nothing would have a price.
  const offered = activeProcesses(book).map(({ id }) => id);
  const isUsual = form.width === USUAL_SIDE_MM && form.height === USUAL_SIDE_MM;
  const side = (typed: string) => {
    if (rule.mode !== "area") return isUsual ? "" : typed;
    return typed.trim() === "" ? USUAL_SIDE_MM : typed;
  };
  return {
    ...form,
    ruleId: rule.id,
    productId: rule.productId ?? "",
    processIds: rule.processIds.filter((id) => offered.includes(id)),
    width: side(form.width),
    height: side(form.height),
  };
}

export function openCalculator(book: PriceBook): CalculatorForm {
  const { rushFactors } = book.policies;
  const rush = rushFactors.find(({ id }) => id === NORMAL_RUSH_ID) ?? rushFactors[0];
  const form: CalculatorForm = {
    ...{ ruleId: "", customerId: "", productId: "", width: "", height: "", meters: "", qty: "1" },
    processIds: [],
    rushId: rush?.id ?? "",
  };
  const [first] = activeRules(book);
  return first ? chooseRule(form, first, book) : form;
}

/** The form under a newer book: what was typed stays, and so does every choice that is still on offer. */
export function keepForm(form: CalculatorForm, before: PriceBook, book: PriceBook): CalculatorForm {
  const isOffered = (entries: readonly { id: string }[], wanted: string) => entries.some(({ id }) => id === wanted);
  const rushId = isOffered(book.policies.rushFactors, form.rushId) ? form.rushId : openCalculator(book).rushId;
  // Rules that were filled from a spreadsheet have new ids and their old names.
  const chosen = before.rules.find(({ id }) => id === form.ruleId);
  const rules = activeRules(book);
  const rule = rules.find(({ id }) => id === chosen?.id) ?? rules.find(({ name }) => name === chosen?.name);
  if (!rule) return rules[0] ? chooseRule({ ...form, rushId }, rules[0], book) : form;
  const processIds = form.processIds.filter((id) => isOffered(activeProcesses(book), id));
  return { ...form, ruleId: rule.id, processIds, rushId };
}

/** A job that has a price. */
export interface Calculation {
  version: PriceBookVersion;
  rule: PriceRule;
  customer?: Customer;
  product?: Product;
  /** How much of the product the job takes; 0 when it is sold by another unit than the job is priced by. */
  productQty: number;
  input: QuoteCalcInput;
  result: QuoteCalcResult;
}

export interface CalculatorRecords {
  customers: readonly Customer[];
  products: readonly Product[];
  /** Whether the user may see costs. */
  showsCost: boolean;
}

/** Prices what is filled in, or says why it has no price. */
export function calculateJob(
  form: CalculatorForm,
  version: PriceBookVersion,
  records: CalculatorRecords,
): Calculation | { fault: string } {
  const { book } = version;
  const rules = activeRules(book);
  const rule = rules.find(({ id }) => id === form.ruleId) ?? rules[0];
  if (!rule) return { fault: "本店价目表还没有启用的计价规则，请先到设置页维护。" };
  const customer = records.customers.find(({ id }) => id === form.customerId);
  const product = records.products.find(({ id }) => id === form.productId);
  // What holds for a sheet, its price or its cost, does not for a square metre.
  const unit = trimmed(product?.unit);
  const isOfUnit = unit === "" || isSameUnit(unit, "平方米") === (rule.unit === "sqm");
  const specialPrice = isOfUnit && customer?.prices?.find(({ productId }) => productId === product?.id)?.price;
  const input: QuoteCalcInput = {
    ruleId: rule.id,
    qty: Number(form.qty),
    widthMm: typedNumber(form.width),
    heightMm: typedNumber(form.height),
    meterQty: typedNumber(form.meters),
    processIds: form.processIds,
    discountRate: toNumber(customer?.discountRate) > 0 ? customer?.discountRate : 100,
    specialUnitPriceCents: typeof specialPrice === "number" ? toCents(specialPrice) : null,
    rushId: form.rushId,
  };
  try {
    const result = calculateQuote(book, input);
    const productQty = isOfUnit ? result.billableQty : 0;
    const job = { version, rule, customer, product, productQty, input };
    if (!product || productQty === 0 || !records.showsCost) return { ...job, result };
    const costCents = toCents(product.cost * productQty);
    return { ...job, result: calculateQuote(book, { ...input, costCents }) };
  } catch (error) {
    return { fault: messageOf(error) || "算价失败" };
  }
}

const typedNumber = (typed: string) => (typed.trim() === "" ? null : Number(typed));

/** What the service needs to price the job again. Costs stay here. */
export function calculationLog({ version, input, result }: Calculation): PriceCalcLog {
  const given = Object.entries(input).filter(([, value]) => value !== null && value !== undefined && value !== "");
  return {
    bookId: version.id,
    bookVersion: version.version,
    totalCents: result.totalCents,
    input: Object.fromEntries(given) as PriceCalcLog["input"],
    source: "ui",
  };
}
