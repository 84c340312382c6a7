import { datePart } from "../../../core/basics/dates";
import { sumMoney } from "../../../core/basics/numbers";
import type { DateText, Money } from "../../../core/records/common";
import type { Order, OrderPayment } from "../../../core/records/order";
import { WALK_IN } from "../../../core/vocabulary";
import { isSettledStatus, keyOf, owedInText, paidInStatus } from "./cells";
import { type ColumnMapping, normalizeHeader } from "./columns";
import { REPAID } from "./kinds";
import { type PaidMoney, paidApart, paidSince, sumByDay, sumLost, sumPayments } from "./knownMoney";
import { readAmounts, typedIn } from "./orderCells";
import { statusIn } from "./orderPayments";
import { recordKey } from "./orderRecord";
import { costOf, type RowGroup } from "./orderRows";
import type { PreviewBuild } from "./preview";
import type { ImportRow } from "./rows";

// Between its orders, a book has money that bought nothing on its day: customers paid older debts, or paid in in advance.

/** Of which day a debt is: 上次, 12月, 以前. */
const WHEN = "[之以]?前期?|[旧老]|上个?[年月期次回]|[年月日号份底]";
/** 收回上次欠款, 还12月货款, 宏远还款 and 结账, but not 收款收据, which is printed. */
const REPAYMENT = new RegExp(
  `^(?:客户|部分|[年月日号份底])*(?:(?:归还|偿还|结算|[收付还回结补清交][到回清交]?)(?:${WHEN}|部分|全部)*的?(?:[欠货余尾]?[款账帐]|欠|钱)|[付收结还]清)了?$|^还(?:${WHEN})+的?$|还款$`,
);
const TOP_UP = /^(?:客户|会员|账户)*卡?(?:充值?|储值|预存)(?:款|金额?)?赠?送?$/;
/** 上月欠款, 前欠 and 老账: carried over from an earlier page, or what is paid of it. */
const OLD_DEBT = new RegExp(`^(?:${WHEN})+的?(?:[欠余]款?|欠?[账帐]款?|结[余转欠]|余额)$|^期初(?:余额|欠款|应收)$`);

/** 画册定金 and 预付款: the sale has a row of its own, or is still to come. */
export const PAID_AHEAD = /[定订]金|预付|首[付款]/;

/** Whether the row has money that came or went, and nothing that it was for but a debt. */
export function isOnlyPaid(row: ImportRow): boolean {
  const received = row.numberOrNone("received") ?? 0;
  return dueOf(row) === 0 && received !== 0 && [0, -received].includes(row.numberOrNone("unpaid") ?? 0);
}

export const isPaidAhead = ({ rows }: Pick<RowGroup, "rows">) =>
  rows.every((row) => PAID_AHEAD.test(goodsIn(row)) || (isOnlyPaid(row) && PAID_AHEAD.test(row.text("remark"))));

/** The rest of a price is never a sale of its own: it is part of one. */
const REST = /[尾余]款/;
/** 付11月账款 and 打款, where the customer owes something and the row has no other sum. */
const FOR_DEBT = /(?:[款账帐钱欠清]|月结)$|^[付结还]/;
/** 客户转账 and 微信 say nothing of goods. */
const MAY_BE_PAID = new RegExp(`${FOR_DEBT.source}|^(?:客户)?$`);

/** 收到横幅款, 来结账 and 支票到账: even where a sale is told by what came in for it. 收据 and 结婚照 are sold. */
const SAYS_PAID =
  /^(?:客户)?(?:收(?![据费银]|款.)|[付还]|补(?![打印做拍])|来?结(?!婚)|[转汇打交拿送]来|到).*[款账帐钱费欠清]$/;

/** What stands beside such words without changing them. */
const BESIDE = /现金|微信|支付宝|支票|银行|对公|转账|汇款|刷卡|扫码|[\d\s.,:;，。、()¥元+/-]/g;

