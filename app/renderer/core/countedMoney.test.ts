/*
 * Checks what a new, edited or deleted record of money does to an account whose balance somebody
 * has counted. Records go through findCountedChange, which gives either one usual outcome or a
 * choice between two, and outcomeBy picks one by the answer. An outcome holds the record to store,
 * what moves the account, and what keepBalance must take out of the opening balance instead. Tests
 * that take several steps carry the returned record on, because later changes are judged by what
 * it remembers. The last test covers money for which no real account was chosen.
 */
import { expect, test } from "vitest";
import { withPayday } from "./bookings";
import { accountBalances } from "./cashFlow";
import {
  type CountedChange,
  countOfDay,
  entriesOf,
  findCountedChange,
  isCounted,
  keepBalance,
  type MoneyRecord,
  outcomeBy,
  refuseUnassigned,
} from "./countedMoney";
import { bookPayment } from "./payments";
import { splitPayments } from "./purchasing";
import type { Expense } from "./records/money";
import type { Order } from "./records/order";
import type { Purchase } from "./records/purchasing";
import { prepay } from "./records/samples/customer";
import { account, expense, income } from "./records/samples/money";
import { order, payment, refund } from "./records/samples/order";
import { purchase } from "./records/samples/purchasing";
import { IMPORT_PAYMENT_NOTE, UNASSIGNED_ACCOUNT_ID } from "./vocabulary";

/**
 * Counted on 1 March at 10:00 with 500.00 in it. Money from before that moment is part of the
 * 500.00 and must not move the drawer a second time.
 */
const drawer = account({
  id: "drawer",
  openingBalance: 500,
  openingDate: "2025-03-01",
  updatedAt: "2025-03-01 10:00:00",
});
/**
 * The order matters: the last test cuts this list down to its first entry, the unassigned account.
 */
const accounts = [account({ id: UNASSIGNED_ACCOUNT_ID }), drawer, account({ id: "new" })];

/** 100.00 that went through the drawer, and what an edit makes of it. */
interface Kind {
  /**
   * The date is the day that the record is for, and createdAt is when it was typed in. The gap
   * between the two is what makes a record doubtful.
   */
  enter: (date: string, createdAt: string) => MoneyRecord;
  /**
   * The record is typed never so that edits for different kinds of record fit one interface.
   * Callers therefore have to cast what they pass.
   */
  edit: (record: never, fields: { date?: string; amount?: number }) => MoneyRecord;
  /**
   * 1 where the money goes into the drawer, -1 where it goes out. The tables give amounts without
   * a sign, and the tests multiply them by this.
   */
  sign: 1 | -1;
}

/**
 * Shared by expenses and incomes, so that 100.00 is the sum in the stories of both.
 */
const booking = { amount: 100, accountId: "drawer" };
const KINDS: Record<string, Kind> = {
  expense: {
    enter: (date, createdAt) => expense({ ...booking, date, createdAt }),
    edit: (record: MoneyRecord, fields) => ({ ...record, ...fields }) as MoneyRecord,
    sign: -1,
  },
  income: {
    enter: (date, createdAt) => income({ ...booking, date, createdAt }),
    edit: (record: MoneyRecord, fields) => ({ ...record, ...fields }) as MoneyRecord,
    sign: 1,
  },
  purchase: {
    enter: (date, createdAt) => purchase({ totalAmount: 100, paidAmount: 100, accountId: "drawer", date, createdAt }),
    // A field that is not given keeps the value of the record. The payments are split anew from
    // the edited purchase and the one before it, since a changed sum or day alone would leave them
    // as they were.
    edit: (record: ReturnType<typeof purchase>, { date = record.date, amount = record.paidAmount }) => {
      const edited = { ...record, date, paidAmount: amount };
      return { ...edited, payments: splitPayments(edited, record) };
    },
    sign: -1,
  },
  order: {
    enter: (businessDate, createdAt) => {
      // The payment gets the day on which the order was entered, not its business date. An order
      // of February that is entered on 4 March thus arrives with a payment of 4 March.
      const payments = [payment({ amount: 100, accountId: "drawer", date: createdAt.slice(0, 10), createdAt })];
      return order({ receivedAmount: 100, accountId: "drawer", businessDate, createdAt, payments });
    },
    // Only the order's own fields change here; its payments are passed on as stored, still 100.00
    // when 80.00 is received.
    edit: (record: Order, { date = record.businessDate, amount = record.receivedAmount }) => ({
      ...record,
      businessDate: date,
      receivedAmount: amount,
    }),
    sign: 1,
  },
};

/**
 * "before" means that the money was already reckoned in when the account was counted, "since" that
 * it has moved after that.
 */
type Answer = "before" | "since";
/** What is done, the answer where the user is asked, and what the record has put into the drawer by then. */
type Step = [deed: string, Answer | undefined, held: number];

/**
 * Lies before the drawer's opening date of 1 March, so a record of this day may be part of the
 * 500.00.
 */
const OLD = "2025-02-20";
/**
 * The first step enters the record, and later ones edit or delete it. A deed is a new date, "80"
 * for a lower amount, "delete", or "known" for a record that the count had taken in. The last
 * number is the total held after the step, not the change: 100 followed by 80 means that 20.00
 * left again.
 */
