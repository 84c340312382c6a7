import { isDeletedAccount } from "../../../core/accounts";
import { datePart, isSoundDay, refuseMoneyDay, wrongDayText } from "../../../core/basics/dates";
import { formatMoney, normalizeDiscountRate, roundMoney, sumMoney, toNumber } from "../../../core/basics/numbers";
import { refuseUnassigned } from "../../../core/countedMoney";
import { refuseRate } from "../../../core/discountRates";
import { refuseOtherMoney } from "../../../core/movedMoney";
import { type InvoiceFields, NO_INVOICE } from "../../../core/noInvoice";
import { checkWipeWriteOff, hasBrokenQty, payStatusOf } from "../../../core/orderMath";
import {
  givenUpText,
  moneyUntil,
  movesNoMoney,
  owePrepaid,
  ownAccountOf,
  paymentsToMove,
  prepaidNote,
} from "../../../core/payments";
import { payMethodsIn } from "../../../core/reading/payMethodText";
import type { DateText, DateTimeText, Money } from "../../../core/records/common";
import type { Account } from "../../../core/records/money";
import type { Order, OrderItem, OrderPayment } from "../../../core/records/order";
import type { User } from "../../../core/records/user";
import { brokenQtyText } from "../../../core/sizes";
import { MONEY_EPSILON, ON_ACCOUNT, PAY_METHODS, UNASSIGNED_ACCOUNT_ID, WALK_IN } from "../../../core/vocabulary";
import { isFilledLine, type OrderForm } from "./orderForm";
import { limitsOf, type SaveMode, type SettlementFigures, settle, settlementFor, typedTotal } from "./settlement";
import { findWrongPayments, takeOutOf } from "./wrongPayments";

// The order that a save button stores, or the reason why it cannot.

/** Above this a line's price, its quantity or the whole order is taken for a slip of the finger. */
const MOST = 1_000_000;

export const NO_WIPE_REASON = "抹零超过 1 元请填写原因";

/** The number of the document: empty on its way, or when it could not be had. */
export interface DocumentCode {
  text: string;
  error: string;
}

export interface SaveContext {
  code: DocumentCode;
  user: User | null;
  availablePrepay: Money;
  accounts: readonly Account[];
  now: DateTimeText;
  /** By the clock of the shop. */
  today: DateText;
  /** Another account takes every payment along, and not the latest alone. */
  movesAll?: boolean;
  /** Where money of the order goes that lies on no account, while the rest has one. */
  assignedTo?: string;
  /** The place of the payment that the order holds less of. */
  wrongPayment?: number;
}

export type BuiltOrder = { order: Order; error?: undefined } | { order?: undefined; error: string };

/**
 * What is still to be done with what a draft has told of the payment. Taken for paid in full, for a debt or for money of
 * another account, the order would be wrong by what the customer gave.
 */
function findPaymentLeft(
  { openPoints, settlement, payMethod }: OrderForm,
  { collectible, receivedAmount, prepayAmount }: SettlementFigures,
  availablePrepay: Money,
): string {
  const { payment = "" } = openPoints ?? {};
  if (!payment) return "";
  const ways = payMethodsIn(payment);
  const cash = roundMoney(receivedAmount - prepayAmount);
  const rest = roundMoney(collectible - prepayAmount);
  const sums = payment.match(/\d+(?:\.\d+)?/g) ?? [];
  // 现金30、剩下微信付 tells no less than all of it.
  const told = sums.length < ways.length ? rest : sumMoney(sums, Number) || rest;
  const isEntered = settlement.isTyped || prepayAmount > MONEY_EPSILON;
  // An order is paid in one way when it is saved.
  const isAllInOne = ways.length > 1 && cash > MONEY_EPSILON && cash >= Math.min(rest, told);
  if (isAllInOne) return "先填其中一种的金额和「结算方式」，另一种保存后到「账目单据」收";
  const isPrepaid = /预存|余额|储值/.test(payment) && availablePrepay > MONEY_EPSILON;
  if (!isEntered) return `请填「${isPrepaid ? "本单用预存抵扣" : "已收金额"}」`;
  // 预存扣完，剩下的现金付了
  if (ways.length > 0 && !settlement.isTyped && cash <= MONEY_EPSILON && rest > MONEY_EPSILON)
    return "请填「已收金额」";
  const isOther = cash > MONEY_EPSILON && ways.length > 0 && !ways.some((way) => way === payMethod);
  return isOther ? `「结算方式」请选${ways.join("或")}` : "";
}

