import { asListOf, asObject, asText, asTexts } from "../core/basics/values";
import type { CloudIdentity } from "../core/records/sync";
import type { CapKey, UserRole } from "../core/vocabulary";

// Who is signed in and which shops they may open, as the service tells it. The frame shows both on every page: what it cannot
// draw would take menu and sign-out away as well.

/** A shop that the signed-in account may open. */
export type ShopEntry = { shopId: string; shopName: string; role: UserRole; current: boolean };

const roleOf = (role: unknown): UserRole => (role === "owner" ? "owner" : "staff");

export const soundIdentity = (identity: CloudIdentity): CloudIdentity => ({
  ...identity,
  displayName: asText(identity.displayName),
  email: asText(identity.email) || null,
  phone: asText(identity.phone) || null,
  role: roleOf(identity.role),
  // An older service sends none: then those known here go on.
  caps: identity.caps && (asTexts(identity.caps) as CapKey[]),
});

export const soundShops = (shops: unknown): ShopEntry[] =>
  asListOf(shops, (entry) => {
    const { shopId, shopName, role, current } = asObject(entry);
    if (!asText(shopId)) return null;
    return { shopId: asText(shopId), shopName: asText(shopName), role: roleOf(role), current: current === true };
  });
