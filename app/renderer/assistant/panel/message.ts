import { newId } from "../../core/basics/ids";
import type { KnowledgeReply } from "../answers/askOptions";
import type { AssistantReply } from "../answers/assistantReply";
import type { SessionFileKind } from "../answers/fileRecords";
import type { ConversationMessage } from "../tasks/harnessRunner";
import type { ChatImportPreview } from "../tasks/imports/importRecords";
import type { UiPlan } from "../tasks/plans/uiPlan";

/** A file as the question that it came with shows it. */
export interface SentFile {
  name: string;
  /** In bytes. */
  size: number;
  kind: SessionFileKind;
  /** A small picture of it, as a data address. */
  thumb?: string;
  /** A picture itself, to be looked at. It is kept as long as the conversation. */
  original?: File;
}

/** What can be asked once more. */
export interface AskedQuestion {
  /** As it was typed; empty when only files came. */
  question: string;
  files: readonly File[];
  /** The answers to a form that it was. */
  kbReply?: KnowledgeReply;
}

/** An entry of the conversation. */
export interface AssistantMessage extends ConversationMessage {
  answer?: AssistantReply;
  files?: SentFile[];
  /** What was shown or opened for the question. */
  plan?: UiPlan;
  importPreview?: ChatImportPreview;
  /** What to send again after a failure or a stop. */
  retry?: AskedQuestion;
  stopped?: true;
}

export const assistantMessage = (text: string, more: Partial<AssistantMessage> = {}): AssistantMessage => ({
  id: newId("a"),
  role: "assistant",
  text,
  ...more,
});

export const answerMessage = (answer: AssistantReply, more?: Partial<AssistantMessage>) =>
  assistantMessage(answer.answer, { answer, ...more });

export const userMessage = (text: string, files: SentFile[] = []): AssistantMessage => ({
  id: newId("u"),
  role: "user",
  text,
  ...(files.length > 0 && { files }),
});
