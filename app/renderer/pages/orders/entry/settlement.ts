import { roundMoney, toNumber } from "../../../core/basics/numbers";
import { isWithinWipeCap, type OrderTotals, orderTotals, refundedTotal } from "../../../core/orderMath";
import type { Money } from "../../../core/records/common";
import type { Order, OrderItem } from "../../../core/records/order";
import { type DiffKind, MONEY_EPSILON } from "../../../core/vocabulary";

// What an order costs and what the customer pays now, from what was typed on the settlement card.

/** The settlement card as the user has filled it in. */
export interface Settlement {
  /** Percent of the price that is charged. */
  discountRate: number;
  /** The user has set the rate: a customer's own rate no longer replaces it. */
  rateTouched: boolean;
  /** Taken off after the rate; never typed here. */
  discountAmount: Money;
  /** All money that came in, before refunds, prepaid money included. */
  received: Money;
  /** `received` was typed, be it a 0. An empty box, or prepaid money alone, leaves the rest to the save button. */
  isTyped?: boolean;
  /** What was typed of it as other money than prepaid: it is there again when the prepaid money goes. */
  cash: Money;
  prepay: Money;
  /** What the customer's balance held when `prepay` was typed: so much of it is in `received`. */
  balance: Money;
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
  received: 0,
  isTyped: false,
  cash: 0,
  prepay: 0,
  balance: 0,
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

export interface SettlementFigures extends OrderTotals {
  prepayAmount: Money;
  /** What can still be asked of the customer: the total without what was written off. */
  collectible: Money;
  /** No more than this can have come in. Money that was paid back did come in, so it is the least as well. */
  mostReceived: Money;
  /** What the received money falls short of. */
  difference: Money;
  /** What happens with the difference; null without one. */
  choice: Settlement["choice"];
}

/**
 * The most that can have come in when so much is asked: also what was paid back, and what the stored order holds beyond
 * that, for a save must not lose it.
 */
function mostReceivedOf(stored: Order | undefined, collectible: Money): Money {
  if (!stored) return collectible;
  const refunded = refundedTotal(stored);
  const most = roundMoney(collectible + refunded);
  const asked = toNumber(stored.totalAmount) - toNumber(stored.writeOffAmount) + refunded;
  const excess = Math.max(0, stored.receivedAmount - asked);
  return Math.max(most, Math.min(roundMoney(most + excess), stored.receivedAmount));
}

const between = (amount: Money, most: Money) =>
  Math.min(Math.max(0, roundMoney(amount)), Math.max(0, roundMoney(most)));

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
  const collectible = Math.max(0, roundMoney(ratedTotal - discountAmount - writeOffAmount));
  const mostReceived = mostReceivedOf(stored, collectible);
  // Goods that came back, in another program: their money went back, too.
  const leastReceived = ratedTotal < 0 ? ratedTotal : refundedAmount;
  const receivedAmount = Math.max(leastReceived, Math.min(roundMoney(settlement.received), mostReceived));
  const prepayAmount = between(settlement.prepay, Math.min(availablePrepay, receivedAmount));

  const difference = between(collectible - receivedAmount, collectible);
  const isShort = difference > MONEY_EPSILON;
  const isMore = settlement.choice === "wipe" && difference > (settlement.forgiven ?? difference) + MONEY_EPSILON;
  const chosen = isMore ? null : settlement.choice;
  const choice = isShort ? (chosen ?? (isWithinWipeCap(difference) ? "wipe" : "keep")) : null;
  const ownWipe = choice === "wipe" && receivedAmount > MONEY_EPSILON ? difference : 0;
  const wipeAmount = between(keptWipe ?? ownWipe, difference);

  const amounts = { stored, discountRate, discountAmount, wipeAmount, receivedAmount, refundedAmount, writeOffAmount };
  return { ...orderTotals(items, amounts), prepayAmount, collectible, mostReceived, difference, choice };
}

/** What was received beside prepaid money. */
export const cashOf = ({ received, prepay, balance }: Settlement): Money =>
  Math.max(0, roundMoney(received - Math.min(prepay, balance)));

/**
 * The cash that goes back to the customer, who paid more than is asked. Prepaid money returns to the balance by itself. On a
 * stored order the cash lies in the drawer already, also when prepaid money now stands in its place. What pays a debt that the
 * shop gave up is no change.
 */
export function cashBack(
  settlement: Settlement,
  { receivedAmount, prepayAmount, writeOffAmount }: Pick<Order, "receivedAmount" | "prepayAmount" | "writeOffAmount">,
  stored?: Order,
): Money {
  const cash = stored ? settlement.cash : cashOf(settlement);
  return Math.max(0, roundMoney(cash - (receivedAmount - prepayAmount) - toNumber(writeOffAmount)));
}

