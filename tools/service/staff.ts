/*
 * Lists, adds, changes and removes the members of a shop and sets their passwords. An account
 * holds the name, the sign-in details and the password and may belong to several shops, while a
 * member holds role, permissions and standing in one shop, so each change lands on one or the
 * other. Input and codes are checked before anything is written here. Changes that shut somebody
 * out also end the open sessions of that account.
 */
import type { StaffRecord } from "../../app/renderer/core/records/sync";
import { CAP_KEYS, type CapKey, USER_ROLES } from "../../app/renderer/core/vocabulary";
import { addAccount, addMember, checkSmsCode, hashPassword, membershipsOf, sendSmsCode } from "./accounts";
import type { ShopCall } from "./backend";
import { type Fields, fieldsOf, invalid, listOf, newPassword, oneOf, optionalText, text } from "./input";
import { Refusal } from "./refusal";
import { endSessions } from "./sessions";
import type { Account, Member } from "./state";

/** These stay with the owner. */
const OWNER_CAPS: readonly CapKey[] = ["manageUsers", "manageSettings"];

export const listStaff = ({ backend: { state }, shop }: ShopCall) => ({
  staff: [...shop.members.values()].flatMap((member): StaffRecord[] => {
    const account = state.accounts.get(member.accountId);
    if (!account) return [];
    const { role, caps, active, remark, createdAt, hiredOn } = member;
    const { id, name, email, phone } = account;
    return [{ id, name, email: email || null, phone: phone || null, role, caps, active, remark, createdAt, hiredOn }];
  }),
});

/** The code goes to the owner's own phone: an unattended computer cannot hand out the shop. */
export function requestStaffCode({ backend: { state }, account }: ShopCall) {
  if (!account.phone) throw new Refusal(409, "no_phone", "当前账号未绑定手机，收不到验证码");
  return sendSmsCode(state, "staff", account.phone);
}

// One code serves a change of role and the change of password that follows it, so it is not used up.
const checkOwnerCode = ({ backend: { state }, account }: ShopCall, fields: Fields) =>
  checkSmsCode(state, "staff", account.phone, optionalText(fields, "code"));

function readMember(fields: Fields): Pick<Member, "role" | "caps" | "remark" | "hiredOn"> {
  const role = oneOf(fields, "role", USER_ROLES);
  const wanted = listOf({ caps: [], ...fields }, "caps", CAP_KEYS.length);
  const caps = CAP_KEYS.filter((key) => wanted.includes(key));
  // The filter above drops unknown keys and repeats, so its count is compared with the distinct
  // wanted ones: two known keys and one unknown give 2 < 3 and a refusal, while one known key sent
  // twice gives 1 and 1 and passes.
  if (caps.length < new Set(wanted).size) throw invalid("caps 里有不认识的权限");
  if (caps.some((key) => OWNER_CAPS.includes(key))) throw invalid("这些权限只属于店主，不能授予员工");
  return {
    role,
    caps: role === "staff" ? caps : [],
    remark: optionalText(fields, "remark", 1000),
    hiredOn: optionalText(fields, "hiredOn"),
  };
}

export function createStaff(call: ShopCall) {
  const { backend, shop, body } = call;
  const fields = fieldsOf(body);
  const member = readMember(fields);
  const [name, phone, email] = [text(fields, "name"), optionalText(fields, "phone"), optionalText(fields, "email")];
  if (!phone && !email) throw invalid("请填写手机号或邮箱");
  const password = newPassword(fields);
  if (member.role === "owner") checkOwnerCode(call, fields);
  addMember(shop, addAccount(backend.state, { phone, email, name, passwordHash: hashPassword(password) }), member);
}

function staffOf({ backend: { state }, shop, params }: ShopCall): { account: Account; member: Member } {
  // Looks only among this shop's members, so the id of an account from another shop is answered as
  // not found.
  const member = shop.members.get(params.id ?? "");
  const account = member && state.accounts.get(member.accountId);
  if (!account) throw new Refusal(404, "staff_not_found", "找不到这个员工账号");
  return { account, member };
}

const manages = (member: Member | undefined) => member?.role === "owner" && member.active;

/** Refuses a change that would leave the shop without anybody who may manage it. */
function keepAnOwner({ shop }: ShopCall, leaving: Member) {
  if (![...shop.members.values()].some((member) => member !== leaving && manages(member))) {
    throw new Refusal(409, "last_owner", "店铺至少要保留一位管理员");
  }
}

export function updateStaff(call: ShopCall) {
  const { backend, shop, body } = call;
  const fields = fieldsOf(body);
  const { account, member } = staffOf(call);
  // Only an explicit false disables a member; a body without active makes or keeps the member
  // active.
  const changed = { ...readMember(fields), active: fields.active !== false };
  const name = text(fields, "name");
  // The code is needed only when a staff member becomes owner; an owner who stays one is saved
  // without it.
  if (changed.role === "owner" && member.role !== "owner") checkOwnerCode(call, fields);
  if (changed.role !== "owner" || !changed.active) keepAnOwner(call, member);
  // The name belongs to the account, so it changes in every shop that the account is a member of.
  account.name = name;
  Object.assign(member, changed);
  if (!member.active) endSessions(backend, isSignInOf(account, shop.id));
}

const isSignInOf = (account: Account, shopId: string) => (session: { accountId: string; shopId: string }) =>
  session.accountId === account.id && session.shopId === shopId;

export function deleteStaff(call: ShopCall) {
  const { backend, shop, account: own } = call;
  const { account, member } = staffOf(call);
  if (account === own) throw new Refusal(409, "own_account", "不能删除自己的账号");
  keepAnOwner(call, member);
  // Only the membership goes; the account itself stays in the state, along with its memberships in
  // other shops.
  shop.members.delete(account.id);
  endSessions(backend, isSignInOf(account, shop.id));
}

/** Staff change their own password freely; an owner changes any with a code, as far as the owner's shops reach. */
export function setStaffPassword(call: ShopCall) {
  const { backend, account: own, member: ownMember, session: current, body } = call;
  const fields = fieldsOf(body);
  const password = newPassword(fields);
  const { account } = staffOf(call);
  if (ownMember.role === "owner") checkOwnerCode(call, fields);
  else if (account !== own) throw new Refusal(403, "forbidden", "只有店主可以重置别人的密码");
  // True as soon as one of the account's shops lacks the caller as an active owner. With the
  // account in shops A and B and the caller owning only A, B makes it true and the reset is
  // refused.
  const beyondReach = membershipsOf(backend.state, account).some(({ shop }) => !manages(shop.members.get(own.id)));
  if (account !== own && beyondReach) {
    throw new Refusal(403, "forbidden", "该账号也属于别人的店铺，请让本人用「找回密码」重置");
  }
  account.passwordHash = hashPassword(password);
  // Covers the account's sessions in all shops, as the password does, but spares the one making
  // the request, so changing one's own password does not end the session in use.
  endSessions(backend, (session) => session.accountId === account.id && session !== current);
}
