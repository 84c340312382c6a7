import type { StoreName, StoreRecords } from "./records/stores";
import type { SyncEntity } from "./records/sync";

/** Each kind of mirrored record: the store that keeps it and the word that sync messages use. */
const SYNC_ENTITIES = {
  orders: { store: "orders", label: "单据" },
  quotes: { store: "quotes", label: "报价单" },
  customers: { store: "customers", label: "客户" },
  products: { store: "products", label: "货品" },
  suppliers: { store: "suppliers", label: "供货商" },
  purchases: { store: "purchases", label: "进货单" },
  expenses: { store: "expenses", label: "支出" },
  incomes: { store: "incomes", label: "其他收入" },
  prepays: { store: "prepays", label: "客户预存" },
  accounts: { store: "accounts", label: "资金账户" },
  audit_logs: { store: "auditLogs", label: "操作日志" },
  bid_subjects: { store: "bidSubjects", label: "投标主体" },
  bid_packages: { store: "bidPackages", label: "三方报价包" },
} as const satisfies Record<SyncEntity, { store: StoreName; label: string }>;

type SyncEntityTable<Value> = Readonly<Record<SyncEntity, Value>>;

const column = <Key extends "store" | "label">(key: Key) =>
  Object.fromEntries(Object.entries(SYNC_ENTITIES).map(([entity, row]) => [entity, row[key]]));

export type SyncedStore = (typeof SYNC_ENTITIES)[SyncEntity]["store"];

export type EntityRecord<Entity extends SyncEntity> = StoreRecords[(typeof SYNC_ENTITIES)[Entity]["store"]];

export const SYNC_ENTITY_STORES = column("store") as SyncEntityTable<SyncedStore>;

export const SYNC_ENTITY_LABELS = column("label") as SyncEntityTable<string>;

export const isSyncEntity = (name: string): name is SyncEntity => Object.hasOwn(SYNC_ENTITIES, name);

/** The stores that hold one shop's data and are emptied when the device changes shop. */
export const SHOP_CACHE_STORES: readonly StoreName[] = [
  "orders",
  "quotes",
  "customers",
  "products",
  "suppliers",
  "purchases",
  "expenses",
  "incomes",
  "prepays",
  "accounts",
  "bidSubjects",
  "bidPackages",
  "ledger",
  "auditLogs",
];

/** What a backup merge pushes into a cloud shop, in this order, and how many records one push takes. */
export const MERGE_ENTITIES = [
  { entity: "customers", label: "客户档案", chunk: 200 },
  { entity: "products", label: "货品档案", chunk: 200 },
  { entity: "suppliers", label: "供货商", chunk: 200 },
  { entity: "accounts", label: "资金账户", chunk: 100 },
  { entity: "prepays", label: "预存流水", chunk: 100 },
  { entity: "orders", label: "单据", chunk: 50 },
  { entity: "quotes", label: "报价单", chunk: 50 },
  { entity: "purchases", label: "进货单", chunk: 50 },
  { entity: "expenses", label: "日常支出", chunk: 100 },
  { entity: "incomes", label: "其他收入", chunk: 100 },
] as const satisfies readonly { entity: SyncEntity; label: string; chunk: number }[];
