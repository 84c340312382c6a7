/*
 * Answers sentences about money that is no plain expense. answerOtherMoney finds the way the money
 * went, returns null where the sentence is an expense or an order, and asks back where the
 * direction or the customer is unclear. A payment from a known customer goes to answerPayment. For
 * the rest tellSteps takes the help text for that way, puts the names, sums and accounts from the
 * sentence into it, and lists what found no place. That filling depends on the exact wording of
 * the help texts.
 */
import { datePart } from "../../../core/basics/dates";
import { formatFixed, roundMoney } from "../../../core/basics/numbers";
import { findAccount, findDefaultAccountId } from "../../../core/cashFlow";
import { isUnpaid } from "../../../core/orderMath";
import { findNewcomers } from "../../../core/reading/learnt/roles";
import { leftOver } from "../../../core/reading/leftOver";
import { payMethodFromText } from "../../../core/reading/payMethodText";
import { isA, isDeed, type Piece, textOf } from "../../../core/reading/pieces";
import { readSentence } from "../../../core/reading/readSentence";
import type { Money } from "../../../core/records/common";
import type { Order } from "../../../core/records/order";
import { WALK_IN } from "../../../core/vocabulary";
import { isOrderIntent } from "../../../extract/drafts/wishes";
import { askWhich, replyWith } from "../aiAnswers";
import type { AssistantReply } from "../assistantReply";
import { localHelpAnswer } from "../help/localHelp";
import { mayDoWhatIsAsked } from "../help/ownQuestions";
import { isAbout } from "../help/spokenWays";
import { ordersMeant } from "../payments/ordersMeant";
import { questionPieces } from "../query/questionPieces";
import { accountsIn, asNew, partsOf, readClause } from "../records/readRecord";
import type { ShopQuestion } from "../shopQuestion";
import { askDirection } from "./bookkeeping";
import { findMoneyWay, type MoneyWay } from "./moneyWay";
import { findPartner } from "./partner";
import { findAmount } from "./spendingText";
import { answerPayment, ordersOf } from "./toldPayment";

// Money that the shop did not spend, as a sentence tells of it. What a customer paid for orders becomes a card. For the rest
// the pages have the steps, and they are told with all that the sentence says.

/** Where the help tells how it is booked. */
type OtherWay = Exclude<MoneyWay, "spent" | "either">;
/**
 * These questions are keys into the help: they select both the steps and the right that is
 * checked. Another question brings other steps, in which the phrases that tellSteps replaces may
 * not occur.
 */
const HOW_TO_BOOK: Readonly<Record<OtherWay, string>> = {
  "topped up": "怎么充值预存款？",
  "used up": "用客户的预存款抵这张单怎么弄？",
  received: "收钱在哪登记？",
  "given back": "客户要退钱怎么弄？",
  earned: "卖废纸、废料的钱在哪记？",
  "stocked up": "怎么进货、录进货单？",
  "moved over": "自己的钱从一个账户转到另一个怎么记？",
  kept: "老板自己从店里拿钱用怎么记？",
};
/**
 * 还存着一千 matches, as it tells a balance. 存的钱里扣五十 does not, since a word for taking follows, and its
 * sum is the one to book.
 */
const IS_BALANCE = /(?<!预)存(?!.*[扣抵走付用])/;
/** 退给恒丰纸业3包纸 */
const GOODS_BACK = "进货单录错了、货退给供货商了怎么改？";
/** Of whoever owes something, that is what the prepaid money is for. */
const PREPAID_FOR_DEBT = "以前欠的单用预存款抵怎么弄？";
const PREPAID_BACK = "客户的预存款要退怎么弄？";
/** 退到预存里: the customer gets it to spend, and no prepaid money goes back. */
const PREPAID = /余额|退卡|[存充](?:[的了着在]|.{0,4}钱)/;
/**
 * The target has to follow 退: 退50到他的预存 matches, while 预存的退了200 is prepaid money going back and
 * does not.
 */
const INTO_PREPAID = /退.*[到进入转存回成].{0,4}(?:预存|储值|充值)/;
const NO_ORDER = "不是客户付的单子钱（利息、退回的押金、借用费），到「其他收入」点「记一笔收入」。";

