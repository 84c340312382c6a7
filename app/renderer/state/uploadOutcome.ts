import { getSyncIssueLabel, heldCopyOf, type Settlement } from "../cloud/outbox";
import { buildChangeList } from "../core/audit";
import { AUDIT_DIFF_FIELDS } from "../core/auditFields";
import { nowDateTime } from "../core/basics/dates";
import { newId } from "../core/basics/ids";
import { asText } from "../core/basics/values";
import type { AuditEntry } from "../core/records/audit";
import type { BidPackage } from "../core/records/bids";
import type { Order } from "../core/records/order";
import type { OutboxOp, RecordData, ServiceCopy, SyncIssue, SyncOpResult } from "../core/records/sync";
import { describeTyped } from "../core/typedChanges";
import { retype } from "./offlineEdit";
import { type PaidBill, payBill, pick, retypeFields } from "./offlineFields";
import { isMoneyTold, rebookMoney, tellSettled } from "./offlineMoney";
import { restock, STOCK_FIELDS } from "./offlineStock";
import { COUNTERS, countOn, isSameChange, isSameContent, lackingOn } from "./recordEdits";
import { isAudited, RECORD_KINDS } from "./recordKinds";

// What follows from the service's answer to a change that was made offline.

/** Forms note who has saved a record last. */
const SAVED_BY = ["operatorId", "operatorName", "updatedAt"];

/** What a payment or a refund changes on an order. Cost and commission go with the refund of a cancelled one. */
const MONEY_FIELDS = [
  "payments",
  "refunds",
  "receivedAmount",
  "refundedAmount",
  "mostReceived",
  "mostCash",
  "costAmount",
  "perfAmount",
  "unpaidAmount",
  "status",
  "payMethod",
  "accountId",
] as const satisfies readonly (keyof Order)[];

const GONE: ServiceCopy = { version: 0 };

/** Nothing when the answer says nothing known: then the change stays in the queue. */
export function settlementOf(op: OutboxOp, result: SyncOpResult | undefined): Settlement | undefined {
  const { status, data, version = 0 } = result ?? {};
  if (op.op === "delete" && (status === "ok" || status === "missing")) return { held: GONE };
  if (data && (status === "ok" || isSameChange(op.data, data))) return { held: { data, version } };
  // Nobody else has changed the record: an earlier upload had arrived, and its answer was lost.
  const isOwn = data && Object.values(op.sent ?? {}).some((sent) => isSameChange(sent, data));
  if (status === "conflict" && isOwn && op.data) return { held: { data, version }, next: op.data };
  if (status === "conflict" && data && isLaterCopy(op, { data, version })) return comeBack(op, { data, version });
  if (status === "conflict") return giveWay(op, data ? { data, version } : heldCopyOf(op), { reason: "conflict" });
  if (status === "missing") return giveWay(op, GONE, { reason: "missing" });
  return undefined;
}

/** Whether a copy that the service had forgotten is the later one: printing counts leave the time as it was. */
function isLaterCopy({ data: mine, forgottenVersion }: OutboxOp, { data: theirs, version }: ServiceCopy): boolean {
  if (forgottenVersion === undefined) return false;
  const [own, other] = [asText(mine?.updatedAt), asText(theirs?.updatedAt)];
  return own === other ? forgottenVersion > version : own > other;
}

/** The forgotten copy replaces the earlier one, with the money that was booked on that since. */
function comeBack({ entity, data: mine }: OutboxOp, held: ServiceCopy): Settlement {
  if (entity !== "orders") return { held, next: mine };
  const { order = mine, lost } = rebookMoney(held.data ?? {}, undefined, mine as unknown as Order);
  const issue = lost.length > 0 && { issue: { reason: "conflict" as const, lostMoney: lost } };
  return { held, next: order as RecordData, ...issue };
}

const quotesOf = (bids: RecordData | undefined) => (bids as BidPackage | undefined)?.quotes ?? [];

/** Puts together what arrives at once or not at all: the deletion of a package with those of its quotes. */
export function joinDeletions(queued: readonly OutboxOp[]): OutboxOp[][] {
  const packages = queued.filter(({ op, entity }) => op === "delete" && entity === "bid_packages");
  const packageOf = new Map(
    packages.flatMap(({ id, recordId, base }) =>
      [recordId, ...quotesOf(base).map(({ quoteId }) => quoteId)].map((deleted) => [deleted, id]),
    ),
  );
  const joined = new Map<string, OutboxOp[]>();
  for (const op of queued) {
    const place = (op.op === "delete" && packageOf.get(op.recordId)) || op.id;
    joined.set(place, [...(joined.get(place) ?? []), op]);
  }
  return [...joined.values()];
}

