/*
 * Follows raw objects, as the assistant's service might send them, through their readers and on to
 * what the owner sees: page actions, audit rows, order changes and rated figures. Each helper runs
 * the reader first and then the function under test, and cuts the result down to the few values
 * that a table can list. The inputs are deliberately incomplete or odd, because the readers have
 * to cope with them.
 */
import { describe, expect, test } from "vitest";
import { readDraft, readHarnessResult } from "../../cloud/ai/harnessAnswers";
import { readHarnessMetrics } from "../../cloud/ai/harnessMetrics";
import { actionsFromCitation } from "./citations";
import { describeDraftForAudit } from "./draftAudit";
import { harnessMetricsBlocks } from "./metricsBlocks";
import { orderUpdateFromDraft } from "./orderUpdate";

describe("the way to a source", () => {
  // The question is fixed and names 晨光, which decides whether a link may filter. A citation that
  // the reader drops gives undefined, which fails even the cases that expect an empty list.
  const follow = (citation: object) => {
    const [read] = readHarnessResult({ citations: [citation] }).citations;
    return read && actionsFromCitation(read, "晨光欠多少").map((action) => [action.type, action.page]);
  };

  // A page is filtered when the search word occurs in the question; 隔壁 does not, so the page is
  // merely opened. A customer's link into the orders is only opened too, although its word
  // matches. The anchor orders-search is accepted despite the blanks around it, whereas wipe-row
  // brings no highlight.
  test.each<[name: string, citation: object, actions: string[][]]>([
    ["without a link", { type: "order" }, []],
    ["to an unknown page", { deepLink: { page: "audit" } }, []],
    ["to an order", { type: "order", deepLink: { page: "orders", search: "晨光" } }, [["filter", "orders"]]],
    ["to a customer", { type: "customer", deepLink: { page: "orders", search: "晨光" } }, [["navigate", "orders"]]],
    [
      "to somebody whom nobody asked about",
      { deepLink: { page: "orders", filters: { search: "隔壁" } } },
      [["navigate", "orders"]],
    ],
    [
      "to a place on its page",
      { deepLink: { page: "orders", filters: { search: "晨光" }, highlight: { anchor: " orders-search " } } },
      [
        ["filter", "orders"],
        ["highlight", "orders"],
      ],
    ],
    ["to a place elsewhere", { deepLink: { page: "orders", anchor: "wipe-row" } }, [["navigate", "orders"]]],
  ])("%s", (_, citation, actions) => {
    expect(follow(citation)).toEqual(actions);
  });
});

describe("the audit log tells of a draft", () => {
  const describeDraft = (draft: object) => {
    const read = readDraft({ id: "d1", ...draft });
    // A draft that cannot be read yields no rows and no page, so the comparison fails instead of
    // the helper throwing.
    const { changes, undo } = read ? describeDraftForAudit(read) : { changes: [], undo: null };
    return { rows: changes.map(({ label, from, to }) => `${label}：${from}→${to}`), page: undo?.page, id: undo?.id };
  };

  // A list is told by its length, so three items read 3 项, and a price of 0 gets no row. An
  // unknown type with a null payload still has to be described, and ends up as a customer's file.
  test.each([
    [
      {
        type: "order",
        payload: { customerName: "晨光", total: 50, items: [1, 2, 3], priceOverride: { target: "item", value: 2.5 } },
      },
      [
        "类型：（未写入）→开单",
        "客户 / 收款方：（未写入）→晨光",
        "金额：（未写入）→50.00",
        "明细：（未写入）→3 项",
        "临时价：（未写入）→单价 2.50",
      ],
      "orders",
    ],
    [
      { type: "product", payload: { name: "铜版纸", price: 0 } },
      ["类型：（未写入）→货品档案", "货品：（未写入）→铜版纸"],
      "products",
    ],
    [{ type: "odd", payload: null }, ["类型：（未写入）→客户档案"], "customers"],
  ])("%j", (draft, rows, page) => {
    expect(describeDraft(draft)).toMatchObject({ rows, page });
  });

  test("that changes an order, with texts for whatever the fields hold", () => {
    const changes = [{ field: "remark", label: "备注", before: null, after: { text: "急" } }];
    const { rows, page, id } = describeDraft({ type: "order", update: { orderId: "o1", changes } });
    expect([rows.length, page, id]).toEqual([1, "new", "o1"]);
    // The new value is an object, which plain string conversion would show as "[object Object]".
    expect(rows[0]).not.toContain("object");
  });
});

