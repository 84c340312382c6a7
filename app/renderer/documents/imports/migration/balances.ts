import { missingAccountName } from "../../../core/accounts";
import { assignedLedger } from "../../../core/assignAccounts";
import { formatFixed, roundMoney, toNumber } from "../../../core/basics/numbers";
import { findDefaultAccountId, flowsOf } from "../../../core/cashFlow";
import { countOfDay } from "../../../core/countedMoney";
import type { DateText } from "../../../core/records/common";
import type { Account } from "../../../core/records/money";
import { UNASSIGNED_ACCOUNT_ID } from "../../../core/vocabulary";
import { keyOf, parseImportPayMethod } from "./cells";
import type { RowParser } from "./preview";
import type { ImportRow } from "./rows";
import { watchOpenings } from "./unreadMoney";

/**
 * Sets the opening balance of each account so that the account held on its day what the row says. That holds the money of
 * old orders without an account too: the import assigns these first, or they would be added to the balance later.
 */
export const parseAccountBalances: RowParser = function* (build) {
  const { preview, context, now, today, openingDate, fail, skip, warn } = build;
  const ledger = assignedLedger(context.ledger, context.orders, context.purchases, context.accounts);
  // What is in the drawer today was counted together with money for an order that is dated ahead.
  const flowsUntil = (date: DateText, id: string) => flowsOf(id, ledger, date < today ? date : undefined);
  const rows = [...build.rows];
  const findAccount = createAccountFinder(rows, context.accounts);
  const unreadMoney = watchOpenings(build);
  for (const row of rows) {
    yield;
    const emptiness = row.findEmptiness();
    const name = row.text("name");
    const balance = row.numberOrNone("balance");
    if (emptiness) {
      skip(row, emptiness);
      continue;
    }
    if (name === "") {
      fail(row, "没有账户名称，已跳过");
      continue;
    }
    if (balance === undefined) {
      const text = row.text("balance");
      fail(row, `账户「${name}」的余额${text ? `「${text}」不是数字` : "没有填"}，已跳过`);
      continue;
    }
    const account = findAccount(name);
    if (!account) {
      fail(row, `没有找到账户「${name}」，请先在资金账户里建好`);
      continue;
    }
    if (preview.accountBefore.some(({ id }) => id === account.id)) {
      warn(row, `账户「${account.name}」在文件里不止一行，只有最后一行的余额算数，请核对`);
    }
    const { id, openingBalance: beforeOpening, openingDate: dateBefore, keptMoney, countedAt, updatedAt } = account;
    const target = unreadMoney.leftOf(row, balance);
    const date = row.date("date", openingDate);
    const flowSum = flowsUntil(date, id);
    const laterSum = roundMoney(flowsOf(id, ledger) - flowSum);
    const nextOpening = roundMoney(target - flowSum);
    const before = { id, openingBalance: beforeOpening, openingDate: dateBefore, keptMoney, countedAt, updatedAt };
    preview.accountBefore.push(before);
    const countOf = { openingDate: date, countedAt: countOfDay(date, now), updatedAt: now };
    preview.accounts.push({ ...account, openingBalance: nextOpening, ...countOf });
    preview.accountTargets.push({ id, name: account.name, target, flowSum, beforeOpening, nextOpening });
    const [wanted, moved, opening] = [target, flowSum, nextOpening].map((amount) => formatFixed(amount));
    const later = formatFixed(laterSum);
    const current = formatFixed(roundMoney(target + laterSum));
    const called = account.name.trim() === name ? name : `${name}」→「${account.name}`;
    preview.warnings.push(
      laterSum === 0
        ? `账户「${called}」：目标余额 ${wanted}，导入流水合计 ${moved} → 期初 ${opening}`
        : `账户「${called}」：${date} 的余额 ${wanted}，加上之后的流水 ${later}，现在是 ${current}；「${wanted}」是今天的余额，就把期初日期改成今天，再预演一次`,
    );
    preview.stats.created++;
  }
  preview.warnings.unshift(...unreadMoney.tell());
  const isUnassigned = ({ id }: { id: string }) => id === UNASSIGNED_ACCOUNT_ID;
  const counted = toNumber(context.accounts.find(isUnassigned)?.openingBalance);
  const unassigned = roundMoney(counted + flowsUntil(openingDate, UNASSIGNED_ACCOUNT_ID));
  if (unassigned === 0 || preview.accountBefore.some(isUnassigned)) return;
  const name = missingAccountName(UNASSIGNED_ACCOUNT_ID);
  // A shop without that account has this money in no balance until somebody chooses one for it.
  const row = context.accounts.some(isUnassigned) ? `，或在表里加一行「${name}」填 0` : "";
  preview.warnings.unshift(
    `「${name}」里还有 ${formatFixed(unassigned)} 元看不出进了哪个账户，会在这些余额之外再算一遍：请先给这些单据选好资金账户，再导入余额${row}`,
  );
};

/** By the equal name, else by a similar one that no other row of the file means. */
function createAccountFinder(rows: readonly ImportRow[], stored: readonly Account[]) {
  const accounts = stored.filter(({ name }) => keyOf(name) !== "");
  const equal = (name: string) => accounts.find((account) => account.name.trim() === name);
  /** Account id to the name that has it. */
  const owners = new Map(
    rows.flatMap((row): [string, string][] => {
      const account = equal(row.text("name"));
      return account ? [[account.id, row.text("name")]] : [];
    }),
  );
  return (name: string): Account | undefined => {
    const isFree = ({ id }: Account) => (owners.get(id) ?? name) === name;
    const isSimilar = (account: Account) => account.name.includes(name) || name.includes(account.name.trim());
    // 银行卡 is the account on which orders that were paid so are booked.
    const usual = findDefaultAccountId(parseImportPayMethod(name), accounts);
    const found =
      equal(name) ??
      accounts.find((account) => isFree(account) && isSimilar(account)) ??
      accounts.find((account) => isFree(account) && account.id === usual);
    if (found) owners.set(found.id, name);
    return found;
  };
}