const STORIES: Record<string, Step[]> = {
  "was in the books when the drawer was counted": [
    ["known", undefined, 0],
    ["80", undefined, 0],
    ["delete", undefined, 0],
  ],
  "was forgotten then": [
    [OLD, "before", 0],
    ["80", undefined, 0],
    ["2025-02-21", undefined, 0],
    ["delete", undefined, 0],
  ],
  "belongs to an old bill that is paid now": [
    [OLD, "since", 100],
    ["80", undefined, 80],
    ["2025-02-21", undefined, 80],
    ["delete", undefined, 0],
  ],
  "is today's": [
    ["2025-03-04", undefined, 100],
    ["2025-03-01", undefined, 100],
    ["80", undefined, 80],
    ["delete", undefined, 0],
  ],
  "was forgotten, and first entered as today's": [
    ["2025-03-04", undefined, 100],
    [OLD, "before", 0],
    ["delete", undefined, 0],
  ],
  "is today's, for something of last month": [
    ["2025-03-04", undefined, 100],
    [OLD, "since", 100],
    ["delete", undefined, 0],
  ],
  "is today's, and first entered as forgotten": [
    [OLD, "before", 0],
    ["2025-03-04", "since", 100],
    ["delete", undefined, 0],
  ],
  "was known, for something of this month": [
    ["known", undefined, 0],
    ["2025-03-04", "before", 0],
    ["80", undefined, 0],
    ["delete", undefined, 0],
  ],
};

/**
 * Where the only question is whether a smaller sum was right from the start, the stories give no
 * answer, and it is taken as yes. That is why "80" after a known record leaves the total at 0.
 */
const outcomeOf = (change: CountedChange<MoneyRecord | undefined>, answer?: Answer) =>
  outcomeBy(change, answer === "before" || Boolean(change.either?.isLowered));
/** Whether more is asked than whether a smaller sum was right from the start. */
const isAsked = ({ either }: CountedChange<MoneyRecord | undefined>) => either !== undefined && !either.isLowered;

// Runs the eight stories for each of the four kinds, 32 cases, so that a rule cannot hold for
// expenses and fail for orders.
test.each(Object.keys(STORIES).flatMap((story) => Object.keys(KINDS).map((kind) => [kind, story] as const)))(
  "the money of an %s that %s leaves the drawer right",
  (name, story) => {
    const kind = KINDS[name] as Kind;
    // Both parts are carried from step to step: the drawer with its corrected opening balance, and
    // the record as the last outcome returned it.
    let held: { drawer: typeof drawer; record: MoneyRecord | undefined } = { drawer, record: undefined };
    // Tells how far the drawer is from the 500.00 that were counted. For a known income the
    // opening balance is 400.00 and the record adds 100.00, which gives 500 - 500 = 0.
    const balance = () => {
      // No accounts are passed, so no count plays a part, and the entries of the stored record are
      // summed up as they stand.
      const entries = findCountedChange(undefined, held.record, []).usual.all.get("drawer") ?? 0;
      return accountBalances([held.drawer], [])[0]!.balance + entries - 500;
    };
    for (const [deed, answer, expected] of STORIES[story] ?? []) {
      if (deed === "known") {
        // keepBalance subtracts the signed sum from the opening balance: 400.00 for a known
        // income, 600.00 for a known expense. Together with the record, both come to the counted
        // 500.00.
        held = { drawer: keepBalance(drawer, kind.sign * 100), record: kind.enter(OLD, `${OLD} 09:00:00`) };
      } else {
        const fields = deed === "80" ? { amount: 80 } : { date: deed };
        // A function, because only the first step has a deed that is a date for certain. What is
        // entered gets a time three days after the count.
        const entered = () => kind.enter(deed, "2025-03-04 09:00:00");
        const next = held.record ? kind.edit(held.record as never, fields) : entered();
        // A deletion is a change to undefined. The drawer must be the one from the step before, or
        // an earlier correction of its opening balance would be lost.
        const change = findCountedChange(held.record, deed === "delete" ? undefined : next, [held.drawer]);
        // The deed stands on both sides so that a failure shows the step at which it happened.
        expect([deed, isAsked(change)]).toEqual([deed, answer !== undefined]);
        const { record, kept } = outcomeOf(change, answer);
        // The outcome's record is kept and not the edited one, since it can carry the answer. In
        // the story of the forgotten money, the move to 21 February is not asked about again.
        held = { drawer: keepBalance(held.drawer, kept.get("drawer") ?? 0), record };
      }
      // The end turns -0 into 0: for money that goes out, -1 * 0 is -0, which toEqual tells apart
      // from 0.
      expect([deed, balance()]).toEqual([deed, kind.sign * expected || 0]);
    }
  },
);

/**
 * An order paid 19 days before the count; its 200.00 is part of the 500.00.
 */
const paid = order({ receivedAmount: 200, businessDate: "2025-02-10", accountId: "drawer" });
const without = { ...paid, accountId: "" };
/**
 * The same order as a debt, imported two days before the count, so that the books knew of it as
 * unpaid.
 */
