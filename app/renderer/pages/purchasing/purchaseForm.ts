import { isDeletedAccount } from "../../core/accounts";
import { isSoundDay, nowDateTime, refuseMoneyDay, todayDate, wrongDayText } from "../../core/basics/dates";
import { newId } from "../../core/basics/ids";
import { formatMoney, roundMoney, sumMoney, toNumber } from "../../core/basics/numbers";
import { trimmed } from "../../core/basics/texts";
import { findDefaultAccountId } from "../../core/cashFlow";
import { type Corrector, refuseOtherMoney } from "../../core/movedMoney";
import { purchaseTotals } from "../../core/orderMath";
import { isOnNoAccount, movesNoMoney, ownAccountOf } from "../../core/payments";
import { productNamed } from "../../core/products";
import {
  buildPurchaseItem,
  isPaidBackElsewhere,
  moneyPaid,
  partPaid,
  purchasePayments,
  splitPayments,
} from "../../core/purchasing";
import type { DateText, DateTimeText } from "../../core/records/common";
import type { Account } from "../../core/records/money";
import type { Product } from "../../core/records/product";
import type { Purchase, PurchaseItem, PurchasePayment, Supplier } from "../../core/records/purchasing";
import type { User } from "../../core/records/user";
import { MONEY_EPSILON, UNASSIGNED_ACCOUNT_ID } from "../../core/vocabulary";
import { isTypedOver } from "../../parts/products/productGroups";

// A purchase while it is being edited, and what of it is saved.

/** The next free code of the day: JH, the date and a number. */
export function proposePurchaseCode(
  purchases: readonly Pick<Purchase, "code" | "date">[],
  today: DateText = todayDate(),
): string {
  const taken = new Set(purchases.map(({ code }) => trimmed(code).toUpperCase()));
  const codeOf = (number: number) => `JH${today.slice(2).replace(/-/g, "")}${String(number).padStart(4, "0")}`;
  // Yesterday's delivery may have been entered today, and took a number without counting here.
  let number = purchases.filter(({ date }) => date === today).length + 1;
  while (taken.has(codeOf(number))) number++;
  return codeOf(number);
}

interface Shop {
  purchases: readonly Purchase[];
  suppliers: readonly Supplier[];
  accounts: readonly Account[];
  currentUser?: Pick<User, "id" | "name"> | null;
}

const FIRST_PAY_METHOD = "银行转账";

export function startNewPurchase({ purchases, suppliers, accounts, currentUser }: Shop): Purchase {
  // Of several, only the user knows who delivered: the debt would be another's.
  const supplier = suppliers.length === 1 ? suppliers[0] : undefined;
  const [today, now] = [todayDate(), nowDateTime()];
  return {
    id: newId("pur"),
    code: proposePurchaseCode(purchases, today),
    supplierId: supplier?.id ?? "",
    supplierName: supplier?.name ?? "",
    date: today,
    items: [buildPurchaseItem()],
    totalAmount: 0,
    paidAmount: 0,
    unpaidAmount: 0,
    payMethod: FIRST_PAY_METHOD,
    accountId: findDefaultAccountId(FIRST_PAY_METHOD, accounts),
    invoiceNo: "",
    operatorId: currentUser?.id ?? "",
    operatorName: currentUser?.name ?? "",
    remark: "",
    createdAt: now,
    updatedAt: now,
  };
}

/** Who chooses what a purchase is paid from thinks that it is paid, though no sum was typed. */
export const isPaymentUntold = (
  { totalAmount, paidAmount, payMethod, accountId }: Purchase,
  accounts: readonly Account[],
): boolean =>
  totalAmount > MONEY_EPSILON &&
  paidAmount === 0 &&
  !movesNoMoney(payMethod) &&
  (payMethod !== FIRST_PAY_METHOD || accountId !== findDefaultAccountId(FIRST_PAY_METHOD, accounts));

/** A stored purchase as it is edited: what was paid is one sum, whatever the goods cost. */
export const toPurchaseForm = ({ overpaidAmount, ...purchase }: Purchase): Purchase => ({
  ...purchase,
  paidAmount: moneyPaid({ ...purchase, overpaidAmount }),
});

export function changeLine(item: PurchaseItem, change: Partial<PurchaseItem>): PurchaseItem {
  const changed = { ...item, ...change };
  return { ...changed, amount: roundMoney(toNumber(changed.qty) * toNumber(changed.unitCost)) };
}

