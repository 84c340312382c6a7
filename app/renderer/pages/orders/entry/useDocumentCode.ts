import { useEffect, useEffectEvent, useRef, useState } from "react";
import { todayDate } from "../../../core/dates";
import { useApp } from "../../../state/useApp";
import type { DocumentCode } from "./buildOrder";

const ON_ITS_WAY: DocumentCode = { text: "", error: "" };

/** A number and what it was made for: it fits no other day, prefix or shop. */
interface TakenCode {
  text: string;
  madeFor: string;
}

/** The number of an order that nobody tried to save. The next one takes it, so that opening the page uses up none. */
let spare: TakenCode | undefined;

interface DocumentCodeControl {
  code: DocumentCode;
  retry: () => void;
  /** The order is being saved under its number: from now on no other may get it, whatever comes of the save. */
  spend: () => void;
}

/** A number for each new order; one that comes late never reaches the next order. */
export function useDocumentCode(orderId: string, isNew: boolean): DocumentCodeControl {
  const { generateCode, settings, shopId, toast } = useApp();
  const [attempt, setAttempt] = useState(0);
  const [answer, setAnswer] = useState({ orderId: "", code: ON_ITS_WAY });
  const spentBy = useRef("");

  const takeCode = useEffectEvent(async (): Promise<TakenCode> => {
    const { orderPrefix } = settings;
    const day = todayDate();
    const madeFor = [shopId, orderPrefix, day].join();
    const kept = spare;
    spare = undefined;
    return kept?.madeFor === madeFor ? kept : { text: await generateCode(orderPrefix, day), madeFor };
  });
  const tellFailure = useEffectEvent((failure: unknown) => {
    const error = (failure instanceof Error && failure.message) || "取号失败";
    if (attempt > 0) toast(`单据编号生成失败：${error}`, "error");
    setAnswer({ orderId, code: { text: "", error } });
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt fetches again.
  useEffect(() => {
    if (!isNew) return;
    let isWanted = true;
    let taken: TakenCode | undefined;
    takeCode().then(
      (code) => {
        taken = code;
        if (isWanted) setAnswer({ orderId, code: { text: code.text, error: "" } });
        else spare = code;
      },
      (failure) => isWanted && tellFailure(failure),
    );
    return () => {
      isWanted = false;
      if (taken && spentBy.current !== orderId) spare = taken;
    };
  }, [orderId, isNew, attempt]);

  return {
    code: answer.orderId === orderId ? answer.code : ON_ITS_WAY,
    retry: () => {
      setAnswer({ orderId, code: ON_ITS_WAY });
      setAttempt((count) => count + 1);
    },
    spend: () => {
      spentBy.current = orderId;
    },
  };
}
