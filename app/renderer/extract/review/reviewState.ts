import type { PriceBook } from "../../core/pricing/priceBook";
import type { Customer } from "../../core/records/customer";
import type { Product } from "../../core/records/product";
import type { WorkItem } from "../items/workItem";
import type { ExtractRunResult } from "../session/extractState";

/** A work item as its boxes hold it: quantity and price (yuan) are texts. */
export interface WorkItemRow extends Omit<WorkItem, "qty" | "unitPriceCents" | "amountCents" | "priceNote"> {
  qty: string;
  price: string;
  priceNote: string;
  /** The user has confirmed that the price stays open. */
  pendingConfirmed: boolean;
  /** While another size is typed: the description that the square metres were counted with. */
  countedSpec?: string;
}

/** What the review card is given. */
export interface ReviewInput {
  result: ExtractRunResult;
  /** The order note. */
  note: string;
  customers: readonly Customer[];
  products: readonly Product[];
  priceBook: PriceBook | null;
  /** The shop's owner may see cost and profit. */
  showProfit: boolean;
}

/** What the user has checked and changed so far. */
export interface ReviewState {
  projectName: string;
  /** Empty for a walk-in. */
  customerText: string;
  /** The record that the user chose among the candidates, or that was sure; empty when the name was typed. */
  customerId: string;
  rows: readonly WorkItemRow[];
  /** The date-time box: "YYYY-MM-DDTHH:MM". */
  delivery: string;
  /** By the question's id. */
  answers: Readonly<Record<string, string>>;
  customerChecked: boolean;
  quantitiesChecked: boolean;
  pricesChecked: boolean;
  /** "我确认重复使用这些页" */
  overlapConfirmed: boolean;
  settledConflictIds: readonly string[];
}
