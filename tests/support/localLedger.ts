import type { Page } from "playwright-core";
import type { StoredRecord } from "../../app/renderer/core/records/common";
import type { StoreName } from "../../app/renderer/core/records/stores";
import { openBuilt } from "./builtPage";

type Records = Partial<Record<StoreName, readonly StoredRecord[]>>;

/** The standalone edition with these records beside those of a new ledger. Nobody is signed in yet. */
export async function openLedger(records: Records) {
  const page = await openBuilt("standalone");
  const tip = await page.getByText(/请用 \S+ \/ \S+ 登录/).innerText();
  const [, username = "", password = ""] = tip.match(/请用 (\S+) \/ (\S+) 登录/) ?? [];
  for (const [store, added] of Object.entries(records)) await writeRecords(page, store as StoreName, added);
  await page.reload();
  return { page, owner: { username, password } };
}

export async function signIn(page: Page, { username, password }: { username: string; password: string }) {
  await page.getByLabel("用户名").fill(username);
  await page.getByLabel("登录密码").fill(password);
  await page.keyboard.press("Enter");
  await page.getByRole("heading", { name: "营业概览" }).waitFor();
}

/** Leads to a page by the menu. */
export const openMenu = (page: Page, name: string) =>
  page.getByRole("navigation").getByRole("button", { name }).click();

/** Everything in one store of the ledger, as it lies on the disk. */
export const readRecords = <Stored extends StoredRecord>(page: Page, store: StoreName): Promise<Stored[]> =>
  page.evaluate(exchangeRecords, { store, added: [] }) as Promise<Stored[]>;

export const writeRecords = (page: Page, store: StoreName, records: readonly StoredRecord[]) =>
  page.evaluate(exchangeRecords, { store, added: records });

/** Runs in the page. */
async function exchangeRecords({ store, added }: { store: string; added: readonly unknown[] }) {
  const done = <Result>(request: IDBRequest<Result>) =>
    new Promise<Result>((resolve, reject) => {
      request.onsuccess = () => resolve(request.result);
      request.onerror = () => reject(request.error);
    });
  const database = await done(indexedDB.open("velmora-ledger"));
  const transaction = database.transaction(store, "readwrite");
  const records = transaction.objectStore(store);
  for (const record of added) records.put(record);
  const all: unknown[] = await done(records.getAll());
  // A page that is loaded anew before that takes the records with it.
  await new Promise((resolve) => {
    transaction.oncomplete = resolve;
  });
  database.close();
  return all;
}
