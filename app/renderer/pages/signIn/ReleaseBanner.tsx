/*
 * Shows the banner from the release state as a notice with one action and a close button. The
 * action opens the banner's own link or, if it has none, the update dialog. Closing reports the
 * banner's id to the release module and hides the notice here at once.
 */
import { useState } from "react";
import { dismissReleaseBanner, markReleaseReminded } from "../../cloud/release";
import { openExternalUrl } from "../../local/files";
import { Button } from "../../ui/Button";
import { Notice } from "../../ui/Notice";
import "./release.css";
import { UpdateDialog } from "./UpdateDialog";
import { useRelease } from "./useRelease";

/** What the maker of the program has to say to everybody, until it is closed. */
export function ReleaseBanner({ variant }: { variant: "login" | "dashboard" }) {
  const state = useRelease();
  const [isClosed, setClosed] = useState(false);
  const [isDialogOpen, setDialogOpen] = useState(false);
  // Has to stand after the hooks, which React needs in the same order at every render. It also
  // takes away an open UpdateDialog, which is rendered inside the banner.
  if (!state?.bannerVisible || isClosed) return null;
  const { banner, latest } = state.release;

  const close = () => {
    dismissReleaseBanner(banner.id);
    // Closing counts as a reminder of the newest version too, but only where there is an update.
    if (state.updateAvailable) markReleaseReminded(latest.version);
    setClosed(true);
  };

  const isWarning = banner.level === "warn";
  return (
    <div className={`release-banner-${variant} no-print`}>
      <Notice
        tone={isWarning ? "warn" : "info"}
        icon={isWarning ? "warn" : "download"}
        actions={
          <>
            <Button small onClick={() => (banner.url ? openExternalUrl(banner.url) : setDialogOpen(true))}>
              {banner.cta || "查看更新"}
            </Button>
            <Button small kind="ghost" icon="close" aria-label="关闭公告" onClick={close} />
          </>
        }
      >
        <span title={banner.text}>{banner.text}</span>
      </Notice>
      {isDialogOpen && <UpdateDialog onClose={() => setDialogOpen(false)} />}
    </div>
  );
}
