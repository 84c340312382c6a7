import { cancelHarness, createHarnessSession, type HarnessRequest } from "../../cloud/ai/harness";
import type { ClarifyAnswer, HarnessPlan } from "../../cloud/ai/harnessAnswers";
import type { HarnessEvent } from "../../cloud/ai/harnessEvents";
import { askHarnessStream } from "../../cloud/ai/harnessStream";
import { todayDate } from "../../core/basics/dates";
import type { PageKey } from "../../core/pageTitles";
import type { DateText } from "../../core/records/common";
import {
  buildSessionContext,
  clearSessionTask,
  type NudgeLevel,
  recordAssistantTurn,
  type SessionMemory,
  sessionNudgeLevel,
} from "../answers/sessionMemory";
import { createNavigationBudget, type NavigationBudget } from "./actions/runActions";
import { codeOf, fallbackHint, STOPPED_TEXT, type TurnKind, unfinishedTexts } from "./taskFailures";
import { failTurn, finishTurn, type HarnessTurn, reduceHarnessEvent, startStream, startTurn } from "./turn";

// Runs one task on the service for a question, and shows it in the conversation from its first event to its result.

interface Kept<Value> {
  current: Value;
}

export interface ConversationMessage {
  id: string;
  role: "user" | "assistant";
  text: string;
  harness?: HarnessTurn;
}

interface RunnerParts {
  page: PageKey;
  /** Whether the service is told what the conversation was about. */
  memoryOn: boolean;
  setMsgs(update: (messages: ConversationMessage[]) => ConversationMessage[]): void;
  /** Counts on when the conversation goes on without what still runs. */
  epochRef: Kept<number>;
  sessionRef: Kept<SessionMemory>;
  setHintLevel(level: NudgeLevel | null): void;
  currentPageContext(): unknown;
  supportsClarify(): boolean;
  /**
   * Does what a task asks for, unless it would take the page away from somebody who works in it. The budget is that of
   * the whole task.
   */
  runHarnessUiAction(
    action: unknown,
    question: string,
    quiet: boolean,
    traceId: string | undefined,
    navigations: NavigationBudget,
  ): Promise<unknown>;
  markHarnessAvailable(isAvailable: boolean): void;
  setHarnessHint(hint: string): void;
  /** The day on which the service refused because the day's quota was used up: until it is over, nobody asks again. */
  harnessQuotaBlockedRef: Kept<DateText>;
  /** The conversation's session on the service, empty when there is none. */
  harnessSessionRef: Kept<string>;
  harnessAbortRef: Kept<AbortController | null>;
}

interface TurnOptions {
  resumeTicket?: string;
  plan?: HarnessPlan;
  clarifyAnswer?: ClarifyAnswer;
}

/**
 * "ok" and "stop": the turn is over. "refill": the service did not take the answers to its form, which can be handed in
 * again. "stale": the conversation went on without it. "fallback": the question still has to be answered another way.
 */
export type TurnOutcome = "ok" | "stop" | "refill" | "stale" | "fallback";

function turnKind({ clarifyAnswer, resumeTicket }: TurnOptions): TurnKind {
  if (clarifyAnswer) return "clarify";
  return resumeTicket ? "resume" : "question";
}

/** The list of messages is drawn anew for each change: more often than the screen shows it would be wasted. */
const FRAME_MS = 16;

const newMessageId = () => `h-${Date.now()}-${Math.random().toString(36).slice(2, 6).padEnd(4, "0")}`;

