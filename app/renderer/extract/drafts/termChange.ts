/*
 * Turns what a sentence says beside the order lines into changes of the draft's requirement,
 * delivery and payments. Each step answers undefined when the sentence is not its matter,
 * otherwise a change with the fields to replace, or a question. The steps share said.pieces and
 * take out what they have used, so their order matters: describeLines works only while nothing has
 * been taken out, addBringing only after something has. Wishes from several steps end in noteOf,
 * which adds to the requirement.
 */
import { formatFixed } from "../../core/basics/numbers";
import { isTelling } from "../../core/reading/leftOver";
import { payMethodFromText } from "../../core/reading/payMethodText";
import { isA, isDeed, type Piece, textOf } from "../../core/reading/pieces";
import { ON_ACCOUNT } from "../../core/vocabulary";
import type { ToldPayment } from "../../parts/handoff/orderDrafts";
import { isLink, isSmall } from "./clauses";
import { parseDeliveryText, soonAt } from "./deliveryText";
import { isDrafted, SAYS } from "./draftChange";
import { type Change, type Later, NOTE, type Step } from "./laterSentence";
import { bringingIn, deliveryFields, type OrderDraft, TO_DO, WHEN } from "./orderDraft";
import { IS_REST, isPayment, ON_CREDIT } from "./orderText";
import { isInWays, needsCustomer, paymentText, readWays, receivedOf } from "./payments";
import { NOTHING } from "./phrases";

// What is said beside the lines: how they are to be made, until when, and how they are paid.

/** But 有一套他们自己有，就做两套 changes the number. */
const OF_SOME =
  /^(?:其中|\S{0,4}里[面头边]?有|有)[\d一二两三四五六七八九十](?!.*[,，][^,，]*(?:[就只][^,，]*[\d一二两三四五六七八九十]|[\d一二两三四五六七八九十][^,，]*就))/;
const isOf = isA("customer", "money", "rate", "day", "asks");
/**
 * Text captured by NOTE is noted by itself; failing that, any one of the tests below keeps the
 * whole sentence as the note. Either way all pieces are used up, so that a count or price inside
 * the note is not read as a change by a later step.
 */
export function addNote(said: Later, draft: OrderDraft): Step {
  const [, inParts, told = inParts ?? ""] = NOTE.exec(said.text) ?? [];
  // 其中一盒加急, 里面有两盒是领导的，要红色, 封面用铜版纸
  const isSome = isA("blank", "filler", "count", "unknown");
  // The pattern alone is not enough: a single size, trait or goods piece fails the second check.
  const isOfSome =
    OF_SOME.test(said.text) &&
    said.pieces.every((piece) => isSome(piece) || isLink(piece, "of", "next") || isDeed("make")(piece));
  const isOfPart =
    said.pieces.some((piece) => isLink(piece, "part")) &&
    !said.pieces.some((piece) => isA("count", "number", "wording")(piece) || piece.text.includes("装订"));
  // 客户催了, 下周要
  const isWhen =
    WHEN.test(said.text) &&
    !/[?？吗呢没不]/.test(said.text) &&
    !said.pieces.some((piece) => SAYS(piece) || isOf(piece));
  // The phrase has to open the sentence, and one that names a day is not caught here, which leaves
  // it open to changeDelivery.
  const isToDo =
    TO_DO.exec(said.text)?.index === 0 && !said.pieces.some((piece) => SAYS(piece) || piece.kind === "day");
  // 每本32页 of books that are sold as they are
  const isOfPages =
    said.pieces.some(isA("pages")) &&
    said.pieces.every((piece) => isSmall(piece) || piece.kind === "pages") &&
    draft.items.every(({ unit }) => unit !== "张");
  // 五张打坏了重打，不算钱 changes no price.
  const isAnew = /[坏错花][了掉]?.*重[新打印做弄].*(?:不[算收要].?钱|免费)/.test(said.text);
  // 一盒是张总的，一盒是李总的
  const isShared =
    /^一(.)[^,，\d]*的[,，\s]*(?:另外?)?一\1[^,，\d]*的$/.test(said.text.trim()) &&
    !said.pieces.some(isA("trait", "size", "length"));
  const wish = told || (isAnew || isShared || isOfSome || isOfPart || isOfPages || isWhen || isToDo ? said.text : "");
  if (!wish) return undefined;
  said.pieces = [];
  return noteOf(wish, draft);
}
/** 客人说颜色浅一点 tells who says so as well, which is no part of the wish. */
const TELLER = /^(?:客[户人]|[他她]们?|人家|对方)(?:又|还|也)?说(?:了|是|的是)?/;
/**
 * Appends a wish to the requirement without the words that tell who said it: 加急 and then 客户说字大一点
 * give 加急；字大一点. An empty requirement is filtered out, so no separator leads.
 */
