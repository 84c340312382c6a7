import { toCents } from "../core/basics/numbers";
import { normalizeOrderExtract } from "./normalizeExtract";
import type { OrderExtract } from "./orderExtract";

// Orders for tests, as the service would have read them.

/** `items` are lines such as "海报 | 60×90cm | 2 张 | 45.00", with an amount as a fifth part. */
export function sampleExtract(lines: readonly string[], more: object = {}): OrderExtract {
  const cents = (yuan?: string) => (yuan ? toCents(yuan) : null);
  const items = lines.map((line) => {
    const [name, spec, quantity = "", price, amount] = line.split("|").map((part) => part.trim());
    const [qty, unit] = quantity.split(" ");
    return { name, spec, qty, unit, unitPriceCents: cents(price), amountCents: cents(amount), confidence: 0.95 };
  });
  const { extract } = normalizeOrderExtract({ items, ...more });
  if (!extract) throw new Error("no extract");
  return extract;
}
