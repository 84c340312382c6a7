import { newId } from "../../../core/basics/ids";
import { readNumeral } from "../../../core/basics/numerals";
import { foldName, withoutBlanks } from "../../../core/basics/texts";
import { leftOutText } from "../../../core/reading/leftOver";
import type { PlanQuestion, WritePlan, WritePlanStep } from "../../answers/planRecords";
import { ENTITY_NAMES, LAST, planStepLabel, setFields } from "./planTexts";
import {
  extractRecordName,
  extractUpdateTarget,
  matchRecordByName,
  type PlanRecords,
  recordChoiceLabel,
  recordsOf,
  withoutName,
} from "./recordNames";
import { answerFieldValue, CHANGE, dateFromText, extractFieldValue } from "./sentenceValues";
import { figuresLeft, findToldChange, steppedPrice } from "./toldChange";
import { findWriteTool, type WriteAction, type WriteTool, writeToolField, writeToolOf } from "./writeTools";
import { CREATE_VERBS, DELETE_VERBS, entityOf, UPDATE_VERBS } from "./writeWords";

// How a sentence becomes a plan, and how replies complete it. Only what the sentence says for sure is taken.

type Args = WritePlanStep["args"];

const DELETE_NOTE = "删除操作不在助手里执行：请在对应页面选中记录后删除（需要「删除单据与档案」权限）。";

/** A new step begins behind each of them. Of 再记 only the first character parts the wishes. */
const BETWEEN_CLAUSES = /然后|接着|随后|再(?=[帮给建记]|新增)|并且|同时|另外|[；;]/;

/** Fields whose value is told by a word anywhere: in a change only what stands behind the change counts. */
const TOLD_BY_A_WORD = ["date", "category", "level", "settled", "active", "kind", "openingDate"];

function readFields(tool: WriteTool, args: Args, text: string): Args {
  const changed = tool.action === "update" ? text.split(new RegExp(CHANGE)).slice(1).join("，") : "";
  const complete = { ...args };
  for (const field of tool.fields) {
    const said = changed && TOLD_BY_A_WORD.includes(field.key) ? changed : text;
    const value = args[field.key] ?? extractFieldValue(tool, field, said);
    if (value !== undefined && value !== "") complete[field.key] = value;
  }
  return complete;
}

/** "刚才那笔", or "昨天那笔水电费" by its category and day, as the expenses are searched. */
function entryTarget(text: string, tool: WriteTool): string | undefined {
  const [head = ""] = text.split(new RegExp(CHANGE));
  if (/刚才|刚刚|上一笔|上一条/.test(head)) return LAST;
  if (!/[这那]笔/.test(head)) return undefined;
  const category = writeToolField(tool, "category");
  const described = [category && extractFieldValue(tool, category, head), dateFromText(head)].filter(Boolean).join(" ");
  return described || LAST;
}

function findTarget(text: string, tool: WriteTool, records: PlanRecords): string | undefined {
  const isEntry = tool.entity === "expense" || tool.entity === "income";
  return (
    (isEntry && entryTarget(text, tool)) || extractUpdateTarget(text, tool.entity, recordsOf(tool.entity, records))
  );
}

function actionOf(text: string): WriteAction | undefined {
  const creates = CREATE_VERBS.test(text);
  if (UPDATE_VERBS.test(text) && (!creates || /改成|修改|改价|更新|调整|调价|变更/.test(text))) return "update";
  return creates ? "create" : undefined;
}

interface Wish {
  tool: WriteTool;
  /** The clause that names it, and those behind it that wish for nothing of their own. */
  text: string;
}

