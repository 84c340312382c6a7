import { describe, expect, test } from "vitest";
import { auditUndoHint, buildAuditEntry, buildChangeList, buildDeleteAuditEntry, formatAuditValue } from "./audit";
import { customer } from "./records/samples/customer";
import { order, orderItem } from "./records/samples/order";

const saveCustomer = (
  before: Parameters<typeof customer>[0] | null,
  after: Parameters<typeof customer>[0],
  reason?: string,
) =>
  buildAuditEntry({
    entity: "customer",
    entityId: "cus_1",
    entityLabel: "蓝天设计院",
    before: before && customer(before),
    after: customer(after),
    createSummary: "新增客户「蓝天设计院」",
    reason,
  });

describe("an entry of the audit log", () => {
  test("a new record is told by its summary and the reason", () => {
    expect(saveCustomer(null, {}, "补录")).toEqual({
      action: "create",
      entity: "customer",
      entityId: "cus_1",
      entityLabel: "蓝天设计院",
      summary: "新增客户「蓝天设计院」；补录",
      undo: { page: "customers", id: "cus_1", hint: "如需撤销，到对应页面删除这条记录（原始数据不保留）。" },
    });
  });

  test("a change lists the fields in the order of their table", () => {
    const entry = saveCustomer(
      { creditLimit: 1000 },
      { creditLimit: 2000.5, level: "vip", updatedAt: "later" },
      "老客户",
    );
    expect(entry).toMatchObject({
      action: "update",
      summary: "客户等级 普通客户 → VIP 客户；信用额度 1000.00 → 2000.50；老客户",
      changes: [
        { label: "客户等级", from: "普通客户", to: "VIP 客户" },
        { label: "信用额度", from: "1000.00", to: "2000.50" },
      ],
    });
  });

  test("without a change there is an entry only for a reason", () => {
    expect(saveCustomer({}, { updatedAt: "later" })).toBeNull();
    expect(saveCustomer({}, {}, "复核")).toMatchObject({ action: "update", summary: "复核", changes: [] });
  });

  test("a deleted record cannot be opened, and system entries have none", () => {
    expect(buildDeleteAuditEntry("order", "ord_1", "GD2503010001")).toMatchObject({
      action: "delete",
      summary: "删除记录",
    });
    expect(auditUndoHint("order", "ord_1", "delete")).not.toHaveProperty("id");
    expect(auditUndoHint("system", "bulk", "update")).toMatchObject({ page: "audit" });
    expect(auditUndoHint("system", "bulk", "update")).not.toHaveProperty("id");
  });
});

describe("what counts as a change", () => {
  test.each<[string, unknown, unknown, string | null]>([
    ["tags", [], undefined, null],
    ["tags", undefined, ["月结", "设计院"], "（空） → 月结、设计院"],
    ["active", undefined, false, null],
    ["active", undefined, true, "（空） → 是"],
    ["settled", 0, false, null],
    ["remark", null, "", null],
    ["stock", 0, "", "0 → （空）"],
    ["stock", 3, 2.5, "3 → 2.5"],
    ["stock", 1.23456, "1.23", "1.23 → 1.23"],
    ["price", 12, 12.5, "12.00 → 12.50"],
    ["cost", 0.085, 0.09, "0.085 → 0.09"],
    ["invoiceStatus", undefined, "issued", "不需开票 → 已开票"],
    ["auditStatus", undefined, "approved", "（空） → 已审核"],
    ["level", "constructor", "trade", "constructor → 同行客户"],
    ["items", [{ name: "A", qty: 1 }], [{ qty: 1, name: "A" }], null],
    ["items", [{ qty: 1 }], [{ qty: 2 }, { qty: 1 }], "1 项 → 2 项"],
    ["prepayAmount", 0, 5, "0 → 5"],
  ])("%s from %j to %j", (field, before, after, change) => {
    const texts = buildChangeList({ [field]: before }, { [field]: after }, [field]).map(
      ({ from, to }) => `${from} → ${to}`,
    );
    expect(texts).toEqual(change === null ? [] : [change]);
  });

  test("a field without a label is shown under its own name", () => {
    expect(buildChangeList(null, { prepayAmount: 5, totalAmount: 5 }, ["prepayAmount", "totalAmount"])).toMatchObject([
      { label: "prepayAmount" },
      { label: "应收" },
    ]);
  });

  test("a changed line shows, though its order has as many lines as before", () => {
    const [before, after] = [1, 2].map((price) => order({ items: [orderItem({ price })] }));
    expect(buildChangeList(before, after, ["items"])).toEqual([{ label: "明细", from: "1 项", to: "1 项" }]);
    expect(formatAuditValue("extra", {})).toBe("（已改动）");
  });
});
