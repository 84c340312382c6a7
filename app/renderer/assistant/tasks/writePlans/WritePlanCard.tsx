/*
 * Draws a write plan as a slip in two stages. Until drafts are generated it lists the planned
 * steps with one button to generate them; afterwards it lists the drafts, each with a button of
 * its own while it is ready. Open questions stand above both. The card keeps no state: what it
 * shows comes from the view, and every press goes out through a callback, so the parent has to
 * pass a new view to move it on.
 */
import { Button } from "../../../ui/Button";
import { onFirstPress } from "../../../ui/firstPress";
import { Icon } from "../../../ui/icons/Icon";
import { Tag } from "../../../ui/Tag";
import { BoldText } from "../../slips/BoldText";
import { Slip } from "../../slips/Slip";
import "./writePlanCard.css";
import type { PlanQuestion, WriteDraftItem, WritePlanStep, WritePlanView } from "../../answers/planRecords";
import { NOT_TAKEN } from "./planDrafts";

interface WritePlanCardProps {
  view: WritePlanView;
  /**
   * Disables generating, answering and taking drafts, but not cancelling.
   */
  busy: boolean;
  onGenerate: () => void;
  onCancel: () => void;
  /** Sends a choice as the user's answer. */
  onAnswer: (text: string) => void;
  /**
   * Called for drafts of the kinds prefill and edit.
   */
  onApplyDraft: (stepId: string) => void;
  /**
   * Called for drafts of the kind link, in place of onApplyDraft.
   */
  onGoPage: (stepId: string) => void;
}

/** What the assistant would write, as steps that the user takes into the pages one by one. */
export function WritePlanCard({ view, busy, onGenerate, onCancel, ...answers }: WritePlanCardProps) {
  // Drafts may be absent, and a generated plan without them shows an empty list. Generating needs
  // at least one step and no open question: 3 steps with 1 question missing keep the button
  // disabled.
  const { plan, generated, drafts = [] } = view;
  const { steps, missing, source, title, note } = plan;
  return (
    <Slip icon="shield" title={title} tag={<Tag>{source === "model" ? "AI 规划" : "本地规划"}</Tag>}>
      {missing.length > 0 && <Questions questions={missing} busy={busy} onAnswer={answers.onAnswer} />}
      <ol className="steps">
        {generated
          ? drafts.map((item, index) => <DraftLine key={index} item={item} busy={busy} {...answers} />)
          : steps.map((step, index) => <StepLine key={index} step={step} />)}
      </ol>
      {note && (
        <p className="slip-note">
          <BoldText text={note} />
        </p>
      )}
      <p className="slip-note">
        {generated
          ? "助手没有写库；带入后请在页面核对并点「保存」。"
          : "生成后逐条带入页面；助手不直接写库，保存仍由你点。"}
      </p>
      <div className="slip-foot">
        {!generated && (
          <Button
            kind="primary"
            disabled={busy || steps.length === 0 || missing.length > 0}
            onClick={onFirstPress(onGenerate)}
          >
            {busy ? "处理中…" : `生成草稿 ${steps.length} 步`}
          </Button>
        )}
        <Button kind="ghost" onClick={onCancel}>
          取消
        </Button>
      </div>
    </Slip>
  );
}

interface QuestionsProps extends Pick<WritePlanCardProps, "busy" | "onAnswer"> {
  questions: readonly PlanQuestion[];
}

/**
 * Each option is sent word for word as the answer. A question without options shows its text only,
 * so its answer has to come some other way than through this card.
 */
const Questions = ({ questions, busy, onAnswer }: QuestionsProps) => (
  <div className="ask">
    <Icon name="warn" size={16} />
    <b>还差这些信息，补齐后我才动手：</b>
    {questions.map(({ question, options = [] }, index) => (
      <div key={index} className="plan-question">
        <p>
          {index + 1}. {question}
        </p>
        {options.map((option) => (
          <Button key={option} small disabled={busy} onClick={onFirstPress(() => onAnswer(option))}>
            {option}
          </Button>
        ))}
      </div>
    ))}
  </div>
);

const Mark = ({ status }: { status: "done" | "failed" | "pending" }) =>
  status === "pending" ? <i /> : <Icon name={status === "done" ? "check" : "warn"} size={14} />;

const StepLine = ({ step }: { step: WritePlanStep }) => (
  <li>
    <Mark status="pending" />
    <span>{step.label}</span>
  </li>
);

/**
 * The words for each kind of draft: its name, its button, and what stands there once it is
 * applied.
 */
const KINDS = {
  prefill: { word: "草稿", press: "带入", done: "已带入" },
  edit: { word: "修改", press: "打开修改", done: "已带入" },
  link: { word: "跳转", press: "去页面", done: "已跳转" },
} as const;

interface DraftLineProps extends Pick<WritePlanCardProps, "busy" | "onApplyDraft" | "onGoPage"> {
  item: WriteDraftItem;
}

/**
 * The status decides what a line offers: ready gives a button, applied gives the closing word, and
 * failed gives neither but marks the line as bad.
 */
function DraftLine({ item, busy, onApplyDraft, onGoPage }: DraftLineProps) {
  const { kind, status, label, fields, detail, stepId } = item;
  const { word, press, done } = KINDS[kind];
  // A link has nothing to fill in, so its press only goes to the page; the other two kinds hand
  // over the draft.
  const apply = kind === "link" ? onGoPage : onApplyDraft;
  // Joins the fields into one line, so 金额 with 20 and 日期 with 2027-02-01 read 金额 20，日期 2027-02-01.
  // Without fields it is empty and the line is left out.
  const told = fields.map((field) => `${field.label} ${field.value}`).join("，");
  return (
    <li className={status === "failed" ? "bad" : undefined}>
      <Mark status={status === "ready" ? "pending" : status === "applied" ? "done" : "failed"} />
      <span>
        {word} · {label}
      </span>
      {status === "ready" && (
        <Button small disabled={busy} onClick={onFirstPress(() => apply(stepId))}>
          {press}
        </Button>
      )}
      {status === "applied" && <span className="ok">{done}</span>}
      {told && <small>{told}</small>}
      {status !== "applied" && (detail || status === "failed") && <small>{detail ?? NOT_TAKEN}</small>}
    </li>
  );
}
