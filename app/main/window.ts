import { join } from "node:path";
import { app, BrowserWindow, dialog, shell, type WebContents } from "electron";
import { EDITION, PRODUCT_NAME } from "./edition";
import { HOME } from "./renderer";
import { answer } from "./requests";

const FAREWELL_MS = 1500;

const probing = process.env.VELMORA_CRASH_PROBE === "1";
let probed = false;

/** Opens the program's window on its start page. */
export function createWindow() {
  const window = new BrowserWindow({
    width: 1280,
    height: 840,
    minWidth: 960,
    minHeight: 640,
    show: false,
    backgroundColor: "#f5f5f5",
    title: PRODUCT_NAME,
    autoHideMenuBar: true,
    webPreferences: {
      preload: join(__dirname, "bridge.js"),
      contextIsolation: true,
      nodeIntegration: false,
      sandbox: true,
      spellcheck: false,
      // In their console, anybody at the counter could sign in as the owner.
      devTools: false,
    },
  });
  window.once("ready-to-show", () => window.show());
  confirmExit(window);
  keepOutsideAddressesOut(window.webContents);
  recoverFromCrashes(window);
  if (probing) crashOnce(window.webContents);
  window.loadURL(`${HOME}index.html`).catch((error) => {
    console.error("[start-page]", error);
    // An empty window can be closed; a hidden program cannot, and would keep every further start from opening.
    if (!window.isDestroyed()) window.show();
  });
}

function confirmExit(window: BrowserWindow) {
  const page = window.webContents;
  let leaving = false;
  let awaitsPage = false;
  // The page forgets the sign-in as it goes, and not before: it may still refuse to go.
  const setLeaving = (value: boolean) => {
    leaving = value;
    awaitsPage = value;
    page.send("window:leaving", value);
  };

  let isTakingLeave = false;
  let hasGivenUpOrder = false;
  /** Closes the window once its page has ended the session with the service. */
  const takeLeave = async () => {
    isTakingLeave = true;
    await readyToExit(page, hasGivenUpOrder);
    isTakingLeave = false;
    if (window.isDestroyed()) return;
    setLeaving(true);
    window.close();
  };

  window.on("close", (event) => {
    if (leaving) return;
    const isAgreed = !isTakingLeave && confirmsExit(window);
    if (isAgreed && EDITION.isLocal) return setLeaving(true);
    event.preventDefault();
    if (isAgreed) void takeLeave();
  });
  page.on("will-prevent-unload", (event) => {
    awaitsPage = false;
    if (!hasGivenUpOrder && !givesUpOrder(window)) return setLeaving(false);
    // Preventing the event overrules the page, which then unloads. A page that only loads anew keeps its session.
    if (!leaving || hasGivenUpOrder || EDITION.isLocal) return event.preventDefault();
    hasGivenUpOrder = true;
    setLeaving(false);
    void takeLeave();
  });
  // A page that hangs never answers whether it may be unloaded. For the runtime, one whose user takes long to
  // answer hangs as well.
  window.on("unresponsive", () => {
    if (awaitsPage) window.destroy();
  });
}

let pageIsReady = () => {};

export const registerExitIpc = () => answer("window:ready-to-exit", () => pageIsReady());

/** Lets the page end its session with the service. A bad line or a page that hangs holds nobody up. */
const readyToExit = (page: WebContents, hasGivenUpOrder: boolean) =>
  new Promise<void>((resolve) => {
    pageIsReady = resolve;
    setTimeout(resolve, FAREWELL_MS);
    page.send("window:exit", hasGivenUpOrder);
  });

const confirmsExit = (window: BrowserWindow) =>
  dialog.showMessageBoxSync(window, {
    type: "question",
    title: PRODUCT_NAME,
    message: "确定要退出吗？",
    detail: EDITION.isLocal
      ? "退出不会影响本机账本；下次打开无需登录店铺账号。"
      : "退出后需要重新输入账号密码登录（登录需要联网）。",
    buttons: ["退出", "取消"],
    defaultId: 1,
    cancelId: 1,
    noLink: true,
  }) === 0;

const givesUpOrder = (window: BrowserWindow) =>
  dialog.showMessageBoxSync(window, {
    type: "warning",
    title: PRODUCT_NAME,
    message: "这张单据还没保存",
    detail: "新开的单会先留着，下次进「记账开单」可以恢复；报价和改旧单的内容会丢失。\n要继续填完吗？",
    buttons: ["放弃并离开", "继续填写"],
    defaultId: 1,
    cancelId: 1,
    noLink: true,
  }) === 0;

function keepOutsideAddressesOut(page: WebContents) {
  page.setWindowOpenHandler(({ url }) => {
    openInBrowser(url);
    return { action: "deny" };
  });
  page.on("will-navigate", (event, url) => {
    if (url.startsWith(HOME)) return;
    event.preventDefault();
    openInBrowser(url);
  });
}

/** Only web addresses go to the system: others could start programs. */
function openInBrowser(address: string) {
  if (!/^https?:\/\//i.test(address)) return;
  shell.openExternal(address).catch((error) => console.error("[open-external]", error));
}

function recoverFromCrashes(window: BrowserWindow) {
  const page = window.webContents;
  let recovering = false;
  page.on("did-finish-load", () => {
    recovering = false;
  });
  page.on("render-process-gone", (_event, { reason, exitCode }) => {
    if (reason === "clean-exit") return;
    console.error("[render-process-gone]", reason, exitCode);
    // The engine is still clearing up the lost process: a new one may start after that.
    setImmediate(() => {
      if (probing) {
        console.log(`[crash-probe] handled ${reason}`);
        page.reload();
      } else if (recovering) {
        // A portable program runs from a copy that goes when it ends: what made the copy has to start again.
        const portable = process.env.PORTABLE_EXECUTABLE_FILE;
        app.relaunch(portable ? { execPath: portable } : {});
        app.exit(1);
      } else {
        recovering = true;
        if (wantsReload(window)) page.reload();
        else app.quit();
      }
    });
  });
}

const wantsReload = (window: BrowserWindow) =>
  dialog.showMessageBoxSync(window, {
    type: "error",
    title: PRODUCT_NAME,
    message: "界面进程异常退出，已为你保留本机数据",
    detail: "账目与未上传的改动都在本机，重新加载后可以继续。若反复出现，请退出后重启软件；仍然异常请联系客服。",
    buttons: ["重新加载", "退出"],
    defaultId: 0,
    cancelId: 1,
    noLink: true,
  }) === 0;

/** The self-test: loses the page once, a moment after its first load. */
function crashOnce(page: WebContents) {
  page.on("did-finish-load", () => {
    if (probed) return;
    probed = true;
    setTimeout(() => page.forcefullyCrashRenderer(), 800);
  });
}
