import { findReleased, keepPrepaid } from "../core/openingPrepay";
import type { Batch } from "./batch";
import type { StoreContext } from "./storeContext";

/** What stood beside the balances of customers for old orders that are gone goes with them. */
export async function releasePrepaid(
  { hub, toast }: Pick<StoreContext, "hub" | "toast">,
  run: Batch,
  customers: ReadonlySet<string>,
) {
  const { prepays, orders, currentUser } = hub.state;
  const operator = { operatorId: currentUser?.id ?? "", operatorName: currentUser?.name ?? "" };
  const movements = findReleased(prepays, orders, customers).map((spent) => keepPrepaid(spent, operator));
  await run.add("prepays", movements, ({ customerName }, { status, message }) => {
    if (status !== "ok")
      toast(`「${customerName}」的预存余额没有改回来，请核对${message ? `：${message}` : ""}`, "error");
  });
}
