import { roundMoney, toNumber } from "../../../core/basics/numbers";
import {
  isWithinWipeCap,
  type OrderTotals,
  orderTotals,
  refundedTotal,
  refundOfPrice,
  setOffTotal,
  withRefundsSettled,
} from "../../../core/orderMath";
import { cashIn } from "../../../core/payments";
import type { Money } from "../../../core/records/common";
import type { Order, OrderItem, OrderPayment } from "../../../core/records/order";
import { isOfOther, withoutSetOffs } from "../../../core/setOffs";
import { type DiffKind, MONEY_EPSILON, WALK_IN } from "../../../core/vocabulary";
import type { OrderForm } from "./orderForm";

// What an order costs and what the customer pays now, from what was typed on the settlement card.

/** The settlement card as the user has filled it in. */
export interface Settlement {
  /** Percent of the price that is charged. */
  discountRate: number;
  /** The user has set the rate: a customer's own rate no longer replaces it. */
  rateTouched: boolean;
  /** Taken off after the rate; never typed here. */
  discountAmount: Money;
  /** What came in beside prepaid money, before refunds. */
  cash: Money;
  /** `cash` was typed, be it a 0. An empty box leaves the rest to the save button. */
  isTyped?: boolean;
  prepay: Money;
  /** What the customer's balance held when `prepay` was typed. */
  balance: Money;
  /** What was typed as all of a new order, before prepaid money paid a part of it. */
  whole?: Money;
  /** The wipe of a stored order, until somebody touches its payment. Null: it follows from the difference. */
  keptWipe: Money | null;
  /** What the user wants done with a difference; null leaves it to `WIPE_CAP`. */
  choice: "wipe" | "keep" | null;
  /** The difference that the user forgave: lines may be added afterwards. */
  forgiven?: Money;
  /** What a difference that stays open is. */
  kind: DiffKind;
  wipeReason: string;
}

export const NOTHING_PAID = {
  cash: 0,
  isTyped: false,
  prepay: 0,
  balance: 0,
  whole: undefined,
  keptWipe: null,
  choice: null,
  kind: "",
  wipeReason: "",
} as const;

export const BLANK_SETTLEMENT: Settlement = {
  discountRate: 100,
  rateTouched: false,
  discountAmount: 0,
  ...NOTHING_PAID,
};

/** What the settlement cannot change. */
export interface SettlementLimits {
  /** The order as it is stored; absent for a new one. */
  stored?: Order;
  /** What the customer has paid in advance and not spent on other orders. */
  availablePrepay: Money;
}

/** Goods that came back have lowered the debt of the customer before, and leave that of another one alone. */
export function limitsOf(
  { stored, customerId, customerName }: Pick<OrderForm, "stored" | "customerId" | "customerName">,
  availablePrepay: Money,
): SettlementLimits {
  const isMoved = stored && isOfOther(stored, { ...stored, customerId, customerName: customerName.trim() || WALK_IN });
  const goods = new Set(isMoved ? stored.setOffs?.map(({ orderId }) => orderId) : []);
  return { stored: stored && withRefundsSettled(withoutSetOffs(stored, goods) ?? stored), availablePrepay };
}

export interface SettlementFigures extends OrderTotals {
  prepayAmount: Money;
  /** What of `wipeAmount` the shop lets the customer off: goods that came back have closed the rest. */
  forgiven: Money;
  /**
   * What can be asked of the customer, first and last: the total without what was written off or goods that came back have
   * closed, and what they have to pay again.
   */
  collectible: Money;
  /** What the received money falls short of. */
  difference: Money;
  /** What happens with the difference; null without one. */
  choice: Settlement["choice"];
}

/**
 * The most that can have come in when so much is asked: also what was paid back, and what the stored order holds beyond
 * that, for a save must not lose it.
 */
function mostReceivedOf(stored: Order | undefined, price: Money): Money {
  if (!stored) return price;
  const refunded = refundedTotal(stored);
  const most = roundMoney(price + refunded);
  const asked = toNumber(stored.totalAmount) - toNumber(stored.writeOffAmount) - setOffTotal(stored) + refunded;
  const excess = Math.max(0, stored.receivedAmount - asked);
  return Math.max(most, Math.min(roundMoney(most + excess), stored.receivedAmount));
}

const between = (amount: Money, most: Money) =>
  Math.min(Math.max(0, roundMoney(amount)), Math.max(0, roundMoney(most)));

