import { useEffect, useRef } from "react";
import type { PageKey } from "../../core/pageTitles";
import { useApp } from "../../state/useApp";
import type { Assistant } from "./assistant";
import { createDiffReports } from "./drafts/waitingDiffs";
import { usePart } from "./store";

/** Follows the window: whose conversation it is, which page is open, and when the service has to be asked. */
export function useAssistantLife(assistant: Assistant, page: PageKey): void {
  const { conversation, history, service, view } = assistant;
  const { currentUser, shopId } = useApp();
  const userId = currentUser?.id ?? "";
  const isOpen = usePart(view, (each) => each.isOpen);

  useEffect(() => {
    conversation.memory.current.page = page;
  }, [conversation, page]);

  const owner = useRef({ userId, shopId });
  useEffect(() => {
    const before = owner.current;
    owner.current = { userId, shopId };
    // Before the first sign-in there is no shop.
    const isOther = before.userId !== userId || (before.shopId !== "" && before.shopId !== shopId);
    if (isOther) conversation.abandon();
    if (before.userId !== userId) conversation.changeSessionFiles(() => []);
    history.open();
  }, [conversation, history, userId, shopId]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another user or shop has other rights there.
  useEffect(() => {
    if (isOpen) service.look();
  }, [isOpen, service, userId, shopId]);

  useEffect(() => {
    const reportDiffs = createDiffReports(assistant, service);
    const follow = () => {
      history.keep();
      reportDiffs();
    };
    const ends = [conversation.subscribe(follow), view.subscribe(reportDiffs), service.subscribe(reportDiffs)];
    return () => {
      for (const end of ends) end();
      // Whoever signs in next must hear nothing of what still runs.
      conversation.abandon();
    };
  }, [assistant, conversation, history, service, view]);
}
