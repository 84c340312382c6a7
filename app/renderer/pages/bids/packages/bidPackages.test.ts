/*
 * Tests the logic behind bid packages, from matching stored quotes into rows and building a firm's
 * quote to comparing prices, the checks before export, new packages and the editor's form. The
 * tests share three complete firms and one package that asks all of them; each case changes a copy
 * of these and compares the outcome. The fixtures must give no findings by themselves, or the
 * expected lists of the checks no longer hold.
 */
import { expect, test } from "vitest";
import { buildQuoteIssuer } from "../../../core/bids/bidSubjects";
import type { BidContract, BidPackage } from "../../../core/records/bids";
import type { Quote, QuoteItem } from "../../../core/records/quote";
import { bidCertificate, bidPackage, bidSubject } from "../../../core/records/samples/bids";
import { quote, quoteItem } from "../../../core/records/samples/quote";
import { newBidContract } from "../../../documents/bids/contracts";
import { checkBidPackage } from "./bidChecks";
import { overNewerCopy } from "./editor/newerCopy";
import { afterSave, findMistake, isUnsaved, withContracts } from "./editor/packageForm";
import { describeOwnChanges } from "./ownChanges";
import { nextBidPackageCode, usualSubjects, withSlots } from "./packageList";
import { comparePrices, priceCompareText } from "./priceCompare";
import { type BidPriceRow, newPriceRow, rowsFromSlotQuotes, slotTotal } from "./priceRows";
import { buildSlotQuote, completeIssuer } from "./slotQuote";

/**
 * Handed to the checks as the current day, so that the certificates' dates are not judged by the
 * real one.
 */
const TODAY = "2026-03-01";

/**
 * One pictured certificate of each kind that the checks look for.
 */
const certs = (["license", "legalId", "accountPermit"] as const).map((kind) =>
  bidCertificate({ id: kind, kind, imageId: `img_${kind}` }),
);
/**
 * The bank accounts differ by id on purpose: equal ones would make the firms count as one owner.
 */
const subjects = ["a", "b", "c"].map((id) =>
  bidSubject({
    ...{ id, name: `${id}店`, legalName: `${id}公司`, address: "星湖街 1 号", phone: "0512-1", certs },
    ...{ bankName: "农商行", bankAccount: `6222-${id}` },
  }),
);
/**
 * The default is there for the type; the list always has a first firm.
 */
const [first = bidSubject()] = subjects;
const pkg = withSlots(bidPackage({ subjectIds: ["a", "b", "c"], bidDate: TODAY }), subjects);

/**
 * Takes one price for each firm, in the order of the slots.
 */
const row = (name: string, qty: number, ...prices: number[]): BidPriceRow => ({
  ...newPriceRow(prices.length),
  ...{ name, qty, prices },
});

// Rows

const lines = (...texts: string[]) =>
  texts.map((text) => {
    // "展板 4 7" is a name, a price and a quantity; left out, the price is 0 and the quantity 1. The
    // whole text is also the line's id, which shows later from which quote a line came.
    const [name = "", price = "0", qty = "1"] = text.split(" ");
    return quoteItem({ id: text, name, qty: Number(qty), price: Number(price) });
  });

// Each expected text is a name followed by the prices of a and b. With equally many lines the
// place decides, so 展板(大) fills the row of 展板. With a line fewer the name decides, and 海报, which b
// no longer has, gets 0.
test.each<[string, Record<string, string[]>, string[]]>([
  [
    "by place, whatever they are called",
    { a: ["展板 1", "海报 2"], b: ["展板(大) 3", "海报 4"] },
    ["展板 1 3", "海报 2 4"],
  ],
  [
    "by name once a line is gone",
    { a: ["展板 1", "海报 2", "名片 3"], b: ["展板 4", "名片 6"] },
    ["展板 1 4", "海报 2 0", "名片 3 6"],
  ],
  [
    "equal names in their order",
    { a: ["展板 1", "展板 2", "名片 3"], b: ["展板 4", "展板 5"] },
    ["展板 1 4", "展板 2 5", "名片 3 0"],
  ],
  ["from the next firm when the first quote is gone", { b: ["展板 4 7", "名片 6"] }, ["展板 0 4", "名片 0 6"]],
  ["with one blank row when all are gone", {}, [" 0 0"]],
])("the rows of a package are matched %s", (_, stored, expected) => {
  const quotes = Object.entries(stored).map(([id, texts]) => quote({ id, items: lines(...texts) }));
  // Both slots are passed in each case; a quote left out of the stored ones stands for a deleted
  // one.
  const rows = rowsFromSlotQuotes([{ quoteId: "a" }, { quoteId: "b" }], quotes);
  expect(rows.map(({ name, prices }) => [name, ...prices].join(" "))).toEqual(expected);
  // With the first quote gone, the quantity 7 comes from the second. Its line keeps its id, while
  // the first firm gets a new one.
  if (!stored.a && stored.b)
    expect(rows[0]).toMatchObject({ qty: 7, lineIds: [expect.stringMatching(/^qi_/), "展板 4 7"] });
});