export function noteOf(said: string, { requirement, customerName }: OrderDraft): Change {
  const told = said.trim();
  // Without the check for an empty name, a text that merely begins with 说 would pass as the
  // customer's words.
  const isHis = customerName !== "" && told.startsWith(`${customerName}说`);
  const wish = isHis ? told.slice(customerName.length + 1) : told.replace(TELLER, "");
  const noted = `制作要求加上「${wish}」`;
  const fields = { requirement: [requirement, wish].filter(Boolean).join("；") };
  return { fields, noted, told: noted, settles: [] };
}

/** 明天要, 交期改到周五 */
export function changeDelivery(said: Later, draft: OrderDraft): Step {
  const { pieces, text, now } = said;
  // Taking the date away needs a date in the draft; otherwise the sentence goes on to the checks
  // below.
  if (draft.deliveryAt && /^(?:那?就?)?不(?:着?急|赶)了?[吧啊]?$/.test(text.trim())) {
    said.pieces = [];
    return { fields: deliveryFields(null), noted: "交期不定", told: "交期去掉", settles: [] };
  }
  const days = pieces.filter(isA("day"));
  // Mentioning a day is not enough. Either nothing of weight stands beside it, or a word of
  // changing, delivery or fetching shows that the day is the deadline.
  const isMeant =
    pieces.every((piece) => isSmall(piece) || piece.kind === "day") ||
    pieces.some((piece) => isDeed("change")(piece) || /^交期|^[取送发]货/.test(piece.text)) ||
    days.some(({ text: said }) => /[要取交送拿来]/.test(said));
  if (days.length === 0 || !isMeant) return undefined;
  // 明天要不了，后天吧
  const meant = text.replace(/^[^,，]*(?:[不没]了|不行|来不及|赶不[出及上]来?|没空)[啊的]*[,，]/, "");
  // Here the refused day is already cut off: 明天要不了，后天吧 is parsed as 后天吧. The fallback also gets
  // the date part of the drafted deadline.
  const delivery = parseDeliveryText(meant, now) ?? soonAt(meant, draft.deliveryAt.slice(0, 10), now);
  if (!delivery) return undefined;
  // Only the day and the bare delivery words are used up; whatever else was said stays for the
  // other steps.
  said.pieces = pieces.filter(
    (piece) => piece.kind !== "day" && !/^(?:交期|日期|时间|取件|取货|送货|发货)$/.test(piece.text),
  );
  const fields = deliveryFields(delivery);
  return { fields, noted: `交期 ${delivery.text}`, told: `交期改成 ${fields.deliveryText}`, settles: ["交期"] };
}

/** 剩下的现金付了 and 是现金 behind 微信付了20 leave that sum as it is; 现金付清了 does not. */
function withPaidBefore(said: readonly ToldPayment[], before: readonly ToldPayment[], text: string) {
  const [only, other] = said;
  const last = before.at(-1);
  // Earlier payments matter only if the sentence tells one payment without a sum and the last one
  // before it has a fixed sum. In all other cases the new payments replace the old.
  if (!only || other || only.amount !== "rest" || typeof last?.amount !== "number") return said;
  if (IS_REST.test(text)) return [...before, only];
  const isWay = payMethodFromText(text) || isInWays(text);
  // After 微信 20, 是现金 keeps the 20 and changes its way to cash, while 现金付清了 contains 清 and replaces
  // everything.
  return isWay && !/[清全都完齐]/.test(text) ? [...before.slice(0, -1), { ...last, way: only.way }] : said;
}

