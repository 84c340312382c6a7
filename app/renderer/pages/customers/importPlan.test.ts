import { expect, test, vi } from "vitest";
import { createFormerNames, newCustomer } from "../../core/customers";
import { DEFAULT_SETTINGS } from "../../core/defaultSettings";
import type { Customer } from "../../core/records/customer";
import { customer } from "../../core/records/samples/customer";
import { exportCustomersExcel } from "../../documents/exports/archives";
import { type CustomerRow, parseCustomerImport } from "../../documents/imports/customerSheet";
import { mapArchiveUnits, mapCustomerImport } from "./importPlan";

const { save } = vi.hoisted(() => ({ save: vi.fn<(contents: Blob, fileName: string) => Promise<boolean>>() }));
vi.mock("../../local/files", async (original) => ({ ...(await original<object>()), saveOrShareFile: save }));

const row = (fields: Partial<CustomerRow>): CustomerRow => ({
  line: 2,
  code: "",
  name: "蓝天",
  level: "normal",
  discountRate: 100,
  creditLimit: 0,
  creditDays: 0,
  contact: "",
  phone: "",
  address: "",
  invoiceTitle: "",
  taxNo: "",
  active: true,
  remark: "",
  ...fields,
});

const sheet = (...rows: Partial<CustomerRow>[]) => ({
  rows: rows.map(row),
  errors: ["第 9 行：没有「客户名称」，已跳过"],
  total: rows.length + 1,
  sheetName: "客户",
});

const SHOP = [
  customer({
    id: "sky",
    code: "K001",
    name: "蓝天 ",
    discountRate: 88.5,
    creditLimit: 5000,
    creditDays: 60,
    level: "vip",
  }),
  customer({ id: "wang-1", name: "王先生", phone: "1", active: false, remark: "急件" }),
  customer({ id: "wang-2", name: "王先生", phone: "2", contacts: undefined, creditCustomer: undefined }),
];

test.each([
  ["everybody sees", true],
  ["its user does not see the credit of", false],
])("a list of customers that %s comes in again unchanged", async (_, canSeeCredit) => {
  const lines = SHOP.map((each) => ({ customer: each, stat: { amount: 90, unpaid: 30 }, prepaid: 20 }));
  const money = { lines, showsRevenue: canSeeCredit, showsDebt: canSeeCredit };
  await exportCustomersExcel(SHOP, DEFAULT_SETTINGS, canSeeCredit, money);
  const [contents, name] = save.mock.lastCall!;
  const read = await parseCustomerImport(new File([contents], name));
  expect(read.rows).toHaveLength(2);
  const plan = mapCustomerImport(read, SHOP, () => canSeeCredit);
  expect(plan).toMatchObject({ toSave: [], added: 0, updated: 0, unchanged: 2 });
});

test("a line changes the customer of its number, else of its name, else makes one", () => {
  const stored = customer({
    id: "sky",
    code: "K001",
    name: "蓝天",
    invoiceTitle: "蓝天公司",
    group: "月结",
    phone: "1",
  });
  const plan = mapCustomerImport(
    sheet({ code: " k001 ", name: "蓝天设计", discountRate: 90 }, { name: "晨光", code: "7" }),
    [stored, customer({ id: "other", name: "蓝天设计" })],
  );
  expect(plan).toMatchObject({ added: 1, updated: 1, total: 3, errors: [expect.stringContaining("第 9 行")] });
  const [changed, added] = plan.toSave;
  expect(changed).toMatchObject({ id: "sky", discountRate: 90, phone: "", group: "月结", invoiceTitle: "蓝天公司" });
  expect(added).toMatchObject({ code: "7", name: "晨光", invoiceTitle: "晨光", creditDays: 0, tags: [] });
});

test("a list of telephone numbers leaves the agreed rate and the credit alone", async () => {
  const school = customer({
    name: "启明小学",
    discountRate: 85,
    creditLimit: 5000,
    creditDays: 15,
    invoiceTitle: "启明",
  });
  const phones = await parseCustomerImport(new File(["客户名称,联系电话\n启明小学,13700000000"], "phones.csv"));
  const { updatedAt: _, ...changed } = { ...school, phone: "13700000000" };
  expect(mapCustomerImport(phones, [school]).toSave).toMatchObject([changed]);
});

test("a new customer without a figure has the usual days to pay, and none where the list says 0", async () => {
  const list = "客户名称,账期（天）\n启明小学,\n晨光,0";
  const added = mapCustomerImport(await parseCustomerImport(new File([list], "a.csv")), []).toSave;
  expect(added.map(({ creditDays }) => creditDays)).toEqual([30, 0]);
  const stored = [customer({ id: "a", name: "启明小学", creditDays: 60 }), customer({ id: "b", name: "晨光" })];
  const { toSave: changed } = mapCustomerImport(await parseCustomerImport(new File([list], "a.csv")), stored);
  expect(changed).toMatchObject([{ id: "b", creditDays: 0 }]);
});

