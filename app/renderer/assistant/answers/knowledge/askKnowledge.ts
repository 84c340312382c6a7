/*
 * Puts a question about the trade to the AI service and turns its loosely typed answer into a
 * reply for the assistant. Suppliers go along only when the question asks for one, and those the
 * answer cites are looked up in the same list. The service may ask back first; its state then
 * returns with the user's picks in the next request. A separate check tells whether an answer
 * merely says that nothing is known.
 */
import { type AiAnswer, askAiKnowledge } from "../../../cloud/ai/aiOperations";
import { asListOf, asNumber, asObject, asText, asTexts } from "../../../core/basics/values";
import type { Supplier } from "../../../core/records/purchasing";
import { type AiRequest, answerSource, replyWith } from "../aiAnswers";
import type { KnowledgeReply } from "../askOptions";
import type { AssistantReply } from "../assistantReply";
import { asksForSupplier, citedSuppliers, rankRelevantSuppliers } from "./suppliers";

// Asks the service what the trade knows.

type Clarify = NonNullable<AssistantReply["clarify"]>;
type KnownPrice = NonNullable<AssistantReply["kbPrices"]>[number];

/** The questions that come before an answer. Without one that can be asked there is nothing to clarify. */
function readClarify(value: unknown, question: string): Clarify | undefined {
  const { intro, questions, state } = asObject(value);
  const asked = asListOf(questions, (entry): Clarify["questions"][number] | null => {
    const { id, text, options } = asObject(entry);
    return asText(id) && asText(text) ? { id: asText(id), text: asText(text), options: asTexts(options) } : null;
  });
  // The state is handed on unread, and the question is kept with it so that the next round still
  // knows what was asked at first.
  return asked.length > 0 ? { intro: asText(intro), questions: asked, state, question } : undefined;
}

function readPrice(value: unknown): KnownPrice | null {
  const { item, low, high, unit, source, note } = asObject(value);
  // One bound serves for both when the other is missing: a low of 30 alone gives 30 to 30. With
  // neither, the price is dropped.
  const [from, to] = [asNumber(low) ?? asNumber(high), asNumber(high) ?? asNumber(low)];
  if (!asText(item) || from === undefined || to === undefined) return null;
  // Any source but "shop" counts as a reference, so an unknown value never passes for the shop's
  // own price.
  return {
    item: asText(item),
    low: from,
    high: to,
    unit: asText(unit),
    source: source === "shop" ? "shop" : "reference",
    ...(asText(note) && { note: asText(note) }),
  };
}

interface KnowledgeOptions {
  suppliers: readonly Supplier[];
  /** The user's answers to the questions of the service. */
  reply?: KnowledgeReply;
}

function readAnswer(answer: AiAnswer, question: string, suppliers: readonly Supplier[]): AssistantReply | null {
  const text = asText(answer.answer).trim();
  const clarify = readClarify(answer.clarify, question);
  // Questions without a text are still a reply; only when both are missing is there none.
  if (!text && !clarify) return null;
  const kbPrices = asListOf(answer.prices, readPrice);
  const kbSuppliers = citedSuppliers(text, asTexts(answer.citedSuppliers), suppliers);
  return replyWith(kbPrices.length > 0 ? `${text}\n\n（参考价，以现场测量为准）` : text, {
    followups: asTexts(answer.followups).slice(0, 3),
    source: answerSource(answer),
    ...(clarify && { clarify }),
    ...(kbPrices.length > 0 && { kbPrices }),
    ...(kbSuppliers.length > 0 && { kbSuppliers }),
  });
}

/** What the service knows of the question; null when it knows nothing or cannot be reached. */
export async function askKnowledgeBase(
  text: string,
  { suppliers, reply }: KnowledgeOptions,
  request: AiRequest,
): Promise<AssistantReply | null> {
  // In a later round the text is the user's answer, so suppliers are ranked by the first question,
  // while the service is sent the text.
  const question = reply?.question || text;
  const relevant = asksForSupplier(question) ? rankRelevantSuppliers(question, suppliers) : [];
  // The await keeps a failed request inside the try, and an error while reading the answer ends in
  // null as well.
  try {
    const answer = await askAiKnowledge({
      ...request,
      question: text,
      ...(relevant.length > 0 && { suppliers: relevant }),
      ...(reply && { state: reply.state, picks: reply.picks }),
    });
    return readAnswer(answer, question, suppliers);
  } catch {
    return null;
  }
}

const APOLOGY = /^(?:这|我这儿|资料里|抱歉|目前|我没)/;
const NOTHING_KNOWN = /没有现成资料|资料里没有|我这儿没有|没有记录|无法回答|帮不上|(?:超出|不在).{0,6}范围/;

/** Whether an answer only says that there is none. */
export function isNoMaterialAnswer(answer: string): boolean {
  // Only the words before the first punctuation mark count: 目前没有记录，可以先量尺寸 is such an answer, while
  // 没有记录 further on does not make it one.
  const [sentence = ""] = answer.trim().split(/[，。！？\n]/);
  return APOLOGY.test(sentence) && NOTHING_KNOWN.test(sentence);
}
