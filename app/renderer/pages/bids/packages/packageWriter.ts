import { nowDateTime } from "../../../core/basics/dates";
import { newId } from "../../../core/basics/ids";
import type { BidPackage, BidQuoteSlot, BidSubject } from "../../../core/records/bids";
import type { DateText } from "../../../core/records/common";
import type { Quote } from "../../../core/records/quote";
import type { Settings } from "../../../core/records/settings";
import type { User } from "../../../core/records/user";
import type { AppStore } from "../../../state/appStore";
import { assertUnchanged, COUNTERS, isSameContent } from "../../../state/recordEdits";
import { RefusedChange, UnknownOutcome } from "../../../state/refusedChange";
import { describeOwnChanges } from "./ownChanges";
import { type BidPriceRow, rowsFromSlotQuotes } from "./priceRows";
import { buildSlotQuote, completeIssuer, packageDate } from "./slotQuote";

type Store = Pick<AppStore, "latest" | "toast" | "retrySync" | "generateCode" | "saveQuote" | "saveBidPackage">;

export interface PackageSave {
  /** The package as typed; its slots are the writer's. */
  draft: BidPackage;
  rows: readonly BidPriceRow[];
  subjects: readonly BidSubject[];
  settings: Pick<Settings, "quotePrefix" | "quoteTerms">;
  user: Pick<User, "id" | "name"> | null;
}

/** A quote that was changed by itself, and what of that a save would take back. */
export interface LostChanges {
  quote: Quote;
  changes: string[];
}

export interface SavedPackage {
  pkg: BidPackage;
  /** One for each slot, in their order. */
  quotes: Quote[];
}

/**
 * Stores one package with the quotes of its firms, for as long as it is open in its editor. It knows the records as the
 * editor was opened with them, so that nothing is saved over what another computer has changed, and it keeps the numbers
 * of quotes to come: a save that breaks off anywhere can be repeated and doubles nothing.
 */
