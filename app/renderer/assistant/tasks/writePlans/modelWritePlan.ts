import { askAiWritePlan } from "../../../cloud/ai/aiOperations";
import { getDeviceTag } from "../../../cloud/session";
import { parseDate, todayWithWeekday } from "../../../core/basics/dates";
import { asNumber, asObject, asText, isPlainObject } from "../../../core/basics/values";
import { PAGE_TITLES, type PageKey } from "../../../core/pageTitles";
import type { CapKey } from "../../../core/vocabulary";
import { readDiscountRate } from "../../../documents/importCells";
import type { PlanQuestion, PlanValue, WritePlan } from "../../answers/planRecords";
import { WRITE_TOOLS, type WriteTool, type WriteToolField, writeToolOf } from "../../answers/records/writeTools";
import type { PlanRecords } from "./recordNames";
import { planTitle, settleStep } from "./writePlan";

// The same plans, made by the service's language model. What it answers is checked like anything from outside.

const MOST_STEPS = 5;

function describeField({ key, label, required, options }: WriteToolField): string {
  const choices = options.length > 0 ? `：${options.map((option) => option.label).join("/")}` : "";
  return `${key}(${label}${required ? "，必填" : ""}${choices})`;
}

/** What the model may choose from: the tools that the user has the right to. */
export const buildWriteToolCatalog = (can: (cap: CapKey) => boolean): string =>
  WRITE_TOOLS.filter(({ cap }) => can(cap))
    .map(({ id, label, fields, target, examples }) =>
      [
        id,
        label,
        `字段: ${fields.map(describeField).join("、")}`,
        ...(target ? [`目标: target(${target.label})`] : []),
        `例: ${examples[0]}`,
      ].join(" | "),
    )
    .join("\n");

const TRUTHS: readonly (readonly [boolean, RegExp])[] = [
  [false, /不|否|挂账|未付|停用/],
  [true, /是|已付|付清|启用/],
];

/** The value in the kind that the field holds; nothing for a blank or impossible one. */
function soundValue({ key, type, options }: WriteToolField, value: unknown): PlanValue | undefined {
  const text = typeof value === "string" ? value.trim().slice(0, 80) : "";
  if (type === "bool") {
    return typeof value === "boolean" ? value : TRUTHS.find(([, words]) => text && words.test(text))?.[0];
  }
  if (type === "number") {
    if (typeof value !== "number" && text === "") return undefined;
    if (key === "discountRate") return Number(value) < 0 ? undefined : readDiscountRate(value);
    const number = asNumber(Number(value));
    return number !== undefined && number >= 0 ? number : undefined;
  }
  if (type === "date") return parseDate(text) ? text.slice(0, 10) : undefined;
  if (text === "") return undefined;
  return options.find((option) => option.value === text || option.label === text)?.value ?? text;
}

function soundArgs(tool: WriteTool, raw: Record<string, unknown>) {
  const target = tool.target && asText(raw.target).trim().slice(0, 40);
  const values = tool.fields
    .map((field) => [field.key, soundValue(field, Object.hasOwn(raw, field.key) ? raw[field.key] : undefined)] as const)
    .filter(([, value]) => value !== undefined);
  return { ...(target && { target }), ...Object.fromEntries(values) };
}

/** The model's own wording of a question, when it has one for this field of this step. */
function reworded(question: PlanQuestion, index: number, rawQuestions: unknown): PlanQuestion {
  const entries = Array.isArray(rawQuestions) ? rawQuestions.filter(isPlainObject) : [];
  const own = entries.find(({ step, field }) => (asNumber(step) ?? 0) === index && field === question.field);
  return { ...question, question: asText(own?.question).trim() || question.question };
}

/** The plan that the model answered, as far as it is sound; null when nothing of it is. */
export function sanitizeWritePlan(answer: unknown, question: string, records: PlanRecords): WritePlan | null {
  const { plan: rawPlan, missing: rawQuestions } = asObject(answer);
  const { title, steps: rawSteps } = asObject(rawPlan);
  const settled = (Array.isArray(rawSteps) ? rawSteps : []).slice(0, MOST_STEPS).flatMap((raw, index) => {
    const { tool: id, args } = asObject(raw);
    const tool = writeToolOf(asText(id));
    if (!tool) return [];
    const { step, missing } = settleStep(tool, soundArgs(tool, asObject(args)), records);
    return [{ step, missing: missing.map((each) => reworded(each, index, rawQuestions)) }];
  });
  if (settled.length === 0) return null;
  const steps = settled.map(({ step }) => step);
  return {
    title: asText(title).trim().slice(0, 40) || planTitle(steps),
    steps,
    missing: settled.flatMap(({ missing }) => missing),
    source: "model",
    request: question,
  };
}

interface PlanAsker {
  canWrite: boolean;
  can(cap: CapKey): boolean;
}

/** Asks the service for a plan; null when it has none, cannot be reached or the user may write nothing. */
export async function askWritePlan(
  question: string,
  page: PageKey,
  { canWrite, can }: PlanAsker,
  records: PlanRecords,
  context?: string,
): Promise<WritePlan | null> {
  const tools = buildWriteToolCatalog(can);
  if (!canWrite || !tools) return null;
  const request = {
    question,
    page: PAGE_TITLES[page],
    deviceTag: getDeviceTag(),
    tools,
    today: todayWithWeekday(),
    ...(context && { context }),
  };
  return askAiWritePlan(request).then(
    (answer) => sanitizeWritePlan(answer, question, records),
    () => null,
  );
}
