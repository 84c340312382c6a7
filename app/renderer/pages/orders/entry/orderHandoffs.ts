import { timePart } from "../../../core/basics/dates";
import { formatMoney, roundMoney, sumMoney } from "../../../core/basics/numbers";
import type { ToastType } from "../../../core/basics/toast";
import { choosePayMethod } from "../../../core/cashFlow";
import type { Money } from "../../../core/records/common";
import type { Customer } from "../../../core/records/customer";
import type { Account } from "../../../core/records/money";
import type { Product } from "../../../core/records/product";
import { MONEY_EPSILON, ON_ACCOUNT } from "../../../core/vocabulary";
import { effectiveDiscountRate } from "../../../extract/drafts/discountRate";
import { openPointsOf } from "../../../extract/drafts/openPoints";
import {
  applyPriceOverride,
  countOpenPrices,
  draftItemsToOrderItems,
  matchDraftCustomer,
  NO_DISCOUNT,
  type OrderDraftForm,
  PREPAID,
  type ToldPayment,
} from "../../../parts/handoff/orderDrafts";
import { priceFor } from "./customers";
import { blankForm, changeSettlement, isFilledLine, type OrderForm } from "./orderForm";
import { enterPrepay, enterReceived, settle } from "./settlement";

export interface Handed {
  form: OrderForm;
  notices: readonly { text: string; type: ToastType }[];
}

/**
 * A new form for a draft that replaces what is typed. One that names nobody is for a customer who stands there alone; with
 * an order, they are that order's customer.
 */
export function clearFormFor(
  { customerName }: Pick<OrderDraftForm, "customerName">,
  form: OrderForm,
  accounts: readonly Account[],
): OrderForm {
  const blank = blankForm(accounts);
  if (customerName.trim() || form.items.some(isFilledLine)) return blank;
  const { discountRate, rateTouched } = form.settlement;
  return {
    ...blank,
    customerName: form.customerName,
    customerId: form.customerId,
    customerPhone: form.customerPhone,
    contact: form.contact,
    settlement: { ...blank.settlement, discountRate, rateTouched },
  };
}

/** Adds to what stands open above the order. */
function withOpenPoints(form: OrderForm, more: readonly string[], payment = ""): OrderForm {
  const texts = [...(form.openPoints?.texts ?? []), ...more];
  return texts.length > 0 || payment ? { ...form, openPoints: { texts, payment } } : form;
}

/**
 * Enters what the draft tells of the payment: what the balance holds of it, and what came in one way. A new order is saved
 * with no more than that. Any other way stands open above it, as does what is not clear: none of it may be booked as
 * something else.
 */
function enterDraftPayment(
  form: OrderForm,
  draft: Pick<OrderDraftForm, "payments" | "items">,
  accounts: readonly Account[],
  availablePrepay: Money,
): OrderForm {
  const { payments } = draft;
  const { settlement, stored } = form;
  const limits = { stored, availablePrepay };
  const figures = settle(form.items.filter(isFilledLine), settlement, limits);
  const asked = figures.collectible;
  const prepaid = payments.find(({ way }) => way === PREPAID);
  const [first, ...others] = payments.filter((part) => part !== prepaid);
  const rest = roundMoney(asked - sumMoney(payments, ({ amount }) => (typeof amount === "number" ? amount : 0)));
  const wanted = prepaid?.amount === "rest" ? rest : (prepaid?.amount ?? 0);
  const fromBalance = Math.min(availablePrepay, wanted);
  const isShort = prepaid && (fromBalance <= 0 || (prepaid.amount !== "rest" && fromBalance < wanted));
  const isUnclear = payments.some(({ amount }) => amount === null);
  // What the whole comes to is not known before each line has its price.
  const isPriced = countOpenPrices(draft) === 0;
  if (isUnclear || isShort || (!isPriced && payments.length > 1)) {
    const told = payments.map(({ text }) => text).join("、");
    // What was not clear to begin with is named by the draft's own note.
    const why = prepaid && availablePrepay <= MONEY_EPSILON ? "这位客户没有预存余额，" : "";
    return withOpenPoints(form, isUnclear ? [] : [`「${told}」还没有算进去：${why}请填上收到的钱。`], told);
  }

  const left = prepaid?.amount === "rest" ? roundMoney(rest - fromBalance) : rest;
  const sumOf = ({ way, amount }: ToldPayment) => {
    if (amount !== "rest") return amount ?? 0;
    return way === ON_ACCOUNT || !isPriced ? 0 : left;
  };
  const cash = first ? sumOf(first) : 0;
  const deducted = prepaid ? enterPrepay(settlement, fromBalance, limits, figures) : settlement;
  const paid = changeSettlement(form, cash > 0 ? enterReceived(deducted, cash) : deducted);
  const later = others.map((part) => `${part.way}的 ${formatMoney(sumOf(part))} 元，请保存后到「账目单据」收。`);
  const owed =
    prepaid && !first && left > MONEY_EPSILON
      ? [`预存不够付，还差 ${formatMoney(left)} 元：收了点「收款并保存」，没收点「记账并保存」。`]
      : [];
  return withOpenPoints(first?.way ? choosePayMethod(paid, first.way, accounts) : paid, [...later, ...owed]);
}

