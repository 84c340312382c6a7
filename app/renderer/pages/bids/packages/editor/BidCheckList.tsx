/*
 * Shows the findings about a bid package as a list, under a heading that counts them. CheckPanel
 * takes the finished report and hands its checks to BidCheckList, which groups neighbouring
 * findings of one firm. A group of one is drawn as a full Finding, a larger one as a foldable
 * FirmFindings. Pressing a button passes a finding back through onFix; the list itself holds no
 * state and puts nothing right.
 */
import { Button } from "../../../../ui/Button";
import { Icon } from "../../../../ui/icons/Icon";
import { Tag } from "../../../../ui/Tag";
import type { BidCheckReport } from "../bidChecks";
import type { BidCheck } from "../findings";

interface BidCheckListProps {
  checks: readonly BidCheck[];
  /** Somebody wanted the papers and did not get them: what they lack is told in full. */
  isRefused: boolean;
  onFix: (check: BidCheck) => void;
}

/** What the papers still lack, with the way to where an entity's part of it is put right. */
export function BidCheckList({ checks, isRefused, onFix }: BidCheckListProps) {
  if (checks.length === 0) {
    return <p className="muted">材料齐全：封面、目录、三家报价单、证照页都可以生成。</p>;
  }
  return (
    <ul className={isRefused ? "bid-checks refused" : "bid-checks"}>
      {groupByFirm(checks).map((group) => {
        const [check] = group;
        return group.length === 1 ? (
          <Finding key={check.id} check={check} onFix={onFix} />
        ) : (
          <FirmFindings key={check.firm} checks={group} isRefused={isRefused} onFix={onFix} />
        );
      })}
    </ul>
  );
}

/**
 * At least one finding is part of the type, so the first can be read without a check for
 * undefined.
 */
type Group = [BidCheck, ...BidCheck[]];

/** The findings in their order, those of one firm together. */
function groupByFirm(checks: readonly BidCheck[]): Group[] {
  const groups: Group[] = [];
  for (const check of checks) {
    const last = groups.at(-1);
    // Only the group before is looked at, so the order of the input decides: firms A, A, B, A make
    // three groups, not two. A finding without a firm always starts its own group, even next to
    // another such one.
    if (check.firm && last?.[0].firm === check.firm) last.push(check);
    else groups.push([check]);
  }
  return groups;
}

interface FindingProps {
  check: BidCheck;
  onFix: BidCheckListProps["onFix"];
}

const Finding = ({ check, onFix }: FindingProps) => (
  <li className={check.level}>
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
);

/** A firm that was only just entered lacks nearly everything: one line tells it, until somebody asks for more. */
function FirmFindings({ checks, isRefused, onFix }: Omit<BidCheckListProps, "checks"> & { checks: Group }) {
  // The default only satisfies the optional type, since a group of several always has a firm.
  // Below, the firm's length plus one is cut from each title because the summary already names it;
  // titles must therefore begin with the firm and one separating character.
  const [{ firm = "" }] = checks;
  const missing = checks.filter(({ level }) => level === "error").length;
  // Whatever is not an error counts as a reminder. Five findings with three errors read "还缺 3 项，2
  // 项提醒"; a count of zero becomes false and is filtered out, along with its comma.
  const others = checks.length - missing;
  const told = [missing > 0 && `还缺 ${missing} 项`, others > 0 && `${others} 项提醒`].filter(Boolean).join("，");
  return (
    <li className={missing > 0 ? "error" : undefined}>
      <Icon name="warn" size={14} />
      <details open={isRefused}>
        <summary>
          {firm}
          <small>{told}</small>
        </summary>
        <ul>
          {checks.map(({ id, level, title, detail }) => (
            <li key={id} className={level} title={detail}>
              {title.slice(firm.length + 1)}
            </li>
          ))}
        </ul>
      </details>
      <Button small onClick={() => onFix(checks[0])}>
        去补
      </Button>
    </li>
  );
}

interface CheckPanelProps extends Omit<BidCheckListProps, "checks"> {
  report: BidCheckReport;
}

/**
 * Errors alone decide the tag: warnings leave it "ok", and errors turn it from "warn" to "bad"
 * only once the papers were refused.
 */
export const CheckPanel = ({ report: { checks, errors, warns }, isRefused, onFix }: CheckPanelProps) => (
  <section aria-label="生成前检查">
    <header className="bid-rail-head">
      <h2>生成前检查</h2>
      <Tag tone={errors === 0 ? "ok" : isRefused ? "bad" : "warn"}>
        {errors > 0 ? `${errors} 项必须补` : "可以生成"}
      </Tag>
      {warns > 0 && <small className="muted">{warns} 项提醒</small>}
    </header>
    <BidCheckList checks={checks} isRefused={isRefused} onFix={onFix} />
  </section>
);
