import { useEffect, useRef } from "react";
import { IS_LOCAL_EDITION } from "../../core/edition";
import { useApp } from "../../state/useApp";
import { useAssistant } from "./assistant";
import { useSessionHistory } from "./history/useSessionHistory";
import { usePart } from "./store";

/** Whether the list of conversations has its place beside the chat; else it lies over it. */
export const hasRoomForList = () => window.matchMedia("(min-width: 1100px)").matches;

/** The conversations that the service keeps, read anew whenever there may be another one. */
export function usePastSessions(isOpen: boolean) {
  const { conversation, service } = useAssistant();
  const { currentUser, shopId, toast } = useApp();
  const userId = currentUser?.id ?? "";
  const busy = usePart(conversation, ({ work }) => work !== null);
  const isTaskRunning = usePart(conversation, ({ messages }) => messages.at(-1)?.harness?.live === true);
  const h = useSessionHistory({
    shopId,
    userId,
    toast,
    busy,
    resumeBusy: usePart(service, (state) => state.isResuming),
    sessionArchiveDays: usePart(service, (state) => state.archiveDays),
    initialOpen: !IS_LOCAL_EDITION && hasRoomForList(),
    onDeleted(id) {
      if (conversation.harnessSession.current === id) conversation.harnessSession.current = "";
      if (service.state.lastSession?.id === id) service.set({ lastSession: null });
    },
  });

  const owner = useRef(`${shopId}/${userId}`);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list as it is then.
  useEffect(() => {
    const isOther = owner.current !== `${shopId}/${userId}`;
    owner.current = `${shopId}/${userId}`;
    if (isOther) h.resetHistory();
    if (isOpen && h.historyOpen && !isTaskRunning) h.loadHistory(1, "");
  }, [isOpen, isTaskRunning, shopId, userId]);
  return h;
}
