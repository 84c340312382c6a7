import { newId } from "../basics/ids";
import { roundMoney } from "../basics/numbers";
import { trimmed } from "../basics/texts";
import type { BidCertificate, BidPackage, BidQuoteSlot, BidSubject, CertificateKind } from "../records/bids";
import type { Money } from "../records/common";
import type { Quote, QuoteIssuer } from "../records/quote";

// The companies that quote under their own letterheads, and their certificates.

/** Also the order in which certificates are printed. */
export const CERT_KINDS: readonly { kind: CertificateKind; label: string; hint: string }[] = [
  { kind: "license", label: "营业执照", hint: "三证合一后的营业执照，正本或副本" },
  { kind: "accountPermit", label: "开户许可证", hint: "基本存款账户信息 / 开户许可证" },
  { kind: "legalId", label: "法人身份证", hint: "正反面各一张；仅用于比价材料，不做他用" },
  { kind: "authorization", label: "授权委托书", hint: "经办人不是法人时用" },
  { kind: "qualification", label: "资质证书", hint: "印刷经营许可证等行业资质" },
  { kind: "other", label: "其他", hint: "社保、纳税、无重大违法记录声明等" },
];

export const certKindLabel = (kind: string) => CERT_KINDS.find((each) => each.kind === kind)?.label ?? "其他";

/** Where another page leaves the id of the entity that the entities page is to open. */
export const BID_SUBJECT_FOCUS_KEY = "velmora.bidSubject.focus";

export const newBidSubject = (): BidSubject => ({
  id: newId("subj"),
  name: "",
  legalName: "",
  creditCode: "",
  legalPerson: "",
  legalIdNo: "",
  address: "",
  phone: "",
  contact: "",
  contactPhone: "",
  bankName: "",
  bankBranch: "",
  bankAccount: "",
  certs: [],
  isDefault: false,
  active: true,
  remark: "",
  createdAt: "",
  updatedAt: "",
});

export const newBidCertificate = (kind: CertificateKind = "license"): BidCertificate => ({
  id: newId("cert"),
  kind,
  no: "",
  imageId: "",
  validTo: "",
  issuedBy: "",
  remark: "",
});

const joinFilled = (separator: string, ...texts: string[]) =>
  texts
    .map(trimmed)
    .filter((text) => text !== "")
    .join(separator);

/** The form of a unified social credit code; whether its check character is right shows where it is read. */
export const isCreditCodeShape = (text: string) => /^[0-9A-Z]{18}$/.test(trimmed(text).toUpperCase());

/** What a quote under this letterhead still lacks. */
export function bidSubjectMissingFields(subject: BidSubject): string[] {
  const { name, legalName, creditCode, legalPerson, address, phone, bankName, bankAccount, certs } = subject;
  const lacks: readonly [label: string, isThere: unknown][] = [
    ["主体简称", trimmed(name)],
    ["公司全称", trimmed(legalName)],
    ["统一社会信用代码（18 位）", isCreditCodeShape(creditCode)],
    ["法定代表人", trimmed(legalPerson)],
    ["注册地址", trimmed(address)],
    ["联系电话", trimmed(phone)],
    ["开户银行", trimmed(bankName)],
    ["银行账号", trimmed(bankAccount)],
    ["证照图片", certs.length > 0],
  ];
  return lacks.filter(([, isThere]) => !isThere).map(([label]) => label);
}

/** An identity number of which only the ends can be read. One that is masked already stays. */
export function maskIdNo(text: string): string {
  const number = trimmed(text);
  if (number.includes("*")) return number;
  const shown = number.length > 8 ? 4 : Math.min(1, number.length);
  const hidden = Math.max(0, number.length - 2 * shown);
  return number.length < 2 ? number : number.slice(0, shown) + "*".repeat(hidden) + number.slice(-shown);
}

/** An account number of which only the last four digits can be read. One that is masked already stays. */
export function maskBankAccount(text: string): string {
  if (text.includes("*")) return text;
  const number = text.replace(/\s/g, "");
  if (number.length <= 4) return "*".repeat(number.length);
  return `${"**** ".repeat(Math.ceil((number.length - 4) / 4))}${number.slice(-4)}`;
}

/** The letterhead as a quote keeps it. */
export function buildQuoteIssuer(subject: BidSubject): QuoteIssuer {
  const [name, legalName] = [trimmed(subject.name), trimmed(subject.legalName)];
  return {
    subjectId: subject.id,
    name: name || legalName,
    legalName: legalName || name,
    creditCode: trimmed(subject.creditCode).toUpperCase(),
    address: trimmed(subject.address),
    phone: trimmed(subject.phone) || trimmed(subject.contactPhone),
    legalPerson: trimmed(subject.legalPerson),
    bankName: joinFilled(" ", subject.bankName, subject.bankBranch),
    bankAccount: trimmed(subject.bankAccount),
  };
}

/** The entity that quotes at this place of a package. One that was deleted and typed in anew is known by its full name. */
export function slotSubject({ subjectId, issuer }: BidQuoteSlot, subjects: readonly BidSubject[]) {
  const fullName = trimmed(issuer?.legalName);
  return (
    subjects.find(({ id }) => id === subjectId) ??
    (fullName ? subjects.find((subject) => buildQuoteIssuer(subject).legalName === fullName) : undefined)
  );
}

export const UNNAMED_SUBJECT = "未命名主体";

/** The entity in one line. */
export function bidSubjectLabel({ name, legalName, creditCode, bankName, bankBranch }: BidSubject): string {
  const code = trimmed(creditCode).toUpperCase();
  return joinFilled(
    " · ",
    trimmed(legalName) || trimmed(name) || UNNAMED_SUBJECT,
    code && `…${code.slice(-6)}`,
    joinFilled(" ", bankName, bankBranch),
  );
}

export interface BidPackagePriceSummary {
  slots: number;
  priced: number;
  missing: number;
  /** Both 0 as long as nobody has quoted. */
  min: Money;
  max: Money;
}

/** How many of a package's firms have quoted, and between which sums. */
export function bidPackagePriceSummary(
  { quotes: slots }: Pick<BidPackage, "quotes">,
  quotes: readonly Quote[],
): BidPackagePriceSummary {
  const totals = new Map(quotes.map(({ id, totalAmount }) => [id, roundMoney(totalAmount)]));
  const priced = slots.map(({ quoteId }) => totals.get(quoteId)).filter((total) => total !== undefined);
  const [min, max] = priced.length > 0 ? [Math.min(...priced), Math.max(...priced)] : [0, 0];
  return { slots: slots.length, priced: priced.length, missing: slots.length - priced.length, min, max };
}

/** The letter of a package's firm, as spreadsheets name their columns. */
export function slotLetter(index: number): string {
  const place = Math.max(0, Math.floor(index));
  const last = String.fromCharCode(65 + (place % 26));
  return place < 26 ? last : slotLetter(Math.floor(place / 26) - 1) + last;
}
