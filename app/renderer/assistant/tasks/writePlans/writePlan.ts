import { newId } from "../../../core/basics/ids";
import { readNumeral } from "../../../core/basics/numerals";
import { foldName } from "../../../core/basics/texts";
import { leftOutText } from "../../../core/reading/leftOver";
import { isA, type Piece } from "../../../core/reading/pieces";
import { saidAnew } from "../../../core/reading/readSentence";
import type { PlanQuestion, WritePlan, WritePlanStep } from "../../answers/planRecords";
import {
  asAnswer,
  type Clause,
  isDeed,
  isPause,
  partsOf,
  readClause,
  tellCorrection,
  tellFields,
} from "../../answers/records/readRecord";
import { type WriteTool, writeToolField, writeToolOf } from "../../answers/records/writeTools";
import { ENTITY_NAMES, LAST, planStepLabel, setFields } from "./planTexts";
import { findTargets, isStepSum, newName, readWishes, type Wish, wantsDeletion } from "./readWish";
import { matchRecordByName, type PlanRecords, planWords, recordChoiceLabel, recordsOf } from "./recordNames";

// How a sentence becomes a plan, and how replies complete it. Only what the sentence says for sure is taken.

type Args = WritePlanStep["args"];

const DELETE_NOTE = "删除操作不在助手里执行：请在对应页面选中记录后删除（需要「删除单据与档案」权限）。";

/** Whether a part wishes for something of its own: 海报改成18 behind 名片涨到35, but 联系人换成小郭 is of the same customer. */
function beginsAnew(before: Clause, part: Clause, records: PlanRecords): boolean {
  const [last] = readWishes(before, records).slice(-1);
  const isThen = part.pieces[0]?.kind === "link" && part.pieces[0].link === "then";
  if (wantsDeletion(part.pieces)) return isThen;
  return readWishes(part, records).some(({ tool, args: { target, targetId: _, ...values } }) => {
    // 昨天买水20，另外买了纸50: sums of one day are told apart later.
    if (tool.action === "create") return isThen && !(isEntry(tool) && last && isEntry(last.tool));
    const isKnown = matchRecordByName(recordsOf(tool.entity, records), String(target ?? "")).hit !== undefined;
    const isOther = target !== undefined && target !== last?.args.target;
    return isOther && (isThen || (isKnown && Object.keys(values).length > 0 && isWhole(last)));
  });
}
const isEntry = ({ entity }: WriteTool) => entity === "expense" || entity === "income";
const isWhole = (wish: Wish | undefined) => wish !== undefined && setFields(wish.tool, wish.args).length > 0;

const isPriced = (piece: Piece) => isStepSum(piece) || isA("goods", "trait", "filler", "blank", "link")(piece);

/** Each wish of the request, with what is said behind it and wishes for nothing of its own. */
function readRequest(request: string, records: PlanRecords): { wishes: Wish[]; isDeletionAsked: boolean } {
  const sentence = readClause(request, planWords(records));
  const clauses: Clause[] = [];
  for (const pieces of partsOf(sentence.pieces, isPause, true)) {
    const last = clauses.at(-1);
    // 画册以后20一本，胸牌6块: the same is changed.
    const change = pieces.every(isPriced) ? last?.pieces.find((piece) => isDeed(piece, "change")) : undefined;
    const part = { ...sentence, pieces: change ? [change, ...pieces] : pieces };
    if (!last || beginsAnew(last, part, records)) clauses.push(part);
    else clauses.splice(-1, 1, { ...last, pieces: [...last.pieces, ...pieces] });
  }
  const isDeletionAsked = clauses.some(({ pieces }) => wantsDeletion(pieces));
  return { wishes: clauses.flatMap((clause) => readWishes(clause, records)), isDeletionAsked };
}

const PATCH_EXAMPLE = "要改什么？比如「售价改成 150」";

/** What has to be known before the step can become a draft. */
function* openQuestions(
  tool: WriteTool,
  args: Args,
  records: PlanRecords,
  open = "",
): Generator<Omit<PlanQuestion, "stepId">> {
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
    const named = writeToolField(tool, open);
    yield named
      ? { field: named.key, label: named.label, question: named.question }
      : { field: "patch", label: "修改内容", question: `${PATCH_EXAMPLE}或「电话改成 13800000000」。` };
  }
}

/** The step with the record that it means, and what is still open. */
export function settleStep(
  tool: WriteTool,
  args: Args,
  records: PlanRecords,
  { id = newId("step"), open }: { id?: string; open?: string | undefined } = {},
): { step: WritePlanStep; missing: PlanQuestion[] } {
  const { targetId: _, ...said } = args;
  const named = said.target && said.target !== LAST ? String(said.target) : "";
  const { hit: only, candidates } = matchRecordByName(recordsOf(tool.entity, records), named);
  // A4纸库存改成48 means the paper, and no print on it.
  const [counted, other] = said.stock === undefined ? [] : candidates.filter(({ stock }) => stock);
  const hit = only ?? (other ? undefined : counted);
  const settled: Args = hit ? { ...said, targetId: hit.id } : said;
  const label = planStepLabel(tool, settled, hit?.name);
  return {
    step: { id, tool: tool.id, args: settled, label },
    missing: [...openQuestions(tool, settled, records, open)].map((question) => ({ stepId: id, ...question })),
  };
}

