import { IDBFactory } from "fake-indexeddb";
import "fake-indexeddb/auto";
import { vi } from "vitest";
import { WebSocket } from "ws";
import type { TextStore } from "../../app/renderer/core/basics/deviceStore";
import type { CloudIdentity } from "../../app/renderer/core/records/sync";

/** One that is given up before it has opened is no error in a window; in Node it would end the test run. */
class WindowSocket extends WebSocket {
  constructor(address: string) {
    super(address);
    this.on("error", () => {});
  }
}

/** What a computer keeps: hand it to `openWindow` again to start the program anew on the same one. */
export type Computer = { device: TextStore; window: TextStore; databases: IDBFactory };

export const newComputer = (): Computer => ({
  device: memoryStore(),
  window: memoryStore(),
  databases: new IDBFactory(),
});

function memoryStore(): TextStore {
  const texts = new Map<string, string>();
  return {
    read: (key) => texts.get(key) ?? null,
    write: (key, text) => {
      texts.set(key, text);
      return true;
    },
    remove: (key) => texts.delete(key),
  };
}

/**
 * Sets the scene for a window of the cloud edition. The modules that the test imports next, with `import()`, are
 * that window's own copy of the program; copies imported earlier go on running beside it. A window that works with
 * the local database has to open it before the next window is prepared.
 */
export function prepareWindow(serviceUrl: string, computer = newComputer()): Computer {
  vi.resetModules();
  vi.stubEnv("VITE_API_BASE", serviceUrl);
  vi.stubGlobal("window", new EventTarget());
  vi.stubGlobal("navigator", { onLine: true, userAgent: "Windows NT 6.1" });
  vi.stubGlobal("WebSocket", WindowSocket);
  vi.stubGlobal("indexedDB", computer.databases);
  vi.doMock("../../app/renderer/core/basics/deviceStore", () => ({
    deviceStore: computer.device,
    windowStore: computer.window,
  }));
  return computer;
}

/** Signs the prepared window in, as the sign-in page does. */
export async function signIn(login: { account: string; password: string }, shopId?: string): Promise<CloudIdentity> {
  const { submitLogin } = await import("../../app/renderer/cloud/serverOperations");
  const { getDeviceId, getDeviceLabel } = await import("../../app/renderer/cloud/device");
  const { setDeviceTag, setShopId, setTokens } = await import("../../app/renderer/cloud/session");
  const answer = await submitLogin({ ...login, shopId, deviceLabel: getDeviceLabel(), deviceId: getDeviceId() });
  setTokens(answer.tokens);
  setDeviceTag(answer.deviceTag);
  setShopId(answer.identity.shopId);
  return answer.identity;
}
