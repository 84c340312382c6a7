import { roundMoney } from "../../../core/basics/numbers";
import { priceForCustomer } from "../../../core/orderMath";
import type { Money } from "../../../core/records/common";
import type { Customer } from "../../../core/records/customer";
import type { Product } from "../../../core/records/product";
import type { DraftPick, DraftProduct } from "../../../extract/drafts/matchProducts";
import { fitPicksToBudget, type QuoteDraft } from "../../../extract/drafts/quoteDraft";

// What the last quote draft brings to the next one. A line without a product, and a job priced as a whole, stay as
// they are: no price of the list can replace them, and a larger budget buys no second one.

export function openLastDraft(
  { items }: Pick<QuoteDraft, "items">,
  products: readonly Product[],
  customer: Customer | undefined,
) {
  const lines = items.map((item, index) => ({ ...item, productId: item.productId || `line-${index}` }));
  const fixed = new Map(
    items.flatMap((item, index) =>
      item.productId && item.productQty === undefined ? [] : [[item.productId || `line-${index}`, item] as const],
    ),
  );

  /** At the customer's prices; products that are no longer sold are left out. */
  const candidates = lines.flatMap((line): DraftProduct | [] => {
    const { productId: id, group: category, name, spec, unit, price } = line;
    if (fixed.has(id)) return { id, name, category, spec, unit, price };
    const product = products.find((each) => each.id === id && each.active !== false);
    return product ? { ...product, price: priceForCustomer(product, customer) } : [];
  });

  const fitToBudget = (
    picks: readonly DraftPick[],
    offered: readonly DraftProduct[],
    budget: Money,
    options: { tight: boolean },
  ) => {
    const spent = picks.reduce((sum, { productId, qty }) => sum + (fixed.get(productId)?.price ?? 0) * qty, 0);
    const open = offered.map((each) => (fixed.has(each.id) ? { ...each, price: 0 } : each));
    return fitPicksToBudget(picks, open, roundMoney(budget - spent), options);
  };

  const restoreFixed = (draft: QuoteDraft): QuoteDraft => ({
    ...draft,
    items: draft.items.map((item) => {
      const line = fixed.get(item.productId);
      return line ? { ...line, qty: item.qty, amount: item.amount } : item;
    }),
  });

  return { lines, candidates, fitToBudget, restoreFixed };
}
