/*
 * Turns what a page publishes into a cleaned snapshot of limited size, and derives from it the
 * payload for the service and a short digest. buildPageSnapshot cleans the input part by part,
 * then passes the result through fitSnapshot, which hands fitBudget the ordered SHORTENING steps
 * and a way to write out the payload. Each step returns a new snapshot and leaves the one it was
 * given unchanged, so the order of the list decides what is given up before what. The module keeps
 * no state of its own.
 */
import type { ActionReceipt } from "../../cloud/ai/actionReceipts";
import type { ActionType } from "../../cloud/ai/assistantActions";
import { canonicalJson } from "../../core/basics/canonicalJson";
import type { KeyFigure } from "../../core/keyFigures";
import { type DraftKind, PAGE_TITLES, type PageKey } from "../../core/pageTitles";
import {
  type ContextEntity,
  type ContextEnvironment,
  type ContextFile,
  type ContextFilters,
  cleanContextId,
  cleanContextList,
  cleanContextText,
  cleanEntity,
  cleanFiles,
  cleanFilters,
  cleanKpis,
  cleanMaskedText,
  fitBudget,
} from "./contextParts";

// The full description of a page for the assistant's tasks on the service: also what can be done there, and how far the
// user has come.

export const SNAPSHOT_VERSION = 2;

/** What the assistant did last, newest first. */
export interface RecentAction {
  id: ActionType;
  status: ActionReceipt["status"];
  page: PageKey;
  at: number;
}

interface Selection {
  mode: "single" | "multi" | "none";
  items: readonly ContextEntity[];
  /**
   * Can be higher than the number of items, because a multi selection keeps at most three of them.
   */
  count: number;
}

/** What the assistant can do on the page. */
interface Ability {
  actions: readonly ActionType[];
  tabs: readonly string[];
  /** The values of `data-ai-anchor`. */
  targets: readonly string[];
  /** The values of `data-ai-field`. */
  fields: readonly string[];
}

interface DraftProgress {
  kind: DraftKind;
  dirty: boolean;
  missing: readonly string[];
  touched: readonly string[];
  step?: string;
}

/** How the user likes the list. */
interface ListPreferences {
  density?: "compact" | "normal";
  sortBy?: string;
  sortDir?: "asc" | "desc";
  pageSize?: 20 | 50 | 100;
}

interface SnapshotParts {
  tab?: { id: string; label?: string };
  openModal?: { kind: string; title?: string; dirty: boolean };
  filters?: ContextFilters;
  search?: string;
  visibleKpi?: readonly KeyFigure[];
  prefs?: ListPreferences;
  files?: readonly ContextFile[];
}

/** What a page publishes; `count` is for selections of which only some records are given. */
export interface SnapshotInput extends SnapshotParts, ContextEnvironment {
  selection?: Omit<Selection, "count"> & { count?: number };
  draft?: Pick<DraftProgress, "kind" | "dirty"> & Partial<DraftProgress>;
  ability?: Partial<Ability>;
}

export interface PageSnapshot extends SnapshotParts, ContextEnvironment {
  version: typeof SNAPSHOT_VERSION;
  route: PageKey;
  pageTitle: string;
  selection: Selection;
  draft?: DraftProgress;
  recentActions?: readonly RecentAction[];
  ability: Ability;
  /** In milliseconds. */
  generatedAt: number;
}

export function buildPageSnapshot(
  route: PageKey,
  input: SnapshotInput,
  recentActions: readonly RecentAction[] = [],
): PageSnapshot {
  const { caps, edition, online, tab, openModal, draft, ability = {}, prefs } = input;
  // Cleaned ahead of the snapshot because the ids decide whether their parts exist at all: without
  // a usable id, the tab or dialog is left out together with its label or title.
  const [tabId, modalKind] = [cleanContextId(tab?.id, 20), cleanContextId(openModal?.kind, 20)];
  return fitSnapshot({
    version: SNAPSHOT_VERSION,
    route,
    pageTitle: PAGE_TITLES[route],
    tab: tabId ? { id: tabId, label: cleanMaskedText(tab?.label, 12) } : undefined,
    selection: cleanSelection(input.selection, caps),
    openModal: modalKind
      ? { kind: modalKind, title: cleanMaskedText(openModal?.title, 24), dirty: openModal?.dirty === true }
      : undefined,
    filters: cleanFilters(input.filters, 8),
    search: cleanMaskedText(input.search, 30),
    draft: draft && {
      kind: draft.kind,
      dirty: draft.dirty,
      missing: cleanContextList(draft.missing, 5, 20, cleanMaskedText),
      touched: cleanContextList(draft.touched, 6, 20, cleanMaskedText),
      step: cleanContextId(draft.step, 12),
    },
    visibleKpi: cleanKpis(input.visibleKpi),
    prefs: prefs && { ...prefs, sortBy: cleanContextText(prefs.sortBy, 20) },
    ability: {
      actions: ability.actions ?? [],
      tabs: cleanContextList(ability.tabs, 8, 20, cleanContextId),
      targets: cleanContextList(ability.targets, 20, 30, cleanContextId),
      fields: cleanContextList(ability.fields, 12, 30, cleanContextId),
    },
    files: cleanFiles(input.files, 3),
    caps,
    edition,
    online,
    recentActions,
    generatedAt: Date.now(),
  });
}

/**
 * One object shared by all snapshots without a selection. That works because the shortening steps
 * copy the selection instead of changing it.
 */
