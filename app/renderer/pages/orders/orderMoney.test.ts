import { expect, test } from "vitest";
import { openLocalStore } from "../../../../tests/support/appStore";
import { randomNumbers } from "../../../../tests/support/randomNumbers";
import { nowDateTime, todayDate } from "../../core/basics/dates";
import { newId } from "../../core/basics/ids";
import { roundMoney, toNumber } from "../../core/basics/numbers";
import { getPrepayBalance, orderLedgerEntries } from "../../core/cashFlow";
import { activeRefunds, netReceived, openAmount, refundedTotal, refundOfPrice } from "../../core/orderMath";
import { newPaymentMark, settledPayments } from "../../core/payments";
import type { Money } from "../../core/records/common";
import type { Order } from "../../core/records/order";
import { customer, prepay } from "../../core/records/samples/customer";
import { orderItem } from "../../core/records/samples/order";
import type { AppStore } from "../../state/appStore";
import { buildOrder } from "./entry/buildOrder";
import { enterCustomerName } from "./entry/customers";
import { blankForm, changeLine, changeSettlement, formOfOrder, type OrderForm } from "./entry/orderForm";
import { enterPrepay, enterReceived, type SaveMode, settle } from "./entry/settlement";
import { collect, collectForm } from "./list/payment";

// Few orders, so that much happens to each of them.
const MOST_ORDERS = 5;
const CUSTOMERS = ["甲", "乙"];

const next = randomNumbers(5);
const money = (most: Money) => next(most * 100) / 100;
const pick = <Item>(...items: readonly Item[]) => items[next(items.length)] as Item;
const someAccount = ({ accounts }: AppStore) => pick("", ...accounts.map(({ id }) => id));

function availablePrepay({ orders, prepays }: AppStore, { orderId, customerId }: OrderForm): Money {
  const own = orders.find((order) => order.id === orderId && order.customerId === customerId)?.prepayAmount;
  return customerId ? roundMoney(toNumber(own) + getPrepayBalance(customerId, prepays, orders)) : 0;
}

function build(app: AppStore, form: OrderForm, mode: SaveMode = "plain"): Order {
  const { currentUser: user, accounts } = app;
  const code = { text: form.orderId, error: "" };
  const times = { now: nowDateTime(), today: todayDate() };
  const context = { code, user, accounts, ...times, availablePrepay: availablePrepay(app, form) };
  const { order, error } = buildOrder(form, mode, context);
  if (error !== undefined) throw new Error(error);
  return order;
}

/** Cash that the order has brought so far: prepaid money came in before. */
const paidIn = (order?: Order) => toNumber(order?.receivedAmount) - toNumber(order?.prepayAmount);

async function save(app: AppStore, form: OrderForm, mode?: SaveMode): Promise<Money> {
  const order = build(app, form, mode);
  await app.saveOrder(order, undefined, form.stored ?? null);
  return paidIn(order) - paidIn(form.stored);
}

/** Saves a form in which nobody has touched the money. */
async function saveRest(app: AppStore, form: OrderForm, mode?: SaveMode): Promise<Money> {
  await save(app, form, mode);
  return 0;
}

const withCustomer = ({ customers, orders }: AppStore, form: OrderForm) =>
  enterCustomerName(form, pick("", "丙", ...CUSTOMERS), { customers, orders, products: [] });

function withPayment(app: AppStore, form: OrderForm): OrderForm {
  const { settlement, stored, customerId } = form;
  const limits = { stored, availablePrepay: availablePrepay(app, form) };
  const figures = settle(form.items, settlement, limits);
  const paid =
    customerId && pick(true, false)
      ? enterPrepay(settlement, money(200), limits, figures)
      : enterReceived(
          settlement,
          pick(0, money(300), figures.collectible, figures.collectible + figures.refundedAmount),
        );
  return changeSettlement({ ...form, settlement: paid }, { choice: pick("wipe", "keep", null), wipeReason: "老客户" });
}

