import { ACTION_TTL_MS, type ActionType, type ListFilters, type UiAction } from "../../cloud/ai/assistantActions";
import type { PageKey } from "../../core/pageTitles";
import { createMailbox, type Mailbox } from "./mailbox";
import { isOver, type WaitingSince, waitingNow } from "./waiting";

// The assistant and the pages know nothing of each other. An action or a filter for a page that is not open waits here
// until the page opens, until it is too old to be expected, or until the user signs out.

export type ActionOutcome = "done" | "blocked" | "unsupported";

/** Answers whether the page took the action. */
export type ActionHandler = (action: UiAction) => boolean | Promise<boolean>;

interface WaitingAction {
  action: UiAction;
  since: WaitingSince;
  /** Tells whoever asked for the outcome. */
  settle?: (outcome: ActionOutcome) => void;
}

interface ActionListener {
  types: readonly ActionType[];
  handle: ActionHandler;
}

interface PageBox {
  actions: WaitingAction[];
  listeners: Set<ActionListener>;
  isDelivering: boolean;
  filters: Mailbox<ListFilters>;
}

const REQUEST_TIMEOUT_MS = 1200;

const isExpired = ({ since }: WaitingAction) => isOver(since, ACTION_TTL_MS);

const findListener = ({ listeners }: PageBox, type: ActionType) =>
  [...listeners].find(({ types }) => types.includes(type));

async function invoke({ handle }: ActionListener, action: UiAction): Promise<ActionOutcome> {
  try {
    return (await handle(action)) ? "done" : "blocked";
  } catch (error) {
    console.error("[assistant]", error);
    return "blocked";
  }
}

/** Drops the waiting actions that match. Whoever asked for one learns that the page did not get it. */
function drop(box: PageBox, matches: (waiting: WaitingAction) => boolean): void {
  const dropped = box.actions.filter(matches);
  box.actions = box.actions.filter((waiting) => !dropped.includes(waiting));
  for (const { settle } of dropped) settle?.("unsupported");
}

function nextDelivery(box: PageBox) {
  for (const waiting of box.actions) {
    const listener = findListener(box, waiting.action.type);
    if (listener) return { waiting, listener };
  }
  return undefined;
}

/** Hands the page what it takes, one action after the other; the rest goes on waiting. */
async function deliver(box: PageBox): Promise<void> {
  if (box.isDelivering) return;
  box.isDelivering = true;
  for (let next = nextDelivery(box); next; next = nextDelivery(box)) {
    const { waiting, listener } = next;
    box.actions = box.actions.filter((each) => each !== waiting);
    const outcome = await invoke(listener, waiting.action);
    waiting.settle?.(outcome);
  }
  box.isDelivering = false;
}

export function createActionBus() {
  const boxes = new Map<PageKey, PageBox>();

  const boxOf = (page: PageKey): PageBox => {
    const known = boxes.get(page);
    if (known) {
      drop(known, isExpired);
      return known;
    }
    const box = {
      actions: [],
      listeners: new Set<ActionListener>(),
      isDelivering: false,
      filters: createMailbox<ListFilters>(ACTION_TTL_MS),
    };
    boxes.set(page, box);
    return box;
  };

  return {
    /** Queues actions for a page, each once. With `replaceType` they take the place of the waiting ones of that type. */
    publish(page: PageKey, actions: readonly UiAction[], { replaceType }: { replaceType?: ActionType } = {}): void {
      const box = boxOf(page);
      drop(box, ({ action }) => action.type === replaceType);
      for (const action of actions) {
        const isQueued = box.actions.some((waiting) => waiting.action.id === action.id);
        if (!isQueued) box.actions.push({ action, since: waitingNow() });
      }
      deliver(box);
    },

    /** Gives the page one action and tells what became of it; "unsupported" when nobody took it in time. */
    async request(page: PageKey, action: UiAction, timeoutMs = REQUEST_TIMEOUT_MS): Promise<ActionOutcome> {
      const box = boxOf(page);
      const listener = findListener(box, action.type);
      if (listener) return invoke(listener, action);
      drop(box, (waiting) => waiting.action.type === action.type);
      return new Promise((settle) => {
        const asked = { action, since: waitingNow(), settle };
        box.actions.push(asked);
        // Once a page has it, the page's answer counts, however late.
        setTimeout(() => drop(box, (waiting) => waiting === asked), timeoutMs);
      });
    },

    /** Takes the oldest waiting action, for a page that asks once when it opens. */
    claimNext(page: PageKey): UiAction | null {
      const claimed = boxOf(page).actions.shift();
      claimed?.settle?.("done");
      return claimed?.action ?? null;
    },

    /** Gives the page's actions of these types to the handler, waiting ones first. The result ends it. */
    subscribe(page: PageKey, handle: ActionHandler, types: readonly ActionType[]): () => void {
      const box = boxOf(page);
      const listener = { handle, types };
      box.listeners.add(listener);
      deliver(box);
      return () => {
        box.listeners.delete(listener);
      };
    },

    hasHandler: (page: PageKey, type: ActionType) => findListener(boxOf(page), type) !== undefined,

    /** How many actions wait for the page. */
    pending: (page: PageKey) => boxOf(page).actions.length,

    /** Hands filters to a list page that is open or about to be. */
    publishHandoff: (page: PageKey, filters: ListFilters) => boxOf(page).filters.publish(filters),

    takeHandoff: (page: PageKey) => boxOf(page).filters.take(),

    /** Calls the listener with waiting filters at once and with later ones as they come. The result ends it. */
    subscribeHandoff(page: PageKey, listener: (filters: ListFilters) => void): () => void {
      const { filters } = boxOf(page);
      const end = filters.subscribe(listener);
      const waiting = filters.take();
      if (waiting) listener(waiting);
      return end;
    },
  };
}

/** The one bus of the window. */
export const actionBus = createActionBus();
