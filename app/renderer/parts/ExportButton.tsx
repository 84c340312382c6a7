import { type ReactNode, useSyncExternalStore } from "react";
import { readExportShare, subscribeToExport } from "../documents/exportProgress";
import { useApp } from "../state/useApp";
import { Button } from "../ui/Button";
import { useSaving } from "./useSaving";

interface ExportButtonProps {
  /** Writes the workbook; the answer says whether there is a file. */
  onExport: () => Promise<boolean>;
  /** What the user is told when there is one. */
  done: string;
  /** Told in its place when there is nothing to write. */
  nothing?: string | false;
  disabled?: boolean;
  title?: string;
  children?: ReactNode;
}

/** Writes what a page shows into a workbook. */
export function ExportButton(props: ExportButtonProps) {
  const { onExport, done, nothing, disabled, title, children = "导出 Excel" } = props;
  const { toast } = useApp();
  const { isSaving, save } = useSaving();
  const share = useSyncExternalStore(subscribeToExport, readExportShare);
  const exportSheet = async () => {
    if (nothing) return toast(nothing, "error");
    if (await save(onExport, (message) => `导出失败：${message}`)) toast(done);
  };
  return (
    <Button icon="excel" disabled={isSaving || disabled} title={title} onClick={exportSheet}>
      {isSaving && share !== undefined ? `正在导出 ${Math.floor(share * 100)}%` : children}
    </Button>
  );
}