/** As the type of a row that names its goods, these tell how the goods were paid: 储值 does so unless they are a 会员卡. */
const tellsHowPaid = (type: string, goods: string) =>
  /^(?:[付收结]清|结[款账帐])$/.test(type) || (/^(?:预存|储值)$/.test(type) && !/会员|预存|[充储卡]/.test(goods));

const wordOf = (text: string) => text.normalize("NFKC").replace(BESIDE, "");

type Kind = PaidMoney["kind"];

function kindIn(text: string): Kind | undefined {
  const word = wordOf(text);
  if (REPAYMENT.test(word)) return "repayment";
  if (OLD_DEBT.test(word)) return "oldDebt";
  return TOP_UP.test(word) ? "topUp" : undefined;
}

/** What a row was sold for is called so. */
export const goodsIn = (row: ImportRow) => row.text("itemName") || row.text("projectName") || row.text("taskName");

function kindOf(row: ImportRow): Kind | undefined {
  const [goods, remark] = [goodsIn(row), row.text("remark")];
  const type = row.type.replace(/单$/, "");
  const kind = goods && tellsHowPaid(type, goods) ? undefined : kindIn(type);
  // Beside a sum alone, 付清 and 收款 say that this one was paid.
  const text = goods || (/[还欠充]/.test(remark) ? remark : "");
  return kind ?? (saysRest(row, text) ? undefined : kindIn(text));
}

/** 还欠200 may be a debt of 200 that was paid back, or what is still owed of this sale: then the row has another sum. */
function saysRest(row: ImportRow, text: string): boolean {
  const [due, rest, received] = [dueOf(row), owedInText(text), row.numberOrNone("received")];
  if (due <= 0 || !wordOf(text).startsWith("还欠")) return false;
  return received === undefined ? rest !== undefined && rest !== due : received < due;
}

const DUES = ["totalAmount", "amount"];

/** A list without any of them tells who has paid how much: whoever owed that much has paid a debt. */
const OF_SALES = [...DUES, "unpaid", "price", "itemName", "projectName", "taskName"];

/** What a customer had to pay, of the ledger and of the book. */
export interface Owed {
  debts: readonly Money[];
  /** What was left of them on the day in question. */
  open: Money;
}

/** Without these, a sale that was paid at once and a debt that is paid have their sums in the same column. */
export const tellsDue = (mapping: ColumnMapping) => DUES.some((key) => mapping[key] !== undefined);

const saysPaid = (row: ImportRow) => SAYS_PAID.test(wordOf(goodsIn(row)));

/** Whether a row that is taken for a sale may just as well be what the customer has paid of `debts`. */
export function mayBeRepayment({ mapping }: PreviewBuild, { rows }: Pick<RowGroup, "rows">, { debts }: Owed): boolean {
  if (debts.length === 0 || tellsDue(mapping)) return debts.length > 0;
  const { received } = readAmounts(rows);
  return debts.includes(received) || rows.some((row) => goodsIn(row) && MAY_BE_PAID.test(wordOf(goodsIn(row))));
}

const dueOf = (row: ImportRow): Money => row.numberOrNone("totalAmount") || costOf(row);

/** Parts such rows from an order that they were taken for lines of. One that only says what was received paid for it. */
export function partOtherMoney(group: RowGroup): RowGroup[] {
  const others = group.rows.filter((row) => kindOf(row) && dueOf(row) !== 0);
  if (others.length === 0 || others.length === group.rows.length) return [group];
  const rows = group.rows.filter((row) => !others.includes(row));
  return [{ ...group, rows }, ...others.map((row) => ({ ...group, rows: [row], number: "" }))];
}

/** How money was paid, and where it went. */
export interface Place {
  /** As the sheet says it. */
  howPaid: string;
  payMethod: string;
  accountId: string;
  /** What the sheet calls an account that cannot take it; else empty. */
  missingAccount: string;
}

