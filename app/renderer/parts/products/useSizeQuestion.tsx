/*
 * Holds a save back until the user has answered for doubtful sizes. `areSizesRight` puts the
 * doubts and its promise's resolver into state, the modal is drawn from that state, and `close`
 * settles the promise. Only the confirming button gives true. Cancelling and correcting both give
 * false, so corrected lines reach `onCorrect` and the user has to save again.
 */
import { useState } from "react";
import { formatMoney, formatQty } from "../../core/basics/numbers";
import type { Money } from "../../core/records/common";
import { findSizeDoubts, type SizeDoubt } from "../../core/sizes";
import { Button } from "../../ui/Button";
import { onFirstPress } from "../../ui/firstPress";
import { Modal } from "../../ui/Modal";
import { SIZE_RULE } from "./SizeHint";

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

export interface CorrectedSize {
  /** The line's place, from 0. */
  index: number;
  fields: { qtyExpr: string; unit: string };
}

/** Asks before a poster of 60*90 centimetres is saved as one of 5,400 square metres. Draw `sizeQuestion` on the page. */
export function useSizeQuestion(onCorrect: (sizes: readonly CorrectedSize[]) => void) {
  const [question, setQuestion] = useState<Question>();

  /** Whether the lines can be saved as they are. */
  const areSizesRight = (lines: readonly SizedLine[], stored?: readonly SizedLine[]): Promise<boolean> => {
    const doubts = findSizeDoubts(lines, stored);
    if (doubts.length === 0) return Promise.resolve(true);
    // The promise stays pending while the modal is open. The lines are kept with their doubts, so
    // each index still points at the line that was checked.
    return new Promise((answer) => setQuestion({ lines, doubts, answer }));
  };
  const close = (isRight: boolean) => {
    setQuestion(undefined);
    // `question` is this render's value, so it still holds the resolver after the state was
    // cleared.
    question?.answer(isRight);
  };
  const { doubts = [], lines = [] } = question ?? {};
  const correct = (wanted: string) => {
    onCorrect(
      doubts.flatMap(({ index, sizes, unit }) => {
        // An empty `wanted` matches no unit, so each doubt takes its first size. So does a doubt
        // that does not offer the chosen unit.
        const size = sizes.find((each) => each.unit === wanted) ?? sizes[0];
        // A doubt without sizes is left out, and its line stays as typed.
        return size ? [{ index, fields: { qtyExpr: size.qtyExpr, unit } }] : [];
      }),
    );
    close(false);
  };
  const units = [...new Set(doubts.flatMap(({ sizes }) => sizes.map(({ unit }) => unit)))];
  const canCorrect = units.length > 0;
  // One doubt with two readings is enough to offer a button for each unit. If each doubt has a
  // single reading but the units differ, one button corrects each line by its own.
  const isOpen = doubts.some(({ sizes }) => sizes.length > 1);

  const sizeQuestion = question && (
    <Modal
      title="这里填的尺寸对吗？"
      size="narrow"
      onClose={() => close(false)}
      footer={
        <>
          <Button data-focus-first onClick={() => close(false)}>
            {canCorrect ? "取消" : "回去改"}
          </Button>
          <Button onClick={onFirstPress(() => close(true))}>对，保存</Button>
          {isOpen || units.length === 1
            ? units.map((unit) => (
                <Button key={unit} kind={isOpen ? undefined : "primary"} onClick={onFirstPress(() => correct(unit))}>
                  {isOpen ? `是${unit}` : `是${unit}，改过来`}
                </Button>
              ))
            : canCorrect && (
                <Button kind="primary" onClick={onFirstPress(() => correct(""))}>
                  不对，改过来
                </Button>
              )}
        </>
      }
    >
      <div className="modal-message">
        {doubts.map(({ index, sizes, unit }) => {
          const line = lines[index] as SizedLine;
          const ways = sizes.map((size) => `是${size.unit}就改成 ${size.qtyExpr} ${unit}`);
          return (
            <p key={index}>
              {`第 ${index + 1} 行「${line.name}」填的是 ${line.qtyExpr}，算成 ${formatQty(line.qty)} ${line.unit}、`}
              <b>{formatMoney(line.amount)}</b>
              {` 元。${ways.length > 0 ? `${ways.join("，")}。` : SIZE_RULE}`}
            </p>
          );
        })}
        {canCorrect && <p>改过来以后，请核对金额再保存。</p>}
      </div>
    </Modal>
  );
  return { areSizesRight, sizeQuestion };
}
