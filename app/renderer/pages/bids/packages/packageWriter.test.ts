/*
 * Tries the package writer against a running service: saves that break off, two editors of one
 * package, and records that were changed or deleted elsewhere. `openEditor` wraps the store's two
 * save functions and counts their calls, so a test can step in before a chosen write. Results are
 * read back from the service and not from the store, which shows what was really kept. Each test
 * begins with the package stored and no quotes for it.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { openCloudStore } from "../../../../../tests/support/appStore";
import { DEMO_ACCOUNTS } from "../../../../../tools/service/seed";
import { type RunningService, startService } from "../../../../../tools/service/service";
import type { AuditEntry } from "../../../core/records/audit";
import type { BidPackage } from "../../../core/records/bids";
import type { Quote } from "../../../core/records/quote";
import { bidPackage, bidSubject } from "../../../core/records/samples/bids";
import { quote } from "../../../core/records/samples/quote";
import type { SyncEntity } from "../../../core/records/sync";
import type { AppStore, AppStoreHandle } from "../../../state/appStore";
import { withSlots } from "./packageList";
import { type BidPriceRow, newPriceRow } from "./priceRows";

let service: RunningService;
let store: AppStoreHandle;
const takeCode = vi.fn<AppStore["generateCode"]>();
const app = () => store.getSnapshot();
const reachAgain = async () => (await import("../../../cloud/client")).checkServerHealth();

const subjects = ["a", "b", "c"].map((id) => bidSubject({ id, name: id }));
/**
 * Its three slots have an empty `quoteId`, so the first save has to create all three quotes.
 */
const blank = withSlots(bidPackage({ id: "bj_1", subjectIds: ["a", "b", "c"] }), subjects);

/**
 * Records without data are left out, so that deleted quotes do not count in `expectWhole`.
 */
const held = <Data>(entity: SyncEntity) =>
  service
    .records({ shopId: app().shopId, entity })
    .filter(({ data }) => data)
    .map(({ data }) => data as unknown as Data);
const heldPackage = () => held<BidPackage>("bid_packages")[0];
/**
 * `expectWhole` compares by position, so this order by title has to match the order of the
 * package's slots.
 */
const heldQuotes = () => held<Quote>("quotes").sort((one, other) => (one.title < other.title ? -1 : 1));
/**
 * Goes straight to the service, past the store under test, which has to learn of the change by
 * itself.
 */
const changeElsewhere = (entity: SyncEntity, data: BidPackage | Quote) =>
  service.changeRecord({ shopId: app().shopId, entity, id: data.id, data: { ...data } });

/** Opens the package as its editor does. The work is done before each write, with its number from 1 on. */
const openEditor = async (beforeWrite: (write: number) => unknown = () => {}) => {
  // Of the same copy of the program as the store.
  const { createPackageWriter } = await import("./packageWriter");
  // Taken once, on opening. Later saves of this editor start from the same draft, even if another
  // editor has stored something since.
  const draft = app().latest("bid_packages", blank.id) ?? blank;
  const { latest, toast, retrySync, generateCode, saveQuote, saveBidPackage } = app();
  let writes = 0;
  const writer = createPackageWriter(
    {
      ...{ latest, toast, retrySync, generateCode: takeCode.mockImplementation(generateCode) },
      async saveQuote(...quote) {
        // The number is taken before the wait, and package and quotes share one count. The write
        // itself starts only after `beforeWrite` is done.
        await beforeWrite(++writes);
        await saveQuote(...quote);
      },
      async saveBidPackage(...pkg) {
        await beforeWrite(++writes);
        return saveBidPackage(...pkg);
      },
    },
    draft,
  );
  // One line with one price for each firm: `save(1, 2, 3)` leaves quotes with the totals 1, 2 and
  // 3.
  const save = (...prices: number[]) => {
    const rows: BidPriceRow[] = [{ ...newPriceRow(3), name: "展板", prices }];
    return writer.save({ draft, rows, subjects, settings: app().settings, user: app().currentUser });
  };
  return { ...writer, save };
};