// Quotes

const line = (name: string, fields: Partial<QuoteItem> = {}) => quoteItem({ id: name, name, ...fields });

/**
 * Slot 1 is the second firm, so 12.5 is its price. Of the four rows two are usable: one of the
 * others has a blank name, the last has the quantity 0.
 */
const buildFor = (fields: Partial<BidPackage>, existing?: ReturnType<typeof quote>) =>
  buildSlotQuote({
    pkg: { ...pkg, ...fields },
    slot: 1,
    rows: [
      row("标识牌", 0.35, 9, 12.5, 0),
      row("标识牌", 0.35, 9, 12.5, 0),
      row("  ", 3, 1, 1, 1),
      row("赠品", 0, 1, 1, 1),
    ],
    existing,
    ...{ id: "qt_1", code: "BJ1", terms: "含税", user: { id: "usr_1", name: "林晓" }, now: "2026-03-01 08:00:00" },
  });

test("a firm's quote holds the usable rows at its own prices, under its own letterhead", () => {
  const built = buildFor({ note: "加急" });
  expect(built).toMatchObject({
    ...{ title: "宣传册印制 三方报价 B", customerName: "启明小学", terms: "含税", remark: "加急", status: "draft" },
    issuer: { name: "b店" },
    items: [{ group: "报价", qty: 0.35, price: 12.5, amount: 4.38 }, { amount: 4.38 }],
    ...{ grossAmount: 8.76, totalAmount: 8.76 },
  });
  // Each line is rounded before adding: 0.35 × 12.5 = 4.375 becomes 4.38, and twice that is 8.76.
  // Rounding only the sum would give 8.75, and the editor's total would differ from the quote's.
  expect(slotTotal([row("x", 0.35, 12.5), row("x", 0.35, 12.5)], 0)).toBe(built.totalAmount);
});

test("a further save keeps what the quote pages have set, but no plan and no status", () => {
  const existing = quote({
    layout: "amber",
    terms: "不含税",
    status: "sent",
    exportCount: 2,
    nextFollowUpAt: "2026-04-01",
  });
  const kept = { layout: "amber", terms: "不含税", exportCount: 2, createdAt: existing.createdAt };
  // The quote's own terms win over those passed in, while its status returns to draft and the
  // follow-up date is emptied.
  expect(buildFor({}, existing)).toMatchObject({ ...kept, status: "draft", nextFollowUpAt: "" });
});

// The package's deadline comes first. Without one the quote keeps its own date, unless that lies
// before the day of the offer: 28 February gives way to 31 March, 30 days after 1 March, and so
// does a quote that does not exist yet.
test.each([
  ["2026-03-20", "2026-04-05", "2026-03-20"],
  ["", "2026-04-05", "2026-04-05"],
  ["", "2026-02-28", "2026-03-31"],
  ["", undefined, "2026-03-31"],
])("with the deadline %j, a quote that held until %s holds until %s", (deadline, validUntil, expected) => {
  const existing = validUntil === undefined ? undefined : quote({ validUntil });
  expect(buildFor({ deadline }, existing).validUntil).toBe(expected);
});

test.each<[string, Partial<Quote>, Partial<Quote>, string[]]>([
  ["nothing when only the package was typed in", {}, { totalAmount: 20 }, []],
  ["nothing of half a cent", { totalAmount: 9.99 }, {}, []],
  ["nothing when the package says the same by now", { status: "sent" }, { status: "sent" }, []],
  ["how the customer took it", { status: "accepted" }, {}, ["报价状态 客户已确认 → 草稿"]],
  ["a line's cost", { items: [line("展板", { cost: 5 })] }, {}, ["明细「展板」的成本"]],
  ["a line of its own", { items: [line("展板"), line("灯箱")] }, {}, ["去掉明细「灯箱」"]],
  ["a line that it went without", { items: [] }, {}, ["加回明细「展板」"]],
])("a save that would take back what was changed in the quote names %s", (_, changed, typed, expected) => {
  // Three versions meet here: the quote as last known, as stored now, and as about to be saved. A
  // difference is named only where the stored quote has moved away from the known one and the save
  // would undo that. A total of 9.99 against 10 is not named.
  const known = quote({ items: [line("展板")], totalAmount: 10 });
  expect(describeOwnChanges({ stored: { ...known, ...changed }, known, next: { ...known, ...typed } })).toEqual(
    expected,
  );
});

