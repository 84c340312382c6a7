import type { BackupLists } from "../../../local/backup/reader";
import { settingsOf } from "../../../local/backup/restore";
import { shopDisplayName } from "../../../parts/shopName";
import { useApp } from "../../../state/useApp";

/** The backups of all shops have the same name: whoever keeps several picks the wrong one some day. */
export function OtherShopWarning({ data }: { data: BackupLists }) {
  const { settings } = useApp();
  const { storeName = "", branchName = "" } = settingsOf(data) ?? {};
  const [theirs, ours] = [shopDisplayName({ storeName, branchName }), shopDisplayName(settings)];
  // A shop without a name yet may be anybody's, and one that only got its branch is still the same.
  if (!storeName || !settings.storeName || theirs.includes(ours) || ours.includes(theirs)) return null;
  return (
    <p className="warn">
      这是「{theirs}」的备份，现在打开的是「{ours}」的账本，请确认没有选错文件
    </p>
  );
}
