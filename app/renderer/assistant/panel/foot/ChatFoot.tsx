/*
 * Stacks what stands at the bottom of the chat: an offer to undo the last handoff, a hint that the
 * talk is long, question chips, the composer and a line on privacy. The first three read their
 * part of the conversation store through usePart and draw nothing when it gives no cause. Their
 * buttons write to that store or call what useAssistant provides, and a changed store draws them
 * anew.
 */
import { useMemo } from "react";
import { IS_LOCAL_EDITION } from "../../../core/edition";
import { mayOpen } from "../../../parts/navigation";
import { Button } from "../../../ui/Button";
import { Icon } from "../../../ui/icons/Icon";
import { PAGE_MANUAL } from "../../answers/help/pageManual";
import { HELP_QA } from "../../answers/help/questions.data";
import { useAssistant, useOpenPage } from "../assistant";
import { beginAnew } from "../newConversation";
import { isWorthOffering } from "../offeredQuestions";
import { askerOf } from "../send/asker";
import { usePart } from "../store";
import { type HelpQuestions, suggestionChips } from "../suggestions";
import { Offer } from "../talk/Offers";
import { QuestionChip } from "../talk/QuestionChip";
import { Composer } from "./Composer";

/** Where the shop's data goes: in short, and what it means. */
const [PROMISE, PRIVACY] = IS_LOCAL_EDITION
  ? ["本机查账 · 文件和图片只在本机解析", "账目、文件和图片都只在这台机器上处理；本地版不联网，什么都不会上传。"]
  : [
      "本机查账 · 文件本机解析 · 图片识别时压缩上传",
      "账目只在这台机器上算，不上云；PDF / Word / Excel / PSD 只在本机解析，正文不上传；只有你明确要看图识别时，单张图片会压到长边 1280px 再发给视觉模型，原图不出本机；联网版账本会同步备份到云端，跨店查账要先切到那家店。",
    ];

export const ChatFoot = () => (
  <footer className="chat-foot">
    <LastHandoff />
    <LengthHint />
    <Suggestions />
    <Composer />
    <p className="promise" title={PRIVACY}>
      <Icon name="shield" size={14} />
      {PROMISE}
    </p>
  </footer>
);

/** The draft that a page took last: the user may want it back. */
function LastHandoff() {
  const { app, conversation, drafts, go, stepAside } = useAssistant();
  const last = usePart(conversation, (state) => state.lastHandoff);
  if (!last) return null;
  // Reached only through the button that mayOpen lets through, so a user without access to the
  // audit page is not offered the way there.
  const showLog = () => {
    stepAside();
    go("audit");
  };
  return (
    <Offer
      icon="order"
      hint={`traceId ${last.traceId}`}
      action={
        <>
          <Button small onClick={drafts.undoLast}>
            去撤销
          </Button>
          {mayOpen("audit", app().can) && (
            <Button small kind="ghost" onClick={showLog}>
              看审计
            </Button>
          )}
        </>
      }
      closeTitle="关闭最近带入提示"
      onClose={() => conversation.set({ lastHandoff: null })}
    >
      最近带入：{last.title}
    </Offer>
  );
}

function LengthHint() {
  const assistant = useAssistant();
  const { conversation } = assistant;
  // A dismissed hint reads as null, just like no hint at all, so one test below covers both. The
  // flag covers both levels: whoever dismissed the milder hint does not get the "strong" one
  // either while it is set.
  const level = usePart(conversation, (state) => (state.isHintDismissed ? null : state.hintLevel));
  if (!level) return null;
  return (
    <div className="offer wrap">
      <span>
        {level === "strong"
          ? "这轮聊得比较长了，较早的内容Wrenna只保留最近几轮。要接着聊之前的事，开个新对话重新说一遍更稳。"
          : "这段聊得有点长了。开个新对话，Wrenna能答得更准。"}
      </span>
      <Button small onClick={() => beginAnew(assistant)}>
        开新对话
      </Button>
      <Button small kind="ghost" onClick={() => conversation.set({ isHintDismissed: true })}>
        先不用
      </Button>
    </div>
  );
}

const HELP: HelpQuestions = {
  // A page without an entry in the manual gives an empty list, not undefined.
  ofPage: (page) => PAGE_MANUAL.find(({ route }) => route === page)?.tasks.map(({ q }) => q) ?? [],
  general: HELP_QA.map(({ q }) => q),
};

/** They make room for the answer while one is on its way. */
function Suggestions() {
  // The chips are a component of their own so that their hooks do not run while work is under way.
  // When it ends they mount again and are chosen from the messages of that moment.
  const { conversation } = useAssistant();
  return usePart(conversation, (state) => state.work === null) && <SuggestionChips />;
}

function SuggestionChips() {
  const assistant = useAssistant();
  const { conversation, service, desktop } = assistant;
  const page = useOpenPage();
  const messages = usePart(conversation, (state) => state.messages);
  const hasTasks = usePart(service, (state) => state.isAvailable);
  const chips = useMemo(() => {
    // Follow-up questions of all answers so far, each once: answers offering A, B and B, C give A,
    // B, C. Messages without an answer add nothing.
    const offered = new Set(messages.flatMap(({ answer }) => answer?.followups ?? []));
    const asker = askerOf(assistant);
    const isAnswered = (question: string) => isWorthOffering(question, asker);
    return suggestionChips(HELP, { page, desktop, hasTasks, offered, isAnswered });
  }, [messages, page, desktop, hasTasks, assistant]);
  return (
    <div className="try">
      {chips.map((question) => (
        <QuestionChip key={question} question={question} />
      ))}
    </div>
  );
}