/** Money that was no sale. */
export interface OtherMoney extends PaidMoney {
  place: Place;
  /** Whether the book takes it off what the customer owed. */
  isOffDebt: boolean;
  /** The order of this import whose debt was told without it. */
  orderId?: string;
}

/**
 * What the rows of an order are instead, and how much it was. `debts` are what the customer had to pay: then also a sum that
 * was received for nothing new is a repayment.
 */
export function findOtherMoney(
  { mapping, headOf }: PreviewBuild,
  { rows }: Pick<RowGroup, "rows">,
  status: string,
  { debts, open }: Owed = { debts: [], open: 0 },
): Pick<OtherMoney, "kind" | "amount"> | undefined {
  const due = sumMoney(rows, dueOf);
  const received = readAmounts(rows).received || paidInStatus(status);
  const amount = Math.abs(due) || received;
  const [kind, ...others] = new Set(rows.map(kindOf));
  const isPaid = amount > 0 && (due <= 0 || received >= due || isSettledStatus(status));
  if (kind && others.length === 0) return { kind: kind === "oldDebt" && isPaid ? "repayment" : kind, amount };
  if (amount === 0) return undefined;
  // What one walk-in pays is no other's debt.
  const isKnown = rows.every((row) => row.text("customerName") !== WALK_IN);
  const owed = sumMoney(debts, (debt) => debt);
  if (OF_SALES.every((key) => mapping[key] === undefined)) {
    return isKnown && amount > 0 && owed >= amount ? { kind: "repayment", amount } : undefined;
  }
  const isOnlyMoney = rows.every(isOnlyPaid);
  if (!tellsDue(mapping)) {
    const isPaid = REPAID.test(normalizeHeader(headOf("received"))) || rows.every(saysPaid);
    return isKnown && isOnlyMoney && isPaid && open >= amount ? { kind: "repayment", amount } : undefined;
  }
  if ((isOnlyMoney || (due >= 0 && isPaid)) && isPaidAhead({ rows })) return { kind: "deposit", amount };
  if (due !== 0 || amount < 0) return undefined;
  const says = (words: RegExp) => rows.some((row) => words.test(goodsIn(row)) || words.test(row.text("remark")));
  // A debt below 0 takes it off those above.
  if (isOnlyMoney && (says(REST) || typedIn(rows, "unpaid"))) return { kind: "repayment", amount };
  if (debts.length === 0) return undefined;
  const isNameless = rows.every((row) => !wordOf(goodsIn(row)) && !row.numberOrNone("qty"));
  const isDebt = debts.includes(amount) || owed === amount;
  const isForDebt = isOnlyMoney && isKnown && (isDebt || rows.some((row) => FOR_DEBT.test(wordOf(goodsIn(row)))));
  return isNameless || isForDebt || DUES.some((key) => typedIn(rows, key) === 0)
    ? { kind: "repayment", amount }
    : undefined;
}

/** What a deposit says that it was paid for; empty where it says only that it is one. */
const goodsOfDeposit = (row: ImportRow) =>
  goodsIn(row)
    .replace(/[预支收]?付?(?:[定订]金|预付|首[付款]).*$/, "")
    .trim();

export function isNamedBy({ row }: OtherMoney, { items }: Order): boolean {
  const goods = goodsOfDeposit(row);
  return goods !== "" && items.some(({ name }) => name.includes(goods) || goods.includes(name));
}

/**
 * Finds the deposit of an order among those that have rows of their own: what is still owed was told with it. One with an `orderId`
 * is taken, and so is one that the ledger knows: it was for an earlier order.
 */