export function createPackageWriter(store: Store, opened: BidPackage) {
  let pkg = opened;
  /** The package was deleted elsewhere: the next save stores it as another one. */
  let isGone = false;
  let quotes = new Map<string, Quote>();
  /** Of the quotes to come, one for each slot. */
  const codes: string[] = [];
  /** A write whose answer was lost. It may have arrived, so it is repeated as it was before anything else is written. */
  let unsure: (() => Promise<void>) | undefined;

  const readQuotes = () => {
    const stored = pkg.quotes
      .map(({ quoteId }) => store.latest("quotes", quoteId))
      .filter((quote) => quote !== undefined);
    quotes = new Map(stored.map((quote) => [quote.id, quote]));
  };
  readQuotes();

  const write = async (work: () => Promise<void>) => {
    unsure = undefined;
    try {
      await work();
    } catch (error) {
      if (error instanceof UnknownOutcome) unsure = work;
      throw error;
    }
  };
  const writePackage = (next: BidPackage) =>
    write(async () => {
      pkg = await store.saveBidPackage(next, isGone ? null : pkg);
      isGone = false;
    });
  const writeQuote = (quote: Quote, slot: number) =>
    write(async () => {
      await store.saveQuote(quote, quotes.get(quote.id) ?? null);
      quotes.set(quote.id, store.latest("quotes", quote.id) ?? quote);
      codes[slot] = "";
    });

  /** In a draft it may not be written yet. */
  const isGoneQuote = ({ quoteId }: BidQuoteSlot) =>
    quoteId !== "" && !store.latest("quotes", quoteId) && (pkg.status !== "draft" || quotes.has(quoteId));

  /**
   * Each slot with the id of its quote: a new one where there is none, or none any more. Computers that store the package
   * without having heard of each other come to the same ids, or some of their quotes would belong to no package.
   */
  const linkSlots = () =>
    pkg.quotes.map((slot, index) => {
      const { quoteId } = slot;
      if (!quoteId) return { ...slot, quoteId: `qt_${pkg.id.slice(pkg.id.indexOf("_") + 1)}_${index}` };
      return isGoneQuote(slot) ? { ...slot, quoteId: `${quoteId}r` } : slot;
    });

  const takeCode = async (slot: number, prefix: string, date: DateText) => {
    codes[slot] ||= await store.generateCode(prefix, date);
    return codes[slot];
  };

  const storeAll = async ({ draft, rows, subjects, settings, user }: PackageSave): Promise<SavedPackage> => {
    if (unsure) await write(unsure);
    if (!isGone) assertUnchanged(store.toast, "bid_packages", store.latest("bid_packages", pkg.id), pkg);
    // Or not here yet: a refused save brings the newest package before its quotes.
    if (pkg.quotes.some(isGoneQuote)) await store.retrySync(true);
    const slots = linkSlots();
    // The package names its quotes before they are written. Whatever happens then, none is left that belongs nowhere,
    // and of two computers that save a new package only one goes on.
    if (slots.some(({ quoteId }, index) => quoteId !== pkg.quotes[index]?.quoteId)) {
      await writePackage({ ...pkg, quotes: slots, status: "draft" });
    }

    const next = { ...draft, id: pkg.id, quotes: slots.map((slot) => completeIssuer(slot, subjects)) };
    const saved: Quote[] = [];
    for (const [slot, { quoteId: id }] of next.quotes.entries()) {
      const existing = quotes.get(id);
      const code = existing?.code || (await takeCode(slot, settings.quotePrefix, packageDate(draft)));
      const now = nowDateTime();
      const quote = buildSlotQuote({
        pkg: next,
        slot,
        rows,
        existing,
        id,
        code,
        terms: settings.quoteTerms,
        user,
        now,
      });
      await writeQuote(quote, slot);
      saved.push(quotes.get(id) ?? quote);
    }
    await writePackage({ ...next, status: "priced" });
    return { pkg, quotes: saved };
  };

  return {
    /** The package as it is stored, as far as this editor knows. */
    stored: () => pkg,

    /** Whether something else is stored by now. While a write is in doubt, only the next save finds out. */
    isOutdated() {
      const latest = store.latest("bid_packages", pkg.id);
      if (unsure || !latest) return false;
      const isKnown = (one: object | undefined, other: object | undefined) =>
        one === other || isSameContent(one, other, COUNTERS);
      return (
        !isKnown(latest, pkg) ||
        pkg.quotes.some(({ quoteId }) => !isKnown(store.latest("quotes", quoteId), quotes.get(quoteId)))
      );
    },

    /** What a save of this would take back of the changes that were made in the quotes themselves. */
    findLostChanges({ draft, rows, settings, user }: PackageSave): LostChanges[] {
      const knownRows = rowsFromSlotQuotes(pkg.quotes, [...quotes.values()]);
      return pkg.quotes.flatMap(({ quoteId: id }, slot) => {
        const existing = quotes.get(id);
        if (!existing) return [];
        const build = (of: BidPackage, typed: readonly BidPriceRow[]) =>
          buildSlotQuote({
            ...{ pkg: of, slot, rows: typed, existing, id, code: existing.code },
            ...{ terms: settings.quoteTerms, user, now: existing.updatedAt },
          });
        // Without a day of its own, a package is offered on the day of each save.
        const known = build({ ...pkg, bidDate: pkg.bidDate || existing.date }, knownRows);
        const changes = describeOwnChanges({ stored: existing, known, next: build(draft, rows) });
        return changes.length > 0 ? [{ quote: existing, changes }] : [];
      });
    },

    async save(all: PackageSave): Promise<SavedPackage> {
      try {
        return await storeAll(all);
      } catch (error) {
        const isDeleted = error instanceof RefusedChange && error.reason === "deleted";
        if (isDeleted && !store.latest("bid_packages", pkg.id)) {
          const left = pkg.quotes.map((slot) =>
            store.latest("quotes", slot.quoteId) ? slot : { ...slot, quoteId: "" },
          );
          pkg = { ...pkg, id: newId("bj"), quotes: left };
          isGone = true;
        }
        throw error;
      }
    },

    /** After its papers have been saved as a file. */
    markExported: () => writePackage({ ...pkg, status: "exported" }),

    /** What another computer has stored meanwhile may be overwritten: the user has said so. */
    acceptNewest() {
      pkg = store.latest("bid_packages", pkg.id) ?? pkg;
      readQuotes();
    },
  };
}