const owed = { ...paid, receivedAmount: 0, totalAmount: 200, unpaidAmount: 200, importedAt: "2025-02-27 09:00" };
/**
 * Both the day and the time of entry lie after the count, which leaves no doubt about such money.
 */
const later = { date: "2025-03-05", createdAt: "2025-03-05 10:00:00" };
const collected = { ...owed, receivedAmount: 200, payments: [payment({ amount: 200, ...later })] };
const laterMoney = payment({ id: "p2", amount: 80, accountId: "drawer", ...later });
/**
 * Paid in two parts, 200.00 before the count and 80.00 after it. Deleting the order takes only the
 * 80.00 out of the drawer. Lowering it from 280.00 to 150.00 does the same, and the other 50.00
 * comes off the old money.
 */
const both = { ...paid, receivedAmount: 280, payments: [payment({ amount: 200, date: "2025-02-10" }), laterMoney] };
const since = { ...without, payments: [payment({ amount: 200, accountId: "", ...later })] };
/**
 * Dated on the day of the count and entered an hour after it.
 */
const topUp = prepay({ amount: 200, date: "2025-03-01", accountId: "drawer", createdAt: "2025-03-01 11:00:00" });
/**
 * For February but entered on 4 March, and booked on the account "new". Moving it to the drawer
 * raises the question that it would have raised there at first.
 */
const rent = expense({ amount: 1200, date: "2025-02-28", accountId: "new", createdAt: "2025-03-04 09:00:00" });

// The number is what the drawer moves by at once. "asked" stands for a change that the record
// alone cannot decide.
test.each<[string, MoneyRecord | undefined, MoneyRecord | undefined, number | "asked"]>([
  ["an old debt that is collected", owed, collected, 200],
  [
    "an old payment that is entered with its day",
    owed,
    { ...collected, payments: [payment({ amount: 200, date: "2025-02-20" })] },
    0,
  ],
  ["old money that lay on no account", without, paid, 0],
  ["later money that lay on no account", since, { ...since, accountId: "drawer" }, 200],
  ["an order that was paid before and after, deleted", both, undefined, -80],
  ["the same, made cheaper", both, { ...both, receivedAmount: 150 }, -80],
  ["an old order that goes to an account which nobody counted", paid, { ...paid, accountId: "new" }, 0],
  ["an old bill that was booked on the wrong account", rent, { ...rent, accountId: "drawer" }, "asked"],
  [
    "an old bill that is paid now",
    { ...rent, accountId: "drawer", settled: false },
    { ...rent, accountId: "drawer", paidOn: "2025-03-06" },
    -1200,
  ],
  ["a top-up of the day of the count", undefined, topUp, 200],
  ["an older one that is entered on that day", undefined, { ...topUp, date: "2025-02-26" }, "asked"],
  ["a top-up of the next", undefined, { ...topUp, date: "2025-03-02" }, 200],
  ["money paid back on that day", undefined, { ...topUp, kind: "refund" }, -200],
  ["an expense of that day", undefined, { ...rent, date: "2025-03-01", accountId: "drawer" }, -1200],
  ["what was left before the books began", undefined, { ...topUp, opening: true }, 0],
])("%s changes the drawer as it should", (_, before, after, amount) => {
  // Where nothing has to be asked, the usual outcome holds. An account that does not move has no
  // entry in the map, hence the 0.
  const { usual, either } = findCountedChange(before, after, accounts);
  expect(either ? "asked" : (usual.moved.get("drawer") ?? 0)).toBe(amount);
});

// At 20:00 the drawer was counted, and its balance typed: the books up to then are settled, right or wrong.
const inTheEvening = "2025-03-04 20:00:00";
/**
 * Unlike the first drawer, this one has a countedAt, so that the time decides within 4 March: an
 * entry of 09:00 is part of the balance, and one of 21:00 is not.
 */
const typed = { ...drawer, openingDate: "2025-03-04", updatedAt: inTheEvening, countedAt: inTheEvening };
/**
 * A deed can now have a time after its date. Both belong to different things: the date is the
 * record's day, and the time is when it was entered on 4 March.
 */
const EVENING: Record<string, Step[]> = {
  "was entered in the morning and corrected in the evening": [
    ["2025-03-04 09:00", undefined, 0],
    ["80", undefined, 0],
    ["2025-03-03", undefined, 0],
    ["delete", undefined, 0],
  ],
  "was entered in the evening": [
    ["2025-03-04 21:00", undefined, 100],
    ["80", undefined, 80],
    ["delete", undefined, 0],
  ],
  "was forgotten yesterday": [
    ["2025-03-03 21:00", "before", 0],
    ["80", undefined, 0],
    ["delete", undefined, 0],
  ],
  "was owed yesterday and paid in the evening": [
    ["2025-03-03 21:00", "since", 100],
    ["80", undefined, 80],
    ["delete", undefined, 0],
  ],
};

