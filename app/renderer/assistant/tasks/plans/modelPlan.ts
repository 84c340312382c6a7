import { askAiActionPlan } from "../../../cloud/ai/aiOperations";
import type { UiAction } from "../../../cloud/ai/assistantActions";
import { getDeviceTag } from "../../../cloud/session";
import { todayWithWeekday } from "../../../core/basics/dates";
import { asText, isPlainObject } from "../../../core/basics/values";
import { PAGE_TITLES, type PageKey } from "../../../core/pageTitles";
import { validateActions } from "../../../parts/handoff/actionRegistry";
import { findAnchor, NAVIGABLE_PAGES, toNavigablePage, UI_ANCHORS } from "../../../parts/handoff/targets";
import { filterStep, highlightStep, openingStep, readOnlyPlanTitle, type UiPlan, type UiPlanStep } from "./uiPlan";

// The same plans, made by the service's language model. It chooses from a catalogue, and what it chose is checked.

const MOST_STEPS = 3;
const MOST_STEPS_READ = 6;

/** What the model may choose from. */
export const buildUiPlanCatalog = () =>
  [
    ["【页面 page】只能取以下值：", ...NAVIGABLE_PAGES.map((page) => `- ${page}：${PAGE_TITLES[page]}`)],
    ["【锚点 anchor】只能取以下值：", ...UI_ANCHORS.map(({ id, label, page }) => `- ${id}：${label}（页面 ${page}）`)],
    [
      "【筛选 filter】",
      "- orders（账目单据）：可用 search / status / from / to",
      "- receivables（应收账款）：仅可用 search",
      "- invoices（开票台账）：仅可用 status（pending 待开票 / issued 已开票 / none 不需开票）",
    ],
  ]
    .map((lines) => lines.join("\n"))
    .join("\n\n");

const READ_ONLY = ["navigate", "filter", "highlight"] as const;
export type ReadOnlyAction = UiAction<(typeof READ_ONLY)[number]>;

const isReadOnly = (action: UiAction): action is ReadOnlyAction => READ_ONLY.some((type) => type === action.type);

/** An action from outside, when it is sound and only shows something. */
export function sanitizeUiAction(raw: unknown, question: string, currentPage: PageKey): ReadOnlyAction | null {
  if (!isPlainObject(raw)) return null;
  const verdict = validateActions([isPlainObject(raw.action) ? raw.action : raw], { question, currentPage });
  const action = verdict.ok && verdict.actions[0];
  return action && isReadOnly(action) ? action : null;
}

const PLAN_FILTER_PAGES: readonly PageKey[] = ["orders", "receivables", "invoices"];

type RawStep = Record<string, unknown>;

/** The step that opens a page; null for one of another kind, or to a page that is not known. */
function readMainStep({ type, page, filters }: RawStep, question: string, currentPage: PageKey): UiPlanStep | null {
  const target = toNavigablePage(page);
  if (target && type === "navigate") return openingStep(target);
  if (!target || type !== "filter" || !PLAN_FILTER_PAGES.includes(target)) return null;
  const action = sanitizeUiAction({ type, page: target, filters }, question, currentPage);
  return action?.type === "filter" ? filterStep(target, action.filters) : openingStep(target);
}

/** The plan that the model answered, as far as it is sound; null when nothing of it is. */
export function sanitizeUiPlan(raw: unknown, question: string, currentPage: PageKey): UiPlan | null {
  if (!isPlainObject(raw)) return null;
  const plan = isPlainObject(raw.plan) ? raw.plan : raw;
  const rawSteps = Array.isArray(plan.steps) ? plan.steps.slice(0, MOST_STEPS_READ).filter(isPlainObject) : [];
  const main = rawSteps.map((step) => readMainStep(step, question, currentPage)).find((step) => step !== null);
  const page = main && "page" in main ? main.page : currentPage;

  const named = rawSteps.flatMap(
    ({ type, anchor }) => (type === "highlight" && findAnchor(asText(anchor).trim())) || [],
  );
  const highlights = [...new Set(named)]
    .filter((anchor) => anchor.page === page)
    .map(({ id, label }) => highlightStep(id, label));

  const steps = [...(main ? [main] : []), ...highlights].slice(0, MOST_STEPS);
  if (steps.length === 0) return null;
  const title = asText(plan.title).replace(/\s+/g, " ").trim().slice(0, 40);
  return { title: title || readOnlyPlanTitle(steps, currentPage), steps };
}

interface PlanContext {
  /** What the conversation was about. */
  context?: string;
  /** Tells the service whether the page has changed since the last question. */
  assistantContextDigest?: string;
}

/** Asks the service for a plan; null when it has none or cannot be reached. */
export async function requestUiPlan(
  question: string,
  currentPage: PageKey,
  { context, assistantContextDigest }: PlanContext = {},
): Promise<UiPlan | null> {
  const request = {
    question,
    page: PAGE_TITLES[currentPage],
    deviceTag: getDeviceTag(),
    actions: buildUiPlanCatalog(),
    today: todayWithWeekday(),
    ...(context && { context }),
    ...(assistantContextDigest && { assistantContextDigest }),
  };
  return askAiActionPlan(request).then(
    (answer) => sanitizeUiPlan(answer, question, currentPage),
    () => null,
  );
}
