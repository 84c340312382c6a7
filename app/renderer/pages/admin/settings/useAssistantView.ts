import { APP_VERSION } from "../../../core/edition";
import { buildSettingsKpis } from "../../../core/keyFigures";
import { pickContextCaps, snapshotEnvironment } from "../../../parts/handoff/contextParts";
import { usePageContext } from "../../../parts/handoff/usePageContext";
import { usePageSnapshot } from "../../../parts/handoff/usePageSnapshot";
import { useApp } from "../../../state/useApp";
import { type CloudBackup, describeBackupAge, describeBackupTime } from "./useCloudBackup";

interface ShownSettings {
  usage: string;
  /** In the cloud edition only. */
  backup: CloudBackup | undefined;
  dialog: string | undefined;
  isDirty: boolean;
}

/** Tells the assistant what the page shows. The settings are no form that it could fill in, so only the context names them. */
export function useAssistantView({ usage, backup, dialog, isDirty }: ShownSettings) {
  const { can } = useApp();
  const visibleKpi = buildSettingsKpis({
    usage,
    version: APP_VERSION,
    ...(backup && { backupAt: describeBackupTime(backup.status), backupAge: describeBackupAge(backup.status) }),
  });
  usePageContext("settings", { draft: { kind: "settings", dirty: isDirty }, openModal: dialog, visibleKpi });
  usePageSnapshot("settings", {
    ...snapshotEnvironment(pickContextCaps(can)),
    openModal: dialog ? { kind: dialog, dirty: false } : undefined,
    visibleKpi,
    ability: { actions: ["navigate"] },
  });
}
