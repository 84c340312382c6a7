import type { AssistantReply } from "../answers/assistantReply";
import type { SessionFileKind } from "../tasks/files/fileRecords";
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
}

/** An entry of the conversation. */
export interface AssistantMessage extends ConversationMessage {
  answer?: AssistantReply;
  files?: SentFile[];
  /** What was shown or opened for the question. */
  plan?: UiPlan;
  importPreview?: ChatImportPreview;
  /** What to send again after a failure or a stop. */
  retry?: { question: string; files: File[] };
  stopped?: true;
}
