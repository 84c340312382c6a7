import { datePart, timePart } from "../../../core/basics/dates";
import { formatMoney } from "../../../core/basics/numbers";
import { IS_LOCAL_EDITION } from "../../../core/edition";
import {
  forgivenAmount,
  isPending,
  isUnpaid,
  netReceived,
  overpaidAmount,
  payStatusLabel,
  payStatusOf,
  refundedTotal,
  setOffTotal,
} from "../../../core/orderMath";
import { paidBy, paidWays, takenOut } from "../../../core/payments";
import type { Money } from "../../../core/records/common";
import type { Order } from "../../../core/records/order";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { NotUploadedTag } from "../../../parts/NotUploaded";
import { Button } from "../../../ui/Button";
import { DocumentCode } from "../../../ui/DocumentCode";
import { Tag } from "../../../ui/Tag";
import type { Column } from "../../../ui/table/DataTable";
import { type TimeBasis, tellPaidWays, timeOf } from "./orderFilters";
import { awaitsPerformance, isLockedFor, type OrderRights } from "./orderRights";

export type RowAction = "receipt" | "edit" | "collect" | "more";
export type OnRowAction = (action: RowAction, order: Order) => void;

export const DATE_TITLES: Readonly<Record<TimeBasis, string>> = { business: "业务日期", created: "登记时间" };

const LONGEST_SUMMARY = 22;

const namesOf = ({ items }: Order) =>
  items
    .map(({ name }) => name)
    .filter(Boolean)
    .join("、");

/** Cut without dots, a number would read as a smaller one. */
function summaryOf(order: Order) {
  const names = namesOf(order);
  return names.length > LONGEST_SUMMARY ? `${names.slice(0, LONGEST_SUMMARY)}…` : names || "-";
}

const joined = (...parts: (string | undefined)[]) => parts.filter(Boolean).join(" · ");

/** What the window leaves no column for, and a second line tells instead. */
export interface LeftOut {
  /** 备注 and 打印 */
  notes: boolean;
  /** 经营项目 as well */
  work: boolean;
}

/** Thirteen columns, of which a window shows as many as it has room for. */
export const orderColumns = (
  basis: TimeBasis,
  rights: OrderRights,
  leftOut: LeftOut,
  onAction: OnRowAction,
): Column<Order>[] => [
  {
    title: "单据编号",
    width: 9.75,
    tip: ({ code }) => code,
    cell: ({ id, code, printCount }) => (
      <>
        <DocumentCode code={code} />
        <small>
          {!IS_LOCAL_EDITION && <NotUploadedTag id={id} />}
          {leftOut.notes && printCount ? `打印 ${printCount} 次` : ""}
        </small>
      </>
    ),
  },
  {
    title: DATE_TITLES[basis],
    width: 7,
    cell: (order) => (
      <>
        {datePart(timeOf(order, basis))}
        <small>{timePart(timeOf(order, basis))}</small>
      </>
    ),
  },
  {
    title: "客户单位",
    tip: (order) => (leftOut.work ? joined(order.customerName, namesOf(order), order.remark) : order.customerName),
    cell: (order) => (
      <>
        {order.customerName}
        {leftOut.work ? (
          <small>{joined(summaryOf(order), order.remark)}</small>
        ) : (
          rights.showsPhones && <small>{order.customerPhone}</small>
        )}
      </>
    ),
  },
  {
    title: "经营项目",
    spareIn: "narrow",
    tip: (order) => joined(namesOf(order), leftOut.notes ? order.remark : ""),
    cell: (order) => (
      <>
        {summaryOf(order)}
        <small>{joined(order.projectName || `${order.items.length} 项`, leftOut.notes ? order.remark : "")}</small>
      </>
    ),
  },
  {
    title: "经手人",
    width: 5.25,
    spareIn: rights.worksAlone ? "usual" : "narrow",
    cell: ({ operatorName }) => operatorName,
  },
  { title: "应收", width: 6.833, kind: "number", cell: ({ totalAmount }) => formatMoney(totalAmount) },
  // What is not open of the amount
  {
    title: "已结",
    width: 6.833,
    spareIn: "narrowest",
    kind: "number",
    tip: (order) => marksOf(order).join("、"),
    cell: (order) => <Received order={order} />,
  },
  {
    title: "未结",
    width: 6.833,
    kind: "number",
    tone: (order) => (isUnpaid(order) ? "bad" : "muted"),
    cell: (order) => {
      const closed: [how: string, amount: Money | undefined][] = [
        ["核销", order.writeOffAmount],
        ["退货", setOffTotal(order)],
        ["抹零", forgivenAmount(order)],
      ];
      // A row has two lines, and few debts were closed in several ways.
      const [how, amount = 0] = closed.find(([, sum = 0]) => sum > MONEY_EPSILON) ?? [];
      return (
        <>
          {formatMoney(order.unpaidAmount)}
          {how && <small>{`${how} ${formatMoney(amount)}`}</small>}
        </>
      );
    },
  },
  { title: "状态", width: 8.2, cell: (order) => <States order={order} rights={rights} /> },
  {
    title: "结算方式",
    width: 6.25,
    spareIn: "narrow",
    tip: (order) => tellPaidWays(order) || paidBy(order),
    cell: (order) => {
      const [latest, ...others] = paidWays(order).keys();
      return (
        <>
          {latest}
          <small>{others.join("、")}</small>
        </>
      );
    },
  },
  {
    title: "打印",
    width: 4.5,
    spareIn: "usual",
    tone: ({ printCount }) => (printCount ? undefined : "muted"),
    cell: ({ printCount }) => (printCount ? `${printCount} 次` : "未打印"),
  },
  {
    title: "操作",
    width: 14,
    kind: "actions",
    cell: (order) => <Buttons order={order} rights={rights} onAction={onAction} />,
  },
  { title: "备注", width: 12, spareIn: "usual", tip: ({ remark }) => remark, cell: ({ remark }) => remark || "-" },
];

