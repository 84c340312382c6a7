import { formatMoney } from "../../../core/basics/numbers";
import { asObject, asText } from "../../../core/basics/values";
import { EDITION_NAMES } from "../../../core/edition";
import { countBackupRecords, type ParsedBackup } from "../../../local/backup/reader";
import { bringsOwner, keepOwnAccounts } from "../../../local/backup/restore";
import { useApp } from "../../../state/useApp";
import { Facts } from "./Facts";
import { LostMoneyWarning } from "./LostMoneyWarning";
import { OtherShopWarning } from "./OtherShopWarning";
import type { RestoreOutcome } from "./restoring";

/** What the backup holds, and what restoring it will do. */
export function RestorePreview({ backup }: { backup: ParsedBackup }) {
  const { meta, data, warnings } = backup;
  const counts = countBackupRecords(data);
  return (
    <>
      <p>
        校验通过{meta.checksumVerified ? "（校验和一致）" : "（旧版备份，无校验和）"}： 备份导出于{" "}
        {meta.exportedAt || "未知时间"}
        {meta.appVersion && `，来源版本 ${meta.appVersion}`}（{EDITION_NAMES[meta.edition]}）。
      </p>
      {warnings.map((warning) => (
        <p key={warning} className="warn">
          {warning}
        </p>
      ))}
      {bringsOwner(data) ? (
        <>
          <p>恢复后用备份里的账号登录：在本机改过密码的，用现在的密码；没改过的，用备份当时的密码。</p>
          <ShutOutAccounts users={data.users} />
        </>
      ) : (
        <p className="warn">备份里没有可以登录的店主账号：恢复后继续使用本机现有的账号</p>
      )}
      <Facts
        facts={[
          ["单据", `${counts.orders} 张`],
          ["单据金额合计", `${formatMoney(counts.totalAmount)} 元`],
          ["客户 / 货品", `${counts.customers} / ${counts.products}`],
          ["进货单 / 报价单", `${counts.purchases} / ${counts.quotes}`],
          ["图片素材 / 账号", `${counts.images} / ${counts.users}`],
        ]}
      />
      {/* Next to the box that confirms it: in a small window, the dialog opens there. */}
      <OtherShopWarning data={data} />
      <LostMoneyWarning data={data} />
      <p className="bad">
        恢复会<b>清空并覆盖本机现有账本</b>。恢复前会自动导出「恢复前自动备份」， 若恢复后发现不对，可以用它再恢复回来。
      </p>
    </>
  );
}

/** Accounts that worked when the backup was made, and were deleted or shut out since. */
function ShutOutAccounts({ users }: Pick<ParsedBackup["data"], "users">) {
  const { users: own } = useApp();
  const kept = keepOwnAccounts(users, own);
  const isActive = (user: unknown) => asObject(user).active === true;
  const names = users.flatMap((user, index) =>
    isActive(user) && !isActive(kept[index]) ? asText(asObject(user).name) : [],
  );
  if (names.length === 0) return null;
  return (
    <p className="warn">{`${names.join("、")}的账号在本机已删除或停用，恢复后仍不能登录；要用的，请到「员工账号」启用`}</p>
  );
}

/** What the ledger holds after a restore. */
export function RestoreOutcomeView({ outcome }: { outcome: RestoreOutcome }) {
  const { actual, isVerified, savedAt, hasNewAccounts } = outcome;
  return (
    <>
      <p className={isVerified ? "ok" : "bad"} role="status">
        {isVerified
          ? "恢复完成：条数与金额已与备份预览逐项核对一致。"
          : "写入后的条数 / 金额与备份预览不一致，请用下面的「恢复前自动备份」还原后联系客服。"}
      </p>
      <Facts
        facts={[
          ["实际写入单据", actual ? `${actual.orders} 张` : "—"],
          ["实际单据金额", actual ? `${formatMoney(actual.totalAmount)} 元` : "—"],
          ["实际账号", actual ? `${actual.users} 个` : "—"],
          ["恢复前备份位置", savedAt],
        ]}
      />
      {isVerified && (
        <p className="muted">正在重新加载，请使用{hasNewAccounts ? "备份里" : "本机原来"}的账号重新登录。</p>
      )}
    </>
  );
}
