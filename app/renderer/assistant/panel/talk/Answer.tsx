/*
 * Draws one answer: its note, its words, and below them what the user can do next. The note is
 * first compared with those of earlier messages, and what is left of it decides both the line
 * above the words and the label of the source. Buttons and chips reach the conversation, the
 * sender and the pages through the shared assistant. Parts that would be empty or that the user
 * may not use are left out.
 */
import { groupAmounts } from "../../../core/basics/numbers";
import { IS_LOCAL_EDITION } from "../../../core/edition";
import { PAGE_TITLES, type PageKey } from "../../../core/pageTitles";
import { mayOpen } from "../../../parts/navigation";
import { Button } from "../../../ui/Button";
import { Icon } from "../../../ui/icons/Icon";
import { Tag } from "../../../ui/Tag";
import type { AssistantReply } from "../../answers/assistantReply";
import { BoldText } from "../../slips/BoldText";
import { useAssistant } from "../assistant";
import type { AssistantMessage } from "../message";
import { isWorthOffering } from "../offeredQuestions";
import { askerOf } from "../send/asker";
import { showButton } from "../showButton";
import { usePart } from "../store";
import { AnswerCards } from "./AnswerCards";
import { QuestionChip } from "./QuestionChip";

interface AnswerProps {
  message: AssistantMessage;
  holdsNewestDraft: boolean;
}

/**
 * A source that is missing here has no label, and its tag is not drawn.
 */
const SOURCES: { readonly [Source in AssistantReply["source"]]?: string } = {
  ai: "AI 回答",
  cache: "AI 回答 · 命中缓存",
  local: "本地回答（没网或 AI 不可用）",
  context: "接着上一问 · 本地计算",
};

/** Only a note tells that the service could not help; much is answered here because nobody else need be asked. */
const sourceOf = (source: AssistantReply["source"], note: string | undefined) =>
  source === "local" && (!note || IS_LOCAL_EDITION) ? "本机回答" : SOURCES[source];

/**
 * An answer from the cache counts as one of the service, too.
 */
const fromService = ({ answer }: AssistantMessage) => answer?.source === "ai" || answer?.source === "cache";

/** The note of an answer, unless it was told since the service last answered: the same above each one is soon read by nobody. */
function useNews({ id, answer }: AssistantMessage): string | undefined {
  const { conversation } = useAssistant();
  const note = answer?.note;
  // Goes through the messages before this one and keeps the last note. An answer of the service
  // without a note clears it, a local one without a note does not. Two local answers in a row with
  // the same note: the second is told already. With a plain answer of the service between them, it
  // is news again. The result is a mere boolean, so other changes of the conversation do not draw
  // the answer anew.
  const isTold = usePart(conversation, ({ messages }) => {
    let told: string | undefined;
    for (const message of messages) {
      if (message.id === id) break;
      if (message.answer?.note || fromService(message)) told = message.answer?.note;
    }
    return told === note;
  });
  // Only local answers lose a repeated note; those from other sources keep theirs.
  return isTold && answer?.source === "local" ? undefined : note;
}

export function Answer({ message, holdsNewestDraft }: AnswerProps) {
  const { text, answer, retry } = message;
  // A note that was dropped here is missing for the label as well: the repeated local answer is
  // tagged "本机回答", the first one "本地回答（没网或 AI 不可用）".
  const note = useNews(message);
  return (
    <div className="said">
      {note && !text.includes(note) && <p className="muted">{note}</p>}
      {text && <AnswerText text={groupAmounts(text)} />}
      {retry && <Retry message={message} />}
      <AnswerCards message={message} holdsNewestDraft={holdsNewestDraft} />
      {answer?.route && <WayButton {...answer} route={answer.route} />}
      {answer?.answer && sourceOf(answer.source, note) && (
        <p className="meta">
          <Tag>{sourceOf(answer.source, note)}</Tag>
        </p>
      )}
      {answer && <FollowUps questions={answer.followups} />}
    </div>
  );
}

function FollowUps({ questions }: { questions: readonly string[] }) {
  const asker = askerOf(useAssistant());
  // Filtered at each drawing, so a question that is no longer worth offering disappears from older
  // answers, too.
  const offered = questions.filter((question) => isWorthOffering(question, asker));
  if (offered.length === 0) return null;
  return (
    <div className="follow">
      {offered.map((question) => (
        <QuestionChip key={question} question={question} />
      ))}
    </div>
  );
}

function AnswerText({ text }: { text: string }) {
  const { app } = useAssistant();
  // The marks for bold are taken out: "共 **3** 单" is copied as "共 3 单". A refused clipboard is
  // told to the user, who can still select the words.
  const copy = () => {
    const { toast } = app();
    navigator.clipboard.writeText(text.replaceAll("**", "")).then(
      () => toast("已复制回答"),
      () => toast("复制失败，请手动选择文字", "error"),
    );
  };
  return (
    <p>
      <BoldText text={text} />{" "}
      <button type="button" className="text-tool" aria-label="复制这条回答" onClick={copy}>
        <Icon name="copy" size={14} />
        复制
      </button>
    </p>
  );
}

/**
 * Says what the button will do. With two files after a stop it reads "用原来的 2 个附件重新答一次", without
 * files after a failure "重新发一次", each followed by the same ending.
 */
function retryHint({ retry, stopped }: AssistantMessage): string {
  const files = retry?.files.length ?? 0;
  const rest = "，不会再出现一条用户消息";
  if (files === 0) return `重新${stopped ? "答" : "发"}一次${rest}`;
  return stopped ? `用原来的 ${files} 个附件重新答一次${rest}` : `带上原来的 ${files} 个附件重发${rest}`;
}

function Retry({ message }: { message: AssistantMessage }) {
  const { conversation, sender } = useAssistant();
  // While anything runs in the conversation, no retry can be started.
  const isBusy = usePart(conversation, (state) => state.work !== null);
  return (
    <div className="row">
      <Button small icon="refresh" disabled={isBusy} onClick={() => sender.retry(message)}>
        重试
      </Button>
      <small className="muted">{retryHint(message)}</small>
    </div>
  );
}

/**
 * The route is required here, as the button is only drawn for an answer that has one.
 */
type Way = Pick<AssistantReply, "hint" | "filters"> & { route: PageKey };

function WayButton({ route, hint, filters }: Way) {
  const assistant = useAssistant();
  const title = PAGE_TITLES[route];
  // Comes after the hooks, and spares the user a button to a page that they may not open.
  if (!mayOpen(route, assistant.app().can)) return null;
  return (
    <Button small icon="back" className="go" onClick={() => showButton(assistant, route, hint, filters)}>
      {`带我去「${hint ? `${title} · 指出「${hint}」` : title}」`}
    </Button>
  );
}
