import { useEffect, useMemo, useRef } from "react";
import { IS_LOCAL_EDITION } from "../../core/edition";
import type { PageKey } from "../../core/pageTitles";
import { resolveUserCaps } from "../../core/permissions";
import { useApp } from "../../state/useApp";
import type { Assistant } from "./assistant";
import { createDiffReports } from "./drafts/waitingDiffs";
import { usePart } from "./store";

/** Follows the window: whose conversation it is, which page is open, and when the service has to be asked. */
export function useAssistantLife(assistant: Assistant, page: PageKey): void {
  const { conversation, drafts, history, kept, service, view } = assistant;
  const { currentUser, shopId, lastSyncOkAt } = useApp();
  const userId = currentUser?.id ?? "";
  const rights = useMemo(() => resolveUserCaps(currentUser), [currentUser]);
  const isOpen = usePart(view, (each) => each.isOpen);

  useEffect(() => {
    conversation.memory.current.page = page;
  }, [conversation, page]);

  const owner = useRef({ userId, shopId, rights });
  useEffect(() => {
    const before = owner.current;
    owner.current = { userId, shopId, rights };
    // Before the first sign-in there is no shop.
    const isOther = before.userId !== userId || (before.shopId !== "" && before.shopId !== shopId);
    const hasLostRight = !isOther && [...before.rights].some((cap) => !rights.has(cap));
    if (isOther || hasLostRight) conversation.abandon();
    // What was answered before shows what is hidden now.
    if (hasLostRight) history.forget();
    if (before.userId !== userId) conversation.changeSessionFiles(() => []);
    history.open();
  }, [conversation, history, userId, shopId, rights]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another user or shop has other rights there.
  useEffect(() => {
    if (isOpen) service.look();
    kept.look();
    if (isOpen && !IS_LOCAL_EDITION) kept.lookElsewhere();
  }, [isOpen, service, kept, userId, shopId]);

  // The owner's decision is noted in the shop's log, whose arrival ends a sync.
  // biome-ignore lint/correctness/useExhaustiveDependencies: after each.
  useEffect(() => void drafts.hearDecisions(), [drafts, lastSyncOkAt]);

  useEffect(() => {
    const reportDiffs = createDiffReports(assistant, service);
    const follow = () => {
      history.keep();
      kept.follow();
      reportDiffs();
    };
    const ends = [conversation.subscribe(follow), view.subscribe(reportDiffs), service.subscribe(reportDiffs)];
    return () => {
      for (const end of ends) end();
      // Whoever signs in next must hear nothing of what still runs.
      conversation.abandon();
    };
  }, [assistant, conversation, history, kept, service, view]);
}
