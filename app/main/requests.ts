import { type IpcMainInvokeEvent, ipcMain } from "electron";
import { HOME } from "./renderer";

/** Answers a request of the window's own pages, and of no other page. */
export function answer(
  request: string,
  // biome-ignore lint/suspicious/noExplicitAny: whatever the page sent; each request checks what it uses.
  work: (event: IpcMainInvokeEvent, argument: any) => unknown,
) {
  ipcMain.handle(request, (event, argument) => {
    if (!event.senderFrame.url.startsWith(HOME)) throw new Error("This page has no access to the host.");
    return work(event, argument);
  });
}
