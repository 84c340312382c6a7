import type { HarnessDraft } from "../../../cloud/ai/harnessAnswers";
import { todayDate } from "../../../core/basics/dates";
import { newId } from "../../../core/basics/ids";
import { includesText } from "../../../core/basics/texts";
import { findActiveAccount } from "../../../core/cashFlow";
import { DRAFT_FORM_PAGES, type PageKey } from "../../../core/pageTitles";
import type { EditEntity, EditHandoff } from "../../../parts/handoff/handoffs";
import type { WriteDraftItem, WritePlan, WritePlanStep, WritePlanView } from "../../answers/planRecords";
import { type WriteEntity, type WriteTool, writeToolOf } from "../../answers/records/writeTools";
import { nameOf, newestFirst } from "./bookedExpenses";
import { draftFields, LAST } from "./planTexts";
import { matchRecordByName, type PlanRecords, recordsOf } from "./recordNames";

// How the steps of a plan become forms that the user checks and saves.

export interface DraftRecords extends PlanRecords {
  /** Who asks: "the one just now" is the newest that this user entered. */
  userId: string;
}

/** Pages without a form that could be filled in for the user. */
const BY_HAND: Partial<Record<WriteEntity, readonly [page: PageKey, title: string]>> = {
  supplier: ["suppliers", "供货商页"],
  income: ["incomes", "其他收入页"],
  account: ["accounts", "资金账户页"],
};

/** An opening balance holds what came before the first entry, and not what lies there now. */
const COUNTED = "现在数出来的钱，填在「当前余额」。";

const NOT_FOUND: Readonly<Record<EditEntity, string>> = {
  customer: "没有定位到要修改的客户，请到客户档案页按名称找到后手动修改。",
  product: "没有定位到要修改的货品，请到货品管理页按名称找到后手动修改。",
  expense: "没有定位到要修改的支出，请到日常支出页按收款方 / 日期找到后手动修改。",
};

const isEditEntity = (entity: WriteEntity): entity is EditEntity => Object.hasOwn(NOT_FOUND, entity);

function findExpense({ target, targetId }: WritePlanStep["args"], { expenses, userId }: DraftRecords) {
  if (targetId) return expenses.find(({ id }) => id === targetId);
  const newest = newestFirst(expenses);
  if (target === LAST) return newest.find(({ operatorId }) => operatorId === userId);
  const wanted = String(target ?? "").trim();
  if (!wanted) return undefined;
  return newest.find((expense) => includesText([`${nameOf(expense)} ${expense.code}`], wanted));
}

function findRecord(
  entity: EditEntity,
  args: WritePlanStep["args"],
  records: DraftRecords,
): { id: string } | undefined {
  if (entity === "expense") return findExpense(args, records);
  const known = recordsOf(entity, records);
  return args.targetId
    ? known.find(({ id }) => id === args.targetId)
    : matchRecordByName(known, String(args.target ?? "")).hit;
}

/** The fields of the step as its page knows them. */
function valuesOf({ fields, entity }: WriteTool, args: WritePlanStep["args"], records: DraftRecords) {
  const values = fields.flatMap(({ key }) => (key === "account" || args[key] === undefined ? [] : [[key, args[key]]]));
  const name = entity === "expense" ? String(args.account ?? "") : "";
  const account =
    matchRecordByName(recordsOf("account", records), name).hit ?? findActiveAccount(name, records.accounts);
  return { ...Object.fromEntries(values), ...(account && { accountId: account.id }) };
}

const draftOf = (entity: EditEntity, { label }: WritePlanStep, payload: object): HarnessDraft => ({
  id: newId("agd"),
  type: entity,
  title: label,
  summary: "Wrenna按计划生成的草稿，请核对后保存",
  payload,
  missing: [],
  note: "按你说的内容生成，尚未写库。",
});

/** The form, change or page that the step ends in; null for a step of no known kind. */
export function planStepToDraft(step: WritePlanStep, records: DraftRecords): WriteDraftItem | null {
  const tool = writeToolOf(step.tool);
  if (!tool) return null;
  const { entity, action } = tool;
  const item = { stepId: step.id, label: step.label, fields: draftFields(step), status: "ready" as const };
  const [byHand, title] = BY_HAND[entity] ?? [];
  const isBalance = step.tool === "account.update" && step.args.openingBalance !== undefined;
  if (byHand || !isEditEntity(entity)) {
    return {
      ...item,
      kind: "link",
      page: byHand ?? "dashboard",
      detail: `${title}暂无预填通道，请按字段手动填写并保存。${isBalance ? COUNTED : ""}`,
    };
  }
  const page = DRAFT_FORM_PAGES[entity];
  const values = valuesOf(tool, step.args, records);
  if (action === "create") {
    const payload = entity === "expense" ? { date: todayDate(), ...values } : values;
    return { ...item, kind: "prefill", page, draft: draftOf(entity, step, payload) };
  }
  const record = findRecord(entity, step.args, records);
  if (!record) return { ...item, kind: "link", page, detail: NOT_FOUND[entity] };
  return { ...item, kind: "edit", page, edit: { entity, id: record.id, values } as EditHandoff };
}

const KINDS = [
  ["prefill", "份新增草稿"],
  ["edit", "份修改草稿"],
  ["link", "处跳转"],
] as const;

export function summarizeWriteDrafts(items: readonly WriteDraftItem[]): string {
  const counts = KINDS.map(([kind, unit]) => [items.filter((item) => item.kind === kind).length, unit] as const);
  const parts = counts.filter(([count]) => count > 0).map(([count, unit]) => `${count} ${unit}`);
  return `${parts.length > 0 ? `已生成${parts.join(" / ")}` : "没有可生成的草稿"}；助手没有写库，请核对后保存。`;
}

/** The plan with its drafts, to be taken to the pages one by one. */
export function generateDrafts(plan: WritePlan, records: DraftRecords): WritePlanView & { summary: string } {
  const drafts = plan.steps.map((step) => planStepToDraft(step, records)).filter((item) => item !== null);
  return { plan, generated: true, drafts, summary: summarizeWriteDrafts(drafts) };
}

export const NOT_TAKEN = "没有带入成功，请到对应页面手动处理";

/** The view after a page took a draft, or did not. */
export const markDraft = (view: WritePlanView, stepId: string, isTaken: boolean): WritePlanView => ({
  ...view,
  drafts: view.drafts?.map((item) =>
    item.stepId === stepId
      ? { ...item, ...(isTaken ? { status: "applied" } : { status: "failed", detail: NOT_TAKEN }) }
      : item,
  ),
});