// The last column holds the fields that survive: the total and the numeric contact are dropped,
// and only the remark stays. If nothing is left, or the update names no order, there is no change
// at all.
test.each([
  [{ fields: { remark: "急", totalAmount: 1, contact: 4 } }, { orderId: "o1" }, { remark: "急" }],
  [{ fields: { totalAmount: 1 } }, { orderId: "o1" }, undefined],
  [{ fields: {} }, { orderId: "o1" }, undefined],
  [{ fields: { remark: "急" } }, {}, undefined],
])("a draft with %j for %j changes texts of an order that it names, never money", (payload, update, fields) => {
  const draft = readDraft({ id: "d1", type: "order", payload, update });
  expect(draft && orderUpdateFromDraft(draft)?.fields).toEqual(fields);
});

test("a change knows what it was made from, unless that was hidden", () => {
  // Each entry has another kind of old value: null becomes an empty text, 海报 is kept, the masked
  // 王** is left out, and so is the entry without any.
  const changes = [
    { field: "remark", before: null, after: "急" },
    { field: "taskName", before: "海报", after: "急" },
    { field: "contact", before: "王**", after: "急" },
    { field: "deliveryAt", after: "急" },
  ];
  const fields = { remark: "急", taskName: "急", contact: "急", deliveryAt: "急" };
  const draft = readDraft({ id: "d1", type: "order", payload: { fields }, update: { orderId: "o1", changes } });
  expect(draft && orderUpdateFromDraft(draft)?.before).toEqual({ remark: "", taskName: "海报" });
});

describe("the owner's figures", () => {
  // Flattens the blocks into one lookup from label to value and tone; if two blocks shared a
  // label, the later would win.
  const tones = (metrics: object) => {
    const read = readHarnessMetrics(metrics);
    const all = read ? harnessMetricsBlocks(read).flatMap((block) => block.metrics) : [];
    return Object.fromEntries(all.map(({ label, value, tone }) => [label, [value, tone]]));
  };

  test("are rated", () => {
    // Quotas are rated the other way round from success rates: 9 of 10 yuan used is bad and 70 of
    // 100 tasks a warning, while 90% success is still only a warning.
    const quota = { usedTasks: 70, limitTasks: 100, usedYuan: 9, limitYuan: 10 };
    expect(tones({ windowSize: 20, okRate: 0.8, toolSuccessRate: 0.9, denied: 0, quota })).toMatchObject({
      成功率: ["80%", "warn"],
      工具成功: ["90%", "warn"],
      越权拦截: [0, "good"],
      今日任务: ["70 / 100", "warn"],
      今日金额: ["9 / 10", "bad"],
    });
  });

  test("say so when there are none, also when the service leaves whole parts out", () => {
    // With no samples the rate of 1 means nothing, so it must not appear as 100%.
    expect(tones({ windowSize: 0, okRate: 1 })).toMatchObject({
      成功率: ["暂无样本", "neutral"],
      样本: [0, undefined],
    });
    expect(tones({ sessions: 3 })).not.toHaveProperty("灰度阶段");
    // An empty quota counts as 0 of 0, a share that plain division would make NaN, and is expected
    // to be good.
    expect(tones({ quota: {} })).toMatchObject({ 今日任务: ["0 / 0", "good"] });
  });
});
