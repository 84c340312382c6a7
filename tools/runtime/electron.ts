// The part of the desktop runtime's interface that the host uses, for machines without that runtime. The host
// process loads this module; its window lives in a browser, which the process that started it drives (program.ts).
import { spawnSync } from "node:child_process";
import { createCipheriv, createDecipheriv, randomBytes } from "node:crypto";
import { EventEmitter } from "node:events";
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { homedir } from "node:os";
import { dirname, join } from "node:path";
import type {
  BrowserWindowConstructorOptions,
  MessageBoxSyncOptions,
  OpenDialogOptions,
  ProtocolResponse,
  SaveDialogOptions,
} from "electron";
import { connect } from "./calls";
import type { BrowserSide } from "./program";

/**
 * The functions look up `current`, `app`, `schemes` and `downloads` only when they are called.
 * These are declared further down, so reading them while this object is being built would throw.
 */
const hostSide = {
  request: (url: string) =>
    new Promise<ProtocolResponse>((answer) => schemes.get(new URL(url).protocol)?.({ url }, answer)),
  invoke: (frameUrl: string, channel: string, ...values: unknown[]) => invoke(frameUrl, channel, values),
  openWindow: (url: string) => void current?.webContents.openHandler({ url }),
  /** Whether the page may move to the address. */
  willNavigate: (url: string) => !prevented(current?.webContents, "will-navigate", url),
  /** Whether the host overrules a page that refuses to go. */
  willPreventUnload: () => prevented(current?.webContents, "will-prevent-unload"),
  pageEvent: (name: string, ...values: unknown[]) => void current?.webContents.emit(name, {}, ...values),
  windowEvent: (name: string) => void current?.emit(name),
  closeWindow: () => current?.close(),
  windowClosed: () => current?.closed(),
  secondInstance: () => void app.emit("second-instance"),
  /** The settings of the save dialog that the download goes through. */
  startDownload(url: string, fileName: string) {
    const item = new DownloadItem(url, fileName);
    downloads.set(url, item);
    // Listeners run before emit returns, so options set in a "will-download" listener are in
    // `item.dialog` on the next line. Options set after an await would come too late.
    session.defaultSession.emit("will-download", {}, item, current?.webContents);
    return item.dialog;
  },
  endDownload: (url: string, state: string) => void downloads.get(url)?.emit("done", {}, state),
};
export type HostSide = typeof hostSide;

const call = connect<BrowserSide>(
  {
    send: (message) => process.send?.(message),
    onMessage: (listener) => process.on("message", listener),
  },
  hostSide,
);
// The channel closes when the starting process goes away; without this the host could live on with
// no window to drive.
process.on("disconnect", () => process.exit());

/** For operations that promise nothing: one that fails, as on a page that is gone, fails in silence. */
const tell: typeof call = (name, ...values) => call(name, ...values).catch(() => undefined as never);

/** Holds this whole process until the answer is there, as the runtime's own …Sync operations do. */
function callNow<Name extends keyof BrowserSide & string>(name: Name, ...values: Parameters<BrowserSide[Name]>) {
  // A second Node process makes the request, because this one cannot run its event loop while it
  // waits. With `-e` there is no script path, so the first argument after the code is `argv[1]`.
  const client = `require("http").request(process.argv[1], { method: "POST" }, (answer) => answer.pipe(process.stdout)).end(process.argv[2])`;
  // NODE_OPTIONS is emptied so that preloads or debugger flags meant for the host do not reach the
  // short-lived client.
  const { stdout } = spawnSync(
    process.execPath,
    ["-e", client, String(process.env.RUNTIME_CALLS), JSON.stringify([name, ...values])],
    { encoding: "utf8", stdio: ["ignore", "pipe", "inherit"], env: { ...process.env, NODE_OPTIONS: "" } },
  );
  // An operation without a result is answered with null, which still parses. Empty output, from a
  // client that got no answer, throws here.
  return JSON.parse(stdout) as Awaited<ReturnType<BrowserSide[Name]>>;
}