/** Checks the form and makes the record of it. An edit keeps all that the form does not show. */
export function buildOrder(form: OrderForm, mode: SaveMode, context: SaveContext): BuiltOrder {
  const { customerId } = form;
  const { user, now, availablePrepay } = context;
  const limits = limitsOf(form, availablePrepay);
  const { stored } = limits;

  const error =
    (stored ? "" : findCodeError(context.code)) ||
    findDateError(form) ||
    findLineFault(form)?.error ||
    refuseRate(form.settlement.discountRate, stored);
  if (error) return { error };
  // Prepaid money may pay a part of what goes on account.
  const { cash } = form.settlement;
  if (mode === "credit" && !stored && cash > MONEY_EPSILON) {
    return { error: `已收金额填了 ${formatMoney(cash)}：收了钱请点「收款并保存」` };
  }
  const items = form.items.filter(isFilledLine);
  const settlement = settlementFor(mode, items, form.settlement, limits);
  const figures = settle(items, settlement, limits);
  const left = findPaymentLeft(form, figures, availablePrepay);
  if (left) return { error: `「${form.openPoints?.payment}」还没有算进去：${left}；不用填就点上方的「已处理」` };
  if (roundMoney(figures.grossAmount - figures.rateAmount) > MOST) {
    return { error: "本单应收超过 100 万，请拆成多张单据后再保存" };
  }

  const { totalAmount, receivedAmount, wipeAmount, writeOffAmount, unpaidAmount, prepayAmount } = figures;
  const cashBefore = roundMoney(toNumber(stored?.receivedAmount) - toNumber(stored?.prepayAmount));
  // Older imports left 欠 there, and other words for it.
  const isUnknown = cashBefore <= MONEY_EPSILON && !PAY_METHODS.some((method) => method === form.payMethod);
  const hasNoWay = isUnknown || ["", "无"].includes(form.payMethod);
  if (hasNoWay && receivedAmount - prepayAmount > cashBefore + MONEY_EPSILON) {
    return { error: "请先选「结算方式」：这笔钱是怎么收的？" };
  }
  if (form.payMethod === ON_ACCOUNT && receivedAmount - prepayAmount > cashBefore + MONEY_EPSILON) {
    const wayOut = cash > cashBefore + MONEY_EPSILON ? "改正「已收金额」" : "点「记账并保存」";
    return { error: `结算方式是「月结挂账」，没有钱进账：收了钱请选实际到账方式，没收钱请${wayOut}` };
  }
  const wrongDay =
    receivedAmount - prepayAmount > MONEY_EPSILON && refuseMoneyDay(datePart(form.businessDate), "业务日期");
  if (wrongDay) return { error: `已经收过钱，${wrongDay}` };
  const isMoneyMoved = receivedAmount !== roundMoney(stored?.receivedAmount);
  if (isMoneyMoved && isDeletedAccount(form.accountId, context.accounts)) {
    return { error: "收款账户已被删除，请重新选择收款账户" };
  }
  // The price leaves room for the money that came in; only what was written off would push it out of the books.
  const typed = typedTotal(settlement, availablePrepay);
  const cameIn = Math.min(roundMoney(stored?.receivedAmount), typed, totalAmount);
  if (writeOffAmount > MONEY_EPSILON && cameIn > receivedAmount + MONEY_EPSILON) {
    return { error: "本单核销过坏账，改成这个价会丢掉已收的钱；请先在「应收账款」撤销核销" };
  }
  if (writeOffAmount > totalAmount + MONEY_EPSILON && totalAmount < toNumber(stored?.totalAmount)) {
    return { error: "本单核销的坏账比这个价还多；请先在「应收账款」撤销核销" };
  }
  const setOff = roundMoney(wipeAmount - figures.forgiven);
  if (setOff > totalAmount + MONEY_EPSILON && totalAmount < toNumber(stored?.totalAmount)) {
    return { error: `这张单已减退货 ${formatMoney(setOff)}，价钱不能比它低；不做了的，请到「账目单据」删除这张单` };
  }
  // Whoever pays a debt that the shop gave up: none of it would be booked.
  const isBeyond = typed > receivedAmount + MONEY_EPSILON;
  if (writeOffAmount > MONEY_EPSILON && (isBeyond || (mode === "collect" && figures.collectible <= MONEY_EPSILON))) {
    return { error: givenUpText(writeOffAmount) };
  }
  // Money that was paid back did come in. What came out of the customer's balance must not return there as well.
  const isRaised = receivedAmount > typed + MONEY_EPSILON;
  const released = toNumber(stored?.prepayAmount) - prepayAmount;
  const lessReceived = Math.max(0, toNumber(stored?.receivedAmount) - receivedAmount);
  if (isRaised && released > lessReceived + MONEY_EPSILON) {
    return { error: "本单退过用预存付的钱，不能再改客户或减少已收；请先在「账目单据」撤销退款" };
  }
  if (isRaised && mode === "collect" && typed > MONEY_EPSILON && unpaidAmount > MONEY_EPSILON) {
    const whole = formatMoney(roundMoney(toNumber(stored?.receivedAmount) + typed));
    return { error: `「已收金额」要填前后一共收的，退掉的也算：又收了 ${formatMoney(typed)} 元，请填 ${whole}` };
  }
  const wipeReason = settlement.wipeReason.trim();
  const verdict = checkWipeWriteOff({
    totalAmount,
    receivedAmount,
    wipeAmount,
    writeOffAmount,
    previousWipeAmount: stored?.wipeAmount,
    previousWriteOffAmount: stored?.writeOffAmount,
    setOffs: stored?.setOffs,
    refunds: stored?.refunds,
    isNew: !stored,
  });
  if (!verdict.ok) return { error: verdict.error };
  if (verdict.requiresOwner && user?.role !== "owner") return { error: "抹零超过 1 元或坏账核销调大需店长操作" };
  if (verdict.requiresWipeReason && !wipeReason) return { error: NO_WIPE_REASON };

  // These are left out where they don't apply, also when the stored order has them.
  const { previewImageId: _, wipeReason: __, wipeApprovedBy, wipeApprovedAt, ...kept } = stored ?? NEW_ORDER;
  const isWiped = figures.forgiven > MONEY_EPSILON;
  const approval = verdict.requiresOwner
    ? { wipeApprovedBy: user?.id, wipeApprovedAt: now }
    : isWiped && wipeApprovedBy && { wipeApprovedBy, wipeApprovedAt };
  const customerName = form.customerName.trim() || WALK_IN;
  // What the balance paid came in none of the ways that the form offers.
  const isDeducted = prepayAmount > toNumber(stored?.prepayAmount) + MONEY_EPSILON;
  const isFromBalance = isDeducted && receivedAmount - prepayAmount <= MONEY_EPSILON;
  const who = { operatorId: user?.id ?? "", operatorName: user?.name ?? "" };

  const order: Order = {
    ...kept,
    id: form.orderId,
    code: stored?.code ?? context.code.text,
    customerName,
    customerPhone: form.customerPhone.trim(),
    contact: form.contact.trim(),
    taskName: form.taskName.trim(),
    projectName: form.projectName.trim(),
    requirement: form.requirement.trim(),
    deliveryAt: form.deliveryAt,
    items,
    ...(form.previewImageId && { previewImageId: form.previewImageId }),
    ...(form.quoteId && { quoteId: form.quoteId }),
    discountRate: normalizeDiscountRate(settlement.discountRate),
    grossAmount: figures.grossAmount,
    discountAmount: figures.discountAmount,
    wipeAmount,
    ...(isWiped && wipeReason && { wipeReason }),
    ...approval,
    totalAmount,
    receivedAmount,
    prepayAmount,
    unpaidAmount,
    costAmount: figures.costAmount,
    perfAmount: figures.perfAmount,
    payMethod: isFromBalance && form.payMethod !== ON_ACCOUNT ? "无" : form.payMethod,
    accountId: form.accountId,
    status: payStatusOf({ unpaid: unpaidAmount, paid: receivedAmount }),
    remark: form.remark.trim(),
    // Turnover and commission are those of whoever took the order, not of a colleague who corrects a word in it.
    ...(stored?.operatorName ? { operatorId: stored.operatorId, operatorName: stored.operatorName } : who),
    businessDate: form.businessDate,
    createdAt: stored?.createdAt ?? now,
    updatedAt: now,
    customerId,
    ...invoiceOf(form, customerName, totalAmount),
  };
  const entered: Order = { ...order, ...bookMoney({ ...form, stored }, order, who, context) };
  const { wrongPayment } = context;
  const booked =
    stored && wrongPayment !== undefined
      ? takeOutOf(wrongPayment, withoutReleased(stored, entered), entered, `${form.paymentId}-earlier`)
      : entered;
  const refusal =
    refuseUnassigned(stored, booked, context.accounts) ||
    (form.stored && refuseOtherMoney(form.stored, booked, context));
  return refusal ? { error: refusal } : { order: booked };
}

