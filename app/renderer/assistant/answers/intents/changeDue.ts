/*
 * Works out the change for a sale at the counter from one sentence. The clause that asks for the
 * change is dropped, the last clause that tells of money handed over gives the sum received, and
 * the remaining clauses give the price: an amount they name, else what is due on the order draft
 * that answerOrderRequest makes of them. The reply is the difference, put before the order's own
 * answer where there is one.
 */
import { formatFixed, roundMoney } from "../../../core/basics/numbers";
import { readSentence } from "../../../core/reading/readSentence";
import { replyWith } from "../aiAnswers";
import type { AssistantReply } from "../assistantReply";
import { clausesOf } from "../clauses";
import type { ShopQuestion } from "../shopQuestion";
import { answerOrderRequest } from "./orderIntent";
import { findAmount } from "./spendingText";

// What to give back at the counter: 名片3盒，给了我100，找他多少.

const ASKS_CHANGE = /找(?:零|回|给|[他她]|人家|客[人户])*(?:是?多少|几)/;
const GIVEN = /[给付收拿掏]了?(?:我们?|咱们?|店里)?(?:一张)?[\d一二两三四五六七八九十]/;

/** The work or the sum that the customer pays for stands beside what they gave. Null for any other question. */
export async function answerChange({ sentence, options, request }: ShopQuestion): Promise<AssistantReply | null> {
  if (!ASKS_CHANGE.test(sentence.typed)) return null;
  const parts = clausesOf(sentence).filter(({ text }) => !ASKS_CHANGE.test(text));
  const paid = parts.filter(({ text }) => GIVEN.test(text)).at(-1);
  const given = paid && findAmount(paid.sentence.pieces);
  const rest = parts.filter((part) => part !== paid).map(({ text }) => text);
  if (!given || rest.length === 0) return null;
  const bought = readSentence(rest.join("，"), sentence.shop);
  const sum = findAmount(bought.pieces);
  const order = sum === null ? await answerOrderRequest(bought, options, request) : undefined;
  const { total = 0, due = total, missing = [] } = order?.orderDraft ?? {};
  // 客人给了一百，收三十五: whoever gives change back was given more.
  const isSwapped = sum !== null && sum > given && /收/.test(paid.text) && GIVEN.test(bought.typed);
  // In 客人给了一百，收三十五 the last clause that fits GIVEN is 收三十五, so given is 35 and sum 100. Swapped,
  // the price is 35, got is 100 and the change 65.
  const price = isSwapped ? given : (sum ?? due);
  const got = isSwapped ? sum : given;
  if (price === 0 || missing.length > 0) return order ?? null;
  const change = roundMoney(got - price);
  const told = `${change < 0 ? "还差" : "找"} ${formatFixed(Math.abs(change))} 元：收 ${formatFixed(got)}，应收 ${formatFixed(price)}。`;
  return order ? { ...order, answer: `${told}\n${order.answer}` } : replyWith(told);
}
