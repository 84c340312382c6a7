import { asObject, asText } from "../../core/basics/values";
import { labelOf } from "../../core/vocabulary";

// What the user reads when a task did not come to its end.

/** A question of its own, a paused task gone on with, or the answers to a form. */
export type TurnKind = "question" | "resume" | "clarify";

export const STOPPED_TEXT = "已停止这次任务。";

export const codeOf = (error: unknown) => asText(asObject(error).code);

interface UnfinishedTexts {
  /** In place of an answer. */
  text: string;
  error: string;
  /** The answers to the form may be handed in again. */
  canRefill?: boolean;
}

const same = (text: string, canRefill?: boolean): UnfinishedTexts => ({ text, error: text, canRefill });

const STOPPED = same(STOPPED_TEXT);
const PLAN_EXPIRED = { text: "这一步的任务清单已过期，请重新提问。", error: "任务清单已过期" };
const FORM_EXPIRED = same("澄清已过期，请重新提问。");

const TEXTS: Readonly<Record<TurnKind, Readonly<Record<string, UnfinishedTexts>>>> = {
  question: { aborted: STOPPED },
  resume: { aborted: STOPPED, resume_expired: PLAN_EXPIRED, session_expired: PLAN_EXPIRED },
  clarify: {
    aborted: same(STOPPED_TEXT, true),
    clarify_expired: FORM_EXPIRED,
    session_expired: FORM_EXPIRED,
    resume_expired: PLAN_EXPIRED,
    clarify_used: same("这次澄清已失效，请重新提问。"),
    clarify_invalid: same("澄清内容没通过校验，请重新填写。", true),
  },
};

/** Null when nothing is left of the task, and the question is better answered another way. */
export function unfinishedTexts(code: string, kind: TurnKind, hasProduced: boolean): UnfinishedTexts | null {
  const known = Object.hasOwn(TEXTS[kind], code) && TEXTS[kind][code];
  if (known) return known;
  if (kind === "clarify") return same("这次没能继续澄清，请重新提问。", true);
  if (!hasProduced) return null;
  return { text: "网络断了，这次已经生成的草稿 / 文件还在下面；可以重试，或直接用普通问答。", error: "网络中断" };
}

const HINTS: Readonly<Record<string, string>> = {
  harness_throttled: "今天的智能查询额度用完了，Wrenna已自动改用普通问答；明天自动恢复。",
  harness_disabled: "这项查询暂不可用，Wrenna已自动改用普通问答。",
};

/** Why the question is answered the usual way. */
export const fallbackHint = (code: string) => labelOf(HINTS, code, "这次没查完，Wrenna已自动改用普通问答。");
