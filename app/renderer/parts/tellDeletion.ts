import { findCountedChange, type MoneyRecord } from "../core/countedMoney";
import type { Account } from "../core/records/money";
import { tellSums } from "./useCountedQuestion";

/** What the accounts hold more, or less, once a record is deleted; empty when it moves no money. */
export function tellDeletion(
  record: MoneyRecord,
  { accounts, isOwner }: { accounts: readonly Account[]; isOwner: boolean },
): string {
  const { all, moved } = findCountedChange(record, undefined, accounts).usual;
  const told = tellSums(isOwner ? moved : all, accounts);
  return told && `账户余额会跟着变：${told}。`;
}
