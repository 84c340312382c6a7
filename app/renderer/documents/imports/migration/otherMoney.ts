import { datePart, formatDate } from "../../../core/basics/dates";
import { newId } from "../../../core/basics/ids";
import { formatFixed, roundMoney, sumMoney, takeInTurn } from "../../../core/basics/numbers";
import { netReceived } from "../../../core/orderMath";
import { BY_BALANCE, bookPayment, prepaidNote } from "../../../core/payments";
import type { DateText, Money } from "../../../core/records/common";
import type { Order, OrderPayment } from "../../../core/records/order";
import { IMPORT_PAYMENT_NOTE, MONEY_EPSILON, WALK_IN } from "../../../core/vocabulary";
import { isSettledStatus, keyOf, owedInText, paidInStatus } from "./cells";
import { broughtOrders } from "./correctedOrders";
import { readAmounts, typedIn } from "./orderCells";
import { statusIn } from "./orderPayments";
import { isOpeningReceivable, recordKey } from "./orderRecord";
import { costOf, type RowGroup } from "./orderRows";
import { type ImportContext, listOf, type PreviewBuild } from "./preview";
import type { watchReturns } from "./returnedGoods";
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
const PAID_AHEAD = /[定订]金|预付|首[付款]/;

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

/** What stands beside such words without changing them. */
const BESIDE = /现金|微信|支付宝|银行|对公|转账|汇款|刷卡|扫码|[\d\s.,:;，。、()¥元+/-]/g;

/** An "excess" is what was paid beyond an order. */
type Kind = "repayment" | "deposit" | "topUp" | "oldDebt" | "excess";

/** As the type of a row that names its goods, these tell how the goods were paid: 储值 does so unless they are a 会员卡. */
const tellsHowPaid = (type: string, goods: string) =>
  /^(?:[付收结]清|结[款账帐])$/.test(type) || (/^(?:预存|储值)$/.test(type) && !/会员|预存|[充储卡]/.test(goods));