function readWishes(request: string, records: PlanRecords): { wishes: Wish[]; isDeletionAsked: boolean } {
  const wishes: Wish[] = [];
  let isDeletionAsked = false;
  for (const clause of request.split(BETWEEN_CLAUSES).map((text) => text.trim())) {
    const words = withoutBlanks(clause);
    const told = findToldChange(clause, records);
    const entity = entityOf(words) ?? told;
    const isDeletion = entity !== undefined && DELETE_VERBS.test(words);
    isDeletionAsked ||= isDeletion;
    const action = isDeletion ? undefined : (actionOf(words) ?? (told && "update"));
    const tool = entity && action && findWriteTool(entity, action);
    const last = wishes.at(-1);
    if (tool) wishes.push({ tool, text: clause });
    else if (last && clause && !isDeletion) last.text += `，${clause}`;
  }
  return { wishes, isDeletionAsked };
}

/** Customers and suppliers alike have a telephone: who is known as a supplier alone is changed as one. */
function settleKind(wish: Wish, records: PlanRecords): Wish {
  const supplier = findWriteTool("supplier", "update");
  if (!supplier || wish.tool.id !== "customer.update" || /客户|顾客/.test(wish.text)) return wish;
  const isKnown = (tool: WriteTool) => {
    const target = findTarget(wish.text, tool, records) ?? "";
    const { hit, candidates } = matchRecordByName(recordsOf(tool.entity, records), target);
    return hit !== undefined || candidates.length > 0;
  };
  return !isKnown(wish.tool) && isKnown(supplier) ? { ...wish, tool: supplier } : wish;
}

function readArgs({ tool, text }: Wish, records: PlanRecords): Args {
  const name = tool.action === "create" ? extractRecordName(text, tool.entity) : undefined;
  const target = tool.action === "update" ? findTarget(text, tool, records) : undefined;
  const rest = withoutName(text, name ?? (target === LAST ? "" : (target ?? "")));
  const price = tool.id === "product.update" && target ? steppedPrice(text, records, target) : undefined;
  return readFields(tool, { ...(name && { name }), ...(target && { target }), ...(price && { price }) }, rest);
}

const PATCH_EXAMPLE = "要改什么？比如「售价改成 150」";

/** What has to be known before the step can become a draft. */
function* openQuestions(tool: WriteTool, args: Args, records: PlanRecords): Generator<Omit<PlanQuestion, "stepId">> {
  const known = recordsOf(tool.entity, records);
  const { target } = args;
  if (tool.target && !target) yield { field: "target", ...tool.target };
  if (tool.target && target && target !== LAST && !args.targetId && known.length > 0) {
    const { candidates } = matchRecordByName(known, String(target));
    const question =
      candidates.length > 0
        ? `找到 ${candidates.length} 条相近的，是哪一条？`
        : `没找到「${target}」。请确认名称，或先新增它。`;
    yield { field: "target", label: tool.target.label, question, options: candidates.map(recordChoiceLabel) };
  }
  const name = tool.action === "create" ? foldName(String(args.name ?? "")) : "";
  if (name && known.some((record) => foldName(record.name) === name)) {
    const question = `已经有「${args.name}」这条档案了。要补充资料请说「修改${ENTITY_NAMES[tool.entity]}${args.name}…」；要新建请换一个名称。`;
    yield { field: "name", label: "名称", question };
  }
  for (const { key, label, question, required, options } of tool.fields) {
    if (required && args[key] === undefined) {
      yield { field: key, label, question, options: options.map((option) => option.label) };
    }
  }
  if (tool.action === "update" && setFields(tool, args).length === 0) {
    yield { field: "patch", label: "修改内容", question: `${PATCH_EXAMPLE}或「电话改成 13800000000」。` };
  }
}

/** The step with the record that it means, and what is still open. */
export function settleStep(
  tool: WriteTool,
  args: Args,
  records: PlanRecords,
  id = newId("step"),
): { step: WritePlanStep; missing: PlanQuestion[] } {
  const { targetId: _, ...said } = args;
  const hit =
    said.target && said.target !== LAST
      ? matchRecordByName(recordsOf(tool.entity, records), String(said.target)).hit
      : undefined;
  const settled: Args = hit ? { ...said, targetId: hit.id } : said;
  const label = planStepLabel(tool, settled, hit?.name);
  return {
    step: { id, tool: tool.id, args: settled, label },
    missing: [...openQuestions(tool, settled, records)].map((question) => ({ stepId: id, ...question })),
  };
}