test.each(Object.keys(EVENING).flatMap((story) => Object.keys(KINDS).map((kind) => [kind, story] as const)))(
  "on the day of the count, the money of an %s that %s leaves the drawer right",
  (name, story) => {
    const kind = KINDS[name] as Kind;
    // Adds up the movements instead of working out a balance, so the opening balance plays no part
    // in this test.
    let [held, moved]: [MoneyRecord | undefined, number] = [undefined, 0];
    for (const [deed, answer, expected] of EVENING[story] ?? []) {
      // A deed without a time, such as "80" or "delete", leaves the time undefined. That does no
      // harm, since only the first step of a story uses it.
      const [date = "", time] = deed.split(" ");
      const fields = deed === "80" ? { amount: 80 } : { date };
      // "2025-03-03 21:00" gives a record for 3 March that was entered on 4 March at 21:00, an
      // hour after the count.
      const next = held ? kind.edit(held as never, fields) : kind.enter(date, `2025-03-04 ${time}:00`);
      // What was entered in the morning was in the books already.
      const isKnown = !held && time === "09:00";
      // Each step is measured against the same counted drawer, but against the record that the
      // step before has left.
      const change = findCountedChange(held, deed === "delete" ? undefined : next, [typed]);
      expect([deed, isAsked(change)]).toEqual([deed, answer !== undefined]);
      const outcome = outcomeOf(change, answer);
      held = outcome.record;
      // The movement of a record that the count had taken in is left out. Other steps add up: 100
      // on entry and -20 for "80" make 80, and the deletion brings it back to 0.
      moved += isKnown ? 0 : (outcome.moved.get("drawer") ?? 0);
      expect([deed, moved]).toEqual([deed, kind.sign * expected || 0]);
    }
  },
);

// Here the count itself found a difference to the books, and a record of the same day may explain
// it even though it was entered after 20:00.
test.each(["expense", "income", "purchase"])(
  "an %s that a count of the same day was wrong by is asked about",
  (name) => {
    const { enter, edit, sign } = KINDS[name] as Kind;
    // The difference has the sign of the record: 130.00 more than expected for an income, 130.00
    // less for money that goes out.
    const wrong = { ...typed, foundMore: sign * 130 };
    const late = enter("2025-03-04", "2025-03-04 21:00:00");
    const change = findCountedChange(undefined, late, [wrong]);
    // As new money the record moves the drawer by its whole sum and has nothing to do with the
    // difference.
    expect(outcomeOf(change, "since").moved).toEqual(new Map([["drawer", sign * 100]]));
    const { record, kept, moved } = outcomeOf(change, "before");
    // As money that was there at the count it moves nothing. The whole 100.00 goes into kept, by
    // which the opening balance is corrected.
    expect([kept, moved]).toEqual([new Map([["drawer", sign * 100]]), new Map()]);

    // Of the difference 30.00 are left, which the next one is too large for; and the first stays what it was.
    const kept30 = keepBalance(wrong, sign * 100);
    expect(isAsked(findCountedChange(undefined, late, [kept30]))).toBe(false);
    // Deleting or lowering the record that explained the difference must not move the drawer,
    // because its money was counted that evening.
    expect(findCountedChange(record, undefined, [kept30]).usual.moved).toEqual(new Map());
    expect(findCountedChange(record, edit(record as never, { amount: 80 }), [kept30]).usual.moved).toEqual(new Map());
  },
);

const morning = { date: "2025-03-04", createdAt: "2025-03-04 09:00:00" };
/**
 * The same day as in the morning, but entered an hour after the count. Only createdAt tells the
 * two apart.
 */
const night = { ...morning, createdAt: "2025-03-04 21:00:00" };
const sale = order({ receivedAmount: 0, businessDate: "2025-03-04 09:00", accountId: "drawer", ...morning });
const paper = purchase({ totalAmount: 100, accountId: "drawer", ...morning });
const paidPaper = { ...paper, paidAmount: 100 };
/**
 * Entered before the count but still owed, so the counted balance does not contain it.
 */
const wages = expense({ amount: 100, accountId: "drawer", ...morning, settled: false });
/**
 * The record keeps its entry time of 09:00; paidAt is what places the payment after the count.
 */
const paidWages = { ...wages, settled: true, paidOn: "2025-03-04", paidAt: night.createdAt };

// The kinds keep the time of a payment in different places: an order in its payment, a purchase in
// what splitPayments makes of the time passed to it, and an expense in paidAt.
test.each<[string, MoneyRecord, MoneyRecord | undefined, number]>([
  [
    "an order",
    sale,
    { ...sale, receivedAmount: 100, payments: [payment({ amount: 100, accountId: "drawer", ...night })] },
    100,
  ],
  ["a purchase", paper, { ...paidPaper, payments: splitPayments(paidPaper, paper, night.createdAt) }, -100],
  ["an expense", wages, paidWages, -100],
])("what was owed at the count, and is paid on the same evening, moves the drawer: %s", (_, owes, pays, amount) => {
  // Without a second record this asks for a deletion.
  const movedBy = (before: MoneyRecord, after?: MoneyRecord) =>
    findCountedChange(before, after, [typed]).usual.moved.get("drawer");
  // Paying moves the drawer by the amount, and deleting the paid record must move it back by the
  // same.
  expect([movedBy(owes, pays), movedBy(pays as MoneyRecord)]).toEqual([amount, -amount]);
});

