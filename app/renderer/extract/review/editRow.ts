import { unfinished } from "../unfinished";
import type { WorkItemRow } from "./reviewState";

// Changes of one line that touch more than the box they were made in. All other boxes are changed as they stand.

export const chooseGroup: (row: WorkItemRow, groupKey: string) => WorkItemRow = unfinished;

/** Takes name, spec, unit and price of a candidate; any other id, or none, is noted alone. */
export const chooseProduct: (row: WorkItemRow, productId: string) => WorkItemRow = unfinished;

export const typePrice: (row: WorkItemRow, price: string) => WorkItemRow = unfinished;

/** "用相近价" */
export const takeSimilarPrice: (row: WorkItemRow) => WorkItemRow = unfinished;

/** "建价目" */
export const askForPriceEntry: (row: WorkItemRow) => WorkItemRow = unfinished;

/** "留空待定价" */
export const leavePriceOpen: (row: WorkItemRow) => WorkItemRow = unfinished;

/** A file's tick. */
export const tickFile: (row: WorkItemRow, fileId: string, isUsed: boolean) => WorkItemRow = unfinished;

/** "起始页" and "结束页"; what is no number means the whole file. */
export const typePage: (row: WorkItemRow, fileId: string, end: "pageFrom" | "pageTo", typed: string) => WorkItemRow =
  unfinished;

/** Null without both numbers, or while the price is open. */
export const rowAmountCents: (row: Pick<WorkItemRow, "qty" | "price" | "priceStatus">) => number | null = unfinished;
