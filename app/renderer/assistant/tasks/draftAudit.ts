import { type DraftFieldSpec, getDraftFieldSpecs, toDraftKind } from "../../cloud/ai/draftFields";
import type { HarnessDraft } from "../../cloud/ai/harnessAnswers";
import { formatAuditValue } from "../../core/audit";
import { AUDIT_ENTITY_PAGES, AUDIT_FIELD_LABELS, AUDIT_PRICE_FIELDS } from "../../core/auditFields";
import { formatFixed, formatMoney, formatQty, roundQty } from "../../core/basics/numbers";
import { asNumber, asObject, asText } from "../../core/basics/values";
import type { OrderDraftLine } from "../../core/orderDraftLine";
import type { DraftKind, PageKey } from "../../core/pageTitles";
import type { AuditChange, AuditUndo } from "../../core/records/audit";
import { readOrderDraft, readPriceOverride } from "../../parts/handoff/orderDrafts";

// What the audit log tells of a draft that the user has taken over from the assistant.

const KIND_TEXTS: Readonly<Record<DraftKind, string>> = {
  order: "开单",
  quote: "报价单",
  expense: "日常支出",
  product: "货品档案",
  customer: "客户档案",
};

const NAME_LABELS: { readonly [Kind in DraftKind]?: string } = { customer: "客户", product: "货品" };

const PRICE_TARGETS = { item: "单价", total: "合计", rate: "折扣率 %" };

/** The list that shows records of the draft's kind. */
export const draftListPage = ({ type }: Pick<HarnessDraft, "type">): PageKey => AUDIT_ENTITY_PAGES[toDraftKind(type)];

export function describeDraftForAudit(draft: HarnessDraft): { changes: AuditChange[]; undo: AuditUndo } {
  const { update } = draft;
  if (!update) {
    const hint = "助手只带入草稿，尚未写库；若已在对应页面保存，请到该页面删除或冲正。";
    return { changes: describeNewRecord(draft), undo: { page: draftListPage(draft), hint } };
  }
  const changes = (update.changes ?? []).map(({ field, label, before, after }) => ({
    label,
    from: formatAuditValue(field, before),
    to: formatAuditValue(field, after),
  }));
  const hint = "助手未改金额 / 收款；若已在单据页保存，请打开这张单把对应字段改回原值，或重新编辑。";
  return { changes, undo: { page: "new", id: update.orderId, hint } };
}

function describeNewRecord({ type, payload }: HarnessDraft): AuditChange[] {
  const kind = toDraftKind(type);
  const { customerName, name, payee, total, totalAmount, amount, price, items, priceOverride } = asObject(payload);
  const sum = [total, totalAmount, amount, price].map(asNumber).find((value) => value !== undefined) ?? 0;
  const override = readPriceOverride(priceOverride);
  const rows: [label: string, value: string | false][] = [
    ["类型", KIND_TEXTS[kind]],
    [NAME_LABELS[kind] ?? "客户 / 收款方", asText(customerName) || asText(name) || asText(payee)],
    ["金额", sum > 0 && formatFixed(sum)],
    ["明细", Array.isArray(items) && `${items.length} 项`],
    ["临时价", !!override && `${PRICE_TARGETS[override.target]} ${formatFixed(override.value)}`],
  ];
  return rows.flatMap(([label, to]) => (to ? { label, from: "（未写入）", to } : []));
}

/** The log keeps 20 rows of an entry; one is left for a warning. */
const MOST_ROWS = 19;

/** What a draft will write, with its figures: the owner reads it before they decide. */
export function describeDraftForOwner(draft: HarnessDraft): { changes: AuditChange[]; undo: AuditUndo } {
  const { changes, undo } = describeDraftForAudit(draft);
  if (draft.update) {
    // By the log's own names, by which the owner's page finds what stands there by then.
    const named = changes.map((change, place) => {
      const field = draft.update?.changes?.[place]?.field ?? "";
      return { ...change, label: AUDIT_FIELD_LABELS[field] ?? change.label };
    });
    return { changes: named, undo };
  }
  const fields = getDraftFieldSpecs(draft.type, draft.payload).filter(
    ({ key, value }) => !key.startsWith("items[") && value != null && value !== "",
  );
  const items = readOrderDraft(draft.payload)?.items ?? [];
  const room = MOST_ROWS - fields.length;
  const lines = items.slice(0, items.length > room ? room - 1 : room).map(describeLine);
  const rest = items.length - lines.length;
  if (rest > 0) lines.push({ label: "其余明细", from: "", to: `${rest} 项` });
  const isSum = ({ key }: DraftFieldSpec) => key === "total" || key.startsWith("priceOverride");
  return {
    changes: [
      ...fields.filter((field) => !isSum(field)).map(describeField),
      ...lines,
      ...fields.filter(isSum).map(describeField),
    ],
    undo: { ...undo, hint: "这份草稿要先由店主复核，尚未写库。" },
  };
}

function describeField({ key, label, kind, value }: DraftFieldSpec): AuditChange {
  // A copy may cost less than a cent.
  const sum = kind === "money" && !AUDIT_PRICE_FIELDS.has(key) ? asNumber(value) : undefined;
  // By the log's own names of the fields, which tell who may read them.
  return {
    label: AUDIT_FIELD_LABELS[key] ?? label,
    from: "",
    to: sum === undefined ? formatAuditValue(key, value) : formatMoney(sum),
  };
}

function describeLine({ name, spec, copies, qtyPerCopy, unit, price }: OrderDraftLine, place: number): AuditChange {
  const qty = roundQty(copies * qtyPerCopy);
  const cost = price === null ? "按货品价" : `单价 ${formatQty(price)}，小计 ${formatMoney(price * qty)}`;
  const to = [name, spec, `${qty} ${unit}`.trim(), cost].filter(Boolean).join(" · ");
  return { label: `明细 ${place + 1}`, from: "", to };
}
