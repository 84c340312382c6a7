import type { ActionReceipt } from "../../../cloud/ai/actionReceipts";
import type { ActionType, ListFilters, UiAction } from "../../../cloud/ai/assistantActions";
import { PAGE_TITLES, type PageKey } from "../../../core/pageTitles";
import { ACTION_REGISTRY } from "../../../parts/handoff/actionRegistry";
import { createIdempotencyCache, type IdempotencyCache } from "./idempotencyCache";

// Carries out what the assistant wants to do on the screen, one action after the other, and tells how each one went.

/** What the window does for the assistant. */
export interface ActionHost {
  /** The page that is open. */
  page(): PageKey;
  /**
   * "done", "intercepted" when unsaved input kept the user there, "closed" without the right to see the page, "blocked", or
   * anything else for a failure.
   */
  navigate(page: PageKey, extra?: { id: string }): Promise<string>;
  setFilter(page: PageKey, filters: ListFilters): void;
  highlight(anchor: string, label: string): Promise<boolean>;
  /** Whether the page takes actions of that type. */
  hasTarget(page: PageKey, type: ActionType): boolean;
  /** "done", "blocked" or "unsupported". */
  dispatch(action: UiAction): Promise<string>;
  scrollTo(page: PageKey, anchor: string): boolean;
  focusField(page: PageKey, field: string): boolean;
}

/** How many pages may still be opened. Runs that belong together share one. */
export interface NavigationBudget {
  left: number;
  /** A page did not open: what was to be shown there is not looked for elsewhere. */
  isStranded?: boolean;
}

const MAX_NAVIGATIONS = 3;

export const createNavigationBudget = (left = MAX_NAVIGATIONS): NavigationBudget => ({ left });

interface RunOptions {
  host: ActionHost;
  /** Made anew for each run unless given: an action that is tried again on purpose is no duplicate. */
  idempotency?: IdempotencyCache;
  navigations?: NavigationBudget;
  /** Asks the user about an action that needs it; without an answer it is not done. */
  confirm?(action: UiAction): Promise<boolean>;
  onReceipt?(receipt: ActionReceipt): void;
  now?(): number;
}

export interface ActionRun {
  traceId: string;
  receipts: ActionReceipt[];
  /** Everything was done, now or before. */
  ok: boolean;
}

type Outcome = Pick<ActionReceipt, "status" | "reason" | "detail">;

const done = (detail: string): Outcome => ({ status: "done", detail });
const failed = (reason: ActionReceipt["reason"], detail: string): Outcome => ({ status: "failed", reason, detail });
const blocked = (reason: ActionReceipt["reason"], detail: string): Outcome => ({ status: "blocked", reason, detail });

const BUSY = failed("target_busy", "页面正忙，稍后再试");
const CANCELLED: Outcome = { status: "cancelled", reason: "user_cancelled", detail: "已取消这次操作" };
const SKIPPED: Outcome = { status: "skipped", detail: "前一步没有完成，已跳过" };
const DUPLICATE: Outcome = { status: "duplicate" };
const NO_NAVIGATION_LEFT: Outcome = { status: "skipped", detail: "本轮导航次数已用完" };

const NAVIGATION_FAILURES: Readonly<Record<string, Outcome>> = {
  intercepted: blocked("nav_intercepted", "当前页面还有没保存的内容，先处理一下"),
  blocked: blocked("dirty_form", "目标页面暂时不能进入"),
  closed: blocked("unsupported", "当前账号没有查看该页面的权限"),
};
const NOT_ARRIVED = failed("ack_timeout", "页面没有在规定时间内切过去");

const isGood = ({ status }: Pick<ActionReceipt, "status">) => status === "done" || status === "duplicate";

const MAX_DETAIL_LENGTH = 40;
export const clipReceiptDetail = (text: string) => text.slice(0, MAX_DETAIL_LENGTH);

/** The work's result, or the fallback when it takes too long; the work itself may go on unseen. */
async function within<Result>(timeoutMs: number, work: Promise<Result>, fallback: Result): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<Result>((resolve) => {
    timer = setTimeout(() => resolve(fallback), timeoutMs);
  });
  try {
    return await Promise.race([work, late]);
  } finally {
    clearTimeout(timer);
  }
}

interface Surroundings {
  host: ActionHost;
  navigations: NavigationBudget;
}

/** Opens the page; tells why when it did not open. */
async function open(
  { host, navigations }: Surroundings,
  page: PageKey,
  extra?: { id: string },
): Promise<Outcome | null> {
  if (navigations.left <= 0) return NO_NAVIGATION_LEFT;
  navigations.left -= 1;
  const { timeoutMs } = ACTION_REGISTRY.navigate;
  const result = await within(timeoutMs, host.navigate(page, extra), "timeout").catch(() => "timeout");
  return result === "done" ? null : (NAVIGATION_FAILURES[result] ?? NOT_ARRIVED);
}