const nextDay = { date: "2025-03-05", createdAt: "2025-03-05 09:00:00" };
/** An order with one payment for each time at which 100.00 were entered. */
const paidOrder = (businessDate: string, createdAt: string, ...later: string[]) => {
  // The first payment is entered together with the order and the others later. Each takes its day
  // from its own time, and its place serves as id so that payments of one order stay apart.
  const payments = [createdAt, ...later].map((time, place) =>
    payment({ id: `${place}`, amount: 100, accountId: "drawer", date: time.slice(0, 10), createdAt: time }),
  );
  // The sum follows from the number of payments: one later time makes an order of 200.00 that is
  // fully paid.
  const total = 100 * payments.length;
  return order({ totalAmount: total, receivedAmount: total, accountId: "drawer", businessDate, createdAt, payments });
};
const ofMorning = paidOrder("2025-03-04 09:00", morning.createdAt);
/**
 * The morning's order with another 100.00 collected at the given time. The first payment is the
 * same as in ofMorning, so that only the second is new.
 */
const dearer = (at: string) => paidOrder("2025-03-04 09:00", morning.createdAt, at);
/**
 * A paid purchase without a list of payments, so nothing in it tells when its 100.00 was paid.
 */
const bought = { ...paidPaper, payments: undefined };
const dearPaper = { ...bought, totalAmount: 200, paidAmount: 200 };
const owedThen = order({
  accountId: "drawer",
  totalAmount: 100,
  unpaidAmount: 100,
  businessDate: "2025-03-04 09:00",
  ...morning,
});
/**
 * Dated on the day of the count but entered on the next morning. Whether the money was there at
 * 20:00 cannot be seen from it, so both answers must be possible.
 */
const ofYesterday = { ...nextDay, id: "new", amount: 100, accountId: "drawer", date: "2025-03-04" };
/**
 * 40.00 of 100.00 was paid with the order, which was entered on the day after the count.
 */
const partPaid = { ...owedThen, ...nextDay, receivedAmount: 40, unpaidAmount: 60 };
const restOfToday = payment({
  id: "new",
  amount: 60,
  accountId: "drawer",
  date: "2025-03-05",
  createdAt: "2025-03-05 11:00:00",
});
/**
 * Goes through the same booking as in the program. Only the 60.00 entered now may move the drawer;
 * the first 40.00 must not be taken for new money along with it.
 */
const restPaid = bookPayment(partPaid, restOfToday, null);
const forgotten = { amount: 100, accountId: "drawer", date: "2025-03-04" };

// What moves the drawer: where it is asked, for money that was there before the count and for money that came since.
test.each<[string, MoneyRecord | undefined, MoneyRecord, number | [before: number, since: number]]>([
  ["an order of now", undefined, paidOrder("2025-03-04 21:00", night.createdAt), 100],
  ["an order of the next day", undefined, paidOrder("2025-03-05 09:00", nextDay.createdAt), 100],
  ["an order taken in the minute of the count", undefined, paidOrder("2025-03-04 20:00", "2025-03-04 20:01:05"), 100],
  ["an expense of now", undefined, expense({ ...forgotten, createdAt: night.createdAt }), -100],
  ["an order with a time before the count", undefined, paidOrder("2025-03-04 05:00", night.createdAt), [0, 100]],
  ["one that is entered the next day", undefined, paidOrder("2025-03-04 05:00", nextDay.createdAt), [0, 100]],
  ["one from after the count", undefined, paidOrder("2025-03-04 21:00", nextDay.createdAt), 100],
  ["an expense of yesterday", undefined, expense({ ...forgotten, createdAt: nextDay.createdAt }), [0, -100]],
  ["an income of yesterday", undefined, income({ ...forgotten, createdAt: nextDay.createdAt }), [0, 100]],
  ["what is collected for an order that costs more now", ofMorning, dearer(night.createdAt), 100],
  ["the same, on the next day", ofMorning, dearer(nextDay.createdAt), 100],
  [
    "a debt that was paid yesterday",
    owedThen,
    { ...owedThen, receivedAmount: 100, payments: [payment(ofYesterday)] },
    [0, 100],
  ],
  ["the rest, of an order of yesterday whose first money has no entry", partPaid, restPaid, 60],
  ["a refund of yesterday", ofMorning, { ...ofMorning, refunds: [refund(ofYesterday)] }, [0, -100]],
  ["a debt that is paid", { ...ofMorning, unpaidAmount: 100 }, dearer(night.createdAt), 100],
  [
    "a purchase mended upwards",
    bought,
    { ...dearPaper, payments: splitPayments(dearPaper, bought, night.createdAt) },
    [0, -100],
  ],
])("after the evening's count, %s is asked about only where it may have been there", (_, before, after, moves) => {
  // The expected value is a pair where the change is asked about and a number where it is not, so
  // one comparison checks both the question and the sums.
  const change = findCountedChange(before, after, [typed]);
  const movedBy = ({ moved }: { moved: ReadonlyMap<string, number> }) => moved.get("drawer") ?? 0;
  // The answers are tried in the order of the pair: first as money from before the count, then as
  // money since.
  const outcomes = change.either ? (["before", "since"] as const).map((answer) => outcomeOf(change, answer)) : [];
  expect(change.either ? outcomes.map(movedBy) : movedBy(change.usual)).toEqual(moves);
  // Deleted later, it takes back just that.
  for (const outcome of change.either ? outcomes : [change.usual]) {
    // The record alone must remember which answer was given, as the deletion gets nothing else.
    // The end turns -0 into 0 for an outcome that had moved nothing.
    expect(movedBy(findCountedChange(outcome.record, undefined, [typed]).usual)).toBe(-movedBy(outcome) || 0);
  }
});

