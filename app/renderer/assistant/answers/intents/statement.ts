/*
 * Answers a request for a customer's statement by way of what that customer owes. The customer
 * comes from the sentence, or for 对账单 from the session; a question with 欠多少 is built for that name
 * and put to answerHere, and its reply gains the steps for the export and the route to the
 * receivables.
 */
import { isA } from "../../../core/reading/pieces";
import { plainText } from "../../../core/reading/plainText";
import { readSentence } from "../../../core/reading/readSentence";
import { mayOpen } from "../../../parts/navigation";
import { replyWith } from "../aiAnswers";
import { answerHere } from "../answerHere";
import type { AssistantReply } from "../assistantReply";
import { ASKS_THE_WAY } from "../help/spokenWays.data";
import { readQuestion } from "../query/question";
import type { ShopQuestion } from "../shopQuestion";

const HOW = "对账单在「应收账款」里：点这位客户的「对账单」，选好时间，导出 PDF 再发给客户。";

/** 把晨光的对账单发给他 wants the paper with all that they owe, and no sum of their orders. */
export function answerStatement({ sentence, data, asker, options }: ShopQuestion): AssistantReply | null {
  const { typed, pieces, shop } = sentence;
  const said = plainText(typed);
  if (!/账单/.test(said) || ASKS_THE_WAY.test(typed)) return null;
  // 打印一份对账单 behind 李姐面馆欠多少 is theirs, and no work for a customer.
  const isPaper = /对账单/.test(said) && !pieces.some((piece) => isA("count")(piece) && piece.value > 1);
  // Only a request for the paper may fall back on the customer named last, and only while that
  // name is still in the shop's list; 账单 alone needs a name of its own.
  const { lastNamed = "" } = (isPaper && options.session) || {};
  const last = shop.customerNames?.includes(lastNamed) ? [lastNamed] : [];
  const [name, ...others] = readQuestion(sentence).names.find(isA("customer"))?.meant ?? last;
  if (!name && isPaper && mayOpen("receivables", asker.can))
    return replyWith(HOW, { route: "receivables", hint: "对账单" });
  if (!name || others.length > 0) return null;
  const owed = answerHere(readSentence(`${name}欠多少`, sentence.shop), data, asker, "own");
  // Without a result there are no figures to add the steps to, so the reply goes back as it is.
  if (!owed?.result) return owed;
  return { ...owed, answer: `${owed.answer}\n${HOW}`, route: "receivables", hint: "对账单", filters: undefined };
}
