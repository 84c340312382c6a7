import { isPending } from "../../../core/orderMath";
import type { Order } from "../../../core/records/order";
import { hasUndecidedLine } from "./performance";

/** What the user may do with the orders of the list. */
export interface OrderRights {
  isOwner: boolean;
  showsPerformance: boolean;
  showsPhones: boolean;
  mayDelete: boolean;
  /** Nobody has orders approved, or a share in them. */
  worksAlone: boolean;
  /** Why nothing can be saved now; empty when it can. */
  writeBlock: string;
}

/** Approved orders are the owner's to change. */
export const isLockedFor = ({ isOwner }: OrderRights, order: Order) => !isOwner && !isPending(order);

export const awaitsPerformance = ({ showsPerformance }: OrderRights, order: Order) =>
  showsPerformance && hasUndecidedLine(order);
