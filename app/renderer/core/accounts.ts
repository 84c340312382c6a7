import { nowDateTime, todayDate } from "./basics/dates";
import { newId } from "./basics/ids";
import type { Account } from "./records/money";
import { type AccountKind, UNASSIGNED_ACCOUNT_ID } from "./vocabulary";

/** The accounts of a new ledger, in list order. */
export const DEFAULT_ACCOUNTS: readonly { name: string; kind: AccountKind; remark: string }[] = [
  { name: "现金抽屉", kind: "cash", remark: "门店收银现金" },
  { name: "微信零钱", kind: "wechat", remark: "微信收款" },
  { name: "支付宝", kind: "alipay", remark: "支付宝收款" },
  { name: "对公账户", kind: "bank", remark: "开票与对公往来" },
  { name: "老板私账", kind: "other", remark: "个人垫付与临时周转" },
];

export function buildAccount(
  name: string,
  kind: AccountKind,
  sortOrder: number,
  remark: string,
  id = newId("acc"),
): Account {
  const now = nowDateTime();
  return {
    id,
    name,
    kind,
    openingBalance: 0,
    openingDate: todayDate(),
    active: true,
    sortOrder,
    remark,
    createdAt: now,
    updatedAt: now,
  };
}

const UNASSIGNED_ACCOUNT_NAME = "待分配账户";

/** The account that collects every movement of money without one. */
export const buildUnassignedAccount = () =>
  buildAccount(
    UNASSIGNED_ACCOUNT_NAME,
    "other",
    99,
    "历史单据归集前的临时账户，归集完成后可删除",
    UNASSIGNED_ACCOUNT_ID,
  );

/** An account as every choice of accounts names it. */
export const accountLabel = ({ name, remark }: Pick<Account, "name" | "remark">) =>
  remark ? `${name} · ${remark}` : name;

/** The account that money is booked on where nothing speaks for another one; the empty text without any in use. */
export const firstAccountId = (accounts: readonly Account[]): string => accounts.find(({ active }) => active)?.id ?? "";

/** Whether money has somewhere to go, other than to what collects that of old records. */
export const hasAccounts = (accounts: readonly Account[]) =>
  accounts.some(({ id, active }) => active && id !== UNASSIGNED_ACCOUNT_ID);

/** An account can be deleted while only unpaid records name it. Money must not go there: it would be on no account. */
export const isDeletedAccount = (accountId: string | undefined, accounts: readonly Pick<Account, "id">[]) =>
  Boolean(accountId) && accounts.every(({ id }) => id !== accountId);

/** How an account is called that the shop does not have, or no longer has. */
export const missingAccountName = (accountId: string) =>
  accountId === UNASSIGNED_ACCOUNT_ID ? UNASSIGNED_ACCOUNT_NAME : "已删除账户";

export const accountNameOf = (accountId: string, accounts: readonly Pick<Account, "id" | "name">[]) =>
  accounts.find(({ id }) => id === accountId)?.name ?? missingAccountName(accountId);

/** A text that keeps the ids of accounts, which may be renamed, as it is read. */
export const withAccountNames = (text: string, accounts: readonly Pick<Account, "id" | "name">[]) =>
  text.replace(/\bacc_\w+/g, (id) => accountNameOf(id, accounts));

/** The form of a new account; it lists after the default accounts and before the unassigned one. */
export const buildBlankAccount = () => buildAccount("", "cash", 50, "");

export const buildDefaultAccounts = () =>
  DEFAULT_ACCOUNTS.map(({ name, kind, remark }, index) => buildAccount(name, kind, index + 1, remark));
