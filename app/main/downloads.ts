import { session } from "electron";
import type { DownloadEnd } from "../renderer/local/desktopBridge";

const RESULTS = { completed: "saved", cancelled: "cancelled", interrupted: "failed" } as const;

/** Asks the user where to save each file that the window exports, and tells the page how that ended. */
export function askWhereToSaveDownloads() {
  session.defaultSession.on("will-download", (_event, item, page) => {
    const name = item.getFilename();
    const [, type = "*"] = name.match(/\.(\w+)$/) ?? [];
    // The type gives its ending to a name that the user types without one.
    item.setSaveDialogOptions({ title: "保存文件", defaultPath: name, filters: [{ name: type, extensions: [type] }] });
    item.once("done", (_done, state) => {
      const end: DownloadEnd = { url: item.getURL(), result: RESULTS[state] };
      if (!page.isDestroyed()) page.send("download:end", end);
    });
  });
}
