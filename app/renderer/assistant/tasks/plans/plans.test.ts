/*
 * Checks both ways to a display-only plan: the local one, read from the sentence by patterns, and
 * the model's, which is cut down to what is sound. Between them stand the helpers that find a
 * customer or a period in a sentence, and the test for whether the service is worth asking.
 * Expected dates rest on a clock fixed to Sunday, 9 March 2025. Most checks compare step labels,
 * so a change of wording in pages, anchors or filters shows up here too.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import type { PageKey } from "../../../core/pageTitles";
import { buildUiPlanCatalog, sanitizeUiAction, sanitizeUiPlan } from "./modelPlan";
import { isUiPlanRequest } from "./planWords";
import { extractCustomerSearch, periodRangeFromText } from "./questionFilters";
import { parseLocalUiPlan, planActions } from "./uiPlan";

// At this moment the UTC date is still 8 March, while the expected ranges take 9 March as today.
beforeEach(() => void vi.useFakeTimers({ now: new Date("2025-03-09T07:30:00+08:00") }));
afterEach(() => void vi.useRealTimers());

describe("a plan read from the sentence", () => {
  // The null rows guard the limits of the patterns. 去年 and 去掉 contain 去 without asking for a page,
  // 多少 and 哪天 ask for figures, and the last row has 4 + 57 = 61 characters, one over the limit of
  // 60.
  test.each<[question: string, page: PageKey, labels: string[] | null]>([
    ["去应收账款", "dashboard", ["打开「应收账款」"]],
    ["看看本月未结的单据", "dashboard", ["打开「账目单据」并按 未结清 · 2025-03-01 ~ 2025-03-09 筛选"]],
    ["查看晨光的 应收", "dashboard", ["打开「应收账款」并按 客户「晨光」 筛选"]],
    ["筛选待开票", "invoices", ["打开「开票台账」并按 待开票 筛选"]],
    ["定位已收金额", "new", ["定位「已结金额」"]],
    ["打开单据，指出搜索框", "customers", ["打开「账目单据」", "定位「单据搜索框」"]],
    ["在开单页指出已结金额", "orders", ["打开「记账开单」", "定位「已结金额」"]],
    ["余额在哪", "accounts", null],
    ["本月欠多少", "orders", null],
    ["帮我看看上回开单是哪天", "dashboard", null],
    ["去年的支出", "dashboard", null],
    ["去年哪个客户开单最勤", "dashboard", null],
    ["把支出去掉", "dashboard", null],
    [`打开单据${"啊".repeat(57)}`, "dashboard", null],
  ])("%s", (question, page, labels) => {
    // A missing plan gives undefined through the optional chain; it is made null to equal the
    // table.
    expect(parseLocalUiPlan(question, page)?.steps.map(({ label }) => label) ?? null).toEqual(labels);
  });

  test("has a title that tells what it does", () => {
    const titles = ["去应收账款", "定位搜索框", "打开单据，指出搜索框"].map(
      (text) => parseLocalUiPlan(text, "orders")?.title,
    );
    // The second request points at something on the page already open, so it has one step and
    // names that page. The third has 打开 in it, so it opens the page even though it is the current
    // one, and two steps make the combined title.
    expect(titles).toEqual(["只读动作", "只读动作：在「账目单据」定位", "只读动作：跳页并定位"]);
  });

  test("is run as one action for each step", () => {
    const plan = parseLocalUiPlan("看看未结的单据，指出搜索框", "orders");
    // The action carries the anchor's bare label, not the step's text with 定位 before it.
    expect(plan && planActions(plan)).toMatchObject([
      { type: "filter", page: "orders", filters: { status: "unpaid" } },
      { type: "highlight", anchor: "orders-search", label: "单据搜索框" },
    ]);
  });
});

// Rows with an empty name hold only periods, statuses or general words where a name could stand.
// In the last row the first pattern catches 应收账款里客户光宏公司, and the place before the name is then cut
// off.
test.each([
  ["看看本月未结的单据", ""],
  ["列出所有未结的单据", ""],
  ["看看这个客户的单据", ""],
  ["查看客户欠款", ""],
  ["只看本月晨光的单据", "晨光"],
  ["筛选客户「学府路小学」的未结单据", "学府路小学"],
  ["找出单位晨光文化", "晨光文化"],
  ["筛选应收账款里客户光宏公司的欠款", "光宏公司"],
])("%s looks for %j", (text, name) => {
  expect(extractCustomerSearch(text)).toBe(name);
});

// Sunday is the last day of its week, so 这周 starts on Monday the 3rd. The last seven days count
// today, 9 - 6 = 3, and so give the same range.
test.each([
  ["今日", "2025-03-09", "2025-03-09"],
  ["这周", "2025-03-03", "2025-03-09"],
  ["最近7天", "2025-03-03", "2025-03-09"],
  ["上个月", "2025-02-01", "2025-02-28"],
  ["这个月", "2025-03-01", "2025-03-09"],
])("%s on a Sunday", (text, from, to) => {
  expect(periodRangeFromText(text)).toEqual({ from, to });
});

// 余额在哪 yields no local plan above but is worth a question to the service, since 在哪 asks for a
// place. 余额多少 asks for a figure, 怎么 asks how, and the first row has no verb from the list.
test.each([
  ["哪里能看到未结的单据", false],
  ["带我去应收账款", true],
  ["余额在哪", true],
  ["余额多少", false],
  ["怎么打开报表", false],
])("whether the service is asked for a plan: %s", (question, isAsked) => {
  expect(isUiPlanRequest(question)).toBe(isAsked);
});

describe("a plan of the model", () => {
  // The question names 晨光, so a search for that customer is kept, while 隔壁, which the user never
  // said, is dropped and leaves a plain opening.
  const read = (steps: unknown, title?: unknown) =>
    sanitizeUiPlan({ plan: { title, steps } }, "看看晨光的单据", "dashboard")?.steps.map(({ label }) => label) ?? null;
  const anchors = (...ids: string[]) => ids.map((anchor) => ({ type: "highlight", anchor }));

  // Only the first step that opens a page counts, so the later 报价 page is ignored. In the last row
  // orders-search stands on another page and the second wipe-row is a duplicate; the opening and
  // two places then fill the limit of three steps before invoice-toggle.
  test.each<[name: string, steps: unknown, labels: string[] | null]>([
    ["nothing of use", [null, "x", { type: "openDraft", page: "new" }], null],
    ["no list", { 0: { type: "navigate", page: "orders" } }, null],
    ["a page that plans cannot filter", [{ type: "filter", page: "customers", filters: { search: "晨光" } }], null],
    ["a search of its own", [{ type: "filter", page: "orders", filters: { search: "隔壁" } }], ["打开「账目单据」"]],
    [
      "a search of the question",
      [
        { type: "filter", page: "orders", filters: { search: "晨光" } },
        { type: "navigate", page: "quotes" },
      ],
      ["打开「账目单据」并按 客户「晨光」 筛选"],
    ],
    [
      "places, some of them elsewhere",
      [
        { type: "navigate", page: "new" },
        ...anchors("orders-search", "wipe-row", "wipe-row", "settle-card", "invoice-toggle"),
      ],
      ["打开「记账开单」", "定位「抹零金额」", "定位「结算模块」"],
    ],
  ])("with %s", (_, steps, labels) => {
    expect(read(steps)).toEqual(labels);
  });

  test("keeps its title, when it is a text", () => {
    const titled = (title: unknown) =>
      sanitizeUiPlan({ title, steps: [{ type: "navigate", page: "orders" }] }, "", "dashboard")?.title;
    // With its blanks collapsed the title has 5 + 50 = 55 characters and is cut to 40. A title
    // that is an object counts as none, so the standard one is used.
    expect([titled(` 看 \n单据 ${"长".repeat(50)}`)?.length, titled({ text: "x" })]).toEqual([40, "只读动作"]);
  });

  test("chooses from pages, places and filters", () => {
    const sections = buildUiPlanCatalog().split("\n\n");
    expect(sections).toHaveLength(3);
    expect(sections[0]).toContain("\n- new：记账开单\n");
    expect(sections[1]).toContain("\n- wipe-row：抹零金额（页面 new）\n");
  });
});

// The action may come bare or wrapped in `action`. A draft is refused because its type is not one
// of the three that only show something.
test("a single action from outside may only show something", () => {
  const read = (raw: unknown) => sanitizeUiAction(raw, "看单据", "orders")?.type ?? null;
  const draft = { type: "openDraft", kind: "order", draftId: "d1", needConfirm: false };
  expect([read({ action: { type: "navigate", page: "orders" } }), read(draft), read([])]).toEqual([
    "navigate",
    null,
    null,
  ]);
});