/** Tells the listeners and gives whether one of them prevented what was about to happen. */
function prevented(emitter: EventEmitter | undefined, name: string, ...values: unknown[]) {
  // Emitting is synchronous, so the flag is final when emit returns: a listener must call
  // preventDefault before its first await. Without an emitter nothing is prevented.
  let isPrevented = false;
  const event = {
    preventDefault() {
      isPrevented = true;
    },
  };
  emitter?.emit(name, event, ...values);
  return isPrevented;
}

/**
 * Linux has no entry in the inner table and falls through to XDG_CONFIG_HOME, where `||` also
 * passes over an empty value. `userData` is missing until the host sets it, which it must do
 * before it takes the lock or opens a window.
 */
const paths: Record<string, string> = {
  appData:
    { win32: process.env.APPDATA, darwin: join(homedir(), "Library/Application Support") }[
      process.platform as string
    ] ??
    (process.env.XDG_CONFIG_HOME || join(homedir(), ".config")),
  desktop: join(homedir(), "Desktop"),
};

class App extends EventEmitter {
  private relaunches = false;
  private ending = false;
  whenReady = () => Promise.resolve();
  disableHardwareAcceleration() {}
  /** The browser has its own settings: on Linux, it takes its language from the system alone. */
  commandLine = { appendSwitch() {} };
  getPath = (name: string) => paths[name] ?? "";
  setPath(name: string, path: string) {
    paths[name] = path;
  }
  requestSingleInstanceLock = () => callNow("lock", this.getPath("userData"), String(process.env.RUNTIME_CALLS));
  quit() {
    // With a window open this only asks it to close, and a "close" listener may refuse. Once it
    // has closed, "window-all-closed" is emitted, and a listener that quits again finds no window
    // and reaches exit.
    if (current) current.close();
    else this.exit(0);
  }
  relaunch() {
    this.relaunches = true;
  }
  exit(code: number) {
    // The first exit code wins: exit(1) followed by exit(0) while the answer is awaited still ends
    // with 1.
    if (this.ending) return;
    this.ending = true;
    // The starting process must learn of the wish to relaunch and close the browser before this
    // process ends, so the exit waits for its answer.
    void call("end", this.relaunches).then(() => process.exit(code));
  }
}
export const app = new App();

class WebContents extends EventEmitter {
  openHandler: (details: { url: string }) => unknown = () => {};
  setWindowOpenHandler(handler: typeof this.openHandler) {
    this.openHandler = handler;
  }
  send = (channel: string, ...values: unknown[]) => tell("send", channel, ...values);
  reload = () => tell("load");
  forcefullyCrashRenderer = () => tell("crashPage");
  isDestroyed = () => current?.webContents !== this;
}

/**
 * The one window that the host has: the constructor sets it and closed() clears it. Whether a
 * window or its page counts as destroyed is told by comparing with this.
 */
let current: BrowserWindow | undefined;

export class BrowserWindow extends EventEmitter {
  webContents = new WebContents();
  private minimized = false;

  constructor(options: BrowserWindowConstructorOptions) {
    super();
    current = this;
    this.on("minimize", () => {
      this.minimized = true;
    });
    // The constructor cannot wait, so opening goes on behind it. The host may call loadURL at
    // once, since the other side holds a load back until the window is open.
    call("open", paths.userData ?? "", options).catch((error) => {
      console.error("The browser does not start:", error);
      app.exit(1);
    });
  }
  static getAllWindows = () => (current ? [current] : []);
  static fromWebContents = (page: WebContents) => (current?.webContents === page ? current : null);

  loadURL = (url: string) => call("load", url);
  show() {}
  isDestroyed = () => current !== this;
  isMinimized = () => this.minimized;
  restore() {
    this.minimized = false;
    tell("restore");
  }
  focus = () => tell("focus");
  close() {
    if (!prevented(this, "close")) tell("closePage");
  }
  /**
   * Unlike close(), this asks no "close" listener.
   */
  destroy = () => tell("destroyPage");
  closed() {
    // Cleared before the events go out, so that their listeners find no window and a quit() from
    // "window-all-closed" ends the program instead of closing again.
    current = undefined;
    this.emit("closed");
    app.emit("window-all-closed");
  }
}