const pricesHeld = () => heldQuotes().map(({ totalAmount }) => totalAmount);

/** The package with a quote for each firm, and no other quotes. */
const expectWhole = (...prices: number[]) => {
  const quotes = heldQuotes();
  // Compares the whole list, so a leftover or doubled quote fails here too.
  expect(pricesHeld()).toEqual(prices);
  expect(heldPackage()).toMatchObject({ status: "priced", quotes: quotes.map(({ id }) => ({ quoteId: id })) });
  expect(new Set(quotes.map(({ code }) => code)).size).toBe(3);
};

/** Logging goes on beside the saves, and would meet what is planned for them. */
const logged = (count: number) =>
  expect.poll(() => held<AuditEntry>("audit_logs").filter(({ entity }) => entity === "quote")).toHaveLength(count);

beforeEach(async () => {
  // Clears the count of calls; otherwise codes taken in one case would be counted in the next.
  takeCode.mockReset();
  service = await startService();
  store = await openCloudStore(service, DEMO_ACCOUNTS.neighbour);
  await app().saveBidPackage(blank, null);
});
afterEach(async () => {
  app().logout();
  await service.close();
});

// The package with the ids of its quotes, three quotes, the package as it is then.
const WRITES = [1, 2, 3, 4, 5];

// Five writes, each cut off before or after storing, make ten cases.
test.each(WRITES.flatMap((write) => (["before", "after"] as const).map((drop) => [write, drop] as const)))(
  "a first save that breaks off at write %i, %s that was stored, is finished by the next one",
  async (broken, drop) => {
    const { save } = await openEditor(async (write) => {
      if (write !== broken) return;
      // Write 1 is the package, so before write 4 two quotes are stored and two log entries are
      // due; for write 1 the difference is -1 and becomes 0. Without this wait a late log entry
      // could use up the answer planned for the save.
      await logged(Math.max(0, write - 2));
      service.answerNext({ path: "/sync/push", drop });
    });
    await expect(save(1, 2, 3)).rejects.toThrow();
    const written = heldQuotes().map(({ id, code }) => ({ id, code }));
    await reachAgain();
    // The user has typed on.
    await save(1, 5, 6);
    expectWhole(1, 5, 6);
    // Quotes that the broken save left must keep id and code. The empty objects match anything:
    // with two written, the third place is open.
    expect(heldQuotes()).toMatchObject([...written, {}, {}, {}].slice(0, 3));
    // Three codes over both saves: the second takes none anew for a quote that already has one.
    expect(takeCode).toHaveBeenCalledTimes(3);
  },
);

test("of two computers that save a new package only one goes on, until its user decides", async () => {
  const mine = await openEditor();
  const theirs = await openEditor();
  await theirs.save(1, 2, 3);
  // This editor was opened before the other one saved, so its copy is out of date, and the refusal
  // must leave the stored prices alone.
  await expect(mine.save(4, 5, 6)).rejects.toMatchObject({ reason: "changed" });
  expectWhole(1, 2, 3);
  mine.acceptNewest();
  await mine.save(4, 5, 6);
  expectWhole(4, 5, 6);
  // Having saved successfully before does not help: the other editor has stored a newer version
  // since.
  await expect(theirs.save(7, 8, 9)).rejects.toMatchObject({ reason: "changed" });
  expectWhole(4, 5, 6);
});

test("whoever opens a package while its quotes are being written comes to the same quotes", async () => {
  const { save } = await openEditor(async (write) => {
    // By write 2 the package is stored, but none of its quotes. The second editor saves everything
    // in this gap, and the first then goes on with a write that has been overtaken. The inner
    // editor has its own count and no hook, so this does not repeat itself.
    if (write === 2) await (await openEditor()).save(4, 5, 6);
  });
  await expect(save(1, 2, 3)).rejects.toMatchObject({ reason: "changed" });
  expectWhole(4, 5, 6);
});

