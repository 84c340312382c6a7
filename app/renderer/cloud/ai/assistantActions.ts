import type { DraftKind, PageKey } from "../../core/pageTitles";

// What the assistant can do on the screen. It moves, fills and points; nothing here writes a record.

/** What a list page can be asked to show. Each page takes those that it knows. */
export type ListFilters = {
  search?: string;
  category?: string;
  status?: string;
  from?: string;
  to?: string;
  operator?: string;
  /** The full name of an order's customer. */
  customer?: string;
  /** The list drops what it was filtered by before: it shows what was counted, no more and no less. */
  only?: true;
};

/** What each type of action says. */
export type ActionArguments = {
  navigate: { page: PageKey; extra?: { id: string } };
  filter: { page: PageKey; filters: ListFilters };
  /** Without a page it points at whatever page is open. */
  highlight: { anchor: string; label: string; page?: PageKey };
  openDraft: { page: PageKey; draftId: string; kind: DraftKind; mode: "create" | "update"; entityId?: string };
  prefillForm: { form: DraftKind; draftId: string; fields?: string[] };
  selectTab: { page: PageKey; tab: string };
  scrollTo: { page: PageKey; anchor: string };
  focusField: { page: PageKey; field: string };
};

export type ActionType = keyof ActionArguments;

type ActionRule = { risk: "read" | "draft"; needConfirm: boolean };

/** Every type of action: what it may touch, and whether the user is asked first. */
const ACTION_RULES: Readonly<Record<ActionType, ActionRule>> = {
  navigate: { risk: "read", needConfirm: false },
  filter: { risk: "read", needConfirm: false },
  highlight: { risk: "read", needConfirm: false },
  openDraft: { risk: "draft", needConfirm: true },
  prefillForm: { risk: "draft", needConfirm: true },
  selectTab: { risk: "read", needConfirm: false },
  scrollTo: { risk: "read", needConfirm: false },
  focusField: { risk: "read", needConfirm: false },
};

export const ACTION_TYPES = Object.keys(ACTION_RULES) as readonly ActionType[];

/** How long a waiting action or a filter hand-off lives. */
export const ACTION_TTL_MS = 120_000;

type ActionStamp<Type extends ActionType> = ActionRule & {
  type: Type;
  id: string;
  v: 2;
  source: "model" | "user" | "local";
  traceId?: string;
  /** When it was made, in milliseconds. */
  at: number;
};

/** An action that was checked, or that the program made itself; of one type when that is named. */
export type UiAction<Type extends ActionType = ActionType> = {
  [Each in Type]: ActionArguments[Each] & ActionStamp<Each>;
}[Type];

export const isActionType = (value: unknown): value is ActionType =>
  typeof value === "string" && Object.hasOwn(ACTION_RULES, value);

let actionCount = 0;

export function newActionId(): string {
  actionCount += 1;
  return `ast_${Date.now().toString(36)}_${actionCount.toString(36)}`;
}

/** An action that the program itself asks for. */
export function createLocalAction<Type extends ActionType>(type: Type, args: ActionArguments[Type]): UiAction<Type> {
  const stamp: ActionStamp<Type> = {
    type,
    id: newActionId(),
    v: 2,
    source: "local",
    ...ACTION_RULES[type],
    at: Date.now(),
  };
  return { ...args, ...stamp };
}
