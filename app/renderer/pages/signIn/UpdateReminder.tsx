import { useEffect, useState } from "react";
import { getDownloadUrl, isReleaseRemindDue, markReleaseReminded } from "../../cloud/release";
import { openExternalUrl } from "../../local/files";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { Modal } from "../../ui/Modal";
import { whenQuiet } from "../../ui/whenQuiet";
import { UpdateNotes } from "./UpdateNotes";
import { useRelease } from "./useRelease";

const OPEN_AFTER_MS = 2500;
const MOST_NOTES = 5;

/** Tells whoever has just signed in of a newer version, and again a week later. */
export function UpdateReminder() {
  const { currentUser } = useApp();
  const state = useRelease();
  const [isOpen, setOpen] = useState(false);
  const latest = currentUser && state?.updateAvailable && !state.mustForce ? state.latestVersion : "";

  useEffect(() => {
    if (!latest || !isReleaseRemindDue(latest)) return;
    return whenQuiet(OPEN_AFTER_MS, () => setOpen(true));
  }, [latest]);

  if (!isOpen || !latest || !state) return null;

  const close = () => {
    markReleaseReminded(latest);
    setOpen(false);
  };
  const footer = (
    <>
      <Button
        kind="primary"
        icon="download"
        onClick={() => {
          close();
          openExternalUrl(getDownloadUrl(state.release));
        }}
      >
        立即下载
      </Button>
      <span className="spacer" />
      <Button onClick={close}>7 天后再提醒</Button>
    </>
  );
  return (
    <Modal title={`软件有新版本 v${latest}`} size="wide" onClose={close} footer={footer}>
      <UpdateNotes latest={latest} notes={state.notes.slice(0, MOST_NOTES)}>
        本次操作不会改动账目；升级完成后重新打开软件即可。
      </UpdateNotes>
    </Modal>
  );
}
