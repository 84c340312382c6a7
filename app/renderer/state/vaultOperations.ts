import { isSignInAnswered } from "../cloud/client";
import { isOnline } from "../cloud/exchange";
import { isUnheard, listNotedSaves } from "../cloud/notedSaves";
import {
  createOfflineVault,
  isOfflineWriteAllowed,
  isValidVaultPin,
  noteVaultChosen,
  type OfflineVault,
  readOfflineVault,
  tryVaultPin,
  writeOfflineVault,
} from "../cloud/offlineVault";
import { enqueueOutboxOps, findOutboxOp } from "../cloud/outbox";
import { clearTokens, getShopId, getTokenShopId, hasRefreshToken } from "../cloud/session";
import { readShopScope } from "../cloud/shopCache";
import { readLocalPrefs } from "../cloud/shopSettings";
import { nowDateTime } from "../core/basics/dates";
import { DEFAULT_SETTINGS } from "../core/defaultSettings";
import type { AuditEntry } from "../core/records/audit";
import { isSyncEntity } from "../core/syncEntities";
import type { CapKey } from "../core/vocabulary";
import { lockedText } from "../core/wrongCodes";
import type { SessionState } from "./sessionState";
import type { StoreContext } from "./storeContext";

export type VaultResult = { ok: true } | { ok: false; error: string };

const refuse = (error: string): VaultResult => ({ ok: false, error });

const NO_OFFLINE_LEDGER = "本机还没有可离线使用的账本，请联网登录一次";

/** Opening this computer's copy of the shop behind the unlock code, while the service cannot be reached. */
export function createVaultOperations({ hub, toast, writer }: StoreContext, session: SessionState) {
  const requestOfflineUnlock = () => {
    readOfflineVault().then((vault) => {
      hub.set(vault ? { hasOfflineVault: true, offlineUnlockRequired: true } : { hasOfflineVault: false });
    });
  };

  const cancelOfflineUnlock = () => hub.set({ offlineUnlockRequired: false });

  const dismissVaultSetup = () => hub.set({ vaultNeedsSetup: false });

  const unlockOffline = async (code: string): Promise<VaultResult> => {
    const vault = await readOfflineVault();
    if (!vault) return refuse(NO_OFFLINE_LEDGER);
    // It knows who may still come in; the vault does not.
    if (await isSignInAnswered()) return refuse("现在能连上服务器，请用账号和密码登录");
    const { isRight, lockedMs } = await tryVaultPin(vault, code);
    if (lockedMs > 0) return refuse(lockedText("解锁码", lockedMs));
    if (!isRight) return refuse("离线解锁码不正确（6 位数字）");
    return openVault(vault).catch(() => refuse("本机账本读取失败，请重试"));
  };

  /**
   * Books here what was saved just before the line broke, and may have arrived: whoever misses it in this ledger enters it
   * once more. The upload knows it again.
   */
  const takeOver = async (): Promise<AuditEntry[]> => {
    const { currentUser, shopId, lastSyncOkAt } = hub.state;
    const scope = { shopId, userId: currentUser?.id ?? "" };
    const entries: AuditEntry[] = [];
    for (const save of listNotedSaves(scope)) {
      const { list, entry, sent } = save;
      if (!sent || !isSyncEntity(list) || !(await isUnheard(save, lastSyncOkAt))) continue;
      // Taken over before, it may have been changed since.
      if (await findOutboxOp(list, entry.entityId)) continue;
      const change = {
        entity: list,
        recordId: entry.entityId,
        op: "upsert",
        ...sent,
        sent: { [entry.id]: sent.data },
      } as const;
      const log = { entity: "audit_logs", recordId: entry.id, op: "upsert", version: 0, data: { ...entry } } as const;
      await enqueueOutboxOps([change, log], currentUser);
      writer.show(list, entry.entityId, sent);
      entries.push(entry);
    }
    return entries;
  };

  const openVault = async (vault: OfflineVault): Promise<VaultResult> => {
    const { offlineReadEnabled, offlineWriteDays = DEFAULT_SETTINGS.offlineWriteDays } = await readLocalPrefs();
    if (offlineReadEnabled === false) return refuse("本机已在设置中关闭「断网继续使用」，请联网登录");

    // The copy here has moved on to another shop, and the vault could not be written then.
    if ((await readShopScope()) !== vault.shopId) return refuse(NO_OFFLINE_LEDGER);

    // A sign-in to another shop would upload there what is changed here.
    if (hasRefreshToken() && getTokenShopId() !== vault.shopId) clearTokens();
    const offlineWriteAllowed = isOfflineWriteAllowed(vault, offlineWriteDays);
    await session.enterOfflineVault(vault);
    const takenOver = offlineWriteAllowed ? await takeOver().catch(() => []) : [];
    hub.set({ offline: true, offlineUnlockRequired: false, offlineWriteAllowed, vaultNeedsSetup: false, takenOver });
    await session.refreshSyncCounters();
    const consequence = offlineWriteAllowed ? "可以继续记账，联网登录后自动补传" : "已超过可写宽限期，当前为只读";
    toast(`已进入离线账本：${consequence}`, "info");
    return { ok: true };
  };

  /** A new code is no contact with the service: without one, the days for writing go on from the old one. */
  const lastVerification = async (userId: string) => {
    const vault = hub.state.offline || !isOnline() ? await readOfflineVault() : null;
    return vault?.userId === userId ? vault.lastVerifiedAt : nowDateTime();
  };

  const setupOfflineVault = async (code: string): Promise<VaultResult> => {
    const { currentUser: user, settings, signInEnded } = hub.state;
    if (!user || signInEnded) return refuse("尚未登录，不能设置离线解锁码");
    if (!isValidVaultPin(code)) return refuse("请输入 6 位数字（0-9）");
    const content = {
      userId: user.id,
      name: user.name,
      role: user.role === "owner" ? "owner" : "staff",
      caps: (user.caps ?? []) as CapKey[],
      shopId: getShopId(),
      shopName: settings.storeName,
      lastVerifiedAt: await lastVerification(user.id),
      accounts: [...new Set([user.username, user.phone])].filter(Boolean),
    } as const;
    if (!(await writeOfflineVault(await createOfflineVault(content, code)))) {
      return refuse("本机无法写入加密存储（Windows 7 请确认系统 DPAPI 可用）");
    }
    noteVaultChosen(user.id);
    hub.set({ vaultNeedsSetup: false, hasOfflineVault: true, offlineLastSync: content.lastVerifiedAt });
    return { ok: true };
  };

  return {
    requestOfflineUnlock,
    cancelOfflineUnlock,
    dismissVaultSetup,
    unlockOffline,
    setupOfflineVault,
  };
}
