import { randomBytes, randomInt, randomUUID, scryptSync, timingSafeEqual } from "node:crypto";
import type { CloudIdentity, ServerShop } from "../../app/renderer/core/records/sync";
import { Refusal } from "./refusal";
import type { Account, Member, Shop, State } from "./state";

const SMS_CODE_MS = 5 * 60_000;

/** Salt and key, as one text. */
export function hashPassword(password: string): string {
  const salt = randomBytes(16).toString("hex");
  return `${salt}:${scryptSync(password, salt, 32).toString("hex")}`;
}

export function passwordMatches(password: string, passwordHash: string): boolean {
  const [salt = "", key = ""] = passwordHash.split(":");
  return timingSafeEqual(scryptSync(password, salt, 32), Buffer.from(key, "hex"));
}

/** The account that signs in with this phone number or e-mail address. */
export function findAccount(state: State, login: string): Account | undefined {
  const name = login.trim().toLowerCase();
  if (!name) return undefined;
  return [...state.accounts.values()].find((account) => account.phone === name || account.email === name);
}

/** Whoever has left the last shop keeps an account that says so, until somebody makes a new one for them. */
export const isInUse = (state: State, account: Account) => membershipsOf(state, account).length > 0;

export function addAccount(
  state: State,
  { phone, email, name, passwordHash }: Pick<Account, "phone" | "email" | "name" | "passwordHash">,
): Account {
  for (const login of [phone, email]) {
    const former = findAccount(state, login);
    if (former && isInUse(state, former)) {
      throw new Refusal(409, "account_exists", "这个手机号或邮箱已经有账号了");
    }
    if (former) state.accounts.delete(former.id);
  }
  const account = {
    id: randomUUID(),
    phone,
    email: email.toLowerCase(),
    name,
    passwordHash,
    createdAt: new Date().toISOString(),
  };
  state.accounts.set(account.id, account);
  return account;
}

export function addShop(state: State, profile: ServerShop, owner: Account): Shop {
  const shop: Shop = {
    id: randomUUID(),
    // A shop without a branch says so: the client's own default would take the place of a missing one.
    profile: { branch_name: "", ...profile },
    members: new Map(),
    devices: new Map(),
    deviceTags: new Map(),
    rev: 1,
    records: new Map(),
    sequences: new Map(),
    pictures: new Map(),
    priceBooks: [],
    restoreRequests: [],
    harnessSessions: new Map(),
    approvals: new Map(),
  };
  state.shops.set(shop.id, shop);
  addMember(shop, owner, { role: "owner" });
  return shop;
}

export function addMember(shop: Shop, account: Account, member: Partial<Member> & Pick<Member, "role">): Member {
  const added: Member = {
    accountId: account.id,
    caps: [],
    active: true,
    remark: "",
    hiredOn: "",
    createdAt: new Date().toISOString(),
    ...member,
  };
  shop.members.set(account.id, added);
  return added;
}

/** The shops that an account may open, in the order in which they were opened. */
export function membershipsOf(state: State, account: Account): { shop: Shop; member: Member }[] {
  return [...state.shops.values()].flatMap((shop) => {
    const member = shop.members.get(account.id);
    return member ? [{ shop, member }] : [];
  });
}

/** The shops of an account as the client lists them; a branch is told from its sisters by its name. */
export function shopEntries(state: State, account: Account, currentShopId = "") {
  return membershipsOf(state, account)
    .filter(({ member }) => member.active)
    .map(({ shop, member }) => {
      const { name = "", branch_name: branch } = shop.profile;
      const shopName = branch ? `${name}（${branch}）` : name;
      return { shopId: shop.id, shopName, role: member.role, current: shop.id === currentShopId };
    });
}

export const identityOf = (account: Account, shop: Shop, member: Member): CloudIdentity => ({
  userId: account.id,
  displayName: account.name,
  email: account.email || null,
  phone: account.phone || null,
  role: member.role,
  caps: member.caps,
  shopId: shop.id,
  shopName: shop.profile.name ?? "",
});

/** Makes a code for one purpose. No message leaves the machine, so the answer itself carries the code. */
export function sendSmsCode(state: State, purpose: string, phone: string) {
  const code = String(randomInt(1_000_000)).padStart(6, "0");
  state.smsCodes.set(`${purpose} ${phone}`, { code, expiresAt: Date.now() + SMS_CODE_MS });
  return { devCode: code };
}

/** Refuses a code that was not sent for this purpose to this phone in the last minutes. */
export function checkSmsCode(state: State, purpose: string, phone: string, code: string) {
  const sent = state.smsCodes.get(`${purpose} ${phone}`);
  if (!sent || sent.code !== code || sent.expiresAt < Date.now()) {
    throw new Refusal(400, "invalid_code", "验证码不正确或已过期");
  }
}

export const forgetSmsCode = (state: State, purpose: string, phone: string) =>
  state.smsCodes.delete(`${purpose} ${phone}`);