/** 共360，付了160，欠200: what a delivery costs, and what was paid of it where that is a part. */
function sumsOf(pieces: readonly Piece[], amount: Money | null) {
  // Reads the number or sum directly behind the first piece that fits, or 0. The test with some is
  // needed because a missing lead has index -1, and the piece after it would be the first of the
  // sentence.
  const behind = (isLead: (piece: Piece) => boolean) => {
    const next = pieces[pieces.findIndex(isLead) + 1];
    return pieces.some(isLead) && next && isA("number", "money")(next) ? next.value : 0;
  };
  const paid = pieces.find((piece) => piece.kind === "money" && piece.role === "paid");
  const paidAmount = paid?.kind === "money" ? paid.value : 0;
  const owed = behind(isDeed("owe"));
  // A stated total comes first; otherwise 付了160，欠200 adds up to 360.
  const whole = behind((piece) => piece.kind === "link" && piece.link === "total") || paidAmount + owed;
  // Only a paid sum above 0 and below the whole counts as a part. In the other case the amount
  // found by the caller is taken as the whole.
  const isPart = paidAmount > 0 && paidAmount < whole;
  return isPart ? { whole, paidAmount, sums: [whole, paidAmount, owed] } : { whole: amount, sums: [amount] };
}

/** What a delivery brought: 6瓶黑色墨水 or A4复印纸30包, with what each costs. */
function deliveryIn(pieces: readonly Piece[], amount: Money | null): string {
  // Units of money are no quantity. With no count or with two of them the delivery stays empty,
  // and the help keeps its general wording.
  const [counted, another] = pieces.filter(isA("count")).filter(({ unit }) => !/[元块]/.test(unit));
  if (!counted || another) return "";
  const place = pieces.indexOf(counted);
  // Ends the run of words that name the goods. 纸 belongs to them whatever kind of piece it was
  // read as.
  const isOther = (piece: Piece) => !isA("goods", "trait", "unknown")(piece) && piece.text !== "纸";
  // Both sides are read outward from the count up to the first foreign piece, so the part before
  // it is reversed here and turned round again below. Without a foreign piece the slice runs to
  // the end.
  const [behind, before] = [pieces.slice(place + 1), pieces.slice(0, place).reverse()].map((side) =>
    side.slice(0, side.findIndex(isOther) < 0 ? undefined : side.findIndex(isOther)),
  );
  // Words behind the count come first, as in 6瓶黑色墨水. Only if there are none do those before it
  // serve, as in A4复印纸30包.
  const goods = (behind?.length ? behind : [...(before ?? [])].reverse())
    .map(({ text }) => text.toUpperCase())
    .join("")
    .replace(/^送来?(?!货)/, "");
  const told = pieces.find((piece) => piece.kind === "money" && piece.role === "price");
  // A price that was said wins over a computed one; 360 for 20 packs gives 18.00. Without either
  // the user is told to enter the real price.
  const price = told?.kind === "money" ? told.value : amount && roundMoney(amount / counted.value);
  return `选货品${goods && `「${goods}」`}，数量填 ${counted.value}，进货单价${price ? `填 ${formatFixed(price)}` : "照实填"}`;
}

/** 从微信零钱转三千到对公账户: the account that has less then, and the one that has more. */
function accountsMoved(pieces: readonly Piece[], accounts: ShopQuestion["data"]["accounts"]): readonly string[] {
  const named = accountsIn(pieces).flatMap((name) => findAccount(name, accounts)?.name ?? []);
  // 微信提现3000到对公
  const method = findDefaultAccountId(payMethodFromText(textOf(pieces)), accounts);
  const from = accounts.find(({ id }) => id === method)?.name;
  // With one account named, the one of the pay method is taken as the source, unless both are the
  // same.
  const names = named.length === 1 && from && !named.includes(from) ? [from, ...named] : named;
  const [first = "", second, other] = names;
  // In 存了两千到微信零钱，从现金抽屉拿的 the target is named first, so the pair is swapped.
  const isBackwards = /(?:[到进入]|存)[^从]*从/.test(textOf(pieces));
  // Exactly two accounts are needed; otherwise the steps keep their general words.
  return !second || other ? [] : isBackwards ? [second, first] : [first, second];
}

