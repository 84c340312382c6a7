import { bySound, soundOf } from "../../core/names/sounds";
import { isHeardAs } from "../../core/reading/learnt/roles";
import { isA, type Piece } from "../../core/reading/pieces";
import { plainText } from "../../core/reading/plainText";
import type { Sentence, ShopWords } from "../../core/reading/readSentence";
import { WORDS_OF_TRADE } from "../../core/reading/words";
import { questionPieces } from "./query/questionPieces";
import { QUESTION_WORDS } from "./query/questionWords.data";

// 海抱今年卖了多少: a word that nobody knows is read as a known one of the same sound.

/** What else is asked for, of the records and of the program. */
const OTHERS = "几单 几张 客户 发票 密码 单据 名单 账号 权限 备份 营业额 报价单 报价 退款 收款 到现在 到今天".split(
  " ",
);

/** In two characters somebody else may be meant. */
const SHORTEST_NAME = 3;
const NAMES = ["customerNames", "supplierNames", "colleagueNames", "accountNames"] as const;

const [SHORTEST, LONGEST] = [2, 6];

const wordsBySound = ({ products = [], ...shop }: ShopWords) =>
  bySound([
    ...[...OTHERS, ...WORDS_OF_TRADE],
    ...products.map(({ name }) => name),
    ...NAMES.flatMap((names) => shop[names] ?? []).filter(({ length }) => length >= SHORTEST_NAME),
    // 工资 for 员工工资
    ...(shop.expenseCategories ?? []).flatMap((name) => [name, name.slice(-2)]),
    ...Object.values(QUESTION_WORDS).flat(),
  ]);

const known = new WeakMap<ShopWords, ReturnType<typeof bySound>>();
function knownWords(shop: ShopWords): ReturnType<typeof bySound> {
  const words = known.get(shop) ?? wordsBySound(shop);
  known.set(shop, words);
  return words;
}

/** The text with a known word in the place of one that only sounds like it; nothing where all is known. */
export function asHeard(sentence: Sentence): string | undefined {
  const text = plainText(sentence.typed);
  // What no reader knows.
  const unknown = questionPieces(sentence).filter(isA("unknown"));
  // 中衡建设集团有限公司 holds no 设计.
  const isLongName = (piece: Piece) => piece.text.length > LONGEST && isHeardAs("who", sentence.pieces)(piece);
  const places = sentence.pieces.filter(
    (piece) =>
      isA("unknown")(piece) &&
      !isLongName(piece) &&
      unknown.some((each) => each.text.includes(piece.text) || piece.text.includes(each.text)),
  );
  const words = places.length > 0 ? knownWords(sentence.shop) : undefined;
  // 易拉宝架子 is no 报价, and 一间一块 no 讲义.
  const isOther = (piece: Piece) =>
    (isA("goods", "customer")(piece) && piece.text.length > 1) || isA("count", "number", "money", "size")(piece);
  const cutsWord = (from: number, end: number) =>
    sentence.pieces.some((piece) => isOther(piece) && piece.at < end && piece.at + piece.text.length > from);
  for (const { at, text: said } of places) {
    for (let length = LONGEST; length >= SHORTEST; length--) {
      for (let from = Math.max(0, at - length + 1); from < at + said.length; from++) {
        const written = text.slice(from, from + length);
        const word = written.length === length ? words?.get(soundOf(written)) : undefined;
        if (word && word !== written && !cutsWord(from, from + length))
          return text.slice(0, from) + word + text.slice(from + length);
      }
    }
  }
  return undefined;
}