export function planTitle(steps: readonly WritePlanStep[]): string {
  const labels = steps.map(({ label }) => label);
  return labels.length === 1 ? (labels[0] ?? "") : `执行 ${steps.length} 项操作：${labels.join("；")}`;
}

/** The plan that a sentence asks for; null when it asks for none that the assistant can make. */
export function parseLocalWritePlan(request: string, records: PlanRecords): WritePlan | null {
  const { wishes, isDeletionAsked } = readWishes(request, records);
  if (wishes.length === 0) return null;
  const settled = wishes
    .map((wish) => settleKind(wish, records))
    .map((wish) => settleStep(wish.tool, readArgs(wish, records), records));
  const steps = settled.map(({ step }) => step);
  const note = (isDeletionAsked ? DELETE_NOTE : "") + leftOutText(figuresLeft(request, steps, records), "生成草稿后");
  return {
    title: planTitle(steps),
    steps,
    missing: settled.flatMap(({ missing }) => missing),
    source: "local",
    ...(note && { note }),
    request: request.trim(),
  };
}

const firstSegment = (reply: string) => (reply.split(/[，,。；;、]/)[0] ?? "").replace(/\s/g, "").slice(0, 40);

/** "户外的" or "第二个" of the records that the question offers; the plainest where the others only add to its name. */
function chooseAmong(options: readonly string[], reply: string): string | undefined {
  const place = readNumeral(/^第([\d一二三四五])[个条种]?$/.exec(reply.trim())?.[1] ?? "");
  if (place) return options[place - 1];
  const wanted = foldName(reply.replace(/^(?:就?是|就?要|改|选)/, "").replace(/的?(?:那|这)?[个种条]?[的吧]?$/, ""));
  const fitting = wanted ? options.filter((option) => foldName(option).includes(wanted)) : [];
  const [plainest = "", ...others] = [...fitting].sort((a, b) => a.length - b.length);
  const [name = ""] = plainest.split(" · ");
  return others.every((option) => option.startsWith(name)) ? plainest || undefined : undefined;
}

function answered(
  tool: WriteTool,
  args: Args,
  { field: key, options = [] }: PlanQuestion,
  reply: string,
  records: PlanRecords,
): Args {
  if (key === "target") {
    const known = recordsOf(tool.entity, records);
    const isChoice = known.some((record) => recordChoiceLabel(record) === reply.trim());
    const choice = isChoice ? reply.trim() : chooseAmong(options, reply);
    const target = choice ?? (findTarget(reply, tool, records) || firstSegment(reply));
    const { hit, candidates } = matchRecordByName(known, target);
    // What names no record leaves the choice open.
    return hit || candidates.length > 0 || options.length === 0 ? { ...args, target } : args;
  }
  const field = writeToolField(tool, key);
  if (!field) return args;
  if (key === "name") return { ...args, name: extractRecordName(reply, tool.entity) ?? firstSegment(reply) };
  const value = answerFieldValue(tool, field, reply);
  return value === undefined ? args : { ...args, [key]: value };
}

/** The plan with the answer to its first open question, and whatever else the reply says of the same record. */
export function fillPlanFromReply(plan: WritePlan, reply: string, records: PlanRecords): WritePlan {
  const [question] = plan.missing;
  const settled = plan.steps.flatMap((step) => {
    const tool = writeToolOf(step.tool);
    if (!tool) return [];
    if (step.id !== question?.stepId) return settleStep(tool, step.args, records, step.id);
    const args = answered(tool, step.args, question, reply, records);
    const rest = withoutName(reply, String((question.field === "target" ? args.target : args.name) ?? ""));
    return settleStep(tool, readFields(tool, args, rest), records, step.id);
  });
  const steps = settled.map(({ step }) => step);
  return {
    ...plan,
    steps,
    title: planTitle(steps),
    missing: settled.flatMap(({ missing }) => missing),
    request: `${plan.request} ${reply.trim()}`,
  };
}