/** All that came in as it was typed: what the balance does not hold did not. */
export const typedTotal = ({ cash, prepay }: Settlement, availablePrepay: Money): Money =>
  roundMoney(cash + Math.min(prepay, availablePrepay));

/** Works out every amount of the order. What was typed is held within what is possible. */
export function settle(
  items: readonly OrderItem[],
  settlement: Settlement,
  { stored, availablePrepay }: SettlementLimits,
): SettlementFigures {
  const { discountRate, keptWipe } = settlement;
  const writeOffAmount = roundMoney(stored?.writeOffAmount);
  const refundedAmount = stored ? refundedTotal(stored) : 0;

  const ratedTotal = orderTotals(items, { stored, discountRate }).totalAmount;
  const discountAmount = between(settlement.discountAmount, ratedTotal);
  const setOff = stored ? setOffTotal(stored) : 0;
  const asked = Math.max(0, roundMoney(ratedTotal - discountAmount - writeOffAmount - setOff));
  const owedAgain = stored ? refundedAmount - refundOfPrice(stored) : 0;
  const collectible = roundMoney(asked + owedAgain);
  const mostReceived = mostReceivedOf(stored, asked);
  // Goods that came back, in another program: their money went back, too.
  const leastReceived = ratedTotal < 0 ? ratedTotal : refundedAmount;
  const receivedAmount = Math.max(leastReceived, Math.min(typedTotal(settlement, availablePrepay), mostReceived));
  // What was paid back came out of the customer's cash first: that did come in, and is no prepaid money.
  const cashPaidBack = stored ? Math.min(refundedAmount, Math.max(0, cashIn(stored))) : 0;
  const prepayAmount = between(settlement.prepay, Math.min(availablePrepay, receivedAmount - cashPaidBack));

  const difference = between(collectible - receivedAmount, collectible);
  const isShort = difference > MONEY_EPSILON;
  const isMore = settlement.choice === "wipe" && difference > (settlement.forgiven ?? difference) + MONEY_EPSILON;
  const chosen = isMore ? null : settlement.choice;
  const choice = isShort ? (chosen ?? (isWithinWipeCap(difference) ? "wipe" : "keep")) : null;
  const ownWipe = choice === "wipe" && receivedAmount - owedAgain > MONEY_EPSILON ? difference : 0;
  // Some goods that came back have taken off a debt without naming it: that stays with them.
  const isSetOff = keptWipe !== null && keptWipe < 0 && ratedTotal < 0;
  const forgiven = isSetOff ? Math.max(keptWipe, ratedTotal) : between(keptWipe ?? ownWipe, difference);
  const wipeAmount = roundMoney(forgiven + setOff);

  const amounts = { stored, discountRate, discountAmount, wipeAmount, receivedAmount, refundedAmount, writeOffAmount };
  return { ...orderTotals(items, amounts), prepayAmount, forgiven, collectible, difference, choice };
}

/**
 * The cash that goes back to the customer, who paid more than is asked. Prepaid money returns to the balance by itself. What
 * pays a debt that the shop gave up is no change.
 */
export function cashBack(
  { cash }: Settlement,
  { receivedAmount, prepayAmount, writeOffAmount }: Pick<Order, "receivedAmount" | "prepayAmount" | "writeOffAmount">,
  stored?: Order,
): Money {
  // Whoever types the whole price beside prepaid money says that the order is paid, and was not given both.
  const isNew = !stored || cashIn(stored) <= 0;
  if (isNew && prepayAmount > 0 && cash === receivedAmount) return 0;
  return Math.max(0, roundMoney(cash - (receivedAmount - prepayAmount) - toNumber(writeOffAmount)));
}

/** Whether all of a new order was typed as received: prepaid money that comes now pays a part of that. */
const paysWhole = ({ cash, isTyped, prepay }: Settlement, { stored }: SettlementLimits, collectible: Money) =>
  !stored && isTyped === true && prepay === 0 && cash === collectible;

/**
 * What the balance can still pay of the order: the cash that came in does not go back for this. Only where all of a new order
 * was typed as received, that is the sum which the balance is to pay.
 */
export function payableByBalance(
  { cash, whole }: Settlement,
  { stored, availablePrepay }: SettlementLimits,
  { collectible }: Pick<SettlementFigures, "collectible">,
): Money {
  const rest = whole === undefined ? Math.max(0, roundMoney(collectible - cash)) : collectible;
  return Math.min(availablePrepay, rest > 0 || stored ? rest : collectible);
}