/** 款未付, and 已付现金 of a delivery */
const IS_OWED = /[未没][付给结]|挂账|欠|[记赊]着?账|(?:月底|下次|回头|改天)[^,，]*[付给结]/;
/**
 * Tested after IS_OWED, because 没付清 contains 付清 and would count as paid here.
 */
const IS_PAID = /[付给]了|[付结]清|已付|现[付结]|[付给].{0,4}现金|现金[付给]/;

/** The steps with what they leave open: 找到「启明小学」, 金额填 500.00. */
function tellSteps(way: OtherWay, question: ShopQuestion, name: string): AssistantReply {
  const { sentence, data, asker } = question;
  const { typed, shop } = sentence;
  const isPrepaid =
    way === "given back" && !INTO_PREPAID.test(typed) && (PREPAID.test(typed) || isAbout("预存", typed));
  const isOfSupplier = way === "given back" && !name && sentence.pieces.some(isA("supplier"));
  // Prepaid money is set against old debts only where the named customer has an unpaid order.
  const isForDebt = way === "used up" && name !== "" && ordersOf(name, question).some(isUnpaid);
  const howTo = isOfSupplier ? GOODS_BACK : isPrepaid ? PREPAID_BACK : isForDebt ? PREPAID_FOR_DEBT : HOW_TO_BOOK[way];
  // Only a plain false refuses; any other result lets the steps be told.
  if (mayDoWhatIsAsked(howTo, asker.can) === false) {
    return replyWith("当前账号没有登记这笔钱的权限，什么都没有记。请让店长登记，或在「员工账号」里授权。");
  }
  const help = localHelpAnswer(howTo, "");
  const { pieces } = asNew(readClause(typed, shop));
  // 拿了1000家用 counts no homes.
  const taken = way === "kept" ? pieces.find(isA("count"))?.value : undefined;
  // 还存着一千，台历那笔从里面扣 tells what there is, and not what is taken of it.
  const spoken =
    way === "used up"
      ? partsOf(pieces)
          .filter((part) => !IS_BALANCE.test(textOf(part)))
          .flat()
      : pieces;
  // Prepaid money can settle only an order that is still unpaid, while a refund may also concern a
  // settled one.
  const isDebtOf = (order: Order) => way !== "used up" || isUnpaid(order);
  // 三月四日的海报印坏了，退他45
  const [order, another] =
    /^(?:given back|used up)$/.test(way) && name
      ? ordersMeant(ordersOf(name, question).filter(isDebtOf), sentence.pieces)
      : [];
  // If two orders fit, none is named, and the user has to pick it on the page.
  const meant = another ? undefined : order;
  // A spoken sum comes first, then the count for money taken by the owner, then the open sum of
  // the order to be settled. So 用预存款抵 without a sum can still be filled in.
  const amount = findAmount(spoken) ?? taken ?? (isForDebt ? meant?.unpaidAmount : undefined) ?? null;
  const supplier = pieces.find(isA("supplier"))?.meant;
  // 新增客户张三广告，预存500元
  const newcomer = name ? "" : (findNewcomers(sentence)[0] ?? "");
  const accountId = findDefaultAccountId(payMethodFromText(typed), data.accounts);
  const [drawer] = way === "kept" ? accountsIn(pieces) : [];
  // An account named as the drawer comes before the one that the pay method points to.
  const account = findAccount(drawer, data.accounts)?.name ?? data.accounts.find(({ id }) => id === accountId)?.name;
  const { whole, paidAmount, sums } = sumsOf(sentence.pieces, amount);
  const [from, to] = way === "moved over" ? accountsMoved(pieces, data.accounts) : [];
  const known = meant ? ` ${datePart(meant.businessDate)} 的 ${meant.code}` : "";
  const paidFrom = account ? `，付款账户选「${account}」` : "";
  const delivery = way === "stocked up" ? deliveryIn(sentence.pieces, whole) : "";
  // Pairs of a phrase in the help text and what replaces it; an empty second part leaves the
  // phrase alone. Longer phrases stand before those they contain: if 这位客户 were replaced first,
  // 找到这位客户 would no longer be found for a newcomer.
  const told: readonly (readonly [open: string, said: string | number | false | undefined | null])[] = [
    ["找到这位客户", newcomer && `找到「${newcomer}」（还没建档就先点「新增客户」）`],
    ["这位客户", name && `「${name}」`],
    ["找到这张单", isForDebt && `找到「${name}」${known || "欠款的单"}`],
    ["那张单", name && `「${name}」${known || "的那张单"}`],
    ["这两个账户", from && `「${from}」和「${to}」`],
    [
      "把当前余额改成实际的钱数",
      from && amount && `「${from}」的当前余额减去 ${formatFixed(amount)}，「${to}」的加上 ${formatFixed(amount)}`,
    ],
    ["点那个账户的", way === "kept" && account && `点「${account}」的`],
    ["改成拿走以后实际的钱数", way === "kept" && amount && `减去 ${formatFixed(amount)}`],
    ["选建过档案的客户", name ? `选「${name}」` : newcomer && `选建过档案的客户（没有叫「${newcomer}」的）`],
    ["减去这笔钱", amount && `减去 ${formatFixed(amount)}`],
    ["加上这笔钱", amount && `加上 ${formatFixed(amount)}`],
    ["填收到的钱和", amount && `收到的钱填 ${formatFixed(amount)}，选`],
    ["填金额", amount && `金额填 ${formatFixed(amount)}`],
    ["选供货商", supplier?.length === 1 && `供货商选「${supplier[0]}」`],
    ["选资金账户", account && `资金账户选「${account}」`],
    ["选退款账户", account && `退款账户选「${account}」`],
    ["选货品，填数量和进货单价", delivery],
    [
      "付了钱点「全额已付」，没付点「全部挂账」",
      delivery &&
        (paidAmount
          ? `「本次已付金额」填 ${formatFixed(paidAmount)}，剩下的记为欠款${paidFrom}`
          : IS_OWED.test(typed)
            ? "点「全部挂账」"
            : IS_PAID.test(typed) && `点「全额已付」${paidFrom}`),
    ],
  ];
  // Each phrase is replaced at its first occurrence only, in a text that the earlier pairs have
  // already changed. A phrase that the help text lacks changes nothing.
  const answer = told.reduce((text, [open, said]) => (said ? text.replace(open, String(said)) : text), help.answer);
  // Sums used to work out the delivery count as told even if they are not printed: of
  // 共360，付了160，欠200 the answer shows only the price and the 160.
  const isDelivered = (piece: Piece) =>
    delivery &&
    (delivery.includes(piece.text.toUpperCase()) ||
      ("value" in piece && (sums.some((sum) => sum === piece.value) || delivery.includes(`填 ${piece.value}`))));
  // Decides what need not be repeated at the end. A customer or supplier has to appear in the
  // answer, goods are covered by the order that was found, and a sum must be both the booked
  // amount and printed.
  const isTold = (piece: Piece) =>
    isA("customer", "supplier")(piece)
      ? answer.includes(piece.meant[0] ?? "")
      : Boolean(isDelivered(piece)) ||
        (meant !== undefined && isA("goods")(piece)) ||
        ("value" in piece && piece.value === amount && answer.includes(formatFixed(amount)));
  // Pieces of a newcomer's name are left out, as the name is told whole. An account with no place
  // in the steps is added, so that the pay method isn't lost.
  const left = [
    ...leftOver(spoken, isTold).filter((text) => !newcomer.includes(text)),
    ...(account && way !== "moved over" && !answer.includes(account) ? [account] : []),
  ];
  // The orders page filters by customer, the other pages by their search text.
  const filters =
    help.route === "orders" ? { customer: name, only: true as const } : { search: name, only: true as const };
  return {
    ...help,
    answer: left.length > 0 ? `${answer}\n你还说了「${left.join("、")}」，登记时别漏了。` : answer,
    ...(name && { filters }),
  };
}

