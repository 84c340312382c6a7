import { accountLabel, isDeletedAccount } from "../core/accounts";
import { suppliersByName } from "../core/purchasing";
import { PAY_METHODS } from "../core/vocabulary";
import { useApp } from "../state/useApp";

// Options for a plain `select` in a `Field`.

interface OptionsProps {
  /** What the record holds now: it stays among the options, whatever became of it. */
  value: string;
}

/** The shop's accounts. The record's own stays when it is no longer used or was deleted. */
export function AccountOptions({ value, none = "未指定" }: OptionsProps & { none?: string }) {
  const { accounts } = useApp();
  return (
    <>
      <option value="">{none}</option>
      {accounts
        .filter(({ id, active }) => active || id === value)
        .map((account) => (
          <option key={account.id} value={account.id}>
            {accountLabel(account)}
          </option>
        ))}
      {isDeletedAccount(value, accounts) && <option value={value}>已删除账户</option>}
    </>
  );
}

/** The shop's suppliers by name. The record's own stays when it was deleted, under the name that the record gives it. */
export function SupplierOptions({ value, none, name }: OptionsProps & { none: string; name?: string }) {
  const { suppliers } = useApp();
  const isGone = value !== "" && suppliers.every(({ id }) => id !== value);
  return (
    <>
      <option value="">{none}</option>
      {suppliersByName(suppliers).map((supplier) => (
        <option key={supplier.id} value={supplier.id}>
          {supplier.name}
        </option>
      ))}
      {isGone && <option value={value}>{name ? `${name}（已删除）` : "已删除供货商"}</option>}
    </>
  );
}

/** A fixed list of words. Records from elsewhere have words of their own. */
export const WordOptions = ({ words, value }: OptionsProps & { words: readonly string[] }) =>
  [...new Set([...words, value])].filter(Boolean).map((word) => <option key={word}>{word}</option>);

export const PayMethodOptions = ({ value }: OptionsProps) => <WordOptions words={PAY_METHODS} value={value} />;
