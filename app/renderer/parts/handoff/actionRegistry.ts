/*
 * Turns an untrusted list of assistant actions into typed ones, or into one refusal with a reason.
 * `validateActions` checks the list as a whole, then gives each item to `readAction`, which has
 * the registry entry of its type rebuild the arguments from checked values. Raw objects are never
 * passed on, so a field that no validator picks is lost on the way. Nothing is carried out here,
 * and no state is kept between calls.
 */
import {
  type ActionArguments,
  type ActionType,
  createLocalAction,
  isActionType,
  type UiAction,
} from "../../cloud/ai/assistantActions";
import { asShortText, asTexts, isPlainObject } from "../../core/basics/values";
import { DRAFT_FORM_PAGES, isDraftKind, type PageKey } from "../../core/pageTitles";
import { isFilterPage, sanitizeFilterArgs } from "./listFilters";
import { BLOCK_TARGETS, FIELD_TARGETS, findAnchor, PAGE_TABS, toNavigablePage } from "./targets";

// Actions come from the service, from a language model in the end. What is not known here word for word is refused.

export const ACTION_PROTOCOL_VERSION = 2;

const MOST_ACTIONS = 3;

type RawAction = Record<string, unknown>;

/** Where the user is and what they asked. */
export interface ActionContext {
  question: string;
  currentPage: PageKey;
}

interface ActionEntry<Type extends ActionType> {
  /** How long its page may take to answer. */
  timeoutMs: number;
  /** The arguments that the action may carry, and nothing else; null when one is missing or unknown. */
  validate(raw: RawAction, context: ActionContext): ActionArguments[Type] | null;
}

/**
 * The mapped type demands an entry for every `ActionType`, so a new type does not compile until it
 * has a timeout and a validator.
 */
export const ACTION_REGISTRY: { readonly [Type in ActionType]: ActionEntry<Type> } = {
  navigate: {
    timeoutMs: 2000,
    // A page that cannot be navigated to refuses the action, while an unusable `extra` is merely
    // left out, since spreading a falsy `id` adds nothing.
    validate({ page, extra }) {
      const target = toNavigablePage(page);
      const id = isPlainObject(extra) && asShortText(extra.id, 80);
      return target && { page: target, ...(id && { extra: { id } }) };
    },
  },
  filter: {
    timeoutMs: 2000,
    // The user's question goes into the check as well, so the same filters may fare differently
    // under another question.
    validate({ page, filters }, { question }) {
      const kept = sanitizeFilterArgs(filters, page, question);
      return kept && isFilterPage(page) ? { page, filters: kept } : null;
    },
  },
  highlight: {
    timeoutMs: 1200,
    // Label and page come from the known anchor, not from the raw action, which therefore cannot
    // relabel a target.
    validate({ anchor }) {
      const known = findAnchor(asShortText(anchor, 30));
      return known && { anchor: known.id, label: known.label, page: known.page };
    },
  },
  openDraft: {
    timeoutMs: 2500,
    validate(raw) {
      const draftId = asShortText(raw.draftId, 40);
      const entityId = asShortText(raw.entityId, 40);
      if (!isDraftKind(raw.kind) || !draftId) return null;
      const draft = { page: DRAFT_FORM_PAGES[raw.kind], draftId, kind: raw.kind };
      // Any mode but "update", even a missing one, means "create", and an `entityId` sent with it
      // is dropped. An update without `entityId` is refused.
      if (raw.mode !== "update") return { ...draft, mode: "create" };
      return entityId ? { ...draft, mode: "update", entityId } : null;
    },
  },
  prefillForm: {
    timeoutMs: 2000,
    validate({ form, fields, draftId }) {
      const id = asShortText(draftId, 40);
      const names = sanitizeFieldNames(fields);
      // The field names are optional: when none survives, `fields` is left out and the action
      // still stands. Form and draft id are required.
      return isDraftKind(form) && id ? { form, draftId: id, ...(names.length > 0 && { fields: names }) } : null;
    },
  },
  selectTab: {
    timeoutMs: 600,
    validate(raw) {
      const page = toNavigablePage(raw.page);
      const tab = asShortText(raw.tab, 20);
      // A tab must belong to the named page; a page without an entry in `PAGE_TABS` refuses them
      // all.
      return page && PAGE_TABS[page]?.includes(tab) ? { page, tab } : null;
    },
  },
  scrollTo: {
    timeoutMs: 800,
    validate(raw) {
      const page = toNavigablePage(raw.page);
      const anchor = asShortText(raw.anchor, 40);
      return page && BLOCK_TARGETS[page]?.includes(anchor) ? { page, anchor } : null;
    },
  },
  focusField: {
    timeoutMs: 800,
    validate(raw) {
      const page = toNavigablePage(raw.page);
      const field = asShortText(raw.field, 40);
      return page && FIELD_TARGETS[page]?.includes(field) ? { page, field } : null;
    },
  },
};

