import { expect, test } from "vitest";
import { INITIAL_ADDRESS_CHECK } from "../../ui/address/address";
import { findResetFault } from "./passwordReset";
import { EMPTY_REGISTRATION, findRegistrationFault, type RegistrationDraft, toRegistration } from "./registration";
import { unlockCodeError } from "./unlockCode";

const COMPLETE: RegistrationDraft = {
  ...EMPTY_REGISTRATION,
  shopName: " 晨光图文 ",
  ownerName: "  ",
  addressCheck: { ...INITIAL_ADDRESS_CHECK, valid: true, error: "", text: "江苏省苏州市姑苏区人民路 88 号" },
  phone: "139 0000 0001 ",
  code: "123456",
  password: " 2345678",
  repeat: " 2345678",
};

test.each<[Partial<RegistrationDraft>, string]>([
  [{ shopName: "  " }, "请填写店铺名称"],
  [{ addressCheck: INITIAL_ADDRESS_CHECK }, "请选择门店地址的省 / 市 / 区"],
  [{ addressCheck: { ...INITIAL_ADDRESS_CHECK, error: "" } }, "请填写门店地址"],
  [{ phone: "23900000001" }, "请填写 11 位手机号"],
  [{ code: " " }, "请先获取并填写短信验证码"],
  [{ password: "1234567", repeat: "1234567" }, "登录密码至少 8 位"],
  [{ repeat: "2345678" }, "两次输入的密码不一致"],
])("a registration with %o is refused: %s", (change, message) => {
  expect(findRegistrationFault({ ...COMPLETE, ...change })?.message).toBe(message);
});

test("a complete registration is sent trimmed, but for the password, and without what was left empty", () => {
  expect(findRegistrationFault(COMPLETE)).toBeUndefined();
  expect(toRegistration(COMPLETE)).toEqual({
    shopName: "晨光图文",
    address: "江苏省苏州市姑苏区人民路 88 号",
    phone: "13900000001",
    code: "123456",
    password: " 2345678",
  });
});

test.each([
  [{ code: " " }, "请填写短信里的验证码"],
  [{ password: "1234567" }, "新密码至少 8 位"],
  [{ repeat: "" }, "两次输入的新密码不一致"],
  [{}, undefined],
])("a new password with %o is refused: %s", (change, message) => {
  const draft = { phone: "13900000001", code: "123456", password: "12345678", repeat: "12345678", ...change };
  expect(findResetFault(draft)?.message).toBe(message);
});

test.each([
  ["12345", "12345", "请输入 6 位数字"],
  ["123456", "123457", "两次输入的解锁码不一致"],
  ["123456", "123456", ""],
])("the unlock codes %s and %s are refused: %s", (code, repeat, message) => {
  expect(unlockCodeError(code, repeat)).toBe(message);
});
