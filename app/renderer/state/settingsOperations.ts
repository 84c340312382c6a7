import { isOutcomeUnknown, isUnanswered } from "../cloud/cloudError";
import { isOnline } from "../cloud/exchange";
import { makeOfflineCode, recordServerSeq } from "../cloud/offlineCodes";
import { enqueueOutboxOp, findOutboxOp } from "../cloud/outbox";
import { fetchNextCode, updateShop } from "../cloud/serverOperations";
import { buildShopPatch, hasShopFields, writeLocalPrefs, writeShopFields } from "../cloud/shopSettings";
import { normalizeCodePrefix } from "../core/basics/codes";
import { datePart, nowDateTime, todayDate } from "../core/basics/dates";
import { messageOf } from "../core/basics/texts";
import { DEFAULT_SETTINGS, SETTINGS_ID } from "../core/defaultSettings";
import type { DateText } from "../core/records/common";
import type { Settings } from "../core/records/settings";
import { buildBackup, downloadBackup, makeBackupFileName } from "../local/backup/backupFile";
import { updateStore } from "../local/database";
import { nextLocalCode } from "../local/localStart";
import { adoptShop, noteShopSave } from "./shopFields";
import type { StoreContext } from "./storeContext";
import { refreshWaiting } from "./waiting";

type SettingsChange = Partial<Settings>;

/** Changes the stored settings; what the window shows without a user is not the shop's. */
const storeLocally = (change: SettingsChange) =>
  updateStore("settings", (store) => {
    const stored = store.get(SETTINGS_ID);
    stored.onsuccess = () => store.put({ ...DEFAULT_SETTINGS, ...stored.result, ...change, id: SETTINGS_ID });
  });

export type SettingsOperations = ReturnType<typeof createSettingsOperations>;

/** The shop's settings, the numbers of its documents and its backups. */
export function createSettingsOperations({ hub, toast, writer, withRecord }: StoreContext) {
  const apply = (change: SettingsChange) => hub.set({ settings: { ...hub.state.settings, ...change } });

  /** Shown at once, and taken back when this computer cannot keep it. */
  const saveHere = async (change: SettingsChange, store: () => Promise<void>): Promise<boolean> => {
    const { settings: before } = hub.state;
    apply(change);
    try {
      await store();
      return true;
    } catch (error) {
      apply(Object.fromEntries(Object.keys(change).map((key) => [key, before[key as keyof Settings]])));
      toast(`设置保存失败：${messageOf(error)}`, "error");
      return false;
    }
  };

  /** Queued for the next upload, together with what still waits there. */
  const queueShopChange = (change: SettingsChange) =>
    withRecord("shop", async () => {
      if (hub.state.offline) await writer.assertOfflineWindow();
      const waiting = await findOutboxOp("shop", "shop");
      const data = { ...waiting?.data, ...buildShopPatch(change) };
      const op = { entity: "shop", recordId: "shop", op: "upsert", version: 0, data } as const;
      await enqueueOutboxOp(op, hub.state.currentUser);
      apply(change);
      // Queued is saved, whatever becomes of the copy for receipts.
      await writeShopFields(hub.state.settings).catch((error) => console.error("[mirror]", error));
      await refreshWaiting(hub);
      toast("店铺信息已存在本机，联网后自动上传");
    });

  /** The answer to a save was lost: nobody knows what the shop holds. */
  let isShopUnsure = false;

  const saveShopChange = async (change: SettingsChange): Promise<boolean> => {
    try {
      if (hub.state.offline || (await findOutboxOp("shop", "shop"))) await queueShopChange(change);
      else {
        const shop = await updateShop(buildShopPatch(change));
        isShopUnsure = false;
        noteShopSave();
        adoptShop(hub, shop);
      }
      return true;
    } catch (error) {
      const isUnknown = isOutcomeUnknown(error);
      isShopUnsure ||= isUnknown;
      const text = `店铺信息保存失败：${messageOf(error)}`;
      toast(isUnknown ? "店铺信息的保存结果未知，请核对后再试" : text, "error");
      return false;
    }
  };

  /**
   * Whether everything was stored; a notice has told what was not. Never fails. What the shop refuses changes nothing
   * on this computer either.
   */
  const updateSettings = async (change: SettingsChange): Promise<boolean> => {
    if (hub.state.mode === "local") return saveHere(change, () => storeLocally(change));
    if (hasShopFields(change) && !hub.state.offline && !isOnline()) {
      toast("当前离线，已切换为只读；店铺信息联网后才能修改", "error");
      return false;
    }
    const entries = Object.entries(change);
    const isShopField = ([key, value]: [string, unknown]) => hasShopFields({ [key]: value });
    // A form hands in all its texts: one that was left alone must not undo what another computer saves just now.
    const isNew = ([key, value]: [string, unknown]) =>
      isShopUnsure || value !== hub.state.settings[key as keyof Settings];
    const shopChange = Object.fromEntries(entries.filter(isShopField).filter(isNew));
    const ownChange = Object.fromEntries(entries.filter((entry) => !isShopField(entry)));
    if (hasShopFields(shopChange) && !(await saveShopChange(shopChange))) return false;
    return Object.keys(ownChange).length === 0 || saveHere(ownChange, () => writeLocalPrefs(ownChange));
  };

  // No numbering knows the documents that came with a backup or an old ledger.
  const makeLocalCode = async (prefix: string, date: DateText) => {
    let code: string;
    do code = await nextLocalCode(prefix, date);
    while (hub.hasCode(code));
    return code;
  };

  const askForCode = async (prefix: string, date: DateText) => {
    let answer = { code: "", seq: 0 };
    let last: number;
    do {
      last = answer.seq;
      answer = await fetchNextCode(prefix, date);
      recordServerSeq(prefix, date, answer.seq);
    } while (hub.hasCode(answer.code) && answer.seq > last);
    return answer.code;
  };

  /** The next number for a document of that day, from the service whenever it can be reached. */
  const generateCode = async (givenPrefix = hub.state.settings.orderPrefix, givenDate?: DateText): Promise<string> => {
    const prefix = normalizeCodePrefix(givenPrefix);
    const date = datePart(givenDate) || todayDate();
    if (hub.state.mode === "local") return makeLocalCode(prefix, date);
    if (hub.state.offline) return makeOfflineCode(prefix, date, hub.hasCode);
    try {
      return await askForCode(prefix, date);
    } catch (error) {
      if (!isUnanswered(error)) throw error;
      return makeOfflineCode(prefix, date, hub.hasCode);
    }
  };

  /** Hands the user a backup, encrypted when there is a password. Gives whether it was saved in the end: else it does not count. */
  const backupJSON = async (password = ""): Promise<boolean> => {
    const isSaved = await downloadBackup(await buildBackup(), makeBackupFileName(), password);
    if (isSaved) await updateSettings({ lastBackupAt: nowDateTime() });
    return isSaved;
  };

  return { updateSettings, generateCode, backupJSON };
}
