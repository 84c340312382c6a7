import { expect, test } from "vitest";
import { user } from "../../../core/records/samples/user";
import { EMPTY_STAFF_FORM, needsOwnerCode, staffFormFault, staffFormOf } from "./staffForm";

const boss = user({ id: "boss", username: "13800000001", role: "owner", caps: [] });
const old = user({ id: "old", username: "1001", name: "老周", role: "staff", caps: ["viewReports"] });
const filled = { ...EMPTY_STAFF_FORM, username: "13800000009", name: "小林", password: "12345678" };

test.each([
  ["complete", {}, ""],
  ["without a name", { name: " " }, "请填写登录账号与姓名"],
  ["with ten digits", { username: "1380000000" }, "手机号必须是 11 位数字"],
  ["with a short password", { password: "1234567" }, "新员工的初始密码至少 8 位"],
  ["under the number of another", { username: ` ${boss.username} ` }, "该登录账号已存在"],
  ["of somebody hired tomorrow", { hiredOn: "2999-01-01" }, "入职时间不能是未来日期"],
  ["of somebody hired in the year 25", { hiredOn: "0025-01-01" }, "请填写完整的入职时间，年份用四位数"],
])("a new account %s", (_case, change, fault) => {
  expect(staffFormFault({ ...filled, ...change }, undefined, [boss, old])).toBe(fault);
});

test("a stored account keeps its name and, without a new one, its password", () => {
  const form = staffFormOf(old);
  expect(staffFormFault(form, old, [boss, old])).toBe("");
  expect(staffFormFault({ ...form, password: "1234567" }, old, [boss, old])).toBe("密码至少 8 位");
});

test("the owner's code is asked for where somebody gets all rights or another password", () => {
  const owner = { role: "owner" } as const;
  expect([filled, { ...filled, ...owner }].map((form) => needsOwnerCode(form, undefined))).toEqual([false, true]);
  const form = staffFormOf(old);
  const forms = [form, { ...form, ...owner }, { ...form, password: "12345678" }];
  expect(forms.map((changed) => needsOwnerCode(changed, old))).toEqual([false, true, true]);
  expect(needsOwnerCode(staffFormOf(boss), boss)).toBe(false);
});
