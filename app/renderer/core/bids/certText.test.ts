/*
 * Feeds made-up recognition results, with their stray quotes, torn labels and misread letters, to
 * the credit code check, the search for a code and the reading of whole certificates. One code
 * with a correct check character serves all of them, so a failure points at the reading and not at
 * the sample.
 */
import { expect, test } from "vitest";
import { extractCertificateFields, findCreditCode, foundCertificateFields, isValidCreditCode } from "./certText";

const CODE = "91350100M000100Y43";

// The check repairs nothing: the letter O is refused here, while findCreditCode turns it into 0
// first.
test.each([
  [CODE, true],
  [CODE.toLowerCase(), true],
  ["91350100M000100Y34", false],
  ["9135O100M000100Y43", false],
  [CODE.slice(1), false],
])("the check character of %s counts: %s", (code, isValid) => {
  expect(isValidCreditCode(code)).toBe(isValid);
});

// 18 digits within each of these serial numbers pass the check.
const SERIALS = ["320594002019807818336", "320594002019527089946"];

// A code must begin and end at word edges. "9135 0100 M000 100Y 43" does, at 0 and 18; a serial
// number of 21 digits has no edge at 18.
test.each([
  ["a letter in place of a digit", "统一社会信用代码：9I35OIOOM000100Y43", CODE],
  ["torn apart", "信用代码 9135 0100 M000 100Y 43", CODE],
  ["below serial numbers", `编号 ${SERIALS.join("\n")}\n${CODE}`, CODE],
  ["above a serial number, and not to be read itself", `91320594MA1N00013B\n${SERIALS.join("\n")}`, ""],
  ["beside an identity number that passes the check", `身份证号 110101199003070699\n${CODE}`, CODE],
])("a credit code is found: %s", (_case, text, code) => {
  expect(findCreditCode(text)).toBe(code);
});

/**
 * Two columns share each line, so a value must stop at the wide gap or stray quote.
 */
const LICENCE = `营业执照
统一社会信用代码
${CODE}
名 ， 称 蓝天图文制作有限公司              注册 资 本 100万元整
类    型 ”有限责任公司                      成立 日期 2019 年 3 月 2 日
法定代表人 王小明                            营业期限 2019年03月02日至2039年03月01日
经 营 范 围 图文设计、制作;   住    所”江城市人民路 8 号`;

// Only filled fields are compared, so a row also proves that nothing else was found. In the
// misread permit the number after "j" is skipped because a letter precedes it.
test.each([
  [
    "a licence",
    "license",
    LICENCE,
    {
      name: "蓝天图文制作有限公司",
      creditCode: CODE,
      legalPerson: "王小明",
      address: "江城市人民路8号",
      validTo: "2039-03-01",
    },
  ],
  [
    "a licence without an end",
    "license",
    "名 称 蓝天图文有限公司 ”注册资本 壹佰万元整\n类 型 有限责任公司    成立日期 2018年03月12日\n营业期限 长期",
    { name: "蓝天图文有限公司" },
  ],
  [
    "a licence whose term needs two lines",
    "license",
    "成立日期 2018年03月12日\n营业期限 2018年03月12日\n经营范围 图文设计    至 2038年03月11日",
    { validTo: "2038-03-11" },
  ],
  [
    "a licence whose name stands on a line of its own",
    "qualification",
    "名称\n类型有限责任公司\n城东店\n蓝天图文有限公司\n法定代表人 John",
    { name: "蓝天图文有限公司" },
  ],
  [
    "an account permit",
    "accountPermit",
    "开户许可证\n核准号 J3050012345601\n开户银行：江城农商行城东支行\n账 号：6222 0000 1234 5678 901",
    { bankName: "江城农商行城东支行", bankAccount: "6222000012345678901" },
  ],
  [
    "an account permit whose label is misread",
    "accountPermit",
    "核准号: j3910001234501\n2018年03月12日\n账 S 3500 1234 5678 9012 3456",
    { bankAccount: "35001234567890123456" },
  ],
  ["an identity card", "legalId", "有效期限 2015.03.12-2035.03.12", { validTo: "2035-03-12" }],
  ["nothing", "license", "", {}],
] as const)("%s gives what it says", (_case, kind, text, fields) => {
  const found = foundCertificateFields(extractCertificateFields(text, kind));
  expect(Object.fromEntries(found.map(({ key, value }) => [key, value]))).toEqual(fields);
});