/** How an order is saved: paid now, put on account, or just as the card says. */
export type SaveMode = "collect" | "credit" | "plain";

/**
 * Whether "收款并保存" takes what is still open: nobody has typed a sum, or said what becomes of the rest. What prepaid money
 * leaves open by a few cents is forgiven like every such difference. The sum in the box of a stored order came in before.
 */
export function takesRest(
  { isTyped, cash, prepay, keptWipe, choice: chosen }: Settlement,
  { receivedAmount, unpaidAmount, choice }: Pick<SettlementFigures, "receivedAmount" | "unpaidAmount" | "choice">,
  stored: Order | undefined,
): boolean {
  if (stored && stored.receivedAmount > MONEY_EPSILON && keptWipe !== null) {
    return unpaidAmount > MONEY_EPSILON && prepay === roundMoney(stored.prepayAmount);
  }
  const isOpen = receivedAmount <= MONEY_EPSILON || (chosen === null && choice === "keep");
  return !isTyped && cash <= MONEY_EPSILON && isOpen;
}

/** The settlement that a save button stores: what the card says. Only "收款并保存" takes what nobody has typed. */
export function settlementFor(
  mode: SaveMode,
  items: readonly OrderItem[],
  settlement: Settlement,
  limits: SettlementLimits,
): Settlement {
  if (mode !== "collect") return settlement;
  const figures = settle(items, settlement, limits);
  const { unpaidAmount } = figures;
  return takesRest(settlement, figures, limits.stored) && unpaidAmount > 0
    ? { ...settlement, cash: roundMoney(cashIn(figures) + unpaidAmount) }
    : settlement;
}

/** Whoever touches the payment wants its difference worked out anew. */
const REOPENED = { keptWipe: null, choice: null } as const;

/** What came in beside prepaid money. */
export const enterReceived = (settlement: Settlement, cash: Money, isZero = false): Settlement => ({
  ...settlement,
  ...REOPENED,
  cash,
  isTyped: isZero || cash > 0,
  whole: undefined,
});

/**
 * The form with money that came in beside what a colleague has taken. Of an order that is paid by now it all goes back, and its
 * account would only take the colleague's place.
 */
export function takeAlso(
  form: OrderForm,
  { amount, payMethod, accountId }: Pick<OrderPayment, "amount" | "payMethod" | "accountId">,
  availablePrepay: Money,
): OrderForm {
  const settlement = enterReceived(form.settlement, roundMoney(form.settlement.cash + amount));
  const { receivedAmount } = settle(form.items, settlement, limitsOf(form, availablePrepay));
  const isBooked = receivedAmount > toNumber(form.stored?.receivedAmount) + MONEY_EPSILON;
  return { ...form, settlement, ...(isBooked && { payMethod, accountId }) };
}

/** Prepaid money comes to the other money, and goes again without a trace. */
export function enterPrepay(
  settlement: Settlement,
  amount: Money,
  limits: SettlementLimits,
  { collectible }: Pick<SettlementFigures, "collectible">,
): Settlement {
  const prepay = Math.max(0, roundMoney(amount));
  const { availablePrepay: balance } = limits;
  const whole = settlement.whole ?? (paysWhole(settlement, limits, collectible) ? settlement.cash : undefined);
  const cash = whole === undefined ? settlement.cash : Math.max(0, roundMoney(whole - Math.min(prepay, balance)));
  return { ...settlement, ...REOPENED, cash, prepay, balance, whole };
}

/** The payment without prepaid money that was spent elsewhere since it was typed: nobody has paid that in its place. */
export function withinBalance(settlement: Settlement, availablePrepay: Money): Settlement {
  const { prepay, balance } = settlement;
  const held = Math.min(prepay, availablePrepay);
  if (Math.min(prepay, balance) - held <= MONEY_EPSILON) return settlement;
  return { ...settlement, ...REOPENED, prepay: held, balance: availablePrepay, whole: undefined };
}

/** Takes the prepaid part out of the payment: it was another customer's money. */
export const withoutPrepay = (settlement: Settlement): Settlement => ({
  ...settlement,
  cash: settlement.whole ?? settlement.cash,
  prepay: 0,
  whole: undefined,
});

/** The payment with what the stored one took from the balance, when its customer is back and nothing else was typed. */
export const withPrepayBack = (settlement: Settlement, { cash, isTyped, prepay, balance }: Settlement): Settlement =>
  prepay > MONEY_EPSILON && settlement.cash === cash ? { ...settlement, isTyped, prepay, balance } : settlement;
