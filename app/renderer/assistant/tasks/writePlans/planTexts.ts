/*
 * Turns the steps of a write plan into Chinese text for the user: a short label, a one-line
 * summary, rows for a draft, and the list of open questions. Each step's tool id is looked up to
 * learn its fields, and setFields picks those that have a value, so labels, summaries and rows
 * agree on what a step changes. Nothing here alters the plan.
 */
import { trimmed } from "../../../core/basics/texts";
import type { PlanValue, WritePlan, WritePlanStep } from "../../answers/planRecords";
import { type WriteEntity, type WriteTool, type WriteToolField, writeToolOf } from "../../answers/records/writeTools";

// A plan in words.

export const ENTITY_NAMES: Readonly<Record<WriteEntity, string>> = {
  customer: "客户",
  product: "货品",
  supplier: "供货商",
  expense: "支出",
  income: "收入",
  account: "账户",
};

/** Stands for the expense or income that was entered last. */
export const LAST = "last";

/**
 * Zero and false count as set; only undefined and the empty string do not.
 */
const isSet = (value: PlanValue | undefined) => value !== undefined && value !== "";

/** The fields that the step sets, with their values. */
export const setFields = (tool: WriteTool, args: WritePlanStep["args"]) =>
  tool.fields.flatMap((field) => {
    const value = args[field.key];
    return value === undefined || value === "" ? [] : [{ field, value }];
  });

/**
 * Keyed by field key. Being listed here also gives a field the colon in planStepSummary.
 */
const TRUTH_WORDS: Record<string, readonly [yes: string, no: string]> = {
  active: ["启用", "停用"],
  settled: ["已付", "挂账"],
};

/** A value as the user knows it. */
function fieldValueText({ key, options }: WriteToolField, value: PlanValue): string {
  if (typeof value === "boolean") {
    const [yes, no] = TRUTH_WORDS[key] ?? ["是", "否"];
    return value ? yes : no;
  }
  // Options match by strict equality, so the number 1 does not find an option "1" and is shown as
  // plain text.
  return options.find((option) => option.value === value)?.label ?? String(value).trim();
}

/** What a step does, in a few words. */
export function planStepLabel(tool: WriteTool, args: WritePlanStep["args"], matchedName?: string): string {
  if (tool.action === "create") return isSet(args.name) ? `${tool.label}「${args.name}」` : tool.label;
  const target = trimmed(String(args.target ?? ""));
  // A matched name wins over what the user typed. A blank target falls through to the kind, so an
  // expense without one reads 「支出」.
  const who = matchedName ?? (target === LAST ? "刚才那笔" : target || ENTITY_NAMES[tool.entity]);
  const labels = setFields(tool, args).map(({ field }) => field.label);
  return `${tool.label}「${who}」${labels.length > 0 ? `（${labels.join("、")}）` : ""}`;
}

/**
 * LAST is an internal marker, so it is dropped here and the user never reads "last" as a name.
 */
const targetOf = ({ target }: WritePlanStep["args"]) => (target === undefined || target === LAST ? "" : String(target));

function planStepSummary({ tool: id, args }: WritePlanStep): string {
  const tool = writeToolOf(id);
  const target = targetOf(args);
  const values = tool ? setFields(tool, args) : [];
  const parts = values.map(({ field, value }) => {
    const separator = Object.hasOwn(TRUTH_WORDS, field.key) ? "：" : " ";
    return field.label + separator + fieldValueText(field, value);
  });
  return [...(target ? [`目标「${target}」`] : []), ...parts].join("，");
}

/** What a draft of the step shows. */
export function draftFields({ tool: id, args }: WritePlanStep): { label: string; value: string }[] {
  const tool = writeToolOf(id);
  // Without a tool there are no field labels, so not even the target gets a row, whereas
  // planStepSummary still tells it.
  if (!tool) return [];
  const target = targetOf(args);
  const values = setFields(tool, args).map(({ field, value }) => ({
    label: field.label,
    value: fieldValueText(field, value),
  }));
  return [...(target ? [{ label: tool.target?.label ?? "目标", value: target }] : []), ...values];
}

/** The open questions, numbered. */
export const planMissingText = ({ missing }: WritePlan) =>
  missing
    .map(({ question, options = [] }, index) => {
      const choices = options.length > 0 ? `（可选：${options.join(" / ")}）` : "";
      return `${index + 1}. ${question}${choices}`;
    })
    .join("\n");

/** The steps, each in a line. */
export const planStepsText = ({ steps, note }: WritePlan) =>
  [
    ...steps.map((step) => {
      const summary = planStepSummary(step);
      // An empty summary stays empty here, which leaves the label without a dangling colon.
      return `· ${step.label}${summary && `：${summary}`}`;
    }),
    ...(note ? [note] : []),
  ].join("\n");
