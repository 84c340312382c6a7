import type { HarnessDraft } from "../../cloud/ai/harnessAnswers";
import type { PageKey } from "../../core/pageTitles";
import type { EditHandoff } from "../../parts/handoff/handoffs";

// A wish to create or change records, as steps that end in the pages' own forms. Nothing is stored before the user saves
// it there.

export type PlanValue = string | number | boolean;

export interface WritePlanStep {
  id: string;
  /** A tool of `WRITE_TOOLS`, such as "customer.create". */
  tool: string;
  /** By field; `target` names the record to change ("last": the one entered just before), `targetId` is its id. */
  args: Record<string, PlanValue>;
  label: string;
}

export interface PlanQuestion {
  stepId: string;
  /** A field of the tool, or "target", "patch", "name" or "delete". */
  field: string;
  label: string;
  question: string;
  options?: string[];
}

export interface WritePlan {
  title: string;
  steps: WritePlanStep[];
  missing: PlanQuestion[];
  source: "local" | "model";
  /** What the plan leaves out, and why. */
  note?: string;
  /** What the user said, with every reply. */
  request: string;
}

/** What became of a step: a form to fill, a record to change, or a page to do it by hand. */
export interface WriteDraftItem {
  stepId: string;
  label: string;
  kind: "prefill" | "edit" | "link";
  page: PageKey;
  draft?: HarnessDraft;
  edit?: EditHandoff;
  fields: { label: string; value: string }[];
  status: "ready" | "applied" | "failed";
  detail?: string;
}

/** A plan as its card shows it. */
export interface WritePlanView {
  plan: WritePlan;
  generated?: boolean;
  drafts?: WriteDraftItem[];
  summary?: string;
}
