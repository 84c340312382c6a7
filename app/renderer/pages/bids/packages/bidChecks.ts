/*
 * Finds what keeps a bid package from being exported and what only deserves a second look. The
 * checks run in a fixed order, from the package through its firms, the ties between them and the
 * prices to the contracts, and their findings are joined into one list. The helpers error and warn
 * give a list that is empty when their condition does not hold, so the results can simply be
 * spread. Errors block the export, warnings do not.
 */
import { todayDate } from "../../../core/basics/dates";
import { trimmed } from "../../../core/basics/texts";
import { certKindLabel, slotLetter, slotSubject, UNNAMED_SUBJECT } from "../../../core/bids/bidSubjects";
import { CERT_EXPIRY_WARN_DAYS, certExpiryStatus, isCertExpired } from "../../../core/bids/certAlerts";
import type { BidCertificate, BidPackage, BidQuoteSlot, BidSubject, CertificateKind } from "../../../core/records/bids";
import type { DateText } from "../../../core/records/common";
import { contractChecks } from "./contractChecks";
import { type BidCheck, type CheckedLine, type CheckInput, error, isBlank, warn } from "./findings";
import { isUsableRow, slotTotal } from "./priceRows";

export interface BidCheckReport {
  /** In the order in which the papers follow one another. */
  checks: BidCheck[];
  errors: number;
  warns: number;
  /**
   * Warnings alone leave this true; a single error makes it false.
   */
  canExport: boolean;
}

export function checkBidPackage({ pkg, subjects, lines, today = todayDate() }: CheckInput): BidCheckReport {
  // Rows that are not usable count nowhere below. If none is left, one finding about missing lines
  // takes the place of the price checks, which would otherwise report a sum of 0 for each firm.
  const usable = lines.filter(isUsableRow);
  const checks = [
    ...packageChecks(pkg),
    ...pkg.quotes.flatMap((slot, index) => slotChecks(slot, index, { pkg, subjects }, today)),
    ...relatedChecks(pkg, subjects),
    ...(usable.length > 0 ? priceChecks(pkg, usable) : NO_LINES),
    ...contractChecks({ pkg, subjects, lines: usable }),
  ];
  const errors = checks.filter(({ level }) => level === "error").length;
  return { checks, errors, warns: checks.length - errors, canExport: errors === 0 };
}

function packageChecks({ projectName, purchaserName, bidDate, quotes }: BidPackage): BidCheck[] {
  // No firm is an error and one or two are a warning, so the two findings never appear together.
  const count = quotes.length;
  return [
    ...error(isBlank(projectName), "pkg-project", "项目名称为空", "封面和文件名都要用它，请先填写项目名称。"),
    ...warn(isBlank(purchaserName), "pkg-buyer", "采购人为空", "报价单上的客户名称会留空，建议补上采购单位全称。"),
    ...error(isBlank(bidDate), "pkg-date", "报价日期为空", "封面、目录和报价单都要用报价日期。"),
    ...error(count === 0, "pkg-slots", "还没选报价单位", "请先在主体库录好三家。"),
    ...warn(
      count === 1 || count === 2,
      "pkg-slots-count",
      `只勾了 ${count} 家报价单位`,
      `三方比价通常要 3 家；只有 ${count} 家会把材料做成单家/双家比价。`,
    ),
  ];
}

function slotChecks(
  place: BidQuoteSlot,
  index: number,
  { pkg, subjects }: Pick<CheckInput, "pkg" | "subjects">,
  today: DateText,
): BidCheck[] {
  const { subjectId, issuer } = place;
  // Nothing is asked of certificates that stay out of the papers.
  const hasCerts = pkg.exportOptions?.certs !== false;
  // May be a firm with another id than the slot's, when it was deleted and typed in anew.
  const subject = slotSubject(place, subjects);
  // The first name that is not blank wins. The letterhead kept in the slot comes last and can
  // still name a firm that has been deleted.
  const name = [subject?.name, subject?.legalName, issuer?.name].map(trimmed).find(Boolean) ?? UNNAMED_SUBJECT;
  const slot = `${slotLetter(index)} · ${name}`;
  const checks = subject
    ? [...subjectChecks(subject, slot), ...(hasCerts ? certChecks(subject, slot, today) : [])]
    : error(
        true,
        `subj-missing-${subjectId}`,
        `${slot}：主体库里找不到这家`,
        "可能已被删除。请到「投标主体库」按原来的全称重新录入。",
      );
  // Each finding carries the id of the firm as found now, or the slot's own id if there is none.
  return checks.map((check) => ({ ...check, subjectId: subject?.id ?? subjectId, firm: slot }));
}