export function planTitle(steps: readonly WritePlanStep[]): string {
  const labels = steps.map(({ label }) => label);
  return labels.length === 1 ? (labels[0] ?? "") : `执行 ${steps.length} 项操作：${labels.join("；")}`;
}

/**
 * The plan that a sentence asks for; null when it asks for none that the assistant can make. Where a story around the wish leaves
 * open what is meant, the part that is a whole wish by itself tells: 相纸又贵了，证件照改成18一份吧，隔壁都收20了.
 */
export function parseLocalWritePlan(request: string, records: PlanRecords): WritePlan | null {
  const plan = planOf(request, records);
  const [step, more] = plan?.steps ?? [];
  // 刚把水费交了，86块4 books that sum, and pays no open bill.
  const isOfRecord = step && !more && !/^(?:expense|income)/.test(step.tool);
  const parts = isOfRecord ? request.split(/[,，。;；]/).filter(Boolean) : [];
  const [whole, other] = parts.length > 1 ? parts.flatMap((part) => planOf(part, records) ?? []) : [];
  const meant = whole?.steps[0];
  const isOther = meant?.tool === step?.tool && meant?.args.target !== step?.args.target;
  return whole && !other && isOther && whole.missing.length === 0 ? { ...whole, request: request.trim() } : plan;
}

function planOf(request: string, records: PlanRecords): WritePlan | null {
  const { wishes, isDeletionAsked } = readRequest(request, records);
  if (wishes.length === 0) return null;
  const left = [...new Set(wishes.flatMap((wish) => wish.left))];
  const note = (isDeletionAsked ? DELETE_NOTE : "") + leftOutText(left, "生成草稿后");
  return planFor(request, wishes, records, note);
}

export function planFor(
  request: string,
  wishes: readonly Omit<Wish, "left">[],
  records: PlanRecords,
  note = "",
): WritePlan {
  const settled = wishes.map(({ tool, args, open }) => settleStep(tool, args, records, { open }));
  const steps = settled.map(({ step }) => step);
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

/** What the reply says to the open question, and whatever else of the same record. */
function answered(
  tool: WriteTool,
  args: Args,
  { field: key, options = [] }: PlanQuestion,
  reply: string,
  records: PlanRecords,
): Args {
  const clause = readClause(reply, planWords(records));
  const { args: told } = tellFields(writeToolField(tool, key) ? asAnswer(clause, key) : clause, tool);
  const all = { ...told, ...args };
  if (key === "name") return { ...all, name: newName(clause).name || firstSegment(reply) };
  if (key !== "target") return all;
  const known = recordsOf(tool.entity, records);
  const isChoice = known.some((record) => recordChoiceLabel(record) === reply.trim());
  const choice = isChoice ? reply.trim() : chooseAmong(options, reply);
  const target = choice ?? findTargets(clause, tool.entity, records)[0]?.name ?? firstSegment(reply);
  const { hit, candidates } = matchRecordByName(known, target);
  // What names no record leaves the choice open.
  return hit || candidates.length > 0 || options.length === 0 ? { ...all, target } : all;
}

const isWord = isA("unknown", "goods", "customer", "supplier", "category");

/**
 * "不对，36" corrects the last step of the plan, and 海报是16 the one that it names. Null when the sentence is about something
 * else, or names no step and `isNamed` wants one.
 */
export function correctPlan(plan: WritePlan, said: string, records: PlanRecords, isNamed: boolean): WritePlan | null {
  const clause = readClause(said, planWords(records));
  const namesStep = ({ args: { target, remark } }: WritePlanStep, piece: Piece) =>
    isWord(piece) && piece.text.length > 1 && foldName(`${target} ${remark}`).includes(foldName(piece.text));
  const named = plan.steps.filter((step) => clause.pieces.some((piece) => namesStep(step, piece))).at(-1);
  const meant = named ?? (isNamed ? undefined : plan.steps.at(-1));
  const tool = meant && writeToolOf(meant.tool);
  if (!tool) return null;
  const pieces = clause.pieces.filter((piece) => !namesStep(meant, piece));
  const args = tellCorrection({ ...clause, pieces }, tool, meant.args);
  if (!args) {
    // 把名片改成32, 不是名片，是海报
    const anew = saidAnew(plan.request, said, planWords(records));
    return anew ? parseLocalWritePlan(anew, records) : null;
  }
  const { step, missing } = settleStep(tool, { ...meant.args, ...args }, records, { id: meant.id });
  const steps = plan.steps.map((each) => (each === meant ? step : each));
  return { ...plan, steps, missing, title: planTitle(steps), request: `${plan.request} ${said.trim()}` };
}

/** The plan with the answer to its first open question, and whatever else the reply says of the same record. */
export function fillPlanFromReply(plan: WritePlan, reply: string, records: PlanRecords): WritePlan {
  const [question] = plan.missing;
  const settled = plan.steps.flatMap((step) => {
    const tool = writeToolOf(step.tool);
    if (!tool) return [];
    const args = step.id === question?.stepId ? answered(tool, step.args, question, reply, records) : step.args;
    return settleStep(tool, args, records, { id: step.id });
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
