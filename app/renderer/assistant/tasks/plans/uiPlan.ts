import { createLocalAction, type ListFilters, type UiAction } from "../../../cloud/ai/assistantActions";
import { withoutBlanks } from "../../../core/basics/texts";
import { PAGE_TITLES, type PageKey } from "../../../core/pageTitles";
import { isFilterPage } from "../../../parts/handoff/listFilters";
import { findAnchor, findAnchorByKeyword, findPageByKeyword } from "../../../parts/handoff/targets";
import {
  asksForFigures,
  FILTER_VERB_PATTERN,
  LOCATE_VERB_PATTERN,
  MAX_REQUEST_LENGTH,
  NAVIGATE_VERB_PATTERN,
} from "./planWords";
import { describeFilters, filtersOfQuestion } from "./questionFilters";

// A plan that only shows something: a page is opened or a list filtered, then places on it are pointed at.

export type UiPlanStep = (
  | { type: "navigate"; page: PageKey }
  | { type: "filter"; page: PageKey; filters: ListFilters }
  | { type: "highlight"; anchor: string }
) & {
  /** As the user reads it. */
  label: string;
  /** How it went, once it was tried. */
  status?: "done" | "failed";
  detail?: string;
};

export interface UiPlan {
  title: string;
  steps: UiPlanStep[];
}

export const openingStep = (page: PageKey): UiPlanStep => ({
  type: "navigate",
  page,
  label: `打开「${PAGE_TITLES[page]}」`,
});

export const filterStep = (page: PageKey, filters: ListFilters): UiPlanStep => ({
  type: "filter",
  page,
  filters,
  label: `打开「${PAGE_TITLES[page]}」并按 ${describeFilters(filters, page)} 筛选`,
});

export const highlightStep = (anchor: string, label: string): UiPlanStep => ({
  type: "highlight",
  anchor,
  label: `定位「${label}」`,
});

/** The title of a plan that has none of its own. */
export function readOnlyPlanTitle(steps: readonly { type: string }[], currentPage: PageKey): string {
  if (steps.length > 1) return "只读动作：跳页并定位";
  return steps[0]?.type === "highlight" ? `只读动作：在「${PAGE_TITLES[currentPage]}」定位` : "只读动作";
}

/** What the user wants to see, read from the sentence alone; null when it asks for something else. */
export function parseLocalUiPlan(question: string, currentPage: PageKey): UiPlan | null {
  const text = withoutBlanks(question);
  if (!text || text.length > MAX_REQUEST_LENGTH || asksForFigures(text)) return null;
  const [filters, navigates, locates] = [FILTER_VERB_PATTERN, NAVIGATE_VERB_PATTERN, LOCATE_VERB_PATTERN].map(
    (pattern) => pattern.test(text),
  );
  if (!filters && !navigates && !locates) return null;

  // In 打开单据 stands no 开单.
  const page =
    findPageByKeyword(text.replaceAll("打开", " ")) ?? (filters && isFilterPage(currentPage) ? currentPage : null);
  const wanted = page && filtersOfQuestion(text, page);
  const anchor = locates && findAnchorByKeyword(text, page ?? currentPage);
  const steps: UiPlanStep[] = [];
  if (page && wanted) steps.push(filterStep(page, wanted));
  // What stands on another page cannot be pointed at here.
  else if (page && (filters || navigates || (anchor && page !== currentPage))) steps.push(openingStep(page));
  if (anchor) steps.push(highlightStep(anchor.id, anchor.label));
  return steps.length > 0 ? { title: readOnlyPlanTitle(steps, currentPage), steps } : null;
}

/** The plan's steps as actions, one for each. */
export const planActions = ({ steps }: UiPlan): UiAction[] =>
  steps.map((step) => {
    if (step.type === "navigate") return createLocalAction("navigate", { page: step.page });
    if (step.type === "filter") return createLocalAction("filter", { page: step.page, filters: step.filters });
    return createLocalAction("highlight", { anchor: step.anchor, label: findAnchor(step.anchor)?.label ?? "" });
  });