/**
 * Names are cut to 12 only after blank and overlong ones are gone, so those use up no places: of
 * 15 names with 4 blank, 11 remain.
 */
const sanitizeFieldNames = (fields: unknown) =>
  asTexts(fields)
    .map((name) => name.trim())
    .filter((name) => name !== "" && name.length <= 30)
    .slice(0, 12);

const REFUSALS = {
  bad_args: "动作用到的参数不在白名单里",
  protocol_version: "服务端动作版本高于当前客户端",
  not_whitelisted: "未知动作",
  off_page: "这个动作不属于当前页面",
} as const;

type RefusalReason = keyof typeof REFUSALS;

export type ActionVerdict = { ok: true; actions: UiAction[] } | { ok: false; reason: RefusalReason; detail: string };

const refuse = (reason: RefusalReason, detail: string = REFUSALS[reason]): ActionVerdict => ({
  ok: false,
  reason,
  detail,
});

/** Checks a list of actions from outside. The first bad one refuses the whole list. */
export function validateActions(raw: unknown, context: ActionContext): ActionVerdict {
  if (!Array.isArray(raw)) return refuse("bad_args", "动作列表格式不对");
  // Counted before repetitions are merged, so four copies of one action are refused too.
  if (raw.length > MOST_ACTIONS) return refuse("bad_args", `一次最多 ${MOST_ACTIONS} 个动作`);
  const actions = new Map<string, UiAction>();
  for (const item of raw) {
    if (!isPlainObject(item)) return refuse("bad_args");
    // Comes before the type check, so that an unknown type from a newer protocol is reported as a
    // version problem. Version 2 or a missing one passes, 3 does not.
    if (typeof item.v === "number" && item.v > ACTION_PROTOCOL_VERSION) return refuse("protocol_version");
    if (!isActionType(item.type)) return refuse("not_whitelisted");
    const read = readAction(item.type, item, context);
    if (!read) return refuse("bad_args");
    const { key, action } = read;
    // Stands outside the validator because a null from there could only be reported as `bad_args`.
    if (action.type === "prefillForm" && DRAFT_FORM_PAGES[action.form] !== context.currentPage) {
      return refuse("off_page");
    }
    // The first of several repetitions wins, and the map keeps the order of arrival.
    if (!actions.has(key)) actions.set(key, action);
  }
  return { ok: true, actions: [...actions.values()] };
}

/** The action, and the key that it shares with its repetitions. */
function readAction<Type extends ActionType>(type: Type, raw: RawAction, context: ActionContext) {
  const args = ACTION_REGISTRY[type].validate(raw, context);
  if (!args) return null;
  const [id, traceId] = [asShortText(raw.id, 80), asShortText(raw.traceId, 80)];
  // The raw values are spread last and so win over what `createLocalAction` sets under the same
  // names. A source other than these two is ignored, not refused.
  const action: UiAction<Type> = {
    ...createLocalAction(type, args),
    ...(id && { id }),
    ...((raw.source === "model" || raw.source === "user") && { source: raw.source }),
    ...(traceId && { traceId }),
  };
  // Without an id, equal checked arguments make a repetition, with a key such as
  // `navigate:{"page":"orders"}`. With ids only the id counts: the same arguments under two ids
  // stay two actions.
  return { key: id || `${type}:${JSON.stringify(args)}`, action };
}
