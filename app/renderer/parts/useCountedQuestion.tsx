import { useEffect, useState } from "react";
import { accountNameOf } from "../core/accounts";
import { formatMoney } from "../core/basics/numbers";
import { type CountedChange, findCountedChange, type MoneyRecord } from "../core/countedMoney";
import type { Money } from "../core/records/common";
import { useApp } from "../state/useApp";
import { EitherDialog } from "./EitherDialog";

export const tellMoved = (moved: readonly { name: string; amount: Money }[]) =>
  moved.map(({ name, amount }) => `「${name}」${amount < 0 ? "少" : "多"} ${formatMoney(Math.abs(amount))}`).join("，");

/** What the user has decided about the balances. */
export interface CountedAnswer<After> {
  /** The record as it is to be saved. */
  record: After;
  /** The balances stay as they are. */
  isKept: boolean;
  /** To be called as soon as the record is saved, or deleted. Never fails: the user is told. */
  settle: () => Promise<void>;
}

export type AskCounted = ReturnType<typeof useCountedQuestion>["askCounted"];

/** As the log calls it. A new booking has no number yet. */
function nameOf(record: MoneyRecord | null | undefined): string {
  if (!record) return "";
  if ("code" in record) return record.code || ("category" in record ? record.category : "");
  return `${record.customerName}预存`;
}

/**
 * Asks, before money of earlier days is entered, corrected or deleted, whether balances that were counted since change with
 * it. Draw `countedQuestion` beside whatever saves the record.
 */
export function useCountedQuestion() {
  const { accounts, isOwner, keepBalances, toast } = useApp();
  const [question, setQuestion] = useState<CountedChange & { answer: (keeps?: boolean) => void }>();
  // Whoever waits for the answer may outlive the question.
  useEffect(() => () => question?.answer(), [question]);

  const tell = (moved: ReadonlyMap<string, Money>) =>
    tellMoved([...moved].map(([id, amount]) => ({ name: accountNameOf(id, accounts), amount })));

  /**
   * Nothing when the user wants to go back. Without a record after it, the one before is deleted. `isDated`: the user has said
   * on which day an order was paid.
   */
  const askCounted = async <After extends MoneyRecord | undefined>(
    before: MoneyRecord | null | undefined,
    after: After,
    isDated?: boolean,
  ): Promise<CountedAnswer<After> | undefined> => {
    const change = findCountedChange(before, after, accounts, { isDated });
    if (change && !isOwner) {
      // Opening balances are the owner's to change: whoever takes money could make the books agree with what is left.
      const told = `${tell(change.moved)}。这是 ${change.countedOn} 填账户余额以前的账：余额不该变的话，请告诉店长`;
      const settle = async () => (change.isOfToday ? undefined : toast(told, "info"));
      return { record: after, isKept: false, settle };
    }
    const keeps = change && (await new Promise<boolean | undefined>((answer) => setQuestion({ ...change, answer })));
    if (change && keeps === undefined) return undefined;
    if (!change || !keeps) return { record: after, isKept: false, settle: async () => {} };
    const names = [...change.moved.keys()].map((id) => `「${accountNameOf(id, accounts)}」`).join("");
    return {
      record: change.kept,
      isKept: true,
      settle: () =>
        keepBalances(change.moved, nameOf(after ?? before)).catch(() =>
          toast(`${names}的余额可能变了：请到「资金账户」核对，不对就改期初余额`, "error"),
        ),
    };
  };

  /** Saves or deletes a record once that is answered. Gives false when the user wants to go back. */
  const withCounted = async (
    before: MoneyRecord | null | undefined,
    after: MoneyRecord | undefined,
    work: () => Promise<unknown>,
  ): Promise<boolean> => {
    const answered = await askCounted(before, after);
    if (!answered) return false;
    await work();
    await answered.settle();
    return true;
  };

  const close = (keeps?: boolean) => {
    setQuestion(undefined);
    question?.answer(keeps);
  };

  const countedQuestion = question && (
    <EitherDialog
      title="账户余额要跟着变吗？"
      choices={[
        ["余额跟着变", false],
        ["余额不变", true],
      ]}
      prefersFirst={question.isOfToday}
      onChoose={close}
      onCancel={() => close()}
    >
      <p>{`这是 ${question.countedOn} 填账户余额以前的账。`}</p>
      <p>
        <b>余额不变</b>：现在没有收钱，也没有付钱，只是补记或更正。
      </p>
      <p>
        <b>余额跟着变</b>
        {`：钱是填余额以后才收付的，或者当时没算对。${tell(question.moved)}。`}
      </p>
      {question.uncounted.size > 0 && <p>{`另外，${tell(question.uncounted)}，选哪个都一样。`}</p>}
    </EitherDialog>
  );
  /** Whether there is something to ask. */
  const isCounted = (before: MoneyRecord | undefined, after?: MoneyRecord) =>
    isOwner && findCountedChange(before, after, accounts) !== undefined;
  return { isCounted, askCounted, withCounted, countedQuestion };
}
