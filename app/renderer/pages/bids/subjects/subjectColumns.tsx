import { trimmed } from "../../../core/basics/texts";
import { maskBankAccount, maskIdNo, UNNAMED_SUBJECT } from "../../../core/bids/bidSubjects";
import { CERT_EXPIRY_WARN_DAYS, subjectCertAlerts } from "../../../core/bids/certAlerts";
import type { BidSubject } from "../../../core/records/bids";
import { actionsColumn, type RowActions } from "../../../parts/list/rowActions";
import { Tag } from "../../../ui/Tag";
import type { Column } from "../../../ui/table/DataTable";
import { nameOf } from "./subjectList";

const Filled = ({ text }: { text: string }) => trimmed(text) || <span className="muted">未填</span>;

export const subjectColumns = (today: string, actions: RowActions<BidSubject>): Column<BidSubject>[] => [
  {
    title: "主体",
    tip: ({ name, legalName }) => [name, legalName].filter(trimmed).join("\n"),
    cell: (subject) => (
      <>
        {nameOf(subject) || `(${UNNAMED_SUBJECT})`}
        <small>{trimmed(subject.legalName) || "未填营业执照全称"}</small>
      </>
    ),
  },
  { title: "统一社会信用代码", width: 13, cell: ({ creditCode }) => <Filled text={creditCode} /> },
  {
    title: "法定代表人",
    width: 12,
    cell: ({ legalPerson, legalIdNo }) => (
      <>
        <Filled text={legalPerson} />
        <small>{maskIdNo(legalIdNo)}</small>
      </>
    ),
  },
  {
    title: "开户行",
    width: 15,
    spareIn: "narrow",
    tip: ({ bankName }) => bankName,
    cell: ({ bankName, bankAccount }) => (
      <>
        <Filled text={bankName} />
        <small>{maskBankAccount(bankAccount)}</small>
      </>
    ),
  },
  { title: "证照", width: 15.5, cell: (subject) => <Certificates subject={subject} today={today} /> },
  { title: "状态", width: 6.5, cell: (subject) => <State {...subject} /> },
  actionsColumn(actions, (subject) => subject),
];

function Certificates({ subject, today }: { subject: BidSubject; today: string }) {
  const { expired, soon } = subjectCertAlerts(subject, today);
  if (subject.certs.length === 0) return <span className="muted">未上传</span>;
  return (
    <span>
      {subject.certs.length} 张 {expired.length > 0 && <Tag tone="bad">{expired.length} 张过期</Tag>}{" "}
      {soon.length > 0 && (
        <span title={`有效期 ${CERT_EXPIRY_WARN_DAYS} 天内到期`}>
          <Tag tone="warn">{soon.length} 张临期</Tag>
        </span>
      )}
    </span>
  );
}

function State({ active, isDefault }: BidSubject) {
  if (!active) return <Tag>已停用</Tag>;
  return isDefault ? (
    <Tag quiet tone="ok">
      默认勾选
    </Tag>
  ) : (
    <Tag quiet>可用</Tag>
  );
}