/** The purchase with one of its lines changed. */
export const setLine = (form: Purchase, index: number, next: (item: PurchaseItem) => PurchaseItem): Purchase => ({
  ...form,
  items: form.items.map((item, place) => (place === index ? next(item) : item)),
});

/** What the lines of a purchase can name. */
export interface Goods {
  products: readonly Product[];
  /** The purchase as it was opened: its prices are those of the supplier, not of the products. */
  stored?: Pick<Purchase, "items"> | null;
}

const BLANK = buildPurchaseItem();

/** The price that somebody typed, with the unit that it is for. What came with the goods goes with them. */
function typedPrice(item: PurchaseItem, { products, stored }: Goods): Partial<PurchaseItem> {
  const { productId, unit, unitCost } = item;
  const given = (productId && products.find(({ id }) => id === productId)) || { unit: BLANK.unit, cost: 0 };
  const isAgreed = stored?.items.some((each) => each.productId === productId && each.unitCost === unitCost);
  if (unitCost === 0 || (unitCost === given.cost && !isAgreed)) return {};
  return unit === given.unit ? { unitCost } : { unitCost, unit };
}

/** The line for this product; without one it is typed by hand and keeps what it says. */
export const chooseProduct = (item: PurchaseItem, product: Product | undefined, goods: Goods): PurchaseItem =>
  changeLine(
    item,
    product
      ? {
          productId: product.id,
          name: product.name || item.name,
          unit: product.unit || item.unit,
          unitCost: toNumber(product.cost),
          ...typedPrice(item, goods),
        }
      : { productId: "" },
  );

/** The line with another name: other goods, where it was typed over that of a product. */
export const renameLine = (item: PurchaseItem, name: string, goods: Goods): PurchaseItem =>
  item.productId && isTypedOver(item.name, name)
    ? changeLine(item, { productId: "", unit: BLANK.unit, unitCost: 0, ...typedPrice(item, goods), name })
    : { ...item, name };

/** The line for the one product of its name. */
export function nameProduct(item: PurchaseItem, goods: Goods): PurchaseItem {
  const product = productNamed(goods.products, item.name);
  return !product || product.id === item.productId ? item : chooseProduct(item, product, goods);
}

/** The lines without this one; an empty one is left to go on with. */
export function removeLine(items: readonly PurchaseItem[], index: number): PurchaseItem[] {
  const left = items.filter((_, each) => each !== index);
  return left.length > 0 ? left : [buildPurchaseItem()];
}

/** What to tell whoever chooses another account than before, once money comes or goes: the rest stays where it was. */
export function tellOtherAccount(form: Purchase, stored: Purchase | null): string {
  if (!stored || moneyPaid(stored) <= 0) return "";
  if (isPaidBackElsewhere(form, stored)) return "只算这次退回的钱，之前付的仍记在原账户";
  const isMore = stored.accountId !== form.accountId && form.paidAmount > moneyPaid(stored);
  return isMore ? "只算这次多付的部分，之前付的仍记在原账户" : "";
}

/** What was paid from accounts that neither the purchase nor the choice names: the choice alone leaves it there. */
export function paidFromOthers(form: Purchase, stored: Purchase | null): PurchasePayment[] {
  if (!stored || isOnNoAccount(form) || movesNoMoney(form.payMethod)) return [];
  const known = [ownAccountOf(stored), form.accountId, UNASSIGNED_ACCOUNT_ID];
  const others = purchasePayments(stored).filter(({ accountId }) => !known.includes(accountId));
  return [...new Set(others.map(({ accountId }) => accountId))].flatMap((id) => {
    const own = others.filter(({ accountId }) => accountId === id);
    const [first] = own;
    return first ? [{ ...first, amount: sumMoney(own, ({ amount }) => amount) }] : [];
  });
}

/**
 * Goods that go back would come in once more, and set the cost of all others below 0. Older versions took such prices: one that
 * is stored must not keep the rest from being paid.
 */
function isReturn(items: readonly PurchaseItem[], stored: readonly PurchaseItem[] = []): boolean {
  const isStored = ({ name, unitCost }: PurchaseItem) =>
    stored.some((item) => item.name === name && item.unitCost === unitCost);
  return (
    items.some((item) => item.qty < 0 || (item.productId !== "" && item.unitCost < 0 && !isStored(item))) ||
    purchaseTotals(items).totalAmount < 0
  );
}

const isKept = ({ name, qty }: PurchaseItem) => trimmed(name) !== "" && qty > 0;

