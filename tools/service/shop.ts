/*
 * Hands out the profile of the caller's shop and changes the fields of it that a request names,
 * raising the shop's revision and announcing the shop after each change.
 */
import type { ServerShop } from "../../app/renderer/core/records/sync";
import type { ShopCall } from "./backend";
import { fieldsOf, invalid, optionalText } from "./input";
import { announce } from "./live";

const PROFILE_KEYS = [
  "name",
  "branch_name",
  "address",
  "phone",
  "email",
  "qq",
  "wechat",
  "receipt_title",
  "order_prefix",
  "quote_prefix",
  "receipt_footer",
  "quote_terms",
  "logo_image_id",
] as const satisfies readonly (keyof ServerShop)[];

export const getShop = ({ shop }: ShopCall) => shop.profile;

/** Takes any of the shop's texts; an empty text clears a field. */
export function updateShop({ backend, shop, body }: ShopCall) {
  const fields = fieldsOf(body);
  // Checked before anything is stored, so one foreign key refuses the whole request.
  const unknown = Object.keys(fields).find((key) => !PROFILE_KEYS.some((known) => known === key));
  if (unknown) throw invalid(`店铺没有 ${unknown} 这一项`);
  // Only keys present in the body become pairs, so the merge below keeps every other field.
  const changes = PROFILE_KEYS.filter((key) => key in fields).map((key) => [key, optionalText(fields, key, 5000)]);
  shop.profile = { ...shop.profile, ...Object.fromEntries(changes) };
  shop.rev += 1;
  announce(backend, shop);
  return shop.profile;
}