/**
 * The payment that its user may lower where an order comes to hold less money: that of others, which came in later, is not
 * theirs to take out.
 */
export function findOwnPayment(form: OrderForm, mode: SaveMode, context: SaveContext): number | undefined {
  const { stored } = form;
  const { user } = context;
  if (!stored || !user || user.role === "owner") return undefined;
  const { order } = buildOrder(form, mode, { ...context, user: { ...user, role: "owner" } });
  const wrong = order ? findWrongPayments(withoutReleased(stored, order), order.receivedAmount) : [];
  return wrong.find(({ place }) => buildOrder(form, mode, { ...context, wrongPayment: place }).order)?.place;
}

const NEW_ORDER: Pick<Order, "printCount" | "printedAt" | "refunds" | "payments" | "auditStatus"> & Partial<Order> = {
  printCount: 0,
  printedAt: "",
  refunds: [],
  payments: [],
  auditStatus: "pending",
};

function findCodeError({ text, error }: DocumentCode): string {
  if (text) return "";
  return error ? `单据编号还没取到（${error}），请点编号栏「重试」` : "单据编号还在生成，请稍候再保存";
}

/** A box with a day that does not exist, such as 30 February, gives the empty text. */
const findDateError = ({ businessDate }: OrderForm) => (isSoundDay(businessDate) ? "" : wrongDayText("业务日期"));