test("a letterhead gets what it lacks from its firm, and nothing else", () => {
  // An address of one space counts as lacking and is filled in, but the old name stays although
  // the firm has another by now.
  const issuer = { ...buildQuoteIssuer(first), address: " ", name: "旧名" };
  const slot = { subjectId: "a", quoteId: "", label: "A", issuer };
  expect(completeIssuer(slot, subjects).issuer).toMatchObject({ address: "星湖街 1 号", name: "旧名" });
  // Without its firm the slot comes back as the same object.
  expect(completeIssuer(slot, [])).toBe(slot);
});

// Comparison

test("prices are compared among those that were entered", () => {
  // The price of 0 stays out of the lowest and highest, so the first row runs from 100 to 130.
  // That is 30 percent, which already counts as abnormal. At a cost of 120 the lowest price loses
  // 20 per unit. The row without a name is dropped.
  const rows = [{ ...row("展板", 2, 100, 0, 130), cost: 120 }, row("名片", 1, 10, 10, 10), row("", 1, 5, 5, 5)];
  const compared = comparePrices(rows, ["A", "B", "C"]);
  expect(compared.rows).toMatchObject([
    {
      cells: [{ level: "low" }, { level: "zero" }, { level: "high" }],
      ...{ minPrice: 100, maxPrice: 130, spread: 30, spreadPct: 30, abnormal: true, belowCost: true, lossPerUnit: 20 },
    },
    { cells: [{ level: "low" }, { level: "low" }, { level: "low" }], spread: 0, abnormal: false },
  ]);
  // The sums do include rows without a price: A has 2 × 100 + 10 = 210, B only 10 and C 2 × 130 +
  // 10 = 270. The gap of 260 is 2600 percent of B's 10.
  expect(priceCompareText(compared.summary)).toBe(
    "最低B家 10.00 元，最高C家 270.00 元；整体差 260.00 元（2600.0%）；1 行价差超过 30%；1 行低于成本。",
  );
});

test("prices that differ by parts of a cent are not taken for equal", () => {
  // In whole cents 0.012 and 0.0135 would both be 0.01. Kept exact, the gap is 0.016 − 0.012 =
  // 0.004, a third of the lowest price.
  const { rows } = comparePrices([row("试卷", 35_000, 0.012, 0.0135, 0.016)], ["A", "B", "C"]);
  expect(rows).toMatchObject([{ maxPrice: 0.016, spread: 0.004, spreadPct: 33.33, abnormal: true }]);
});

// Checks

const sound = [row("展板", 1, 100, 110, 120)];
/**
 * Adds the number and the place of signing, with which a contract on the package passes without a
 * finding.
 */
const contract = (fields: Partial<BidContract> = {}): BidContract => ({
  ...newBidContract(pkg),
  ...{ contractNo: "N1", signPlace: "苏州" },
  ...fields,
});
/**
 * Refers to the number of the contract above but does not say what it changes, which is an error
 * until a case fills that in.
 */
const supplement = contract({ kind: "supplement", baseNo: "N1", changeText: "", useSlotAmount: false, amountYuan: 5 });
/**
 * Ran out the day before the test's current day. The three sound certificates stay, so that the
 * expiry is the only finding.
 */
const expired = { ...first, certs: [...certs, bidCertificate({ id: "old", imageId: "x", validTo: "2026-02-28" })] };
/**
 * The licence is replaced by a certificate without a picture. That one ran out long ago, but only
 * the missing picture may be reported.
 */
const unpictured = { ...first, certs: [...certs.slice(1), bidCertificate({ validTo: "2020-01-01" })] };

