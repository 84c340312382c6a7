import { useEffect, useEffectEvent, useRef, useState } from "react";
import { forgetDraftHandoffs } from "../../../cloud/ai/draftHandoffs";
import { accountNameOf } from "../../../core/accounts";
import { datePart, nowDateTime, todayDate } from "../../../core/basics/dates";
import { formatMoney, roundMoney, sumMoney, toNumber } from "../../../core/basics/numbers";
import { movedMoney, orderLedgerEntries } from "../../../core/cashFlow";
import { dayOf, findCountedChange, tellMoved } from "../../../core/countedMoney";
import { otherDebt } from "../../../core/customers";
import { findUnpriced, tellPlaces } from "../../../core/gifts";
import { prepaidBack } from "../../../core/openingPrepay";
import { invoiceStatusOf, isUnpaid, refundedTotal } from "../../../core/orderMath";
import {
  cashIn,
  changeBesideDebt,
  isOnNoAccount,
  movesNoMoney,
  ownAccountOf,
  paymentsToMove,
  unassignedPart,
} from "../../../core/payments";
import type { DateText, Money } from "../../../core/records/common";
import type { Order } from "../../../core/records/order";
import { describeLineChanges, isNextOrder } from "../../../core/typedChanges";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { readsCredit } from "../../../parts/ownFigures";
import { type CountedAnswer, useCountedQuestion } from "../../../parts/useCountedQuestion";
import { isSameChange } from "../../../state/recordEdits";
import {
  failureText,
  hasArrivedBefore,
  isOvertaken,
  RefusedChange,
  UnknownOutcome,
} from "../../../state/refusedChange";
import { shopTime } from "../../../state/shopTime";
import { useApp } from "../../../state/useApp";
import { useFocusBack } from "../../../ui/useFocusBack";
import type { PayChoice } from "../list/payment";
import {
  buildOrder,
  type DocumentCode,
  findLineFault,
  findOwnPayment,
  NO_WIPE_REASON,
  withoutReleased,
} from "./buildOrder";
import { type CreditState, moneyTakenAlong, prepayGoingBack } from "./customers";
import {
  anotherOrder,
  type Begun,
  beginningOf,
  blankForm,
  fingerprint,
  formOfOrder,
  type OrderForm,
} from "./orderForm";
import { type ProposedPayBack, payBackNow, proposePayBack } from "./paidBack";
import { cashBack, type SaveMode, withinBalance } from "./settlement";
import { useFollowedOrder } from "./useFollowedOrder";
import type { OrderEntry } from "./useOrderEntry";
import { findWrongPayments, type WrongPayment } from "./wrongPayments";

/** What a save button asks for. */
export interface SaveRequest {
  mode: SaveMode;
  /** Go on to the printed form instead of the next order. */
  preview?: boolean;
  /** The user knows that the customer's credit does not reach that far. */
  overLimit?: boolean;
  /** The user has said who the customer is. */
  customerClear?: boolean;
  /** The user has said whether money came in that nobody has typed. */
  paymentClear?: boolean;
  /** The user has looked at the sizes. */
  sizesRight?: boolean;
  /** The user knows that money leaves the books. */
  takesOut?: boolean;
  /** The place of the payment that it leaves. */
  wrongPayment?: number;
  /** How that money goes back to the customer now; null where it never came in. Absent where nobody was asked. */
  paysBack?: PayChoice | null;
  /** The user knows that the order owes what its former customer had paid in advance. */
  givesBackPrepay?: boolean;
  /** The user knows that what the former customer has paid counts as the next one's. */
  takesMoneyAlong?: boolean;
  /** The user knows that the order's day is still to come. */
  isAhead?: boolean;
  /** Whether all payments go to the account that is chosen now, or the latest alone. */
  movesAll?: boolean;
  /** The user knows that the money before goes to the account that is chosen now. */
  movesEarlier?: boolean;
  /** The account of money that had none yet; empty where it is to stay without. */
  assignedTo?: string;
}

