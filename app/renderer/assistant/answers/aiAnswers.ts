import { describeAiFailure } from "../../cloud/ai/aiFailure";
import type { AiAnswer } from "../../cloud/ai/aiOperations";
import type { AssistantReply } from "./assistantReply";

// What all answers have in common that ask the service first, and can do without it.

/** What every question to the service carries. */
export interface AiRequest {
  /** The title of the open page. */
  page: string;
  deviceTag: string;
  /** What the conversation is about. */
  context?: string;
}

/** Who an answer of the service comes from. */
export const answerSource = ({ source }: AiAnswer): "ai" | "cache" => (source === "cache" ? "cache" : "ai");

/** Why an answer of this computer stands in for the service's. */
export const aiFailureNote = (error: unknown) =>
  describeAiFailure(
    error,
    {
      local: "本地版不联网，以下用本地帮助回答。",
      offline: "连不上服务器，以下先用本地帮助回答。",
      disabled: "AI 助手还没在服务端开启，以下先用本地帮助回答。",
      down: "助手暂时不可用，以下先用本地帮助回答。",
      fault: "助手暂时不可用，以下先用本地帮助回答。",
    },
    (message) => `助手暂时不可用（${message}），以下先用本地帮助回答。`,
  );

/** An answer that opens no page, with what goes with it. */
export const replyWith = (answer: string, more: Partial<AssistantReply> = {}): AssistantReply => ({
  answer,
  route: "",
  hint: "",
  followups: [],
  source: "local",
  ...more,
});

/** 华兴付了500, where several have that name: each of the answers offered is the whole sentence. */
export const askWhich = (typed: string, { text, meant }: { text: string; meant: readonly string[] }) =>
  replyWith(`「${text}」有 ${meant.length} 个：${meant.join("、")}。是哪一个？`, {
    followups: meant.slice(0, 4).map((each) => typed.replace(text, () => each)),
  });