// A top-up is taken as paid when it is entered if its day is that of the opening balance. With an
// earlier day, it may have been paid then.
test.each([
  ["on the day on which the books begin: it is paid now", drawer, "2025-03-01", false],
  ["on the day of a count, where its time tells", typed, "2025-03-04", false],
  ["of another day", typed, "2025-03-03", true],
])("a top-up %s", (_, counted, date, isAsked) => {
  // 21:00 on the opening day lies after both counts, the one at 10:00 and the one at 20:00.
  const createdAt = `${counted.openingDate} 21:00:00`;
  const topUp = prepay({ amount: 100, accountId: "drawer", createdAt, date });
  const { usual, either } = findCountedChange(undefined, topUp, [counted]);
  expect(either !== undefined).toBe(isAsked);
  // With or without the question, money that came in now adds the full 100.00. Where it is asked,
  // staying is the outcome for that answer.
  expect((either?.staying ?? usual).moved.get("drawer")).toBe(100);
});

// The order is for 20 February and entered on 4 March at 21:00. It lies on no account at first, so
// there is nothing to ask yet.
test("an old order that is entered as paid was paid on its day, until somebody is asked about it", () => {
  const enter = { businessDate: "2025-02-20 10:00", receivedAmount: 45, createdAt: night.createdAt };
  const paidThen = order({ ...enter, accountId: "", payments: [payment({ amount: 45, accountId: "", ...night })] });
  // The payment comes in dated 4 March and is stored under 20 February, while its time of entry
  // stays. Without that time, nothing would show later that it was entered after the count.
  const { usual } = findCountedChange(undefined, paidThen, [typed]);
  const stored = usual.record as Order;
  expect(stored.payments).toMatchObject([{ date: "2025-02-20", createdAt: night.createdAt }]);
  const payments = stored.payments?.map((paid) => ({ ...paid, accountId: "drawer" }));
  // Giving the money its account brings up the question. From before the count it leaves the
  // drawer alone, and since then it adds 45.00.
  const change = findCountedChange(stored, { ...stored, accountId: "drawer", payments }, [typed]);
  const movedBy = (answer: Answer) => outcomeOf(change, answer).moved.get("drawer");
  expect([movedBy("before"), movedBy("since")]).toEqual([undefined, 45]);
});

test("what was paid with an order follows its corrected day, and not what was collected later", () => {
  const mistyped = paidOrder("2025-02-20 10:00", night.createdAt, "2025-03-05 12:00:00");
  const [paid, collected] = mistyped.payments ?? [];
  // Puts the first payment on the business date, as the test above shows for a stored order. The
  // second one was collected on 5 March.
  const stored = { ...mistyped, payments: [{ ...paid!, date: "2025-02-20" }, collected!] };
  const corrected = { ...stored, businessDate: "2025-03-04 10:00" };
  // The day of the order moves from 20 February to 4 March. The first payment shared the old day
  // and goes along; the second has a day of its own and must keep it.
  const { record } = findCountedChange(stored, corrected, [account({ id: "drawer" })]).usual;
  expect(record.payments?.map(({ date }) => date)).toEqual(["2025-03-04", "2025-03-05"]);
});

test("goods that were paid before the count and go back now bring money, unless their price was wrong", () => {
  // The purchase falls from 100.00 to 60.00 on the day after the count. Either goods went back and
  // 40.00 came in, or 60.00 was the right price all along.
  const returned = { ...paidPaper, totalAmount: 60, paidAmount: 60, updatedAt: nextDay.createdAt };
  const change = findCountedChange(paidPaper, returned, [typed]);
  const movedBy = (answer: Answer) => outcomeOf(change, answer).moved.get("drawer");
  expect([change.either?.isPaidBack, movedBy("since"), movedBy("before")]).toEqual([true, 40, undefined]);
  // Looks at the flows in the stored record, since the same 60.00 must read differently after each
  // answer.
  const flowsBy = (answer: Answer) =>
    entriesOf(outcomeOf(change, answer).record as Purchase).map(({ date, direction, amount }) => [
      date,
      direction,
      amount,
    ]);
  // A price that was mistyped leaves one payment of 60.00 on the first day, as if it had been
  // entered so.
  expect(flowsBy("before")).toEqual([[paidPaper.date, "out", 60]]);
  // A return leaves the 100.00 as it was paid and adds 40.00 coming in on the day of the change.
  // The balance is still 60.00 out, but spread over two days.
  expect(flowsBy("since")).toEqual([
    [paidPaper.date, "out", 100],
    [nextDay.date, "in", 40],
  ]);
  // To another account: nothing but a return can do that, and what the drawer had paid stays.
  const elsewhere = { ...returned, accountId: "new" };
  // The account changes along with the sum. The 40.00 goes to "new", and the drawer must not
  // appear among the movements at all.
  const payments = splitPayments(elsewhere, paidPaper);
  const { usual, either } = findCountedChange(paidPaper, { ...elsewhere, payments }, [typed, account({ id: "new" })]);
  expect([[...usual.moved], either]).toEqual([[["new", 40]], undefined]);
});

