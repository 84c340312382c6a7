import type { DraftHandoff } from "../../cloud/ai/draftHandoffs";
import type { PageKey } from "../../core/pageTitles";
import type { SessionFile } from "../answers/fileRecords";
import { createSessionMemory, type NudgeLevel, resetSessionMemory, type SessionMemory } from "../answers/sessionMemory";
import type { FileProgress } from "../tasks/files/analyzeFiles";
import { dedupeSessionFiles } from "../tasks/files/sessionFileList";
import type { Route } from "../tasks/routing/routeTurn";
import { greetingMessage } from "./greeting";
import { type AskedQuestion, type AssistantMessage, assistantMessage } from "./message";
import { createStore, type Store } from "./store";

/** An answer that is being produced, or anything else that lets nothing be asked meanwhile. */
export interface Work {
  /** What the stop button ends; other work cannot be stopped. */
  asked?: AskedQuestion;
  /** Records are being written: not even a new conversation ends that. */
  isWriting?: boolean;
}

/** The last draft that a page took, until the user has seen to it. */
export interface LastHandoff extends DraftHandoff {
  title: string;
  page: PageKey;
  /** The order that the draft changes. */
  id?: string;
}

export interface ConversationState {
  messages: AssistantMessage[];
  /** What is being typed, and the files that go with it. */
  input: string;
  attachments: readonly File[];
  sessionFiles: readonly SessionFile[];
  work: Work | null;
  /** What the work is doing, in words. */
  progress: string;
  fileProgress: readonly FileProgress[];
  /** The message whose text is appearing; empty when none is. */
  revealedId: string;
  /** Why the service's tasks did not answer. */
  harnessHint: string;
  hintLevel: NudgeLevel | null;
  isHintDismissed: boolean;
  lastHandoff: LastHandoff | null;
}

interface Kept<Value> {
  current: Value;
}

const SESSION_FILES_KEPT = 5;

const startOf = (desktop: boolean): Omit<ConversationState, "sessionFiles"> => ({
  messages: [greetingMessage(desktop)],
  input: "",
  attachments: [],
  work: null,
  progress: "",
  fileProgress: [],
  revealedId: "",
  harnessHint: "",
  hintLevel: null,
  isHintDismissed: false,
  lastHandoff: null,
});

/**
 * The conversation beside the work. Its state lives outside the drawing: a second press sees at once that the first one
 * counts, and an answer that comes late finds that the conversation went on without it.
 */
export interface Conversation extends Store<ConversationState> {
  /** What the conversation is about. */
  readonly memory: Kept<SessionMemory>;
  /** Counts on when the conversation goes on without what still runs. */
  readonly epoch: Kept<number>;
  /** The conversation's session on the service, and what ends the task that runs there. */
  readonly harnessSession: Kept<string>;
  readonly harnessAbort: Kept<AbortController | null>;
  /** The way that the last question took. */
  readonly lastRoute: Kept<Route | null>;
  /** The message with the plan that was made last: a short text may answer its questions. */
  readonly openPlan: Kept<string>;

  /** Takes the conversation for a piece of work; null while another one has it. */
  begin(work?: Work): Work | null;
  /** The work is over. Work that was ended or overtaken ends nothing. */
  end(work: Work): void;
  isCurrent(work: Work): boolean;

  changeMessages(change: (messages: AssistantMessage[]) => AssistantMessage[]): void;
  add(message: AssistantMessage): void;
  changeMessage(id: string, change: Partial<AssistantMessage>): void;
  changeAnswer(id: string, change: Partial<AssistantMessage["answer"]>): void;
  remove(id: string): void;
  changeSessionFiles(change: (items: readonly SessionFile[]) => readonly SessionFile[]): void;
  /** Keeps the newest few, each file once. */
  addSessionFiles(items: readonly SessionFile[]): void;

  /** Ends the answer that is being produced, and offers to ask again. False when nothing can be stopped. */
  stop(): boolean;
  /** Begins anew; what was saved or handed to pages stays. False while records are being written. */
  restart(): boolean;
  /** The user or the shop is another one: their conversation begins, whatever still runs. */
  abandon(): void;
}

export function createConversation({ page, desktop }: { page: () => PageKey; desktop: boolean }): Conversation {
  const store = createStore<ConversationState>({ ...startOf(desktop), sessionFiles: [] });
  const epoch = { current: 0 };
  const memory = { current: createSessionMemory(page()) };
  const harnessSession = { current: "" };
  const harnessAbort: Kept<AbortController | null> = { current: null };
  const lastRoute: Kept<Route | null> = { current: null };
  const openPlan = { current: "" };

  const changeMessages: Conversation["changeMessages"] = (change) =>
    store.set({ messages: change(store.state.messages) });
  const changeMessage: Conversation["changeMessage"] = (id, change) =>
    changeMessages((messages) => messages.map((each) => (each.id === id ? { ...each, ...change } : each)));
  const add = (message: AssistantMessage) => changeMessages((messages) => [...messages, message]);
  const remove = (id: string) => changeMessages((messages) => messages.filter((each) => each.id !== id));
  const changeSessionFiles: Conversation["changeSessionFiles"] = (change) =>
    store.set({ sessionFiles: change(store.state.sessionFiles) });

  const endWhatRuns = () => {
    epoch.current += 1;
    harnessAbort.current?.abort();
    harnessAbort.current = null;
  };
  const beginAnew = () => {
    endWhatRuns();
    harnessSession.current = "";
    resetSessionMemory(memory.current, page());
    lastRoute.current = null;
    openPlan.current = "";
    store.set(startOf(desktop));
  };

  return {
    get state() {
      return store.state;
    },
    set: store.set,
    subscribe: store.subscribe,
    memory,
    epoch,
    harnessSession,
    harnessAbort,
    lastRoute,
    openPlan,

    begin(work = {}) {
      if (store.state.work) return null;
      store.set({ work, progress: "", fileProgress: [] });
      return work;
    },
    end(work) {
      if (store.state.work === work) store.set({ work: null, progress: "", fileProgress: [] });
    },
    isCurrent: (work) => store.state.work === work,

    changeMessages,
    add,
    changeMessage,
    changeAnswer: (id, change) =>
      changeMessages((messages) =>
        messages.map((each) =>
          each.id === id && each.answer ? { ...each, answer: { ...each.answer, ...change } } : each,
        ),
      ),
    remove,
    changeSessionFiles,
    addSessionFiles: (items) =>
      changeSessionFiles((known) => dedupeSessionFiles([...known, ...items]).kept.slice(-SESSION_FILES_KEPT)),

    stop() {
      const { work, revealedId } = store.state;
      if (!work?.asked) return false;
      endWhatRuns();
      if (revealedId) remove(revealedId);
      store.set({ work: null, progress: "", fileProgress: [], revealedId: "" });
      add(assistantMessage("已停止这次回答。", { stopped: true, retry: work.asked }));
      return true;
    },
    restart() {
      if (store.state.work?.isWriting) return false;
      beginAnew();
      store.set({ sessionFiles: [] });
      return true;
    },
    abandon: beginAnew,
  };
}
