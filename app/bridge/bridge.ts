import { contextBridge, ipcRenderer } from "electron";
import type { DesktopBridge, DownloadEnd, ExitListener } from "../renderer/local/desktopBridge";

/** The runtime wraps the host's message in its own words; the user is shown the message alone. */
async function ask(request: string, argument?: unknown) {
  try {
    return await ipcRenderer.invoke(request, argument);
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error);
    throw new Error(message.replace(/^Error invoking remote method '[^']*': (?:\w*Error: )?/, ""));
  }
}

let beforeExit: ExitListener | undefined;
ipcRenderer.on("window:exit", async (_event, hasGivenUpOrder: boolean) => {
  try {
    await beforeExit?.(hasGivenUpOrder);
  } finally {
    await ask("window:ready-to-exit");
  }
});

const bridge: DesktopBridge = {
  pickFolder: () => ask("backup:pick-dir"),
  desktopDir: () => ask("backup:default-dir"),
  writeBackup: (dir, filename, content) => ask("backup:write", { dir, filename, content }),
  readVault: () => ask("vault:read"),
  writeVault: (content) => ask("vault:write", content),
  clearVault: () => ask("vault:clear"),
  vaultAvailable: () => ask("vault:available"),
  onExit(listener) {
    beforeExit = listener;
    return () => {
      beforeExit = undefined;
    };
  },
  onDownloadEnd(listener) {
    const forward = (_event: unknown, end: DownloadEnd) => listener(end);
    ipcRenderer.on("download:end", forward);
    // In braces: what this function returned would be handed to the page.
    return () => {
      ipcRenderer.removeListener("download:end", forward);
    };
  },
};

contextBridge.exposeInMainWorld("velmoraDesktop", bridge);

// When the program ends, the next start of the cloud edition begins at the sign-in page.
let leaving = false;
ipcRenderer.on("window:leaving", (_event, value: boolean) => {
  leaving = value;
});
window.addEventListener("pagehide", () => {
  if (!leaving) return;
  for (const store of [localStorage, sessionStorage]) store.removeItem("velmora.cloud.refresh");
});