// Each case lists its findings in order, as level and id. An altered firm is put before the sound
// one with the same id, and the first is the one found. Where two firms belong together, only the
// later is named: a and c share an account, b and c a company code, and both cases report c.
test.each<[string, Partial<Parameters<typeof checkBidPackage>[0]>, string[]]>([
  ["is complete", {}, []],
  ["names no project", { pkg: { ...pkg, projectName: " " } }, ["error pkg-project"]],
  ["has two firms", { pkg: { ...pkg, quotes: pkg.quotes.slice(0, 2) } }, ["warn pkg-slots-count"]],
  ["has lost a firm", { subjects: subjects.slice(1) }, ["error subj-missing-a"]],
  ["has lost a firm that was typed in anew", { subjects: [...subjects.slice(1), { ...first, id: "new" }] }, []],
  [
    "asks one owner twice",
    { subjects: subjects.map((subject) => ({ ...subject, bankAccount: subject.id === "b" ? "1" : "622" })) },
    ["error subj-related-c"],
  ],
  [
    "asks one company under two names",
    {
      subjects: subjects.map((subject) => ({ ...subject, creditCode: subject.id === "a" ? "" : "91350100M000100Y43" })),
    },
    ["error subj-related-c"],
  ],
  ["has an expired paper", { subjects: [expired, ...subjects] }, ["error cert-expired-a-old"]],
  [
    "lacks a picture",
    { subjects: [unpictured, ...subjects] },
    ["error cert-missing-a-license", "warn cert-no-image-a"],
  ],
  [
    "leaves an expired paper out",
    { subjects: [expired, ...subjects], pkg: { ...pkg, exportOptions: { certs: false } } },
    [],
  ],
  ["has no lines", { lines: [row("", 1, 1, 1, 1)] }, ["error items-empty"]],
  ["lacks a firm's prices", { lines: [row("展板", 1, 100, 0, 120)] }, ["error slot-total-b"]],
  ["asks one price", { lines: [row("展板", 1, 9, 9, 9)] }, ["warn price-identical"]],
  ["has a sound contract", { pkg: { ...pkg, contracts: [contract()] } }, []],
  [
    "has a contract over another sum than its lines",
    { pkg: { ...pkg, contracts: [contract({ useSlotAmount: false, amountYuan: 90 })] } },
    ["warn contract-sum"],
  ],
  [
    "changes the contract of another firm",
    { pkg: { ...pkg, contracts: [contract({ slotIndex: 1 }), { ...supplement, changeText: "增印 200 本" }] } },
    ["warn c2-contract-other-party"],
  ],
  [
    "has unfinished contracts",
    { pkg: { ...pkg, purchaserName: "", contracts: [contract({ deliveryDays: 0 }), supplement] } },
    [
      ...["warn pkg-buyer", "error contract-party-a", "error contract-days"],
      ...["error c2-contract-party-a", "error c2-contract-change"],
    ],
  ],
  [
    "leaves an unfinished contract out",
    { pkg: { ...pkg, contracts: [supplement], exportOptions: { contract: false } } },
    [],
  ],
])("a package that %s", (_, input, expected) => {
  // The case's own fields come last and replace those of the sound package.
  const report = checkBidPackage({ pkg, subjects, lines: sound, today: TODAY, ...input });
  expect(report.checks.map(({ level, id }) => `${level} ${id}`)).toEqual(expected);
  // Whether export is allowed follows from the expected list: it is refused as soon as one entry
  // is an error.
  expect(report.canExport).toBe(!expected.some((text) => text.startsWith("error")));
});

// New packages

test("a new package asks the usual firms, and forgets who was deleted meanwhile", () => {
  // An inactive firm is not asked even if it is marked as usual. With no active one marked, the
  // first three active firms are taken and d is left over; a single marked firm is asked alone.
  const off = { ...first, active: false, isDefault: true };
  expect(usualSubjects([off, ...subjects, bidSubject({ id: "d" })])).toEqual(["a", "b", "c"]);
  expect(usualSubjects([...subjects, bidSubject({ id: "d", isDefault: true })])).toEqual(["d"]);
  // The deleted firm leaves no gap: c takes the letter A and a takes B, in the order of the ids.
  const slots = withSlots({ ...pkg, subjectIds: ["c", "gone", "a"] }, subjects);
  expect(slots.quotes.map(({ label, issuer }) => label + issuer.name)).toEqual(["Ac店", "Ba店"]);
  // Three packages exist, so the next is number 004, after the date as 261224.
  expect(nextBidPackageCode(3, "2026-12-24")).toBe("BJ261224004");
});

// The editor

const form = (rows: readonly BidPriceRow[], fields: Partial<BidPackage> = {}) => ({
  ...{ draft: { ...pkg, ...fields }, rows, edits: 0, savedEdits: 0 },
  stored: { draft: pkg, rows: sound },
});