interface HandoffRecords {
  customers: readonly Customer[];
  products: readonly Product[];
  accounts: readonly Account[];
  /** What the customer of this id has paid in advance and not spent. */
  prepaidBy: (customerId: string) => Money;
}

/** Fills the form from a draft. What the draft leaves empty stays as it is. */
export function applyOrderDraft(
  form: OrderForm,
  draft: OrderDraftForm,
  { customers, products, accounts, prepaidBy }: HandoffRecords,
): Handed {
  const { customerId, settlement } = form;
  const { rateTouched } = settlement;
  const match = matchDraftCustomer(draft, { customers, customerId, rateTouched });
  const named: OrderForm = {
    ...form,
    draftId: draft.id,
    quoteId: draft.quoteId,
    openPoints: openPointsOf(draft),
    ...(match.customerName !== null && { customerName: match.customerName, customerId: match.customerId ?? "" }),
    customerPhone: form.customerPhone || match.phone,
    contact: form.contact || draft.contact || match.contact,
    deliveryAt: draft.deliveryAt || form.deliveryAt,
    ...(draft.businessDate && {
      businessDate: `${draft.businessDate} ${timePart(form.businessDate)}`,
      isDated: true,
    }),
    taskName: draft.taskName || form.taskName,
    projectName: draft.projectName || form.projectName,
    requirement: draft.requirement || form.requirement,
    remark: draft.remark || form.remark,
    previewImageId: draft.previewImageId,
    settlement: {
      ...settlement,
      discountRate: match.discountRate ?? settlement.discountRate,
      ...(form.temporaryPrice && { discountAmount: 0 }),
    },
    temporaryPrice: null,
  };

  // A draft that names nobody has the prices of a walk-in, and is for the customer who stands there.
  const isOpen = !draft.customerName.trim() && !draft.priceOverride;
  const current = isOpen ? customers.find(({ id }) => id === customerId) : undefined;
  const withPayment = (filled: OrderForm) => enterDraftPayment(filled, draft, accounts, prepaidBy(filled.customerId));
  const items = draftItemsToOrderItems(draft, products).map((item) => priceFor(current, item, undefined, products));
  if (items.length === 0) {
    const isGone = draft.items.length > 0;
    const text = "草稿里的货品在货品档案里找不到了，请手动选择项目";
    return { form: withPayment(named), notices: isGone ? [{ text, type: "error" }] : [] };
  }

  const { discountRate } = settlement;
  const rate = effectiveDiscountRate({ rateTouched, discountRate, customerDiscountRate: match.customerDiscountRate });
  const { priceOverride, hasAgreedPrices } = draft;
  const { tooHigh, ...effect } = {
    ...(hasAgreedPrices && NO_DISCOUNT),
    ...applyPriceOverride(items, priceOverride, hasAgreedPrices ? 100 : rate),
  };
  const filled = withPayment(changeSettlement({ ...named, items }, effect));
  const open = countOpenPrices(draft);
  const unpriced = `其中 ${open} 项还没有单价，补上后再点「保存」`;
  const todo = open > 0 ? unpriced : filled.openPoints ? "请先看页面上方还没算进去的" : "确认无误后点「保存」";
  const taken = { text: `已带入 ${items.length} 项开单草稿，${todo}`, type: "info" } as const;
  // The product may have been deleted since the draft was made, also on another computer.
  const gone = draft.items.filter(({ productId }) => productId && !products.some(({ id }) => id === productId));
  const names = gone.map(({ name }) => name).join("、");
  const lost = { text: `「${names}」已不在货品档案里，没有带入，请手工补上`, type: "error" } as const;
  const notices = [...(gone.length > 0 ? [lost] : []), taken];
  const temporaryPrice = priceOverride && priceOverride.target !== "rate" ? priceOverride.target : null;
  if (!tooHigh) return { form: { ...filled, temporaryPrice }, notices };
  const refused = { text: "整单临时价高于按档案价算出的应收，未自动应用，请核对", type: "error" } as const;
  return { form: filled, notices: [refused, ...notices] };
}
