import { useEffect, useMemo, useState } from "react";
import { formatMoney, roundMoney, sumMoney } from "../../core/basics/numbers";
import { trimmed } from "../../core/basics/texts";
import { accountBalances, prepayBalances } from "../../core/cashFlow";
import { findRecounted, findRestored, findSellers, nameSome, tellAllStay } from "../../core/importRollback";
import {
  findLaterBuyers,
  findLaterGoods,
  findLaterPapers,
  findLaterPayments,
  tellPayers,
} from "../../core/laterPayments";
import { findReleased } from "../../core/openingPrepay";
import type { Customer } from "../../core/records/customer";
import type { ImportBatch } from "../../core/records/importBatch";
import { findRepayments } from "../../core/repayments";
import { releaseSetOffs, tellDebts } from "../../core/setOffs";
import { MONEY_EPSILON } from "../../core/vocabulary";
import { getAllRecords } from "../../local/database";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { ConfirmDialog } from "../../ui/ConfirmDialog";
import { Modal } from "../../ui/Modal";

interface UndoImportDialogProps {
  batchId: string;
  onConfirm: () => Promise<void>;
  onCancel: () => void;
}

/** Asks before an import is taken back, and says what else would go with it. */
export function UndoImportDialog({ batchId, onConfirm, onCancel }: UndoImportDialogProps) {
  const { orders, customers, prepays, products, purchases, suppliers, accounts, ledger } = useApp();
  const [batches, setBatches] = useState<readonly ImportBatch[]>([]);
  useEffect(() => {
    getAllRecords("importBatches")
      .then(setBatches)
      .catch((error) => console.error("[imports]", error));
  }, []);
  const batch = batches.find(({ id }) => id === batchId);
  const allStay = useMemo(
    () => (batch ? tellAllStay(batch, { customers, prepays, orders }) : ""),
    [batch, customers, prepays, orders],
  );
  const consequences = useMemo(() => {
    const own = orders.filter(({ importBatchId }) => importBatchId === batchId);
    const due = formatMoney(sumMoney(own, ({ totalAmount }) => totalAmount));
    const others = orders.filter(({ importBatchId }) => importBatchId !== batchId);
    const released = findReleased(prepays, others, new Set(own.map(({ customerId }) => customerId)));
    const prepaid = roundMoney(
      sumMoney(own, ({ prepayAmount }) => prepayAmount) + sumMoney(released, ({ amount }) => amount),
    );
    const repaid = findRepayments(orders, batchId);
    const owedAgain = formatMoney(sumMoney(repaid, ({ payment }) => payment.amount));
    const later = findLaterPayments(orders, batchId);
    const owedMore = tellDebts(releaseSetOffs(own, orders), orders);
    // Of two customers of one name, only one may stay.
    const named = ({ id, name, phone, code }: Customer) => {
      const isShared = customers.some((other) => other.id !== id && trimmed(other.name) === trimmed(name));
      return { name: isShared ? `${name}（${phone || code}）` : name };
    };
    const buyers = findLaterBuyers(customers, orders, batchId);
    const cards = prepayBalances(prepays, others);
    for (const { customerId, amount } of released) cards.set(customerId, (cards.get(customerId) ?? 0) + amount);
    const payers = customers.filter((customer) => {
      const isOwn = customer.importBatchId === batchId && !buyers.includes(customer);
      return isOwn && Math.abs(cards.get(customer.id) ?? 0) > MONEY_EPSILON;
    });
    const sellers = findSellers(suppliers, purchases, batchId);
    const goods = findLaterGoods(products, orders, purchases, batchId);
    const { refunds, invoiced } = findLaterPapers(orders, batchId);
    const invoices = invoiced.map(({ invoiceNo, code }) => ({ name: invoiceNo || code }));
    const balances = new Map(accountBalances(accounts, ledger).map(({ acc, balance }) => [acc.id, balance]));
    return [
      own.length > 0 && `会删除 ${own.length} 张单据，应收合计 ${due} 元。`,
      prepaid > 0 &&
        `单据用掉的预存 ${formatMoney(prepaid)} 元会回到客户的余额；为这批单据更正过期初预存的，撤销后请再改回来。`,
      repaid.length > 0 && `记在原有单据上的 ${repaid.length} 笔还款会撤掉，客户又欠 ${owedAgain} 元。`,
      later.orders > 0 &&
        `其中 ${later.orders} 张单据导入后又收过 ${formatMoney(later.amount)} 元（${tellPayers(later)}），撤销后这些收款也没有了。`,
      refunds.orders > 0 &&
        `其中 ${refunds.orders} 张单据导入后退过 ${formatMoney(refunds.amount)} 元，撤销后这些退款也没有了。`,
      invoices.length > 0 &&
        `其中 ${invoices.length} 张单据已开票：${nameSome(invoices, "张")}。撤销后开票台账里就没有了。`,
      owedMore !== "" && `退货抵的欠款会跟着变：${owedMore}。`,
      buyers.length > 0 && `${nameSome(buyers.map(named))}名下还有别的单据，他们的档案会保留。`,
      payers.length > 0 && `${nameSome(payers.map(named))}还有预存，他们的档案会保留。`,
      sellers.length > 0 && `${nameSome(sellers, "家供货商")}还有进货单，他们的档案会保留。`,
      goods.length > 0 && `${nameSome(goods, "项货品")}已经卖过或进过货，撤销后它们的价格和库存会一起删除。`,
      ...(batch ? findRestored(batch, accounts) : []).map(({ account: { id, name }, change }) => {
        const balance = balances.get(id) ?? 0;
        const after = formatMoney(balance + change);
        return change !== 0 && `「${name}」的余额会从 ${formatMoney(balance)} 元变成 ${after} 元。`;
      }),
      ...(batch ? findRecounted(batch, accounts) : []).map(
        ({ name }) => `「${name}」导入后盘点过或改过余额，撤销后余额不变。`,
      ),
    ].filter((each) => each !== false);
  }, [orders, customers, prepays, products, purchases, suppliers, accounts, ledger, batch, batchId]);
  if (allStay) {
    const close = <Button onClick={onCancel}>关闭</Button>;
    return (
      <Modal title="撤销这批导入" size="narrow" onClose={onCancel} footer={close}>
        <p>{allStay}。</p>
      </Modal>
    );
  }
  return (
    <ConfirmDialog
      danger
      title="撤销这批导入"
      message={
        <>
          {batch && <b>{`${batch.createdAt} 导入的「${batch.sourceName}」`}</b>}
          <br />
          将删除这批导入写入的单据 / 档案，并还原被改过的账户期初。
          <br />
          <b>导入后在这些单据上收的款、改的内容会一起删除</b>，撤销前请先核对。
          {consequences.map((sentence) => (
            <p key={sentence}>{sentence}</p>
          ))}
        </>
      }
      confirmText="确认撤销"
      busyText="正在撤销..."
      onConfirm={onConfirm}
      onCancel={onCancel}
    />
  );
}
