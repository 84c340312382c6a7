import {
  addAccount,
  addShop,
  checkSmsCode,
  findAccount,
  forgetSmsCode,
  hashPassword,
  identityOf,
  isInUse,
  membershipsOf,
  passwordMatches,
  sendSmsCode,
  shopEntries,
} from "./accounts";
import type { Call, ShopCall } from "./backend";
import { admitDevice } from "./devices";
import { fieldsOf, newPassword, optionalText, phoneNumber, text } from "./input";
import { Refusal } from "./refusal";
import { endSession, endSessions, openSession, refreshSession } from "./sessions";
import type { Account, Member, Shop, State } from "./state";

export function requestRegistrationCode({ backend: { state }, body }: Call) {
  const phone = phoneNumber(fieldsOf(body));
  const account = findAccount(state, phone);
  if (account && isInUse(state, account)) throw new Refusal(409, "account_exists", "该手机号已注册，请直接登录");
  return sendSmsCode(state, "register", phone);
}

/** Opens a shop with its owner and signs the owner in. */
export function register({ backend, body }: Call) {
  const { state } = backend;
  const fields = fieldsOf(body);
  const phone = phoneNumber(fields);
  const profile = { name: text(fields, "shopName"), address: text(fields, "address"), phone };
  const password = newPassword(fields);
  const email = optionalText(fields, "email");
  const name = optionalText(fields, "displayName") || "店长";
  const deviceLabel = optionalText(fields, "deviceLabel");
  checkSmsCode(state, "register", phone, text(fields, "code"));

  const account = addAccount(state, { phone, email, name, passwordHash: hashPassword(password) });
  forgetSmsCode(state, "register", phone);
  const shop = addShop(state, profile, account);
  const grant = openSession(backend, account, shop, { deviceId: "", deviceLabel });
  return { ...grant, identity: identityOf(account, shop, chooseShop(state, account, shop.id).member) };
}

export function login(call: Call) {
  const { backend, body } = call;
  const { state } = backend;
  const fields = fieldsOf(body);
  const account = findAccount(state, text(fields, "account"));
  const { password } = fields;
  if (!account || typeof password !== "string" || !passwordMatches(password, account.passwordHash)) {
    throw new Refusal(401, "invalid_credentials", "账号或密码不正确");
  }
  const { shop, member } = chooseShop(state, account, optionalText(fields, "shopId"));
  const device = { deviceId: optionalText(fields, "deviceId"), deviceLabel: optionalText(fields, "deviceLabel") };
  admitDevice(call, { shop, member }, account, device);

  // Whoever signs in again on a device has left the earlier sign-in there.
  if (device.deviceId) {
    endSessions(backend, (other) => other.accountId === account.id && other.deviceId === device.deviceId);
  }
  return { ...openSession(backend, account, shop, device), identity: identityOf(account, shop, member) };
}

function chooseShop(state: State, account: Account, shopId: string): { shop: Shop; member: Member } {
  const memberships = membershipsOf(state, account);
  const open = memberships.filter(({ member }) => member.active);
  if (memberships.length === 0) throw new Refusal(403, "no_membership", "该账号还不属于任何店铺");
  if (open.length === 0) throw new Refusal(403, "account_disabled", "该账号已停用，请联系店长");
  const [first, ...others] = shopId ? open.filter(({ shop }) => shop.id === shopId) : open;
  if (!first) throw new Refusal(403, "no_membership", "该账号不属于这家店铺");
  if (others.length > 0) {
    const shops = shopEntries(state, account).map(({ current: _, ...shop }) => shop);
    throw new Refusal(409, "shop_required", "该账号属于多家店铺，请选择要进入的店铺", { shops });
  }
  return first;
}

export const refresh = ({ backend, body }: Call) => refreshSession(backend, text(fieldsOf(body), "refreshToken"));

export const me = ({ backend: { state }, account, shop, member, session }: ShopCall) => ({
  identity: identityOf(account, shop, member),
  deviceTag: session.deviceTag,
  shops: shopEntries(state, account, shop.id),
});

export const logout = ({ backend, session }: ShopCall) => endSession(backend, session);

/** Moves the sign-in to another shop of the account; the old session lasts until the new one is used. */
export function switchShop(call: ShopCall) {
  const { backend, body, account, session } = call;
  const { state } = backend;
  const fields = fieldsOf(body);
  const shopId = text(fields, "shopId");
  if (shopId === session.shopId) return { unchanged: true };
  const { shop, member } = chooseShop(state, account, shopId);
  const device = { deviceId: session.deviceId, deviceLabel: optionalText(fields, "deviceLabel") };
  admitDevice(call, { shop, member }, account, device);
  return {
    ...openSession(backend, account, shop, { ...device, replaces: session.id }),
    identity: identityOf(account, shop, member),
    shops: shopEntries(state, account, shop.id),
  };
}

export function openShop({ backend: { state }, body, account, session }: ShopCall) {
  const fields = fieldsOf(body);
  const profile = {
    name: text(fields, "shopName"),
    branch_name: optionalText(fields, "branchName"),
    address: text(fields, "address"),
    phone: account.phone,
  };
  // A window's engine repeats a request whose connection broke, and nobody could close the second shop.
  const opened = membershipsOf(state, account).find(({ shop }) =>
    (["name", "branch_name", "address"] as const).every((key) => shop.profile[key] === profile[key]),
  );
  const shop = opened?.shop ?? addShop(state, profile, account);
  return { shops: shopEntries(state, account, session.shopId), shopId: shop.id };
}

export function requestPasswordCode({ backend: { state }, body }: Call) {
  const phone = text(fieldsOf(body), "phone");
  if (findAccount(state, phone)?.phone !== phone) {
    throw new Refusal(404, "account_not_found", "没有用这个手机号注册的账号");
  }
  return sendSmsCode(state, "reset", phone);
}

/** Sets a new password and signs the account out everywhere. */
export function resetPassword({ backend, body }: Call) {
  const { state } = backend;
  const fields = fieldsOf(body);
  const phone = text(fields, "phone");
  const password = newPassword(fields);
  checkSmsCode(state, "reset", phone, text(fields, "code"));
  const account = findAccount(state, phone);
  if (!account) throw new Refusal(404, "account_not_found", "没有用这个手机号注册的账号");
  forgetSmsCode(state, "reset", phone);
  account.passwordHash = hashPassword(password);
  endSessions(backend, (session) => session.accountId === account.id);
}

export const listSessions = ({ backend: { state }, account, session: own }: ShopCall) => ({
  sessions: [...state.sessions.values()]
    .filter((session) => session.accountId === account.id && !session.ended)
    .map(({ id, deviceLabel, createdAt, lastSeenAt }) => ({
      sessionId: id,
      deviceLabel,
      current: id === own.id,
      createdAt,
      lastSeenAt,
    })),
});

export function revokeSession({ backend, account, params }: ShopCall) {
  const ended = endSessions(backend, ({ id, accountId }) => id === params.id && accountId === account.id);
  if (ended === 0) throw new Refusal(404, "session_not_found", "这台设备已经退出了");
}
