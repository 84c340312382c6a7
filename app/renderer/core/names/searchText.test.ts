/*
 * Checks how typed text finds names: first the initials made from a text, then a query against one
 * text, against several fields and against a customer. The later tests build on the first, since
 * letters and digits are also looked for in initials.
 */
import { expect, test } from "vitest";
import type { Customer } from "../records/customer";
import { matchAnyField, matchCustomer, matchText, pinyinInitials } from "./searchText";

// Brackets, dots and blanks add nothing. 一 gives its letter y, but 壹 gives the digit 1.
test.each([
  ["A4彩色打印", "a4csdy"],
  ["北京图文（总店）", "bjtwzd"],
  ["鑫源·欧阳", "xyoy"],
  ["一号店", "yhd"],
  ["壹号 3 楼", "1h3l"],
  ["工商银行", "gsyx"],
  ["曾氏粘胶", "zszj"],
  [undefined, ""],
])("the initials of %s are %s", (text, initials) => {
  expect(pinyinInitials(text)).toBe(initials);
});

// A blank inside letters rules out initials, while four or more digits are compared without blanks
// and dashes.
test.each([
  ["", "北京图文", true],
  ["  ", "", true],
  ["图文", "北京图文", true],
  ["JT", "北京图文", true],
  ["j t", "北京图文", false],
  ["ab", "xABy", true],
  ["1", "一号店", false],
  ["上海", "北京图文", false],
  ["138 0000 0001", "13800000001", true],
  ["0000", "138 0000 0001", true],
  ["00000001", "138 0000 0001", true],
  ["13800000001", "138-0000-0001", true],
  ["0371-65651234", "0371 65651234", true],
  ["13600003333", "１３６００００３３３３", true],
])("the query '%s' for '%s': %s", (query, text, found) => {
  expect(matchText(text, query)).toBe(found);
});

// Without a name given, 铜版纸 is the first filled field, so cs for 彩色 fails.
test("every field is searched, but the initials of one name alone", () => {
  const fields = ["", undefined, "铜版纸", 157, "彩色"];
  expect(matchAnyField("57", fields)).toBe(true);
  expect(matchAnyField("tbz", fields)).toBe(true);
  expect(matchAnyField("cs", fields)).toBe(false);
  expect(matchAnyField("cs", fields, "彩色")).toBe(true);
});

test("a customer is found by name, number, phone, contact, group and tags", () => {
  const customer = {
    name: "启明小学（东区）",
    code: "K-07",
    phone: "010-55550123",
    contact: "林晓",
    group: "学校",
    tags: ["月结", "老客户"],
  } as Customer;
  for (const query of ["qmxx", "小学(东", "小学（东", "k-07", "5555", "林晓", "学校", "老客户"]) {
    expect(matchCustomer(query, customer), query).toBe(true);
  }
  // These are the contact's initials; only the customer's name has its initials searched.
  expect(matchCustomer("lx", customer)).toBe(false);
});
