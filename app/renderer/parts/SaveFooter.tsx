import { useApp } from "../state/useApp";
import { Button } from "../ui/Button";

interface SaveFooterProps {
  text: string;
  kind?: "primary" | "danger";
  isSaving: boolean;
  onSave: () => void;
  onClose: () => void;
}

/** The buttons of a dialog that saves something. */
export function SaveFooter({ text, kind = "primary", isSaving, onSave, onClose }: SaveFooterProps) {
  const { canWrite, writeBlockReason } = useApp();
  return (
    <>
      <Button onClick={onClose}>取消</Button>
      <Button kind={kind} disabled={isSaving || !canWrite} title={writeBlockReason || undefined} onClick={onSave}>
        {isSaving ? "保存中…" : text}
      </Button>
    </>
  );
}
