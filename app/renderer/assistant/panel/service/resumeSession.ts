/*
 * Swaps the conversation in the panel for one that the service kept, fetched by its id. The
 * questions that may still call it off come first; then the conversation is claimed with a work
 * token for the length of the fetch. Only if that token still holds afterwards is anything of the
 * old conversation replaced. The memory and the visible messages are rebuilt from the same
 * transcript in one pass.
 */
import { fetchHarnessSession } from "../../../cloud/ai/harness";
import type { SessionSummary } from "../../../cloud/ai/harnessSessions";
import { formatTimeAgo } from "../../../core/basics/dates";
import { recordAssistantTurn, recordUserTurn, resetSessionMemory } from "../../answers/sessionMemory";
import type { Assistant } from "../assistant";
import { isUntouched } from "../greeting";
import { assistantMessage, userMessage } from "../message";
import { holdDrafts } from "../newConversation";
import type { Service } from "./service";

/**
 * Counts single entries, not pairs: of a transcript with 50 entries, the last 20 come back.
 */
const TURNS_RESTORED = 20;
/** Between the clocks of the service and of the shop's computers. */
const CLOCKS_APART_MS = 3 * 60_000;

const DRAFTS_LOST = {
  title: "换到这次会话？",
  message: "当前还有没带入页面 / 没确认的草稿，换过去会丢掉它。",
  confirmText: "换过去",
};

/** Goes on with a conversation that the service keeps. It keeps the words alone, and no drafts. */
export async function resumeSession(
  { app, page, conversation, askUser, kept, drafts }: Assistant,
  service: Service,
  { id }: SessionSummary,
): Promise<void> {
  const { messages } = conversation.state;
  // An untouched panel loads the session even when its id is the current one, as none of its words
  // are on view yet.
  if (id === conversation.harnessSession.current && !isUntouched(messages)) return;
  if (holdDrafts(messages) && !(await askUser(DRAFTS_LOST))) return;
  const work = {};
  if (!conversation.begin(work)) return;
  service.set({ isResuming: true });
  // A failed read becomes undefined, which is told apart below from a session that came back
  // without words.
  const session = await fetchHarnessSession(id).catch(() => undefined);
  // Cleared before the check for currency, or the flag would stay on when the conversation has
  // moved on.
  service.set({ isResuming: false });
  if (!conversation.isCurrent(work)) return;
  conversation.end(work);
  if (session === undefined) return app().toast("上次对话暂时读不到，请稍后再试", "error");
  // After a failed read the offer stays, so that it can be tried again; an expired session loses
  // it here.
  service.set({ lastSession: null });
  if (!session?.transcript.length) return app().toast("上次对话已过期，已为你开新对话", "info");
  const memory = conversation.memory.current;
  conversation.harnessSession.current = session.id;
  conversation.lastRoute.current = "harness";
  // Has to come before the transcript is recorded into the same memory.
  resetSessionMemory(memory, page());
  const restored = session.transcript.slice(-TURNS_RESTORED).map(({ role, content }) => {
    if (role === "user") {
      recordUserTurn(memory, content);
      return userMessage(content);
    }
    recordAssistantTurn(memory, content, "guide");
    return assistantMessage(content);
  });
  const notice = `已恢复上次对话（${formatTimeAgo(session.updatedAt)}），可以接着说。`;
  conversation.set({
    messages: [assistantMessage(notice), ...restored],
    hintLevel: null,
    harnessHint: "",
  });
  // What came of the drafts that the owner decides about, or they would be asked for a second time.
  const [from, to] = [session.createdAt - CLOCKS_APART_MS, session.updatedAt + CLOCKS_APART_MS];
  // A session from 10:00 to 10:30 is searched from 9:57 to 10:33.
  await drafts.takeUp(await kept.listAsked(from, to));
}
