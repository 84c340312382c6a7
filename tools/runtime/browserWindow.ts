import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import type {
  BrowserWindowConstructorOptions,
  MessageBoxSyncOptions,
  OpenDialogOptions,
  SaveDialogOptions,
} from "electron";
import { chromium, type Dialog, type Download, type Page, type Route } from "playwright-core";
import type { HostSide } from "./electron";

export type Browser = { executablePath: string; env?: Record<string, string | undefined>; headless: boolean };

/** Who sits before the window: a person, or a test. */
export type Person = {
  /** Gives the number of the button. */
  pressButton(page: Page, question: MessageBoxSyncOptions): Promise<number>;
  /** Gives the empty text for a cancelled dialog. */
  chooseFolder(page: Page, question: OpenDialogOptions): Promise<string>;
  chooseFile(page: Page, question: SaveDialogOptions): Promise<string>;
  openLink(url: string): void;
};

export type CallHost = <Name extends keyof HostSide>(
  name: Name,
  ...values: Parameters<HostSide[Name]>
) => Promise<Awaited<ReturnType<HostSide[Name]>>>;

// No ordinary browser takes a scheme of the program's own. This origin gives the same: a secure page with its storage.
const ORIGIN = "https://ledger";
const SCHEME = "app://ledger";
const forHost = (url: string) => (url.startsWith(`${ORIGIN}/`) ? SCHEME + url.slice(ORIGIN.length) : url);
const forBrowser = (url: string) => (url.startsWith(`${SCHEME}/`) ? ORIGIN + url.slice(SCHEME.length) : url);

const HANGS_AFTER_MS = 5000;

