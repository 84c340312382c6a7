import { type RefObject, useLayoutEffect, useRef, useState } from "react";
import { useAssistant } from "../assistant";
import { usePart } from "../store";

/** In pixels: so near the end counts as the end. */
const NEAR = 60;
const ABOVE = 8;

const isAtEnd = ({ scrollHeight, scrollTop, clientHeight }: HTMLElement) =>
  scrollHeight - scrollTop - clientHeight <= NEAR;

/** Keeps the newest message in sight, unless the user has scrolled up to read. */
export function useFollowEnd(list: RefObject<HTMLElement | null>, isOpen: boolean) {
  const { conversation } = useAssistant();
  // One by one: a letter typed below changes none of them.
  const messages = usePart(conversation, (state) => state.messages);
  const work = usePart(conversation, (state) => state.work);
  const progress = usePart(conversation, (state) => state.progress);
  const fileProgress = usePart(conversation, (state) => state.fileProgress);
  const [isFollowing, setFollowing] = useState(true);
  const [unseen, setUnseen] = useState(0);
  const last = useRef({ count: messages.length, isOpen });

  const toEnd = () => {
    list.current?.scrollTo({ top: list.current.scrollHeight });
    setFollowing(true);
    setUnseen(0);
  };

  /** A table says at its beginning what was found: with a long one that stays in sight, below the question. */
  const toNewest = () => {
    toEnd();
    const question = [...(list.current?.querySelectorAll(".asked") ?? [])].at(-1);
    if (!list.current || !question || !messages.at(-1)?.answer?.result) return;
    const hidden = list.current.getBoundingClientRect().top - question.getBoundingClientRect().top;
    if (hidden > 0) list.current.scrollTop -= hidden + ABOVE;
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever changes the height of the list.
  useLayoutEffect(() => {
    const { count, isOpen: wasOpen } = last.current;
    last.current = { count: messages.length, isOpen };
    if (!isOpen) return;
    // A task that begins without a new question is one that the user has pressed for, further up.
    const hasAsked = messages.slice(count).some(({ role, harness }) => role === "user" || harness?.live);
    if (isFollowing || hasAsked || !wasOpen) toNewest();
    else if (messages.length > count) setUnseen((before) => before + messages.length - count);
  }, [messages, work, progress, fileProgress, isOpen]);

  const onScroll = () => {
    const follows = !!list.current && isAtEnd(list.current);
    setFollowing(follows);
    if (follows) setUnseen(0);
  };
  return { onScroll, toEnd, isFollowing, unseen };
}
