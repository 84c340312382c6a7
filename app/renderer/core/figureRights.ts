import type { Customer } from "./records/customer";
import type { Product } from "./records/product";
import type { CapKey } from "./vocabulary";

type FieldRights<Stored> = Partial<Record<CapKey, readonly (keyof Stored & string)[]>>;

/** The fields of a customer that take a right to be seen. */
export const CUSTOMER_FIELD_RIGHTS: FieldRights<Customer> = {
  viewProfit: ["discountRate", "creditLimit", "creditDays", "creditCustomer", "prices"],
};

/** The fields of a product that take a right to be seen. */
export const PRODUCT_FIELD_RIGHTS: FieldRights<Product> = {
  viewCost: ["cost"],
  viewPerformance: ["perfType", "perfValue"],
};

export type Can = (cap: CapKey) => boolean;

/**
 * The changed record with every field that its user may not see as it was: a file or a proposal must not change what
 * nobody could check.
 */
export function keepHiddenFields<Stored extends object>(
  changed: Stored,
  before: Stored,
  rights: FieldRights<Stored>,
  can: Can,
): Stored {
  const kept = { ...changed };
  for (const [cap, fields] of Object.entries(rights) as [CapKey, readonly (keyof Stored & string)[]][]) {
    if (can(cap)) continue;
    for (const field of fields) {
      if (field in before) kept[field] = before[field];
      else delete kept[field];
    }
  }
  return kept;
}
