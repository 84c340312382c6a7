import type { ListFilters } from "../../cloud/ai/assistantActions";
import type { PageKey } from "../../core/pageTitles";
import type { Money } from "../../core/records/common";

// A question about the shop's records, and what it found.

export type QueryEntity =
  | ("order" | "item" | "customer" | "account" | "ledger" | "quote" | "product")
  | ("purchase" | "expense" | "income")
  /** The lines of purchases. Only questions that are read here know them: the service does not. */
  | "supply";

export type QueryOperator = "eq" | "contains" | "gte" | "lte" | "between" | "in" | "notempty" | "empty";

export interface QueryCondition {
  field: string;
  op: QueryOperator;
  value?: unknown;
}

export interface QuerySpec {
  entity: QueryEntity;
  /** All of them must hold. */
  conds: QueryCondition[];
  text?: string;
  /** The field "count" stands for the number of records in a group. */
  sort?: { field: string; dir: "asc" | "desc" };
  limit: number;
  /** The fields to add up. */
  sum: string[];
  group?: { by: string[]; aggs: { field: string; op: "sum" | "count" }[] };
  having?: QueryCondition[];
  /** Fields that were asked for, beside the usual ones. */
  show?: string[];
  /** What was asked, for the title of the answer. */
  label?: string;
}

export interface QueryResult {
  entity: QueryEntity;
  label: string;
  columns: { key: string; label: string; align: "left" | "right" }[];
  /** Cell texts by column key. */
  rows: Record<string, string>[];
  total: number;
  shown: number;
  truncated: boolean;
  /** Goods are counted in a unit, and all else is money or a number of records. */
  sums: { key: string; label: string; value: string; unit?: string }[];
  /** The sum that was asked for. */
  asked?: Money;
  /** The page that lists such records. */
  route: PageKey;
  /** The filters with which it lists the same ones; null when it has none for what was asked. */
  handoff: ListFilters | null;
  describe: string;
  grouped?: true;
}
