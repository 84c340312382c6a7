import { expect, test } from "vitest";
import type { ArchiveRecord } from "../../../documents/imports/customerArchive";
import { applyMergeChoices, findNearDuplicateUnits, groupArchiveRecords } from "./grouping";
import { cleanArchiveName, isPersonName, splitDeptPerson } from "./names";
import { buildArchiveUnit } from "./units";

const inGroup = (group: string, ...names: string[]): ArchiveRecord[] =>
  names.map((name, index) => ({ name, group, phone: `${index + 1}` }));

const customersOf = async (records: ArchiveRecord[]) =>
  (await groupArchiveRecords(records)).units.map(({ customer }) => customer);

test.each([
  ["滨江大学（电话找王老师）13800000000", "滨江大学"],
  ["滨江大学（东校区）", "滨江大学（东校区）"],
  ["\u3000晨光(记账)\t0571-8820 6000", "晨光"],
  ["滨江大学-教务处0571-88206000转801", "滨江大学-教务处"],
  ["滨江大学-教务处 +86 13800000000", "滨江大学-教务处"],
  ["三联 305", "三联 305"],
])("the name %s reads %s", (name, clean) => {
  expect(cleanArchiveName(name)).toBe(clean);
});

test.each([
  ["王小明老师", true],
  ["欧阳 小明（女）", true],
  ["后勤部", false],
  ["王", false],
  ["本人客户", false],
])("%s is a person: %s", (text, isPerson) => {
  expect(isPersonName(text)).toBe(isPerson);
});

test("a department and its person are parted at the last word for a department", () => {
  expect(splitDeptPerson("机械学院办公室王小明主任")).toEqual({ department: "机械学院办公室", person: "王小明" });
  expect([splitDeptPerson("王小明"), splitDeptPerson("财务处")]).toEqual([undefined, undefined]);
});

test("the lines of a group become one customer with all its people", async () => {
  const [customer, ...others] = await customersOf(
    inGroup("滨江医院", "滨江医院-财务处-王小明", "滨江医院实验室李小强老师", "滨江医院 — 后勤部 — 赵敏", "散户"),
  );
  expect(others).toEqual([]);
  expect(customer).toMatchObject({
    name: "滨江医院",
    group: "滨江医院",
    contact: "王小明",
    phone: "1",
    contacts: [
      { name: "李小强", dept: "实验室", phone: "2" },
      { name: "赵敏", dept: "后勤部", phone: "3" },
    ],
    creditDays: 30,
    invoiceTitle: "滨江医院",
    remark: "由 3 条印特档案归并",
  });
});

test("a phone number that was written into the name is kept as one", async () => {
  const [customer] = await customersOf([
    { name: "蓝天设计-王小明（电话 0571-8820 6000）", phone: "-" },
    { name: "蓝天设计-财务部-李强13800000000" },
    { name: "蓝天设计-后勤部-赵敏13800000001", phone: "13900000000" },
    { name: "蓝天设计-工程部-孙丽0571-88206000转801" },
  ]);
  expect(customer).toMatchObject({
    phone: "0571-88206000",
    contacts: [{ phone: "13800000000" }, { phone: "13900000000" }, { phone: "0571-88206000转801" }],
  });
});

test("a group that only says how a customer pays makes no unit", async () => {
  const customers = await customersOf([
    ...inGroup("月结", "蓝天设计-王小明", "晨光图文", "蓝天设计（财务）"),
    ...inGroup("会员卡", "东方广告"),
    ...inGroup("单独", "三联书店"),
  ]);
  expect(customers).toMatchObject([
    { name: "蓝天设计", group: "月结", contact: "王小明" },
    { name: "晨光图文", group: "月结", remark: "" },
    { name: "蓝天设计（财务）" },
    { name: "东方广告", group: "会员卡" },
    { name: "三联书店", group: "单独" },
  ]);
});

test("a group of a trade is no customer: its schools stay apart", async () => {
  const schools = ["滨江一中-王伟", "启明小学-李娜", "育英小学-张强"];
  expect(await customersOf(inGroup("学校", ...schools))).toMatchObject([
    { name: "滨江一中", contact: "王伟" },
    { name: "启明小学", contact: "李娜" },
    { name: "育英小学", contact: "张强" },
  ]);
});

test("numbers without a person stay in the remark", () => {
  const lines = inGroup("", "蓝天-王小明", "蓝天-后勤部", "蓝天-后勤部");
  expect(buildArchiveUnit("蓝天", "", lines).customer.remark).toBe(
    "由 3 条印特档案归并；部门：后勤部；其他电话：后勤部 2 / 后勤部 3",
  );
});

test("near duplicates are offered, and made one with the people of both when the user says so", async () => {
  const result = await groupArchiveRecords([
    ...inGroup("", "滨江大学医学院-李强"),
    ...inGroup("", "滨江大学-王小明", "滨江大学附近的一家小小小小小店", "滨江大学2期"),
  ]);
  expect(result.review).toEqual([{ kind: "near-duplicate-unit", names: ["滨江大学", "滨江大学医学院"] }]);
  expect(result.stats).toEqual({ input: 4, units: 4, personContacts: 2 });

  const [{ names } = { names: ["", ""] as const }] = result.review;
  expect(applyMergeChoices(result, [{ names, merge: false }])).toBe(result);
  const merged = applyMergeChoices(result, [{ names, merge: true }]);
  expect(merged).toMatchObject({ review: [], stats: { input: 4, units: 3, personContacts: 2 } });
  expect(merged.units[0]).toMatchObject({
    customer: { name: "滨江大学", contact: "王小明", contacts: [{ name: "李强", phone: "1", dept: "医学院" }] },
    sourceRecords: [{ name: "滨江大学-王小明" }, { name: "滨江大学医学院-李强" }],
  });
  // Nothing is lost for another choice.
  expect(result.units.map(({ sourceRecords }) => sourceRecords.length)).toEqual([1, 1, 1, 1]);
});

test("an archive of 20,000 lines is grouped while the window answers, and can be broken off", async () => {
  const records = Array.from({ length: 20_000 }, (_, index) => ({
    name: `第${index}设计院-王小明`,
    phone: `${index}`,
  }));
  let turns = 0;
  const timer = setInterval(() => turns++, 0);
  const progress: number[] = [];
  const { units } = await groupArchiveRecords(records, { onProgress: (done, total) => progress.push(done / total) });
  clearInterval(timer);
  expect(units).toHaveLength(20_000);
  expect(turns).toBeGreaterThan(3);
  expect(progress).toEqual([...progress].sort((a, b) => a - b));

  const controller = new AbortController();
  const grouping = groupArchiveRecords(records, { signal: controller.signal, onProgress: () => controller.abort() });
  await expect(grouping).rejects.toMatchObject({ name: "AbortError" });
});

test("only names that begin alike are compared", () => {
  const unit = (name: string) => buildArchiveUnit(name, "", [{ name }]);
  const short = "滨江大学";
  expect(findNearDuplicateUnits([unit(short), unit(`${short}一二三四五六七八九处`)])).toHaveLength(1);
  expect(findNearDuplicateUnits([unit(short), unit(`${short}一二三四五六七八九十处`)])).toEqual([]);
});
