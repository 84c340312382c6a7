import type { ActionType } from "../../../cloud/ai/assistantActions";
import type { PageKey } from "../../../core/pageTitles";
import { actionBus } from "../../../parts/handoff/actionBus";
import { ACTION_REGISTRY } from "../../../parts/handoff/actionRegistry";
import { publishFilterHandoff } from "../../../parts/handoff/filterHandoff";
import { getPageSnapshot } from "../../../parts/handoff/pageStores";
import { mayOpen } from "../../../parts/navigation";
import { navigationOutcome, requestNavigation, wouldLoseWork } from "../../../parts/navigationBroker";
import { highlightAnchor } from "../../tasks/actions/pageElements";
import type { ActionHost } from "../../tasks/actions/runActions";
import type { Panel } from "../panel";

/** What pages take as soon as they are open. */
const PAGE_DRAFT_TARGETS: Readonly<Partial<Record<PageKey, readonly ActionType[]>>> = {
  new: ["openDraft", "prefillForm"],
  quoteEdit: ["openDraft"],
  products: ["openDraft", "prefillForm"],
  customers: ["openDraft", "prefillForm"],
  expenses: ["openDraft", "prefillForm"],
  orders: ["selectTab"],
};

const HIGHLIGHT_TRIES = 8;
const HIGHLIGHT_INTERVAL_MS = 140;
/** The panel covers a part of the page: it goes when the user has seen that something was found. */
const STEP_ASIDE_MS = 220;
const LEAST_ANSWER_MS = 400;
/** What the runner of the actions needs to note the page's answer. */
const NOTE_MS = 200;

/** Somebody works in the page: an answer that comes minutes later must not take it away. */
function isPageInUse(page: PageKey): boolean {
  const snapshot = getPageSnapshot(page);
  return !!snapshot?.draft?.dirty || !!snapshot?.openModal || document.querySelector(".modal-mask") !== null;
}

interface Reason {
  /** The user has just pressed a button for it. Anything else respects what they are doing. */
  isPressed: boolean;
  /** False once the conversation went on without it. */
  isWanted?: () => boolean;
}

/** What the window does for the assistant. */
export function createActionHost(panel: Panel, { isPressed, isWanted = () => true }: Reason): ActionHost {
  const mayLeave = (page: PageKey, extra?: { id: string }) =>
    isPressed || !(panel.view.state.isDismissed || isPageInUse(panel.page()) || wouldLoseWork(page, extra));

  return {
    page: panel.page,
    async navigate(page, extra) {
      if (!isWanted()) return "blocked";
      if (!mayOpen(page, panel.app().can)) return "closed";
      if (!extra?.id && page === panel.page()) return "done";
      return mayLeave(page, extra) ? navigationOutcome(await requestNavigation(page, extra)) : "intercepted";
    },
    // What the page was filtered by before would hide records that the answer speaks of.
    setFilter: (page, filters) => publishFilterHandoff(page, { ...filters, only: true }),
    async highlight(anchor, label) {
      const isFound = await highlightAnchor(anchor, label, HIGHLIGHT_TRIES, HIGHLIGHT_INTERVAL_MS);
      if (isFound && isWanted()) setTimeout(panel.stepAside, STEP_ASIDE_MS);
      return isFound;
    },
    hasTarget: (page, type) => actionBus.hasHandler(page, type) || !!PAGE_DRAFT_TARGETS[page]?.includes(type),
    dispatch(action) {
      const page = "page" in action && action.page ? action.page : panel.page();
      const timeoutMs = Math.max(LEAST_ANSWER_MS, ACTION_REGISTRY[action.type].timeoutMs - NOTE_MS);
      return actionBus.request(page, action, timeoutMs);
    },
    scrollTo: () => false,
    focusField: () => false,
  };
}