export interface LessMoney {
  /** Without what was paid back before. */
  before: Money;
  after: Money;
  /** What each account will hold more or less, by its name. */
  moved: { name: string; amount: Money }[];
  /** What none of them will hold less, and why, as with old orders. */
  rest: Money;
  whyRest: string;
  /** The payments that may be meant, where there are several. */
  payments: readonly WrongPayment[];
  wrongPayment?: number;
  /** Of money from an earlier day or from before the count, in the owner's hands: how it would go back to the customer now. */
  payBack?: ProposedPayBack;
}

/** Prepaid money goes back to the customer before, and the order owes it. */
export interface PrepayBack {
  customerName: string;
  /** 0 where an old order had taken it before the balance was told. */
  amount: Money;
  unpaid: Money;
}

/** The order goes to another customer, with what was paid for it later. */
export interface MoneyAlong {
  to: string;
  amount: Money;
  /** What will have been received without it. */
  left: Money;
}

/** Another account was chosen for an order that is not paid in full: the money before may be meant, or the rest. */
export interface EarlierPayment {
  from: string;
  to: string;
  amount: Money;
  unpaid: Money;
  /** What will have been received with the rest. */
  whole: Money;
}

/** A part of the money lies on no account yet. */
export interface UnassignedPayments {
  /** That of the rest. */
  accountId: string;
  amount: Money;
}

/** Several payments lie on the account that is to be put right. */
export interface SeveralPayments {
  from: string;
  to: string;
  latest: Money;
  all: Money;
}

/** What the user is asked before the order is saved, and the request as it goes on after a yes. */
interface Question {
  request: SaveRequest;
  /** The customer's credit does not reach that far. */
  credit?: CreditState;
  /** The order as it would be saved holds less money than the stored one. */
  lessMoney?: LessMoney;
  prepayBack?: PrepayBack;
  moneyAlong?: MoneyAlong;
  several?: SeveralPayments;
  earlier?: EarlierPayment;
  unassigned?: UnassignedPayments;
  /** Nobody has typed what came in, and the button books something else than the page shows. */
  untold?: Money;
  /** The day of the order, which is still to come: perhaps the year is mistyped. */
  ahead?: DateText;
}

/** What was paid above an order, and what that is called. */
export interface MoneyBack {
  label: string;
  amount: Money;
  /** What of it goes back where the customer has paid old debts along. */
  besideDebt?: Money;
}

/** What is put on account as a whole may get its prices later. */
const mayBePricedLater = ({ grossAmount }: Order, { mode }: SaveRequest) => grossAmount === 0 && mode !== "collect";

interface Refusal {
  orderId: string;
  text: string;
  /** The form that cannot be saved as it is: it may be mended with the next key. */
  fault?: OrderForm;
}

const NO_REFUSAL: Refusal = { orderId: "", text: "" };

interface SaveSteps {
  /** Nothing can be saved before this line is mended. */
  onFaultyLine: (line: number) => void;
  onMissingReason: () => void;
  /** Initials may have been typed for a name: whether the order is saved under them. */
  isCustomerClear: () => Promise<boolean>;
  /** Centimetres may have been typed as metres: whether the lines are saved as they are. */
  areSizesRight: (lines: OrderForm["items"], stored?: OrderForm["items"]) => Promise<boolean>;
  /** Prices may have been forgotten: whether the order is saved without them. */
  areGiftsMeant: (lines: readonly number[], isWhole: boolean) => Promise<boolean>;
  /** The order is on its way to the ledger: it may arrive even when its answer does not. */
  onTry: () => void;
  /** The order is stored, whatever the user is doing by now. */
  onStored: () => void;
  /** The order is still on the page and makes room for what comes next. */
  onDone: (order: Order, request: SaveRequest) => void;
}

/** The whole form as one text, but for what a try leaves on it. */
const writeForm = ({ tried: _, ...form }: OrderForm) => JSON.stringify(form);

