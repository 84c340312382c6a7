import { getDownloadUrl, getReleaseState } from "../../../cloud/release";
import { APP_VERSION } from "../../../core/edition";
import { openExternalUrl } from "../../../local/files";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Card } from "../../../ui/Card";

/** Whether there is a newer program, and where to get it. */
export function UpdateCard() {
  const { release, releaseAt, releaseRefresh } = useApp();
  const { isSaving: isChecking, save } = useSaving();
  const { updateAvailable, latestVersion } = getReleaseState(release, releaseAt);
  return (
    <Card icon="download" title="软件更新" note={`当前版本 ${APP_VERSION}`}>
      <div className="told">
        {updateAvailable ? (
          <p>
            发现新版本 <b>v{latestVersion}</b>，建议升级后再继续使用。
          </p>
        ) : (
          <p>当前已是最新版本。</p>
        )}
        {updateAvailable && (
          <Button kind="primary" onClick={() => openExternalUrl(getDownloadUrl(release))}>
            立即下载
          </Button>
        )}
        <Button disabled={isChecking} onClick={() => save(() => releaseRefresh(true))}>
          {isChecking ? "检查中…" : "检查更新"}
        </Button>
      </div>
    </Card>
  );
}
