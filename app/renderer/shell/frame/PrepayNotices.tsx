import { useMemo } from "react";
import { accountNameOf } from "../../core/accounts";
import { addDays, datePart, formatDateTimeMinute, todayDate } from "../../core/basics/dates";
import { formatMoney } from "../../core/basics/numbers";
import { getPrepayBalance } from "../../core/cashFlow";
import { refuseOtherMoney } from "../../core/movedMoney";
import { restorePrepaidCustomers } from "../../core/orderCustomers";
import { isPending, isUnpaid } from "../../core/orderMath";
import { findOverdrawn, type OverdrawnPrepay } from "../../core/overdrawnPrepay";
import { owePrepaid } from "../../core/payments";
import type { Customer } from "../../core/records/customer";
import { MONEY_EPSILON } from "../../core/vocabulary";
import { useSaving } from "../../parts/useSaving";
import { shopTime } from "../../state/shopTime";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { Notice } from "../../ui/Notice";

/** Nobody is asked about an old ledger, whose prepaid money may have been kept elsewhere. */
const ASKED_DAYS = 7;

/** What becomes of prepaid money when two computers are busy with the same customer, until somebody has decided. */
export function PrepayNotices() {
  const app = useApp();
  const { orders, prepays, customers, accounts, currentUser: user } = app;
  const { isOwner, can, isReadingLedger, isFetchingLedger, syncIncomplete } = app;
  const overdrawn = useMemo(() => findOverdrawn(prepays, orders, addDays(todayDate(), -ASKED_DAYS)), [prepays, orders]);
  const gone = useMemo(() => restorePrepaidCustomers(prepays, orders, customers), [prepays, orders, customers]);
  // The payment in advance may still be on its way.
  if (isReadingLedger || isFetchingLedger || syncIncomplete) return null;
  const mayOwe = ({ order, amount }: OverdrawnPrepay) => {
    const corrector = { user, today: datePart(shopTime(app)), accounts };
    return isPending(order) && !refuseOtherMoney(order, owePrepaid(order, amount), corrector);
  };
  return (
    <>
      {can("manageCustomers") && gone.map((customer) => <GoneCustomerNotice key={customer.id} customer={customer} />)}
      {overdrawn
        .filter((found) => isOwner || mayOwe(found))
        .map((found) => (
          <OverdrawnNotice key={found.order.id} {...found} />
        ))}
    </>
  );
}

/** Without the customer's record no order can use the money, and nobody can pay it back. */
function GoneCustomerNotice({ customer }: { customer: Customer }) {
  const { saveCustomer, prepays, orders, toast, canWrite } = useApp();
  const { save, isSaving } = useSaving();
  const { id, name } = customer;

  const restore = async () => {
    if (await save(() => saveCustomer(customer, null))) toast(`客户「${name}」的档案已恢复，预存还在`);
  };

  return (
    <div role="alert">
      <Notice
        tone="bad"
        title={`客户「${name}」已删除，但还有预存 ${formatMoney(getPrepayBalance(id, prepays, orders))} 元`}
        actions={
          <Button small kind="primary" disabled={isSaving || !canWrite} onClick={restore}>
            恢复档案
          </Button>
        }
      >
        恢复后才能抵扣或退款；电话、专属价等请重新填。
      </Notice>
    </div>
  );
}

/** Both orders count as paid until somebody decides about the difference. */
function OverdrawnNotice({ order, amount, missing: whole, payout }: OverdrawnPrepay) {
  const { accounts, syncIssues, saveOrder, toast, canWrite } = useApp();
  const { save, isSaving } = useSaving();
  // What the customer has paid in may wait on a clerk's computer: it would be asked for again.
  const isOnItsWay = syncIssues.some(({ reason, entity }) => reason === "staff" && entity === "prepays");
  const missing = formatMoney(amount);
  const owed = owePrepaid(order, amount);
  const unpaid = formatMoney(owed.unpaidAmount);
  const shown = isUnpaid(order) ? `未结 ${formatMoney(order.unpaidAmount)} 元` : "已结清";

  const owe = async () => {
    const reason = `预存不足，差额 ${missing} 元记为欠款`;
    if (await save(() => saveOrder(owed, reason, order))) {
      toast(`单据 ${order.code} 已改为未结 ${unpaid} 元，收到钱后请登记收款`, "success");
    }
  };

  const told = isOnItsWay
    ? "店员离线记的预存还没有上传：先让它传上来，再看还差不差。"
    : payout
      ? `可能有电脑离线时也用了这笔预存。先问客户拿到没有：${payout.operatorName} ${formatDateTimeMinute(payout.createdAt)} 从「${accountNameOf(payout.accountId, accounts)}」退了 ${formatMoney(payout.amount)} 元；单据 ${order.code} 也用了预存。`
      : `可能有两台电脑同时抵扣了同一笔预存；单据 ${order.code} 现在显示${shown}，其实未结 ${unpaid} 元。`;

  return (
    <div role="alert">
      <Notice
        tone="bad"
        title={`「${order.customerName}」的预存不够，差 ${formatMoney(whole)} 元`}
        actions={
          !isOnItsWay && (
            <Button small kind={payout ? undefined : "primary"} disabled={isSaving || !canWrite} onClick={owe}>
              {whole - amount > MONEY_EPSILON ? `先把 ${missing} 元记为欠款` : "差额记为欠款"}
            </Button>
          )
        }
      >
        {told}
      </Notice>
    </div>
  );
}