test("so do two computers without a line, also for quotes that were deleted", async () => {
  const { createPackageWriter } = await import("./packageWriter");
  // Plays one computer without a connection and returns the quote ids in the order of writing. Two
  // calls share no stored quotes, so equal ids must follow from the package given.
  const storeAlone = async (pkg: BidPackage) => {
    const ids: string[] = [];
    // Knows only the package. Any quote that the package names is therefore not found and counts
    // as deleted.
    const latest = (_: string, id: string) => (id === pkg.id ? pkg : undefined);
    const alone = {
      ...{ latest: latest as AppStore["latest"], toast: () => {}, generateCode: async () => "BJ1" },
      retrySync: async () => false,
      saveQuote: async ({ id }: Quote) => void ids.push(id),
      saveBidPackage: async (given: BidPackage) => given,
    };
    const rows = [{ ...newPriceRow(3), name: "展板", prices: [1, 2, 3] }];
    const { settings, currentUser: user } = app();
    await createPackageWriter(alone, pkg).save({ draft: pkg, rows, subjects, settings, user });
    return ids;
  };
  const ids = await storeAlone(blank);
  expect(ids).toEqual(await storeAlone(blank));
  const priced: BidPackage = {
    ...{ ...blank, status: "priced" },
    quotes: blank.quotes.map((slot, index) => ({ ...slot, quoteId: ids[index] ?? "" })),
  };
  const successors = await storeAlone(priced);
  expect(successors).toEqual(await storeAlone(priced));
  // Three first ids and three successors, all different: a successor does not take the id of the
  // deleted quote.
  expect(new Set([...ids, ...successors]).size).toBe(6);
});

test("a change that this computer has not heard of is not overwritten either", async () => {
  const { save } = await openEditor();
  await save(1, 2, 3);
  const [, second] = heldQuotes();
  if (second) changeElsewhere("quotes", { ...second, remark: "电话里说过" });
  await expect(save(4, 5, 6)).rejects.toMatchObject({ reason: "changed" });
  // The total is still 2, from the first save, so the refused one did not touch this quote.
  expect(heldQuotes()[1]).toMatchObject({ remark: "电话里说过", totalAmount: 2 });
});

test("a quote that has not arrived here yet is not taken for a deleted one", async () => {
  const mine = await openEditor();
  const quotes = blank.quotes.map((slot, index) => ({ ...slot, quoteId: `qt_${index}` }));
  for (const { quoteId: id } of quotes) changeElsewhere("quotes", quote({ id, code: id }));
  changeElsewhere("bid_packages", { ...blank, status: "priced", quotes });
  // The first refusal brings the package, a second one its quotes, unless they have come by themselves meanwhile.
  await expect(mine.save(4, 5, 6)).rejects.toMatchObject({ reason: "changed" });
  mine.acceptNewest();
  // The retry may succeed at once or be refused a second time; both are accepted. Exactly three
  // quotes must remain, and successors made by mistake would raise that number.
  await mine.save(4, 5, 6).catch((refusal) => {
    expect(refusal).toMatchObject({ reason: "changed" });
    mine.acceptNewest();
    return mine.save(4, 5, 6);
  });
  expectWhole(4, 5, 6);
});

test("a quote that was deleted gets a successor, a deleted package too", async () => {
  const { save } = await openEditor();
  await save(1, 2, 3);
  const [, second] = heldQuotes();
  await app().deleteQuote(second?.id ?? "");
  await save(4, 5, 6);
  expectWhole(4, 5, 6);
  expect(heldQuotes()[1]?.id).not.toBe(second?.id);

  for (const { id } of heldQuotes()) await app().deleteQuote(id);
  await app().deleteBidPackage(blank.id);
  // The first attempt only reports the deletion. The same call once more stores the package and
  // its quotes anew, with no `acceptNewest` in between.
  await expect(save(7, 8, 9)).rejects.toMatchObject({ reason: "deleted" });
  await save(7, 8, 9);
  expectWhole(7, 8, 9);
});
