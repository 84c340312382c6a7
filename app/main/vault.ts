import { mkdir, readFile, rm } from "node:fs/promises";
import { dirname, join } from "node:path";
import { app, safeStorage } from "electron";
import { replaceFile } from "./replaceFile";
import { answer } from "./requests";

/** The window's offline vault: one text, encrypted for the signed-in user of this computer. No request ever fails. */
export function registerVaultIpc() {
  const file = () => join(app.getPath("userData"), "offline-vault.bin");
  const available = () => safeStorage.isEncryptionAvailable();

  answer("vault:available", () => orElse(false, available));
  answer("vault:read", () =>
    // Also empty for a vault from another computer, which nobody here can decrypt.
    orElse("", async () => (available() ? safeStorage.decryptString(await readFile(file())) : "")),
  );
  answer("vault:write", (_event, content) =>
    orElse(false, async () => {
      if (typeof content !== "string" || content === "" || !available()) return false;
      await mkdir(dirname(file()), { recursive: true });
      await replaceFile(file(), safeStorage.encryptString(content));
      return true;
    }),
  );
  answer("vault:clear", () => orElse(undefined, () => rm(file(), { force: true })));
}

async function orElse<T>(fallback: T, work: () => T | Promise<T>) {
  try {
    return await work();
  } catch {
    return fallback;
  }
}
