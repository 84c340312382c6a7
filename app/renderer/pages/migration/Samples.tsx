/*
 * Shows planned records as small tables, so that the user can compare them with the source before
 * writing. Sample draws any list whose items have an id; the column constants below say how a
 * customer, product, supplier, order, prepayment or account target becomes cells. An empty list
 * leaves no trace, so Samples can name each kind without asking which one is being imported.
 * Account targets are listed in full, the other lists are cut short with a note.
 */
import { formatMoney, formatPrice } from "../../core/basics/numbers";
import { netReceived } from "../../core/orderMath";
import type { Customer, Prepay } from "../../core/records/customer";
import type { Order } from "../../core/records/order";
import type { Product } from "../../core/records/product";
import type { Supplier } from "../../core/records/purchasing";
import { MONEY_EPSILON, PAY_STATUS_LABELS } from "../../core/vocabulary";
import type { AccountTarget, ImportPreview } from "../../documents/imports/migration/preview";
import { type Column, DataTable } from "../../ui/table/DataTable";

/**
 * A longer list shows this many rows: of 30 records 8 appear and the note gives 30, while a list
 * of exactly 8 gets no note.
 */
const SHOWN = 8;

/** How the opening balance of each account comes about. */
export const AccountTargets = ({ targets }: { targets: readonly AccountTarget[] }) => (
  <Sample columns={TARGETS} rows={targets.map((target, index) => ({ ...target, id: `${index}` }))} all />
);

/** The first records of each kind that will be written. */
export const Samples = ({ preview }: { preview: ImportPreview }) => (
  <>
    <Sample columns={CUSTOMERS} rows={preview.customers} />
    <Sample columns={PRODUCTS} rows={preview.products} />
    <Sample columns={SUPPLIERS} rows={preview.suppliers} />
    <Sample columns={ORDERS} rows={preview.orders} />
    <Sample columns={PREPAYS} rows={preview.prepays} />
  </>
);

/**
 * Setting all lifts the limit and drops the note that goes with it.
 */
interface SampleProps<Item> {
  columns: readonly Column<Item>[];
  rows: readonly Item[];
  all?: boolean;
}

/**
 * The id is required of each item. Account targets are given their position as id by
 * AccountTargets, which is enough for a list that is just displayed.
 */
const Sample = <Item extends { id: string }>({ columns, rows, all }: SampleProps<Item>) =>
  rows.length > 0 && (
    <>
      <div className="sample">
        <DataTable oneLine columns={columns} rows={all ? rows : rows.slice(0, SHOWN)} empty={{ text: "" }} />
      </div>
      {!all && rows.length > SHOWN && (
        <p className="note">{`只列出前 ${SHOWN} 条，确认后 ${rows.length} 条都会写入。`}</p>
      )}
    </>
  );

/**
 * Meant for text: an empty string becomes a dash, so that a missing value does not look like a
 * cell that failed to load.
 */
const orDash = (text: string) => text || "—";

/**
 * Builds a money column from a title and a function that picks the number. The comma after Item is
 * needed in a TSX file, where the parser would otherwise take the type parameter for a tag.
 */
const amount = <Item,>(title: string, amountOf: (item: Item) => number, width = 10): Column<Item> => ({
  title,
  width,
  kind: "number",
  cell: (item) => formatMoney(amountOf(item)),
});

const TARGETS: Column<AccountTarget>[] = [
  { title: "账户", cell: ({ name }) => name },
  amount("原期初", ({ beforeOpening }) => beforeOpening, 12),
  amount("目标余额", ({ target }) => target, 12),
  amount("已有流水合计", ({ flowSum }) => flowSum, 12),
  {
    ...amount("反推期初", ({ nextOpening }) => nextOpening, 12),
    // Replaces the cell that amount made, so it has to come after the spread; before it, the plain
    // cell would win and the emphasis would be lost.
    cell: ({ nextOpening }) => <b className="result">{formatMoney(nextOpening)}</b>,
  },
];

const CUSTOMERS: Column<Customer>[] = [
  { title: "客户编号", width: 14, cell: ({ code }) => code },
  { title: "名称", cell: ({ name }) => name },
  { title: "电话", width: 12, cell: ({ phone }) => orDash(phone) },
  {
    title: "折扣",
    width: 12,
    // The rate is the percentage still to be paid, not the part taken off: 85 means that 85% of
    // the price is charged. A missing rate counts as 100 and reads as no discount.
    cell: ({ discountRate = 100 }) => (discountRate < 100 ? `按原价的 ${discountRate}% 收` : "不打折"),
  },
  {
    title: "额度 / 账期",
    width: 16,
    kind: "number",
    // Credit days may be absent and then show as 0.
    cell: ({ creditLimit, creditDays = 0 }) => `${formatMoney(creditLimit)} / ${creditDays} 天`,
  },
];

/**
 * Prices and costs go through formatPrice where the other tables use formatMoney. The
 * specification is also given as a tip, without the dash that stands for an empty one.
 */
const PRODUCTS: Column<Product>[] = [
  { title: "编号", width: 14, cell: ({ code }) => code },
  { title: "名称", cell: ({ name }) => name },
  { title: "规格", cell: ({ spec }) => orDash(spec), tip: ({ spec }) => spec },
  { title: "单位", width: 7, cell: ({ unit }) => unit },
  // A sheet of paper costs less than a cent.
  { title: "售价", width: 10, kind: "number", cell: ({ price }) => formatPrice(price) },
  { title: "成本", width: 10, kind: "number", cell: ({ cost }) => formatPrice(cost) },
];

const SUPPLIERS: Column<Supplier>[] = [
  { title: "名称", cell: ({ name }) => name },
  { title: "联系人", width: 12, cell: ({ contact }) => orDash(contact) },
  { title: "电话", width: 14, cell: ({ phone }) => orDash(phone) },
  { title: "分类", width: 12, cell: ({ category }) => orDash(category) },
];

/**
 * What was let go on an order, as wiped difference plus write-off: 0.5 and 20 give 20.5. Orders
 * without a write-off count it as 0.
 */
const forgivenOn = ({ wipeAmount, writeOffAmount = 0 }: Order) => wipeAmount + writeOffAmount;

const ORDERS: Column<Order>[] = [
  { title: "单号", width: 11, cell: ({ code }) => code },
  { title: "日期", width: 7.5, cell: ({ businessDate }) => businessDate },
  { title: "客户", cell: ({ customerName }) => customerName },
  amount("应收", ({ totalAmount }) => totalAmount, 8),
  amount("已收", netReceived, 8),
  {
    ...amount("抹零 / 核销 / 退货", forgivenOn, 9.5),
    // Written after the spread so that it overrides the plain money cell. A sum no larger than
    // MONEY_EPSILON becomes a dash, which keeps tiny rounding remainders from looking like a real
    // amount.
    cell: (order) => (forgivenOn(order) > MONEY_EPSILON ? formatMoney(forgivenOn(order)) : "—"),
  },
  amount("未收", ({ unpaidAmount }) => unpaidAmount, 8),
  { title: "状态", width: 6, cell: ({ status }) => PAY_STATUS_LABELS[status] },
];

/**
 * The field is renamed to prepaid while it is unpacked, because amount is already the name of the
 * column builder.
 */
const PREPAYS: Column<Prepay>[] = [
  { title: "客户", cell: ({ customerName }) => customerName },
  amount("期初预存", ({ amount: prepaid }) => prepaid, 14),
  { title: "日期", width: 12, cell: ({ date }) => date },
];