function subjectChecks(subject: BidSubject, slot: string): BidCheck[] {
  const { id, active, name, legalName, address, phone, contactPhone, bankName, bankAccount } = subject;
  return [
    ...warn(!active, `subj-inactive-${id}`, `${slot}：已停用`, "停用主体仍可出包，但建议确认是否还要参与这次比价。"),
    ...error(
      isBlank(legalName) && isBlank(name),
      `subj-name-${id}`,
      `${slot}：缺公司名称`,
      "报价单抬头和证照页标题都要用。",
    ),
    ...error(isBlank(address), `subj-addr-${id}`, `${slot}：缺注册地址`, "报价单落款与合同都要用。"),
    ...error(
      isBlank(phone) && isBlank(contactPhone),
      `subj-phone-${id}`,
      `${slot}：缺联系电话`,
      "报价单落款要留电话。",
    ),
    ...warn(
      isBlank(bankName) || isBlank(bankAccount),
      `subj-bank-${id}`,
      `${slot}：开户行或账号没填`,
      "报价单可以不印，但合同乙方信息、开户许可证核对会用到。",
    ),
  ];
}

/** A company typed in twice is known by its code, whatever it is called. */
const isOneCompany = (one: BidSubject, other: BidSubject) =>
  !isBlank(one.creditCode) && trimmed(one.creditCode).toUpperCase() === trimmed(other.creditCode).toUpperCase();

/** Companies of one owner do not compete. Two people may have one name, but not one identity card. */
function isOneOwner(one: BidSubject, other: BidSubject): boolean {
  // A blank field matches nothing; otherwise two firms without a bank account would pass for one
  // owner.
  const isSame = (field: "legalPerson" | "legalIdNo" | "bankAccount") =>
    !isBlank(one[field]) && trimmed(one[field]) === trimmed(other[field]);
  // The names of the owners count only while a card number is missing. Two firms under one name
  // with the numbers 1 and 2 are not tied by it; if one number is blank, they are. An equal bank
  // account or company code is enough by itself.
  const hasBothCards = !isBlank(one.legalIdNo) && !isBlank(other.legalIdNo);
  return isOneCompany(one, other) || isSame("bankAccount") || isSame(hasBothCards ? "legalIdNo" : "legalPerson");
}

/**
 * Shared by the ids made below and the test for them, so the two must change together.
 */
const ONE_OWNER = "subj-related-";
export const isAboutOneOwner = ({ id }: BidCheck) => id.startsWith(ONE_OWNER);

function relatedChecks({ quotes }: BidPackage, subjects: readonly BidSubject[]): BidCheck[] {
  // Firms that were not found stay in as undefined, so that an index still stands for the slot's
  // letter.
  const chosen = quotes.map((slot) => slotSubject(slot, subjects));
  return chosen.flatMap((subject, index) => {
    // Looks through all slots, so the match may also come later. If A and C belong together, A
    // finds index 2 and is skipped, and C finds index 0 and reports the pair once. Without a match
    // the index is -1 and there is no rival.
    const first = chosen.findIndex((other) => subject && other && other !== subject && isOneOwner(subject, other));
    const rival = chosen[first];
    if (!subject || !rival || first > index) return [];
    const shared = isOneCompany(subject, rival) ? "的统一社会信用代码相同" : "是同一个法人或同一个账户";
    const title = `${slotLetter(first)} 家和 ${slotLetter(index)} 家${shared}`;
    const detail = "同一老板的几家公司不能充当互相竞争的三家，请换成各自独立的单位。";
    return error(true, `${ONE_OWNER}${subject.id}`, title, detail).map((check) => ({
      ...check,
      subjectId: subject.id,
    }));
  });
}

