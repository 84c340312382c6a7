import { findOutboxOp } from "../cloud/outbox";
import { getShopId } from "../cloud/session";
import { DAY_MS, nowDateTime } from "../core/basics/dates";
import { deviceStore } from "../core/basics/deviceStore";
import { readStoredJson, storeJson } from "../core/basics/storedJson";
import { asListOf, asObject } from "../core/basics/values";
import { findReleased, keepPrepaid } from "../core/openingPrepay";
import type { Order } from "../core/records/order";
import { isOfOther, releaseSetOffs, tellDebts } from "../core/setOffs";
import { createAuditedRecords } from "./auditedRecords";
import { type Batch, beginBatch } from "./batch";
import type { PullLoop } from "./pull";
import { tryUntilTaken, UnknownOutcome } from "./refusedChange";
import type { StoreContext } from "./storeContext";

/** What stood beside the balances of customers for old orders that are gone goes with them. */
export async function releasePrepaid(
  { hub, toast }: Pick<StoreContext, "hub" | "toast">,
  run: Batch,
  customers: ReadonlySet<string>,
  /** Tells a second try; only for one customer. */
  id?: string,
) {
  const { prepays, orders, currentUser } = hub.state;
  const operator = { operatorId: currentUser?.id ?? "", operatorName: currentUser?.name ?? "" };
  const movements = findReleased(prepays, orders, customers).map((spent) => ({
    ...keepPrepaid(spent, operator),
    ...(id && { id }),
  }));
  await run.add("prepays", movements, ({ customerName }, { status, message }) => {
    if (status !== "ok")
      toast(`「${customerName}」的预存余额没有改回来，请核对${message ? `：${message}` : ""}`, "error");
  });
}

const KEEP_MS = 7 * DAY_MS;

/** By then a change without an answer has arrived, or never will. */
const ARRIVAL_MS = 10 * 60_000;

/** An order as it was before it was to go, or to get another customer, and when that was. */
interface Leaving {
  order: Order;
  at: number;
}

const storageKey = () => `wrenna.leaving.v1:${getShopId() || "-"}`;

const listLeaving = (): Leaving[] =>
  asListOf(readStoredJson(storageKey()), (value) => {
    const leaving = asObject(value) as unknown as Leaving;
    return leaving.order && Date.now() - leaving.at <= KEEP_MS ? leaving : null;
  });

function noteLeaving(id: string, leaving?: Leaving): void {
  const others = listLeaving().filter(({ order }) => order.id !== id);
  const kept = leaving ? [...others, leaving] : others;
  if (kept.length > 0) storeJson(storageKey(), kept);
  else deviceStore.remove(storageKey());
}

const isNoted = (id: string) => listLeaving().some(({ order }) => order.id === id);

export type OrderRelease = ReturnType<typeof createOrderRelease>;

/**
 * Old orders that go, or get another customer, leave other debts and a balance behind that had to do with them. They are noted
 * before: when the line breaks in between, or the window closes, the rest is put right later.
 */
export function createOrderRelease(context: StoreContext, { pullAllPages }: Pick<PullLoop, "pullAllPages">) {
  const { hub, toast, withRecord, runSerialized } = context;
  const { change } = createAuditedRecords(context);

  const release = async (before: Order) => {
    const { id, code, customerId } = before;
    const plan = () => releaseSetOffs([before], hub.state.orders);
    const ledger = hub.state.orders;
    const why = hub.find("orders", id) ? `单据 ${code} 换了客户` : `单据 ${code} 已删除`;
    const others = plan();
    for (const other of others) {
      const correct = (stored: Order) => {
        const record = plan().find((each) => each.id === other.id);
        if (!record) return undefined;
        const summary = `${tellDebts([record], [stored]) || "退货所抵的欠款变了"}；${why}`;
        return { record: { ...record, updatedAt: nowDateTime() }, summary, isRepeated: true };
      };
      await tryUntilTaken(() => change("orders", other.id, correct));
    }
    const told = tellDebts(others, ledger);
    if (told) toast(told, "info");
    if (before.importedAt && before.prepayAmount) {
      await releasePrepaid(context, beginBatch(context, "更正预存"), new Set([customerId]), `pp_${id}`);
    }
  };

  /** One after the other: two at once would each put the same right. */
  const releaseLeft = () =>
    withRecord("leaving", async () => {
      for (const { order } of listLeaving()) {
        const now = hub.find("orders", order.id);
        // Its deletion may still be on its way.
        if (now && !isOfOther(order, now)) continue;
        // Offline nobody knows whether it will be taken, nor what was paid elsewhere for the others.
        if (await findOutboxOp("orders", order.id)) continue;
        await release(order);
        noteLeaving(order.id);
      }
    });

  return {
    /** Deletes the order, or gives it to another customer, and puts right what it leaves behind. */
    async releasing(before: Order | undefined, work: () => Promise<void>): Promise<void> {
      if (!before || !(before.setOffs || (before.importedAt && before.prepayAmount))) return work();
      const wasNoted = isNoted(before.id);
      noteLeaving(before.id, { order: before, at: Date.now() });
      try {
        await work();
      } catch (error) {
        // An earlier try may have arrived.
        if (!wasNoted && !(error instanceof UnknownOutcome)) noteLeaving(before.id);
        throw error;
      }
      await releaseLeft().catch((error) => console.error("[orders]", error));
      if (isNoted(before.id)) toast("相关的欠款或预存还没有跟着更正，联网后会自动补上", "info");
    },

    /** Does what an earlier break has left undone. */
    async finishReleases(): Promise<void> {
      const { mode, offline, booting, isReadingLedger, currentUser, syncVerified } = hub.state;
      if (booting || isReadingLedger || !currentUser || listLeaving().length === 0) return;
      if (mode === "cloud" && !offline && !(syncVerified && (await runSerialized(() => pullAllPages())))) return;
      await releaseLeft();
      if (mode === "cloud" && offline) return;
      // What stays with its customer all the same leaves nothing behind.
      for (const { order, at } of listLeaving()) {
        if (Date.now() - at > ARRIVAL_MS && !(await findOutboxOp("orders", order.id))) noteLeaving(order.id);
      }
    },
  };
}