export function createHarnessRunner(parts: RunnerParts) {
  const { epochRef, harnessSessionRef, harnessAbortRef } = parts;

  /** The message of one turn. Nothing happens to it once it is no longer in the conversation. */
  function showTurn(first: HarnessTurn) {
    const id = newMessageId();
    let timer: ReturnType<typeof setTimeout> | undefined;
    let newest = first;
    const put = (text: string) =>
      parts.setMsgs((messages) => messages.map((each) => (each.id === id ? { ...each, text, harness: newest } : each)));
    parts.setMsgs((messages) => [...messages, { id, role: "assistant", text: "", harness: first }]);
    return {
      /** Shows the running turn with the next frame. */
      publish(turn: HarnessTurn) {
        newest = turn;
        timer ??= setTimeout(() => {
          timer = undefined;
          put("");
        }, FRAME_MS);
      },
      end(turn: HarnessTurn, text: string) {
        clearTimeout(timer);
        newest = turn;
        put(text);
      },
      remove() {
        clearTimeout(timer);
        parts.setMsgs((messages) => messages.filter((each) => each.id !== id));
      },
    };
  }

  /** Does what a task asks of the window: one thing after the other, each once, and nothing after its end. */
  function queueActions(question: string, isCurrent: () => boolean) {
    const navigations = createNavigationBudget();
    const seen = new Set<string>();
    let last: Promise<unknown> = Promise.resolve();
    return {
      add(action: unknown, traceId: string) {
        const text = JSON.stringify(action);
        if (seen.has(text)) return;
        seen.add(text);
        last = last
          .then(
            () => isCurrent() && parts.runHarnessUiAction(action, question, false, traceId || undefined, navigations),
          )
          .catch(() => {});
      },
      finished: () => last,
    };
  }

  async function openSession(isCurrent: () => boolean): Promise<string> {
    if (harnessSessionRef.current) return harnessSessionRef.current;
    const id = await createHarnessSession();
    if (!id) throw new Error("无法创建多步任务会话");
    // By now it may be another shop's conversation.
    if (isCurrent()) harnessSessionRef.current = id;
    return id;
  }

  function buildRequest(
    question: string,
    { resumeTicket, clarifyAnswer }: TurnOptions,
  ): Omit<HarnessRequest, "sessionId"> {
    const context = parts.memoryOn && buildSessionContext(parts.sessionRef.current);
    const assistantContext = parts.currentPageContext();
    return {
      question,
      page: parts.page,
      ...(context && { context }),
      ...(assistantContext ? { assistantContext } : {}),
      ...(resumeTicket && { resumeTicket }),
      ...(parts.supportsClarify() && { capabilities: ["clarify"] }),
      ...(clarifyAnswer && { clarifyAnswer }),
    };
  }

  function remember(answer: string) {
    if (!parts.memoryOn) return;
    const memory = parts.sessionRef.current;
    clearSessionTask(memory);
    recordAssistantTurn(memory, answer, "guide");
    parts.setHintLevel(sessionNudgeLevel(memory));
  }

  /** Leaves the question to the usual way of answering. */
  function fallBack(code: string): TurnOutcome {
    if (code === "harness_busy") harnessSessionRef.current = "";
    if (code === "harness_throttled") parts.harnessQuotaBlockedRef.current = todayDate();
    if (code === "harness_throttled" || code === "harness_disabled") parts.markHarnessAvailable(false);
    parts.setHarnessHint(fallbackHint(code));
    return "fallback";
  }

  /** Runs a task for the question; never fails. */
  async function runHarnessTurn(question: string, epoch: number, options: TurnOptions = {}): Promise<TurnOutcome> {
    const stop = new AbortController();
    harnessAbortRef.current = stop;
    const isOvertaken = () => epochRef.current !== epoch;
    const isCurrent = () => !isOvertaken() && !stop.signal.aborted;
    const kind = turnKind(options);

    let state = startStream(startTurn(question, options.plan));
    let isHeard = false;
    const message = showTurn(state.turn);
    const actions = queueActions(question, isCurrent);
    const request = buildRequest(question, options);

    const onEvent = (event: HarnessEvent) => {
      isHeard = true;
      const step = reduceHarnessEvent(state, event);
      state = step.state;
      if (step.changed && isCurrent()) message.publish(state.turn);
      if (event.type === "ui") actions.add(event.action, state.traceId);
    };

    const ask = async () => {
      const sessionId = await openSession(isCurrent);
      // Otherwise the question would be put to the shop that the user has changed to.
      if (!isCurrent()) throw Object.assign(new Error("已停止这次任务"), { code: "aborted" });
      return askHarnessStream({ ...request, sessionId }, { onEvent, signal: stop.signal });
    };

    const askAgain = (error: unknown) => {
      if (codeOf(error) !== "session_expired" || kind !== "question" || !isCurrent()) throw error;
      harnessSessionRef.current = "";
      state = { ...state, turn: { ...state.turn, phase: "会话已刷新，重新处理…" } };
      message.publish(state.turn);
      return ask();
    };

    try {
      const result = await ask().catch(askAgain);
      if (isCurrent()) {
        for (const action of result.ui) actions.add(action, result.traceId || state.traceId);
        if (result.ui.length > 0) await actions.finished();
      }
      if (isOvertaken()) return endStale();
      // A result without an answer of its own keeps what was streamed.
      const answer = result.answer || state.turn.streamText;
      message.end(finishTurn(state.turn, result), answer);
      remember(answer);
      return "ok";
    } catch (error) {
      if (isOvertaken()) return endStale();
      const code = codeOf(error);
      const texts = unfinishedTexts(code, kind, state.produced > 0);
      if (!texts) {
        message.remove();
        return fallBack(code);
      }
      message.end(failTurn(state.turn, texts.error), texts.text);
      return texts.canRefill && !isHeard ? "refill" : "stop";
    } finally {
      if (harnessAbortRef.current === stop) harnessAbortRef.current = null;
    }

    /** Where the conversation itself goes on, the message must not seem to be at work for ever. */
    function endStale(): TurnOutcome {
      message.end(failTurn(state.turn, STOPPED_TEXT), STOPPED_TEXT);
      return "stale";
    }
  }

  /** Ends the running task, here and on the service. The next question begins a new session there. */
  function stopHarness(): void {
    harnessAbortRef.current?.abort();
    const sessionId = harnessSessionRef.current;
    harnessSessionRef.current = "";
    if (sessionId) cancelHarness(sessionId).catch(() => {});
  }

  return { runHarnessTurn, stopHarness };
}
