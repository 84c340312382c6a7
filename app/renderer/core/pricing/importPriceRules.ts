import { EACH_UNIT } from "../units";
import type { PriceImportColumn, PriceImportMapping, PriceImportRow } from "./importColumns";
import { type PriceBook, type PriceRule, type RuleMode, type RuleUnit, wholeRangeTier } from "./priceBook";
import { FULL_RATE_BP, isWithin } from "./priceValues";

const wordsFor = <Value>(...rows: readonly (readonly [Value, ...string[]])[]) =>
  new Map(rows.flatMap(([value, ...words]) => words.map((word) => [word, value] as const)));

const IMPORT_UNIT_WORDS = wordsFor<RuleUnit>(
  ["page", "页", "page"],
  ["sqm", "平方米", "平米", "㎡", "sqm"],
  ["meter", "米", "m", "meter"],
  ["piece", "件", "个", "张", "piece"],
  ["book", "本", "book"],
  ["box", "盒", "box"],
);

const IMPORT_MODE_WORDS = wordsFor<RuleMode>(
  ["unit", "单价", "按件", "数量", "单价 × 数量", "单价×数量", "unit"],
  ["area", "面积", "按面积", "area"],
  ["tiered", "阶梯", "阶梯价", "tiered"],
);

const ACTIVE_WORDS = wordsFor(
  [true, "是", "启用", "true", "1", "yes", "on"],
  [false, "否", "停用", "false", "0", "no", "off"],
);

function hundredths(cell: string | undefined, signs: RegExp): number | null {
  const text = (cell ?? "").replace(signs, "");
  return /^-?\d+(\.\d+)?$/.test(text) ? Math.round(Number(text) * 100) : null;
}

const UNIT_BEHIND = new RegExp(`${EACH_UNIT}$`);

/** "¥1,200.50" is 120050, and "35元/㎡" 3500; null for what is no amount. */
export const yuanTextToCents = (cell: string | undefined) => hundredths(cell?.replace(UNIT_BEHIND, ""), /[￥¥元,\s]/g);

/** "2.5%" and "2.5" are 250; null for what is no share. */
export const percentTextToBp = (cell: string | undefined) => hundredths(cell, /[%\s]/g);

/**
 * Either rules that may replace those of the book, or what is wrong with the sheet, a message for each row. `lines` are the
 * numbers that the sheet's own program shows beside the rows, which may have empty ones between them.
 */
export function importPriceRules(
  rows: readonly PriceImportRow[],
  mapping: PriceImportMapping,
  book: Pick<PriceBook, "rules" | "processes">,
  lines: readonly number[] = [],
): { rules: PriceRule[]; errors: string[] } {
  if (!mapping.name || !mapping.basePrice) {
    return { rules: [], errors: ["至少要映射「规则名称」和「基础价」两列"] };
  }
  const readRule = ruleReader(mapping, book);
  const [rules, errors]: [PriceRule[], string[]] = [[], []];
  rows.forEach((row, index) => {
    // The sheet's first row holds the headers.
    const read = readRule(row, lines[index] ?? index + 2);
    if (typeof read === "string") errors.push(read);
    else if (read) rules.push(read);
  });
  return { rules, errors: rules.length + errors.length > 0 ? errors : ["没有读到有效的规则行"] };
}

function ruleReader(mapping: PriceImportMapping, { rules, processes }: Pick<PriceBook, "rules" | "processes">) {
  const earlierRules = new Map(rules.map((rule) => [rule.name, rule]));
  const processIds = new Map([
    ...processes.map(({ name, id }) => [name, id] as const),
    ...processes.map(({ id }) => [id, id] as const),
  ]);

  /** The row's rule, or its first fault; nothing for a row without a name. */
  return function readRule(row: PriceImportRow, rowNumber: number): PriceRule | string | null {
    const cell = (column: PriceImportColumn) => (row[mapping[column]] ?? "").trim();
    const word = (column: PriceImportColumn) => cell(column).toLowerCase();
    const name = cell("name");
    if (!name) return null;
    const fault = (text: string) => `第 ${rowNumber} 行「${name}」：${text}`;

    const basePriceCents = yuanTextToCents(cell("basePrice")) ?? 0;
    if (basePriceCents <= 0) return fault("基础价必须大于 0");
    const minChargeCents = yuanTextToCents(cell("minCharge")) ?? 0;
    const setupFeeCents = yuanTextToCents(cell("setupFee")) ?? 0;
    if (minChargeCents < 0 || setupFeeCents < 0) return fault("起步价 / 开机费不能为负");

    const mode = cell("mode") ? IMPORT_MODE_WORDS.get(word("mode")) : "unit";
    if (!mode) return fault(`计价模式「${cell("mode")}」不支持`);
    const usualUnit = mode === "area" ? "sqm" : "page";
    // A price "35元/㎡" says it, too.
    const unitText = cell("unit") || (UNIT_BEHIND.exec(cell("basePrice"))?.[1] ?? "");
    const unit = unitText ? IMPORT_UNIT_WORDS.get(unitText.toLowerCase()) : usualUnit;
    if (!unit) return fault(`单位「${unitText}」不支持`);
    if (mode === "area" && unit !== "sqm") return fault("按面积计价的单位必须是平方米");

    const lossRateBp = ["", "默认"].includes(cell("lossRate")) ? undefined : percentTextToBp(cell("lossRate"));
    if (lossRateBp === null) return fault("损耗率不是数字");
    if (lossRateBp !== undefined && !isWithin(0, lossRateBp, FULL_RATE_BP)) return fault("损耗率必须在 0~100% 之间");

    const pieces = cell("processes").split(/[、,，/;；]/);
    const wanted = pieces.map((piece) => piece.trim()).filter((piece) => piece !== "" && piece !== "-");
    const unknown = wanted.find((process) => !processIds.has(process));
    if (unknown) return fault(`工艺「${unknown}」不存在`);

    const earlier = earlierRules.get(name);
    const tiers = earlier?.tiers?.length ? structuredClone(earlier.tiers) : [wholeRangeTier(basePriceCents)];
    return {
      id: `import-${rowNumber}`,
      name,
      category: earlier?.category || "导入",
      active: ACTIVE_WORDS.get(word("active")) ?? true,
      mode,
      unit,
      basePriceCents,
      minChargeCents,
      setupFeeCents,
      ...(lossRateBp !== undefined && { lossRateBp }),
      ...(mode === "tiered" && { tiers }),
      processIds: [...new Set(wanted.flatMap((process) => processIds.get(process) ?? []))],
      remark: "Excel 导入",
    };
  };
}