/** Whether something else of an order that is owed was changed than how it is paid. */
function isDebtCorrected(form: OrderForm): boolean {
  const { stored, paymentId, payMethod, accountId } = form;
  if (!stored || !isUnpaid(stored)) return false;
  return writeForm({ ...formOfOrder(stored), paymentId, payMethod, accountId }) !== writeForm(form);
}

/** Stores the order on the page, one at a time. */
export function useSaveOrder(
  entry: OrderEntry,
  code: DocumentCode,
  { onFaultyLine, onMissingReason, isCustomerClear, areSizesRight, areGiftsMeant, onTry, onStored, onDone }: SaveSteps,
) {
  const { form, customer, availablePrepay, creditAfter, isLocked } = entry;
  const app = useApp();
  const { currentUser, shopId, isOwner, accounts, orders, saveOrder, toast, latest } = app;
  const [isSaving, setSaving] = useState(false);
  const rememberFocus = useFocusBack(isSaving);
  const [refusal, setRefusal] = useState(NO_REFUSAL);
  const refuse = (text: string, fault?: OrderForm) => setRefusal({ orderId: form.orderId, text, fault });
  const [question, setQuestion] = useState<Question | null>(null);
  const [lastBack, setLastBack] = useState<MoneyBack>();
  const { askCounted, countedQuestion } = useCountedQuestion();
  const isRunning = useRef(false);
  const isShown = useRef(true);
  useEffect(
    () => () => {
      isShown.current = false;
    },
    [],
  );

  const lastTry = useRef<Required<Begun>>(undefined);
  const isTried = () => isRunning.current || lastTry.current?.order.id === form.orderId;
  const { follow, askAgain, paidTwiceQuestion } = useFollowedOrder(entry, isTried);
  /** What was pressed when the answer was lost, and the form as it was. */
  const unanswered = useRef<{ request: SaveRequest; form: string }>(undefined);

  const byName = (sums: ReadonlyMap<string, Money>) =>
    [...sums].map(([id, amount]) => ({ name: accountNameOf(id, accounts), amount }));

  /** The payments that another account takes along, or could where it is more than one. */
  const findMoving = (before: Order, order: Order): Pick<Question, "several" | "earlier"> => {
    const stored = withoutReleased(before, order);
    const isMore = order.receivedAmount > stored.receivedAmount + MONEY_EPSILON;
    const left = { ...stored, receivedAmount: order.receivedAmount };
    const payments = isMore ? [] : paymentsToMove(left, order.accountId);
    const latest = payments.at(-1);
    if (!latest) return {};
    const [from = "", to = ""] = [stored, order].map((each) => accountNameOf(ownAccountOf(each), accounts));
    if (payments.length > 1) {
      return { several: { from, to, latest: latest.amount, all: sumMoney(payments, ({ amount }) => amount) } };
    }
    const unpaid = order.unpaidAmount;
    // What lay on no account is told beside the box.
    return unpaid > MONEY_EPSILON && !isOnNoAccount(stored)
      ? { earlier: { from, to, amount: latest.amount, unpaid, whole: roundMoney(cashIn(order) + unpaid) } }
      : {};
  };

  /** What went from one account to another. */
  const tellAccounts = (stored: Order, order: Order): string =>
    tellMoved(byName(movedMoney(orderLedgerEntries(stored), orderLedgerEntries(order))));

  /** What the log tells beside the fields: which lines have changed, and which accounts. */
  const tellEdit = (stored: Order, order: Order): string | undefined =>
    [describeLineChanges(stored, order), tellAccounts(stored, order)].filter(Boolean).join("；") || undefined;

  /**
   * What the order is saved over: itself, when the last try has arrived after all and only another button was pressed since.
   * Whatever was typed meanwhile may be the next customer's order.
   */
  const baseOf = (order: Order): Order | null => {
    const held = latest("orders", order.id);
    const hasArrived = isSameChange(lastTry.current?.order, held) && !isSameChange(order, held);
    const isSameForm = lastTry.current && fingerprint(form) === fingerprint(lastTry.current.form);
    return (hasArrived && isSameForm && held) || (form.stored ?? null);
  };

  /** The form stayed filled after a lost answer, and the next customer's order was typed over it: that one is still to be saved. */
  const beginNextFrom = ({ code, customerName }: Order): false => {
    const { orderId, paymentId } = blankForm(accounts);
    // A draft of the assistant, and its quote, were for the order before.
    forgetDraftHandoffs({ shopId, userId: currentUser?.id ?? "" }, "order");
    entry.change((current) => ({
      ...current,
      orderId,
      paymentId,
      tried: undefined,
      draftId: undefined,
      quoteId: undefined,
    }));
    const text = `上一张单${customerName && `（${customerName}）`}其实已经保存为 ${code}。这一张是新单，还没有保存，请再点一次保存。`;
    setRefusal({ orderId, text });
    return false;
  };

  /** Whether the order is in the ledger now; if not, the user knows why. */
  const store = async (
    { record: order, isKept, settle }: CountedAnswer<Order>,
    request: SaveRequest,
  ): Promise<boolean> => {
    const { stored } = form;
    const { mode } = request;
    const base = baseOf(order);
    const earlier = lastTry.current?.order.id === order.id ? lastTry.current : undefined;
    lastTry.current = { form, order };
    entry.change((current) => ({ ...current, tried: { code: order.code, at: order.updatedAt } }));
    onTry();
    try {
      await saveOrder(order, stored && tellEdit(stored, order), base);
      await settle();
    } catch (failure) {
      if (failure instanceof UnknownOutcome) unanswered.current = { request, form: writeForm(form) };
      const message = failureText(failure, (text) => `保存失败：${text}`);
      if (!(failure instanceof RefusedChange)) toast(message, "error");
      if (!isOvertaken(failure)) refuse(message);
      else {
        // A new order that is there already has arrived with an earlier try, perhaps before the page was left.
        const hasArrived = !stored || hasArrivedBefore(failure);
        if (hasArrived) onStored();
        const known = latest("orders", order.id);
        if (known && !stored && isNextOrder(known, order)) return beginNextFrom(known);
        const begun = (hasArrived && earlier) || beginningOf(stored, known);
        const reason = hasArrived
          ? "这张单上次其实已经保存，后来改的还没有"
          : "这张单刚在另一台设备上改过，请核对后再保存";
        refuse([reason, known && follow(known, begun, { order, mode })].filter(Boolean).join("。"));
      }
      return false;
    }
    toast(stored ? `单据 ${order.code} 已更新` : `开单成功 ${order.code}`, "success");
    const isPriced = stored && Math.abs(order.totalAmount - stored.totalAmount) > MONEY_EPSILON;
    const isOtherwise = Math.abs(order.totalAmount - toNumber(order.invoiceAmount)) > MONEY_EPSILON;
    if (isPriced && isOtherwise && invoiceStatusOf(order) === "issued") {
      toast("这张单已开过票，现在应收变了：请到「开票台账」核对发票金额", "info");
    }
    // Whoever corrects a word, and presses the button that takes the whole amount, has to see that money was booked.
    const more = stored && !isKept ? roundMoney(cashIn(order) - cashIn(stored)) : 0;
    if (more > MONEY_EPSILON) toast(`本次收款 ${formatMoney(more)} 元`, "info");
    const paidBack = stored ? roundMoney(refundedTotal(order) - refundedTotal(stored)) : 0;
    if (paidBack > MONEY_EPSILON) toast(`已登记今天的退款 ${formatMoney(paidBack)} 元，请把钱退给客户`, "info");
    const isMoved = stored && !isKept && Math.abs(more) <= MONEY_EPSILON && paidBack <= MONEY_EPSILON;
    const moved = isMoved ? tellAccounts(stored, order) : "";
    if (moved) toast(`之前的收款改了账户：${moved}`, "info");
    // Goods may have been added to an order that was paid, and "收款" stands on the button. Who took the cash and only wants
    // the slip has to see that none was booked.
    const isUsual = mode === "credit" && latest("customers", order.customerId)?.creditCustomer;
    const isHidden = mode === "collect" || (!stored && !isUsual);
    if (isHidden && order.unpaidAmount > MONEY_EPSILON) {
      toast(`还有 ${formatMoney(order.unpaidAmount)} 元没收，记为欠款`, "info");
    }
    // It goes by itself: whoever cancels an order would top the balance up once more, or pay it out.
    const isSameCustomer = stored?.customerId === order.customerId;
    const prepaid = stored && isSameCustomer ? prepaidBack(stored, app, order.prepayAmount) : 0;
    if (prepaid > MONEY_EPSILON) {
      toast(`预存抵扣的 ${formatMoney(prepaid)} 元已退回「${order.customerName}」的预存，不用再充值`, "info");
    }
    // The page makes room for the next order before anybody has reached into the drawer.
    const back = isKept || request.paysBack === null ? 0 : cashBack(form.settlement, order, stored);
    // Registered as a refund, too, the same money would leave the account twice.
    const less = Math.max(0, -more);
    if (less > MONEY_EPSILON && stored && !isOnNoAccount(stored)) {
      const isDue = back > MONEY_EPSILON;
      toast(`账上已减 ${formatMoney(less)} 元，${isDue ? "请把钱退给客户，" : ""}不用再登记退款`, "info");
    }
    const isGiven = back - less > MONEY_EPSILON;
    const amount = roundMoney(back - less);
    // Told to give it back, the shop would go on asking for a debt that was paid.
    const isDebtTold = isGiven && !stored && readsCredit(app).debt;
    const owes = isDebtTold ? otherDebt(order, orders, app.customers) : 0;
    const besideDebt = changeBesideDebt({ change: amount, owes });
    const label = stored ? "应退客户" : owes === amount ? "多收" : "应找零";
    setLastBack(isGiven ? { label, amount, besideDebt } : undefined);
    const given = besideDebt > MONEY_EPSILON ? `只找 ${formatMoney(besideDebt)} 元，` : "";
    const way = given || owes === amount ? `：是付旧账的，${given}到「账目单据」登记收款` : "";
    if (isGiven) toast(`${label} ${formatMoney(amount)} 元${way}`, "info");
    const unpriced = mayBePricedLater(order, request) ? findUnpriced(form) : [];
    if (unpriced.length > 0) toast(`${tellPlaces(unpriced)}没有填实价，按 0 元记账`, "info");
    return true;
  };

  const save = async (request: SaveRequest): Promise<void> => {
    if (isRunning.current || askAgain()) return;
    unanswered.current = undefined;
    setRefusal(NO_REFUSAL);
    if (isLocked) {
      toast(`单据 ${form.stored?.code} 已审核，员工不能修改；请联系店主先「反审」这张单`, "error");
      return;
    }
    // Before anything is asked about its money.
    if (form.stored && !latest("orders", form.orderId)) {
      const next = anotherOrder(form);
      entry.change(() => next);
      toast("这张单已在另一台电脑上删除，没有保存", "error");
      const text =
        "这张单已在另一台电脑上删除。仍要记，请核对「已收金额」再点一次保存，会另开新单；不要了，就点「重置」。";
      setRefusal({ orderId: next.orderId, text });
      return;
    }
    const settlement = withinBalance(form.settlement, availablePrepay);
    if (settlement !== form.settlement) {
      const message = `该客户的预存刚在别处用掉，只剩 ${formatMoney(availablePrepay)} 元；抵扣已改，请核对后再保存`;
      toast(message, "error");
      refuse(message);
      entry.change((current) => ({ ...current, settlement }));
      return;
    }
    const context = {
      code,
      user: currentUser,
      availablePrepay,
      accounts,
      now: form.tried?.at ?? nowDateTime(),
      today: datePart(shopTime(app)),
      movesAll: request.movesAll,
      assignedTo: request.assignedTo,
      wrongPayment: request.wrongPayment,
    };
    const built = buildOrder(form, request.mode, context);
    if (!built.order) {
      const wrongPayment = request.wrongPayment === undefined ? findOwnPayment(form, request.mode, context) : undefined;
      if (wrongPayment !== undefined) return save({ ...request, wrongPayment });
      // Centimetres taken for metres cost more than an order may: there is nothing to be split.
      if (!request.sizesRight && !(await areSizesRight(form.items, form.stored?.items))) return;
      toast(built.error, "error");
      refuse(built.error, form);
      const fault = findLineFault(form);
      if (fault?.error === built.error) onFaultyLine(fault.line);
      if (built.error === NO_WIPE_REASON) onMissingReason();
      return;
    }
    const wrong = form.stored
      ? findWrongPayments(withoutReleased(form.stored, built.order), built.order.receivedAmount)
      : [];
    if (wrong.length > 1 && request.wrongPayment === undefined) {
      return save({ ...request, wrongPayment: wrong[0]?.place });
    }
    const before = form.stored ? cashIn(form.stored) : 0;
    const after = cashIn(built.order);
    const isLess = after < before - MONEY_EPSILON;
    const unpriced = mayBePricedLater(built.order, request) ? [] : findUnpriced(form);
    if (!(await areGiftsMeant(unpriced, built.order.grossAmount === 0))) return;
    const day = datePart(built.order.businessDate);
    if (day > todayDate() && day !== datePart(form.stored?.businessDate ?? "") && !request.isAhead) {
      setQuestion({ request: { ...request, isAhead: true }, ahead: day });
      return;
    }
    if (!request.customerClear && !(await isCustomerClear())) return;
    if (!request.sizesRight && !(await areSizesRight(form.items, form.stored?.items))) return;
    const checked = { ...request, customerClear: true, sizesRight: true };
    // The page shows a new order as it is after "收款并保存", but one that is owed with its debt: whoever presses that button
    // all day may only have put a word right.
    const isDebtTaken = request.mode === "collect" && entry.hasOpenRest && isDebtCorrected(form);
    const isLeftOpen = request.mode === "plain" && entry.isRestTaken;
    const untold = isDebtTaken ? after - before : isLeftOpen ? built.order.unpaidAmount : 0;
    if (untold > MONEY_EPSILON && !request.paymentClear) {
      setQuestion({ request: { ...checked, paymentClear: true }, untold });
      return;
    }
    if (isLess && form.stored && !request.takesOut) {
      const { all, moved: ofNow, kept } = findCountedChange(form.stored, built.order, accounts).usual;
      const moved = isOnNoAccount(form.stored) ? [] : byName(isOwner ? ofNow : all);
      const rest = roundMoney(before - after + sumMoney(moved, (each) => each.amount));
      const whyRest = kept.size > 0 ? "是填账户余额以前收的" : "没有指定资金账户";
      // Also where its account was counted since, today's money goes back by a refund alone.
      const isOld = dayOf(form.stored) < context.today || kept.size > 0;
      const payBack = isOwner && isOld ? proposePayBack(form.stored, built.order, accounts) : undefined;
      // As the list has it: what was paid back before is no longer there.
      const paidBack = Math.min(refundedTotal(form.stored), after);
      const [held, left] = [before, after].map((amount) => roundMoney(amount - paidBack)) as [Money, Money];
      const { wrongPayment } = request;
      const lessMoney = { before: held, after: left, moved, rest, whyRest, payBack, payments: wrong, wrongPayment };
      setQuestion({ request: { ...checked, takesOut: true }, lessMoney });
      return;
    }
    if (request.paysBack && movesNoMoney(request.paysBack.payMethod)) {
      toast(`退款方式是「${request.paysBack.payMethod}」，没有钱退出去；请选择实际退款方式`, "error");
      return;
    }
    const order =
      isLess && form.stored && request.paysBack
        ? payBackNow(form.stored, built.order, { ...request.paysBack, id: `${form.paymentId}-back` }, currentUser)
        : built.order;
    // What goes back now leaves the money before where it was; a wrong payment may leave the order another account.
    const corrected = order === built.order ? form.stored : undefined;
    const { several, earlier } = corrected ? findMoving(corrected, { ...order, accountId: form.accountId }) : {};
    if (several && request.movesAll === undefined) {
      setQuestion({ request: checked, several });
      return;
    }
    if (earlier && !request.movesEarlier) {
      setQuestion({ request: { ...checked, movesEarlier: true }, earlier });
      return;
    }
    const unassigned = corrected && !isOnNoAccount(order) ? unassignedPart(corrected) : 0;
    if (unassigned > MONEY_EPSILON && after <= before && request.assignedTo === undefined) {
      setQuestion({ request: checked, unassigned: { accountId: built.order.accountId, amount: unassigned } });
      return;
    }
    const amount = prepayGoingBack(form);
    const unpaid = built.order.unpaidAmount;
    if (form.stored && amount > 0 && unpaid > form.stored.unpaidAmount + MONEY_EPSILON && !request.givesBackPrepay) {
      const prepayBack = { customerName: form.stored.customerName, amount: prepaidBack(form.stored, app), unpaid };
      setQuestion({ request: { ...checked, givesBackPrepay: true }, prepayBack });
      return;
    }
    const along = form.stored ? moneyTakenAlong(form.stored, order) : 0;
    if (form.stored && along > MONEY_EPSILON && !request.takesMoneyAlong) {
      const moneyAlong = { to: order.customerName, amount: along, left: roundMoney(after - along) };
      setQuestion({ request: { ...checked, takesMoneyAlong: true }, moneyAlong });
      return;
    }
    const isOwed = built.order.unpaidAmount > MONEY_EPSILON;
    if (request.mode === "credit" && isOwed && !customer) {
      toast("该客户未建档，挂账不计入信用额度与账龄提醒", "info");
    }
    const credit = creditAfter(built.order.unpaidAmount);
    if (credit?.isOver && isOwed && !request.overLimit) {
      setQuestion({ request: { ...checked, overLimit: true }, credit });
      return;
    }

    const answered = await askCounted(form.stored, order);
    if (!answered) return;

    rememberFocus();
    isRunning.current = true;
    setSaving(true);
    const isStored = await store(answered, checked);
    isRunning.current = false;
    setSaving(false);
    if (!isStored) return;
    onStored();
    if (isShown.current) onDone(order, request);
  };

  // Whoever goes on reading that nobody knows types the order again.
  const endArrived = useEffectEvent(() => {
    const { request, form: pressed } = unanswered.current ?? {};
    const hasArrived = request && isSameChange(lastTry.current?.order, latest("orders", form.orderId));
    if (hasArrived && writeForm(form) === pressed) save(request);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the order may come while its answer is still waited for.
  useEffect(() => endArrived(), [orders, isSaving]);

  const answer = (
    isAgreed: boolean,
    choice?: Pick<SaveRequest, "mode"> | Pick<SaveRequest, "movesAll" | "assignedTo" | "paysBack">,
  ) => {
    setQuestion(null);
    if (isAgreed && question) save({ ...question.request, ...choice });
  };
  /** The question stays, with what another payment leaves on the accounts. */
  const chooseWrongPayment = (wrongPayment: number) =>
    question && save({ ...question.request, takesOut: false, wrongPayment });

  const isMended = refusal.fault !== undefined && refusal.fault !== form;
  /** Why the last try failed, until the next one or another order. */
  const failure = refusal.orderId === form.orderId && !isMended ? refusal.text : "";
  return {
    save,
    isSaving,
    failure,
    question,
    answer,
    chooseWrongPayment,
    countedQuestion,
    paidTwiceQuestion,
    lastBack,
  };
}
