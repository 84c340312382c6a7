import { nowDateTime } from "./dates";
import { newId } from "./ids";
import type { PurchaseItem, Supplier } from "./records/purchasing";
import { PURCHASE_CATEGORIES, UNITS } from "./vocabulary";

export function buildSupplier(): Supplier {
  const now = nowDateTime();
  return {
    id: newId("sup"),
    name: "",
    contact: "",
    phone: "",
    address: "",
    category: PURCHASE_CATEGORIES[0],
    remark: "",
    createdAt: now,
    updatedAt: now,
  };
}

/** An empty line of a purchase. */
export const buildPurchaseItem = (): PurchaseItem => ({
  productId: "",
  name: "",
  unit: UNITS[0],
  qty: 1,
  unitCost: 0,
  amount: 0,
  remark: "",
});
