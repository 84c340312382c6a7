import { useEffect, useEffectEvent, useState } from "react";
import { todayDate } from "../../../core/basics/dates";
import { deviceStore } from "../../../core/basics/deviceStore";
import { messageOr } from "../../../core/basics/texts";
import { useApp } from "../../../state/useApp";
import type { DocumentCode } from "./buildOrder";

const ON_ITS_WAY: DocumentCode = { text: "", error: "" };

/**
 * The number of an order that nobody has tried to save yet, and what it was made for: it fits no other day, prefix or shop.
 * The next order takes it, also after a restart, so that looking at the page leaves no gap for the owner to wonder about.
 */
const UNUSED_KEY = "velmora.newOrder.unusedCode";

/** Two orders that are begun one right after the other wait for the same number. */
let onItsWay: { madeFor: string; text: Promise<string> } | undefined;

interface DocumentCodeControl {
  code: DocumentCode;
  retry: () => void;
  /** The order is being saved under its number: from now on no other may get it, whatever comes of the save. */
  spend: () => void;
}

/** A number for each new order, unless it has been `tried` under one; a number that comes late never reaches the next order. */
export function useDocumentCode(orderId: string, isNew: boolean, tried = ""): DocumentCodeControl {
  const { generateCode, settings, shopId, offline, isCodeGiven, toast } = useApp();
  const [attempt, setAttempt] = useState(0);
  const { orderPrefix } = settings;
  const day = todayDate();
  const madeFor = [shopId, orderPrefix, day, ""].join();

  const findUnused = (): string => {
    const kept = deviceStore.read(UNUSED_KEY);
    const unused = kept?.startsWith(madeFor) ? kept.slice(madeFor.length) : "";
    // One that was made here, while the service was out of reach, stays out of its numbering.
    const isOfKind = offline || !unused.includes("-");
    // A backup that was read in meanwhile may hold an order of this number.
    return isOfKind && !isCodeGiven(unused) ? unused : "";
  };
  // Mostly there is one: the page shows it from the start and is drawn once.
  const [answer, setAnswer] = useState(() => ({ orderId, code: { text: isNew ? findUnused() : "", error: "" } }));
  const taken = answer.orderId === orderId ? answer.code : ON_ITS_WAY;
  const code = tried ? { text: tried, error: "" } : taken;

  const takeCode = useEffectEvent(async (): Promise<string> => {
    const unused = findUnused();
    if (unused) return unused;
    if (onItsWay?.madeFor !== madeFor) {
      const text = generateCode(orderPrefix, day);
      const request = { madeFor, text };
      onItsWay = request;
      const settle = (code?: string) => {
        if (onItsWay === request) onItsWay = undefined;
        if (code) deviceStore.write(UNUSED_KEY, madeFor + code);
      };
      text.then(settle, () => settle());
    }
    return onItsWay.text;
  });
  const tellFailure = useEffectEvent((failure: unknown) => {
    const error = messageOr(failure, "取号失败");
    if (attempt > 0) toast(`单据编号生成失败：${error}`, "error");
    setAnswer({ orderId, code: { text: "", error } });
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt fetches again.
  useEffect(() => {
    if (!isNew || code.text) return;
    let isWanted = true;
    takeCode().then(
      (text) => isWanted && setAnswer({ orderId, code: { text, error: "" } }),
      (failure) => isWanted && tellFailure(failure),
    );
    return () => {
      isWanted = false;
    };
  }, [orderId, isNew, attempt]);

  return {
    code,
    retry: () => {
      setAnswer({ orderId, code: ON_ITS_WAY });
      setAttempt((count) => count + 1);
    },
    spend: () => isNew && !tried && deviceStore.remove(UNUSED_KEY),
  };
}
