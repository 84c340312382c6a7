import { isA } from "../../../../core/reading/pieces";
import { readSentence, type ShopWords } from "../../../../core/reading/readSentence";
import { readWantedList } from "../../../../extract/wantedList";
import { replyWith } from "../../../answers/aiAnswers";
import type { AssistantReply } from "../../../answers/assistantReply";
import { answerList } from "../../../answers/intents/draftOfList";
import { wantsOrder } from "../../../answers/openDrafts";
import { shopWords } from "../../../answers/shopWords";
import type { Turn } from "../turn";
import { answerFromRecords } from "./askRecords";

const FEWEST_WISHES = 2;

/** A4黑白复印 350张 and 横幅 6米 below each other: somebody has written down what they want. */
function listsWishes(text: string, shop: ShopWords): boolean {
  const isWish = (line: string) => {
    const { pieces } = readSentence(line, shop);
    return pieces.some(isA("goods", "trait")) && pieces.some(isA("count", "length", "area"));
  };
  return text.split("\n").filter(isWish).length >= FEWEST_WISHES;
}

const NOT_UNDERSTOOD =
  "图上的字认出来了，但没看懂要做哪些、各多少。把东西和数量打字发给我，比如「KT板4块 90×120，海报20张」，我来拟。";

/** 把这张打印两份 wants the picture itself. */
const WANTS_PICTURE = /打印|复印|彩印|彩打|洗照片|冲印|放大/;

/** A photographed list as the same text would be answered if it had been typed; null for any other picture. */
export async function draftPicture(text: string, turn: Turn): Promise<AssistantReply | null> {
  const { panel, typed } = turn;
  if (WANTS_PICTURE.test(typed)) return null;
  const shop = shopWords(panel.app());
  const wish = readSentence(typed, shop);
  const isQuote = /报个?价/.test(typed);
  // Recognised columns stand some blanks apart.
  const table = text.split("\n").map((line) => line.trim().split(/\s{2,}/));
  const isTable = (readWantedList(table)?.rows.length ?? 0) > 0;
  // A list without a table may be asked about at the service: only at the user's word.
  if (!isTable && (!typed.trim() || !listsWishes(text, shop))) return null;
  const question = isQuote || wish.customerName ? `${typed}\n${text}` : text;
  const reply = isTable
    ? answerList(wish, [{ rows: table }], panel.app(), isQuote ? "quote" : "order")
    : await answerFromRecords({ ...turn, question, typed: question, files: [] });
  if (!reply?.orderDraft && !reply?.quoteDraft) {
    // What is wanted is not the picture, whatever it says.
    return isQuote || wantsOrder(wish) ? replyWith(NOT_UNDERSTOOD) : null;
  }
  return { ...reply, answer: `${reply.answer}\n\n**这是照图片上认出来的字拟的，请对着原图核对数量和单价。**` };
}
