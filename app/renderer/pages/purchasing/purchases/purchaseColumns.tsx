import { formatMoney, roundQty } from "../../../core/basics/numbers";
import { purchaseWays } from "../../../core/purchasing";
import type { Purchase } from "../../../core/records/purchasing";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { actionsColumn, type RowActions } from "../../../parts/list/rowActions";
import { DocumentCode } from "../../../ui/DocumentCode";
import type { Column } from "../../../ui/table/DataTable";

const NAMED_LINES = 2;

const goodsOf = (items: Purchase["items"]) => items.map(({ name, qty }) => `${name}×${roundQty(qty)}`).join("、");

const summaryOf = ({ items }: Purchase) =>
  goodsOf(items.slice(0, NAMED_LINES)) + (items.length > NAMED_LINES ? ` 等 ${items.length} 项` : "");

const noteOf = ({ invoiceNo, overpaidAmount }: Purchase) =>
  [overpaidAmount && `多付 ${formatMoney(overpaidAmount)} 待退`, invoiceNo && `发票号 ${invoiceNo}`]
    .filter(Boolean)
    .join(" · ");

interface PurchaseColumnsOptions extends RowActions<Purchase> {
  /** The products lack goods of it, since an update broke off. */
  isStockOpen: (purchase: Purchase) => boolean;
  /** No purchase has anything to say in a second line. */
  oneLine: boolean;
}

export const purchaseColumns = ({ isStockOpen, oneLine, ...actions }: PurchaseColumnsOptions): Column<Purchase>[] => [
  {
    title: "进货单号",
    width: 9.5,
    tip: ({ code }) => code,
    cell: ({ code }) => <DocumentCode oneLine={oneLine} code={code} />,
  },
  { title: "进货日期", width: 7, cell: ({ date }) => date },
  { title: "供货商", width: 11, cell: ({ supplierName }) => supplierName },
  {
    title: "货品明细",
    tip: ({ items }) => goodsOf(items),
    cell: (purchase) => (
      <>
        {summaryOf(purchase)}
        {/* Rows are equally high, with an invoice or without. */}
        {isStockOpen(purchase) ? (
          <small className="bad">成本与库存没有更新完，请打开后再保存一次</small>
        ) : (
          !oneLine && <small>{noteOf(purchase) || "\u00a0"}</small>
        )}
      </>
    ),
  },
  { title: "结算方式", width: 10, spareIn: "narrow", cell: purchaseWays },
  { title: "进货金额", width: 8, kind: "number", cell: ({ totalAmount }) => formatMoney(totalAmount) },
  // What is not open of the amount
  { title: "已付", width: 8, spareIn: "narrowest", kind: "number", cell: ({ paidAmount }) => formatMoney(paidAmount) },
  {
    title: "未付",
    width: 8,
    kind: "number",
    tone: ({ unpaidAmount }) => (unpaidAmount > MONEY_EPSILON ? "bad" : "muted"),
    cell: ({ unpaidAmount }) => formatMoney(unpaidAmount),
  },
  { title: "经手人", width: 5.5, spareIn: "narrow", cell: ({ operatorName }) => operatorName },
  actionsColumn(actions, (purchase) => purchase),
];
