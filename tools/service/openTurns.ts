import { isPlainObject } from "../../app/renderer/core/basics/values";
import { type Fields, text } from "./input";
import { Refusal } from "./refusal";
import type { HarnessSession } from "./state";

// What a turn leaves open, a form to fill in or a paused task, can be gone on with once and for a while.

/** Notes what the result of a turn leaves open; what was open before is over. */
export function leaveOpen(session: HarnessSession, { clarify, resumeTicket }: Fields, openMs: number) {
  session.open = {
    until: Date.now() + openMs,
    form: isPlainObject(clarify) ? clarify : undefined,
    ticket: typeof resumeTicket === "string" ? resumeTicket : undefined,
  };
}

export function acceptTicket(session: HarnessSession, ticket: string) {
  const { open } = session;
  if (!open || open.ticket !== ticket || open.until <= Date.now()) {
    throw new Refusal(410, "resume_expired", "任务清单已过期，请重新提问");
  }
  open.ticket = undefined;
}

export function acceptForm(session: HarnessSession, answer: Fields) {
  const id = text(answer, "clarifyId");
  const { open, usedForms = [] } = session;
  if (usedForms.includes(id)) throw new Refusal(409, "clarify_used", "这次澄清已经提交过了");
  if (!open?.form || open.form.clarifyId !== id || open.until <= Date.now()) {
    throw new Refusal(410, "clarify_expired", "澄清已过期，请重新提问");
  }
  if (answer.action !== "skip_all" && !isFilledIn(open.form, answer)) {
    throw new Refusal(400, "clarify_invalid", "澄清内容没通过校验");
  }
  session.usedForms = [...usedForms, id];
  open.form = undefined;
}

const recordsOf = (value: unknown): Fields[] => (Array.isArray(value) ? value.filter(isPlainObject) : []);

/** Whether every box that must be filled in is, and every number lies within its limits. */
function isFilledIn(form: Fields, { answers }: Fields): boolean {
  const given = new Map(recordsOf(answers).map((answer) => [answer.key, answer]));
  return recordsOf(form.slots).every(({ key, kind, required, allowSkip, constraints }) => {
    const { value = "", skipped } = given.get(key) ?? {};
    if (skipped && allowSkip) return true;
    if (value === "") return !required;
    const { min = -Infinity, max = Infinity } = (constraints ?? {}) as { min?: number; max?: number };
    return kind !== "number" || (Number(value) >= min && Number(value) <= max);
  });
}