/** 挂账, 微信付清了, 不对，是付了30现金, 先用预存，不够的微信付 */
export function changePayment({ payment: told }: Later, draft: OrderDraft): Step {
  if (told.length === 0) return undefined;
  const { total, due = total } = draft;
  const text = textOf(told);
  const paid = told.filter(isPayment);
  const received = receivedOf(paid, due);
  const isOwed = !received && ON_CREDIT.test(text);
  const before = draft.payments ?? [];
  const last = before.at(-1);
  // A way that was told before carries over, except credit: money that is now received cannot be
  // on account.
  const way = payMethodFromText(text) || (last && last.way !== ON_ACCOUNT ? last.way : "");
  // A positive sum was named, but receivedOf could make nothing of it. That leads to the question
  // below instead of a guess.
  const isUnclear = !received && paid.some(({ value }) => value > 0);
  const said = isInWays(text)
    ? readWays(text, due)
    : isUnclear
      ? undefined
      : [{ text, way: isOwed ? ON_ACCOUNT : way, amount: received ?? ("rest" as const) }];
  const payments = said && !isOwed ? withPaidBefore(said, before, text) : said;
  if (!payments) return { question: `这张单 ${formatFixed(due)} 元，和「${text.trim()}」对不上，请核对。草稿没有动。` };
  const noted = `收款改成「${paymentText({ ...draft, payments })}」`;
  return { fields: { payments }, noted, told: noted, settles: needsCustomer({ ...draft, payments }) ? [] : ["客户"] };
}

/** 颜色太深了, 字大一点 and 调浅点 */
const LOOKS = /(?:太[深浅大小粗细厚薄亮暗艳淡红黄]|[深浅大小粗细厚薄亮暗艳淡红黄]一?[点些])/;
/** 信封印红字, 要圆角的 and 调浅一点 tell how what is drafted is to be; 这个胸牌带不带绳 asks. */
export function describeLines(said: Later, draft: OrderDraft): Step {
  const { pieces, heard, text } = said;
  const words = pieces.filter(isA("goods")).map(({ word }) => word);
  const strange = pieces.flatMap((piece) => (piece.kind === "unknown" && piece.text.length > 1 ? piece.text : []));
  const isManner = (piece: Piece) =>
    isSmall(piece) || isA("goods", "unknown")(piece) || isDeed("make")(piece) || piece.text === "了";
  // Named goods must be among the drafted lines. Without goods, an unknown word has to describe
  // looks, as 浅一点 does, or tell something next to a word of making.
  const isOfLines =
    words.length > 0
      ? isDrafted({ ...NOTHING, words }, draft.items)
      : strange.some((word) => LOOKS.test(word) || (pieces.some(isDeed("make")) && isTelling(word)));
  // Equal lengths mean that no earlier step has used a piece; a sentence that is partly understood
  // or asks something is not noted whole.
  const isAll = pieces.length === heard.length && pieces.every(isManner) && !/[不没?？]|[吗呢]$/.test(text);
  if (!isOfLines || !isAll || strange.length === 0) return undefined;
  said.pieces = [];
  return noteOf(text, draft);
}

/** 后天上午送货, 改成后天下午，送到他店里 */
export function addBringing(said: Later, draft: OrderDraft): Step {
  const bringing = bringingIn(said.text);
  const isFirst = said.pieces.length === said.heard.length;
  // A requirement that already speaks of 送 or 寄 is left alone, so delivery is not noted twice.
  if (!bringing || isFirst || /[送寄]/.test(draft.requirement)) return undefined;
  // Pieces are dropped by their text, not their place: any whose text occurs within the noted
  // words goes.
  said.pieces = said.pieces.filter(({ text }) => !bringing.includes(text));
  return noteOf(bringing, draft);
}