/**
 * What the balance can still pay of the order: the cash that came in does not go back for this. Only where all of a new order
 * was typed as received, that is the sum which the balance is to pay.
 */
export function payableByBalance(
  { cash }: Settlement,
  { stored, availablePrepay }: SettlementLimits,
  { collectible }: Pick<SettlementFigures, "collectible">,
): Money {
  const rest = Math.max(0, roundMoney(collectible - cash));
  return Math.min(availablePrepay, rest > 0 || stored ? rest : collectible);
}

/** How an order is saved: paid now, put on account, or just as the card says. */
export type SaveMode = "collect" | "credit" | "plain";

/**
 * Whether "收款并保存" takes what is still open: nobody has typed a sum, or said what becomes of the rest. What prepaid money
 * leaves open by a few cents is forgiven like every such difference.
 */
export const takesRest = (settlement: Settlement, { choice }: Pick<SettlementFigures, "choice">): boolean =>
  !settlement.isTyped &&
  (settlement.received <= MONEY_EPSILON ||
    (cashOf(settlement) <= MONEY_EPSILON && settlement.choice === null && choice === "keep"));

/** The settlement that a save button stores: what the card says. Only "收款并保存" takes what nobody has typed. */
export function settlementFor(
  mode: SaveMode,
  items: readonly OrderItem[],
  settlement: Settlement,
  limits: SettlementLimits,
): Settlement {
  if (mode !== "collect") return settlement;
  const figures = settle(items, settlement, limits);
  const takesAll = takesRest(settlement, figures) && figures.collectible > 0;
  return takesAll ? { ...settlement, received: figures.collectible } : settlement;
}

/** Whoever touches the payment wants its difference worked out anew. */
const REOPENED = { keptWipe: null, choice: null } as const;

/**
 * The typed prepaid money stays as it is, also where less was received: `settle` takes what fits, and the card says so. It
 * is there again when the number is typed to its end.
 */
export function enterReceived(settlement: Settlement, received: Money, isZero = false): Settlement {
  const cash = cashOf({ ...settlement, received });
  return { ...settlement, ...REOPENED, received, isTyped: isZero || received > 0, cash };
}

/** Prepaid money comes to the other money, up to what is asked, and goes again without a trace. */
export function enterPrepay(
  settlement: Settlement,
  amount: Money,
  { availablePrepay, mostReceived }: { availablePrepay: Money; mostReceived: Money },
): Settlement {
  const prepay = Math.max(0, roundMoney(amount));
  // What the balance does not hold did not come in either.
  const held = Math.min(prepay, availablePrepay);
  const together = roundMoney(settlement.cash + held);
  // Lines may still be added: what is asked so far takes nothing away from either.
  const received = Math.max(settlement.cash, Math.min(together, Math.max(held, mostReceived || together)));
  return { ...settlement, ...REOPENED, prepay, balance: availablePrepay, received };
}

/** The payment without prepaid money that was spent elsewhere since it was typed: nobody has paid that in its place. */
export function withinBalance(settlement: Settlement, availablePrepay: Money): Settlement {
  const { received, prepay, balance, isTyped } = settlement;
  const held = Math.min(prepay, availablePrepay);
  const lost = roundMoney(Math.min(prepay, balance, received) - held);
  if (lost <= MONEY_EPSILON) return settlement;
  const left = Math.max(0, roundMoney(received - lost));
  return {
    ...settlement,
    ...REOPENED,
    prepay: held,
    balance: availablePrepay,
    received: left,
    isTyped: isTyped && left > 0,
  };
}

/**
 * Takes the prepaid part out of the payment: it was another customer's money. A box that this empties is not a typed 0, but
 * on a stored order: whoever puts its customer right has been given nothing in its place.
 */
export function withoutPrepay(settlement: Settlement, stored?: Order): Settlement {
  const { cash, prepay, isTyped } = settlement;
  return prepay <= MONEY_EPSILON
    ? settlement
    : { ...settlement, received: cash, prepay: 0, isTyped: isTyped && (cash > 0 || stored !== undefined) };
}

/** The payment with what the stored one took from the balance, when its customer is back and nothing else was typed. */
export function withPrepayBack(settlement: Settlement, own: Settlement): Settlement {
  if (own.prepay <= MONEY_EPSILON || settlement.received !== own.cash) return settlement;
  const { received, isTyped, cash, prepay, balance } = own;
  return { ...settlement, received, isTyped, cash, prepay, balance };
}