/** Without a picture of these nobody is let in. */
const REQUIRED_CERT_KINDS: readonly CertificateKind[] = ["license", "legalId"];

function certChecks({ id, certs }: BidSubject, slot: string, today: DateText): BidCheck[] {
  // A certificate without a picture counts as lacking. A licence without one therefore gives both
  // the error for the missing licence and the warning about missing pictures, but its date is not
  // looked at.
  const pictured = certs.filter(({ imageId }) => imageId);
  const unpictured = certs.filter(({ imageId }) => !imageId);
  const lacks = (kind: CertificateKind) => !pictured.some((cert) => cert.kind === kind);
  return [
    ...REQUIRED_CERT_KINDS.flatMap((kind) => {
      const label = certKindLabel(kind);
      const detail = `一页一证，${label}是比价材料的必备件；请到主体库上传图片。`;
      return error(lacks(kind), `cert-missing-${id}-${kind}`, `${slot}：缺${label}`, detail);
    }),
    ...warn(
      lacks("accountPermit"),
      `cert-missing-${id}-accountPermit`,
      `${slot}：缺开户许可证`,
      "多数比价公告要求提供；没有的话证照页会少一张。",
    ),
    ...pictured.flatMap((cert) => expiryChecks(cert, id, slot, today)),
    ...warn(
      unpictured.length > 0,
      `cert-no-image-${id}`,
      `${slot}：有 ${unpictured.length} 张证照没上传图片`,
      `这些条目不会出现在证照页里（${unpictured.map(({ kind }) => certKindLabel(kind)).join("、")}）。`,
    ),
  ];
}

function expiryChecks(cert: BidCertificate, subjectId: string, slot: string, today: DateText): BidCheck[] {
  const label = certKindLabel(cert.kind);
  // Returning here keeps an expired certificate from also being announced as expiring soon.
  if (isCertExpired(cert, today)) {
    const detail = `有效期至 ${cert.validTo}，过期材料不能出包，请换新后重新上传。`;
    return error(true, `cert-expired-${subjectId}-${cert.id}`, `${slot}：${label}已过期`, detail);
  }
  // The texts are made for every certificate that has not expired, but the warning comes only at
  // the level "soon".
  const { level, days, text } = certExpiryStatus(cert, today);
  const detail = `${text}；${CERT_EXPIRY_WARN_DAYS} 天内到期只提醒，过期后就不能出包，建议先换新。`;
  const title = `${slot}：${label} 还有 ${days} 天到期`;
  return warn(level === "soon", `cert-soon-${subjectId}-${cert.id}`, title, detail);
}

const NO_LINES = error(true, "items-empty", "没有可用的报价明细", "至少填一行「项目名称 + 数量」。");

function priceChecks({ quotes }: BidPackage, lines: readonly CheckedLine[]): BidCheck[] {
  // Looks at the first firm's prices only. With prices 100, 0 and 120 this count stays 0, and the
  // second firm is caught by its sum below.
  const free = lines.filter(({ prices: [price = 0] }) => price <= 0).length;
  // Prices, sums and slots share one order: the index of a slot is also the index of its price in
  // each row.
  const totals = quotes.map((_, slot) => slotTotal(lines, slot));
  return [
    ...warn(free > 0, "items-zero-price", `${free} 行单价为 0`, "A 家单价为 0 的行会按 0 元出报价单，确认不是漏填。"),
    ...quotes.flatMap(({ subjectId }, slot) => {
      const title = `${slotLetter(slot)} 家合计为 0`;
      const detail = "这家还没填单价，生成出来是一张 0 元报价单。";
      return error((totals[slot] ?? 0) <= 0, `slot-total-${subjectId}`, title, detail);
    }),
    ...warn(
      totals.length > 1 && totals.every((total) => total === totals[0]),
      "price-identical",
      "三家合计完全相同",
      "请核对单价有没有录错；每家的价格都应是该单位自己报出的（软件不会自动造差异）。",
    ),
  ];
}
