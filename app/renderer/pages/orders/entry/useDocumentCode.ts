import { useEffect, useEffectEvent, useState } from "react";
import { todayDate } from "../../../core/dates";
import { useApp } from "../../../state/useApp";
import type { DocumentCode } from "./buildOrder";

const ON_ITS_WAY: DocumentCode = { text: "", error: "" };

/** Fetches a number for each new order; a number that comes late never reaches the next one. */
export function useDocumentCode(orderId: string, isNew: boolean): { code: DocumentCode; retry: () => void } {
  const { generateCode, settings, toast } = useApp();
  const [attempt, setAttempt] = useState(0);
  const [answer, setAnswer] = useState({ orderId: "", code: ON_ITS_WAY });

  const fetchCode = useEffectEvent(async (): Promise<DocumentCode> => {
    try {
      return { text: await generateCode(settings.orderPrefix, todayDate()), error: "" };
    } catch (failure) {
      const error = (failure instanceof Error && failure.message) || "取号失败";
      if (attempt > 0) toast(`单据编号生成失败：${error}`, "error");
      return { text: "", error };
    }
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt fetches again.
  useEffect(() => {
    if (!isNew) return;
    let isWanted = true;
    fetchCode().then((code) => isWanted && setAnswer({ orderId, code }));
    return () => {
      isWanted = false;
    };
  }, [orderId, isNew, attempt]);

  const retry = () => {
    setAnswer({ orderId, code: ON_ITS_WAY });
    setAttempt((count) => count + 1);
  };
  return { code: answer.orderId === orderId ? answer.code : ON_ITS_WAY, retry };
}
