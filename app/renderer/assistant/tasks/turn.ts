/*
 * Keeps the state of one task's turn without storing anything itself: every function takes a state
 * or turn and gives back the next one. startTurn makes the turn and startStream wraps it with the
 * bookkeeping that only the stream needs. Each event then passes through reduceHarnessEvent, which
 * picks the reducer by event type, and the caller must hand the returned state to the next call.
 * finishTurn or failTurn closes the turn at the end.
 */
import type { AnswerBlock } from "../../cloud/ai/answerBlocks";
import type {
  ClarifyRequest,
  HarnessArtifact,
  HarnessDraft,
  HarnessPlan,
  HarnessResult,
  TraceStep,
} from "../../cloud/ai/harnessAnswers";
import type { HarnessEvent, HarnessEventType } from "../../cloud/ai/harnessEvents";
import { blockEventKey } from "../../cloud/fingerprints";

// A task as the conversation shows it: event by event while it runs, then with its result.

export interface HarnessTurn {
  /** Still running. */
  live: boolean;
  question: string;
  /** What it is doing. */
  phase: string;
  /**
   * The latest remarks, oldest first; the newest one also became the phase when it came.
   */
  says: string[];
  /**
   * The answer as far as it has been written. finishTurn empties it, failTurn leaves it.
   */
  streamText: string;
  notices: string[];
  /**
   * An entry is added when a tool starts, with an empty summary, and gets its outcome when the
   * tool ends.
   */
  trace: TraceStep[];
  drafts: HarnessDraft[];
  artifacts: HarnessArtifact[];
  blocks: AnswerBlock[];
  plan?: HarnessPlan;
  clarify?: ClarifyRequest;
  traceId?: string;
  result?: HarnessResult;
  /** Why it ended without a result. */
  error?: string;
}

export interface HarnessStreamState {
  turn: HarnessTurn;
  /**
   * Empty until a phase event brings one. Block keys are made with this copy, not with the turn's.
   */
  traceId: string;
  /**
   * Covers the blocks of this stream only: startStream begins with an empty set, even for a turn
   * that already has blocks.
   */
  seenBlockKeys: ReadonlySet<string>;
  /** How many drafts and files have come. */
  produced: number;
}

export interface StreamStep {
  /** Whether the turn looks different now. */
  changed: boolean;
  state: HarnessStreamState;
  /** What the task asks the window to do, unchecked. */
  uiAction?: unknown;
}

const SAYS_KEPT = 2;
const NOTICES_KEPT = 3;

export const startTurn = (question: string, plan?: HarnessPlan): HarnessTurn => ({
  live: true,
  question,
  phase: "正在理解你的问题…",
  says: [],
  streamText: "",
  notices: [],
  trace: [],
  drafts: [],
  artifacts: [],
  blocks: [],
  plan,
});

export const startStream = (turn: HarnessTurn): HarnessStreamState => ({
  turn,
  traceId: "",
  seenBlockKeys: new Set(),
  produced: 0,
});

/**
 * Gives back the very same state object, so nothing is copied for an event without effect.
 */
export const unchangedResult = (state: HarnessStreamState): StreamStep => ({ changed: false, state });

type Reducer<Type extends HarnessEventType> = (state: HarnessStreamState, event: HarnessEvent<Type>) => StreamStep;

/**
 * Merges into copies, never into the given state. The turn is written last, so one passed in rest
 * would be lost.
 */
const change = (
  state: HarnessStreamState,
  turn: Partial<HarnessTurn>,
  rest?: Partial<HarnessStreamState>,
): StreamStep => ({
  changed: true,
  state: { ...state, ...rest, turn: { ...state.turn, ...turn } },
});

const hasId = (list: readonly { id: string }[], { id }: { id: string }) => list.some((each) => each.id === id);

const takePlan: Reducer<"plan" | "plan_update"> = (state, { plan }) => change(state, { plan });

/**
 * Event types without an entry here are allowed; reduceHarnessEvent leaves the state unchanged for
 * them.
 */
