import { expect, test } from "vitest";
import type { AuditEntry } from "../../core/records/audit";
import { auditEntry } from "../../core/records/samples/audit";
import { type AuditFilter, filterAuditEntries, operatorsOf, shortRefId, shortTraceId } from "./auditFilters";
import { groupAuditTasks } from "./auditTasks";
import { nameAccounts } from "./nameAccounts";
import { seenEntries } from "./seenEntries";
import { wordChanges } from "./wordChanges";

const EVERYTHING: AuditFilter = {
  days: { from: "1970-01-01", to: "9999-12-31" },
  operator: "all",
  entity: "all",
  action: "all",
  source: "all",
  idType: "all",
  idText: "",
};

const LOG = [
  auditEntry({ id: "early", at: "2024-03-02 08:00:00", traceId: "hrun-ABC1", userId: "usr_2", userName: "小王" }),
  auditEntry({ id: "late", at: "2024-03-03 23:59:59", action: "delete", draftId: "odraft-77", entity: "expense" }),
  auditEntry({ id: "next", at: "2024-03-04 00:00:00", approvalId: "apr_abc9", summary: "客户 → 晨光小学" }),
];

test.each<[string, Partial<AuditFilter>, string, string[]]>([
  ["nothing: the latest stands first", {}, "", ["next", "late", "early"]],
  ["days: the last one counts to its last second", { days: { from: "2024-03-03", to: "2024-03-03" } }, "", ["late"]],
  ["days in the wrong order", { days: { from: "2024-03-04", to: "2024-03-02" } }, "", []],
  ["who did it", { operator: "usr_2" }, "", ["early"]],
  ["a kind of record and an action", { entity: "expense", action: "delete" }, "", ["late"]],
  ["what the assistant brought in, not what only has a draft", { source: "assistant" }, "", ["early"]],
  ["a part of any id, in whatever case", { idText: " AbC " }, "", ["next", "early"]],
  ["a part of one kind of id", { idType: "trace", idText: "abc" }, "", ["early"]],
  ["a text of the change", {}, " 晨光小学 ", ["next"]],
  ["a text that is an id", {}, "ODRAFT-7", ["late"]],
])("the log is filtered by %s", (_, filter, text, found) => {
  const shown = filterAuditEntries(LOG, { ...EVERYTHING, ...filter }, text);
  expect(shown.map(({ id }) => id)).toEqual(found);
});

test("somebody who was renamed is offered once, by the newer name", () => {
  const log = [auditEntry({ userName: "小李" }), auditEntry({ userId: "usr_2" }), auditEntry({ userName: "李经理" })];
  expect(operatorsOf(log)).toEqual([
    { id: "usr_1", name: "李经理" },
    { id: "usr_2", name: "小李" },
  ]);
});

test("long ids are cut where they begin to differ", () => {
  expect(shortTraceId("hrun-0123456789abcdef")).toBe("01234567…");
  expect(shortTraceId("hrun-abc")).toBe("abc");
  expect([shortRefId("odraft_0123456789ab"), shortRefId("apr-0123456789abc")]).toEqual(["0123456789ab", "01234567…"]);
});

const system = (fields: Partial<AuditEntry>) => auditEntry({ entity: "system", entityLabel: "高级助手", ...fields });
const ask = system({ summary: "问：给晨光中学开单", traceId: "T" });
const draft = system({ summary: "生成草稿", traceId: "T", draftId: "D" });
const approval = system({ summary: "提交审批", draftId: "D", approvalId: "A" });
const save = auditEntry({ draftId: "D" });
const saveOfApproved = auditEntry({ traceId: "T", approvalId: "A" });
const deletion = auditEntry({ action: "delete", summary: "删除记录", traceId: "T" });

test.each<[string, AuditEntry[], object]>([
  [
    "a draft that was saved",
    [ask, draft, save],
    { key: "T", status: "saved", present: ["ask", "draft", "saved"], missing: [] },
  ],
  ["an approval that only the save connects with its task", [approval, saveOfApproved], { key: "T", status: "saved" }],
  ["a draft that waits for its approval", [ask, draft, approval], { status: "approval-pending", missing: ["saved"] }],
  [
    "a draft that was turned down",
    [draft, approval, system({ summary: "审批驳回", draftId: "D", approvalId: "A" })],
    { status: "rejected" },
  ],
  [
    "a draft that nobody took",
    [{ ...draft, traceId: "" }],
    { key: "D", status: "draft-only", missing: ["ask", "saved"] },
  ],
  ["a saved record that was deleted again", [ask, draft, save, deletion], { status: "undone", missing: [] }],
])("the entries of %s are one task", (_, entries, task) => {
  const log = entries.map((entry, hour) => ({ ...entry, id: `log_${hour}`, at: `2025-03-01 1${hour}:00:00` }));
  const others = auditEntry({ at: "2025-03-01 18:00:00" });
  const tasks = groupAuditTasks(filterAuditEntries([...log, others], EVERYTHING, ""));
  expect(tasks).toMatchObject([{ ...task, rows: log }]);
});

