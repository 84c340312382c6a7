import { roundMoney } from "../../../core/basics/numbers";
import type { ToastType } from "../../../core/basics/toast";
import { matchedCustomer } from "../../../core/customers";
import { draftedQuoteTitle } from "../../../core/quoteLines";
import type { Customer } from "../../../core/records/customer";
import type { Product } from "../../../core/records/product";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { draftItemsToQuoteItems, type QuoteDraftForm } from "../../../extract/drafts/readQuoteDraft";
import { findDraftCustomer } from "../../../parts/handoff/orderDrafts";
import { fillFromCustomer, priceLines } from "./customers";
import { figuresOf, type QuoteForm } from "./quoteForm";

interface Handed {
  form: QuoteForm;
  notices: readonly { text: string; type: ToastType }[];
}

interface Known {
  customers: readonly Customer[];
  products: readonly Product[];
}

function withCustomer(form: QuoteForm, draftName: string, customers: readonly Customer[]): QuoteForm {
  if (!draftName.trim()) return form;
  const customer = findDraftCustomer(draftName, customers);
  if (!customer) return { ...form, customerName: draftName, customerId: "" };
  const named = { ...form, customerName: customer.name, customerId: customer.id };
  return fillFromCustomer(named, customer, matchedCustomer(customers, form));
}

/** Fills the form from a draft of the assistant or the price calculator. What the draft leaves empty stays as it is. */
export function applyQuoteDraft(form: QuoteForm, draft: QuoteDraftForm, { customers, products }: Known): Handed {
  // 客户 报价 would head the paper of somebody who is named later.
  const title = draft.title === draftedQuoteTitle("") ? "" : draft.title;
  const named: QuoteForm = {
    ...withCustomer(form, draft.customerName, customers),
    title: title || form.title,
    validUntil: draft.validUntil ?? form.validUntil,
    remark: draft.remark || form.remark,
    ...(form.hasTemporaryTotal && { discountAmount: 0 }),
    hasTemporaryTotal: false,
    temporaryLineId: "",
  };
  // A draft that names nobody has the prices of a walk-in, and is for the customer whom the quote names.
  const isOpen = !draft.customerName.trim() && !draft.priceOverride;
  const next = isOpen ? matchedCustomer(customers, form) : undefined;
  const items = priceLines(draftItemsToQuoteItems(draft, products), products, { before: undefined, next });
  const [only] = items;
  if (!only) {
    const text = "草稿里的货品在货品档案里找不到了，请手动选择项目";
    return { form: named, notices: draft.items.length > 0 ? [{ text, type: "error" }] : [] };
  }

  const isRated = draft.customerName.trim() !== "" || draft.priceOverride?.target === "rate";
  const filled = { ...named, items, discountRate: isRated ? (draft.discountRate ?? 100) : form.discountRate };
  const taken = { text: `已带入 ${items.length} 项报价草稿，确认无误后点「保存」`, type: "info" } as const;
  const { target, value = 0 } = draft.priceOverride ?? {};
  if (target === "item" && items.length === 1) {
    return { form: { ...filled, temporaryLineId: only.id }, notices: [taken] };
  }
  if (target !== "total") return { form: filled, notices: [taken] };

  const listed = figuresOf({ ...filled, discountAmount: 0 }).totalAmount;
  const discountAmount = roundMoney(listed - value);
  if (discountAmount >= -MONEY_EPSILON) {
    const agreed = { discountAmount, hasTemporaryTotal: true, roundedFrom: undefined };
    return { form: { ...filled, ...agreed }, notices: [taken] };
  }
  const refused = { text: "整单临时价高于按档案价算出的报价，未自动应用，请核对", type: "error" } as const;
  return { form: filled, notices: [refused, taken] };
}