/** The order's money is given back, and paid in again: the account keeps it. */
function tellIntoPrepaid(question: ShopQuestion, name: string): AssistantReply {
  const refund = tellSteps("given back", question, name);
  const topUp = tellSteps("topped up", question, name);
  // A refusal is known by its missing route. If either half is refused, that reply is given alone,
  // because a refund without the top-up would leave the booking half done.
  const refused = [refund, topUp].find(({ route }) => !route);
  // What the steps have no place for is told once, behind both.
  const [first] = refund.answer.split("\n你还说了");
  const lead = "退到预存要记两笔，两笔选同一个账户，账户里的钱就不变。";
  return refused ?? { ...refund, answer: `${lead}\n先退款。${first}\n再充值。${topUp.answer}` };
}

/** What becomes of money that came in, went back or stayed with the shop. */
export function answerOtherMoney(question: ShopQuestion): AssistantReply | null {
  const { pieces, typed } = question.sentence;
  // 王建国 招牌 先付了定金200
  const isDeposit =
    pieces.some(isA("customer")) &&
    !pieces.some(isA("count")) &&
    pieces.some((piece) => piece.kind === "money" && piece.role === "paid" && /[定订]金/.test(piece.text)) &&
    !isOrderIntent(question.sentence);
  const supplier = pieces.findIndex(isA("supplier"));
  // 退给恒丰纸业 has 给 right before the supplier, so something goes back to them. Without a supplier the
  // index is -1, and the piece read at -2 doesn't exist.
  const isReturned = pieces.some(isDeed("give back")) && pieces[supplier - 1]?.text.endsWith("给");
  // A return to a supplier overrides the general reading, and a deposit counts as received only
  // where that reading finds nothing.
  const way = isReturned ? "given back" : (findMoneyWay(pieces) ?? (isDeposit ? "received" : undefined));
  if (way === "either") return askDirection(pieces);
  const said = pieces.filter(isA("customer"));
  // 老马存的钱里扣 means 马经理, who speaks for one that has paid in advance.
  const [called = ""] = way === "used up" && said.length === 0 ? findNewcomers(question.sentence) : [];
  // The called name is read again by itself, so that it can lead to a customer on file.
  const named = called ? questionPieces(readSentence(called, question.sentence.shop)).filter(isA("customer")) : said;
  // 名片3盒，钱从预存里扣 and 先付定金50，要台历8本 are orders, as are 台历一本二十，微信付了 and what nobody paid whose debt it could be.
  const isPriced = pieces.some((piece) => piece.kind === "money" && piece.role === "price");
  const isOfOrder =
    way === "used up" ||
    (way === "received" && (isPriced || named.length === 0)) ||
    (/received|topped up/.test(way ?? "") && /[定订]金/.test(typed));
  const isCounted = isPriced || pieces.some(isA("count"));
  // Null leaves the sentence to others. For an order all three have to hold: a way that may belong
  // to one, a count or a price, and the intent to order. 启明小学台历付了定金200 has no count or price and
  // stays a payment.
  if (!way || way === "spent" || (isOfOrder && isCounted && isOrderIntent(question.sentence))) return null;
  // The mention that fits the fewest customers is the clearest one. If even that fits several, as
  // 华兴 does, the user is asked. The copy keeps the spoken order in named.
  const [customer] = [...named].sort((a, b) => a.meant.length - b.meant.length);
  if (customer && customer.meant.length > 1) return askWhich(typed, customer);
  const code = pieces.find(isA("code"))?.text.toUpperCase();
  const order = code && question.data.orders.find((each) => each.code.toUpperCase() === code);
  // A customer in the sentence comes first; otherwise the order with the given code supplies the
  // name, or the walk-in name if it has none.
  const [name = order ? order.customerName || WALK_IN : ""] = customer?.meant ?? [];
  if (way === "received" && name) {
    const reply = answerPayment(question, name);
    // A card holds one customer, so the others are named for a sentence of their own. Mentions
    // that may mean the same customer are skipped.
    const others = named.flatMap(({ meant }) => (meant.includes(name) ? [] : meant.slice(0, 1)));
    const more = others.length > 0 ? `一次只登记一位客户的，「${others.join("、")}」的请另外再说一遍。` : "";
    return { ...reply, answer: reply.answer + more };
  }
  if (way === "given back" && INTO_PREPAID.test(typed)) return tellIntoPrepaid(question, name);
  const steps = tellSteps(way, question, name);
  if (way !== "received") return steps;
  // Reached only for received money without a known customer. A name that was said but isn't on
  // file is told back, and the steps follow together with the hint for income that belongs to no
  // order.
  const payer = findPartner(pieces);
  const found = payer ? `客户档案里没有「${payer}」。` : "没说是哪位客户付的。";
  return { ...steps, answer: `${found}${steps.answer}${NO_ORDER}` };
}
