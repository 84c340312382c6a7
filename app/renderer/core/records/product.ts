import type { DateTimeText, ImportMarks, Money, SyncedRecord } from "./common";
import type { PerformanceType } from "./order";

export interface Product extends SyncedRecord, ImportMarks {
  code: string;
  name: string;
  category: string;
  spec: string;
  unit: string;
  cost: Money;
  /** What it cost before deliveries set that. */
  costBefore?: Money;
  price: Money;
  perfType: PerformanceType;
  perfValue: number;
  stock: number;
  /** The latest updates by purchases, the newest first. */
  stockMarks?: string[];
  /** Whether order entry offers it. */
  active: boolean;
  remark: string;
  /** A row of the built-in catalog: name and category are fixed, and it cannot be deleted. */
  builtin?: boolean;
  createdAt: DateTimeText;
  updatedAt: DateTimeText;
}
