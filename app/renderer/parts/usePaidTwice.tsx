import { useState } from "react";
import { formatMoney } from "../core/basics/numbers";
import type { Money } from "../core/records/common";
import { EitherDialog } from "./EitherDialog";

interface PaidTwice {
  /** What others have entered, in words. */
  told: string;
  theirs: Money;
  /** What was typed here. */
  mine: Money;
  /** Enters that, too. */
  onOther: () => void;
}

/**
 * Asks whether money that two people have entered on the same bill was paid once or twice, and before the next save again
 * where the user has not said so. Draw `paidTwiceQuestion`.
 */
export function usePaidTwice(recordId: string) {
  const [asked, setAsked] = useState<PaidTwice & { recordId: string; isOpen: boolean }>();
  const question = asked?.recordId === recordId ? asked : undefined;
  const askPaidTwice = (paid: PaidTwice) =>
    paid.theirs > 0 ? setAsked({ ...paid, recordId, isOpen: true }) : paid.onOther();
  const paidTwiceQuestion = question?.isOpen && (
    <EitherDialog
      title="是同一笔钱吗？"
      choices={[
        ["不是，都记上", true],
        ["是同一笔", false],
      ]}
      prefersFirst={question.mine !== question.theirs}
      onChoose={(isOther) => {
        if (isOther) question.onOther();
        setAsked(undefined);
      }}
      onCancel={() => setAsked({ ...question, isOpen: false })}
    >
      {`${question.told}，你填了 ${formatMoney(question.mine)}。`}
    </EitherDialog>
  );
  return {
    askPaidTwice,
    /** Puts the question that is still open, if any. */
    askAgain: () => {
      if (question) askPaidTwice(question);
      return question !== undefined;
    },
    paidTwiceQuestion,
  };
}
