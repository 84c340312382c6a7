import type { BidSubject, CertificateKind } from "../records/bids";
import type { DateText } from "../records/common";

// What the text on a certificate's picture says about its company. A field that no rule finds stays empty.

export interface CertOcrFields
  extends Pick<BidSubject, "name" | "creditCode" | "legalPerson" | "address" | "bankName" | "bankAccount"> {
  validTo: DateText;
}

export type CertOcrField = keyof CertOcrFields;

/** In the order in which the user reads them. */
export const CERT_OCR_FIELD_LABELS: Readonly<Record<CertOcrField, string>> = {
  name: "公司名称",
  creditCode: "统一社会信用代码",
  legalPerson: "法定代表人",
  address: "住所 / 地址",
  bankName: "开户银行",
  bankAccount: "银行账号",
  validTo: "有效期至",
};

const NOTHING_FOUND: CertOcrFields = {
  name: "",
  creditCode: "",
  legalPerson: "",
  address: "",
  bankName: "",
  bankAccount: "",
  validTo: "",
};

export const foundCertificateFields = (fields: CertOcrFields) =>
  (Object.keys(CERT_OCR_FIELD_LABELS) as CertOcrField[])
    .map((key) => ({ key, label: CERT_OCR_FIELD_LABELS[key], value: fields[key].trim() }))
    .filter(({ value }) => value !== "");

const CODE_LENGTH = 18;
/** GB 32100-2015: letters that look like digits are left out. */
const CODE_CHARACTERS = "0123456789ABCDEFGHJKLMNPQRTUWXY";

/** Whether a unified social credit code ends with the check character that the standard asks for. */
export function isValidCreditCode(code: string): boolean {
  const values = [...code.toUpperCase()].map((character) => CODE_CHARACTERS.indexOf(character));
  if (values.length !== CODE_LENGTH || values.includes(-1)) return false;
  // The weights are the powers of 3, modulo 31; the check character makes the sum a multiple of 31.
  let weight = 1;
  let sum = 0;
  for (const value of values.slice(0, -1)) {
    sum += value * weight;
    weight = (weight * 3) % 31;
  }
  return (sum + (values.at(-1) ?? 0)) % 31 === 0;
}

const MISREAD: Readonly<Record<string, string>> = { O: "0", I: "1", L: "1", S: "5", Z: "2", B: "8" };

const IDENTITY_NUMBER = /^\d{6}(19|20)\d{2}(0[1-9]|1[0-2])(0[1-9]|[12]\d|3[01])\d{3}[\dX]$/i;

/** Whether the text has the form of a person's identity number: region, day of birth, serial number. */
export const isIdentityNumber = (text: string) => IDENTITY_NUMBER.test(text.trim());

/** The first credit code of a text, also where the recognition took digits for letters or tore the code apart. */
export function findCreditCode(text: string): string {
  const words = text.toUpperCase().match(/[0-9A-Z]+/g) ?? [];
  const run = words.join("").replace(/[OILSZB]/g, (letter) => MISREAD[letter] ?? letter);
  const starts: number[] = [];
  let end = 0;
  for (const word of words) {
    starts.push(end);
    end += word.length;
  }
  // One in 31 runs of digits passes the check by chance, and the serial number of a licence holds several: a code begins
  // and ends where a word does.
  const edges = new Set([...starts, end]);
  // An identity number is as long, and one in 31 passes as well.
  const codes = starts
    .filter((start) => edges.has(start + CODE_LENGTH))
    .map((start) => run.slice(start, start + CODE_LENGTH));
  return codes.find((code) => isValidCreditCode(code) && !isIdentityNumber(code)) ?? "";
}

const linesOf = (text: string) =>
  text
    .split("\n")
    .map((line) => line.trim())
    .filter((line) => line !== "");

