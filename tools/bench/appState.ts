// Times what the app state does with a small and with a large ledger. The local database is the one of the unit tests,
// so only the difference between the two ledgers means something.
import "./localEdition";
import "fake-indexeddb/auto";
import { putRecords } from "../../app/renderer/local/database";
import { seedLocalDatabase } from "../../app/renderer/local/localStart";
import { DEFAULT_OWNER_LOGIN } from "../../app/renderer/local/localUsers";
import { createAppStore } from "../../app/renderer/state/appStore";
import { placeRecord } from "../../app/renderer/state/lists";
import { makeLedger } from "./ledger";
import { medianOf, report } from "./measure";

const { username, password } = DEFAULT_OWNER_LOGIN;
const { orders, customers } = makeLedger();
await seedLocalDatabase();
const store = createAppStore();

/** How long saving one order takes, and how much of that is the new list of orders that pages are handed. */
async function timeSaves(count: number) {
  await putRecords("orders", orders.slice(0, count));
  const opening = await medianOf(() => store.getSnapshot().login(username, password), 3);
  const { saveOrder, orders: loaded } = store.getSnapshot();
  const order = loaded[Math.floor(count / 2)];
  if (!order) throw new Error("the ledger is empty");
  let copies = 0;
  const saving = await medianOf(() => saveOrder({ ...order, remark: `${copies++}` }, undefined, undefined), 101);
  const listing = await medianOf(() => placeRecord("orders", loaded, { ...order }, order), 101);
  report(`opening the ledger with ${count} orders`, opening);
  report(`saving one of ${count} orders`, saving);
  report("  of it the new list", listing);
}

await timeSaves(100);
await putRecords("customers", customers);
await timeSaves(orders.length);