/** The deletions of quotes whose package stays, since somebody has changed it: they were to go with it, and stay as well. */
export function findStayingQuotes(queued: readonly OutboxOp[]): OutboxOp[] {
  const deletions = queued.filter(({ op }) => op === "delete");
  const staying = deletions.filter(({ entity }) => entity === "bid_packages").map(({ newer }) => newer?.data);
  const slots = staying.flatMap(quotesOf);
  const ids = new Set(slots.map(({ quoteId }) => quoteId));
  return deletions.filter((op) => op.entity === "quotes" && ids.has(op.recordId) && heldCopyOf(op));
}

/** A change that is refused for good gives way to the copy that the service holds, if any. */
export const rejectionOf = (op: OutboxOp, message: string): Settlement =>
  giveWay(op, heldCopyOf(op) ?? (op.version === 0 ? GONE : undefined), { reason: "rejected", message });

/** What the change builds on. A new record that others have changed had arrived without an answer: they saw what was sent first. */
const baseOf = ({ base, version, sent = {} }: OutboxOp, theirs: RecordData | undefined) =>
  base ?? (version === 0 && theirs ? Object.values(sent)[0] : undefined);

/** The newer copy with what was done on `mine`, and what of the money that has no place there. */
function putTogether(
  { entity, data: mine }: OutboxOp,
  copy: RecordData | undefined,
  base: RecordData | undefined,
): PaidBill {
  if (!mine) return { record: copy, lost: [] };
  if (entity !== "orders") {
    const isStock = entity === "products" && copy && base;
    const stocked = isStock ? restock(copy, mine, base) : copy;
    const theirs = stocked && base ? retypeFields(entity, stocked, mine, base) : stocked;
    return { record: theirs, told: isStock ? STOCK_FIELDS : [], ...payBill(entity, mine, base, theirs) };
  }
  const retyped = (order: RecordData | undefined) =>
    (order && base ? retype(order as unknown as Order, mine, base) : order) as Order | undefined;
  const theirs = retyped(copy);
  const { order = theirs, lost } = rebookMoney(mine, base, theirs);
  const paidBy = theirs && tellSettled(theirs, base);
  const isTold = base && isMoneyTold(mine, retyped(base) ?? {});
  return { record: order as RecordData | undefined, lost, paidBy, told: isTold ? MONEY_FIELDS : [] };
}

/** What keeps staff from typing it again. */
const APPROVED = "店长已审核这张单";

const isApprovedSince = ({ authors = [] }: OutboxOp, copy: RecordData | undefined, base: RecordData | undefined) =>
  authors.at(-1)?.role === "staff" && copy?.auditStatus === "approved" && base?.auditStatus !== "approved";

/**
 * The change is lost, apart from what has happened in any case: money is booked on the newer copy, or named, and goods
 * that came in are added to it. So is what was typed where nobody else has changed just that.
 */
function giveWay(
  op: OutboxOp,
  held: ServiceCopy | undefined,
  { reason, message }: Pick<SyncIssue, "reason" | "message">,
): Settlement {
  const { data: mine } = op;
  const copy = reason === "conflict" ? held?.data : undefined;
  const base = baseOf(op, copy);
  const { record, lost, told = [], paidBy } = putTogether(op, copy, base);
  const next = record && mine && base ? countOn(record, mine, base) : record;
  const settlement: Settlement = { held, ...(next !== copy && { next }) };

  const lacking = record && mine && base ? lackingOn(record, mine, base) : mine;
  const isElseSame = isSameContent(lacking, base, [...told, ...COUNTERS, ...SAVED_BY]);
  if (record && lost.length === 0 && isElseSame) return settlement;
  const why = lost.length > 0 ? paidBy : isApprovedSince(op, copy, base) && APPROVED;
  return {
    ...settlement,
    issue: {
      reason,
      message: why || message,
      ...(lost.length > 0 && { lostMoney: lost }),
      ...(op.op === "delete" && { isDeletion: true }),
      typed: typedIn({ ...op, data: lacking && base && { ...lacking, ...pick(base, told) }, base }),
    },
  };
}

/** What the change was, apart from money, which is told by itself. */
function typedIn({ entity, data: mine, base, authors = [] }: OutboxOp): SyncIssue["typed"] {
  const author = authors.at(-1);
  if (!author || !mine || !base || !isAudited(entity)) return undefined;
  const { receivedAmount, payMethod } = base;
  const text =
    entity === "orders"
      ? describeTyped(
          { items: [], ...base } as unknown as Order,
          { items: [], ...mine, receivedAmount, payMethod } as unknown as Order,
        )
      : buildChangeList(base, mine, AUDIT_DIFF_FIELDS[RECORD_KINDS[entity].audit])
          .map(({ label, to }) => `${label} ${to}`)
          .join("；");
  return text ? { text, userId: author.id } : undefined;
}

