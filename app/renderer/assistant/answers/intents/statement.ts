import { isA } from "../../../core/reading/pieces";
import { readSentence } from "../../../core/reading/readSentence";
import { answerHere } from "../answerHere";
import type { AssistantReply } from "../assistantReply";
import { ASKS_THE_WAY } from "../help/spokenWays.data";
import { readQuestion } from "../query/question";
import type { ShopQuestion } from "../shopQuestion";

const HOW = "对账单在「应收账款」里：点这位客户的「对账单」，选好时间，导出 PDF 再发给客户。";

/** 把晨光的对账单发给他 wants the paper with all that they owe, and no sum of their orders. */
export function answerStatement({ sentence, data, asker }: ShopQuestion): AssistantReply | null {
  if (!/账单/.test(sentence.typed) || ASKS_THE_WAY.test(sentence.typed)) return null;
  const [name, ...others] = readQuestion(sentence).names.find(isA("customer"))?.meant ?? [];
  if (!name || others.length > 0) return null;
  const owed = answerHere(readSentence(`${name}欠多少`, sentence.shop), data, asker, "own");
  if (!owed?.result) return owed;
  return { ...owed, answer: `${owed.answer}\n${HOW}`, route: "receivables", hint: "对账单", filters: undefined };
}
