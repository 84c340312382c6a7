import type { OrderDraft } from "../../assistant/drafts/orderDraft";
import type { NoteConflict } from "../items/workItem";
import { unfinished } from "../unfinished";
import type { HandoffReview } from "./handoffReview";
import type { ReviewInput, ReviewState, WorkItemRow } from "./reviewState";

// The rules of the review card. Every change gives a new state; everything shown is read off `checkReview`.

/** The card as it first stands; again for every new result. */
export const startReview: (input: ReviewInput) => ReviewState = unfinished;

/** Names the customer, by typing or by a candidate's record. Prices from the shop's archive follow the customer. */
export const nameCustomer: (input: ReviewInput, state: ReviewState, name: string, customerId?: string) => ReviewState =
  unfinished;

/** Changes one line; `editRow.ts` has the changes that touch more than one box. */
export const editRow: (state: ReviewState, rowId: string, edit: (row: WorkItemRow) => WorkItemRow) => ReviewState =
  unfinished;

/** "复制为另一项" */
export const copyRow: (state: ReviewState, rowId: string) => ReviewState = unfinished;

/** "确认合并": joins every group of lines that are the same goods. */
export const mergeRows: (state: ReviewState) => ReviewState = unfinished;

/** "按说明" or "按文件" */
export const settleConflict: (state: ReviewState, conflict: NoteConflict, by: "note" | "file") => ReviewState =
  unfinished;

/** What follows from the state. */
export interface ReviewCheck {
  isWalkIn: boolean;
  /** "散客" for a walk-in. */
  customerName: string;
  /** Yuan, of all priced lines. */
  total: number;
  review: HandoffReview;
  canHandOff: boolean;
  /** After "还不能带入：". */
  reasons: string[];
  openConflicts: NoteConflict[];
  /** How many groups of lines "合并相同规格…" would join. */
  mergeableGroups: number;
  /** After "还缺：". */
  missing: string[];
  /** Of the rush hint: "当天 / 加急", "次日" or empty. */
  rushWord: string;
  /** Only for whom cost may be shown. */
  profit: { costCents: number; marginBp: number | null; belowFloor: boolean } | null;
}

export const checkReview: (input: ReviewInput, state: ReviewState) => ReviewCheck = unfinished;

/** The draft for order entry, and how many fields the user set right. */
export const finishReview: (input: ReviewInput, state: ReviewState) => { draft: OrderDraft; correctedFields: number } =
  unfinished;