const wordOf = (text: string) => text.normalize("NFKC").replace(BESIDE, "");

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
export interface OtherMoney {
  kind: Kind;
  row: ImportRow;
  customerName: string;
  amount: Money;
  date: DateText;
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
  { mapping }: PreviewBuild,
  { rows }: Pick<RowGroup, "rows">,
  status: string,
  debts: readonly Money[],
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
  if (DUES.every((key) => mapping[key] === undefined)) return undefined;
  const isOnlyMoney = rows.every(isOnlyPaid);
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

function isNamedBy({ row }: OtherMoney, { items }: Order): boolean {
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
    const money = isPaidAhead(group) ? findOtherMoney(build, group, statusIn(build, group.rows), []) : undefined;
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
const isForOthers = (money: OtherMoney, order: Order) =>
  money.kind === "deposit" && goodsOfDeposit(money.row) !== "" && !isNamedBy(money, order);

/** Whether a deposit may be for the order: an older one has to name the same goods, and so has any of a walk-in. */
function isDepositFor(money: OtherMoney, order: Order): boolean {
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

const sumOfDebts = (orders: readonly Order[]) => sumMoney(orders, ({ unpaidAmount }) => unpaidAmount);

const openUntil = (day: DateText, orders: readonly Order[]) =>
  orders.filter((order) => order.unpaidAmount > MONEY_EPSILON && datePart(order.businessDate) <= day);

/** 付12月款 and 还上月欠款: the last day of the month that was paid for; else the day of the payment. */
function paidUntil({ row, date }: OtherMoney): DateText {
  const words = `${goodsIn(row)} ${row.text("remark")}`;
  const [, month, last] = /(?<!\d)(?:(1[0-2]|[1-9])月(?!\d)|(上个?月))/.exec(words) ?? [];
  const [year = 0, own = 0] = date.split("-").map(Number);
  const paid = last ? own - 1 : Number(month ?? own);
  return paid === own ? date : formatDate(new Date(paid > own ? year - 1 : year, paid, 0));
}

/**
 * Which of the customer's orders a payment was for: one or more of just that sum, else the oldest ones. A deposit may come before
 * its order.
 */
function findPaidOrders(own: readonly Order[], money: OtherMoney): readonly Order[] {
  const { kind, customerName, amount, date, isOffDebt } = money;
  // What a walk-in gave beyond the price went back as change, and who owes something is another one.
  const isChange = kind === "excess" && customerName === WALK_IN;
  if (isChange || kind === "topUp" || kind === "oldDebt" || amount <= 0) return [];
  const open = (kind === "deposit" ? own.filter((order) => isDepositFor(money, order)) : openUntil(date, own)).sort(
    (a, b) => a.businessDate.localeCompare(b.businessDate),
  );
  const equal = open.filter(({ unpaidAmount }) => unpaidAmount === amount);
  const one = equal.find((order) => kind === "deposit" && isNamedBy(money, order)) ?? equal[0];
  if (one) return [one];
  const owed = sumOfDebts(open);
  if (kind === "deposit") return open.length === 1 ? open : [];
  // 付11月账款: all of the oldest ones, up to some day.
  let sum = 0;
  const last = open.findIndex(({ unpaidAmount }) => {
    sum = roundMoney(sum + unpaidAmount);
    return sum === amount;
  });
  if (kind === "repayment" && customerName !== WALK_IN && last >= 0) return open.slice(0, last + 1);
  const debtors = new Set(open.map(({ customerId }) => customerId));
  // A book that begins in January has no debt of December.
  const isOfBook = datePart(open[0]?.businessDate) <= paidUntil(money);
  const isOnAccount = kind === "repayment" && isOfBook && debtors.size === 1 && !debtors.has("");
  return owed === amount || ((isOffDebt || isOnAccount) && owed > amount) ? open : [];
}

const WHERE_TO_BOOK = "写入后请到「账目单据」，在欠款的单据上登记收款";

/** Names what has to be entered in another way. `owed` is what the customer had to pay on that day. */
function nameLeftOut({ fail, warn }: PreviewBuild, money: OtherMoney, owed: Money): void {
  const { kind, row, customerName, amount } = money;
  const sum = amount > 0 ? ` ${formatFixed(amount)} 元` : "";
  if (kind === "excess") {
    const how = `还以前欠款的，${WHERE_TO_BOOK}`;
    warn(row, `「${customerName}」已收大于应收，已按应收封顶，多收的${sum}没有导入：${how}`);
  } else if (kind === "repayment" && owed < amount) {
    const debt = owed > 0 ? `只欠 ${formatFixed(owed)} 元` : "没有这笔欠款";
    const how = "以前的欠款，请先用「期初应收」导入，再导入这张表";
    fail(row, `「${customerName}」的还款${sum}没有导入，账上和表里${debt}：${how}`);
  } else if (kind === "repayment") {
    fail(row, `「${customerName}」的还款${sum}没有导入，看不出付的是哪一单：${WHERE_TO_BOOK}`);
  } else if (kind === "deposit" && amount < 0) {
    const how = "收定金时记过账的，请在那张单据上登记退款";
    fail(row, `「${customerName}」退回的定金 ${formatFixed(-amount)} 元没有导入：${how}`);
  } else if (kind === "deposit") {
    const how = "写入后请在它那张单据上登记收款；活还没做的，请记到「客户档案 → 预存」";
    fail(row, `「${customerName}」的定金${sum}没有导入，看不出付的是哪一单：${how}`);
  } else if (kind === "oldDebt") {
    fail(row, `「${customerName}」以前的欠款${sum}没有导入，它不是新的销售：还没还的，请用「期初应收」导入`);
  } else {
    const how = "客户现在的预存余额，请用「期初预存」导入";
    fail(row, `「${customerName}」的充值${sum}没有导入，它不算营业额：${how}`);
  }
}

function payWith({ date, place }: OtherMoney, order: Order, amount: Money): Order {
  // What comes in with an order has its time.
  const made = { id: newId("pay"), date, amount, kind: "", diff: 0, createdAt: `${date} 12:01` } as const;
  const { payMethod, accountId } = place;
  if (payMethod !== BY_BALANCE) {
    return bookPayment(order, { ...made, payMethod, accountId, note: IMPORT_PAYMENT_NOTE }, null);
  }
  const note = `${IMPORT_PAYMENT_NOTE}${prepaidNote(amount)}`;
  const paid = bookPayment(order, { ...made, payMethod: "无", accountId: order.accountId, note }, null);
  return { ...paid, prepayAmount: roundMoney(order.prepayAmount + amount) };
}

/** What was taken off the order's debt since: what came in with the order stands first. */
const paidSince = (order: Order) =>
  (order.payments ?? []).filter(
    ({ date, createdAt }, place) => place > 0 || date !== datePart(order.businessDate) || createdAt !== order.createdAt,
  );

/** What an earlier import has taken off it. */
export const paidApart = (order: Order) => paidSince(order).filter(({ note }) => note?.startsWith(IMPORT_PAYMENT_NOTE));

/** 12.20付200 beside an order: what came in on that day is in what the order says that it has received. */
const PAID_ON = /(\d{1,2})[.月/-](\d{1,2})[日号]?\D*[付收还结]\D*(\d+(?:\.\d+)?)/;

/** Tells whether the remark of an order names a payment that has a row of its own as well. Each names one. */
function createRemarkFinder(orders: readonly Order[]) {
  const told: string[] = [];
  for (const order of orders) {
    const [, month = "", day = "", sum] = PAID_ON.exec(order.remark ?? "") ?? [];
    const received = roundMoney(order.receivedAmount - sumMoney(paidSince(order), ({ amount }) => amount));
    if (!sum || received < Number(sum)) continue;
    told.push(`${keyOf(order.customerName)} ${month.padStart(2, "0")}-${day.padStart(2, "0")} ${Number(sum)}`);
  }
  return ({ customerName, date, amount }: OtherMoney): boolean => {
    const place = told.indexOf(`${keyOf(customerName)} ${date.slice(5)} ${amount}`);
    if (place >= 0) told.splice(place, 1);
    return place >= 0;
  };
}

/** What customers have paid on a day. */
function sumByDay(paid: readonly Pick<OtherMoney, "customerName" | "date" | "amount">[]): Map<string, Money> {
  const sums = new Map<string, Money>();
  for (const { customerName, date, amount } of paid) {
    const key = recordKey(customerName, date, 0);
    sums.set(key, roundMoney((sums.get(key) ?? 0) + amount));
  }
  return sums;
}

const sumPayments = (orders: readonly Order[], paymentsOf: typeof paidSince) =>
  sumByDay(
    orders.flatMap((order) =>
      paymentsOf(order).map(({ date, amount }) => ({ customerName: order.customerName, date, amount })),
    ),
  );

/** What earlier imports have booked on orders that were deleted since, or given to somebody else. */
function sumLost(context: ImportContext): Map<string, Money> {
  const gone = new Map<string, string>();
  for (const { brought, order } of broughtOrders(context)) {
    if (keyOf(order?.customerName) !== keyOf(brought.customerName)) gone.set(brought.id, brought.customerName);
  }
  const booked = (context.batches ?? []).filter(({ status }) => status !== "rolledBack");
  return sumByDay(
    booked
      .flatMap(({ repaid = [] }) => repaid)
      .flatMap(({ orderId, ...paid }) => {
        const customerName = gone.get(orderId);
        return customerName === undefined ? [] : { customerName, ...paid };
      }),
  );
}

/** Tells whether a row without goods has paid a debt by an earlier import: the customer may owe nothing any more. */
export function createRepaymentCheck({ context }: Pick<PreviewBuild, "context">) {
  const imported = sumPayments(context.orders, paidApart);
  return (rows: readonly ImportRow[], customerName: string, date: DateText) => {
    const { received } = readAmounts(rows);
    const known = imported.get(recordKey(customerName, date, 0)) ?? 0;
    return received > 0 && known >= received && rows.every(isOnlyPaid)
      ? { kind: "repayment" as const, amount: received }
      : undefined;
  };
}

/**
 * Finds what somebody has entered by hand for a row: one receipt after another that come to its sum, whatever day they bear.
 * `left` is what no other row has claimed of a day.
 */
function createTypedFinder({ orders }: ImportContext, left: ReadonlyMap<string, Money>) {
  const typed = new Map<string, { orderDay: DateText; payment: OrderPayment }[]>();
  for (const order of orders) {
    const imported = paidApart(order);
    const payments = paidSince(order).filter((payment) => !imported.includes(payment));
    if (payments.length === 0) continue;
    const own = typed.get(keyOf(order.customerName)) ?? [];
    typed.set(keyOf(order.customerName), own);
    for (const payment of payments) own.push({ orderDay: datePart(order.businessDate), payment });
  }
  for (const own of typed.values()) own.sort((a, b) => a.payment.createdAt.localeCompare(b.payment.createdAt));
  return ({
    kind,
    customerName,
    date,
    amount,
  }: Pick<OtherMoney, "kind" | "customerName" | "date" | "amount">): readonly OrderPayment[] => {
    const since = (typed.get(keyOf(customerName)) ?? [])
      .filter(
        ({ orderDay, payment }) => (kind === "deposit" || orderDay <= date) && datePart(payment.createdAt) >= date,
      )
      .map(({ payment }) => payment)
      .filter((payment) => (left.get(recordKey(customerName, payment.date, 0)) ?? 0) >= payment.amount);
    for (let first = 0; first < since.length; first++) {
      for (let [next, sum] = [first, 0]; next < since.length && sum < amount; next++) {
        sum = roundMoney(sum + (since[next]?.amount ?? 0));
        if (sum === amount) return since.slice(first, next + 1);
      }
    }
    return [];
  };
}

/** Finds the prepaid money as which somebody has entered a deposit for work that was still to be done. Each is found once. */
function createPrepaidFinder({ prepays }: ImportContext) {
  const left = prepays.filter(({ kind, opening }) => kind === "recharge" && !opening);
  return ({ customerName, date, amount }: Pick<OtherMoney, "customerName" | "date" | "amount">) => {
    const place = left.findIndex(
      (paid) =>
        paid.amount === amount && datePart(paid.createdAt) >= date && keyOf(paid.customerName) === keyOf(customerName),
    );
    return place < 0 ? undefined : left.splice(place, 1)[0];
  };
}

/** Tells what the ledger lacks of a repayment: an earlier import has booked it, or somebody did by hand. */
function createKnownRepayments({ context, skip, leaveOut, warn }: PreviewBuild) {
  const [left, imported] = [sumPayments(context.orders, paidSince), sumPayments(context.orders, paidApart)];
  const lost = sumLost(context);
  const findTyped = createTypedFinder(context, left);
  const findPrepaid = createPrepaidFinder(context);
  return ({ kind, row, customerName, date, amount }: OtherMoney): Money => {
    const key = recordKey(customerName, date, 0);
    if ((kind !== "repayment" && kind !== "deposit") || amount <= 0) return amount;
    const known = left.get(key) ?? 0;
    const rest = roundMoney(known - amount);
    const what = `「${customerName}」的${kind === "deposit" ? "定金" : "还款"} ${formatFixed(amount)} 元账上已有`;
    if (rest >= 0) {
      left.set(key, rest);
      leaveOut(row, `${what}，已跳过`);
      return 0;
    }
    const typed = findTyped({ kind, customerName, date, amount });
    if (typed.length > 0) {
      for (const payment of typed) {
        const day = recordKey(customerName, payment.date, 0);
        left.set(day, roundMoney((left.get(day) ?? 0) - payment.amount));
      }
      const days = [...new Set(typed.map((payment) => payment.date))].join("、");
      const how = "另外收的，请到「账目单据」登记收款";
      skip(row, `${what}（${days} 登记的收款），没有再记；${how}`);
      return 0;
    }
    const prepaid = kind === "deposit" && findPrepaid({ customerName, date, amount });
    if (prepaid) {
      skip(row, `${what}（${datePart(prepaid.date)} 记的预存），没有再记；单据上还欠的，请用预存付`);
      return 0;
    }
    // The rest went with the orders of another import that was undone.
    const part = Math.min(known, imported.get(key) ?? 0);
    const missing = roundMoney(amount - part);
    const lostRest = roundMoney((lost.get(key) ?? 0) - missing);
    if (lostRest >= 0) {
      lost.set(key, lostRest);
      left.set(key, roundMoney(known - part));
      skip(row, `「${customerName}」有 ${formatFixed(missing)} 元还的是后来删掉或改给别人的单据，已跳过`);
      return 0;
    }
    if (part <= 0) return amount;
    left.set(key, roundMoney(known - part));
    warn(row, `${what} ${formatFixed(part)} 元，只补其余 ${formatFixed(missing)} 元`);
    return missing;
  };
}

/** Names the orders that an earlier import has made of deposits whose own order is only in this one: both hold that money. */
function* tellSoldDeposits({ context }: PreviewBuild, booked: readonly OtherMoney[]): Generator<string> {
  const deposits = context.orders.filter(
    ({ importedAt, items }) => importedAt && items.length > 0 && items.every(({ name }) => PAID_AHEAD.test(name)),
  );
  const codes = booked.flatMap(({ kind, customerName, date, amount }) => {
    const key = recordKey(customerName, date, amount);
    const sold = deposits.find((order) => recordKey(order.customerName, order.businessDate, order.totalAmount) === key);
    return kind === "deposit" && sold ? sold.code : [];
  });
  if (codes.length === 0) return;
  yield `${codes.length} 笔定金上次导入时各算了一张单据，这次又记成后面单据的收款，会算两遍：写入后请到「账目单据」删掉 ${listOf(codes)}`;
}

interface Settling {
  returns: Pick<ReturnType<typeof watchReturns>, "setOffUntil">;
  older: Order[];
  /** The orders of which the sheet says itself what is owed, by their ids. */
  toldDebts: ReadonlySet<string>;
}

/** Where the orders of each customer stand among all. */
function placesByCustomer(orders: readonly Order[], found: readonly OtherMoney[]): Map<string, number[]> {
  const places = new Map<string, number[]>(found.map(({ customerName }) => [keyOf(customerName), []]));
  for (const [place, { customerName }] of orders.entries()) places.get(keyOf(customerName))?.push(place);
  return places;
}

/** Finds the orders that money may have paid, as they are by then. */
function createDebtFinder({ preview: { orders } }: PreviewBuild, found: readonly OtherMoney[], settling: Settling) {
  const { older, toldDebts } = settling;
  const [own, known] = [placesByCustomer(orders, found), placesByCustomer(older, found)];
  return (money: OtherMoney): readonly Order[] => {
    const customer = keyOf(money.customerName);
    const debts = money.kind === "deposit" ? [] : (known.get(customer) ?? []).flatMap((place) => older[place] ?? []);
    const made = (own.get(customer) ?? [])
      .flatMap((place) => orders[place] ?? [])
      .filter((order) => !toldDebts.has(order.id) || !isForOthers(money, order));
    return [...debts, ...made];
  };
}

/** Tells why a repayment that no order lacks needs nothing to be done. */
function createExcuses({ context }: PreviewBuild, found: readonly OtherMoney[]) {
  const openings = context.orders.filter(isOpeningReceivable);
  return ({ kind, customerName, date, amount }: OtherMoney): string | undefined => {
    if (kind !== "repayment") return undefined;
    const [customer, sum] = [keyOf(customerName), `「${customerName}」的还款 ${formatFixed(amount)} 元`];
    const told = openings.find(
      (order) => keyOf(order.customerName) === customer && datePart(order.businessDate) >= date,
    );
    if (told) return `${sum}，${datePart(told.businessDate)} 的期初应收里已经扣过，已跳过`;
    const isForOlder = (each: OtherMoney) =>
      each.kind === "oldDebt" && keyOf(each.customerName) === customer && each.date <= date;
    return found.some(isForOlder) ? `${sum}付的是表里以前的欠款，已跳过` : undefined;
  };
}

/**
 * Takes what was paid off the debts that it was for, of this import or `older` ones of the ledger, and names the rest. Gives back
 * what was booked.
 */
export function settleOtherMoney(
  build: PreviewBuild,
  found: readonly OtherMoney[],
  settling: Settling,
): readonly OtherMoney[] {
  const { orders, repayments, stats, warnings } = build.preview;
  const { returns, older } = settling;
  const booked: OtherMoney[] = [];
  const findDebts = createDebtFinder(build, found, settling);
  const findMissing = createKnownRepayments(build);
  const findExcuse = createExcuses(build, found);
  const isInRemark = createRemarkFinder([...build.context.orders, ...orders]);
  const findPaid = (money: OtherMoney) => {
    const told = orders.find(({ id }) => id === money.orderId);
    return told ? [told] : findPaidOrders(findDebts(money), money);
  };
  const book = (money: OtherMoney, settled: readonly Order[]) => {
    const debts = settled.map(({ unpaidAmount }) => unpaidAmount);
    for (const [index, amount] of takeInTurn(money.amount, debts).entries()) {
      const order = settled[index];
      if (!order || amount === 0) continue;
      const paid = payWith(money, order, amount);
      const [payment] = (paid.payments ?? []).slice(-1);
      const place = older.indexOf(order);
      if (place < 0) orders[orders.indexOf(order)] = paid;
      else {
        older[place] = paid;
        if (payment) repayments.push({ orderId: order.id, payment });
        stats.created++;
      }
    }
    booked.push(money);
  };
  // Some books have their newest rows first.
  for (const each of [...found].sort((a, b) => a.date.localeCompare(b.date))) {
    // It has paid an order that the ledger has already, and must not pay a new one.
    if (each.kind === "repayment" && isInRemark(each)) {
      const sum = formatFixed(each.amount);
      build.skip(each.row, `「${each.customerName}」的还款 ${sum} 元已经算在单据的已收里（备注写着），已跳过`);
      continue;
    }
    const money = { ...each, amount: findMissing(each) };
    if (money.amount === 0 && each.amount > 0) continue;
    let settled = findPaid(money);
    // Who pays for whole orders does not think of what came back of later ones.
    if (settled.length === 0 || sumOfDebts(settled) !== money.amount) {
      returns.setOffUntil(money.customerName, money.date);
      settled = findPaid(money);
    }
    const excuse = settled.length === 0 && findExcuse(money);
    if (excuse) build.skip(money.row, excuse);
    else if (settled.length === 0) nameLeftOut(build, money, sumOfDebts(openUntil(paidUntil(money), findDebts(money))));
    else book(money, settled);
  }
  const [first] = booked;
  if (!first) return booked;
  stats.receivedAmount = sumMoney(orders, netReceived);
  stats.unpaidAmount = sumMoney(orders, ({ unpaidAmount }) => unpaidAmount);
  const sum = formatFixed(sumMoney(booked, ({ amount }) => amount));
  const example = `如「${first.customerName}」${formatFixed(first.amount)} 元`;
  warnings.unshift(
    ...tellSoldDeposits(build, booked),
    `${booked.length} 笔${booked.some(({ kind }) => kind === "deposit") ? "还款或定金" : "还款"}（合计 ${sum} 元，${example}）不算营业额，已记成所欠单据的收款；只还一部分的，从最早的欠款算起`,
  );
  return booked;
}