test("a change of the money account is told by the accounts' names", () => {
  const entry = auditEntry({
    summary: "资金账户 acc_old1 → acc_new2；未结 60.00 → 0.00",
    changes: [{ label: "资金账户", from: "acc_old1", to: "acc_new2" }],
  });
  const [read] = nameAccounts([entry], [{ id: "acc_new2", name: "微信零钱" }]);
  expect(read?.summary).toBe("资金账户 已删除账户 → 微信零钱；未结 60.00 → 0.00");
  expect(read?.changes).toEqual([{ label: "资金账户", from: "已删除账户", to: "微信零钱" }]);
});

test("the log speaks the shop's words where an entry has the program's", () => {
  const quote = auditEntry({
    entity: "quote",
    summary: "状态 draft → accepted；客户来电",
    changes: [{ label: "状态", from: "draft", to: "accepted" }],
  });
  const order = auditEntry({
    entity: "order",
    summary: "prepayAmount 0 → 5",
    changes: [{ label: "prepayAmount", from: "0", to: "5" }],
  });
  expect(wordChanges([quote, order]).map(({ summary }) => summary)).toEqual([
    "状态 草稿 → 客户已确认；客户来电",
    "预存抵扣 0 → 5",
  ]);
});

test("the right to the log shows neither the records nor the figures that other rights hide", () => {
  const [cost, price] = [
    { label: "成本单价", from: "31.17", to: "40.00" },
    { label: "售价", from: "88.00", to: "99.00" },
  ];
  const summary = "成本单价 31.17 → 40.00；售价 88.00 → 99.00；理由：涨价";
  const log = [
    auditEntry({ id: "order" }),
    auditEntry({ id: "rent", entity: "expense", summary: "登记支出「房租」3000.00 元" }),
    auditEntry({ id: "product", entity: "product", summary, changes: [cost, price], undoBefore: [cost] }),
    auditEntry({ id: "draft", entity: "system", summary: "确认带入：房租", undo: { page: "expenses", hint: "" } }),
  ];
  const sees = () => true;
  const seenWith = (...caps: string[]) => seenEntries(log, (cap) => caps.includes(cap), sees);
  const limit = { label: "信用额度", from: "", to: "3,000.00" };
  const drafted = auditEntry({ entity: "system", changes: [limit], undo: { page: "customers", hint: "" } });
  const seesLimit = (...caps: string[]) => seenEntries([drafted], (cap) => caps.includes(cap), sees)[0]?.changes;
  expect([seesLimit("viewCustomers"), seesLimit("viewCustomers", "viewProfit")]).toEqual([[], [limit]]);
  const phone = { label: "联系电话", from: "13711223344", to: "13999998888" };
  const calls = auditEntry({ summary: "联系电话 13711223344 → 13999998888；备注 无 → 急", changes: [phone] });
  expect(seenEntries([calls], () => false, sees)).toMatchObject([{ summary: "备注 无 → 急", changes: [] }]);
  expect(seenWith("viewAudit").map(({ id }) => id)).toEqual(["order"]);
  expect(seenWith("viewExpenses").map(({ id }) => id)).toEqual(["order", "rent", "draft"]);
  expect(seenWith("manageProducts")[1]).toMatchObject({
    summary: "售价 88.00 → 99.00；理由：涨价",
    changes: [price],
    undoBefore: [],
  });
  expect(seenWith("manageProducts", "viewCost")[1]).toBe(log[2]);
});

test("sums stand in the log only with the orders that its reader sees, or who may know the turnover", () => {
  const changes = [{ label: "应收", from: "1,260.00", to: "300.00" }];
  const approved = auditEntry({ summary: "应收 1,260.00 → 300.00；明细 1 项 → 2 项", changes });
  const seenWith = (cap: string, isSeen: boolean) =>
    seenEntries(
      [approved],
      (each) => each === cap,
      () => isSeen,
    );
  const hidden = { summary: "应收 *** → ***；明细 1 项 → 2 项", changes: [{ label: "应收", from: "***", to: "***" }] };
  expect(seenWith("viewAudit", false)).toMatchObject([hidden]);
  expect([seenWith("viewAudit", true), seenWith("viewRevenue", false)]).toEqual([[approved], [approved]]);
});