test("two lines for one customer make one record with what both bring", () => {
  const plan = mapCustomerImport(
    sheet({ code: "K001", name: "蓝天设计", phone: "138", discountRate: 90 }, { name: "蓝天", address: "滨江路" }),
    [customer({ id: "sky", code: "K001", name: "蓝天" })],
  );
  expect(plan.toSave).toHaveLength(1);
  expect(plan.toSave).toMatchObject([{ id: "sky", phone: "138", discountRate: 90, address: "滨江路", code: "K001" }]);
});

const unit = (fields: Partial<Customer>): Customer => ({
  ...newCustomer(),
  creditDays: 0,
  importSource: "印特客户档案归并",
  ...fields,
});
const person = (name: string, phone: string, duty = "") => ({ id: name, name, phone, dept: "", duty, remark: "" });

test("the archive keeps what the shop knows: people, notes, prices and credit", () => {
  const stored = customer({
    id: "sky",
    code: "K001",
    name: "蓝天",
    level: "vip",
    creditDays: 60,
    tags: ["急件"],
    prices: [{ productId: "p", price: 2 }],
    contact: "王工",
    phone: "1",
    contacts: [person("李工", "2", "经理")],
    remark: "先付款",
  });
  const given = unit({
    name: "蓝天",
    contact: "张工",
    phone: "3",
    contacts: [person("李工", "2")],
    remark: "由 2 条印特档案归并",
  });
  const plan = mapArchiveUnits([given], [stored], "客户.xls");
  expect(plan).toMatchObject({ added: 0, updated: 1, total: 1, sheetName: "客户.xls", errors: [] });
  const [changed] = plan.toSave;
  expect(changed).toMatchObject({
    id: "sky",
    code: "",
    level: "vip",
    creditDays: 60,
    tags: ["急件"],
    prices: stored.prices,
    contact: "张工",
    phone: "3",
    contacts: [person("李工", "2", "经理"), { name: "王工", phone: "1" }],
    remark: "先付款；由 2 条印特档案归并",
  });
  expect(mapArchiveUnits([given], plan.toSave, "客户.xls")).toMatchObject({ toSave: [], unchanged: 1 });
});

test("two units for one customer make one record, and an unknown unit a new one", () => {
  const stored = customer({ id: "sky", code: "7", name: "蓝天", phone: "0571" });
  const units = [
    unit({ code: "7", name: "蓝天设计", contact: "王工", phone: "1" }),
    unit({ name: "蓝天", contact: "李工", phone: "2" }),
    unit({ id: "new", name: "晨光" }),
  ];
  const { toSave, added, updated } = mapArchiveUnits(units, [stored], "a.xls");
  expect([added, updated]).toEqual([1, 1]);
  expect(toSave).toMatchObject([
    {
      id: "sky",
      code: "7",
      contact: "李工",
      phone: "2",
      contacts: [{ name: "王工", phone: "1" }],
      remark: "其他电话：0571",
    },
    { id: "new", name: "晨光", creditDays: 0 },
  ]);
});

test("two lines of one name with two phones are two customers, also where the shop has one of them", () => {
  const known = customer({ id: "wang", name: "王强", phone: "139 2222 0002", address: "拱墅区" });
  const lines = ["13922220001", "13922220002"].map((phone) => ({
    name: "王强",
    contact: "王强",
    phone,
    address: phone,
  }));
  const { toSave, added } = mapCustomerImport(sheet(...lines), [known]);
  expect([added, toSave.find(({ id }) => id === "wang")?.address]).toEqual([1, "13922220002"]);
  expect(toSave.map(({ phone }) => phone)).toEqual(["13922220001", "13922220002"]);
});

test("a customer who was renamed here is told, and not made a second time", () => {
  const renamed = customer({ id: "wang", name: "王姐茶饮" });
  const written = [{ customerId: "wang", customerName: "王姐奶茶店" }];
  const findRenamed = createFormerNames([renamed], written);
  const old = { name: "王姐奶茶店" };
  const told = { toSave: [], errors: [expect.stringContaining("「王姐奶茶店」现在叫「王姐茶饮」")] };
  expect(mapArchiveUnits([customer(old)], [renamed], "a.xls", findRenamed)).toMatchObject(told);
  const { toSave, errors } = mapCustomerImport(
    sheet(old, { name: "王姐茶饮", phone: "1" }),
    [renamed],
    undefined,
    findRenamed,
  );
  expect([toSave, errors[0]]).toMatchObject([[{ id: "wang", phone: "1" }], told.errors[0]]);
  // The name may have gone to somebody else.
  const other = customer({ id: "other", name: "王姐奶茶店" });
  expect(createFormerNames([renamed, other], written)("王姐奶茶店")).toBeUndefined();
});
