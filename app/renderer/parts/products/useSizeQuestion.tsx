import { useState } from "react";
import { formatMoney, formatQty } from "../../core/basics/numbers";
import type { Money } from "../../core/records/common";
import { findSizeDoubts, type SizeDoubt } from "../../core/sizes";
import { Button } from "../../ui/Button";
import { onFirstPress } from "../../ui/firstPress";
import { Modal } from "../../ui/Modal";

interface SizedLine {
  name: string;
  unit: string;
  qtyExpr?: string;
  qty: number;
  price: Money;
  amount: Money;
}

interface Question {
  lines: readonly SizedLine[];
  doubts: readonly SizeDoubt[];
  answer: (isRight: boolean) => void;
}

/** Asks before a poster of 60*90 centimetres is saved as one of 5,400 square metres. Draw `sizeQuestion` on the page. */
export function useSizeQuestion(onCorrect: (doubts: readonly SizeDoubt[]) => void) {
  const [question, setQuestion] = useState<Question>();

  /** Whether the lines can be saved as they are. */
  const areSizesRight = (lines: readonly SizedLine[], stored?: readonly SizedLine[]): Promise<boolean> => {
    const doubts = findSizeDoubts(lines, stored);
    if (doubts.length === 0) return Promise.resolve(true);
    return new Promise((answer) => setQuestion({ lines, doubts, answer }));
  };
  const close = (isRight: boolean) => {
    setQuestion(undefined);
    question?.answer(isRight);
  };
  const correct = () => {
    if (question) onCorrect(question.doubts);
    close(false);
  };

  const sizeQuestion = question && (
    <Modal
      title="这里填的是厘米吗？"
      size="narrow"
      onClose={() => close(false)}
      footer={
        <>
          <Button data-focus-first onClick={() => close(false)}>
            取消
          </Button>
          <Button onClick={onFirstPress(() => close(true))}>不是，照样保存</Button>
          <Button kind="primary" onClick={onFirstPress(correct)}>
            是厘米，改过来
          </Button>
        </>
      }
    >
      <div className="modal-message">
        {question.doubts.map(({ index, inMetres }) => {
          const { name, qtyExpr, qty, unit, amount } = question.lines[index] as SizedLine;
          return (
            <p key={index}>
              {`第 ${index + 1} 行「${name}」填的是 ${qtyExpr}，算成 ${formatQty(qty)} ${unit}、`}
              <b>{formatMoney(amount)}</b>
              {` 元。是厘米就改成 ${inMetres.qtyExpr} ${inMetres.unit}。`}
            </p>
          );
        })}
        <p>改过来以后，请核对金额再保存。</p>
      </div>
    </Modal>
  );
  return { areSizesRight, sizeQuestion };
}