const REASONS: Record<SyncIssue["reason"], (message?: string) => string> = {
  conflict: (paid) => paid || "已被其它设备修改",
  missing: () => "已被删除",
  rejected: (message) => `服务端拒绝：${message || "数据不合规"}`,
  others: (name) => `${name}记的`,
  late: (moved = "") => moved,
  staff: (left = "") => left,
};

/** Why a change was not taken, and which money is missing for it. */
export const describeLoss = ({
  reason,
  message,
  lostMoney = [],
}: Pick<SyncIssue, "reason" | "message" | "lostMoney">) => [REASONS[reason](message), ...lostMoney].join("；");

/** Tells of a change that arrived with the rights of somebody else: whoever made it may have lost their own since. */
export function noticeOf(
  { entity, authors = [] }: OutboxOp,
  { issue, next }: Settlement,
  userId: string,
): Pick<Settlement, "notice"> {
  const author = authors.at(-1);
  const isOwn = !author?.id || authors.some(({ id }) => id === userId);
  return isOwn || issue || next || !isAudited(entity) ? {} : { notice: { reason: "others", message: author.name } };
}

/** Whether somebody else had taken the same money for the order. */
export const isPaidTwice = ({ reason, lostMoney, message }: Pick<SyncIssue, "reason" | "lostMoney" | "message">) =>
  reason === "conflict" && lostMoney !== undefined && Boolean(message);

/** Whether it waits for the owner to enter it. */
export const isForOwner = ({ message, typed }: Pick<SyncIssue, "message" | "typed">) => message === APPROVED && !!typed;

const isPaidOut = ({ lostMoney = [] }: Pick<SyncIssue, "lostMoney">) =>
  lostMoney.some((text) => text.startsWith("付款"));

const TWICE_IN = "客户付了两次，就把钱退给他；是同一笔，就不用补";
const TWICE_OUT = "付了两次，就把钱要回来；是同一笔，就不用补";
const MISSING_IN = "请补记，或把钱退回去";
const MISSING_OUT = "请补记";

/** What to do about money that is missing on its record. */
export function adviseMoney(issue: Pick<SyncIssue, "reason" | "lostMoney" | "message">): string {
  const isOut = isPaidOut(issue);
  if (isPaidTwice(issue)) return isOut ? TWICE_OUT : TWICE_IN;
  return isOut ? MISSING_OUT : MISSING_IN;
}

/** What the owner reads of staff's money, and what to do about it: one advice does for many. */
export function partAdvice(message = ""): { text: string; advice: string } {
  const advice = [TWICE_IN, TWICE_OUT, MISSING_IN, MISSING_OUT].find((each) => message.endsWith(`；${each}`)) ?? "";
  return { text: advice ? message.slice(0, -advice.length - 1) : message, advice };
}

/** An entry of the log about a change that was made offline, by whoever made it. */
function entryOf(op: OutboxOp, told: Pick<AuditEntry, "summary" | "forOwner">): AuditEntry | undefined {
  const author = op.authors?.at(-1);
  if (!author || !isAudited(op.entity)) return undefined;
  return {
    id: newId("log"),
    at: nowDateTime(),
    userId: author.id,
    userName: author.name,
    action: "update",
    entity: RECORD_KINDS[op.entity].audit,
    entityId: op.recordId,
    entityLabel: getSyncIssueLabel(op),
    ...told,
  };
}

/**
 * The log tells of a change as it was made offline. Where the service did not take it, this entry says so, also once the
 * user has put the notice away. Money that staff took lies in the drawer: the owner has to know.
 */
export function lossEntry(op: OutboxOp, { issue }: Settlement): AuditEntry | undefined {
  if (!issue) return undefined;
  const loss = describeLoss(issue);
  const author = op.authors?.at(-1);
  const left = isForOwner(issue)
    ? `${issue.typed?.text}；单子已审核，请您补上`
    : issue.lostMoney && `${loss}；${adviseMoney(issue)}`;
  return entryOf(op, {
    summary: `${op.op === "delete" ? "断网时的删除没有生效，记录还在" : "断网时的改动没有全部生效"}：${loss}`,
    ...(left && author?.role === "staff" && { forOwner: `${author.name}离线时记的；${left}` }),
  });
}

const HELD = "断网时的改动没有权限上传，还在那台电脑上";

/** The same of a change that stays on this computer, since its user may not upload it. */
export const heldEntry = (op: OutboxOp, userName = "") =>
  entryOf(op, {
    summary: HELD,
    forOwner: `${userName}没有权限上传，还在他的电脑上：把权限给回他，或请店长在那里登录一次，就会传上来，不用补记`,
  });

export const isHeldEntry = ({ summary }: Pick<AuditEntry, "summary">) => summary === HELD;
