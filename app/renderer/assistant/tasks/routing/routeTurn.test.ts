/*
 * Pins the reason that the router gives for a question, depending on its wording and on the state
 * around it: connection, attachments, switched-off features, approval mode, page context and the
 * previous route. Each case changes a few facts of one plain turn, so a changed reason points at
 * the wording or at those facts.
 */
import { expect, test } from "vitest";
import { buildPageSnapshot } from "../../../parts/handoff/pageSnapshot";
import { type RoutedTurn, routeAssistantTurn } from "./routeTurn";
import { pageContextWithFiles, routedContext } from "./turnContext";

/**
 * Everything is available here and approval is off, so that the wording alone decides. The
 * features are empty because a case switches one off by setting it to false.
 */
const PLAIN: RoutedTurn = {
  question: "",
  harnessAvailable: true,
  features: {},
  online: true,
  hasNonSheetAttachment: false,
  desktop: true,
  approvalMode: "off",
};
const CUSTOMER = { context: { entity: { kind: "customer", label: "晨光" } } } as const;
const FILES = { context: { files: [{ name: "图纸.pdf", kind: "pdf", status: "parsed" }] } };
const AFTER_TASK = { previousRoute: "harness" } as const;

// Many cases come in pairs that differ in one fact. 账期几天 is answered from the selected customer,
// but with 19 more characters, 23 in all, it falls back to the default. 那上个月呢 is a follow-up only
// after a harness turn.
test.each<[question: string, reason: string, facts?: Partial<RoutedTurn>]>([
  ["导出客户名单", "harness-unavailable", { harnessAvailable: false }],
  ["导出客户名单", "offline", { online: false }],
  ["导出客户名单", "attachment", { hasNonSheetAttachment: true }],
  ["这份 PDF 有几页", "file-context", FILES],
  ["这份文件怎么打印", "how-to", FILES],
  [" \n", "default"],
  ["为什么这单没保存", "explain-status"],
  ["店里生意有点不行", "cross-module"],
  ["哑膜和光膜有什么不同，纸会变厚吗", "knowledge"],
  ["覆膜和光油的区别", "price-quote", { features: { citation: false } }],
  ["怎么导出客户名单", "how-to"],
  ["生意怎么样", "default"],
  ["新增一个货品叫铜版纸", "product-create"],
  ["新增一个货品叫铜版纸", "default", { features: { productDraft: false } }],
  ["新增客户，供货品用", "customer-create"],
  ["录入 A4 的规格再开张单", "product-create"],
  ["这次按 2.5 元一张，开单", "price-override"],
  ["本月比上月差多少", "compare"],
  ["把名单做成 Excel", "export"],
  ["给三家分别开", "batch"],
  ["查一下晨光，顺便把单价改了", "multi-intent"],
  ["欠款前 10 名", "ranking"],
  ["给晨光开一张名片单", "approval-draft", { approvalMode: "shadow" }],
  ["开单记录", "write-action", { approvalMode: "on" }],
  ["多少钱一平", "price-quote"],
  ["这个客户还欠多少", "deictic"],
  ["这页的余额", "deictic", CUSTOMER],
  ["这页的余额", "default"],
  ["账期几天", "context-data", CUSTOMER],
  [`账期几天${"啊".repeat(19)}`, "default", CUSTOMER],
  ["一共几单", "mobile-data", { desktop: false }],
  ["那上个月呢", "follow-up", AFTER_TASK],
  ["那上个月呢", "default"],
  ["那改成现金收款", "write-action", AFTER_TASK],
  ["给晨光建个客户档案", "customer-create"],
  ["建议客户早点付", "default"],
  ["记一笔房租", "write-action"],
  ["你好", "default"],
])("%s: %s %j", (question, reason, facts) => {
  expect(routeAssistantTurn({ ...PLAIN, ...facts, question }).reason).toBe(reason);
});

test("the record that a page has selected is what a question about the page means", () => {
  const environment = { caps: [], edition: "cloud", online: true } as const;
  const selection = { mode: "single", items: [{ kind: "customer", label: "晨光" }] } as const;
  const snapshot = buildPageSnapshot("customers", { selection, ...environment });
  const files = [1, 2, 3, 4].map((page) => ({ name: `第 ${page} 页.pdf`, kind: "pdf", status: "parsed" }));
  // The same question is asked twice: without files it means the selected customer, and with files
  // it means those.
  const reasons = [routedContext(snapshot, []), routedContext(snapshot, files)].map(
    (context) => routeAssistantTurn({ ...PLAIN, question: "这页的图纸开了多少", context }).reason,
  );
  expect(reasons).toEqual(["deictic", "file-context"]);
  // Four files go in, but the page context keeps no more than three.
  expect(pageContextWithFiles(snapshot, files).files).toHaveLength(3);
});
