import { readSentence } from "../../../../core/reading/readSentence";
import { askAssistant } from "../../../answers/askAssistant";
import type { AskOptions } from "../../../answers/askOptions";
import { localHelpAnswer } from "../../../answers/help/localHelp";
import { mayDoWhatIsAsked } from "../../../answers/help/ownQuestions";
import { shopWords } from "../../../answers/shopWords";
import { draftsMeant } from "../../drafts/draftsMeant";
import { contextLine } from "../../pageContext";
import { reveal } from "../answer";
import { askerOf } from "../asker";
import type { Step, Turn } from "../turn";

const WAITING_TEXTS = [
  [1200, "正在查资料…"],
  [3500, "正在核对结果…"],
] as const;

function askOptions({ panel, question, kbReply }: Turn): Partial<AskOptions> {
  const pageContext = contextLine(panel);
  if (!panel.desktop) return { pageContext };
  const app = panel.app();
  const session = panel.conversation.memory.current;
  return {
    data: app,
    asker: askerOf(panel),
    session,
    pageContext,
    ...draftsMeant(panel, readSentence(question, shopWords(app))),
    kbReply,
  };
}

export const answerFromRecords = (turn: Turn) => askAssistant(turn.question, turn.panel.page(), askOptions(turn));

/** Answers from the shop's own records and from the help. */
export const askRecords: Step = async (turn) => {
  const timers = WAITING_TEXTS.map(([after, text]) => setTimeout(turn.tell, after, text));
  const reply = await answerFromRecords(turn).finally(() => {
    for (const timer of timers) clearTimeout(timer);
  });
  return turn.isCurrent() ? reveal(turn, reply) : true;
};

/** The answers to a form go to whoever has asked for them, whatever they sound like. */
export const answerForm: Step = (turn) => {
  if (!turn.kbReply) return false;
  turn.panel.conversation.lastRoute.current = "normal";
  return askRecords(turn);
};

/**
 * Answers the help's own questions from the help, which knows them best: 怎么登记欠款 asks for no debts, and 怎么新增货品 for no
 * new product.
 */
export const askHelp: Step = (turn) => {
  const { panel, question, files } = turn;
  const isOwn = files.length === 0 && mayDoWhatIsAsked(question, panel.app().can) === true;
  return isOwn && reveal(turn, localHelpAnswer(question, panel.page()));
};
