import { type RefObject, useRef, useState } from "react";
import { formatMoney } from "../../../core/basics/numbers";
import { trimmed } from "../../../core/basics/texts";
import { ConfirmDialog } from "../../../ui/ConfirmDialog";
import { goToLine } from "../../../ui/goToLine";
import type { DearLine } from "../stockBooking";

/** Asks once before an article gets a cost far above its price. Draw `costQuestion` in the dialog. */
export function useCostQuestion(sheet: RefObject<HTMLElement | null>) {
  const [question, setQuestion] = useState<DearLine & { answer: (isMeant: boolean) => void }>();
  const isAgreed = useRef(false);

  const isCostMeant = (dear: DearLine | undefined): Promise<boolean> =>
    !dear || isAgreed.current ? Promise.resolve(true) : new Promise((answer) => setQuestion({ ...dear, answer }));
  const close = (isMeant: boolean) => {
    setQuestion(undefined);
    isAgreed.current = isMeant;
    question?.answer(isMeant);
  };

  const costQuestion = question && (
    <ConfirmDialog
      title="进价比售价高很多"
      message={
        <>
          <p>{`第 ${question.line + 1} 行「${trimmed(question.item.name)}」进货单价 ${formatMoney(question.item.unitCost)} 元，售价只有 ${formatMoney(question.price)} 元。`}</p>
          <p>买的是纸张、墨粉这类材料，请取消后改货品名称；单价没错，才接着保存：它会成为这个货品的成本价。</p>
        </>
      }
      confirmText="单价没错，保存"
      onConfirm={() => close(true)}
      onCancel={() => {
        close(false);
        // After the dialog has given the focus back
        requestAnimationFrame(() => goToLine(sheet.current, question.line));
      }}
    />
  );
  return { isCostMeant, costQuestion };
}
