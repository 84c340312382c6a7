import { type AuditMeta, auditUndoHint, auditValuesEqual, formatAuditValue } from "../core/audit";
import { trimmed } from "../core/basics/texts";
import { maskBankAccount, maskIdNo, UNNAMED_SUBJECT } from "../core/bids/bidSubjects";
import type { PageKey } from "../core/pageTitles";
import type { BidPackage, BidSubject } from "../core/records/bids";
import type { AuditAction } from "../core/vocabulary";

// What the log tells of tenders. The service knows no kind of record of theirs: their entries are the system's, and lead to
// the page whose readers may see them.

const entry = (action: AuditAction, page: PageKey, entityId: string, entityLabel: string, summary: string) => ({
  ...{ action, entity: "system" as const, entityId, entityLabel, summary },
  undo: { ...auditUndoHint("system", entityId, action), page },
});

const FIELDS: readonly (readonly [field: keyof BidSubject, label: string, mask?: (number: string) => string])[] = [
  ["name", "主体简称"],
  ["legalName", "营业执照全称"],
  ["creditCode", "统一社会信用代码"],
  ["legalPerson", "法定代表人"],
  ["legalIdNo", "法人身份证号", maskIdNo],
  ["phone", "联系电话"],
  ["contact", "联系人"],
  ["contactPhone", "联系人电话"],
  ["address", "注册地址"],
  ["bankName", "开户银行"],
  ["bankBranch", "开户支行"],
  ["bankAccount", "银行账号", maskBankAccount],
  ["certs", "证照"],
  ["isDefault", "默认勾选"],
  ["active", "启用"],
  ["remark", "备注"],
];

const labelOf = ({ name, legalName }: BidSubject) =>
  `投标主体 · ${trimmed(name) || trimmed(legalName) || UNNAMED_SUBJECT}`;

/** The entry for a firm that is saved; null when nothing of it changes. */
export function savedSubject(before: BidSubject | undefined, after: BidSubject): AuditMeta | null {
  const about = [after.id, labelOf(after)] as const;
  if (!before) return entry("create", "bidSubjects", ...about, "新增投标主体");
  const changes = FIELDS.filter(([field]) => !auditValuesEqual(before[field], after[field])).map(
    ([field, label, mask]) => {
      const show = (value: unknown) => formatAuditValue(field, mask ? mask(String(value ?? "")) : value);
      return { label, from: show(before[field]), to: show(after[field]) };
    },
  );
  if (changes.length === 0) return null;
  const summary = changes.map(({ label, from, to }) => `${label} ${from} → ${to}`).join("；");
  return { ...entry("update", "bidSubjects", ...about, summary), changes };
}

export const deletedSubject = (subject: BidSubject) =>
  entry("delete", "bidSubjects", subject.id, labelOf(subject), "删除投标主体");

export const deletedPackage = ({ id, projectName, code }: BidPackage) =>
  entry("delete", "bidPackages", id, `三方报价 · ${trimmed(projectName) || code}`, "删除三方报价包");