const NO_SELECTION: Selection = { mode: "none", items: [], count: 0 };

function cleanSelection(selection: SnapshotInput["selection"], caps: ContextEnvironment["caps"]): Selection {
  // Items that come with mode "none" are ignored.
  if (!selection || selection.mode === "none") return NO_SELECTION;
  // The default counts the records as given, before cleaning drops some and the slice cuts the
  // rest.
  const { mode, items: given, count = given.length } = selection;
  // A record that cleanEntity turns down becomes an empty list, which flatMap removes. Slicing
  // comes afterwards, so a rejected record does not use up one of the places.
  const items = given.flatMap((item) => cleanEntity(item, caps) ?? []).slice(0, mode === "single" ? 1 : 3);
  // A single selection ignores the given count. In a multi selection the count never falls below
  // the items kept: five records without a count give 3 items and count 5, while a stated count of
  // 2 beside three kept items becomes 3.
  const counted = mode === "single" ? items.length : Math.max(items.length, Math.round(count));
  return { mode, items, count: Math.min(9999, counted) };
}

/** The snapshot as the service gets it. */
export function toSnapshotPayload({ recentActions = [], generatedAt: _, ...parts }: PageSnapshot) {
  // Drops the time of each action. Together with generatedAt, taken out in the parameters, this
  // keeps clock values out of both the payload and the text measured for the budget.
  const told = recentActions.map(({ id, status, page }) => ({ id, status, page }));
  return { ...parts, recentActions: told.length > 0 ? told : undefined };
}

type Shorten = (snapshot: PageSnapshot) => PageSnapshot;

const without =
  (part: keyof SnapshotParts | "recentActions"): Shorten =>
  (snapshot) => ({ ...snapshot, [part]: undefined });

/**
 * Keeps the front of the list, which for recentActions is the newest entry. A missing list stays
 * missing.
 */
const shortenList =
  (part: "visibleKpi" | "recentActions", length: number): Shorten =>
  (snapshot) => ({ ...snapshot, [part]: snapshot[part]?.slice(0, length) });

/**
 * Only changes a draft that is there; a snapshot without one does not gain a partial draft.
 */
const changeDraft =
  (change: Partial<DraftProgress>): Shorten =>
  (snapshot) => ({ ...snapshot, draft: snapshot.draft && { ...snapshot.draft, ...change } });

/**
 * Empties the list instead of removing it, since every list of Ability is required.
 */
const dropAbility =
  (part: keyof Ability): Shorten =>
  (snapshot) => ({ ...snapshot, ability: { ...snapshot.ability, [part]: [] } });

/**
 * Leaves the count alone, so it still tells how many records were selected.
 */
const changeItems =
  (change: (item: ContextEntity) => ContextEntity): Shorten =>
  (snapshot) => ({ ...snapshot, selection: { ...snapshot.selection, items: snapshot.selection.items.map(change) } });

/** What goes first when the snapshot is too long. */
const SHORTENING: readonly Shorten[] = [
  without("files"),
  without("prefs"),
  without("tab"),
  shortenList("visibleKpi", 3),
  shortenList("recentActions", 1),
  without("visibleKpi"),
  without("recentActions"),
  changeItems((item) => ({ ...item, amount: undefined })),
  (snapshot) => ({ ...snapshot, filters: cleanFilters(snapshot.filters, 3) }),
  without("search"),
  without("openModal"),
  changeDraft({ missing: [] }),
  dropAbility("targets"),
  dropAbility("fields"),
  dropAbility("tabs"),
  changeDraft({ touched: [] }),
  changeDraft({ step: undefined }),
  ({ selection, ...snapshot }) => ({ ...snapshot, selection: { ...selection, items: selection.items.slice(0, 1) } }),
  changeItems(({ kind, label }) => ({ kind, label })),
  ({ selection, ...snapshot }) => ({ ...snapshot, selection: { ...selection, count: selection.items.length } }),
];

/**
 * Measures the payload and not the snapshot, so what the service never gets takes up no room.
 */
const fitSnapshot: Shorten = (snapshot) =>
  fitBudget(snapshot, SHORTENING, (each) => canonicalJson(toSnapshotPayload(each)));

/** Eight hex digits that change with what is selected, filtered or open, and not with figures or times. */
export function digestPageSnapshot(snapshot: PageSnapshot): string {
  // The defaults give a missing search and an empty one the same digest.
  const { route, tab, search = "", filters = {}, openModal, draft, selection, recentActions = [] } = snapshot;
  // Leaves out key figures, files and times on purpose. An item without an id is told apart by its
  // label.
  const text = canonicalJson({
    route,
    tab: tab?.id ?? null,
    search,
    filters,
    modal: openModal ? { kind: openModal.kind, dirty: openModal.dirty } : null,
    draft: draft ? { kind: draft.kind, dirty: draft.dirty, missing: draft.missing } : null,
    sel: { mode: selection.mode, ids: selection.items.map(({ id, label }) => id ?? label), count: selection.count },
    acts: recentActions.map(({ id, status }) => `${id}:${status}`),
  });
  let hash = 5381;
  // The remainder in each round keeps the product far below the largest exact integer, and the
  // hash unsigned. For the text "a" (code 97), 5381 * 33 + 97 = 177670, which is 2b606 in hex and
  // is padded to "0002b606".
  for (let index = 0; index < text.length; index++) hash = (hash * 33 + text.charCodeAt(index)) % 2 ** 32;
  return hash.toString(16).padStart(8, "0");
}
