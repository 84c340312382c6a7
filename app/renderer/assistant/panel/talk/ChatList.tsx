/*
 * Lays out the scrolling part of the chat: metrics and offers on top, then the messages, then the
 * sign of work in progress. One ref ties the scrolling element to the follow logic, which tells
 * whether the view is at the end and how many messages arrived unseen. That decides whether the
 * button back to the end appears and what it counts.
 */
import { useMemo, useRef } from "react";
import { Button } from "../../../ui/Button";
import { useAssistant } from "../assistant";
import { HarnessMetricsPanel } from "../history/HarnessMetricsPanel";
import type { SessionHistory } from "../history/useSessionHistory";
import { openOrderDrafts } from "../newConversation";
import { usePart } from "../store";
import { AtWork } from "./AtWork";
import { MessageView } from "./MessageView";
import { Offers } from "./Offers";
import { useFollowEnd } from "./useFollowEnd";

/** What was said, and what is being done about the last question. */
export function ChatList({ isOpen, h }: { isOpen: boolean; h: SessionHistory }) {
  const { conversation } = useAssistant();
  const messages = usePart(conversation, (state) => state.messages);
  const harnessHint = usePart(conversation, (state) => state.harnessHint);
  const list = useRef<HTMLDivElement>(null);
  const { onScroll, toEnd, isFollowing, unseen } = useFollowEnd(list, isOpen);
  // Membership is asked with the message object itself, so the set has to be made from the same
  // array that is drawn below. It is worked out again only when that array is replaced.
  const openDrafts = useMemo(() => openOrderDrafts(messages), [messages]);
  return (
    <>
      <div ref={list} className="chat-list" onScroll={onScroll}>
        <div className="talk">
          <HarnessMetricsPanel h={h} />
          <Offers isListOpen={h.historyOpen} />
          {harnessHint && (
            <p className="offer wrap pinned" role="status">
              <span>{harnessHint}</span>
            </p>
          )}
          {messages.map((message) => (
            <MessageView key={message.id} message={message} holdsNewestDraft={openDrafts.has(message)} />
          ))}
          <AtWork />
        </div>
      </div>
      {!isFollowing && (
        <Button small icon="chevronDoubleDown" className="to-end" onClick={toEnd}>
          回到底部{unseen > 0 && ` · ${unseen} 条新消息`}
        </Button>
      )}
    </>
  );
}