const REDUCERS: { readonly [Type in HarnessEventType]?: Reducer<Type> } = {
  // The id goes to both the turn and the stream state. Without one in the event, the id already
  // known must stay.
  phase: (state, { text, traceId }) =>
    traceId ? change(state, { phase: text, traceId }, { traceId }) : change(state, { phase: text }),

  // An empty remark must not blank the phase or push out an older remark. Of 一, 二, 三 the last two
  // stay.
  say: (state, { text }) =>
    text ? change(state, { phase: text, says: [...state.turn.says, text].slice(-SAYS_KEPT) }) : unchangedResult(state),

  // A reset drops all text so far: 本月, 三张, then 共 with reset and 四张 give 共四张.
  token: (state, { text, reset }) => change(state, { streamText: reset ? text : state.turn.streamText + text }),

  block(state, event) {
    const key = blockEventKey(event, state.traceId);
    if (state.seenBlockKeys.has(key)) return unchangedResult(state);
    // A new set, because earlier states still hold the old one.
    const seenBlockKeys = new Set([...state.seenBlockKeys, key]);
    return change(state, { blocks: [...state.turn.blocks, event.block] }, { seenBlockKeys });
  },

  notice: (state, { text }) =>
    text ? change(state, { notices: [...state.turn.notices, text].slice(-NOTICES_KEPT) }) : unchangedResult(state),

  tool_start: (state, { step, tool, label, argsText }) =>
    change(state, {
      phase: `正在${label}…`,
      trace: [...state.turn.trace, { step, tool, label, argsText, summary: "" }],
    }),

  // Found by step number, not by position, so tools may end in another order than they started.
  tool_end: (state, { step, ok, summary, ms }) =>
    change(state, {
      trace: state.turn.trace.map((each) => (each.step === step ? { ...each, ok, summary, ms } : each)),
    }),

  // A repeated id keeps the draft that came first and is not counted again in produced.
  draft: (state, { draft }) =>
    hasId(state.turn.drafts, draft)
      ? unchangedResult(state)
      : change(state, { drafts: [...state.turn.drafts, draft] }, { produced: state.produced + 1 }),

  artifact: (state, { artifact }) =>
    hasId(state.turn.artifacts, artifact)
      ? unchangedResult(state)
      : change(state, { artifacts: [...state.turn.artifacts, artifact] }, { produced: state.produced + 1 }),

  plan: takePlan,
  plan_update: takePlan,
  clarify: (state, { request }) => change(state, { clarify: request }),
  // The turn stays as it is and changed is false, so a caller has to look at uiAction apart from
  // changed.
  ui: (state, { action }) => ({ ...unchangedResult(state), uiAction: action }),
};

/** Takes one event into the turn; the given state stays as it was. */
export function reduceHarnessEvent<Type extends HarnessEventType>(
  state: HarnessStreamState,
  event: HarnessEvent<Type>,
): StreamStep {
  // The casts tie the looked-up reducer to the event's type, which the compiler cannot do by
  // itself; it holds because REDUCERS is keyed by that type.
  const reduce = REDUCERS[event.type as Type] as Reducer<Type> | undefined;
  return reduce?.(state, event) ?? unchangedResult(state);
}

/** The turn with its result. What the result says nothing of stays as it was streamed. */
export const finishTurn = (turn: HarnessTurn, result: HarnessResult): HarnessTurn => ({
  ...turn,
  live: false,
  phase: "",
  error: "",
  result,
  plan: result.plan ?? turn.plan,
  clarify: result.clarify ?? turn.clarify,
  traceId: result.traceId || turn.traceId,
  drafts: result.drafts ?? turn.drafts,
  artifacts: result.artifacts ?? turn.artifacts,
  trace: result.trace ?? turn.trace,
  blocks: result.blocks ?? turn.blocks,
  streamText: "",
});

/** The turn without a result. What had been made until then stays. */
export const failTurn = (turn: HarnessTurn, error: string): HarnessTurn => ({ ...turn, live: false, phase: "", error });
