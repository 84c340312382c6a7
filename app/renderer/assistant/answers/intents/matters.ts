import { surelyWants } from "../../../core/reading/learnt/wants";
import { isA, isDeed, textOf } from "../../../core/reading/pieces";
import { readSentence, type Sentence } from "../../../core/reading/readSentence";
import { readAsOrder } from "../../../extract/drafts/orderWords";
import { asksPrice, isOrderIntent, isQuoteIntent, soundsLikeOrder } from "../../../extract/drafts/wishes";
import { type Clause, clausesOf, isAsked } from "../clauses";
import { isWhole } from "../followUps";
import { isAnswered } from "../query/parseQuestion";
import { readQuestion } from "../query/question";
import { findMoneyWay, onlyNamed } from "./moneyWay";
import { costIn, findAmount, tellsAmount } from "./spendingText";

// 收了王建国200，又付了快递18: people tell of several matters in one breath, and each has a card of its own.

interface Matter {
  kind: string;
  customer: string;
  texts: string[];
}

const isMeasure = isA("count", "number", "size", "area", "length");
/** 顺便把以前欠的一起结了 is no money for what is ordered now. */
const OF_BEFORE = /以前|之前|上[次回个月]|前面|欠|[老旧]账|还了/;
/** 剩下四十拿货的时候给 says more of how the order is paid. */
const OF_REST = /剩|余款|尾款|[定订押]金|[取拿提]货/;
/** 顺便看下她还欠多少 */
const OF_THEM = /^.*?[他她]们?家?的?(?=.)/;
const OF_CUSTOMERS = /received|topped up|given back|used up|order|quote/;
/** 修机器280 and 电费410 cost the shop, also behind an order. */
const OF_SHOP = /^(?:房租|水电费|宽带话费|员工工资|税费)$/;
const isOfShop = (text: string) =>
  OF_SHOP.test(costIn(text) ?? "") || /^[^给帮客]*[修换保].*(?:机|空调|电脑|鼓|墨)/.test(text);

/** 名片3盒90块微信付了，运费15块现金付了: who has paid for the goods has paid the fee as well; 快递付了15 is the shop's cost. */
function isFeePaid({ sentence }: Clause, { texts }: Matter): boolean {
  const [first] = readAsOrder(sentence).pieces.filter((piece) => !isA("blank", "filler")(piece));
  const isTheirs = first?.kind === "money" && first.role === "fee" && !/[我咱]|付给/.test(sentence.typed);
  return isTheirs && /[付收给结][了过清]/.test(texts.join());
}

/** 先开单，再看看他还欠我多少 asks beside the order, and no price. */
const isAskedOfThem = (clause: Clause) =>
  isAsked(clause) && /欠|额度|预存|电话|[钱账款单].*[付给结还]清?了?没/.test(clause.text);

/** 微信里有多少钱 asks for none. */
const asksForPrice = (sentence: Sentence) => asksPrice(sentence) && !readQuestion(sentence).about.has("balance");

/** 证件照3份 然后小票怎么打印呀, and 昨天营业额多少 behind an order: neither is asked of what is ordered. */
function isAskedApart(clause: Clause): boolean {
  const { sentence } = clause;
  const { pieces, typed } = sentence;
  // 做100本画册多少钱，我怎么回他
  if (clause.role === "idle") return false;
  if (asksForPrice(sentence)) return false;
  if (/(?:怎么|怎样|如何|咋)(?![样卖算收]|.*都)|在哪/.test(typed)) return true;
  const isOfOwn = pieces.some(isA("goods", "period", "day", "supplier", "account", "category"));
  return isAsked(clause) && (isWhole(sentence) || (isAnswered(sentence) && isOfOwn));
}

const BESIDES = /^(?:另外|顺便|对了|还有就是)/;

/** What the clause is by itself; nothing where it may say more of the one before, as 先收了200定金 and 快递费15 do of an order. */
function kindOf(clause: Clause, before: Matter | undefined): string | undefined {
  const { sentence } = clause;
  const { pieces, customerName, typed } = sentence;
  const way = findMoneyWay(pieces);
  const isBehindOrder = before?.kind === "order";
  if ((isBehindOrder || customerName) && isAskedOfThem(clause)) return "question";
  if (isBehindOrder && isAskedApart(clause)) return "question apart";
  // 今天花了多少，另外记一笔买水36
  if (!before && isAsked(clause) && isWhole(sentence) && !asksPrice(sentence)) return "question first";
  // 快递28，记一下，另外这个月快递一共花了多少
  const isBooked = before?.kind === "spent" && /记[一下上]|记$/.test(before.texts.join());
  if ((isBooked || BESIDES.test(typed)) && before && isAsked(clause) && isWhole(sentence) && !asksForPrice(sentence))
    return "question apart";
  if (before?.kind === "question first" && !pieces.some(isDeed("book"))) return undefined;
  if (isBehindOrder && before.customer && !customerName && OF_BEFORE.test(typed)) {
    const theirs = readSentence(before.customer + typed, sentence.shop);
    return findMoneyWay(theirs.pieces) === "received" ? "received" : undefined;
  }
  if (isBehindOrder && !customerName && isFeePaid(clause, before)) return undefined;
  if (!customerName && (isBehindOrder ? OF_REST : /^其中/).test(typed)) return undefined;
  if (way && OF_CUSTOMERS.test(way)) {
    return customerName && !(isBehindOrder && customerName === before.customer) ? way : undefined;
  }
  if (way && tellsAmount(pieces)) {
    const isNamed = costIn(typed) !== null || pieces.some(isDeed("buy", "earn"));
    // 快递付了23 is nothing that a customer has paid.
    const isOwnCost =
      pieces.some(isDeed("buy", "pay", "book", "earn")) || /^[^他她客]*[付给]了/.test(typed) || isOfShop(typed);
    return isNamed && (!isBehindOrder || isOwnCost) ? way : undefined;
  }
  // 宣传单200张的钱 tells what was paid for, and 海报有三张印坏了 why money went back.
  const isWanted =
    pieces.some(isMeasure) && !/[钱款]|(?<![挂记])账|[多少漏错][印做打给]|[印做打弄][坏错花]了$/.test(typed);
  // 买了三卷胶带21块，五个信封5块: both were bought.
  const isBought = before?.kind === "spent" && !customerName && tellsAmount(pieces) && !pieces.some(isDeed("make"));
  if (!isWanted || isBought) return undefined;
  if (customerName && isQuoteIntent(sentence)) return "quote";
  // Behind a quote only what is sold at once is another matter.
  if (before?.kind === "quote" && !(customerName && pieces.some(isDeed("order", "owe", "pay")))) return undefined;
  // 启明小学还了100，又做了3米条幅记账
  const isTheirs = before?.customer && !customerName && !isBehindOrder;
  return isOrderIntent(sentence) || (isTheirs && soundsLikeOrder(readSentence(before.customer + typed, sentence.shop)))
    ? "order"
    : undefined;
}

