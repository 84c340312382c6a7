import type { AssistantReply } from "../../answers/assistantReply";
import {
  recordAssistantTurn,
  type SessionTurn,
  sessionNudgeLevel,
  updateSessionMemory,
} from "../../answers/sessionMemory";
import type { Conversation } from "../conversation";
import { answerMessage, assistantMessage } from "../message";
import type { Turn } from "./turn";

/** Notes what was said, without any record or draft. */
export function noteText({ memory, set }: Conversation, text: string, task?: SessionTurn["task"]): void {
  recordAssistantTurn(memory.current, text, task ?? memory.current.task ?? "guide");
  set({ hintLevel: sessionNudgeLevel(memory.current) });
}

/** Notes what an answer was about, so that the next short question is understood. */
function noteReply(conversation: Conversation, reply: AssistantReply, question: string): void {
  updateSessionMemory(conversation.memory.current, reply, question);
  noteText(conversation, reply.answer);
}

/** Shows the answer at once. */
export function give({ panel: { conversation }, question }: Turn, reply: AssistantReply): true {
  conversation.add(answerMessage(reply));
  noteReply(conversation, reply, question);
  return true;
}

const FRAME_MS = 16;
const SHORTEST_REVEALED = 24;

const prefersStillness = () => globalThis.matchMedia?.("(prefers-reduced-motion: reduce)").matches ?? true;

/** Longer answers appear in larger steps. */
function stepFor({ length }: string): number {
  if (length > 600) return 14;
  return length > 300 ? 10 : 6;
}

/** Shows the answer letter by letter, its cards at the end. */
export async function reveal(turn: Turn, reply: AssistantReply): Promise<true> {
  const { conversation } = turn.panel;
  const { answer: text } = reply;
  if (text.length < SHORTEST_REVEALED || prefersStillness()) return give(turn, reply);
  const message = assistantMessage("");
  conversation.add(message);
  conversation.set({ revealedId: message.id });
  const step = stepFor(text);
  for (let shown = step; shown < text.length; shown += step) {
    conversation.changeMessage(message.id, { text: text.slice(0, shown) });
    await new Promise((resolve) => setTimeout(resolve, FRAME_MS));
    if (!turn.isCurrent()) return true;
  }
  conversation.changeMessage(message.id, { text, answer: reply });
  conversation.set({ revealedId: "" });
  noteReply(conversation, reply, turn.question);
  return true;
}
