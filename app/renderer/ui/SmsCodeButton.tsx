import { useState } from "react";
import { Button } from "./Button";
import { useCountdown } from "./useCountdown";

const RESEND_SECONDS = 60;

interface SmsCodeButtonProps {
  /** Sends the code. When it fails, it has told the user itself. */
  onRequest: () => Promise<unknown>;
  disabled?: boolean;
}

/** Asks for a code by text message; the next one can be asked for a minute later. */
export function SmsCodeButton({ onRequest, disabled = false }: SmsCodeButtonProps) {
  const [secondsLeft, startCountdown] = useCountdown();
  const [requesting, setRequesting] = useState(false);

  const request = async () => {
    setRequesting(true);
    try {
      await onRequest();
      startCountdown(RESEND_SECONDS);
    } catch {
      // No code is on its way: the user may ask again at once.
    } finally {
      setRequesting(false);
    }
  };

  const counting = secondsLeft > 0;
  const waiting = counting ? `${secondsLeft} 秒后重发` : "获取验证码";
  return (
    <Button disabled={disabled || requesting || counting} onClick={request}>
      {requesting ? "正在发送..." : waiting}
    </Button>
  );
}