/** 晨光和小禾各要10本画册: an order for each of them. */
function ordersOfEach({ pieces, shop }: Sentence): string[] {
  const end = pieces.map(isA("customer")).lastIndexOf(true) + 1;
  const [buyers, others] = [pieces.slice(0, end), pieces.slice(end)];
  const names = buyers.filter(isA("customer")).map(({ text }) => text);
  const isListed = names.length > 1 && buyers.every(isA("customer", "link", "blank", "filler"));
  const [, goods = "", rest = ""] =
    /^([^\d,，]{0,6}?)(?:都|各[自家]?|分别|[每一]家)+([^各]+)$/.exec(textOf(others)) ?? [];
  const orders = isListed && rest ? names.map((name) => name + goods + rest) : [];
  return orders.every((order) => isOrderIntent(readSentence(order, shop))) ? orders : [];
}

const SURE = 0.8;
/** The matters of a message as messages of their own; one where it tells of no others, or asks something. */
export function mattersOf(sentence: Sentence): string[] {
  const orders = ordersOfEach(sentence);
  if (orders.length > 0) return orders;
  const clauses = clausesOf(sentence);
  // 图纸一套42张晒5套，单子上怎么填 orders none.
  if (surelyWants(sentence.pieces, SURE) === "how") return [sentence.typed];
  // 王建国昨天搬走40本台历，钱给了没有 asks of what he has.
  if (/[走了][\d一二两三四五六七八九十百千万]/.test(sentence.typed) && clauses.some(isAskedOfThem))
    return [sentence.typed];
  const matters: Matter[] = [];
  let lead: string[] = [];
  const days = sentence.pieces.filter(isA("day", "period")).slice(0, 1);
  for (const clause of clauses) {
    const { customerName: named, pieces } = clause.sentence;
    const last = matters.at(-1);
    // 今天收了两笔，王建国880，东方律所1662
    const isListed =
      named && onlyNamed(pieces) !== undefined && (last?.kind === "received" || /收[了到]/.test(lead.join()));
    const text = isListed ? `${days.map((day) => day.text).join("")}${named}付了${findAmount(pieces)}元` : clause.text;
    if (isListed) lead = [];
    // 启明小学来拿海报，微信给了300: whoever was named before has paid.
    const before = lead.join("，");
    const said = last || named || !before ? undefined : readSentence(`${before}，${clause.text}`, sentence.shop);
    const payer = said && findMoneyWay(said.pieces) === "received" && tellsAmount(pieces) ? said.customerName : "";
    const kind = isListed || payer ? "received" : kindOf(clause, last);
    const isOfOther = named !== last?.customer && (kind === "order" ? named && last?.customer : true);
    // 王建国先付定金50，要台历8本 pays for what is ordered then.
    if (kind === "order" && !named && last && /received|topped/.test(last.kind) && /[定订]金/.test(last.texts.join())) {
      last.kind = kind;
      last.texts.push(text);
      continue;
    }
    const isOther = kind && (kind !== last?.kind || (OF_CUSTOMERS.test(kind) && isOfOther));
    if (isOther) {
      // 滨江社区付了500，再做5张海报 speaks of them in both.
      const isTheirs = /^(?:order|received|question)$/.test(kind) && !named && last?.customer;
      matters.push({
        kind,
        customer: named || payer || last?.customer || "",
        texts: [...lead, isTheirs ? last.customer + (kind === "question" ? text.replace(OF_THEM, "") : text) : text],
      });
      lead = [];
    } else if (last) {
      // 王建国台历5本，李姐面馆名片2盒，都明天取
      for (const each of /^[都全]/.test(text) ? matters : [last]) each.texts.push(text);
    } else lead.push(text);
  }
  return matters.length < 2 ? [sentence.typed] : matters.map(({ texts }) => texts.join("，"));
}
