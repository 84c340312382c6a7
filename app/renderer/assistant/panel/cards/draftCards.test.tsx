/*
 * Checks the words that the draft and query cards show, by rendering them to static markup and
 * stripping the tags. No browser is needed, but no click or effect runs either, so only the first
 * drawing is covered. Helpers fill in incomplete drafts and cast them, which leaves each case with
 * the fields that matter to it.
 */
import type { ReactNode } from "react";
import { renderToStaticMarkup } from "react-dom/server";
import { expect, test } from "vitest";
import type { OrderDraft, OrderDraftItem, PriceGap } from "../../../extract/drafts/orderDraft";
import type { QuoteDraft } from "../../../extract/drafts/quoteDraft";
import type { QueryResult } from "../../answers/querySpec";
import { clarifyAnswer } from "./ClarifyCard";
import { OrderDraftCard } from "./OrderDraftCard";
import { QueryResultCard, queryResultBlock } from "./QueryResultCard";
import { QuoteDraftCard } from "./QuoteDraftCard";

const nothing = () => undefined;
/**
 * The texts of neighbouring elements run together once the tags are gone, so expected strings must
 * have no blank where only markup stood between them.
 */
const textOf = (card: ReactNode) => renderToStaticMarkup(card).replace(/<[^>]*>/g, "");

const gap = (key: string, sizeLabel: string, skipped?: true) =>
  ({ key, sizeLabel, sizeText: "", pages: 8, candidates: [], skipped }) as unknown as PriceGap;
/**
 * The total stays 216 whatever the items are; the card is expected to show it as given.
 */
const orderCard = (fields: Partial<OrderDraft>) => {
  const draft = { items: [], total: 216, missing: [], note: "", ...fields } as unknown as OrderDraft;
  const handlers = { onUse: nothing, onCreatePrice: nothing, onUseCandidate: nothing, onSkipGap: nothing };
  return textOf(<OrderDraftCard draft={draft} {...handlers} />);
};

// Each case lists texts that must appear and one that must not. With a price still open, the
// button to take over the order is replaced by a request to settle it. Once all gaps are skipped
// the button is back, and says that unpriced lines are included.
test.each<[string, Partial<OrderDraft>, string[], string]>([
  ["a priced order", {}, ["合计 216.00", "带入开单（我确认后再保存）"], "待定价"],
  [
    "one price open and one left open",
    { priceGaps: [gap("a", "A1"), gap("b", "A0", true)], missing: ["蓝图价目（A1）"] },
    ["已定价合计 216.00 另有 1 项待定价", "缺价目：A1 · 8.00 张", "已选择先留空：A0 8 张", "先处理上面的缺价项"],
    "带入开单（",
  ],
  [
    "all prices left open",
    { priceGaps: [gap("a", "A1", true), gap("b", "A0", true)] },
    ["另有 2 项未计入", "先留空：A1 8 张、A0 8 张", "带入开单（含待定价行）"],
    "先处理",
  ],
  [
    "a line that nobody has priced",
    { items: [{ price: 0 } as OrderDraftItem] },
    ["待定价-已定价合计 216.00"],
    "先处理",
  ],
  ["products that the shop lacks", { missing: ["烫金", "模切"] }, ["货品档案里没有：烫金、模切"], "先处理"],
])("what the card of an order offers: %s", (_, fields, shown, hidden) => {
  const text = orderCard(fields);
  for (const part of shown) expect(text).toContain(part);
  expect(text).not.toContain(hidden);
});

// A budget of 0 stands for none, so the word must not appear at all.
test("a quote names its budget only when there is one", () => {
  const card = (fields: object) =>
    textOf(
      <QuoteDraftCard draft={{ items: [], total: 10, note: "", ...fields } as unknown as QuoteDraft} onUse={nothing} />,
    );
  expect(card({ budget: 0, overBudget: false })).not.toContain("预算");
  expect(card({ budget: 8, overBudget: true })).toContain("合计 10.00 ／ 预算 8.00 超出预算");
});

// Sums arrive as plain strings, and "1249.00" has to come out as 1,249.00. An empty handoff still
// leads to the list, while null does not. With a total of 0 the card has no text, even though the
// sample still holds a row.
test("a result tells its sums and what it leaves out, and leads to its list unless it is grouped", () => {
  const result: QueryResult = {
    entity: "order",
    label: "单据",
    columns: [{ key: "code", label: "单号", align: "left" }],
    rows: [{ code: "GD1" }],
    total: 7,
    shown: 1,
    truncated: true,
    sums: [
      { key: "a", label: "应收", value: "1249.00" },
      { key: "b", label: "未结", value: "6.00" },
    ],
    route: "orders",
    handoff: {},
    describe: "",
  };
  expect(queryResultBlock(result)).toMatchObject({
    title: "单据",
    note: "合计：应收 1,249.00，未结 6.00；仅显示前 1 条，共 7 条",
  });
  const card = (fields: Partial<QueryResult>) =>
    textOf(<QueryResultCard result={{ ...result, ...fields }} onGoAll={nothing} />);
  expect(card({})).toContain("去「账目单据」看全部");
  expect(card({ grouped: true })).not.toContain("看全部");
  expect(card({ handoff: null })).not.toContain("看全部");
  expect(card({ total: 0 })).toBe("");
});

// The closing question mark goes, full-width or ASCII and with a blank after it, because a colon
// and the answer follow. Answers are matched by position, as the ids are equal.
test("the answers to a clarifying question make one sentence", () => {
  const questions = ["大概要多少张？ ", "用什么纸?"].map((text) => ({ id: "q", text, options: [] }));
  expect(clarifyAnswer(questions, ["50 张", "不确定"])).toBe("大概要多少张：50 张；用什么纸：不确定");
});
