import { formatMoney } from "../../../core/basics/numbers";
import type { Supplier } from "../../../core/records/purchasing";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { actionsColumn, type RowActions } from "../../../parts/list/rowActions";
import type { Column } from "../../../ui/table/DataTable";
import type { SupplierLine } from "../purchaseList";

const OVERPAID: Column<SupplierLine> = {
  title: "多付待退",
  width: 8.5,
  kind: "number",
  tone: ({ stat }) => (stat.overpaid > 0 ? "ok" : "muted"),
  cell: ({ stat }) => formatMoney(stat.overpaid),
};

interface SupplierColumnsOptions extends RowActions<Supplier> {
  /** Some supplier has to pay back money. */
  tellsOverpaid: boolean;
}

export const supplierColumns = ({ tellsOverpaid, ...actions }: SupplierColumnsOptions): Column<SupplierLine>[] => [
  { title: "供货商名称", tip: ({ supplier }) => supplier.name, cell: ({ supplier }) => supplier.name },
  {
    title: "联系人",
    width: 7,
    tip: ({ supplier }) => supplier.contact,
    cell: ({ supplier }) => supplier.contact || "-",
  },
  {
    title: "联系电话",
    width: 10,
    tip: ({ supplier }) => supplier.phone,
    cell: ({ supplier }) => supplier.phone || "-",
  },
  { title: "主营类别", width: 7.5, spareIn: "narrowest", cell: ({ supplier }) => supplier.category },
  {
    title: "地址",
    width: 15,
    spareIn: "narrow",
    tip: ({ supplier }) => supplier.address,
    cell: ({ supplier }) => supplier.address || "-",
  },
  { title: "进货单数", width: 6.5, spareIn: "narrow", kind: "number", cell: ({ stat }) => stat.count },
  { title: "累计进货", width: 8.5, kind: "number", cell: ({ stat }) => formatMoney(stat.amount) },
  {
    title: "未付金额",
    width: 8.5,
    kind: "number",
    tone: ({ stat }) => (stat.unpaid > MONEY_EPSILON ? "bad" : "muted"),
    cell: ({ stat }) => formatMoney(stat.unpaid),
  },
  ...(tellsOverpaid ? [OVERPAID] : []),
  { title: "最近进货", width: 7.5, cell: ({ stat }) => stat.lastDate || "-" },
  actionsColumn(actions, ({ supplier }) => supplier),
];
