/*
 * Fetches the edition's release manifest after mounting and, when it reports an update, hands over
 * to whenQuiet, which opens the modal with the new version and its notes. One piece of state is
 * the whole switch: undefined renders nothing, and closing sets it back to undefined.
 */
import { useEffect, useState } from "react";
import { fetchEditionRelease, getEditionReleaseState } from "../../cloud/editionRelease";
import { APP_VERSION } from "../../core/edition";
import { openExternalUrl } from "../../local/files";
import { Button } from "../../ui/Button";
import { Modal } from "../../ui/Modal";
import { whenQuiet } from "../../ui/whenQuiet";

const OPEN_AFTER_MS = 1000;

/** Offers a newer version of a local edition, once at every start. */
export function EditionUpdateDialog() {
  const [update, setUpdate] = useState<ReturnType<typeof getEditionReleaseState>>();

  useEffect(() => {
    // The fetch is not cancelled on unmounting, so its answer may come late; this flag keeps such
    // an answer from starting a wait that no cleanup would stop.
    let isShown = true;
    // Does nothing until a wait begins, so the cleanup can call it whether or not an update was
    // found.
    let stopWaiting = () => {};
    fetchEditionRelease().then((manifest) => {
      const state = getEditionReleaseState(manifest);
      if (isShown && state.updateAvailable) stopWaiting = whenQuiet(OPEN_AFTER_MS, () => setUpdate(state));
    });
    return () => {
      isShown = false;
      stopWaiting();
    };
  }, []);

  if (!update) return null;
  const close = () => setUpdate(undefined);
  const footer = (
    <>
      <Button onClick={close}>稍后再说</Button>
      <Button kind="primary" icon="download" onClick={() => openExternalUrl(update.downloadUrl)}>
        立即更新
      </Button>
    </>
  );
  return (
    <Modal title={`发现新版本 v${update.latestVersion}`} size="narrow" onClose={close} footer={footer}>
      <div className="stack">
        <p>当前版本 v{APP_VERSION}。建议先保存手头单据，再点「立即更新」下载安装包。</p>
        <div>
          {update.notes.map((note, index) => (
            <p key={index}>· {note}</p>
          ))}
        </div>
        <p className="muted">更新不会影响本机账目；安装前建议在「设置 → 数据管理」导出一份完整备份。</p>
      </div>
    </Modal>
  );
}
