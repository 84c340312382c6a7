/*
 * Draws the offers above the messages: the page context for the next question, drafts that wait
 * outside this talk, and the last conversation to go on with. Each offer reads its own part of the
 * shared stores and draws nothing when it does not apply, so they appear and vanish independently.
 * Closing the page or conversation offer writes to a store or calls the history, and the stored
 * state then hides it.
 */
import type { ReactNode } from "react";
import { formatTimeAgo } from "../../../core/basics/dates";
import { PAGE_TITLES } from "../../../core/pageTitles";
import { pickContextCaps, snapshotEnvironment } from "../../../parts/handoff/contextParts";
import { buildPageContext, describePageContextChip } from "../../../parts/handoff/pageContext";
import { usePageContextPartial } from "../../../parts/handoff/usePageContext";
import { Button } from "../../../ui/Button";
import { Icon, type IconName } from "../../../ui/icons/Icon";
import { useAssistant, useOpenPage } from "../assistant";
import { notInTalk } from "../drafts/keptDrafts";
import { focusInput } from "../foot/focusInput";
import { isUntouched } from "../greeting";
import { contextMark } from "../pageContext";
import { resumeSession } from "../service/resumeSession";
import { usePart } from "../store";

interface OfferProps {
  icon: IconName;
  children: ReactNode;
  action?: ReactNode;
  hint?: string;
  /** What closing it means; `closeLabel` says it in short. */
  closeTitle: string;
  /**
   * Read out in place of the title by screen readers; without it the title serves for both.
   */
  closeLabel?: string;
  onClose: () => void;
}

export const Offer = ({ icon, children, action, hint, closeTitle, closeLabel = closeTitle, onClose }: OfferProps) => (
  <p className="offer" title={hint}>
    <Icon name={icon} size={14} />
    <span>{children}</span>
    {action}
    <Button kind="ghost" small icon="close" title={closeTitle} aria-label={closeLabel} onClick={onClose} />
  </p>
);

/** What goes along with the next question, and which conversation can be gone on with. */
export const Offers = ({ isListOpen }: { isListOpen: boolean }) => (
  <>
    <PageOffer />
    <EarlierDrafts />
    <LastConversation isListOpen={isListOpen} />
  </>
);

function PageOffer() {
  const { view, app } = useAssistant();
  const page = useOpenPage();
  const partial = usePageContextPartial(page);
  const keptBack = usePart(view, (each) => each.keptBackContext);
  // The mark identifies the context that the user declined. Closing stores it, and the offer stays
  // away while the current mark equals the stored one; a context with a different mark is offered
  // again.
  const mark = contextMark(partial);
  if (!partial || mark === keptBack) return null;
  const context = buildPageContext(page, partial, snapshotEnvironment(pickContextCaps(app().can)));
  const told = describePageContextChip(context);
  return (
    <Offer
      icon="eye"
      closeTitle="这条消息不带当前页面的上下文"
      closeLabel="不带当前页面上下文"
      onClose={() => view.set({ keptBackContext: mark })}
    >
      {[`当前：${PAGE_TITLES[page]}`, told].filter(Boolean).join(" · ")}
    </Offer>
  );
}

/** Drafts that wait for the owner since before the window was opened, or that the owner has decided about meanwhile. */
function EarlierDrafts() {
  const { conversation, drafts, kept: store } = useAssistant();
  const kept = usePart(store, (state) => state.kept);
  const elsewhere = usePart(store, (state) => state.elsewhere);
  const messages = usePart(conversation, (state) => state.messages);
  // Both lists are joined, and drafts that the messages already show are left out. Taking up an
  // offer passes on all that remain, not just the one named in the text.
  const earlier = notInTalk([...kept, ...elsewhere], messages);
  const [first] = earlier;
  if (!first) return null;
  // The count includes the draft named before it: with three drafts the text names the first and
  // says 3, with one it adds nothing.
  const others = earlier.length > 1 ? `等 ${earlier.length} 份草稿` : "";
  return (
    <p className="offer">
      <Icon name="clock" size={14} />
      <span>{`提交审批的草稿：${first.draft.title || "未命名草稿"}${others}`}</span>
      <Button small onClick={() => drafts.takeUp(earlier)}>
        查看
      </Button>
    </p>
  );
}

function LastConversation({ isListOpen }: { isListOpen: boolean }) {
  const assistant = useAssistant();
  const { service, history, conversation } = assistant;
  const session = usePart(service, (state) => state.lastSession);
  const isResuming = usePart(service, (state) => state.isResuming);
  const kept = usePart(history, (state) => state.offer);
  const isBusy = usePart(conversation, (state) => state.work !== null);
  // From the user's first step in this talk, neither the service's session nor the local one is
  // offered.
  const isBegun = usePart(conversation, ({ messages }) => !isUntouched(messages));
  // Going on with another one would end what is being said now.
  if (isBegun) return null;
  // A session of the service goes before the text kept on this computer. While the list is open
  // nothing is drawn at all, and the local offer does not step in.
  if (session) {
    // The open list offers what the service keeps, and nothing of what this computer does.
    if (isListOpen) return null;
    const { title, updatedAt, messageCount } = session;
    const resume = (
      <Button small disabled={isBusy} onClick={() => resumeSession(assistant, service, session)}>
        {isResuming ? "恢复中…" : "继续"}
      </Button>
    );
    // A count of zero gives false here, which the filter below removes together with an empty
    // title part, so no stray separator is left.
    const count = messageCount > 0 && `${messageCount} 条`;
    return (
      <Offer
        icon="clock"
        action={resume}
        closeTitle="不恢复上次对话"
        onClose={() => service.set({ lastSession: null })}
      >
        {[`上次对话：${title}`, formatTimeAgo(updatedAt), count].filter(Boolean).join(" · ")}
      </Offer>
    );
  }
  if (kept.length === 0) return null;
  // Brings back the local text and then moves the focus to the input, so the user can type on at
  // once.
  const goOn = () => {
    history.resume();
    focusInput();
  };
  return (
    <Offer
      icon="clock"
      action={
        <Button small disabled={isBusy} onClick={goOn}>
          继续
        </Button>
      }
      closeTitle="不再提示上次对话"
      onClose={history.forget}
    >
      {`上次对话 · ${kept.length} 条（仅本机文本）`}
    </Offer>
  );
}
