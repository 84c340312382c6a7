/*
 * Checks new contracts, supplements and template switches, mostly by building the pages and
 * searching their text. The shared package has two slots for two bidders, and `contractOf` makes a
 * contract for it with chosen fields replaced. `pagesOf` then finds party B and the quote through
 * the package, as `contracts` does it, before it builds the pages. Nothing changes the shared
 * package: tests that need other contracts in it spread it into a new object.
 */
import { expect, test } from "vitest";
import { buildQuoteIssuer } from "../../core/bids/bidSubjects";
import type { BidContract, ContractTemplateKey } from "../../core/records/bids";
import { bidPackage, bidSubject } from "../../core/records/samples/bids";
import { quote, quoteItem } from "../../core/records/samples/quote";
import type { BidDocPage } from "./bidDoc";
import { buildContractPages } from "./contractPages";
import * as contracts from "./contracts";

const subjects = [bidSubject({ id: "a", legalName: "甲一公司" }), bidSubject({ id: "b", legalName: "乙二公司" })];
/**
 * Only the first slot's quote exists; the second slot points to `qb`, which is not in this list.
 */
const quotes = [
  quote({ id: "qa", totalAmount: 1234.5, items: [quoteItem({ name: "折页", price: 0.0875, amount: 1234.5 })] }),
];
const pkg = bidPackage({
  bidDate: "2025-02-10",
  quotes: subjects.map((subject) => ({
    subjectId: subject.id,
    quoteId: `q${subject.id}`,
    label: "",
    issuer: buildQuoteIssuer(subject),
  })),
});

/**
 * Without customers, party A's details can come from the package and the contract alone.
 */
const pagesOf = (contract: BidContract) =>
  buildContractPages({
    pkg,
    contract,
    subject: contracts.contractSubject(pkg, contract, subjects),
    quote: contracts.contractQuote(pkg, contract, quotes),
    customers: [],
  });

/** All that the pages say. */
const textOf = (pages: readonly BidDocPage[]) => JSON.stringify(pages.map(({ blocks }) => blocks));

const contractOf = (template: ContractTemplateKey, fields: Partial<BidContract> = {}) => ({
  ...contracts.newBidContract(pkg, template),
  ...fields,
});

test("a new contract runs for the month of its package, and a yearly one for a year", () => {
  const monthly = contractOf("frame-print");
  expect(monthly).toMatchObject({ signDate: "2025-02-10", periodFrom: "2025-02-01", periodTo: "2025-02-28" });
  expect(contractOf("year-frame")).toMatchObject({ periodFrom: "2025-02-01", periodTo: "2026-01-31" });
  // Only the end date is varied. 28 February is the usual end for a period from 1 February, so it
  // moves with the template; 30 June counts as typed and stays.
  const switchTo = (periodTo: string) => contracts.switchContractTemplate({ ...monthly, periodTo }, "year-frame");
  expect([switchTo("2025-02-28").periodTo, switchTo("2025-06-30").periodTo]).toEqual(["2026-01-31", "2025-06-30"]);
});

/**
 * Zero and blank text both count as left empty; the single space checks that blanks are trimmed
 * first.
 */
const EMPTY = { deliveryDays: 0, breachRate: 0, paymentText: " ", dispute: "", deliveryMode: "" };
test.each<[ContractTemplateKey, number, string[], string[]]>([
  [
    "gov-print",
    4,
    ["在 15 个工作日", "合同金额 5%", "国库集中支付", "提请仲裁", "1张", "￥0.0875", "￥1234.50"],
    ["自取"],
  ],
  ["frame-print", 2, ["按月结算", "自取", "0.0875", "合计 ￥1234.50"], ["违约金"]],
  [
    "ad-production",
    2,
    ["在 7 个工作日", "1张", "合同金额 5%", "送货至甲方指定地点", "0.0875", "甲方所在地人民法院"],
    ["按月结算"],
  ],
  ["year-frame", 2, ["按月结算", "在 15 个工作日"], ["1234.50"]],
])("%s has %i pages, and its own terms where the contract has none", (template, count, said, unsaid) => {
  const pages = pagesOf(contractOf(template, EMPTY));
  // Only the first page of a contract carries an entry for the contents.
  expect(pages.map(({ entry }) => entry !== undefined)).toEqual([true, ...Array(count - 1).fill(false)]);
  const text = textOf(pages);
  expect(said.filter((words) => !text.includes(words))).toEqual([]);
  expect(unsaid.filter((words) => text.includes(words))).toEqual([]);
});

test("who fetches the goods does so from party B", () => {
  expect(textOf(pagesOf(contractOf("ad-production")))).toContain("通知甲方自取；交付地点：乙方经营场所");
});

// Index 7 lies past the two slots, so both the party and the quote must come from slot 0.
test("a slot that the package does not have gives way to the first", () => {
  const text = textOf(pagesOf(contractOf("gov-print", { slotIndex: 7 })));
  expect(text).toContain("甲一公司");
  expect(text).toContain("折页");
});

test("a supplement refers to its contract, and no two have one number", () => {
  const main = contractOf("gov-print", { contractNo: " N1 " });
  const first = contracts.newSupplementContract({ ...pkg, contracts: [main] }, main);
  const second = contracts.newSupplementContract({ ...pkg, contracts: [main, first] }, main);
  // With the first supplement gone, one is left and counting suggests number 2. That number is
  // taken, so the search moves on to 3.
  const third = contracts.newSupplementContract({ ...pkg, contracts: [main, second] }, main);
  expect([first, second, third].map(({ contractNo }) => contractNo)).toEqual(["N1-补1", "N1-补2", "N1-补3"]);
  expect(second).toMatchObject({ title: "补充协议（N1 第 2 号）", baseNo: "N1", useSlotAmount: false });
  expect(textOf(pagesOf(second))).toContain("（编号 N1，以下简称原合同）");

  // A base without a number lends its template's label to the title, and the supplement stays
  // without a number too.
  const unnumbered = contracts.newSupplementContract(pkg, contractOf("year-frame"));
  expect(unnumbered).toMatchObject({ title: "补充协议（年度印刷服务框架协议 第 1 号）", contractNo: "" });
  expect(contracts.contractFilename(pkg, unnumbered)).toBe("宣传册印制-补充协议-2025-02-10");
});

test("another template brings its own terms, but keeps what was typed", () => {
  const moved = contracts.switchContractTemplate(contractOf("gov-print"), "ad-production");
  expect(moved).toMatchObject({ paymentText: contracts.defaultPaymentText("ad-production"), dispute: "" });
  // On the way back the emptied dispute text is filled in again, while the default delivery mode
  // is cleared, because this template prints none.
  expect(contracts.switchContractTemplate(moved, "gov-print")).toMatchObject({
    dispute: contracts.DEFAULT_DISPUTE_TEXT,
    deliveryMode: "",
  });
  const typed = contractOf("gov-print", { paymentText: "货到付款" });
  expect(contracts.switchContractTemplate(typed, "year-frame").paymentText).toBe("货到付款");
});