interface LineFault {
  /** Its place among all lines of the form. */
  line: number;
  error: string;
}

/** The first line that keeps the order from being saved. Texts name it by its number on the screen. */
export function findLineFault({ items, stored }: OrderForm): LineFault | undefined {
  // Goods that came back, in another program: the line stays as it was imported.
  const isReturned = ({ price, amount }: OrderItem) =>
    price < 0 && stored?.items.some((item) => item.price === price && item.amount === amount);
  const find = (isFaulty: (item: OrderItem) => boolean, tell: (number: number, item: OrderItem) => string) => {
    const line = items.findIndex(isFaulty);
    const item = items[line];
    return item && { line, error: tell(line + 1, item) };
  };
  return (
    find(
      (item) => item.name.trim() !== "" && hasBrokenQty(item),
      (number, item) => brokenQtyText(item, number),
    ) ??
    (items.some(isFilledLine) ? undefined : { line: 0, error: "请至少录入一行有效的经营项目" }) ??
    find(
      (item) => isFilledLine(item) && !isReturned(item) && !(item.price >= 0 && item.price <= MOST && item.qty <= MOST),
      (number) => `第 ${number} 行金额超出范围：实价与数量都需在 0 ~ 1,000,000 之间`,
    ) ??
    // Left out, as other lines without a name or a quantity are, these would take their money along without a word.
    find(
      ({ name, price }) => !name.trim() && price !== 0,
      (number) => `第 ${number} 行填了实价但没有名称，请补上名称或删除这一行`,
    ) ??
    find(
      (item) => !isFilledLine(item) && item.price !== 0,
      (number, { qty }) =>
        qty < 0
          ? `第 ${number} 行数量是负数，不计入单据；要少收钱，请改「实价」或「协议折扣率」`
          : `第 ${number} 行填了实价但数量是 0，请补上数量或删除这一行`,
    )
  );
}