export const dialog = {
  showMessageBoxSync: (_window: BrowserWindow, options: MessageBoxSyncOptions) => callNow("pressButton", options),
  async showOpenDialog(...parameters: [BrowserWindow, OpenDialogOptions] | [OpenDialogOptions]) {
    // The window is an optional first parameter, so the options are whichever comes last.
    const path = await call("chooseFolder", parameters.at(-1) as OpenDialogOptions);
    // An empty path stands for a dismissed dialog and becomes `canceled: true` with an empty list.
    return { canceled: !path, filePaths: path ? [path] : [] };
  },
};

export const shell = { openExternal: (url: string) => call("openLink", url) };

type SchemeHandler = (request: { url: string }, answer: (response: ProtocolResponse) => void) => void;
const schemes = new Map<string, SchemeHandler>();
export const protocol = {
  registerSchemesAsPrivileged() {},
  registerBufferProtocol: (scheme: string, handler: SchemeHandler) => schemes.set(`${scheme}:`, handler),
};

type Handler = (event: object, ...values: unknown[]) => unknown;
const handlers = new Map<string, Handler>();
export const ipcMain = { handle: (channel: string, handler: Handler) => handlers.set(channel, handler) };

async function invoke(frameUrl: string, channel: string, values: unknown[]) {
  try {
    const handler = handlers.get(channel);
    if (!handler) throw new Error(`No handler registered for '${channel}'`);
    // The await keeps a rejected promise inside the try, so that a failure of an asynchronous
    // handler is worded like a thrown one.
    return await handler({ sender: current?.webContents, senderFrame: { url: frameUrl } }, ...values);
  } catch (error) {
    // The page gets the error as text: a handler that throws Error("full") for "save" gives "Error
    // invoking remote method 'save': Error: full".
    throw new Error(`Error invoking remote method '${channel}': ${error}`);
  }
}

class DownloadItem extends EventEmitter {
  dialog: SaveDialogOptions = {};
  constructor(
    private url: string,
    private fileName: string,
  ) {
    super();
  }
  getURL = () => this.url;
  getFilename = () => this.fileName;
  setSaveDialogOptions(options: SaveDialogOptions) {
    this.dialog = options;
  }
}
const downloads = new Map<string, DownloadItem>();
/** The browser decides by itself what a page may use. */
const setPermissionRequestHandler = () => {};
export const session = { defaultSession: Object.assign(new EventEmitter(), { setPermissionRequestHandler }) };

/** Encrypts with a key of this user on this computer: it lies outside the data folder, which may be copied. */
export const safeStorage = {
  isEncryptionAvailable: () => true,
  encryptString(text: string) {
    // GCM must not use the same nonce twice with one key, so each text gets a fresh one, stored in
    // front of it.
    const iv = randomBytes(12);
    const cipher = createCipheriv("aes-256-gcm", userKey(), iv);
    // The layout is 12 bytes of nonce, the encrypted text, then 16 bytes of tag: five ASCII
    // letters become 33 bytes. decryptString cuts at the same places, so both must change
    // together.
    return Buffer.concat([iv, cipher.update(text, "utf8"), cipher.final(), cipher.getAuthTag()]);
  },
  decryptString(bytes: Buffer) {
    const decipher = createDecipheriv("aes-256-gcm", userKey(), bytes.subarray(0, 12));
    // The tag has to be set before final(), which throws if the bytes were altered or another key
    // made them.
    decipher.setAuthTag(bytes.subarray(-16));
    return Buffer.concat([decipher.update(bytes.subarray(12, -16)), decipher.final()]).toString("utf8");
  },
};

function userKey() {
  const file = join(paths.appData ?? "", "velmora-development.key");
  // The key is made once, at first use. Replacing or deleting the file makes everything encrypted
  // before unreadable.
  if (!existsSync(file)) {
    mkdirSync(dirname(file), { recursive: true });
    // AES-256 takes a key of exactly 32 bytes; the mode lets only the owner read and write the
    // file.
    writeFileSync(file, randomBytes(32), { mode: 0o600 });
  }
  return readFileSync(file);
}
