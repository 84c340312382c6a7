import { accountLabel, isDeletedAccount } from "../core/accounts";
import { PAY_METHODS, UNASSIGNED_ACCOUNT_ID } from "../core/vocabulary";
import { useApp } from "../state/useApp";

// Options for a plain `select` in a `Field`.

interface OptionsProps {
  /** What the record holds now: it stays among the options, whatever became of it. */
  value: string;
}

/** The shop's accounts, without what collects old money. The record's own stays when it is no longer used or was deleted. */
export function AccountOptions({ value, none = "未指定" }: OptionsProps & { none?: string }) {
  const { accounts } = useApp();
  return (
    <>
      <option value="">{none}</option>
      {accounts
        .filter(({ id, active }) => (active && id !== UNASSIGNED_ACCOUNT_ID) || id === value)
        .map((account) => (
          <option key={account.id} value={account.id}>
            {accountLabel(account)}
          </option>
        ))}
      {isDeletedAccount(value, accounts) && <option value={value}>已删除账户</option>}
    </>
  );
}

/** A fixed list of words. Records from elsewhere have words of their own. */
export const WordOptions = ({ words, value }: OptionsProps & { words: readonly string[] }) =>
  [...new Set([...words, value])].filter(Boolean).map((word) => <option key={word}>{word}</option>);

export const PayMethodOptions = ({ value }: OptionsProps) => <WordOptions words={PAY_METHODS} value={value} />;
