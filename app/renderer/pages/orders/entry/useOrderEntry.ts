import { useEffect, useEffectEvent, useLayoutEffect, useMemo, useState } from "react";
import { datePart } from "../../../core/basics/dates";
import { roundMoney, toNumber } from "../../../core/basics/numbers";
import { choosePayMethod, getPrepayBalance } from "../../../core/cashFlow";
import { matchedCustomer, otherDebt } from "../../../core/customers";
import { isPending } from "../../../core/orderMath";
import { ON_ACCOUNT } from "../../../core/vocabulary";
import type { PageProps } from "../../../parts/navigation";
import { useUnsavedWork } from "../../../parts/useUnsavedWork";
import { useApp } from "../../../state/useApp";
import { useNow } from "../../../ui/useNow";
import { creditWith } from "./customers";
import { blankForm, fingerprint, formOfOrder, isFilledLine, keepToday, type OrderForm } from "./orderForm";
import { limitsOf, type SaveMode, settle, settlementFor, takesRest } from "./settlement";

export type ChangeForm = (change: (form: OrderForm) => OrderForm) => void;

/** The order on the page with everything that follows from it and from the shop's records. */
export function useOrderEntry(editId: string | undefined, onDirtyChange: PageProps["onDirtyChange"]) {
  const { orders, customers, prepays, accounts, isOwner, toast, latest } = useApp();
  const [form, setForm] = useState(() => {
    const stored = editId && latest("orders", editId);
    return stored ? formOfOrder(stored) : blankForm(accounts);
  });
  const change: ChangeForm = setForm;
  const { stored, orderId, customerId, customerName, settlement } = form;

  // The accounts may arrive after the page was opened. What an old order was booked on is left alone.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another order may come into the form.
  useEffect(() => {
    setForm((current) =>
      current.stored?.receivedAmount || current.accountId
        ? current
        : choosePayMethod(current, current.payMethod, accounts),
    );
  }, [accounts, stored]);

  const tellIfMissing = useEffectEvent(() => {
    if (editId && !stored) toast("单据不存在，可能已被删除", "error");
  });
  useEffect(() => tellIfMissing(), []);

  const opened = useMemo(() => fingerprint(stored ? formOfOrder(stored) : blankForm([])), [stored]);
  const isDirty = fingerprint(form) !== opened;
  useUnsavedWork(isDirty, onDirtyChange, !stored);

  // The program may be left open overnight: the first order of the morning is not one of yesterday.
  const now = useNow();
  const today = datePart(now);
  const beginDay = useEffectEvent(() => {
    if (!stored && !isDirty && datePart(form.businessDate) < today) setForm(blankForm(accounts));
    else setForm((current) => keepToday(current));
  });
  // Before the key that woke the program writes into the form.
  // biome-ignore lint/correctness/useExhaustiveDependencies: once a day.
  useLayoutEffect(() => beginDay(), [today]);

  // The form is there as soon as the last order is saved, the next customer perhaps hours later.
  const keepTime = useEffectEvent(() => {
    if (stored || isDirty || form.isDated || form.businessDate === now) return;
    setForm((current) => ({ ...current, businessDate: now }));
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: once a minute.
  useEffect(() => keepTime(), [now]);

  const customer = useMemo(
    () => matchedCustomer(customers, { customerId, customerName }),
    [customers, customerId, customerName],
  );

  /** The order as the ledger has it now: also a new one, when only the answer to its saving was lost. */
  const current = latest("orders", orderId) ?? stored;

  // What this order itself took from the balance is there for it again, also when others took more than there was.
  const ownPrepay = current?.customerId === customerId ? toNumber(current.prepayAmount) : 0;
  const balance = useMemo(
    () => (customerId ? getPrepayBalance(customerId, prepays, orders) : 0),
    [customerId, prepays, orders],
  );
  const availablePrepay = customerId ? roundMoney(ownPrepay + Math.max(0, balance)) : 0;

  const lines = useMemo(() => form.items.filter(isFilledLine), [form.items]);
  const isPaidLater = stored || customer?.creditCustomer || form.payMethod === ON_ACCOUNT;
  const { figures, booked, usualMode, hasOpenRest } = useMemo(() => {
    const limits = limitsOf({ stored, customerId, customerName }, availablePrepay);
    const figures = settle(lines, settlement, limits);
    const hasOpenRest = takesRest(settlement, figures, stored);
    // Whoever corrects an order that is not paid has not taken its money by that.
    const usualMode: SaveMode = isPaidLater && (settlement.cash <= 0 || hasOpenRest) ? "credit" : "collect";
    const booked = settle(lines, settlementFor(usualMode, lines, settlement, limits), limits);
    return { figures, booked, usualMode, hasOpenRest };
  }, [lines, settlement, stored, customerId, customerName, availablePrepay, isPaidLater]);

  const limited = customer && customer.creditLimit > 0 ? customer : undefined;
  const owes = useMemo(
    () => (limited ? otherDebt({ id: orderId, customerId, customerName }, orders, customers) : 0),
    [limited, orders, customers, orderId, customerId, customerName],
  );
  /** How far the customer's credit goes when the order leaves that much unpaid; nothing without a limit. */
  const creditAfter = (unpaid: number) => (limited ? creditWith(limited, owes, unpaid) : undefined);

  const isLocked = !isOwner && current !== undefined && !isPending(current);

  return {
    form,
    change,
    isDirty,
    customer,
    availablePrepay,
    /** Two computers that take from the balance at once leave less than nothing. */
    overdrawnPrepay: Math.max(0, -balance),
    lines,
    /** As the card is filled in. */
    figures,
    /** As the button that stands out will book it. */
    booked,
    usualMode,
    /** "收款并保存" takes what nobody has typed. */
    hasOpenRest,
    /** It does, and stands out. */
    isRestTaken: usualMode === "collect" && hasOpenRest,
    creditAfter,
    isLocked,
  };
}

export type OrderEntry = ReturnType<typeof useOrderEntry>;