/** Between the two columns of a licence, and what is read in its place; a name of two characters has a smaller one. */
const COLUMN_GAP = /\s{3,}|\s+[|“”"]/;

/** What the recognition makes of colons, rules and wide gaps. */
const GAP = String.raw`[\s:：、,，.。·|“”"]`;
const OUTER_GAPS = new RegExp(`^${GAP}+|${GAP}+$`, "g");
const strip = (text: string) => text.replace(OUTER_GAPS, "");
const clean = (text: string) => strip(text).replace(/\s/g, "");

/** Finds one of the labels, also where its characters stand far apart. */
const anyLabel = (...labels: readonly string[]) =>
  new RegExp(labels.map((label) => [...label].join(`${GAP}*`)).join("|"), "i");

const NAME = anyLabel("名称");
const LEGAL_PERSON = anyLabel("法定代表人", "负责人", "经营者");
const ADDRESS = anyLabel("住所", "地址", "经营场所", "营业场所");
const BANK = anyLabel("开户银行", "开户行");
const ACCOUNT = anyLabel("账号", "帐号", "account");
const TERM = anyLabel("营业期限", "经营期限", "合伙期限", "有效期限", "有效期至", "有效期");

/** What follows the label on the first line that holds it, as far as its column goes. */
function textAfter(lines: readonly string[], label: RegExp): string {
  for (const line of lines) {
    const found = label.exec(line);
    if (found) return clean(strip(line.slice(found.index + found[0].length)).split(COLUMN_GAP)[0] ?? "");
  }
  return "";
}

const atLeast = (length: number, text: string) => (text.length >= length ? text : "");

const COMPANY_ENDING = /(公司|中心|店|厂|合作社|工作室|事务所|研究院|医院|学校|集团)$/;
const OTHER_LINE = /^(名称|类型|住所|经营范围)/;

/** The longest line that reads like a company's name. */
function findCompany(lines: readonly string[]): string {
  const names = lines
    .flatMap((line) => line.split(COLUMN_GAP))
    .map(clean)
    .filter((line) => line.length >= 3 && line.length <= 40 && COMPANY_ENDING.test(line) && !OTHER_LINE.test(line));
  return names.reduce((longest, name) => (name.length > longest.length ? name : longest), "");
}

const daysIn = (text: string): DateText[] =>
  [...text.matchAll(/(20\d{2})[-年./](\d{1,2})[-月./](\d{1,2})/g)].map(
    ([, year, month = "", day = ""]) => `${year}-${month.padStart(2, "0")}-${day.padStart(2, "0")}`,
  );

/** The last day of validity. Licences name the day of their foundation, too, and some have no end: 长期. */
function findEnd(lines: readonly string[]): DateText {
  const at = lines.findIndex((line) => TERM.test(line));
  const [line = "", below = ""] = at < 0 ? [] : lines.slice(at, at + 2);
  const term = textAfter([line.replace(/\s*至\s*/g, "至")], TERM);
  const days = daysIn(term);
  // 2018年3月12日 / 至 2038年3月11日
  const wrapped = days.length === 1 && !term.includes("至") && /至(.*)/.exec(clean(below))?.[1];
  if (/长期|永久/.test(term + (wrapped || ""))) return "";
  return daysIn(wrapped || "")[0] ?? days.at(-1) ?? "";
}

function readLicence(text: string): CertOcrFields {
  const lines = linesOf(text);
  return {
    ...NOTHING_FOUND,
    name: atLeast(2, textAfter(lines, NAME)) || findCompany(lines),
    creditCode: findCreditCode(text),
    legalPerson: /[\u4E00-\u9FA5]{2,6}/.exec(textAfter(lines, LEGAL_PERSON))?.[0] ?? "",
    address: atLeast(4, textAfter(lines, ADDRESS)),
    validTo: findEnd(lines),
  };
}

function readAccountPermit(text: string): CertOcrFields {
  const lines = linesOf(text);
  const bankLine = () =>
    lines.map(clean).find((line) => line.includes("银行") && line.length >= 4 && line.length <= 30);
  const accountLine = lines.find((line) => ACCOUNT.test(line));
  // The permit's own number begins with a letter.
  const numbers = ((accountLine ?? text).match(/(?<![A-Z\d])\d[\d -]{7,30}\d/gi) ?? [])
    .map((number) => number.replace(/\D/g, ""))
    .filter(({ length }) => length >= 8 && length <= 25);
  // Without the label, which is not always read, days and telephone numbers stand beside it.
  if (!accountLine) numbers.sort((a, b) => b.length - a.length);
  return {
    ...NOTHING_FOUND,
    bankName: atLeast(2, textAfter(lines, BANK)) || bankLine() || "",
    bankAccount: numbers[0] ?? "",
  };
}

export const extractCertificateFields = (text: string, kind: CertificateKind): CertOcrFields =>
  kind === "accountPermit" ? readAccountPermit(text) : readLicence(text);
