import { useEffect, useEffectEvent } from "react";
import { findPaidTwice, tellPaidElsewhere } from "../../../core/paidElsewhere";
import { cashIn } from "../../../core/payments";
import type { Order } from "../../../core/records/order";
import { describeOthers, WRITTEN_FIELDS } from "../../../core/typedChanges";
import { usePaidTwice } from "../../../parts/usePaidTwice";
import { useApp } from "../../../state/useApp";
import { type Begun, beginningOf, followOrder, formOfOrder, keepReceived } from "./orderForm";
import { type SaveMode, takeAlso } from "./settlement";
import type { OrderEntry } from "./useOrderEntry";

/**
 * Takes over what others change in an order while it is edited here. `isTried`: it may have been saved from here, and what comes
 * is told with the answer to that. Draw `paidTwiceQuestion`.
 */
export function useFollowedOrder({ form, change, availablePrepay }: OrderEntry, isTried: () => boolean) {
  const { accounts, latest, orders, toast } = useApp();
  const { askPaidTwice, askAgain, paidTwiceQuestion } = usePaidTwice(form.orderId);

  const tellPaid = (known: Order, opened: Order) =>
    cashIn(known) === cashIn(opened) ? "" : tellPaidElsewhere(opened, known, accounts);

  /** What others have put where something else was typed here. */
  const tellReplaced = (known: Order, { form: begun, order: opened }: Required<Begun>, typed: Order): string => {
    // The form adds to old lines what they lack: nobody has typed that.
    const [before, now] = [
      { ...opened, items: begun.items },
      { ...known, items: formOfOrder(known).items },
    ];
    const others = describeOthers(typed, before, now, WRITTEN_FIELDS);
    return others && `那边填的是：${others}`;
  };

  /** After a refusal. Tells what is new, and asks where both may have taken the same money. */
  const follow = (known: Order, begun: Begun, { order, mode }: { order: Order; mode: SaveMode }): string => {
    change((current) => followOrder(mode === "collect" ? keepReceived(current, order) : current, begun, known));
    const { order: opened } = begun;
    if (!opened) return "";
    const told = tellPaid(known, opened);
    const paid = findPaidTwice(cashIn(opened), cashIn(order), cashIn(known));
    if (paid) {
      const { payMethod, accountId } = order;
      const own = { amount: paid.mine, payMethod, accountId };
      const onOther = () => change((current) => takeAlso(current, own, availablePrepay));
      askPaidTwice({ ...paid, told, onOther });
    }
    return [told, tellReplaced(known, { ...begun, order: opened }, order)].filter(Boolean).join("。");
  };

  // Most of what a colleague does with an order touches nothing that is typed here: the first press can save it.
  const followLive = useEffectEvent(() => {
    const { stored, orderId, settlement } = form;
    const known = stored && latest("orders", orderId);
    if (!known || known === stored || isTried()) return;
    const begun = beginningOf(stored, known);
    const paid = tellPaid(known, stored);
    const isBoth =
      (paid && settlement.cash !== begun.form.settlement.cash) ||
      describeOthers(form, begun.form, formOfOrder(known), WRITTEN_FIELDS);
    // What both have changed is told when it is saved.
    if (isBoth) return;
    change((current) => followOrder(current, begun, known));
    if (paid) toast(paid, "info");
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: it follows the orders alone.
  useEffect(() => followLive(), [orders]);

  return { follow, askAgain, paidTwiceQuestion };
}
