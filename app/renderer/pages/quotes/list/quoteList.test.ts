import { expect, test, vi } from "vitest";
import { buildQuoteIssuer, newBidSubject } from "../../../core/bids/bidSubjects";
import { quote, quoteItem } from "../../../core/records/samples/quote";
import { countByTab } from "../../../ui/countedTabs";
import { copyOfQuote } from "./copyQuote";
import { figuresOf, followUpTag, quoteListRules } from "./quoteList";

const TODAY = "2025-03-10";
const ISSUER = buildQuoteIssuer(newBidSubject());

test.each([
  ["2025-03-08", "", "已逾期 2 天", 1],
  ["2025-03-10", "", "今天跟进", 1],
  ["2025-03-13", "2025-03-01", "3 天后跟进", 1],
  ["2025-03-14", "", "4 天后跟进", 0],
  ["2025-03-08", "2025-03-08", "已跟进", 0],
])("a follow-up planned for %s and done on “%s” reads %s", (nextFollowUpAt, lastFollowUpAt, text, due) => {
  const one = quote({ nextFollowUpAt, lastFollowUpAt });
  expect(followUpTag(one, TODAY).text).toBe(text);
  expect(countByTab([one], quoteListRules([one], [], TODAY).tabs).follow).toBe(due);
});

test("a quote is found by its lines, whatever the case", () => {
  const { finds } = quoteListRules([], [], TODAY);
  const one = quote({ items: [quoteItem({ name: "KT 板" })] });
  expect(["kt", "BJ25", "蓝天", "海报"].map((search) => finds(one, search))).toEqual([true, true, true, false]);
});

test("the sums are those of the lines; what other companies ask in a tender is none of the shop's", () => {
  const items = [quoteItem({ amount: 100, cost: 60, imageId: "img_1" })];
  const accepted = quote({ status: "accepted", items });
  const under = (legalName: string) => quote({ items, issuer: { ...ISSUER, legalName } });
  expect(figuresOf([accepted, under("蓝天图文制作有限公司"), under("金石广告有限公司")], "蓝天图文")).toEqual({
    count: 3,
    accepted: 1,
    amount: 200,
    others: 100,
    margin: 40,
    pictured: 3,
  });
});

test.each([
  ["2025-03-31", "2025-03-31"],
  ["2025-03-09", "2025-04-09"],
])("a copy of a quote that is valid until %s is a draft of today, valid until %s", (validUntil, expected) => {
  vi.setSystemTime(`${TODAY}T10:00:00`);
  const source = quote({
    title: "画册",
    validUntil,
    items: [quoteItem()],
    status: "accepted",
    exportCount: 3,
    version: 7,
  });
  const copy = copyOfQuote(source, "BJ2503100001");
  expect(copy).toMatchObject({
    ...{ code: "BJ2503100001", title: "画册（副本）", date: TODAY, validUntil: expected },
    ...{ status: "draft", exportCount: 0, customerName: source.customerName },
  });
  expect([copy.id, copy.items[0]?.id]).not.toEqual([source.id, source.items[0]?.id]);
  expect(copy).not.toHaveProperty("version");
});
