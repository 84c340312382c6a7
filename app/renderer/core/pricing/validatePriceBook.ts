/*
 * Checks a price book of unknown shape and returns its faults as sentences for the user. The
 * checks are generators that yield faults in a fixed order: currency, policies, list shapes, each
 * rule and process, then the links from rules to processes. They go on after a fault, so one pass
 * shows many at once. Nothing is thrown for a missing or misshapen list or entry; it is read as
 * empty and fails the field checks.
 */
import { isPlainObject } from "../basics/values";
import { FULL_RATE_BP, isFiniteNumber, isRushFactor } from "./priceValues";

// What keeps a price book from being published. The book may come from anywhere, so every member is in doubt.

type Fields = Readonly<Record<string, unknown>>;

/**
 * Counted after equal sentences are merged, so repeats take up no room.
 */
const MOST_FAULTS = 20;

/**
 * Refuses numeric strings, NaN and fractions, so amounts in cents must be whole.
 */
const isWholeFrom = (least: number, value: unknown) => Number.isInteger(value) && (value as number) >= least;
const isRate = (value: unknown) => isWholeFrom(0, value) && (value as number) <= FULL_RATE_BP;
const textOf = (value: unknown) => (typeof value === "string" ? value.trim() : "");
/**
 * An entry that is no object becomes an empty one and not a gap, so it is still reported for its
 * missing id and name.
 */
const entriesOf = (list: unknown): Fields[] =>
  Array.isArray(list) ? list.map((entry) => (isPlainObject(entry) ? entry : {})) : [];

/** The faults in the user's words, at most 20; none when the book can be published. */
export function validatePriceBook(book: unknown): string[] {
  if (!isPlainObject(book)) return ["价目表数据不存在"];
  return [...new Set(bookFaults(book))].slice(0, MOST_FAULTS);
}

function* bookFaults({ currency, policies, rules, processes }: Fields): Generator<string> {
  if (currency !== "CNY") yield "币种只支持 CNY";
  if (isPlainObject(policies)) yield* policyFaults(policies);
  else yield "缺少价目表策略";

  const [ruleEntries, processEntries] = [entriesOf(rules), entriesOf(processes)];
  if (ruleEntries.length === 0) yield "至少需要一条计价规则";
  // An empty process list is fine, but `entriesOf` would make a non-array look just like one.
  if (!Array.isArray(processes)) yield "工艺列表必须是数组";

  yield* eachWithId(ruleEntries, "规则", ruleFaults);
  yield* eachWithId(processEntries, "工艺", processFaults);

  const processIds = new Set(processEntries.map(({ id }) => id));
  for (const rule of ruleEntries) {
    const used = Array.isArray(rule.processIds) ? rule.processIds : [];
    for (const id of used) {
      if (!processIds.has(id)) yield `规则「${textOf(rule.name) || rule.id}」引用了不存在的工艺「${id}」`;
    }
  }
}

function* policyFaults({ lossRateBp, minMarginBp, maxDiscountBp, rushFactors }: Fields): Generator<string> {
  if (!isRate(lossRateBp)) yield "默认损耗率必须在 0~100% 之间";
  if (!isRate(minMarginBp)) yield "毛利红线必须在 0~100% 之间";
  if (!isRate(maxDiscountBp)) yield "折扣上限必须在 0~100% 之间";

  const levels = entriesOf(rushFactors);
  if (levels.length === 0) yield "至少需要一个加急档位";
  const ids = new Set<unknown>();
  for (const { id, name, factor } of levels) {
    // The sentence names no level, so several bad ids show as one fault.
    if (!id || ids.has(id)) yield "加急档位 id 不能为空或重复";
    ids.add(id);
    if (!isRushFactor(factor)) yield `加急档位「${textOf(name) || id}」系数不合法`;
  }
}

/** Checks the ids, which must differ, and what each entry has of its own. */
function* eachWithId(
  entries: readonly Fields[],
  kind: "规则" | "工艺",
  faultsOf: (entry: Fields, label: string) => Generator<string>,
): Generator<string> {
  const ids = new Set<unknown>();
  for (const entry of entries) {
    const { id } = entry;
    if (!id) yield `${kind}缺少 id`;
    else if (ids.has(id)) yield `${kind} id「${id}」重复`;
    ids.add(id);
    const name = textOf(entry.name);
    if (!name) yield `${kind}名称不能为空`;
    // The label falls back from the name to the id, then to 未命名规则 or 未命名工艺.
    yield* faultsOf(entry, `${kind}「${name || id || `未命名${kind}`}」`);
  }
}

function* ruleFaults(rule: Fields, label: string): Generator<string> {
  if (!isWholeFrom(1, rule.basePriceCents)) yield `${label}基础价必须大于 0`;
  if (!isWholeFrom(0, rule.minChargeCents)) yield `${label}起步价不能为负`;
  if (!isWholeFrom(0, rule.setupFeeCents)) yield `${label}开机费不能为负`;
  // A rule may leave its loss rate out, but null counts as a fault.
  if (rule.lossRateBp !== undefined && !isRate(rule.lossRateBp)) yield `${label}损耗率必须在 0~100% 之间`;
  if (rule.mode === "area" && rule.unit !== "sqm") yield `${label}按面积计价时单位必须是平方米`;
  // Tiers left over in a rule of another mode are not checked.
  if (rule.mode !== "tiered") return;
  const fault = tierFault(entriesOf(rule.tiers));
  if (fault) yield label + fault;
}

function* processFaults(process: Fields, label: string): Generator<string> {
  if (!isWholeFrom(1, process.priceCents)) yield `${label}单价必须大于 0`;
  if (!isWholeFrom(0, process.minChargeCents)) yield `${label}起步价不能为负`;
}

/** The first fault in the order of the quantities. */
function tierFault(tiers: readonly Fields[]): string | undefined {
  if (tiers.length === 0) return "阶梯价至少需要一档";
  let covered = 0;
  // Sorted as a copy, so the book keeps its order and tiers may be entered in any order.
  for (const tier of [...tiers].sort((a, b) => Number(a.minQty) - Number(b.minQty))) {
    const { minQty, maxQty, unitPriceCents } = tier;
    if (!isFiniteNumber(minQty) || !isFiniteNumber(maxQty) || minQty < 1) return "阶梯价数量不合法";
    if (maxQty < minQty) return "阶梯价上限小于下限";
    // Both ends belong to a tier: after 1 to 10, a tier from 10 overlaps and one from 11 fits.
    // Gaps pass, such as 1 to 10 followed by 15 to 20.
    if (minQty <= covered) return "阶梯价区间重叠";
    if (!isWholeFrom(0, unitPriceCents)) return "阶梯价单价不合法";
    covered = maxQty;
  }
  return undefined;
}
