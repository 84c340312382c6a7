/*
 * Answers remarks about the draft at hand that leave it unchanged: its total, its unit prices, or
 * a yes. Where both an order and a quote are drafted, the order is the one meant.
 */
import { formatFixed } from "../../../core/basics/numbers";
import { UNITS } from "../../../core/reading/figures";
import type { Sentence } from "../../../core/reading/readSentence";
import { replyWith } from "../aiAnswers";
import type { AskOptions } from "../askOptions";
import type { AssistantReply } from "../assistantReply";
import { sumText } from "./draftPicks";

// What people say to a drafted card without changing it: 好的, 一共多少钱.

export const YES = "好的?|对的?|可以|行|中|妥|成|嗯+|没错|没问题|要得|ok";
/** 周老师同意了，给他开单吧; 他要了，帮我开一下单 */
const AGREED = "[^,，。\\s不别没]{0,5}(?:同意|答应|要了|定了)";
/** 就按这个报价开单, 把报价单开成单 */
const OF_THIS = "[就把按照]*(?:[这那][个份张])?(?:报价单?)?(?:开单|开成单|[转下]成?订?单)";
/**
 * The whole text must be made up of these phrases, so 好的，就按这个报价开单。 passes, while one further word,
 * such as 5盒, makes it fail.
 */
export const ACCEPTS = new RegExp(
  `^(?:${YES}|${AGREED}|确认|保存|就这样|就这个?价|带入|那?就?(?:[帮替]我|给(?:[他她]们?)?)*(?:[开下]一?[下个张]?单子?|开上?)|${OF_THIS}|[吧啊了呀,，。！! ])+$`,
  "i",
);
const HOW_MUCH = /^(?:那|这些?|一共|总共|合计|下来|[是要得该收花算])*多少钱?[呢啊呀?？]*$/;

/**
 * A bare 多少钱 matches here and in HOW_MUCH, which is tested first and answers with the total.
 */
const PRICE_OF_ONE = new RegExp(
  `^(?:那|这|的?单价|[一每][${UNITS}]|是|要|得|合)*多少钱?(?:[一每][${UNITS}])?(?:来着)?[呢啊呀?？]*$`,
);

/**
 * Something with a number must follow: 算了，海报来5张 gives 海报来5张, and a mere 算了 gives nothing.
 */
const INSTEAD =
  /^(?:[^,，。]{0,4}?(?:[那这上]一?|前面的?|刚才的?)[那这]?[单张](?:单子?)?(?:先|就|都)*(?:取消|作废|不要|算了|删)|[那就这]*[都全]?不[要做]了(?=[,，\s]+(?:换|改[成做印要]|要|来))|[那就]*算了(?!.*(?:改|换|到|[再还]|不[要做]|按|便宜)))[了掉吧]*[,，。\s]+(?:(?:重新|另外?|再)[开来做]一?[单张]?[,，\s]*|换成?|改[成做印要])?(?=.*[\d一二两三四五六七八九十])(.+)$/;
/** 上面那单取消，重新开，名片3盒, 算了，海报来5张: what is wanted in the place of the whole draft. */
export const wantedInstead = (typed: string): string | undefined => INSTEAD.exec(typed)?.[1];

/** Null for whatever needs another answer. */
export function answerDraftTalk(
  { typed }: Sentence,
  { lastDraft, lastOrderDraft, session }: AskOptions,
): AssistantReply | null {
  if (!lastDraft && !lastOrderDraft) return null;
  if (HOW_MUCH.test(typed)) {
    return replyWith(
      lastOrderDraft
        ? `这张开单草稿${sumText(lastOrderDraft)}。`
        : lastDraft
          ? `这份报价草稿${sumText(lastDraft, "报")}。`
          : "",
    );
  }
  if (PRICE_OF_ONE.test(typed)) {
    const { items } = lastOrderDraft ?? lastDraft ?? { items: [] };
    return replyWith(items.map(({ name, price, unit }) => `${name}：${formatFixed(price)} 元/${unit}`).join("\n"));
  }
  const { customerName = "" } = lastOrderDraft ?? lastDraft ?? {};
  // The draft's own customer is swapped for 他, because the pattern knows no names: 给启明小学开单 is
  // tested as 给他开单.
  if (!ACCEPTS.test(customerName ? typed.replace(`给${customerName}`, "给他") : typed)) return null;
  // A draft that was taken over already is not offered again, which could lead to a second order.
  if (lastOrderDraft && session?.isOrderDraftTaken) {
    return replyWith("这张草稿已经带入开单页：还没保存的，核对后在那里点保存；保存过的，不用再开。");
  }
  return replyWith(
    `点草稿下面的「${lastOrderDraft ? "带入开单" : "带入报价单"}」，核对后自己点保存就行。`,
    // Whoever wants the order gets its card again.
    lastOrderDraft && /[开下]单|开上/.test(typed) ? { orderDraft: lastOrderDraft } : {},
  );
}
