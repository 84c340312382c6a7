import { mkdirSync } from "node:fs";
import { release } from "node:os";
import { app, BrowserWindow, protocol } from "electron";
import { registerBackupIpc } from "./backup";
import { askWhereToSaveDownloads } from "./downloads";
import { dataFolder, drawsWithoutGraphicsCard, EDITION } from "./edition";
import { refuseUnusedPermissions } from "./permissions";
import { SCHEME, serveRenderer } from "./renderer";
import { registerVaultIpc } from "./vault";
import { createWindow, registerExitIpc } from "./window";

// The runtime heeds the scheme's rights, the switches and the data folder only before it is ready,
// and the single-instance lock belongs to the data folder: the order matters.
protocol.registerSchemesAsPrivileged([
  {
    scheme: SCHEME,
    privileges: { standard: true, secure: true, supportFetchAPI: true, stream: true, corsEnabled: true },
  },
]);
// On an English Windows, date boxes would begin with the month.
app.commandLine.appendSwitch("lang", "zh-CN");
// Otherwise the engine lets its heap grow to a multiple before it clears away what was scrolled by: with 60,000 orders the
// window came to hold 490 MB in place of 390, on computers that have little.
app.commandLine.appendSwitch("js-flags", "--heap-growing-percent=40");
if (process.platform === "win32" && drawsWithoutGraphicsCard(release())) app.disableHardwareAcceleration();

const folder = dataFolder(EDITION, process.env.PORTABLE_EXECUTABLE_DIR, app.getPath("appData"));
mkdirSync(folder, { recursive: true });
app.setPath("userData", folder);

if (app.requestSingleInstanceLock()) run();
else app.quit();

function run() {
  app.on("second-instance", () => {
    const [window] = BrowserWindow.getAllWindows();
    if (!window) return;
    if (window.isMinimized()) window.restore();
    window.focus();
  });
  app.on("window-all-closed", () => {
    if (process.platform !== "darwin") app.quit();
  });
  void app.whenReady().then(() => {
    serveRenderer();
    refuseUnusedPermissions();
    registerBackupIpc();
    registerVaultIpc();
    registerExitIpc();
    askWhereToSaveDownloads();
    createWindow();
    app.on("activate", () => {
      if (BrowserWindow.getAllWindows().length === 0) createWindow();
    });
  });
}
