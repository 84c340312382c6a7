/*
 * Lists what the review's check has found: issues, missing details, warnings from the reading,
 * candidates from the archive and, where present, cost and margin. It changes nothing; it filters
 * `check` and the read result for the chosen view. The short view keeps open issues and those
 * about sums and merely counts the others. Hints that name a line by number are shown as long as
 * the rows still stand as they were read.
 */
import { formatFixed } from "../../core/basics/numbers";
import { Icon } from "../../ui/icons/Icon";
import type { ReviewIssue } from "../review/handoffReview";
import { isAlarming, isOfSums, isOpen } from "./findings";
import type { Reviewing } from "./useReview";

const MOST_NOTES = 3;
const MOST_WARNINGS = 6;

interface ReviewFindingsProps {
  reviewing: Reviewing;
  isDetailed: boolean;
}

/** What the last look at the lines has found, and what else there is to say of them. */
export function ReviewFindings({ reviewing, isDetailed }: ReviewFindingsProps) {
  const { input, state, check } = reviewing;
  const { result, priceBook } = input;
  const { workItems } = result;
  const { archive } = result.mapped;
  const { issues } = check.review;
  const shown = isDetailed ? issues : issues.filter((issue) => isOpen(issue) || isOfSums(issue));
  // Alarming issues are left out of the count because the head of the review lists them already.
  // Of 5 issues with 2 shown and 1 alarming among the rest, the text speaks of 2 more.
  const others = issues.filter((issue) => !shown.includes(issue) && !isAlarming(issue)).length;
  // Once lines were merged or copied, the numbers that hints were given are those of others.
  const isAsRead = state.rows.length === workItems.length && state.rows.every(({ id }, at) => id === workItems[at]?.id);
  const warnings = result.mapped.warnings.filter((warning) => isAsRead || !/^第 ?\d+ ?行/.test(warning));
  // `index` points into the rows as read, which is why isAsRead comes first. Lines that already
  // have a product need no candidates.
  const offered = archive.items.filter(
    ({ index, status, candidates }) =>
      isAsRead && status !== "matched" && candidates.length > 0 && !state.rows[index]?.productId,
  );
  // Tests all issues, not just the shown ones, so the short view cannot report a pass while an
  // alarming issue is hidden from this list. An order without rows does not pass either.
  const isSound =
    state.rows.length > 0 && warnings.length === 0 && check.missing.length === 0 && !issues.some(isToBeChecked);
  // Cost is in cents and margin in hundredths of a percent: 2350 shows as 23.5%. A margin of null
  // gives a dash, which is not the same as a margin of 0.
  const { profit } = check;

  return (
    <section className="findings">
      <h5>系统校验 {priceBook && <small>{`价目表 v${priceBook.version ?? 0}（active）`}</small>}</h5>
      {check.rushWord && (
        <p>{`加急提示：说明写了「${check.rushWord}」，加急价请在开单页按价目表确认（系统不自动加价）。`}</p>
      )}
      <ul>
        {shown.map((issue, index) => (
          <Finding key={index} {...issue} />
        ))}
        {!isDetailed && others > 0 && <li>{`另有${others}条提示，点「查看细节」。`}</li>}
        {isSound && (
          <li className="ok">
            <Icon name="check" size={15} />
            校验通过，可以带入开单。
          </li>
        )}
      </ul>
      {isDetailed && offered.length > 0 && (
        <ul>
          {offered.map(({ index, candidates }) => {
            const names = candidates.map(({ name, spec }) => (spec ? `${name}（${spec}）` : name));
            return <li key={index}>{`第${index + 1}行：档案候选 ${names.join("、")}，请手工核对`}</li>;
          })}
        </ul>
      )}
      {check.missing.length > 0 && <p className="bad">{`还缺：${check.missing.join("、")}（可在上面直接补）`}</p>}
      {result.notes.length > 0 && <p className="muted">{result.notes.slice(0, MOST_NOTES).join(" ")}</p>}
      {warnings.length > 0 && (
        <ul>
          {warnings.slice(0, MOST_WARNINGS).map((warning) => (
            <li key={warning}>
              <Icon name="warn" size={15} />
              {warning}
            </li>
          ))}
        </ul>
      )}
      {profit && check.review.showFinalTotal && (
        <p className="muted">
          {`成本 ¥${formatFixed(profit.costCents / 100)} · 毛利 `}
          {profit.marginBp === null ? "—" : `${formatFixed(profit.marginBp / 100, 1)}%`}
          {profit.belowFloor && "（低于毛利红线）"} · 仅店主可见
        </p>
      )}
    </section>
  );
}

const isToBeChecked = (issue: ReviewIssue) => isOpen(issue) || isAlarming(issue) || isOfSums(issue);

function Finding(issue: ReviewIssue) {
  // A block outranks the other tones. An issue with no tone gets the check mark and reads as a
  // plain remark.
  const tone = issue.level === "block" ? "bad" : isAlarming(issue) || isOfSums(issue) ? "warn" : undefined;
  return (
    <li className={tone}>
      <Icon name={tone ? "warn" : "check"} size={15} />
      {issue.message}
    </li>
  );
}
