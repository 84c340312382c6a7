/*
 * Sums up the job above the lines: category, project, number of lines, total and customer, then
 * what the user should know before checking. Everything comes from the result and the review's
 * check, and its one control switches between the short and the detailed view. The short view adds
 * which answers were filled in automatically; the detailed one adds the order note and a remark on
 * the project brief.
 */
import { formatFixed } from "../../core/basics/numbers";
import { Button } from "../../ui/Button";
import { Icon } from "../../ui/icons/Icon";
import { Tag } from "../../ui/Tag";
import { REVIEW_CONFIDENCE_MIN } from "../limits";
import { isAlarming } from "./findings";
import { BRIEF_CATEGORY_LABELS } from "./reviewTexts";
import type { Reviewing } from "./useReview";

interface ReviewHeadProps {
  reviewing: Reviewing;
  isDetailed: boolean;
  onDetailed: (isDetailed: boolean) => void;
}

/** What the job is, for whom, what it comes to, and what of the documents is not in the lines below. */
export function ReviewHead({ reviewing, isDetailed, onDetailed }: ReviewHeadProps) {
  const { input, state, check, automatic } = reviewing;
  const { result, note } = input;
  // The brief may be absent, so its tag, remark, requirements and unsupported wishes are each
  // drawn on condition.
  const { brief } = result.mapped.extract;
  const count = state.rows.length;
  // A total shows when it is above 0 and the review allows a final one. Otherwise the text says
  // that pricing is open, so that a partial sum is not taken for the price.
  const total = check.total > 0 && check.review.showFinalTotal ? `¥${formatFixed(check.total)}` : "待定价";
  const answers = Object.values(automatic);
  // Alerts from the reading come first, then the messages of alarming issues. These stand in both
  // views, as the findings list may leave them out when it is short.
  const alerts = [...result.alerts, ...check.review.issues.filter(isAlarming).map(({ message }) => message)];
  // Requirements run on in one line in the short view and become a list in the detailed one.
  // Unsupported wishes are a list in both, so that none is overlooked.
  return (
    <>
      <header className="review-head">
        {brief && <Tag tone="info">{BRIEF_CATEGORY_LABELS[brief.category]}</Tag>}
        <h4>{state.projectName.trim() || "未命名项目"}</h4>
        <span className="num">{count > 0 ? `${count} 行 · 合计 ${total}` : "未识别到明细"}</span>
        <span>
          客户：<b>{check.customerName}</b>
        </span>
        <span className="spacer" />
        <Button small icon="eye" aria-pressed={isDetailed} onClick={() => onDetailed(!isDetailed)}>
          {isDetailed ? "收起细节" : "查看细节"}
        </Button>
      </header>
      {alerts.length > 0 && (
        <ul className="ask alerts">
          {alerts.map((alert) => (
            <li key={alert}>
              <Icon name="warn" size={15} />
              {alert}
            </li>
          ))}
        </ul>
      )}
      {isDetailed && note.trim() && <p className="muted">{`下单说明（只用于本次识别，不写日志）：${note.trim()}`}</p>}
      {isDetailed && brief && (
        <p className="muted">
          AI 判断的项目档案，可改项目名后再带入
          {brief.confidence < REVIEW_CONFIDENCE_MIN && <b className="warn"> 把握不大，请核对</b>}
        </p>
      )}
      {brief && brief.requirements.length > 0 && (
        <Texts title="制作要求：" texts={brief.requirements} isList={isDetailed} />
      )}
      {brief && brief.unsupported.length > 0 && (
        <Texts title="AI 认为这些要求当前接不住，不会自动开单：" texts={brief.unsupported} isList />
      )}
      {!isDetailed && answers.length > 0 && (
        <p className="muted">{`已按资料自动确定${answers.length}项（${answers.join("、")}），点「查看细节」可改。`}</p>
      )}
    </>
  );
}

/**
 * Two texts "A" and "B" give "A · B" in one line, or a paragraph for each with a leading dot as a
 * list. The text serves as key in the list, so equal texts would share one.
 */
const Texts = ({ title, texts, isList }: { title: string; texts: readonly string[]; isList: boolean }) => (
  <div className="muted">
    {title}
    {isList
      ? texts.map((text) => (
          <p key={text}>
            {"· "}
            {text}
          </p>
        ))
      : texts.join(" · ")}
  </div>
);
