import { canonicalJson } from "../../app/renderer/core/basics/canonicalJson";
import { parseDate } from "../../app/renderer/core/basics/dates";
import { asObject } from "../../app/renderer/core/basics/values";
import { CAP_INFO, type PermissionSet, resolveUserCaps } from "../../app/renderer/core/permissions";
import type { RecordData, SyncEntity, SyncOp, SyncOpResult, SyncPullPage } from "../../app/renderer/core/records/sync";
import { isSyncEntity } from "../../app/renderer/core/syncEntities";
import type { CapKey, UserRole } from "../../app/renderer/core/vocabulary";
import type { Backend, ShopCall } from "./backend";
import { fieldsOf, invalid, listOf, oneOf, optionalText, queryNumber, text, wholeNumber } from "./input";
import { announce } from "./live";
import { Refusal } from "./refusal";
import type { Shop, StoredRecord } from "./state";

const MAX_OPS = 500;
const MAX_PAGE = 500;

const recordKey = (entity: SyncEntity, id: string) => `${entity} ${id}`;

/** Applies every operation or, when one of them is not acceptable, none. */
export function push({ backend, shop, member, body }: ShopCall) {
  const ops = listOf(fieldsOf(body), "ops", MAX_OPS).map((op) => readOp(backend, op));
  const rights = { role: member.role, caps: resolveUserCaps(member) };
  for (const op of ops) checkRight(shop, rights, op);
  const before = shop.rev;
  const results = ops.map((op) => applyOp(shop, op));
  if (shop.rev > before) announce(backend, shop);
  return { results };
}

function readOp({ plan }: Backend, value: unknown): SyncOp {
  const fields = fieldsOf(value);
  const entity = text(fields, "entity");
  if (!isSyncEntity(entity)) throw invalid(`未知的记录类型 ${entity}`);
  const op: SyncOp = {
    entity,
    id: text(fields, "id"),
    op: oneOf(fields, "op", ["upsert", "delete"]),
    version: wholeNumber(fields, "version"),
  };
  optionalText(fields, "reason", 1000);
  if (op.op === "upsert") op.data = fieldsOf(fields.data);
  const refusal = plan.refusedRecords.get(op.id);
  if (refusal) throw refusal;
  return op;
}

/** The right to the only page that writes these. The other kinds change along with orders and purchases. */
const WRITE_RIGHTS: Partial<Record<SyncEntity, CapKey>> = {
  prepays: "managePrepay",
  suppliers: "viewPurchases",
  purchases: "viewPurchases",
  expenses: "viewExpenses",
  incomes: "viewIncomes",
  accounts: "viewAccounts",
  bid_subjects: "manageBidDocs",
  bid_packages: "manageBidDocs",
};

/**
 * What only the owner decides about an order: its approval, money paid back, debt given up. On which account a refund lies
 * is written down when somebody collects the next payment.
 */
function decisionsOf({ auditStatus = "approved", refunds, writeOffAmount = 0 }: RecordData) {
  const paidBack = (Array.isArray(refunds) ? refunds : []).map((refund) => {
    const { id = "", amount = 0, voidedAt = "" } = asObject(refund);
    return [id, amount, voidedAt];
  });
  return canonicalJson([auditStatus, paidBack, writeOffAmount]);
}

/** Refuses what the user's window does not offer. What is gone needs a right of its own, the log is nobody's to change. */
function checkRight(shop: Shop, { role, caps }: { role: UserRole; caps: PermissionSet }, op: SyncOp) {
  const { entity, version, data } = op;
  const stored = shop.records.get(recordKey(entity, op.id));
  if (entity === "audit_logs") {
    if (op.op === "delete" || (stored?.data && version > 0)) {
      throw new Refusal(403, "forbidden", "操作日志不能修改或删除");
    }
    return;
  }
  const right = WRITE_RIGHTS[entity];
  if (right && !caps.has(right)) {
    throw new Refusal(403, "forbidden", `当前账号没有「${CAP_INFO[right].label}」权限`);
  }
  if (op.op === "delete" && !caps.has("deleteRecords")) {
    throw new Refusal(403, "forbidden", "当前账号没有删除记录的权限");
  }
  const before = entity === "orders" && stored?.version === version ? stored.data : undefined;
  if (role !== "owner" && data && before && decisionsOf(data) !== decisionsOf(before)) {
    throw new Refusal(403, "forbidden", "审核、退款和核销需店长操作");
  }
}

function applyOp(shop: Shop, { entity, id, op, version, data }: SyncOp): SyncOpResult {
  const stored = shop.records.get(recordKey(entity, id));
  if (!stored?.data) {
    if (op === "delete" || version > 0) return { id, status: "missing" };
  } else if (version !== stored.version) {
    return { id, status: "conflict", data: stored.data, version: stored.version };
  }
  const changed = putRecord(shop, entity, id, data);
  return { id, status: "ok", data: changed.data, version: changed.version };
}

/** Stores a record, or its deletion when there is no data, as the shop's newest change. */
export function putRecord(shop: Shop, entity: SyncEntity, id: string, data: RecordData | undefined): StoredRecord {
  const key = recordKey(entity, id);
  const { version: _, ...content } = data ?? {};
  shop.rev += 1;
  const record: StoredRecord = {
    entity,
    id,
    version: (shop.records.get(key)?.version ?? 0) + 1,
    rev: shop.rev,
    data: data && { ...content, id, shopId: shop.id },
  };
  // A map keeps the place of a known key: taking it out first moves the record to the end.
  shop.records.delete(key);
  shop.records.set(key, record);
  return record;
}

/** The records changed after a revision, oldest change first, each once and as it is now. */
export function pull({ backend: { plan }, shop, query }: ShopCall): SyncPullPage {
  const since = queryNumber(query, "since", 0, 0, Number.MAX_SAFE_INTEGER);
  const limit = queryNumber(query, "limit", MAX_PAGE, 1, Math.min(MAX_PAGE, plan.pageSize));
  const page: StoredRecord[] = [];
  for (const record of shop.records.values()) {
    if (record.rev <= since) continue;
    if (page.length === limit) return { changes: page.map(asChange), rev: page.at(-1)?.rev ?? since, hasMore: true };
    page.push(record);
  }
  return { changes: page.map(asChange), rev: shop.rev, hasMore: false, shop: shop.profile };
}

const asChange = ({ entity, id, version, data }: StoredRecord) =>
  data ? { entity, id, op: "upsert", data, version } : { entity, id, op: "delete", version };

/** Numbers documents per prefix and day. A code is drawn when its form opens, so the sequence may have gaps. */
export function nextCode({ shop, body }: ShopCall) {
  const fields = fieldsOf(body);
  const prefix = text(fields, "prefix", 10);
  const date = text(fields, "date", 10);
  if (!parseDate(date)) throw invalid("date 必须是 YYYY-MM-DD");
  const key = `${prefix} ${date}`;
  const seq = (shop.sequences.get(key) ?? 0) + 1;
  shop.sequences.set(key, seq);
  return { code: `${prefix}${date.slice(2).replaceAll("-", "")}${String(seq).padStart(4, "0")}`, seq };
}