test("an expense that was paid before the count and taken for owed since is asked about when it is paid again", () => {
  const paid = expense({ amount: 100, accountId: "drawer", ...morning });
  // Switching the expense to unpaid is done against the record before it, so that withPayday can
  // see that it had been paid.
  const owes = withPayday({ ...paid, settled: false }, paid);
  const change = findCountedChange(owes, withPayday({ ...owes, settled: true }, owes), [typed]);
  const movedBy = (answer: Answer) => {
    // The chosen record passes through withPayday and is compared once more with the owed one. The
    // answer must survive both, or storing it would move the drawer by -100.00 even after
    // "before".
    const stored = withPayday(outcomeOf(change, answer).record as Expense, owes);
    return findCountedChange(owes, stored, [typed]).usual.moved.get("drawer");
  };
  expect([change.either !== undefined, movedBy("before"), movedBy("since")]).toEqual([true, undefined, -100]);
});

test("a balance that an older version has taken since is that of its day", () => {
  // updatedAt is now later than countedAt, so the time of the count no longer belongs to this
  // balance. The morning's expense then counts as a movement of the day, and deleting it gives
  // back 30.00.
  const again = { ...typed, openingBalance: 300, updatedAt: "2025-03-04 22:00:00" };
  const bought = expense({ amount: 30, accountId: "drawer", ...morning });
  const movedBy = (account: typeof drawer) => findCountedChange(bought, undefined, [account]).usual.moved.get("drawer");
  expect([movedBy(typed), movedBy(again)]).toEqual([undefined, 30]);
});

// On 2 March somebody enters what lay there on the last day of February: when it began, or what an import tells of its end.
const entered = "2025-03-02 10:00:00";
/**
 * Holds no time of a count. The 500.00 is what was there when 28 February began, so money of that
 * day comes on top.
 */
const atStart = { ...drawer, openingDate: "2025-02-28", updatedAt: entered };
/**
 * The same balance, but with the time that countOfDay gives for the day, which makes it what was
 * left at the end.
 */
const atEnd = { ...atStart, countedAt: countOfDay("2025-02-28", entered) };
const atEndByOlderVersion = { ...atStart, countedAt: "" };

test.each(Object.keys(KINDS))(
  "an %s of the day whose balance was entered later is asked about only where that is what was left",
  (name) => {
    const { enter, sign } = KINDS[name] as Kind;
    // Gives two numbers where the change is asked about and one where it is not. Multiplying by
    // the sign makes the result the same for money in and out.
    const movedBy = (date: string, balance: typeof drawer) => {
      const record = enter(date, "2025-03-02 11:00:00");
      const { usual, either } = findCountedChange(undefined, record, [balance]);
      const moved = either ? [either.following, either.staying] : [usual];
      return moved.map((outcome) => sign * (outcome.moved.get("drawer") ?? 0) || 0);
    };
    // One row for each day around the balance, and in it one column for each way in which the
    // balance can have been stored.
    const outcomes = ["2025-02-27", "2025-02-28", "2025-03-01"].map((date) =>
      [atStart, atEnd, atEndByOlderVersion].map((balance) => movedBy(date, balance)),
    );
    // Only the middle row differs between the columns. The day before is asked about in each, and
    // the day after moves the drawer by 100.00 in each.
    expect(outcomes).toEqual([
      [
        [0, 100],
        [0, 100],
        [0, 100],
      ],
      [[100], [0, 100], [0, 100]],
      [[100], [100], [100]],
    ]);
  },
);

test("the opening balance that was typed is known also where an older version has kept late money in it", () => {
  // The first call makes 600.00 of the 500.00, and then the field with the typed amount is
  // dropped. The second call lowers the balance to 570.00 and must still find the 500.00.
  const { typedOpening: _, ...kept } = keepBalance(drawer, -100);
  expect(keepBalance(kept, 30)).toMatchObject({ openingBalance: 570, typedOpening: { amount: 500 } });
});

