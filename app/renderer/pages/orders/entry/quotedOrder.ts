import { normalizeDiscountRate, roundMoney } from "../../../core/basics/numbers";
import { matchedCustomer } from "../../../core/customers";
import { createBlankOrderItem, orderItemFromProduct } from "../../../core/orderLines";
import { computeOrderItem } from "../../../core/orderMath";
import type { Customer } from "../../../core/records/customer";
import type { Account } from "../../../core/records/money";
import type { OrderItem } from "../../../core/records/order";
import type { Product } from "../../../core/records/product";
import type { Quote, QuoteItem } from "../../../core/records/quote";
import { blankForm, isFilledLine, type OrderForm } from "./orderForm";

/** What was quoted, as an order for the user to check. It costs what the quote says, whatever the customer usually pays. */
export function formOfQuote(
  quote: Quote,
  {
    accounts,
    customers,
    products,
  }: Record<"accounts", readonly Account[]> & {
    customers: readonly Customer[];
    products: readonly Product[];
  },
): OrderForm {
  const customer = matchedCustomer(customers, quote);
  const blank = blankForm(accounts);
  const items = quote.items.map((item) => lineOf(item, products)).filter(isFilledLine);
  return {
    ...blank,
    customerName: quote.customerName,
    customerId: customer?.id ?? "",
    customerPhone: quote.phone || customer?.phone || "",
    contact: quote.contact,
    projectName: quote.title,
    remark: `报价单 ${quote.code}`,
    items: items.length > 0 ? items : blank.items,
    settlement: {
      ...blank.settlement,
      discountRate: normalizeDiscountRate(quote.discountRate),
      rateTouched: true,
      discountAmount: roundMoney(quote.discountAmount),
    },
  };
}

/** The product, which may be gone by now, adds only what a quote does not hold. */
function lineOf({ id: _, group: __, ...item }: QuoteItem, products: readonly Product[]): OrderItem {
  const product = products.find(({ id }) => id === item.productId);
  const { copies = 1, qtyPerCopy = item.qty, qtyExpr = String(qtyPerCopy) } = item;
  return computeOrderItem({
    ...(product ? orderItemFromProduct(product) : createBlankOrderItem()),
    ...item,
    productId: product?.id ?? "",
    ...{ copies, qtyPerCopy, qtyExpr },
  });
}