export function createDepositFinder(build: PreviewBuild, groups: readonly RowGroup[]) {
  const known = [sumPayments(build.context.orders, paidSince), sumLost(build.context)];
  // The whole day's: what else was paid then may have come in before.
  const told = sumByDay(
    groups
      .filter(({ rows }) => rows.every(isOnlyPaid))
      .map(({ first, rows, day }) => ({
        customerName: first.text("customerName"),
        date: day,
        amount: readAmounts(rows).received,
      })),
  );
  const deposits = groups.flatMap((group) => {
    const money = isPaidAhead(group) ? findOtherMoney(build, group, statusIn(build, group.rows)) : undefined;
    if (money?.kind !== "deposit" || money.amount <= 0) return [];
    const key = recordKey(group.first.text("customerName"), group.day, 0);
    if (sumMoney(known, (sums) => sums.get(key)) >= (told.get(key) ?? money.amount)) return [];
    const [customer, goods] = [keyOf(group.first.text("customerName")), goodsOfDeposit(group.first)];
    return { group, customer, goods, amount: money.amount, isNamed: goods !== "", orderId: "" };
  });
  return {
    find: ({ first, rows, day }: RowGroup) =>
      deposits.find(
        ({ group, customer, goods, orderId }) =>
          !orderId &&
          group.first !== first &&
          group.day <= day &&
          customer === keyOf(first.text("customerName")) &&
          rows.some((row) => goodsIn(row).includes(goods) || goods.includes(goodsIn(row))),
      ),
    orderOf: (deposit: RowGroup) => deposits.find(({ group }) => group === deposit)?.orderId,
  };
}

/** Whether a deposit names goods that the order does not have. */
export const isForOthers = (money: OtherMoney, order: Order) =>
  money.kind === "deposit" && goodsOfDeposit(money.row) !== "" && !isNamedBy(money, order);

/** Whether a deposit may be for the order: an older one has to name the same goods, and so has any of a walk-in. */
export function isDepositFor(money: OtherMoney, order: Order): boolean {
  const { row, customerName, date, amount } = money;
  // What is left to pay, in a row of its own, is none of what was paid before.
  const isRest = order.unpaidAmount === order.totalAmount && order.items.every(({ name }) => /[尾余]款/.test(name));
  if (order.unpaidAmount < amount || isRest) return false;
  if (isNamedBy(money, order)) return true;
  return customerName !== WALK_IN && (goodsOfDeposit(row) === "" || datePart(order.businessDate) >= date);
}

/**
 * Whether a deposit has an amount of its own, and no order of the customer holds it in its price: one that does lacks just that
 * sum, or an earlier import has paid it so. Of other goods, whoever owes all has paid no deposit.
 */
export function isSale({ preview, context }: PreviewBuild, money: OtherMoney): boolean {
  const { kind, row, customerName, date, amount } = money;
  if (kind !== "deposit" || dueOf(row) === 0) return false;
  const isOwn = (order: Order) => keyOf(order.customerName) === keyOf(customerName);
  const isThis = (payment: OrderPayment) => payment.date === date && payment.amount === amount;
  return !(
    preview.orders.some(
      (order) =>
        order.unpaidAmount === amount &&
        isOwn(order) &&
        isDepositFor(money, order) &&
        (order.totalAmount > amount || isNamedBy(money, order)),
    ) || context.orders.some((order) => paidApart(order).some(isThis) && isOwn(order))
  );
}

/** Tells whether a row without goods has paid a debt by an earlier import: the customer may owe nothing any more. */
export function createRepaymentCheck({ context, mapping }: Pick<PreviewBuild, "context" | "mapping">) {
  const imported = sumPayments(context.orders, paidApart);
  return (rows: readonly ImportRow[], customerName: string, date: DateText) => {
    const { received } = readAmounts(rows);
    const known = imported.get(recordKey(customerName, date, 0)) ?? 0;
    return received > 0 &&
      known >= received &&
      rows.every((row) => isOnlyPaid(row) && (tellsDue(mapping) || !goodsIn(row) || saysPaid(row)))
      ? { kind: "repayment" as const, amount: received }
      : undefined;
  };
}
