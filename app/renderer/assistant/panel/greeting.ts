/*
 * Builds the message that opens a conversation and later knows it by its fixed id alone, so the
 * wording can differ by device without affecting the test. An empty list also counts as untouched,
 * because every() holds for it.
 */
import { replyWith } from "../answers/aiAnswers";
import type { AssistantMessage } from "./message";

const GREETING_TEXT = "你好，我是店内助手Wrenna。问我「某某在哪弄」，我告诉你点哪颗按钮，还能直接带你去。";

const DESKTOP_GREETING_TEXT = [
  "老板，我是店里的AI助手Wrenna，以后想问啥直接跟我说。",
  "你只管发话，我负责跑腿。开单记账、建档改价这类会落到账本的操作，我都会先把计划列清楚，你点「生成草稿」带入页面、核对保存才动数据；查账只读，不碰你的账。",
].join("\n");

const GREETING_ID = "greeting";

/** Opens every conversation. */
export const greetingMessage = (desktop: boolean): AssistantMessage => ({
  id: GREETING_ID,
  role: "assistant",
  text: desktop ? DESKTOP_GREETING_TEXT : GREETING_TEXT,
  answer: replyWith(""),
});

export const isGreeting = ({ id }: Pick<AssistantMessage, "id">) => id === GREETING_ID;

/** Nobody has said anything yet. */
export const isUntouched = (messages: readonly AssistantMessage[]) => messages.every(isGreeting);
