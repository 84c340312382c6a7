import { getShopId } from "../../cloud/session";
import { deviceStore } from "../../core/basics/deviceStore";
import { readStoredJson, storeJson } from "../../core/basics/storedJson";
import { asListOf, asObject, asOneOf, asText } from "../../core/basics/values";
import { isUntouched } from "./greeting";
import { type AssistantMessage, assistantMessage, userMessage } from "./message";
import type { Panel } from "./panel";
import { createStore, type Store } from "./store";

// The words of the last conversation stay on this computer, so that it can be gone on with after a restart.

export interface HistoryEntry {
  role: "user" | "assistant";
  text: string;
}

const ENTRIES_KEPT = 30;
const LONGEST_TEXT = 2000;
/** A greeting alone is no conversation. */
const LEAST_ENTRIES = 2;

const readEntry = (value: unknown): HistoryEntry | null => {
  const { role, text } = asObject(value);
  const known = asOneOf(role, ["user", "assistant"] as const);
  return known && asText(text).trim() ? { role: known, text: asText(text).slice(0, LONGEST_TEXT) } : null;
};

const trimHistory = (messages: unknown): HistoryEntry[] => asListOf(messages, readEntry).slice(-ENTRIES_KEPT);

/** Each user of each shop has their own. */
const historyKey = (shopId: string, userId: string) =>
  shopId && userId && `velmora.assistant.local.${shopId}:${userId}`;

function saveHistory(key: string, messages: readonly HistoryEntry[]): void {
  const entries = trimHistory(messages);
  if (!key) return;
  if (entries.length < LEAST_ENTRIES) deviceStore.remove(key);
  else storeJson(key, entries);
}

export const loadHistory = (key: string): HistoryEntry[] => (key ? trimHistory(readStoredJson(key)) : []);

export interface LocalHistory extends Store<{ offer: readonly HistoryEntry[] }> {
  /** From now on it is that of the user and the shop that are there; looks for what was said last. */
  open(): void;
  /** Keeps the conversation, unless an answer is still on its way. */
  keep(): void;
  /** "继续" */
  resume(): void;
  /** Forgets what was kept of this user in this shop. */
  forget(): void;
}

const isStanding = ({ messages, revealedId }: Panel["conversation"]["state"]) =>
  !revealedId && !messages.some(({ harness }) => harness?.live);

const toMessage = ({ role, text }: HistoryEntry) => (role === "user" ? userMessage(text) : assistantMessage(text));

export function createLocalHistory({ app, conversation }: Panel): LocalHistory {
  const store = createStore<{ offer: readonly HistoryEntry[] }>({ offer: [] });
  /** The owner's place: what still comes after a shop switch must not land in the next one's. */
  let key = "";
  let kept: readonly AssistantMessage[] = [];
  return {
    get state() {
      return store.state;
    },
    set: store.set,
    subscribe: store.subscribe,
    open() {
      key = historyKey(getShopId(), app().currentUser?.id ?? "");
      const entries = isUntouched(conversation.state.messages) ? loadHistory(key) : [];
      store.set({ offer: entries.length < LEAST_ENTRIES ? [] : entries });
    },
    keep() {
      const { messages } = conversation.state;
      if (messages === kept || isUntouched(messages) || !isStanding(conversation.state)) return;
      kept = messages;
      saveHistory(key, messages);
    },
    resume() {
      conversation.set({ messages: store.state.offer.map(toMessage) });
      store.set({ offer: [] });
    },
    forget() {
      if (key) deviceStore.remove(key);
      store.set({ offer: [] });
    },
  };
}
