import { findCountedChange, type MoneyRecord, tellSums } from "../core/countedMoney";
import type { Account } from "../core/records/money";

interface Shop {
  accounts: readonly Account[];
  isOwner: boolean;
}

/** Whether money of a record stays in a balance when the record is deleted: it was counted with it. */
export const isInCount = (record: MoneyRecord, { accounts, isOwner }: Shop): boolean =>
  isOwner && findCountedChange(record, undefined, accounts).usual.kept.size > 0;

/** What the accounts hold more, or less, once a record is deleted or only so much is `left` of it; empty when no money moves. */
export function tellDeletion(record: MoneyRecord, { accounts, isOwner }: Shop, left?: MoneyRecord): string {
  const { all, moved } = findCountedChange(record, left, accounts).usual;
  const told = tellSums(isOwner ? moved : all, accounts);
  return told && `账户余额会跟着变：${told}。`;
}
