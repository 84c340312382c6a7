import { useMemo, useState } from "react";
import { formatMoney, sumMoney } from "../../../core/basics/numbers";
import { shownSums } from "../../../core/figureRights";
import type { PageProps } from "../../../parts/navigation";
import { useEndWithRight } from "../../../parts/useEndWithRight";
import { useUnsavedWork } from "../../../parts/useUnsavedWork";
import { useApp } from "../../../state/useApp";
import { BookingMetricsCard } from "../../pricing/BookingMetricsCard";
import { PriceBookCard } from "../../pricing/book/PriceBookCard";
import { OfflineVaultSetupDialog } from "../../signIn/OfflineVaultSetupDialog";
import { MergeBackupDialog } from "../backup/MergeBackupDialog";
import { RestoreBackupDialog } from "../backup/RestoreBackupDialog";
import { CloudBackupCard } from "./CloudBackupCard";
import { DataCard } from "./DataCard";
import { DisplayCard } from "./DisplayCard";
import { FeedbackCard } from "./FeedbackCard";
import { LogoCard } from "./LogoCard";
import { OfflineCard } from "./OfflineCard";
import { PasswordCard } from "./PasswordCard";
import { PrivacyCard } from "./PrivacyCard";
import { ShopCard } from "./ShopCard";
import { SignInsCard } from "./SignInsCard";
import "./settings.css";
import { UpdateCard } from "./UpdateCard";
import { useAssistantView } from "./useAssistantView";
import { useCloudBackup } from "./useCloudBackup";
import { useShopForm } from "./useShopForm";
import { useStorageUsage } from "./useStorageUsage";

/** By the names under which the assistant knows them. */
const DIALOGS = {
  "restore-backup": RestoreBackupDialog,
  "merge-shops": MergeBackupDialog,
  "vault-setup": OfflineVaultSetupDialog,
} as const;

/** What the shop is called on its papers, how this computer looks and works, and what keeps the ledger safe. */
export function Settings({ route, go, onDirtyChange }: PageProps) {
  const { mode, can, isOwner } = useApp();
  const isCloud = mode === "cloud";
  const mayManage = can("manageSettings");
  const usage = useStorageUsage();
  const backup = useCloudBackup(isCloud);
  const shopForm = useShopForm();
  const [dialog, setDialog] = useState<keyof typeof DIALOGS>();
  const Dialog = dialog && DIALOGS[dialog];
  const needsRight = dialog !== undefined && dialog !== "vault-setup";
  useEndWithRight(mayManage, () => needsRight && setDialog(undefined), needsRight);
  const [hasPriceChanges, setPriceChanges] = useState(false);

  const isDirty = shopForm.isDirty || hasPriceChanges;
  useUnsavedWork(isDirty, onDirtyChange);

  useAssistantView({ usage, backup: isCloud ? backup : undefined, dialog, isDirty: shopForm.isDirty });

  return (
    <div className="page narrow settings-page">
      {mayManage && <LogoCard />}
      {mayManage && <ShopCard form={shopForm} />}
      {mayManage && isCloud && <PriceBookCard onDirtyChange={setPriceChanges} />}
      {mayManage && isCloud && <BookingMetricsCard />}
      <DisplayCard />
      {mayManage && <DataCard usage={usage} go={go} onOpen={setDialog} />}
      <PasswordCard route={route} />
      {isOwner && <PrivacyCard />}
      {isCloud && (
        <>
          <CloudBackupCard backup={backup} />
          <OfflineCard onSetCode={() => setDialog("vault-setup")} />
          <UpdateCard />
          <SignInsCard />
          <FeedbackCard />
        </>
      )}
      <ClosingLine isCloud={isCloud} />
      {Dialog && <Dialog onClose={() => setDialog(undefined)} />}
    </div>
  );
}

function ClosingLine({ isCloud }: { isCloud: boolean }) {
  const { can, orders } = useApp();
  const total = useMemo(() => sumMoney(orders, ({ totalAmount }) => totalAmount), [orders]);
  const place = isCloud
    ? "账目保存在云端服务器，本机只保留一份只读缓存；换设备登录即可看到同一本账。"
    : "本地版：账目只保存在这台电脑上，不需要网络，也不会上传云端。";
  return (
    <p className="note">
      Corvane · {place}
      {shownSums(can).revenue && ` 当前账目合计金额参考：${formatMoney(total)} 元。`}
    </p>
  );
}
