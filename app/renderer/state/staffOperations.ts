import { isOutcomeUnknown } from "../cloud/cloudError";
import { staffToUser } from "../cloud/cloudUsers";
import { createStaff, deleteStaff, listStaff, setStaffPassword, updateStaff } from "../cloud/serverOperations";
import { buildAuditEntry, buildDeleteAuditEntry } from "../core/audit";
import { canonicalJson } from "../core/basics/canonicalJson";
import { messageOf, toAccount } from "../core/basics/texts";
import { describeCaps } from "../core/permissions";
import type { StaffRecord } from "../core/records/sync";
import type { User } from "../core/records/user";
import type { CapKey } from "../core/vocabulary";
import { getAllRecords } from "../local/database";
import { readLocalSession } from "../local/localSession";
import { changeLocalPassword, deleteLocalUser, saveLocalUser } from "../local/localStaff";
import type { UserInput } from "../local/localUsers";
import type { StoreContext } from "./storeContext";

const STAFF_FIELDS = ["name", "role", "caps", "remark", "active", "hiredOn"] as const;

/** What a form has left alone, as it is by now: another computer may have taken a right away since it was opened. */
function keepUntouched<Sent extends Partial<StaffRecord>>(sent: Sent, opened: User, held: StaffRecord): Sent {
  const isUntouched = (field: keyof User & keyof Sent) => canonicalJson(sent[field]) === canonicalJson(opened[field]);
  return { ...sent, ...Object.fromEntries(STAFF_FIELDS.filter(isUntouched).map((field) => [field, held[field]])) };
}

const isEmail = (account: string) => /^\S+@\S+\.\S+$/.test(account);

/** The shop's accounts: on this computer in the local editions, on the service in the cloud edition. */
export function createStaffOperations({ hub, toast, auditedWrite, withRecord }: StoreContext) {
  const isLocal = () => hub.state.mode === "local";
  const findUser = (id?: string) => hub.state.users.find((user) => user.id === id);

  const labelOf = ({ username, name }: User) => `${username} · ${name}`;

  /**
   * Who may see what is as much a part of the log as what they did. The service tells nobody when an account changes: with
   * the log's entry other computers hear of it, and ask for the rights of whoever is signed in there.
   */
  const logChange = async (before: User | undefined, after: User | undefined, hasNewPassword: boolean) => {
    if (!after) return;
    const rights = `权限：${describeCaps(after).full}`;
    const changed = [];
    if (before && describeCaps(before).full !== describeCaps(after).full) changed.push(rights);
    if (before && hasNewPassword) changed.push("登录密码已更换");
    const createSummary = `新建员工账号，${rights}`;
    const about = { entity: "user", entityId: after.id, entityLabel: labelOf(after) } as const;
    const meta = buildAuditEntry({ ...about, before, after, createSummary, reason: changed.join("；") });
    await auditedWrite(meta, async () => {});
  };

  const reloadStaff = async () => {
    if (!isLocal()) {
      hub.set({ users: (await listStaff()).staff.map(staffToUser) });
      return;
    }
    const users = await getAllRecords("users");
    const { currentUser } = hub.state;
    hub.set({
      users,
      currentUser: users.find(({ id }) => id === currentUser?.id) ?? currentUser,
      localDefaultPwd: readLocalSession()?.defaultPwd ?? false,
    });
  };

  /** Staff pages keep their dialog open when this fails. */
  const orTellUser = async (action: string, work: () => Promise<void>) => {
    try {
      // Each change is checked against all accounts, so two never run at once.
      await withRecord("users", work);
    } catch (error) {
      toast(`${action}员工失败：${messageOf(error)}`, "error");
      throw error;
    } finally {
      // Also after a failure: name and rights may be saved already when the password is refused.
      await reloadStaff().catch(() => {});
    }
  };

  const saveCloudUser = async (input: UserInput, id?: string, code?: string, opened?: User) => {
    const { username, password, name, role, caps = [], phone, remark, active, hiredOn = "" } = input;
    // An owner holds every right, so there is none to send.
    const rights = role === "staff" ? (caps as CapKey[]) : [];
    const fields = { name: name.trim(), role, caps: rights, remark, hiredOn, code };
    if (id) {
      const sent = { ...fields, active };
      const held = opened && (await listStaff()).staff.find((staff) => staff.id === id);
      await updateStaff(id, held ? keepUntouched(sent, opened, held) : sent);
      if (password) await setStaffPassword(id, password, code);
      return;
    }
    const account = toAccount(username);
    const number = toAccount(phone) || null;
    const login = isEmail(account) ? { email: account, phone: number } : { email: null, phone: account || number };
    const email = login.email?.toLowerCase();
    const isMade = (staff: StaffRecord) => (email ? staff.email?.toLowerCase() === email : staff.phone === login.phone);
    const findMade = async () => (await listStaff()).staff.find(isMade);
    await createStaff({ ...fields, ...login, password }).catch(async (error) => {
      // Only the answer may have been lost.
      if (!isOutcomeUnknown(error) || !(await findMade().catch(() => undefined))) throw error;
    });
    if (active) return;
    // The service lets every new account sign in.
    const close = async () => {
      const made = await findMade();
      if (made) await updateStaff(made.id, { ...fields, active });
      return Boolean(made);
    };
    if (!(await close().catch(() => false))) throw new Error("账号已创建，但没能停用，请在列表里停用它");
  };

  /** `opened` is the account as its form was opened with it. */
  const saveUser = async (input: UserInput, id?: string, code?: string, opened?: User) => {
    const { users } = hub.state;
    await orTellUser("保存", async () => {
      await (isLocal() ? saveLocalUser(input, id) : saveCloudUser(input, id, code, opened));
    });
    const isSaved = (user: User) => (id ? user.id === id : !users.some((known) => known.id === user.id));
    const before = users.find((user) => user.id === id);
    await logChange(before, hub.state.users.find(isSaved), input.password !== "");
  };

  const deleteUser = (id: string) =>
    orTellUser("删除", async () => {
      const user = findUser(id);
      const meta = user ? buildDeleteAuditEntry("user", id, labelOf(user)) : null;
      await auditedWrite(meta, async () => void (await (isLocal() ? deleteLocalUser(id) : deleteStaff(id))));
    });

  const changePassword = async (userId: string, password: string, code?: string) => {
    const before = findUser(userId);
    await (isLocal() ? changeLocalPassword(userId, password) : setStaffPassword(userId, password, code));
    await reloadStaff().catch(() => {});
    await logChange(before, findUser(userId), true);
  };

  /** The service tells nobody when an account changes. */
  const refreshStaff = () => reloadStaff().catch(() => {});

  return { saveUser, deleteUser, changePassword, refreshStaff };
}
