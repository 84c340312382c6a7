import { asNumber, asText, isPlainObject } from "../../core/basics/values";
import { type AnswerBlock, readBlock } from "./answerBlocks";
import {
  type ClarifyRequest,
  type HarnessArtifact,
  type HarnessDraft,
  type HarnessPlan,
  type HarnessResult,
  readArtifact,
  readClarify,
  readDraft,
  readHarnessResult,
  readPlan,
  readTraceStep,
  type TraceStep,
} from "./harnessAnswers";

// How a task on the service tells its progress.

type Fields = Record<string, unknown>;

/** What each type of event tells. */
interface EventContents {
  phase: { text: string; traceId: string };
  say: { text: string };
  /** More of the answer, or all of it anew. */
  token: { text: string; reset: boolean };
  block: { block: AnswerBlock };
  notice: { text: string };
  tool_start: TraceStep;
  tool_end: TraceStep;
  draft: { draft: HarnessDraft };
  artifact: { artifact: HarnessArtifact };
  plan: { plan: HarnessPlan };
  plan_update: { plan: HarnessPlan };
  clarify: { request: ClarifyRequest };
  ui: { action: unknown };
  done: { result: HarnessResult };
}

export type HarnessEventType = keyof EventContents;

/** One event of a task; of one type when that is named. */
export type HarnessEvent<Type extends HarnessEventType = HarnessEventType> = {
  [Each in Type]: EventContents[Each] & { type: Each; seq?: number };
}[Type];

const readText = ({ text }: Fields) => ({ text: asText(text) });

/** The value under a name, or null when nothing can be made of it. */
const named = <Name extends string, Value>(name: Name, value: Value | null) =>
  value === null ? null : ({ [name]: value } as Record<Name, Value>);

const EVENT_READERS: { readonly [Type in HarnessEventType]: (event: Fields) => EventContents[Type] | null } = {
  phase: ({ text, traceId }) => ({ text: asText(text), traceId: asText(traceId) }),
  say: readText,
  token: ({ text, reset }) => ({ text: asText(text), reset: reset === true }),
  block: ({ block }) => named("block", readBlock(block)),
  notice: readText,
  tool_start: readTraceStep,
  tool_end: readTraceStep,
  draft: ({ draft }) => named("draft", readDraft(draft)),
  artifact: ({ artifact }) => named("artifact", readArtifact(artifact)),
  plan: ({ plan }) => named("plan", readPlan(plan)),
  plan_update: ({ plan }) => named("plan", readPlan(plan)),
  clarify: ({ request }) => named("request", readClarify(request)),
  ui: ({ action }) => ({ action }),
  done: ({ result }) => (isPlainObject(result) ? { result: readHarnessResult(result) } : null),
};

const isEventType = (type: unknown): type is HarnessEventType =>
  typeof type === "string" && Object.hasOwn(EVENT_READERS, type);

/** Null for an event that tells nothing this program could use. */
export function readHarnessEvent(event: Fields): HarnessEvent | null {
  const { type, seq } = event;
  const contents = isEventType(type) && EVENT_READERS[type](event);
  return contents ? ({ ...contents, type, seq: asNumber(seq) } as HarnessEvent) : null;
}
