import { daysUntil } from "../basics/dates";
import { trimmed } from "../basics/texts";
import type { BidCertificate, BidSubject } from "../records/bids";
import type { DateText } from "../records/common";
import { certKindLabel, UNNAMED_SUBJECT } from "./bidSubjects";

// Certificates that have run out or soon will. "today" is always given.

export const CERT_EXPIRY_WARN_DAYS = 45;

export interface CertExpiryStatus {
  cert: BidCertificate;
  kind: string;
  level: "ok" | "soon" | "expired";
  /** From today to the last day; negative once that is over, null without a real one. */
  days: number | null;
  text: string;
}

export interface CertAlertItem extends Pick<CertExpiryStatus, "kind" | "level" | "days" | "text"> {
  subjectId: string;
  subjectName: string;
  certId: string;
  validTo: DateText;
}

export interface CertAlertSummary {
  expired: number;
  soon: number;
  /** Entities with any of them. */
  subjects: number;
  items: CertAlertItem[];
}

/** Null for a text that is more or less than a date. */
function daysLeft(validTo: string, today: DateText): number | null {
  const last = trimmed(validTo);
  return (last.length === 10 ? daysUntil(today, last) : undefined) ?? null;
}

/** Compares texts, so that a date written in another way counts as well. */
export function isCertExpired({ validTo }: Pick<BidCertificate, "validTo">, today: DateText): boolean {
  const last = trimmed(validTo);
  return last !== "" && last < today;
}

export function certExpiryStatus(cert: BidCertificate, today: DateText): CertExpiryStatus {
  const { validTo } = cert;
  const kind = certKindLabel(cert.kind);
  const days = daysLeft(validTo, today);
  const status = (level: CertExpiryStatus["level"], text: string) => ({ cert, kind, level, days, text: kind + text });
  if (days === null) {
    return status("ok", trimmed(validTo) ? `有效期填写有误：${validTo}` : " 未填有效期（按长期有效处理）");
  }
  if (days < 0) return status("expired", ` 已过期 ${-days} 天（有效期至 ${validTo}）`);
  if (days === 0) return status("soon", " 今天到期，请尽快换新");
  if (days <= CERT_EXPIRY_WARN_DAYS) return status("soon", ` 还有 ${days} 天到期（${validTo}）`);
  return status("ok", ` 有效期至 ${validTo}`);
}

/** The certificates of an entity that need a look, the most urgent first. */
export function subjectCertAlerts(subject: BidSubject, today: DateText) {
  const statuses = subject.certs.map((cert) => certExpiryStatus(cert, today));
  const ofLevel = (level: CertExpiryStatus["level"]) =>
    statuses.filter((status) => status.level === level).sort((a, b) => (a.days ?? 0) - (b.days ?? 0));
  return { subject, expired: ofLevel("expired"), soon: ofLevel("soon") };
}

export function certAlertSummary(subjects: readonly BidSubject[], today: DateText): CertAlertSummary {
  const alerts = subjects
    .map((subject) => subjectCertAlerts(subject, today))
    .filter(({ expired, soon }) => expired.length + soon.length > 0);
  return {
    expired: alerts.reduce((count, { expired }) => count + expired.length, 0),
    soon: alerts.reduce((count, { soon }) => count + soon.length, 0),
    subjects: alerts.length,
    items: alerts.flatMap(({ subject, expired, soon }) =>
      [...expired, ...soon].map(({ cert, kind, level, days, text }) => ({
        subjectId: subject.id,
        subjectName: trimmed(subject.name) || trimmed(subject.legalName) || UNNAMED_SUBJECT,
        certId: cert.id,
        kind,
        level,
        days,
        validTo: cert.validTo,
        text,
      })),
    ),
  };
}

/** The summary in one sentence; empty when nothing needs a look. */
export function certAlertText({ expired, soon, subjects, items }: CertAlertSummary): string {
  if (items.length === 0) return "";
  const parts = [
    expired > 0 && `${expired} 张证照已过期（出包会被拦住）`,
    soon > 0 && `${soon} 张 ${CERT_EXPIRY_WARN_DAYS} 天内到期`,
  ];
  return `${parts.filter(Boolean).join("，")}，涉及 ${subjects} 家主体。`;
}
