import { stripSyncFields } from "../cloud/shopCache";
import type { AuditMeta } from "../core/audit";
import { nowDateTime } from "../core/basics/dates";
import { isAsItCame } from "../core/catalog";
import type { StoredRecord } from "../core/records/common";
import type { Product } from "../core/records/product";
import { MERGE_ENTITIES } from "../core/syncEntities";
import { buildMergePlan, type MergePlan } from "../local/backup/mergePlan";
import { readStores } from "../local/database";
import { type Batch, beginBatch } from "./batch";
import { createProgress, type ReportProgress } from "./imports";
import type { PullLoop } from "./pull";
import type { StoreContext } from "./storeContext";

const PAGES_AFTER_MERGE = 100;

const MERGED = MERGE_ENTITIES.map(({ entity }) => entity);

type MergedEntity = (typeof MERGED)[number];

/** The lists of a backup, as its file gives them. */
type BackupLists = Readonly<Record<string, unknown>>;

export interface MergeResult {
  added: number;
  skipped: number;
  failed: number;
  errors: string[];
  plan: MergePlan;
}

const planMerge = (data: BackupLists, shop: Readonly<Record<MergedEntity, readonly StoredRecord[]>>) =>
  buildMergePlan(
    data,
    Object.fromEntries(MERGED.map((entity) => [entity, new Set(shop[entity].map(({ id }) => id))])),
    shop.products as readonly Product[],
  );

/** Adds to a cloud shop what a backup holds and the shop lacks. Of what is there only untouched built-in prices change. */
export function createBackupMerge(context: StoreContext, { pullAllPages }: Pick<PullLoop, "pullAllPages">) {
  const { hub, auditedWrite, runSerialized } = context;

  const previewMerge = (data: BackupLists): MergePlan => planMerge(data, hub.state);

  const merge = async (run: Batch, data: BackupLists, onProgress?: ReportProgress): Promise<MergeResult> => {
    const plan = planMerge(data, await readStores(MERGED));
    const result: MergeResult = { added: 0, skipped: plan.totalSkipped, failed: plan.totalInvalid, errors: [], plan };
    if (plan.totalInvalid > 0) result.errors.push(`${plan.totalInvalid} 条记录缺少 id 或已删除，未导入`);
    const step = createProgress(plan.totalAdd, onProgress);
    for (const { entity, label, add } of plan.tables) {
      const records = add.map((record) => ({ ...stripSyncFields(record.data), id: record.id }));
      // A backup's records are of the kind that their list says.
      await run.add(entity, records as never[], ({ id }: StoredRecord, { status, message }) => {
        if (status === "ok") result.added += 1;
        else if (status === "conflict") result.skipped += 1;
        else {
          result.failed += 1;
          result.errors.push(`${label} ${id}：${message ?? status}`);
        }
        step(label);
      });
    }
    await takeCatalogTerms(run, plan.catalog);
    if (result.added > 0) await logMerge(result);
    await pullAllPages(PAGES_AFTER_MERGE).catch(() => {});
    return result;
  };

  const logMerge = ({ added, failed }: MergeResult) => {
    const summary = `从备份合并导入 ${added} 条（失败 ${failed}）`;
    const meta: AuditMeta = { action: "create", entity: "system", entityId: "merge", entityLabel: "备份合并", summary };
    return auditedWrite(meta, async () => {});
  };

  const takeCatalogTerms = async (run: Batch, { taken }: MergePlan["catalog"]) => {
    const count = taken.size;
    if (count === 0) return;
    const meta: AuditMeta = {
      action: "update",
      entity: "product",
      entityId: "merge",
      entityLabel: `${count} 项货品`,
      summary: `从备份合并：${count} 项系统价目改用备份里的单价、成本、单位和库存`,
    };
    // Somebody may have set a price meanwhile.
    const take = (id: string, stored: Product | undefined) =>
      stored && isAsItCame(stored) ? { ...stored, ...taken.get(id), updatedAt: nowDateTime() } : undefined;
    await auditedWrite(meta, () => run.change("products", [...taken.keys()], take));
  };

  const mergeBackup = async (data: BackupLists, onProgress?: ReportProgress): Promise<MergeResult> => {
    if (hub.state.mode === "local") throw new Error("本地版请用「从备份恢复」");
    const run = beginBatch(context, "合并");
    return runSerialized(() => merge(run, data, onProgress));
  };

  return { previewMerge, mergeBackup };
}
