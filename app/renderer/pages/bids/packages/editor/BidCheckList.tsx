import { Button } from "../../../../ui/Button";
import { Icon } from "../../../../ui/icons/Icon";
import { Tag } from "../../../../ui/Tag";
import type { BidCheckReport } from "../bidChecks";
import type { BidCheck } from "../findings";

interface BidCheckListProps {
  checks: readonly BidCheck[];
  onFix: (check: BidCheck) => void;
}

/** What the papers still lack, with the way to where an entity's part of it is put right. */
export function BidCheckList({ checks, onFix }: BidCheckListProps) {
  if (checks.length === 0) {
    return <p className="muted">材料齐全：封面、目录、三家报价单、证照页都可以生成。</p>;
  }
  return (
    <ul className="bid-checks">
      {checks.map((check) => (
        <li key={check.id} className={check.level}>
          <Icon name="warn" size={14} />
          <div>
            {check.title}
            <small>{check.detail}</small>
          </div>
          {check.subjectId && (
            <Button small onClick={() => onFix(check)}>
              去补
            </Button>
          )}
        </li>
      ))}
    </ul>
  );
}

interface CheckPanelProps {
  report: BidCheckReport;
  onFix: (check: BidCheck) => void;
}

export const CheckPanel = ({ report: { checks, errors, warns }, onFix }: CheckPanelProps) => (
  <section aria-label="生成前检查">
    <header className="bid-rail-head">
      <h2>生成前检查</h2>
      <Tag tone={errors > 0 ? "bad" : "ok"}>{errors > 0 ? `${errors} 项必须补` : "可以生成"}</Tag>
      {warns > 0 && <small className="muted">{warns} 项提醒</small>}
    </header>
    <BidCheckList checks={checks} onFix={onFix} />
  </section>
);
