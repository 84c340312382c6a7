import { type RefObject, useRef, useState } from "react";
import { tellPlaces } from "../core/gifts";
import { ConfirmDialog } from "../ui/ConfirmDialog";
import { goToLine } from "../ui/goToLine";

interface Question {
  /** The places of the lines, from 0. */
  lines: readonly number[];
  /** Nothing has a price. */
  isWhole: boolean;
  answer: (isMeant: boolean) => void;
}

interface Asked {
  /** Of the record on the page, which is asked about once. */
  id: string;
  /** 单, 报价单 or 进货单. */
  record: string;
  /** The column of the prices. */
  price: string;
  sheet: RefObject<HTMLElement | null>;
}

/** Asks before goods without a price are given away. Draw `unpricedQuestion` on the page. */
export function useUnpricedQuestion({ id, record, price, sheet }: Asked) {
  const [question, setQuestion] = useState<Question>();
  const agreed = useRef("");

  /** Whether the record can be saved as it is. */
  const areGiftsMeant = (lines: readonly number[], isWhole: boolean): Promise<boolean> => {
    if (lines.length === 0 || agreed.current === id) return Promise.resolve(true);
    return new Promise((answer) => setQuestion({ lines, isWhole, answer }));
  };
  const close = (isMeant: boolean) => {
    setQuestion(undefined);
    if (isMeant) agreed.current = id;
    question?.answer(isMeant);
  };

  const unpricedQuestion = question && (
    <ConfirmDialog
      title={question.isWhole ? `这张${record}是 0 元` : `有明细没填${price}`}
      message={`${tellPlaces(question.lines)}还没有填${price}。忘了填，请取消后补上；确实不收钱，才接着保存。`}
      confirmText={question.isWhole ? "按 0 元保存" : "不收钱，保存"}
      onConfirm={() => close(true)}
      onCancel={() => {
        close(false);
        // After the dialog has given the focus back
        requestAnimationFrame(() => goToLine(sheet.current, question.lines[0] ?? 0, `[aria-label="${price}"]`));
      }}
    />
  );
  return { areGiftsMeant, unpricedQuestion };
}
