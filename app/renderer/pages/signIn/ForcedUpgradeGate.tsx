/*
 * Covers the window with an alert dialog as long as the release state says that an upgrade is
 * forced. The outer component only decides, and the inner one holds the focus and offers the
 * download, a new check, the website and closing the window. The gate has no close of its own: a
 * recheck takes it away only by way of the state from useRelease.
 */
import { useEffect, useId, useRef } from "react";
import { createPortal } from "react-dom";
import { getDownloadUrl, type ReleaseInfo } from "../../cloud/release";
import { DOWNLOAD_PAGE_URL } from "../../core/edition";
import { openExternalUrl } from "../../local/files";
import { Button } from "../../ui/Button";
import { holdFocus } from "../../ui/dialogFocus";
import "./release.css";
import { useRecheck, useRelease } from "./useRelease";

/** Stands before the whole window while this version may no longer be used. */
export function ForcedUpgradeGate() {
  const state = useRelease();
  return state?.mustForce ? <Gate release={state.release} currentVersion={state.currentVersion} /> : null;
}

/**
 * A component of its own, so that the focus effect below, which runs once per mount, runs when the
 * gate appears and finds the panel in the document.
 */
function Gate({ release, currentVersion }: { release: ReleaseInfo; currentVersion: string }) {
  const { isChecking, recheck } = useRecheck();
  const panel = useRef<HTMLDivElement>(null);
  const id = useId();
  const latest = release.latest.version;

  // Escape leads nowhere: only another version or another policy does.
  useEffect(() => (panel.current ? holdFocus(panel.current, document.activeElement, () => {}) : undefined), []);

  // The portal puts the gate directly under the body, outside the markup of the page that renders
  // it. With tabIndex -1 the panel can be focused by script without becoming a stop for the Tab
  // key.
  return createPortal(
    <div
      ref={panel}
      className="upgrade-gate no-print"
      role="alertdialog"
      aria-modal="true"
      aria-labelledby={`${id}title`}
      aria-describedby={`${id}text`}
      tabIndex={-1}
    >
      <section className="card">
        <span className="tag bad">必须升级</span>
        <h1 id={`${id}title`}>当前版本 v{currentVersion} 已停止使用</h1>
        <p id={`${id}text`}>
          为了账号安全与数据口径一致，请升级到 <strong>v{latest}</strong> 后再继续使用。 升级只替换软件本身，
          <strong>本机账目与云端数据都会保留</strong>。
        </p>
        <Button
          kind="primary"
          icon="download"
          className="wide"
          onClick={() => openExternalUrl(getDownloadUrl(release))}
        >
          立即下载 v{latest}
        </Button>
        <div className="row">
          <Button disabled={isChecking} onClick={recheck}>
            {isChecking ? "检查中…" : "重新检查"}
          </Button>
          <Button onClick={() => openExternalUrl(DOWNLOAD_PAGE_URL)}>打不开？去官网下载</Button>
          <Button onClick={() => window.close()}>退出软件</Button>
        </div>
        <small>下载完成后运行安装包覆盖安装，再重新打开本软件即可。遇到问题请联系售后。</small>
      </section>
    </div>,
    document.body,
  );
}
