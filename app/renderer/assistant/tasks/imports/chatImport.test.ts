/*
 * Tests how a sheet is recognised by its headers, then drives reading, confirming and undoing
 * through a fake shop and a fake card. The card keeps the latest preview between calls, so each
 * step sees what the one before it left behind. The mapping service is mocked, and fake-indexeddb
 * takes the place of the browser's database.
 */
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { HAS_PREPAID } from "../../../core/importRollback";
import { customer } from "../../../core/records/samples/customer";
import { IMPORT_KIND_ORDER, IMPORT_KINDS } from "../../../documents/imports/migration/kinds";
import { canUndoImport, changeImportKind, confirmImport, readChatImport, undoImport } from "./chatImport";
import { detectImportKind, refineImportMapping } from "./detectKind";
import type { ChatImportPreview } from "./importRecords";

/**
 * Vitest moves vi.mock above the imports, so the mock function has to be hoisted as well to exist
 * when the factory runs.
 */
const ask = vi.hoisted(() => vi.fn());
vi.mock("../../../cloud/ai/aiOperations", () => ({ askAiImportMapping: ask }));

// Uses the labels of each kind as headers, so a new or renamed field that makes two kinds look
// alike fails here.
test.each(IMPORT_KIND_ORDER)("the program's own template for %s is recognised", (kind) => {
  const [best] = detectImportKind(IMPORT_KINDS[kind].fields.map(({ label }) => label));
  expect(best).toMatchObject({ kind, missingRequired: [] });
});

// Only the winning kind is checked, not its completeness: two of the order sheets have no customer
// column and must still be taken for orders.
test.each([
  ["供货商 联系人 电话", "suppliers"],
  ["客户名称 欠款金额", "openingReceivable"],
  ["客户 金额 已收 未收", "openingReceivable"],
  ["单位名称 联系人 手机 地址", "customers"],
  ["日期 单号 客户 项目 数量 单价 金额", "orders"],
  ["日期 项目 数量 单价 金额 已付", "orders"],
  ["日期 项目 金额", "orders"],
  ["品名 单位 单价 库存数量 库存金额 更新日期", "products"],
  ["类别 品名 规格 零售价 单位 老客户价 说明", "products"],
])("a sheet with %s holds %s", (heads, kind) => {
  expect(detectImportKind(heads.split(" "))[0]?.kind).toBe(kind);
});

test("the service fills gaps, and moves no column that has its field", async () => {
  const table = { sheetName: "", headers: ["客户名称", "货款", "摘要"], rows: [] };
  // The default throws when no receivable detection is found, so the test cannot go on with an
  // undefined mapping.
  const [{ mapping } = expect.fail()] = detectImportKind(table.headers).filter(
    ({ kind }) => kind === "openingReceivable",
  );
  // The answers include a different field for 客户名称, customerName for 货款, the inherited property
  // name toString, and null. None of these may reach the result.
  ask.mockResolvedValue({
    mapping: [
      { header: "客户名称", field: "amount", confidence: 99 },
      { header: "货款", field: "customerName", confidence: 90 },
      { header: "货款", field: "amount", confidence: 1 },
      { header: "摘要", field: "toString", confidence: 90 },
      null,
    ],
  });
  const refined = await refineImportMapping("openingReceivable", table, mapping);
  // Index 1 is 货款, so the entry with a confidence of only 1 is the one that agrees with the
  // result.
  expect(refined.mapping).toEqual({ ...mapping, amount: 1 });
});

const sheet = (...lines: string[]) => new File([lines.join("\n")], "老客户.csv");
/**
 * Two rows, hence the created count of 2 in the tests that start from an empty shop.
 */
const CUSTOMERS = sheet("客户名称,联系电话,地址", "晨光,138,城东", "启明,139,城西");

/**
 * Overrides are spread last and win. By default every right is granted and bulkImport reports 2
 * created, whatever it is given.
 */
function shopWith(fields: object = {}) {
  return {
    ...{
      customers: [],
      products: [],
      suppliers: [],
      orders: [],
      purchases: [],
      prepays: [],
      accounts: [],
      ledger: [],
      users: [],
      currentUser: null,
    },
    can: () => true,
    toast: vi.fn(),
    bulkImport: vi.fn(async () => ({ created: 2, failed: 0, errors: [] })),
    rollbackImport: vi.fn(async () => ({ deleted: 2, retained: [], status: "rolledBack" as const })),
    ...fields,
  } as never as Parameters<typeof confirmImport>[1] & { bulkImport: ReturnType<typeof vi.fn> };
}

