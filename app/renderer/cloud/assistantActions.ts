// What the assistant can do on the screen. It moves, fills and points; nothing here writes a record.

/** Every type of action: what it may touch, and whether the user is asked first. */
export const ACTION_RULES = {
  navigate: { risk: "read", needConfirm: false },
  filter: { risk: "read", needConfirm: false },
  highlight: { risk: "read", needConfirm: false },
  openDraft: { risk: "draft", needConfirm: true },
  prefillForm: { risk: "draft", needConfirm: true },
  selectTab: { risk: "read", needConfirm: false },
  scrollTo: { risk: "read", needConfirm: false },
  focusField: { risk: "read", needConfirm: false },
} as const;

export type ActionType = keyof typeof ACTION_RULES;

export const ACTION_TYPES = Object.keys(ACTION_RULES) as readonly ActionType[];

/** How long a waiting action or a filter hand-off lives. */
export const ACTION_TTL_MS = 120_000;

/** An action that was checked, or that the program made itself. */
export type UiAction = {
  type: ActionType;
  id: string;
  v: 2;
  source: "model" | "user" | "local";
  risk: "read" | "draft";
  needConfirm: boolean;
  traceId?: string;
  /** When it was made, in milliseconds. */
  at: number;
  /** The arguments of its type. */
  [argument: string]: unknown;
};

export const isActionType = (value: unknown): value is ActionType =>
  typeof value === "string" && Object.hasOwn(ACTION_RULES, value);

let actionCount = 0;

export function newActionId(): string {
  actionCount += 1;
  return `ast_${Date.now().toString(36)}_${actionCount.toString(36)}`;
}

/** An action that the program itself asks for. */
export const createLocalAction = (type: ActionType, args: Record<string, unknown>): UiAction => ({
  type,
  ...args,
  id: newActionId(),
  v: 2,
  source: "local",
  ...ACTION_RULES[type],
  at: Date.now(),
});