// The first case has no usable row, for one lacks a quantity and the other a name. In the second a
// price for the second firm alone is enough to miss the name. The last case passes, since a blank
// row without prices and an empty date of signing are no mistakes.
test.each<[string, BidPriceRow[], Partial<BidPackage>]>([
  ["请至少填写一行报价明细（名称 + 数量）", [row("展板", 0, 5), row("", 1, 0)], {}],
  ["第 2 行有单价但没有项目名称，请补上名称或删掉这一行", [row("展板", 1, 5), row(" ", 1, 0, 5)], {}],
  ["请填写完整的有效期，年份用四位数", sound, { deadline: "0026-03-20" }],
  ["「有效期止」早于报价日期，请重新选择", sound, { bidDate: "2026-03-20", deadline: "2026-03-19" }],
  ["第 1 份合同：请填写完整的日期，年份用四位数", sound, { contracts: [contract({ signDate: "0026-03-20" })] }],
  ["", [...sound, row("", 1, 0)], { contracts: [contract({ signDate: "" })] }],
])("before saving the user reads: %s", (message, rows, fields) => {
  expect(findMistake(form(rows, fields))?.message ?? "").toBe(message);
});

test("what was typed during a save stays, and is still to be saved", () => {
  // The seventh edit came while the sixth was being saved. The typed name must outlast the stored
  // one, whereas the status, which was not typed, is taken from the store.
  const typedOn = { ...form(sound, { projectName: "新名" }), edits: 7 };
  const stored = { ...pkg, projectName: "旧名", status: "priced" as const };
  const after = afterSave(typedOn, stored, { ...typedOn, edits: 6 });
  expect(after).toMatchObject({ draft: { projectName: "新名", status: "priced" }, rows: sound });
  expect(isUnsaved(after)).toBe(true);
  // If nothing was typed since the save began, the form counts as saved.
  expect(isUnsaved(afterSave(typedOn, stored, typedOn))).toBe(false);
});

test("one types the contract while another computer changes a price, and both stay", () => {
  const [slot] = pkg.quotes;
  // One firm only, whose stored quote is the one that the helper below prices.
  const single = { ...pkg, quotes: slot ? [{ ...slot, quoteId: "a" }] : [] };
  const priced = (price: number) => [quote({ id: "a", items: lines(`展板 ${price}`) })];
  const stored = { draft: single, rows: rowsFromSlotQuotes(single.quotes, priced(5)) };
  // What was stored at the opening, with the price 5, is the base against which both sides'
  // changes are measured.
  const opened = { ...stored, stored, edits: 1, savedEdits: 0 };
  const ours = { ...opened, draft: withContracts({ ...single, projectName: "新名" }, [contract()]) };
  const theirs = { ...single, purchaserName: "启明中学", updatedAt: "later" };
  // We changed the name and the contracts, they the purchaser and the price. No part was changed
  // by both, so the merge takes each side's and nothing is contested.
  expect(overNewerCopy(ours, theirs, priced(4))).toMatchObject({
    isContested: false,
    form: {
      draft: { projectName: "新名", purchaserName: "启明中学", contracts: [{}] },
      ...{ rows: [{ prices: [4] }], stored: { draft: theirs } },
    },
  });
  // Now both sides have moved the price away from 5, we to 6 and they to 4. Ours stays in the
  // form, but the merge is marked as contested.
  const dearer = { ...ours, rows: [row("展板", 1, 6)] };
  expect(overNewerCopy(dearer, theirs, priced(4))).toMatchObject({
    isContested: true,
    form: { rows: [{ prices: [6] }] },
  });
  // Their price is still the 5 of the base, so our 6 stands without a contest.
  expect(overNewerCopy(dearer, theirs, priced(5))).toMatchObject({
    isContested: false,
    form: { rows: [{ prices: [6] }] },
  });
  // With the quote gone there is nothing to merge the rows with; the form is returned as it was,
  // marked as contested.
  expect(overNewerCopy(ours, theirs, [])).toEqual({ isContested: true, form: ours });

  // Here the contract was stored and we took it out. Merging must not bring it back from the
  // stored copy.
  const signed = withContracts(single, [contract()]);
  const unsigned = { ...opened, stored: { ...stored, draft: signed }, draft: withContracts(signed, []) };
  expect(overNewerCopy(unsigned, signed, priced(4)).form.draft).not.toHaveProperty("contracts");
});

test("an older package's only contract moves to the others, and leaves nothing behind with the last", () => {
  const older = { ...pkg, contract: contract() };
  expect(withContracts(older, [contract(), supplement])).not.toHaveProperty("contract");
  // Looks at the keys themselves, because a key left behind with the value undefined would still
  // be listed.
  expect(Object.keys(withContracts(older, []))).not.toContain("contracts");
});
