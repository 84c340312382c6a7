import { foldName } from "../../../core/basics/texts";
import type { Piece } from "../../../core/reading/pieces";
import { readSentence } from "../../../core/reading/readSentence";
import { isMatter } from "../../../core/reading/words";
import { containsAny } from "../../../extract/drafts/draftText";
import { replyWith } from "../aiAnswers";
import * as words from "./tradeWords.data";

// Which questions are about the trade, and not about the shop's own books or the program.

const LONGEST_QUESTION = 100;

const FILLER = /应该|我们|咱们|[的了呢吗啊吧嘛会要该你我他它在下中里上]/g;
const withoutFiller = (folded: string) => folded.replace(FILLER, "");

const holdsAny = (text: string, list: readonly string[]) => containsAny(text, list.map(foldName));

/** The same, also where only small words stand between or in them. */
function speaksOfAny(text: string, list: readonly string[]): boolean {
  const core = withoutFiller(text);
  return holdsAny(text, list) || list.some((word) => core.includes(withoutFiller(foldName(word))));
}

const PRICE_WORDS = /行情|价格|报价|收费|费用|预算|成本|利润|毛利|客单价/;

const isAskable = (folded: string) => folded !== "" && folded.length <= LONGEST_QUESTION;

const isAboutSoftware = (folded: string) => words.SOFTWARE_HOWTO_PATTERNS.some((pattern) => pattern.test(folded));

/** Whether the question asks where the trade is heading. */
export function isIndustryQuestion(question: string): boolean {
  const text = foldName(question);
  // "报价多少" asks for a price and for no figure of the books.
  const asked = PRICE_WORDS.test(text) ? text.replaceAll("多少", "") : text;
  if (!isAskable(text) || isAboutSoftware(text) || holdsAny(asked, words.OWN_FIGURE_WORDS)) return false;
  const hasTopic =
    speaksOfAny(text, words.INDUSTRY_TOPIC_WORDS) ||
    words.INDUSTRY_TOPIC_PATTERNS.some((pattern) => pattern.test(text));
  return hasTopic && speaksOfAny(text, [...words.INDUSTRY_CONTEXT_WORDS, ...words.INDUSTRY_PAIN_WORDS]);
}

const KNOWLEDGE_WORDS = [...words.SIGN_TRADE_WORDS, ...words.TRADE_KNOWLEDGE_WORDS];

/** What shops of the trade make, and not what customers bring to be printed. */
const isWork = (piece: Piece) => piece.kind === "goods" && !isMatter(piece.word);

/** Whether the question asks for what somebody of the trade knows. */
export function isKnowledgeQuestion(question: string): boolean {
  const text = foldName(question);
  if (!isAskable(text)) return false;
  if (isIndustryQuestion(question)) return true;
  if (isAboutSoftware(text)) return false;
  const isAboutBooks = holdsAny(text, words.APP_DATA_WORDS) && !words.COST_KNOWLEDGE_PATTERN.test(text);
  return !isAboutBooks && (readSentence(question).pieces.some(isWork) || holdsAny(text, KNOWLEDGE_WORDS));
}

/** What holds for every shop. */
const OFFLINE_INDUSTRY_ANSWER = `行业趋势这类问题，先给你四条通用判断（联网后可以结合知识库聊得更细）：
· 需求在变碎：小批量、多批次、快交付会越来越多，大批量标准印刷在减少
· 竞争从「拼设备」转向「拼接单、交付和复购」，单纯降价很难留住客户
· 更稳的方向：短版个性化、门头一体化交付、设计 + 安装 + 售后、老客户预存与复购
· 先看清自己店的客单价、复购率、毛利率、应收账期，再决定投设备还是投获客`;

/** The answer to a question about the trade's future when nobody can be asked; the note tells why. */
export const offlineIndustryReply = (note: string) =>
  replyWith(OFFLINE_INDUSTRY_ANSWER, {
    followups: ["现在该先抓哪件事？", "价格战怎么应对？", "线上接单怎么开始？"],
    note,
  });