/** What happens to an order and its customer; each gives the cash that came in with it. */
const STEPS: ((app: AppStore, order: Order) => Promise<Money>)[] = [
  async (app) => {
    if (app.orders.length >= MOST_ORDERS) return 0;
    const blank = { ...blankForm(app.accounts), items: [orderItem()], accountId: someAccount(app) };
    const form = withCustomer(app, changeLine(blank, 0, { price: money(300) }));
    return save(app, withPayment(app, form), pick("collect", "credit", "plain"));
  },
  (app, order) => save(app, withPayment(app, formOfOrder(order)), pick("collect", "plain")),
  (app, order) => save(app, changeLine(formOfOrder(order), 0, { price: money(300) })),
  (app, order) => saveRest(app, withCustomer(app, formOfOrder(order))),
  (app, order) => saveRest(app, { ...formOfOrder(order), accountId: someAccount(app) }),
  (app, order) => saveRest(app, formOfOrder(order), "credit"),
  async (app, order) => {
    const { unpaidAmount } = order;
    const given = {
      amount: pick(unpaidAmount, money(100)),
      decision: pick("wipe", "keep"),
      wipeReason: "老客户",
    } as const;
    const form = { ...collectForm(order, app.accounts), accountId: someAccount(app), ...given };
    const collected = collect(order, form, app.currentUser, newPaymentMark());
    if ("refusal" in collected) throw new Error(collected.refusal);
    await app.saveOrder(collected.order, collected.reason, order);
    return collected.paid;
  },
  async (app, order) => {
    const amount = pick(netReceived(order), money(100));
    const how = { accountId: someAccount(app), payMethod: "现金", reason: "", isOwedAgain: pick(true, false) };
    await app.refundOrder(order.id, { amount, ...how });
    return -amount;
  },
  async (app, order) => {
    const refund = pick(...activeRefunds(order));
    if (refund) await app.removeRefund(order.id, refund.id);
    return toNumber(refund?.amount);
  },
  async (app, order) => {
    await app.writeOffOrder(order.id, { amount: pick(order.unpaidAmount, money(50)), reason: "倒闭" });
    return 0;
  },
  async (app) => {
    await app.assignUnassigned();
    return 0;
  },
  async (app, order) => {
    await app.revokeWriteOff(order.id, "又付款了");
    return 0;
  },
  async (app) => {
    const [kind, amount] = [pick("recharge", "refund"), money(200)] as const;
    await app.savePrepay(prepay({ id: newId("pp"), customerId: `cus_${pick(...CUSTOMERS)}`, kind, amount }), null);
    return kind === "refund" ? -amount : amount;
  },
  async (app, order) => {
    if (next(4) > 0) return 0;
    await app.deleteOrder(order.id);
    return -paidIn(order);
  },
];

const moneyOf = ({ receivedAmount, prepayAmount, unpaidAmount, wipeAmount, writeOffAmount = 0 }: Order) => {
  return { receivedAmount, prepayAmount, unpaidAmount, wipeAmount, writeOffAmount };
};
const placesOf = (order: Order) => orderLedgerEntries(order).map(({ accountId, amount }) => [accountId, amount]);

test("whatever happens to an order, its money adds up, and saving it once more moves none", async () => {
  const store = await openLocalStore();
  for (const name of CUSTOMERS) await store.getSnapshot().saveCustomer(customer({ id: `cus_${name}`, name }), null);
  let cash = 0;
  let done = 0;
  for (let count = 0; count < 1500; count++) {
    const before = store.getSnapshot();
    const step = before.orders.length > 0 ? pick(...STEPS) : STEPS[0];
    try {
      cash = roundMoney(cash + toNumber(await step?.(before, pick(...before.orders))));
      done += 1;
    } catch (refusal) {
      expect((refusal as Error).message).toMatch(/[\u4e00-\u9fff]/);
    }

    const app = store.getSnapshot();
    const moved = app.ledger.map(({ direction, amount }) => (direction === "in" ? amount : -amount));
    expect(roundMoney(moved.reduce((sum, amount) => sum + amount, 0))).toBe(cash);
    for (const name of CUSTOMERS) {
      expect(getPrepayBalance(`cus_${name}`, app.prepays, app.orders)).toBeGreaterThanOrEqual(0);
    }
    for (const order of app.orders) {
      const { totalAmount, receivedAmount, wipeAmount, writeOffAmount = 0 } = order;
      expect(order.unpaidAmount).toBe(openAmount(order));
      // As the papers explain it.
      const closed = netReceived(order) + refundOfPrice(order) + wipeAmount + writeOffAmount;
      expect(order.unpaidAmount).toBe(Math.max(0, roundMoney(totalAmount - closed)));
      expect(roundMoney(wipeAmount + writeOffAmount)).toBeLessThanOrEqual(totalAmount);
      expect(refundedTotal(order)).toBeLessThanOrEqual(receivedAmount);
      const payments = settledPayments(order, "").map(({ amount }) => amount);
      expect(roundMoney(payments.reduce((sum, amount) => sum + amount, 0))).toBe(receivedAmount);

      const again = build(app, formOfOrder(order));
      expect(moneyOf(again)).toEqual(moneyOf(order));
      expect(placesOf(again)).toEqual(placesOf(order));
    }
  }
  expect(done).toBeGreaterThan(900);
});
