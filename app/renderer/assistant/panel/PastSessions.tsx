import { useAssistant } from "./assistant";
import { SessionSidebar } from "./history/SessionSidebar";
import type { SessionHistory } from "./history/useSessionHistory";
import { beginAnew } from "./newConversation";
import { resumeSession } from "./service/resumeSession";
import { usePart } from "./store";
import { hasRoomForList } from "./usePastSessions";

/** The list of earlier conversations beside the chat; over it where there is no room. */
export function PastSessions({ h }: { h: SessionHistory }) {
  const assistant = useAssistant();
  const { conversation, service } = assistant;
  const busy = usePart(conversation, ({ work }) => work !== null);
  const resumeBusy = usePart(service, (state) => state.isResuming);
  const makeRoom = () => {
    h.setConfirmDeleteId("");
    if (!hasRoomForList()) h.setHistoryOpen(false);
  };
  return (
    <>
      <SessionSidebar
        h={h}
        busy={busy}
        resumeBusy={resumeBusy}
        currentSessionId={conversation.harnessSession.current}
        resumeLastSession={async (session) => {
          await resumeSession(assistant, service, session);
          makeRoom();
        }}
        onNewConversation={() => {
          beginAnew(assistant);
          makeRoom();
        }}
      />
      <button type="button" className="dim" aria-label="关闭会话栏" onClick={() => h.setHistoryOpen(false)} />
    </>
  );
}
