import { useEffect, useState } from "react";
import type { CodeRequestAnswer } from "../serverOperations";

/** Asks for a code by text message, says that it is on its way and counts the seconds until the next may be asked for. */
export function useSmsCode(request: (phone: string) => Promise<CodeRequestAnswer>, resendSeconds: number) {
  const [secondsLeft, setSecondsLeft] = useState(0);
  const [info, setInfo] = useState("");

  useEffect(() => {
    if (secondsLeft === 0) return;
    const timer = setTimeout(() => setSecondsLeft(secondsLeft - 1), 1000);
    return () => clearTimeout(timer);
  }, [secondsLeft]);

  /** Gives the code itself when the service tells it. Fails as the request does. */
  const requestCode = async (phone: string): Promise<string | undefined> => {
    const { devCode } = await request(phone);
    setSecondsLeft(resendSeconds);
    setInfo(devCode ? `本机联调：短信通道是桩模式，验证码已自动填入（${devCode}）` : "验证码已发送，5 分钟内有效");
    return devCode;
  };

  return { secondsLeft, info, requestCode };
}
