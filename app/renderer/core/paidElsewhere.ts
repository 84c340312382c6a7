import { accountNameOf } from "./accounts";
import { formatMoney, roundMoney } from "./basics/numbers";
import { finishJoined, isSame, keepTyped } from "./basics/sameFields";
import { movedMoney } from "./cashFlow";
import { entriesOf, type MoneyRecord } from "./countedMoney";
import type { Money } from "./records/common";
import type { Account, Expense } from "./records/money";
import type { Purchase, PurchaseItem } from "./records/purchasing";
import { MONEY_EPSILON } from "./vocabulary";

// A bill that two people pay at once: what the other one has entered stays, with its account.

/** How a form tells what was paid, and from which account. */
type PaymentFields = Partial<
  Pick<Purchase, "paidAmount" | "payMethod" | "accountId"> & Pick<Expense, "settled" | "amount">
>;

/** The lines of a purchase with what they cost, where two people have changed figures of one. */
function withAmounts<Form extends object>(followed: Form, form: Form, latest: Form): Form {
  const [items, ...known] = [followed, form, latest].map((each) => (each as Partial<Purchase>).items);
  if (!items) return followed;
  const price = (item: PurchaseItem) => ({ ...item, amount: roundMoney(item.qty * item.unitCost) });
  return {
    ...followed,
    items: finishJoined(
      items,
      known.flatMap((lines) => lines ?? []),
      price,
    ),
  };
}

/** `keepTyped`, but for how the record was paid where others have paid it meanwhile. */
export function followOthers<Form extends object>(form: Form, opened: Form, latest: Form): Form {
  const followed = withAmounts(keepTyped(form, opened, latest), form, latest);
  if (!isPaidElsewhere(opened, latest)) return followed;
  const { paidAmount, settled, amount, payMethod, accountId } = latest as PaymentFields;
  // An expense is paid with all that it came to: a sum that is typed here would leave the account as well.
  const paid = settled === undefined ? { paidAmount } : { settled, ...(settled && { amount }) };
  return { ...followed, payMethod, accountId, ...paid };
}

/**
 * What the form was begun with, for a newer copy of its record: what was `sent` before, where the copy has all of it. Then only
 * the answer was lost, and that payment is nobody else's.
 */
export const begunWith = <Form extends object>(opened: Form, sent: Form | undefined, latest: Form): Form =>
  sent && isSame(keepTyped(sent, opened, latest), latest) ? sent : opened;

const paidIn = ({ settled, paidAmount }: PaymentFields) => settled ?? paidAmount;

export const isPaidElsewhere = (opened: object, latest: object) => paidIn(opened) !== paidIn(latest);

/** What to do about an expense that somebody else has paid, or about another bill. */
export function advisePaid(form: object, opened: object, latest: object): string {
  const { settled, amount } = form as PaymentFields;
  if (settled) return "你也付了，就另记一笔";
  const [before, paid] = [opened, latest] as PaymentFields[];
  const isCorrected = paid?.settled && amount !== before?.amount && amount !== paid.amount;
  return isCorrected ? `金额按付的记；实际付了 ${formatMoney(amount)}，就再改一次` : "已算在内";
}

/** Who has paid or taken how much on a record since it was opened, and on which account. */
export function tellPaidElsewhere(opened: MoneyRecord, latest: MoneyRecord, accounts: readonly Account[]): string {
  const [before, after] = [entriesOf(opened), entriesOf(latest)];
  const changed = after.filter(({ id, amount }) => !before.some((entry) => entry.id === id && entry.amount === amount));
  return [...movedMoney(before, after)]
    .map(([accountId, amount]) => {
      const isIn = amount > 0;
      const own = changed.filter((entry) => entry.accountId === accountId && (entry.direction === "in") === isIn);
      // Who has lowered a sum is in no entry.
      const who = own.at(-1)?.operatorName?.split("、").at(-1) || "另一台电脑";
      const sum = `${formatMoney(Math.abs(amount))}（${accountNameOf(accountId, accounts)}）`;
      return `${who}刚${isIn ? "收" : "receivedAmount" in latest ? "退" : "付"}了 ${sum}`;
    })
    .join("，");
}

/** What was typed here as paid, where others have paid as well: it may be the same money, unless theirs went back. */
export function findPaidTwice(opened: Money, typed: Money, latest: Money): { mine: Money; theirs: Money } | undefined {
  const [mine, theirs] = [roundMoney(typed - opened), roundMoney(latest - opened)];
  return mine > MONEY_EPSILON && theirs !== 0 ? { mine, theirs } : undefined;
}
