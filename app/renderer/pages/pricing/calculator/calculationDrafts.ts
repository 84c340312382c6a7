import { roundMoney } from "../../../core/basics/numbers";
import { centsToYuanText } from "../../../core/pricing/priceTexts";
import { draftedQuoteTitle } from "../../../core/quoteLines";
import type { OrderDraft } from "../../../extract/drafts/orderDraft";
import type { QuoteDraft } from "../../../extract/drafts/quoteDraft";
import type { Calculation } from "./calculation";

// A priced job on its way to a quote or an order: one line that sells the whole of it.

/** What both drafts say of the job. */
function describe({ version, rule, customer, product, productQty, input, result }: Calculation) {
  const charged = result.lines.filter(({ amountCents }) => amountCents !== 0);
  const breakdown = charged.map(({ name, amountCents }) => `${name} ${centsToYuanText(amountCents)} 元`).join(" + ");
  const price = roundMoney(result.totalCents / 100);
  // The customer reads the line: amounts before rush and discount do not add up to its price.
  const processes = charged.flatMap(({ kind, name }) => (kind === "process" ? name : []));
  return {
    customerName: customer?.name ?? "",
    size: sizeText(input),
    breakdown: breakdown || "见计算器",
    source: `按本店价目表 v${version.version} 算价`,
    price,
    line: {
      productId: product?.id ?? "",
      name: rule.name,
      unit: "项",
      spec: [sizeText(input), `数量 ${input.qty}`, processes.join(" + ")].filter(Boolean).join(" · "),
      qty: 1,
      price,
      amount: price,
      ...(product && { productQty }),
    },
    // Reports add up the job with whatever else is sold of the product.
    category: product?.category || rule.category || "算价",
  };
}

function sizeText({ widthMm, heightMm, meterQty }: Calculation["input"]): string {
  if (widthMm && heightMm) return `${widthMm}×${heightMm}mm`;
  return meterQty ? `${meterQty} 米` : "";
}

export function buildQuoteDraftFromCalc(calculation: Calculation): QuoteDraft {
  const { customerName, breakdown, source, price, line, category } = describe(calculation);
  return {
    title: draftedQuoteTitle(customerName),
    customerName,
    items: [{ ...line, group: category }],
    total: price,
    overBudget: false,
    note: `${source}；明细：${breakdown}。这份只是草稿，未保存。`,
    source: "local",
  };
}

export function buildOrderDraftFromCalc(calculation: Calculation): OrderDraft {
  const { customerName, size, breakdown, source, price, line, category } = describe(calculation);
  const { name } = line;
  return {
    id: `calc-${Date.now().toString(36)}`,
    customerName,
    taskName: name,
    projectName: [name, size].filter(Boolean).join(" "),
    requirement: `${source}：${breakdown}`,
    deliveryAt: "",
    deliveryText: "",
    items: [{ ...line, category, qtyExpr: "1", qtyPerCopy: 1, copies: 1, remark: `计算器：${breakdown}` }],
    total: price,
    missing: customerName ? [] : ["客户"],
    note: `${source}：${breakdown}。这份只是草稿，未保存。`,
    source: "local",
    // The customer's rate is already taken off. Whoever is named only on the order still gets theirs.
    ...(customerName && { priceOverride: { target: "item" as const, value: price } }),
  };
}
