import { nowDateTime } from "../../core/basics/dates";
import { newId } from "../../core/basics/ids";
import { bringsNothing } from "../../core/basics/sameFields";
import { trimmed } from "../../core/basics/texts";
import { type Can, keepHiddenFields } from "../../core/figureRights";
import { codeKey, freeProductSequence, nextProductSequence, productCode, takenCodes } from "../../core/products";
import type { Product } from "../../core/records/product";
import type { ProductRow } from "../../documents/imports/productSheet";
import { givenFields, type SheetImport } from "../../documents/imports/sheetImport";
import { keepCatalogRow } from "../../state/recordKinds";

/** What a price list will write, worked out before anything is written. */
export interface ProductImportPlan {
  toSave: Product[];
  added: number;
  updated: number;
  /** Products of the file that the shop has just so: nothing is written for them. */
  unchanged: number;
  /** New products that look like one which the shop has: the file may have been imported before. */
  doubled: number;
  errors: readonly string[];
  total: number;
  sheetName: string;
}

/**
 * Whether the shop has such a product, as it tells those without a code apart. Units are often renamed after an import;
 * many price lists have names alone, and the catalogue repeats names as specifications.
 */
function findsLooks(products: readonly Product[]) {
  const keyOf = (name: string, spec: string) => JSON.stringify([name, spec].map(trimmed));
  const known = new Set(products.flatMap(({ name, spec }) => [keyOf(name, spec), keyOf(name, "")]));
  return ({ name, spec }: Pick<Product, "name" | "spec">) => known.has(keyOf(name, spec));
}

/**
 * Lays each line over the product with its code, or makes a new product; a blank cell empties the field. What `can` does
 * not let the user see stays as it is stored.
 */
export function mapProductImport(
  { rows, errors, total, sheetName, absent }: SheetImport<ProductRow>,
  products: readonly Product[],
  can: Can = () => true,
): ProductImportPlan {
  const byCode = new Map(products.map((product) => [codeKey(product.code), product]));
  // Codes further down in the file are taken as well: a number given to an earlier line must not meet them.
  const taken = new Set([...takenCodes(products), ...takenCodes(rows)]);
  const codeless = products.filter(({ code }) => codeKey(code) === "");
  const hasSuch = findsLooks(products);
  let sequence = nextProductSequence(products);
  const now = nowDateTime();
  const plan: ProductImportPlan = {
    toSave: [],
    added: 0,
    updated: 0,
    unchanged: 0,
    doubled: 0,
    errors,
    total,
    sheetName,
  };

  const lay = (fields: Partial<Product>, stored: Product): Product =>
    keepHiddenFields(
      "product",
      keepCatalogRow({ ...stored, ...givenFields(fields, absent), updatedAt: now }, stored),
      stored,
      can,
    );

  for (const { line: _, code, ...fields } of rows) {
    const stored = codeKey(code)
      ? byCode.get(codeKey(code))
      : // Exported without a code, a product comes back without one.
        codeless.find((product) => bringsNothing(lay(fields, product), product));
    if (stored) {
      const record = lay(fields, stored);
      if (bringsNothing(record, stored)) {
        plan.unchanged++;
      } else {
        plan.updated++;
        plan.toSave.push(record);
      }
      continue;
    }
    if (!code) {
      sequence = freeProductSequence(sequence, taken);
      taken.add(productCode(sequence));
      if (hasSuch(fields)) plan.doubled++;
    }
    plan.added++;
    plan.toSave.push({
      id: newId("prd"),
      code: code || productCode(sequence),
      ...fields,
      active: true,
      createdAt: now,
      updatedAt: now,
    });
  }
  return plan;
}
