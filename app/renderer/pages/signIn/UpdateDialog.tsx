/*
 * Shows the newest release with its notes and offers the download, a new check and putting it off.
 * The release comes from useRelease and not from the caller, who only supplies onClose; as long as
 * there is no release state, nothing is rendered.
 */
import { getDownloadUrl, markReleaseReminded } from "../../cloud/release";
import { openExternalUrl } from "../../local/files";
import { Button } from "../../ui/Button";
import { Modal } from "../../ui/Modal";
import { UpdateNotes } from "./UpdateNotes";
import { useRecheck, useRelease } from "./useRelease";

/** What the newest version brings and where to get it. */
export function UpdateDialog({ onClose }: { onClose: () => void }) {
  const state = useRelease();
  const { isChecking, recheck } = useRecheck();
  // Comes after both hooks, whose order must not change between renders, and before latest is read
  // from the state.
  if (!state) return null;
  const { latest } = state.release;

  const footer = (
    <>
      <Button kind="primary" icon="download" onClick={() => openExternalUrl(getDownloadUrl(state.release))}>
        立即下载
      </Button>
      <Button disabled={isChecking} onClick={recheck}>
        {isChecking ? "检查中…" : "重新检查"}
      </Button>
      <span className="spacer" />
      <Button
        onClick={() => {
          // Only this button marks the version as reminded; closing the window itself calls
          // onClose alone and leaves no mark.
          markReleaseReminded(latest.version);
          onClose();
        }}
      >
        稍后
      </Button>
    </>
  );
  return (
    <Modal title={`发现新版本 v${latest.version}`} size="wide" onClose={onClose} footer={footer}>
      <UpdateNotes latest={latest.version} date={latest.date} notes={state.notes}>
        升级只替换软件本身，本机账目与云端数据都会保留；Windows 直接覆盖安装，安卓安装新 APK 即可。
      </UpdateNotes>
    </Modal>
  );
}