/**
 * A row has two lines: what is still to be paid back comes first. Only the owner pays back, and has to see what others have
 * taken out of an order.
 */
const marksOf = (order: Order): string[] =>
  (
    [
      ["多收", overpaidAmount(order)],
      ["减少", takenOut(order)],
      ["已退", refundedTotal(order)],
    ] as const
  ).flatMap(([how, amount]) => (amount > MONEY_EPSILON ? `${how} ${formatMoney(amount)}` : []));

function Received({ order }: { order: Order }) {
  const [mark] = marksOf(order);
  return (
    <>
      {formatMoney(netReceived(order))}
      {mark && <small className="bad">{mark}</small>}
    </>
  );
}

/** Only what is still open has a ground. */
const STATE_TAGS = { paid: { tone: "ok", quiet: true }, partial: { tone: "warn" }, unpaid: { tone: "bad" } } as const;

function States({ order, rights }: { order: Order; rights: OrderRights }) {
  // The colour goes by the money that stayed, the word by all that came in.
  const state = payStatusOf({ unpaid: order.unpaidAmount, paid: netReceived(order) });
  return (
    <>
      <Tag {...STATE_TAGS[state]}>{payStatusLabel(order)}</Tag>
      <small>
        {!rights.worksAlone && isPending(order) && <Tag quiet>待审</Tag>}
        {!rights.worksAlone && awaitsPerformance(rights, order) && (
          <span title="有手动编写行还没分绩效，点操作里的「分绩效」处理">
            <Tag quiet>未分绩效</Tag>
          </span>
        )}
      </small>
    </>
  );
}

interface ButtonsProps {
  order: Order;
  rights: OrderRights;
  onAction: OnRowAction;
}

function Buttons({ order, rights, onAction }: ButtonsProps) {
  const isLocked = isLockedFor(rights, order);
  return (
    <>
      <Button onClick={() => onAction("receipt", order)}>预览</Button>
      <Button
        disabled={isLocked}
        title={isLocked ? "已审核：如需修改请联系店主先反审" : undefined}
        onClick={() => onAction("edit", order)}
      >
        修改
      </Button>
      {isUnpaid(order) && (
        <Button
          kind="success"
          disabled={rights.writeBlock !== ""}
          title={rights.writeBlock || undefined}
          onClick={() => onAction("collect", order)}
        >
          收款
        </Button>
      )}
      <Button
        className="end"
        title={rights.isOwner ? "退款、审核、分绩效、删除等" : "再来一单等"}
        onClick={() => onAction("more", order)}
      >
        更多
      </Button>
    </>
  );
}