interface TargetTexts {
  done: string;
  blocked: string;
  /** No page part takes such actions. */
  missing: string;
}

const TARGET_TEXTS: Readonly<Record<"openDraft" | "prefillForm" | "selectTab", TargetTexts>> = {
  openDraft: {
    done: "草稿已带入页面，请核对后保存",
    blocked: "页面还有没处理完的内容，先处理一下",
    missing: "目标页面还没有接入草稿",
  },
  prefillForm: { done: "已填进表单，核对后保存", blocked: "当前表单已有内容", missing: "目标页面还没有接入表单预填" },
  selectTab: { done: "已切换标签页", blocked: "当前页面暂时不能切标签页", missing: "目标页面没有这个标签页" },
};

/** Hands the action to its page. */
async function dispatch(host: ActionHost, action: UiAction<keyof typeof TARGET_TEXTS>): Promise<Outcome> {
  const texts = TARGET_TEXTS[action.type];
  const page = "page" in action ? action.page : host.page();
  if (!host.hasTarget(page, action.type)) return failed("unsupported", texts.missing);
  const result = await within(ACTION_REGISTRY[action.type].timeoutMs, host.dispatch(action), "late");
  if (result === "late") return BUSY;
  if (result === "unsupported") return failed("unsupported", "目标页面还没有接入这个动作");
  return result === "blocked" ? blocked("dirty_form", texts.blocked) : done(texts.done);
}

async function perform(surroundings: Surroundings, action: UiAction): Promise<Outcome> {
  const { host } = surroundings;
  if (action.type === "navigate") {
    const failure = await open(surroundings, action.page, action.extra);
    return failure ?? done(`已进入「${PAGE_TITLES[action.page]}」`);
  }
  const page = "page" in action ? action.page : undefined;
  const failure = page && page !== host.page() ? await open(surroundings, page) : null;
  if (failure) return failure;
  switch (action.type) {
    case "filter":
      host.setFilter(action.page, action.filters);
      return done("已套上筛选条件");
    case "highlight": {
      const { anchor, label } = action;
      const isShown = await within(ACTION_REGISTRY.highlight.timeoutMs, host.highlight(anchor, label), false);
      return isShown ? done(`已高亮「${label}」`) : failed("anchor_missing", `没找到「${label}」`);
    }
    case "scrollTo":
      return host.scrollTo(action.page, action.anchor)
        ? done("已滚到目标位置")
        : failed("anchor_missing", "页面上没有这个区块");
    case "focusField":
      return host.focusField(action.page, action.field)
        ? done("已定位到字段")
        : failed("anchor_missing", "这个字段现在不能填");
    default:
      return dispatch(host, action);
  }
}

/**
 * Carries out the actions in their order. The first one that cannot be done ends the run; those behind it are skipped.
 * Never fails: what went wrong stands in the receipts, one for each action.
 */
export async function runActions(
  actions: readonly UiAction[],
  {
    host,
    idempotency = createIdempotencyCache(),
    navigations = createNavigationBudget(),
    confirm = async () => false,
    onReceipt,
    now = Date.now,
  }: RunOptions,
): Promise<ActionRun> {
  const receipts: ActionReceipt[] = [];

  const run = async (action: UiAction, startedAt: number): Promise<Outcome> => {
    if (!receipts.every(isGood)) return SKIPPED;
    if (idempotency.get(action.id, startedAt) !== undefined) return DUPLICATE;
    try {
      if (action.needConfirm && !(await confirm(action))) return CANCELLED;
      return await perform({ host, navigations }, action);
    } catch (error) {
      console.error("[assistant]", error);
      return BUSY;
    }
  };

  for (const action of actions) {
    const [startedAt, page] = [now(), host.page()];
    const outcome = await run(action, startedAt);
    const wasTried = outcome.status !== "skipped" && outcome !== DUPLICATE;
    if (wasTried) idempotency.set(action.id, outcome.status, startedAt);
    const receipt: ActionReceipt = {
      actionId: action.id,
      type: action.type,
      ...outcome,
      ...(outcome.detail && { detail: clipReceiptDetail(outcome.detail) }),
      ms: outcome === SKIPPED || outcome === DUPLICATE ? 0 : now() - startedAt,
      page,
    };
    receipts.push(receipt);
    try {
      onReceipt?.(receipt);
    } catch (error) {
      console.error("[assistant]", error);
    }
  }
  const traceId = actions.find((action) => action.traceId)?.traceId ?? "";
  return { traceId, receipts, ok: receipts.every(isGood) };
}