interface FinishContext {
  accounts: readonly Account[];
  currentUser?: Pick<User, "id" | "name"> | null;
  /** The purchase as it was opened. */
  stored?: Purchase | null;
  /** The time of its first try: a second one has to be the same purchase. */
  now?: DateTimeText;
  /** What is paid less came back today: the books of the purchase's own day stay as they were. */
  isPaidBackNow?: boolean;
  /** All that was paid came from the account that is chosen now. */
  movesOthers?: boolean;
}

/** The purchase as it is saved, or why it cannot be. */
export function finishPurchase(
  form: Purchase,
  { accounts, currentUser, stored, now = nowDateTime(), isPaidBackNow, movesOthers }: FinishContext,
): { purchase: Purchase } | { refusal: string } {
  if (isReturn(form.items, stored?.items)) {
    return { refusal: "货品数量、单价和进货总额不能是负数：退货请打开原来的进货单改少数量，返利请记「其他收入」" };
  }
  const delivered = form.items.filter(isKept);
  // All goods of a stored purchase may go back: their lines stay, so that stock and money follow.
  const isAllBack = stored && delivered.length === 0;
  const items = isAllBack ? form.items.filter(({ name }) => trimmed(name) !== "") : delivered;
  if (items.length === 0) {
    return { refusal: `请至少录入一项进货货品${stored ? "；货全退了的，请留着货品，把数量改成 0" : ""}` };
  }
  if (!form.supplierId) return { refusal: "请选择供货商" };
  if (form.date && !isSoundDay(form.date)) return { refusal: wrongDayText("进货日期") };
  // It counts in the total that the user sees.
  const dropped = form.items.findIndex((item) => !isKept(item) && roundMoney(item.amount) !== 0);
  if (dropped >= 0) {
    return { refusal: `第 ${dropped + 1} 行有金额，但没有填写货品名称；请补全或删除这一行` };
  }
  const { totalAmount } = purchaseTotals(items);
  const paid = partPaid(totalAmount, form.paidAmount);
  const [money, moneyBefore] = [moneyPaid(paid), stored ? moneyPaid(stored) : 0];
  if (movesNoMoney(form.payMethod) && money > moneyBefore + MONEY_EPSILON) {
    return { refusal: `结算方式是「${form.payMethod}」，没有钱付出去：付了钱请选实际付款方式，没付请点「全部挂账」` };
  }
  const wrongDay = form.date && money > MONEY_EPSILON && refuseMoneyDay(form.date, "进货日期");
  if (wrongDay) return { refusal: `已经付过钱，${wrongDay}` };
  if (money !== moneyBefore && isDeletedAccount(form.accountId, accounts)) {
    return { refusal: "付款账户已被删除，请重新选择付款账户" };
  }
  const { payments: _, ...kept } = form;
  const split = splitPayments({ ...form, ...paid }, stored, now, currentUser, isPaidBackNow);
  const { accountId, payMethod } = form;
  const others = movesOthers ? paidFromOthers(form, stored ?? null).map((payment) => payment.accountId) : [];
  const payments = split?.map((payment) =>
    others.includes(payment.accountId) ? { ...payment, accountId, payMethod } : payment,
  );
  return {
    purchase: {
      ...kept,
      ...(payments && { payments }),
      // Without a date no list would show it.
      date: form.date || todayDate(),
      items,
      totalAmount,
      ...paid,
      unpaidAmount: roundMoney(totalAmount - paid.paidAmount),
      operatorName: form.operatorName || currentUser?.name || "",
      // The drawer may have been counted while the form was open.
      createdAt: stored?.createdAt ?? now,
      updatedAt: now,
    },
  };
}

/** What the account has back already, and how to enter what the supplier still owes: as an income, it would be there twice. */
export function tellMoneyBack(saved: Purchase, stored: Purchase | null, corrector: Corrector): string[] {
  const returned = stored ? roundMoney(moneyPaid(stored) - moneyPaid(saved)) : 0;
  const { paidAmount, overpaidAmount = 0 } = saved;
  const isOwners = refuseOtherMoney(saved, { ...saved, overpaidAmount: 0 }, corrector) !== "";
  return [
    returned > MONEY_EPSILON &&
      !isOnNoAccount(saved) &&
      `账上已加回 ${formatMoney(returned)} 元：退了钱的，不用再记「其他收入」；抵了别的货款的，到那张单记付款`,
    overpaidAmount > 0 &&
      `多付的 ${formatMoney(overpaidAmount)} 元等供货商退：退了${isOwners ? "请店长" : "再"}打开这张单，把「累计已付金额」改成 ${formatMoney(paidAmount)}`,
  ].filter((text) => text !== false);
}
