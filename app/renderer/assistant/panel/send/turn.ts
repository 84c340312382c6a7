import type { KnowledgeReply } from "../../answers/askOptions";
import type { FileProgress } from "../../tasks/files/analyzeFiles";
import type { Panel } from "../panel";

/** A question on its way to whoever answers it. */
export interface Turn {
  panel: Panel;
  question: string;
  /** What the user wrote of it; empty when only files came. */
  typed: string;
  files: readonly File[];
  /** The id of the message that shows the question. */
  messageId: string;
  /** The answers to what an earlier answer wanted to know. */
  kbReply?: KnowledgeReply;
  /** False once the conversation went on without an answer: whatever comes now is dropped. */
  isCurrent(): boolean;
  /** Ends with that, too: nothing is read or sent for an answer that nobody waits for. */
  signal: AbortSignal;
  /** Tells the user what is being done. */
  tell(text: string): void;
  tellFile(progress: FileProgress): void;
}

/** Answers the question, or leaves it to the next one with false. */
export type Step = (turn: Turn) => boolean | Promise<boolean>;
