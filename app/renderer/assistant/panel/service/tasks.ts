/*
 * Joins the runner of tasks of several steps to this panel and its service. The runner gets the
 * conversation's own refs and callbacks that write to the two stores, so both sides work on one
 * state. A new question goes straight to the runner, while a paused task or a filled-in form goes
 * through a shared path that claims the conversation for as long as the run lasts.
 */
import type { ClarifyAnswer } from "../../../cloud/ai/harnessAnswers";
import { createHarnessRunner, type TurnOutcome } from "../../tasks/harnessRunner";
import type { HarnessTurn } from "../../tasks/turn";
import { runTaskAction } from "../actions/runTaskAction";
import type { Work } from "../conversation";
import { taskContext } from "../pageContext";
import type { Panel } from "../panel";
import type { Service } from "./service";

/** The tasks of several steps that the service does for the conversation. */
export interface Tasks {
  /** Runs a task for a question; "fallback" when it has to be answered another way. Never fails. */
  run(question: string): Promise<TurnOutcome>;
  /** Ends the running task. */
  stop(): void;
  /** "继续" of a task that paused. */
  goOn(turn: HarnessTurn): Promise<void>;
  /** Hands in the answers to a task's form. */
  answerForm(turn: HarnessTurn, answer: ClarifyAnswer): Promise<TurnOutcome | undefined>;
}

export function createTasks(panel: Panel, service: Service): Tasks {
  const { conversation, page } = panel;
  const { runHarnessTurn, stopHarness } = createHarnessRunner({
    // A getter, so that the runner finds the page that is open when it reads it, not the one open
    // at creation.
    get page() {
      return page();
    },
    memoryOn: true,
    setMsgs: conversation.changeMessages,
    epochRef: conversation.epoch,
    sessionRef: conversation.memory,
    setHintLevel: (hintLevel) => conversation.set({ hintLevel }),
    currentPageContext: () => taskContext(panel, service.state.abilities.snapshotV2 === true),
    // Read at each call, because the abilities change when the service is asked again; until then
    // they are empty, and a missing one counts as no.
    supportsClarify: () => service.state.abilities.clarify === true,
    runHarnessUiAction: (raw, question, quiet, traceId, navigations) =>
      runTaskAction(panel, raw, { question, quiet, traceId, navigations, receiptRate: service.state.receiptRate }),
    markHarnessAvailable: (isAvailable) => service.set({ isAvailable }),
    setHarnessHint: (harnessHint) => conversation.set({ harnessHint }),
    harnessQuotaBlockedRef: service.quotaBlockedOn,
    harnessSessionRef: conversation.harnessSession,
    harnessAbortRef: conversation.harnessAbort,
  });

  /** Goes on with a task that is in the conversation already. */
  async function resume(hint: string, run: (epoch: number) => Promise<TurnOutcome>): Promise<TurnOutcome | undefined> {
    // The result is undefined when the conversation could not be claimed, and then nothing was
    // run.
    const work: Work = {};
    if (!conversation.begin(work)) return undefined;
    // The hint of an earlier try goes first, so that it does not stand beside the new one.
    conversation.set({ harnessHint: "" });
    const outcome = await run(conversation.epoch.current);
    // The conversation went on without this run: the caller still learns the outcome, but route
    // and hint now belong to something else.
    if (!conversation.isCurrent(work)) return outcome;
    if (outcome === "ok") conversation.lastRoute.current = "harness";
    if (outcome === "fallback") conversation.set({ harnessHint: hint });
    conversation.end(work);
    return outcome;
  }

  return {
    // Unlike the two below, this does not claim the conversation itself.
    run: (question) => runHarnessTurn(question, conversation.epoch.current),
    stop: stopHarness,
    async goOn(turn) {
      const { question, result, plan } = turn;
      const resumeTicket = result?.resumeTicket;
      if (!resumeTicket || !question.trim()) return;
      const outcome = await resume("这次没能继续，可以再点一次「继续」，或重新提问。", (epoch) =>
        runHarnessTurn(question, epoch, { resumeTicket, plan }),
      );
      // A ticket is good for one time.
      if (outcome !== "ok" && outcome !== "stop") return;
      // After "fallback", or when the conversation was busy, the ticket stays and "继续" can be
      // pressed again. Otherwise a copy without it takes its place.
      const used = { ...turn, result: { ...result, resumeTicket: undefined } };
      // Found by identity: a message whose turn was replaced in the meantime is left as it is.
      conversation.changeMessages((messages) =>
        messages.map((each) => (each.harness === turn ? { ...each, harness: used } : each)),
      );
    },
    async answerForm({ live, question, result }, clarifyAnswer) {
      // A turn that is still running takes no answers.
      if (live) return undefined;
      // The form has a ticket of its own, clarifyTicket, handed in under the same option as that
      // of a paused task.
      return resume("这次没能继续澄清，请重新提问。", (epoch) =>
        runHarnessTurn(question, epoch, { clarifyAnswer, resumeTicket: result?.clarifyTicket }),
      );
    },
  };
}
