import { useEffect, useState } from "react";
import { accountNameOf } from "../core/accounts";
import { formatMoney, toNumber } from "../core/basics/numbers";
import { type CountedChange, findCountedChange, paidInTime } from "../core/countedMoney";
import type { Money } from "../core/records/common";
import type { Order } from "../core/records/order";
import { useApp } from "../state/useApp";
import { EitherDialog } from "./EitherDialog";

export const tellMoved = (moved: readonly { name: string; amount: Money }[]) =>
  moved.map(({ name, amount }) => `「${name}」${amount < 0 ? "少" : "多"} ${formatMoney(Math.abs(amount))}`).join("，");

function whyChanged(sum: Money): string {
  if (sum > 0) return "填余额以后才收到";
  return sum < 0 ? "现在才退钱，或者当时没算对" : "当时没算对";
}

/** What the user has decided about the balances. */
export interface CountedAnswer<After> {
  /** The order as it is to be saved. */
  order: After;
  /** The balances stay as they are. */
  isKept: boolean;
  /** To be called as soon as the order is saved, or deleted. Never fails: the user is told. */
  settle: () => Promise<void>;
}

export type AskCounted = ReturnType<typeof useCountedQuestion>["askCounted"];

/**
 * Asks, before an old order is corrected, whether balances that were counted since change with it. Draw `countedQuestion`
 * beside whatever saves the order.
 */
export function useCountedQuestion() {
  const { accounts, isOwner, keepBalances, toast } = useApp();
  const [question, setQuestion] = useState<
    CountedChange & { prefersChange: boolean; answer: (keeps?: boolean) => void }
  >();
  // Whoever waits for the answer may outlive the question.
  useEffect(() => () => question?.answer(), [question]);

  /** Opening balances are the owner's to change: whoever takes money could make the books agree with what is left. */
  const findChange = (before?: Order, after?: Order) =>
    isOwner ? findCountedChange(before, after, accounts) : undefined;

  /**
   * Nothing when the user wants to go back. Without an order after it, the one before is deleted. `isOld`: the user has said
   * that the money moved before the count.
   */
  const askCounted = async <After extends Order | undefined>(
    before: Order | undefined,
    after: After,
    isOld = false,
  ): Promise<CountedAnswer<After> | undefined> => {
    const change = findChange(before, after);
    const prefersChange = !isOld && toNumber(change?.sum) > 0;
    const keeps =
      change && (await new Promise<boolean | undefined>((answer) => setQuestion({ ...change, prefersChange, answer })));
    if (change && keeps === undefined) return undefined;
    if (!change || !keeps) return { order: after, isKept: false, settle: async () => {} };
    const names = [...change.moved.keys()].map((id) => `「${accountNameOf(id, accounts)}」`).join("");
    return {
      order: after && (paidInTime(before, after) as After),
      isKept: true,
      settle: () =>
        keepBalances(change.moved, after?.code ?? before?.code ?? "").catch(() =>
          toast(`${names}的余额可能变了：请到「资金账户」核对，不对就改期初余额`, "error"),
        ),
    };
  };
  const close = (keeps?: boolean) => {
    setQuestion(undefined);
    question?.answer(keeps);
  };

  const tell = (moved: ReadonlyMap<string, Money>) =>
    tellMoved([...moved].map(([id, amount]) => ({ name: accountNameOf(id, accounts), amount })));

  const countedQuestion = question && (
    <EitherDialog
      title="账户余额要跟着变吗？"
      choices={[
        ["余额跟着变", false],
        ["余额不变", true],
      ]}
      prefersFirst={question.prefersChange}
      onChoose={close}
      onCancel={() => close()}
    >
      <p>{`这是旧单，${question.countedOn} 填账户余额时已经有了。`}</p>
      <p>
        <b>余额不变</b>
        {question.sum > 0 ? "：当时钱已经在账户里，现在只是补记。" : "：当时填的余额是对的，现在只是更正旧单。"}
      </p>
      <p>
        <b>余额跟着变</b>
        {`：${whyChanged(question.sum)}，${tell(question.moved)}。`}
      </p>
      {question.uncounted.size > 0 && <p>{`另外，${tell(question.uncounted)}，选哪个都一样。`}</p>}
    </EitherDialog>
  );
  return { isCounted: (before?: Order, after?: Order) => !!findChange(before, after), askCounted, countedQuestion };
}