/**
 * Each change makes a new object, so a preview read earlier stays as it was.
 */
function cardOf(first: ChatImportPreview) {
  let shown = first;
  return {
    read: () => shown,
    change: (changes: Partial<ChatImportPreview>) => {
      shown = { ...shown, ...changes };
    },
  };
}

test("a list that came in meanwhile is shown anew instead of being written twice", async () => {
  const card = cardOf(await readChatImport(CUSTOMERS, shopWith()));
  expect(card.read()).toMatchObject({ kind: "customers", plan: { stats: { created: 2 } } });
  const grown = shopWith({ customers: [customer({ name: "晨光" })] });
  // The new plan holds one record where the shown one held two, so confirming only replaces the
  // plan.
  await confirmImport(card, grown);
  expect(grown.bulkImport).not.toHaveBeenCalled();
  expect(card.read()).toMatchObject({ status: "preview", plan: { stats: { created: 1 } } });
  // Now both counts are 1, and the same press writes.
  await confirmImport(card, grown);
  expect(grown.bulkImport).toHaveBeenCalledOnce();
  expect(card.read().status).toBe("done");
});

test("an import that broke off goes on with its batch, and is taken back whole", async () => {
  const shop = shopWith();
  const card = cardOf(await readChatImport(CUSTOMERS, shop));
  // Fails the first call only; the retry gets the default answer.
  shop.bulkImport.mockRejectedValueOnce(new Error("断网"));
  await confirmImport(card, shop);
  expect(card.read()).toMatchObject({ status: "preview", error: expect.stringContaining("断网") });
  await confirmImport(card, shop);
  const [first, second] = shop.bulkImport.mock.calls;
  // Compares the whole payload, batch included: the retry must send the same plan under the same
  // batch.
  expect(second?.[0]).toEqual(first?.[0]);
  await undoImport(card, shop);
  expect(shop.rollbackImport).toHaveBeenCalledWith(first?.[0].batch.id);
  expect(card.read().status).toBe("rolledback");
});

test("what cannot be taken back says what stands against it", async () => {
  const retained = [{ entity: "customers", id: "prepaid", status: HAS_PREPAID }];
  // The id matches the retained record, which is how the message can name the customer.
  const shop = shopWith({
    customers: [customer({ id: "prepaid", name: "江城医院" })],
    rollbackImport: async () => ({ deleted: 1, retained, status: "partial" }),
  });
  const card = cardOf(await readChatImport(CUSTOMERS, shop));
  await confirmImport(card, shop);
  await undoImport(card, shop);
  expect(card.read()).toMatchObject({
    status: "rollbackpartial",
    error: expect.stringContaining("「江城医院」还有预存余额，请先到「客户档案」点「预存」"),
  });
});

test("a sheet gives no customer a discount that its user may not see", async () => {
  const file = sheet("客户名称,联系电话,协议折扣率,信用额度", "晨光,138,80,90000");
  const customersFor = async (...caps: string[]) =>
    (await readChatImport(file, shopWith({ can: (cap: string) => caps.includes(cap) }))).plan?.customers;
  // Without viewProfit the sheet's 80 and 90000 give way to the values of a blank customer, 100
  // and 0.
  const hidden = await customersFor("manageCustomers");
  expect(hidden).toMatchObject([{ name: "晨光", phone: "138", discountRate: 100, creditLimit: 0 }]);
  const seen = await customersFor("manageCustomers", "viewProfit");
  expect(seen).toMatchObject([{ discountRate: 80, creditLimit: 90000 }]);
});

test("staff see and write only what they have the right to bring in", async () => {
  const staff = shopWith({ can: (cap: string) => ["manageProducts", "deleteRecords"].includes(cap) });
  const preview = await readChatImport(CUSTOMERS, staff);
  expect(preview.plan).toBeUndefined();
  // Borrows a plan from a shop with full rights, so that confirmImport gets past its check for a
  // plan and has to refuse on the right itself.
  await confirmImport(cardOf({ ...preview, plan: (await readChatImport(CUSTOMERS, shopWith())).plan }), staff);
  expect(staff.bulkImport).not.toHaveBeenCalled();
  expect((await changeImportKind(preview, "orders", staff)).plan).toBeUndefined();
  expect((await changeImportKind(preview, "products", staff)).plan).toBeDefined();
  // Undo needs deleteRecords and the right to the kind; staff hold both for products, but orders
  // ask for manageSettings.
  expect([canUndoImport("products", staff.can), canUndoImport("orders", staff.can)]).toEqual([true, false]);
});