/** The stored order without the prepaid money that the new one gives back: whatever stands in its place comes in now. */
export function withoutReleased(stored: Order, { prepayAmount }: Order): Order {
  const released = roundMoney(toNumber(stored.prepayAmount) - prepayAmount);
  return released > 0 ? owePrepaid(stored, released) : stored;
}

/**
 * The payment log with what the form has changed. More money than before is on the account that is chosen now; without more
 * money the choice puts right where the latest lies.
 */
function bookMoney(
  { stored: known, paymentId, settlement, ...form }: OrderForm,
  order: Order,
  who: Pick<Order, "operatorId" | "operatorName">,
  { movesAll, assignedTo }: Pick<SaveContext, "movesAll" | "assignedTo">,
): Pick<Order, "payments" | "refunds"> {
  const { accountId, payMethod, updatedAt: now } = order;
  // Where no money moves, the page no longer shows that it was chosen.
  const movesOthers = form.movesOthers && !movesNoMoney(payMethod);
  const stored = known && withoutReleased(known, order);
  const amount = roundMoney(order.receivedAmount - toNumber(stored?.receivedAmount));
  const before = stored ? moneyUntil(paymentId, stored) : { payments: [] };
  // What is to be paid later is what is open; the money before it came in some other way.
  const cameBy = (paid: OrderPayment) => (payMethod === ON_ACCOUNT ? paid.payMethod : payMethod);
  const moveHere = (paid: OrderPayment) => ({ ...paid, accountId, payMethod: cameBy(paid) });
  const assign = (paid: OrderPayment) => {
    if (paid.accountId === UNASSIGNED_ACCOUNT_ID) return assignedTo ? { ...paid, accountId: assignedTo } : paid;
    return movesOthers ? moveHere(paid) : paid;
  };
  if (amount > MONEY_EPSILON) {
    const prepaid = Math.min(amount, roundMoney(order.prepayAmount - toNumber(stored?.prepayAmount)));
    const payment: OrderPayment = {
      id: paymentId,
      date: datePart(now),
      amount,
      payMethod,
      accountId,
      kind: order.unpaidAmount > MONEY_EPSILON ? settlement.kind : "",
      diff: order.unpaidAmount,
      ...who,
      note: `开单页收款${prepaidNote(prepaid)}`,
      createdAt: now,
    };
    return { ...before, payments: [...before.payments.map(assign), payment] };
  }
  if (!stored) return {};
  const own = ownAccountOf(stored);
  // Without any money, the log tells what an edit has taken out.
  const isMoved = order.receivedAmount !== 0 && (own !== ownAccountOf(order) || stored.payMethod !== payMethod);
  if (amount === 0 && !isMoved && !assignedTo && !movesOthers && stored === known) return {};
  const moving = paymentsToMove(stored, accountId);
  const latest = movesAll || moving.length < 2 ? undefined : moving.at(-1);
  const move = (paid: OrderPayment, place: number) =>
    isMoved && paid.accountId === own && (!latest || latest.place === place) ? moveHere(paid) : assign(paid);
  // What was refunded goes along only where all payments do.
  return { ...(latest && before), payments: before.payments.map(move) };
}

/** The invoice that the order waits for or has. An issued one is a paper in the customer's hands: it stays. */
function invoiceOf({ stored, needInvoice }: OrderForm, customerName: string, totalAmount: Money): InvoiceFields {
  const isIssued = stored?.invoiceStatus === "issued";
  if (!needInvoice && !isIssued) return NO_INVOICE;
  const { invoiceNo, invoiceTaxNo, invoiceType, taxRate, invoiceDate } = { ...NO_INVOICE, ...stored };
  const given = { title: stored?.invoiceTitle, amount: stored?.invoiceAmount };
  // What was only taken over from the order follows it; what was entered for the invoice stays.
  const hasOwnTitle = given.title && (isIssued || given.title !== stored?.customerName);
  const hasOwnAmount = given.amount && (isIssued || given.amount !== stored?.totalAmount);
  return {
    invoiceStatus: isIssued ? "issued" : "pending",
    invoiceNo,
    invoiceTitle: (hasOwnTitle && given.title) || customerName,
    invoiceTaxNo,
    invoiceType,
    invoiceAmount: (hasOwnAmount && given.amount) || totalAmount,
    taxRate,
    invoiceDate,
  };
}
