import { isPlainObject } from "../../core/basics/values";
import type { Product } from "../../core/records/product";
import { MERGE_ENTITIES, SYNC_ENTITY_STORES } from "../../core/syncEntities";
import { type CatalogMerge, planCatalogMerge } from "./mergeCatalog";

type MergeLine = (typeof MERGE_ENTITIES)[number];
export type MergeEntity = MergeLine["entity"];

/** What a merge would do to one kind of record. */
export type MergeTable = Pick<MergeLine, "entity" | "label" | "chunk"> & {
  store: (typeof SYNC_ENTITY_STORES)[MergeEntity];
  /** Length of the backup's list. */
  total: number;
  add: { id: string; data: Record<string, unknown> }[];
  /** Records that the shop has, or that the backup holds twice. */
  skipped: number;
  /** Entries without an id, deleted ones, and what is no record at all. */
  invalid: number;
};

export interface MergePlan {
  tables: MergeTable[];
  totalAdd: number;
  totalSkipped: number;
  totalInvalid: number;
  catalog: CatalogMerge;
}

/** Which records of a backup's lists the shop lacks, in the order in which they are to be written. */
export function buildMergePlan(
  data: Readonly<Record<string, unknown>>,
  shopIds: Partial<Record<MergeEntity, ReadonlySet<string>>>,
  products: readonly Product[] = [],
): MergePlan {
  const tables = MERGE_ENTITIES.map((line): MergeTable => {
    const store = SYNC_ENTITY_STORES[line.entity];
    const list = data[store];
    const records: unknown[] = Array.isArray(list) ? list : [];
    const known = new Set(shopIds[line.entity]);
    const table: MergeTable = { ...line, store, total: records.length, add: [], skipped: 0, invalid: 0 };
    for (const record of records) {
      const id = isPlainObject(record) && !record.deletedAt ? String(record.id ?? "").trim() : "";
      if (!isPlainObject(record) || id === "") table.invalid += 1;
      else if (known.has(id)) table.skipped += 1;
      else {
        known.add(id);
        table.add.push({ id, data: record });
      }
    }
    return table;
  });
  const sum = (count: (table: MergeTable) => number) => tables.reduce((total, table) => total + count(table), 0);
  return {
    tables,
    totalAdd: sum((table) => table.add.length),
    totalSkipped: sum((table) => table.skipped),
    totalInvalid: sum((table) => table.invalid),
    catalog: planCatalogMerge(data.products, products),
  };
}
