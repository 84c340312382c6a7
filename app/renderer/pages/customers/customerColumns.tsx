import { discountLabel, formatMoney } from "../../core/basics/numbers";
import { trimmed } from "../../core/basics/texts";
import type { Customer } from "../../core/records/customer";
import { DEFAULT_CREDIT_DAYS } from "../../core/statistics";
import { CUSTOMER_LEVEL_LABELS, labelOf, MONEY_EPSILON } from "../../core/vocabulary";
import { DeleteButton } from "../../parts/list/rowActions";
import { Button } from "../../ui/Button";
import { Tag } from "../../ui/Tag";
import type { Column } from "../../ui/table/DataTable";
import { type CustomerLine, isOverLimit } from "./customerList";
import { prepaidTone } from "./prepayForm";

export type RowAction = "prepay" | "edit" | "delete";

export interface CustomerRights {
  /** What all orders of a customer come to. */
  showsRevenue: boolean;
  /** What a customer owes. */
  showsDebt: boolean;
  showsCredit: boolean;
  mayManage: boolean;
  mayPrepay: boolean;
  mayDelete: boolean;
  /** Why nothing can be written now; empty when it can. */
  writeBlock: string;
}

type OnRowAction = (action: RowAction, customer: Customer) => void;

const personOf = ({ contact, phone }: Customer) => [contact, phone].map(trimmed).filter(Boolean).join(" · ");

const reachOf = (customer: Customer) =>
  [personOf(customer), trimmed(customer.code)].filter(Boolean).join(" · ") || "未填联系方式";

const tagsText = ({ tags = [] }: Customer) => tags.join("、");

export const customerColumns = (rights: CustomerRights, onAction: OnRowAction): Column<CustomerLine>[] => [
  {
    title: "客户名称",
    tip: ({ customer }) => `${customer.name}\n${reachOf(customer)}`,
    cell: ({ customer }) => (
      <>
        <span>{customer.name}</span> {!customer.active && <Tag>停用</Tag>}
        <Reach customer={customer} />
      </>
    ),
  },
  { title: "等级", width: 6.667, spareIn: "narrow", cell: ({ customer }) => <Level {...customer} /> },
  {
    title: "挂账客户",
    width: 5.833,
    spareIn: "narrow",
    cell: ({ customer }) => (customer.creditCustomer ? <Tag quiet>挂账</Tag> : "—"),
  },
  {
    title: "分组 / 标签",
    width: 8.667,
    spareIn: "narrow",
    tip: ({ customer }) => [customer.group, tagsText(customer)].filter(Boolean).join("\n") || undefined,
    cell: ({ customer }) => (
      <>
        {trimmed(customer.group) ? <Tag quiet>{customer.group}</Tag> : "—"}
        <small>{tagsText(customer)}</small>
      </>
    ),
  },
  ...(rights.showsCredit ? CREDIT_COLUMNS : []),
  rights.showsRevenue ? TURNOVER_COLUMN : COUNT_COLUMN,
  ...(rights.showsDebt ? [debtColumn(rights.showsCredit)] : []),
  {
    title: "预存余额",
    width: 7.667,
    kind: "number",
    tone: ({ prepaid }) => prepaidTone(prepaid) ?? "muted",
    tip: ({ prepaid }) => (prepaidTone(prepaid) === "bad" ? "预存已用超，请点「预存」核对" : undefined),
    cell: ({ prepaid }) => formatMoney(prepaid),
  },
  { title: "最近业务", width: 7.5, cell: ({ stat }) => stat.lastDate || "-" },
  ...actionColumn(rights, onAction),
];

const COUNT_COLUMN: Column<CustomerLine> = {
  title: "单据",
  width: 5.833,
  kind: "number",
  cell: ({ stat }) => `${stat.count} 单`,
};

const TURNOVER_COLUMN: Column<CustomerLine> = {
  title: "单据 / 累计应收",
  width: 8.667,
  kind: "number",
  cell: ({ stat }) => (
    <>
      {stat.count} 单<small>{formatMoney(stat.amount)}</small>
    </>
  ),
};

const debtColumn = (showsLimit: boolean): Column<CustomerLine> => ({
  title: "未结金额",
  width: 7.667,
  kind: "number",
  tone: ({ stat }) => (stat.unpaid > MONEY_EPSILON ? "bad" : "muted"),
  cell: (line) => (
    <>
      {formatMoney(line.stat.unpaid)}
      {showsLimit && isOverLimit(line) && <small className="bad">超额度</small>}
    </>
  ),
});

const CREDIT_COLUMNS: Column<CustomerLine>[] = [
  {
    title: "协议折扣",
    width: 6.833,
    spareIn: "narrowest",
    cell: ({ customer: { discountRate, prices = [] } }) => (
      <>
        {discountLabel(discountRate)}
        {prices.length > 0 && <small>专属价 {prices.length} 项</small>}
      </>
    ),
  },
  {
    title: "信用额度 / 账期",
    width: 8.667,
    spareIn: "narrowest",
    kind: "number",
    cell: ({ customer: { creditLimit, creditDays = DEFAULT_CREDIT_DAYS } }) => (
      <>
        {creditLimit > 0 ? formatMoney(creditLimit) : "不限"}
        <small>{creditDays} 天账期</small>
      </>
    ),
  },
];

/** The code stands there whole or, in a narrow column, not at all. */
function Reach({ customer }: Pick<CustomerLine, "customer">) {
  const [person, code] = [personOf(customer), trimmed(customer.code)];
  if (!person || !code) return <small>{reachOf(customer)}</small>;
  return (
    <small className="reach">
      <span>{person}</span> <span>· {code}</span>
    </small>
  );
}

function Level({ level }: Pick<Customer, "level">) {
  const label = labelOf(CUSTOMER_LEVEL_LABELS, level);
  if (level === "vip") return <Tag tone="info">{label}</Tag>;
  return <Tag quiet={level !== "trade"}>{label}</Tag>;
}

/** In rem, as wide as its two words. */
const BUTTON_WIDTH = 3.333;

function actionColumn(rights: CustomerRights, onAction: OnRowAction): Column<CustomerLine>[] {
  const { mayPrepay, mayManage, mayDelete, writeBlock } = rights;
  const buttons = [mayPrepay, mayManage, mayDelete].filter(Boolean).length;
  if (buttons === 0) return [];
  return [
    {
      title: "操作",
      width: 1 + buttons * BUTTON_WIDTH,
      kind: "actions",
      cell: ({ customer }) => (
        <>
          {mayPrepay && <Button onClick={() => onAction("prepay", customer)}>预存</Button>}
          {mayManage && <Button onClick={() => onAction("edit", customer)}>编辑</Button>}
          {mayDelete && <DeleteButton writeBlock={writeBlock} onClick={() => onAction("delete", customer)} />}
        </>
      ),
    },
  ];
}