/** Opens the host's window as a browser whose profile is the program's data folder. */
export async function openBrowserWindow(
  browser: Browser,
  dataFolder: string,
  options: BrowserWindowConstructorOptions,
  person: Person,
  callHost: CallHost,
) {
  const { width = 800, height = 600, title = "", backgroundColor = "white", webPreferences } = options;
  const blank = `<title>${title}</title><body style="background:${backgroundColor}">`;
  if (!browser.headless) offerNoPasswords(join(dataFolder, "Default"));
  const context = await chromium.launchPersistentContext(dataFolder, {
    ...browser,
    ...(browser.headless
      ? { viewport: { width, height }, args: ["--disable-gpu"] }
      : {
          viewport: null,
          chromiumSandbox: process.getuid?.() !== 0,
          ignoreDefaultArgs: ["--enable-automation"],
          args: [
            `--app=data:text/html;charset=utf-8,${encodeURIComponent(blank)}`,
            `--window-size=${width},${height}`,
            // No bars of the browser's own about its settings.
            "--test-type",
          ],
        }),
  });
  // Recent browsers ask the person before a page may reach a service on the same computer; older ones know no such right.
  await context.grantPermissions(["local-network-access"], { origin: ORIGIN }).catch(() => {});
  await context.exposeBinding("callHost", ({ frame }, name: string, ...values: string[]) => {
    const [first = "", ...others] = values;
    if (name === "invoke") return callHost("invoke", forHost(frame.url()), first, ...others);
    if (name === "openWindow") return callHost("openWindow", forHost(first));
    if (name === "closeWindow") return callHost("closeWindow");
    closeButtonPressed = true;
    return undefined;
  });
  await context.addInitScript({ content: sandboxed(webPreferences?.preload ?? "", browser.headless) });
  await context.route(/^https?:/, answerRequest);

  let page: Page;
  let address = "";
  let hostMovesPage = false;
  let closeButtonPressed = false;
  let hanging: NodeJS.Timeout | undefined;
  adopt(context.pages()[0] ?? (await context.newPage()));

  function adopt(newPage: Page) {
    page = newPage;
    newPage.on("load", pageLoaded);
    newPage.on("dialog", pageAsks);
    newPage.on("download", saveDownload);
    newPage.on("crash", replaceLostPage);
    newPage.on("close", () => {
      clearTimeout(hanging);
      if (newPage === page) void callHost("windowClosed");
    });
  }

  async function answerRequest(route: Route) {
    const request = route.request();
    const url = forHost(request.url());
    const leaves = request.isNavigationRequest() && request.frame() === page.mainFrame() && !hostMovesPage;
    if (leaves && !(await callHost("willNavigate", url))) return route.abort("aborted");
    if (!url.startsWith(SCHEME)) return route.continue();
    const { data = "", mimeType = "text/html", charset, error } = await callHost("request", url);
    if (error !== undefined) return route.abort("failed");
    const contentType = charset ? `${mimeType}; charset=${charset}` : mimeType;
    return route.fulfill({ body: data as string | Buffer, contentType });
  }

  function pageLoaded() {
    if (!page.url().startsWith(ORIGIN)) return;
    address = page.url();
    void callHost("windowEvent", "ready-to-show");
    void callHost("pageEvent", "did-finish-load");
  }

  async function pageAsks(dialog: Dialog) {
    if (dialog.type() !== "beforeunload") return dialog.dismiss();
    if (closeButtonPressed) {
      closeButtonPressed = false;
      await dialog.dismiss();
      return callHost("closeWindow");
    }
    // The person answers the browser's own question: behind it the page can draw none.
    if (!browser.headless) return;
    // As in the desktop runtime, the time that the answer takes counts as hanging.
    if (await callHost("willPreventUnload")) return dialog.accept();
    clearTimeout(hanging);
    await dialog.dismiss();
    return send("runtime:closing", false);
  }

  async function saveDownload(download: Download) {
    const question = await callHost("startDownload", download.url(), download.suggestedFilename());
    const path = await person.chooseFile(page, question);
    const state = path
      ? await download.saveAs(path).then(
          () => "completed",
          () => "interrupted",
        )
      : "cancelled";
    await callHost("endDownload", download.url(), state);
  }

  /** Nothing revives a lost page from here. The new one has everything but the window-lifetime store. */
  async function replaceLostPage(lost: Page) {
    adopt(await context.newPage());
    await lost.close();
    await callHost("pageEvent", "render-process-gone", { reason: "crashed", exitCode: 139 });
  }

  /** A page may refuse to go only after somebody has used it; the desktop runtime counts closing as use. */
  async function countAsUsed() {
    const session = await context.newCDPSession(page);
    // Not awaited: a page that hangs never answers.
    void session.send("Runtime.evaluate", { expression: "0", userGesture: true }).catch(() => {});
  }

  /** Asks the page without leaving it, so that it can still draw the host's question. */
  const wantsToStay = () => page.evaluate(() => !window.dispatchEvent(new Event("beforeunload", { cancelable: true })));

  async function send(channel: string, ...values: unknown[]) {
    await page.evaluate((detail) => window.dispatchEvent(new CustomEvent("host:message", { detail })), {
      channel,
      values,
    });
  }

  return {
    context,
    page: () => page,
    send,
    async load(url = address) {
      hostMovesPage = true;
      try {
        await page.goto(forBrowser(url));
        if (!browser.headless) await countAsUsed();
      } finally {
        hostMovesPage = false;
      }
    },
    /** Closes the window, unless its page refuses and the host lets it. */
    async closePage() {
      hanging = setTimeout(() => callHost("windowEvent", "unresponsive"), HANGS_AFTER_MS);
      await Promise.race([send("runtime:closing", true), pause(HANGS_AFTER_MS / 10)]);
      if (!browser.headless && (await wantsToStay()) && !(await callHost("willPreventUnload"))) {
        clearTimeout(hanging);
        return send("runtime:closing", false);
      }
      await countAsUsed();
      await page.close({ runBeforeUnload: true });
    },
    destroyPage: () => page.close(),
    focus: () => page.bringToFront(),
    crashPage: () => page.goto("chrome://crash").catch(() => {}),
  };
}

/** A browser would ask after each sign-in whether to keep the password. */
function offerNoPasswords(profile: string) {
  const preferences = join(profile, "Preferences");
  if (existsSync(preferences)) return;
  mkdirSync(profile, { recursive: true });
  writeFileSync(preferences, JSON.stringify({ credentials_enable_service: false }));
}

/** The bridge script with what the runtime puts around it, for the program's own pages alone. */
function sandboxed(bridge: string, headless: boolean) {
  const files = [new URL("sandbox.js", import.meta.url), bridge];
  if (!headless) files.push(new URL("closeButton.js", import.meta.url));
  const scripts = files.map((file) => readFileSync(file, "utf8"));
  return `if (window === top && location.origin === "${ORIGIN}") (() => {\n${scripts.join("\n")}\n})();`;
}
