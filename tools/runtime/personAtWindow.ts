/*
 * Puts the host's questions to a person by drawing a modal dialog in the page and carrying the
 * answer back. Message boxes and questions for a path share one drawing function, which runs in
 * the page, so questions and answers must be plain data. Links go to the system's own opener
 * instead.
 */
import { spawn } from "node:child_process";
import { homedir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import type { Person } from "./browserWindow";

/** The person before a window on the screen: the host's dialogs are drawn in the page. */
export const personAtWindow: Person = {
  async pressButton(page, { message, detail, buttons = [], defaultId = 0, cancelId = 0 }) {
    const pressed = await ask(page, { message, detail, buttons, defaultId });
    // The result is an object even for button 0, so only a dismissed dialog or a lost page falls
    // back to `cancelId`.
    return pressed ? pressed.button : cancelId;
  },
  chooseFolder: (page, { title = "", buttonLabel = "选择文件夹", defaultPath = "" }) =>
    askForPath(page, title, buttonLabel, defaultPath),
  chooseFile: (page, { title = "", defaultPath = "" }) =>
    askForPath(page, title, "保存", join(homedir(), "Downloads", defaultPath)),
  openLink(url) {
    const [command, ...values] = LINK_OPENERS[process.platform] ?? ["xdg-open"];
    // A missing command is reported through "error", which would end the process if nobody
    // listened; the address is then printed for opening by hand.
    spawn(command, [...values, url], { stdio: "ignore", detached: true }).on("error", () => console.log(url));
  },
};

const LINK_OPENERS: { [platform: string]: [string, ...string[]] } = {
  win32: ["rundll32", "url.dll,FileProtocolHandler"],
  darwin: ["open"],
};

async function askForPath(page: Page, message: string, confirm: string, path: string) {
  const pressed = await ask(page, { message, path, buttons: [confirm, "取消"], defaultId: 0 });
  // Button 0 confirms. Cancelling, button 1, and dismissing both give the empty path that callers
  // read as no choice.
  return pressed?.button === 0 ? pressed.path : "";
}

type Question = { message: string; detail?: string; path?: string; buttons: string[]; defaultId: number };

/** Gives the pressed button and the path in the box; nothing for a dismissed dialog or a closed window. */
function ask(page: Page, question: Question) {
  return page.evaluate(drawDialog, question).catch(() => undefined);
}

/** Runs in the page. */
function drawDialog({ message, detail, path, buttons, defaultId }: Question) {
  // Only this function's source travels to the page, so it can use nothing from the module around
  // it.
  const dialog = document.createElement("dialog");
  dialog.style.cssText =
    "max-width:30rem;padding:24px;border:0;border-radius:12px;box-shadow:0 24px 64px rgba(0,0,0,.3);font:14px/1.7 sans-serif";
  const heading = dialog.appendChild(document.createElement("strong"));
  heading.textContent = message;
  const text = dialog.appendChild(document.createElement("p"));
  text.style.cssText = "margin:8px 0 20px;white-space:pre-line";
  text.textContent = detail ?? "";
  const box = document.createElement("input");
  // An empty path still draws the box; only a question without one leaves it out.
  if (path !== undefined) {
    box.value = path;
    box.style.cssText = "width:100%;margin-bottom:20px;padding:6px";
    dialog.append(box);
  }
  return new Promise<{ button: number; path: string } | undefined>((resolve) => {
    buttons.forEach((label, button) => {
      const element = dialog.appendChild(document.createElement("button"));
      element.textContent = label;
      element.autofocus = button === defaultId;
      element.style.cssText = "margin-right:12px;padding:6px 18px";
      element.onclick = () => {
        // A promise keeps its first result, so the undefined that onclose gives afterwards changes
        // nothing.
        resolve({ button, path: box.value });
        dialog.close();
      };
    });
    // Closing with Escape presses no button and is answered only here.
    dialog.onclose = () => {
      dialog.remove();
      resolve(undefined);
    };
    // The application's own keys rest while the dialog is open.
    dialog.onkeydown = (event) => event.stopPropagation();
    // showModal throws for an element outside the document, so the dialog is attached first.
    document.documentElement.append(dialog);
    dialog.showModal();
  });
}
