import { useEffect, useRef, useState } from "react";
import { trimmed } from "../core/basics/texts";
import { describePrepaid } from "../core/cashFlow";
import { findCustomerByName } from "../core/customers";
import { readsPhones, withoutPhones } from "../core/figureRights";
import { findMeantCustomers, hasOnlyLetters } from "../core/names/meantCustomers";
import { isWholeName } from "../core/names/searchText";
import { isPersonal } from "../core/namesakes";
import type { Customer } from "../core/records/customer";
import { useApp } from "../state/useApp";
import { Button } from "../ui/Button";
import { onFirstPress } from "../ui/firstPress";
import { Modal } from "../ui/Modal";

const SHOWN = 8;

/** Two customers of one name are told apart by whom the shop speaks with there, and how. */
function describe(
  { id, name, contact, phone, group, code }: Customer,
  others: readonly Customer[],
  prepaid: string,
): string {
  const isTwin = others.some((other) => other.id !== id && trimmed(other.name) === trimmed(name));
  const known = [prepaid, trimmed(contact) !== trimmed(name) && contact, phone, group].filter(Boolean).join(" · ");
  const detail = isTwin && (known || code);
  return detail ? `${name.trim()}（${detail}）` : name.trim();
}

interface NamedForm {
  /** Of the order or quote. */
  id: string;
  customerName: string;
  /** The record that the name belongs to. */
  customer: Customer | undefined;
  /** As it is in the ledger, if it is. */
  stored: { customerName: string } | undefined;
}

interface Question {
  typed: string;
  meant: readonly Customer[];
  /** All of them have the typed name. */
  areNamesakes: boolean;
  answer: (isName: boolean) => void;
}

/**
 * Finds out whom short letters in the customer's field mean, so that nobody's debt stands under "gm", and which of two people
 * of one name. Draw `customerQuestion` on the page.
 */
export function useCustomerQuestion(form: NamedForm, choose: (customer: Customer) => void) {
  const { customers, orders, prepays, quotes, can, toast } = useApp();
  const [question, setQuestion] = useState<Question>();
  const { id, customerName: typed, customer, stored } = form;
  const findMeant = () =>
    customer || typed === stored?.customerName
      ? []
      : findMeantCustomers(typed, { customers, written: [orders, quotes] });

  const picked = useRef({ id: "", customerId: "" });
  /** What stood in the field when somebody was chosen, until the name takes its place: Enter leaves the field before that. */
  const replaced = useRef<string>(undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever is typed from now on is looked at anew.
  useEffect(() => {
    replaced.current = undefined;
  }, [typed]);
  /** Somebody was chosen out of a list, where those of one name are told apart. */
  const rememberPick = (customerId = "", isAssumed = false) => {
    picked.current = { id, customerId };
    replaced.current = typed;
    const name = trimmed(customers.find((each) => each.id === customerId)?.name);
    // Of several who are called so, the list marks whoever came last.
    if (isAssumed && !isWholeName(typed, name) && findMeant().length > 1) {
      toast(`「${typed.trim()}」已换成客户「${name}」；不是这家，请在「客户单位」里重选`, "info");
    }
  };
  /** Typing a name takes the one whom the shop has had longest: with their phone, and money that they paid in advance. */
  const findNamesakes = () => {
    const isTaken = customer && customer === findCustomerByName(customers, typed) && typed !== stored?.customerName;
    const isPicked = picked.current.id === id && picked.current.customerId === customer?.id;
    if (!isTaken || isPicked || !isPersonal(typed.trim())) return [];
    const named = customers.filter(({ name }) => trimmed(name) === typed.trim());
    return named.length > 1 ? named : [];
  };

  const taken = useRef({ id: "", typed: "" });
  /** When the field is left: the only customer with these initials is meant. Whoever types them once more means a name. */
  const takeOnlyCustomer = () => {
    const isTaken = taken.current.id === id && taken.current.typed === typed;
    if (isTaken || replaced.current === typed || !hasOnlyLetters(typed)) return;
    const [only, other] = findMeant();
    if (!only || other) return;
    taken.current = { id, typed };
    choose(only);
    toast(`「${typed.trim()}」已换成客户「${only.name.trim()}」；不是这家，就再输入一次`, "info");
  };

  /** Whether the order can be saved for the name that was typed. */
  const isCustomerClear = (): Promise<boolean> => {
    const namesakes = findNamesakes();
    const areNamesakes = namesakes.length > 0;
    const meant = areNamesakes ? namesakes : findMeant();
    if (meant.length === 0) return Promise.resolve(true);
    const shown = readsPhones(can) ? meant : meant.map(withoutPhones);
    return new Promise((answer) => setQuestion({ typed: typed.trim(), meant: shown, areNamesakes, answer }));
  };
  const close = (isName: boolean) => {
    setQuestion(undefined);
    question?.answer(isName);
  };

  const customerQuestion = question && (
    <Modal
      title={`「${question.typed}」是哪位客户？`}
      size="narrow"
      onClose={() => close(false)}
      footer={
        <>
          <Button data-focus-first onClick={() => close(false)}>
            取消
          </Button>
          {!question.areNamesakes && (
            <Button onClick={onFirstPress(() => close(true))}>{`是新客户，就叫「${question.typed}」`}</Button>
          )}
        </>
      }
    >
      <div className="modal-message">
        <p>请点选客户，核对金额后再保存。</p>
        <div className="choices">
          {question.meant.slice(0, SHOWN).map((each) => (
            <button
              key={each.id}
              type="button"
              className="choice"
              onClick={() => {
                rememberPick(each.id);
                choose(each);
                close(false);
              }}
            >
              {describe(each, question.meant, describePrepaid(each.id, prepays, orders))}
            </button>
          ))}
        </div>
        {question.areNamesakes && <p>{`都不是？请取消，把名字写得不一样，如「${question.typed}2」。`}</p>}
        {question.meant.length > SHOWN && (
          <p>{`还有 ${question.meant.length - SHOWN} 位，请取消后在「客户单位」里多输几个字。`}</p>
        )}
      </div>
    </Modal>
  );
  return { takeOnlyCustomer, rememberPick, isCustomerClear, customerQuestion };
}
