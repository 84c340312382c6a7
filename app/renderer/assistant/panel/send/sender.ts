/*
 * Takes a question from the press to its end: it claims the conversation, shows the question, asks
 * the steps in turn and cleans up. The public methods differ in where text and files come from and
 * meet in send. The conversation allows one piece of work at a time, and the work object made for
 * a question tells whether its turn still counts. Steps see this through isCurrent and the abort
 * signal, so that a late result does not land in a later conversation.
 */
import { messageOf } from "../../../core/basics/texts";
import { withMarks } from "../../../core/reading/plainText";
import { releasePdf } from "../../../documents/read/pdfDocument";
import { failedSessionFile } from "../../tasks/files/sessionFiles";
import type { Work } from "../conversation";
import { type AskedQuestion, type AssistantMessage, assistantMessage, userMessage } from "../message";
import type { Panel } from "../panel";
import { noteText } from "./answer";
import { sentFile } from "./sentFiles";
import type { Step, Turn } from "./turn";

interface Sending extends Partial<Pick<AskedQuestion, "files" | "kbReply">> {
  /** The question is in the conversation already. */
  isShown?: boolean;
}

export interface Sender {
  /** Asks a question that was pressed, not typed: whatever stands in the input stays there. */
  ask(question: string, sending?: Pick<Sending, "files" | "kbReply">): Promise<void>;
  /** Sends what is typed, with the files beside it. */
  sendInput(): Promise<void>;
  /** Asks again what was stopped or has failed, in place of that message. */
  retry(message: AssistantMessage): Promise<void>;
  /** "重新生成" */
  askAgain(question: string): Promise<void>;
}

/**
 * Without files the result is empty, which send takes as nothing to ask.
 */
const defaultQuestion = (files: number) => (files > 1 ? "帮我看看这几个文件" : files === 1 ? "帮我看看这个文件" : "");

/**
 * The one road of every question: the steps are asked in their order, and the first that answers ends it. `offersInstead`
 * may take what was typed elsewhere, before anything of it is used up.
 */
export function createSender(
  panel: Panel,
  steps: readonly Step[],
  offersInstead: (typed: string, files: readonly File[]) => boolean = () => false,
): Sender {
  const { conversation } = panel;
  // The last input sent with files, or null if it had none; askAgain uses it to find the files
  // again.
  let lastSent: AskedQuestion | null = null;

  async function send(text: string, { files = [], kbReply, isShown = false }: Sending = {}): Promise<void> {
    const typed = text.trim();
    const question = typed || defaultQuestion(files.length);
    const work: Work = { asked: { question: typed, files, kbReply } };
    // An empty question must be turned away before begin, since the work would otherwise be
    // claimed and not released.
    if (!question || !conversation.begin(work)) return;

    const message = userMessage(question, files.map(sentFile));
    if (!isShown) conversation.add(message);
    const isCurrent = () => conversation.isCurrent(work);
    const ending = new AbortController();
    // A change in the conversation that makes this work outdated aborts the signal, which reaches
    // steps that are waiting.
    const unfollow = conversation.subscribe(() => isCurrent() || ending.abort());
    const turn: Turn = {
      panel,
      typed: withMarks(typed),
      question: withMarks(question),
      files,
      kbReply,
      messageId: message.id,
      isCurrent,
      signal: ending.signal,
      tell: (progress) => {
        if (isCurrent()) conversation.set({ progress });
      },
      tellFile: (progress) => {
        if (!isCurrent()) return;
        // Replaces the entry of the same file and sorts by index: with 0 and 2 there, progress for
        // 1 gives 0, 1, 2.
        const others = conversation.state.fileProgress.filter(({ index }) => index !== progress.index);
        conversation.set({ fileProgress: [...others, progress].sort((a, b) => a.index - b.index) });
      },
    };
    try {
      for (const step of steps) if ((await step(turn)) || !isCurrent()) break;
    } catch (error) {
      // The finally block still runs after this return.
      if (!isCurrent()) return;
      console.error("[assistant]", error);
      fail(turn, error);
    } finally {
      unfollow();
      conversation.end(work);
      for (const file of files) releasePdf(file);
    }
  }

  function fail({ typed, files, kbReply }: Turn, error: unknown) {
    const reason = messageOf(error);
    conversation.addSessionFiles(files.map((file) => failedSessionFile(file, reason || "解析失败")));
    const text = `${files.length > 0 ? "文件没读成" : "助手出了点问题"}：${reason}`;
    // The error may have come in the middle of a reveal, which would leave its message marked as
    // still appearing.
    conversation.set({ revealedId: "" });
    conversation.add(assistantMessage(text, { retry: { question: typed, files, kbReply } }));
    noteText(conversation, text);
  }

  return {
    ask: send,
    async sendInput() {
      const { input, attachments: files, work } = conversation.state;
      if (work || (!input.trim() && files.length === 0) || offersInstead(input, files)) return;
      // Emptied before the steps run, because a step may put files and text back here.
      conversation.set({ input: "", attachments: [] });
      // Keeps the question as it is shown, default text included, since askAgain compares against
      // that.
      lastSent = files.length > 0 ? { question: input.trim() || defaultQuestion(files.length), files } : null;
      await send(input, { files });
    },
    async retry({ id, retry }) {
      if (!retry || conversation.state.work) return;
      conversation.remove(id);
      await send(retry.question, { ...retry, isShown: true });
    },
    askAgain: (question) => send(question, { files: lastSent?.question === question ? lastSent.files : [] }),
  };
}
