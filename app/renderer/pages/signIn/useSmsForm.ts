import { type ChangeEvent, useRef, useState } from "react";
import type { CodeRequestAnswer } from "../../cloud/serverOperations";
import { messageOr, toAccount } from "../../core/basics/texts";
import { useCountdown } from "../../ui/useCountdown";

/** What is wrong with a form, and in which field. */
export interface Fault<Draft> {
  field: keyof Draft & string;
  message: string;
}

interface SmsFormOptions<Draft> {
  empty: Draft;
  request: (phone: string) => Promise<CodeRequestAnswer>;
  resendSeconds: number;
}

/** The state of a form that is confirmed with a code by text message. Its controls carry the names of the draft's fields. */
export function useSmsForm<Draft extends { phone: string; code: string }>({
  empty,
  request,
  resendSeconds,
}: SmsFormOptions<Draft>) {
  const form = useRef<HTMLFormElement>(null);
  const [draft, setDraft] = useState(empty);
  const [error, setError] = useState("");
  const [info, setInfo] = useState("");
  const [busy, setBusy] = useState<"" | "code" | "submit">("");
  /** Until another code may be asked for. */
  const [secondsLeft, startCountdown] = useCountdown();

  const edit = (change: Partial<Draft>) => setDraft((current) => ({ ...current, ...change }));

  /** Ties a text box to a field of the draft; `keep` says what stays of a typed text. */
  const bind = (name: keyof Draft & string, keep = (text: string) => text) => ({
    name,
    value: String(draft[name]),
    onChange: (event: ChangeEvent<HTMLInputElement>) =>
      edit({ [name]: keep(event.target.value) } as unknown as Partial<Draft>),
  });

  /** Says what is wrong and goes there. */
  const refuse = ({ field, message }: Fault<Draft>) => {
    setError(message);
    const boxes = `input[name=${field}], fieldset[name=${field}] :is(input, select):enabled`;
    const controls = Array.from(form.current?.querySelectorAll<HTMLInputElement | HTMLSelectElement>(boxes) ?? []);
    (controls.find(({ value }) => value === "") ?? controls[0])?.focus();
  };

  /** Does what a button of the form stands for. The service's own sentence says why it failed, else the given one. */
  const run = async (task: "code" | "submit", action: () => Promise<void>, failure: string) => {
    setBusy(task);
    setError("");
    try {
      await action();
    } catch (reason) {
      setError(messageOr(reason, failure));
    }
    setBusy("");
  };

  const sendCode = (onSent?: () => void) =>
    run(
      "code",
      async () => {
        const { devCode } = await request(toAccount(draft.phone));
        startCountdown(resendSeconds);
        setInfo(devCode ? `本机联调：短信通道是桩模式，验证码已自动填入（${devCode}）` : "验证码已发送，5 分钟内有效");
        if (devCode) edit({ code: devCode } as Partial<Draft>);
        // The pressed button is disabled by now. Whoever went on to another field stays there.
        if (!document.activeElement?.matches("input, select")) {
          form.current?.querySelector<HTMLElement>("input[name=code]")?.focus();
        }
        onSent?.();
      },
      "发送失败，请稍后再试",
    );

  return { form, draft, error, info, busy, secondsLeft, edit, bind, refuse, run, sendCode };
}