// The last number is the part of the record that falls away when 100.00 becomes 80.00, with the
// sign of the record. The drawer moves the opposite way: 20.00 comes back from an expense.
test.each([
  ["an expense", expense(booking), -20],
  ["an income", income(booking), 20],
])("%s that is lowered after the count was wrong then, or a part of it goes back now", (_, known, back) => {
  const entered = { ...known, date: OLD, createdAt: `${OLD} 09:00:00` };
  const change = findCountedChange<MoneyRecord>(entered, { ...entered, amount: 80 }, accounts);
  // If 80.00 was right at the count, nothing moves. If not, the 20.00 goes back now.
  expect([true, false].map((wasBefore) => outcomeBy(change, wasBefore).moved.get("drawer"))).toEqual([
    undefined,
    -back,
  ]);
  // What went back stays so when the rest is deleted.
  const { record } = outcomeBy(change, false);
  // The remaining 80.00 was in the counted balance, so deleting it moves nothing, and the 20.00 is
  // not touched again.
  expect(findCountedChange(record, undefined, accounts).usual.moved.get("drawer")).toBeUndefined();
});

test("a late bill that was in the books at another count leaves what was counted then", () => {
  const late = { ...rent, accountId: "drawer" };
  // The balance was taken anew on 6 March, after the bill was entered on 4 March. The bill is then
  // part of it, and deleting it must not bring 1200.00 back.
  const again = { ...drawer, updatedAt: "2025-03-06 20:00:00" };
  const movedBy = (account: typeof drawer) => findCountedChange(late, undefined, [account]).usual.moved.get("drawer");
  expect([movedBy(drawer), movedBy(again)]).toEqual([1200, undefined]);
});

test("an account that held nothing when it was counted, or holds nothing since, counts like any other", () => {
  const empty = account({ openingDate: "2025-03-01" });
  expect(isCounted(empty)).toBe(false);
  // It is the presence of keptMoney that counts, even at 0. Checking for an amount other than zero
  // would take this account for one that nobody has counted.
  expect(isCounted({ ...empty, keptMoney: 0 })).toBe(true);
  // 50.00 less 50.00 leaves an opening balance of 0, and the account must still be known as
  // counted.
  const emptied = keepBalance({ ...empty, openingBalance: 50 }, 50);
  expect(emptied.openingBalance).toBe(0);
  expect(isCounted(emptied)).toBe(true);
});

// The drawer was counted at 10:00.
test.each([
  ["after the count", { createdAt: "2025-03-01 11:00:00" }, false],
  ["before it", { createdAt: "2025-03-01 09:00:00" }, true],
  ["on that day, but entered later", { createdAt: "2025-03-02 09:00:00" }, true],
  ["in the imported books", { createdAt: "2025-03-01 12:00", note: IMPORT_PAYMENT_NOTE }, true],
])("an old order's payment on the day of the count, %s", (_, fields, isCounted) => {
  // The day is the same in these rows; what decides is the time of entry, or the note that marks a
  // payment from imported books.
  const payments = [payment({ amount: 50, accountId: "drawer", ...fields })];
  const old = { ...owed, importedAt: "2025-03-01 08:00", receivedAmount: 50, payments };
  // Lowering the order from 50.00 to 40.00 shows where its money belongs: kept names the drawer
  // only if the payment was part of the count.
  expect(findCountedChange(old, { ...old, receivedAmount: 40 }, accounts).usual.kept.has("drawer")).toBe(isCounted);
});

test("a balance under a mistyped year takes no money that came in after it was entered", () => {
  // The order of 2 March 2025 lies before this opening date but after 1 March 2025, when the
  // balance was entered. It therefore counts as new and adds its 50.00.
  const mistyped = { ...drawer, openingDate: "2026-12-31" };
  const sold = order({ receivedAmount: 50, accountId: "drawer", businessDate: "2025-03-02 10:00" });
  expect(findCountedChange(undefined, sold, [mistyped]).usual.moved).toEqual(new Map([["drawer", 50]]));
});

const onNone = order({ receivedAmount: 95 });
const back = refund({ amount: 20 });
// What is refused is money that newly moves on no account, or is taken off a real one. Old money
// there may still be corrected or given its account.
test.each<[string, MoneyRecord | undefined, MoneyRecord, boolean]>([
  ["cash", undefined, onNone, true],
  ["cash that lay in the drawer", order({ receivedAmount: 95, accountId: "drawer" }), onNone, true],
  ["what collects old money, chosen by hand", undefined, { ...onNone, accountId: UNASSIGNED_ACCOUNT_ID }, true],
  ["what goes back to a customer", onNone, { ...onNone, refunds: [back] }, true],
  ["what a supplier gets", undefined, purchase({ paidAmount: 30 }), true],
  ["a debt", undefined, order({ unpaidAmount: 95 }), false],
  ["prepaid money", undefined, order({ receivedAmount: 95, prepayAmount: 95 }), false],
  ["old money, corrected", onNone, { ...onNone, receivedAmount: 90 }, false],
  ["old money that gets its account", onNone, { ...onNone, accountId: "drawer" }, false],
])("money needs one of the shop's accounts: %s", (_, before, after, isRefused) => {
  // A text that is not empty is the refusal, an empty one lets the change through.
  expect(refuseUnassigned(before, after, accounts) !== "").toBe(isRefused);
  // With nothing but the unassigned account there is no other to choose, so the same changes must
  // all go through.
  expect(refuseUnassigned(before, after, accounts.slice(0, 1))).toBe("");
});
