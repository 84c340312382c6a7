/*
 * Answers questions about products by finding which ones are meant, checking what the asker may
 * see, and writing one line for each. The exported functions take the same Fact and give either a
 * reply or null, which means that the question is not one they can answer. productsOf does the
 * finding for most of them, and lists longer than MOST_KINDS are mostly turned down rather than
 * guessed at. Refusals come back as ordinary replies, so they are not to be confused with null.
 */
import { formatFixed, roundMoney, sumMoney } from "../../../core/basics/numbers";
import { compareTexts } from "../../../core/basics/texts";
import { priceForCustomer } from "../../../core/orderMath";
import { STOCK_NOTE } from "../../../core/products";
import { isA } from "../../../core/reading/pieces";
import { wordsOf } from "../../../core/reading/priceList";
import type { Product } from "../../../core/records/product";
import { isSameSize } from "../../../extract/drafts/matchProducts";
import { replyWith } from "../aiAnswers";
import type { AssistantReply } from "../assistantReply";
import { areProfitsCovered, howToUncover, ONLY_FOR_OWNERS } from "../coveredProfits";
import { refusalOf } from "../permissionRefusal";
import { isClear } from "../query/question";
import { isOne, isWord, questionPieces } from "../query/questionPieces";
import { goodsGiven } from "../query/spec";
import { type Fact, tell } from "./fact";

// What the shop sells and buys: what a piece costs, earns and is sold for, and how much of it is there.

const sizeIn = ({ sentence }: Fact) => sentence.pieces.find(isA("size"));

/** The products that the question can mean: 锦旗 of all sizes, but 70乘110的锦旗 is one. */
function productsOf(fact: Fact): Product[] {
  const { question, data } = fact;
  // The words and the product names are both put in lower case, so the case that was typed does
  // not matter.
  const words = goodsGiven(question, data).map(({ value }) => String(value).toLowerCase());
  const isMeant = ({ name, active }: Product) =>
    active !== false && words.every((word) => name.toLowerCase().includes(word));
  // The check for goods has to come first: every() is true for an empty list of words, so a
  // question without goods would otherwise match the whole price list.
  const meant = question.goods.length > 0 ? data.products.filter(isMeant) : [];
  const said = sizeIn(fact);
  // A size narrows the list only if some product has it. When none does, all sizes are kept, so
  // the answer shows what there is instead of nothing.
  const ofSize = meant.filter((product) => said && isSameSize(said.sides, wordsOf(product).size ?? []));
  return ofSize.length > 0 ? ofSize : meant;
}

/** The only one. */
function productOf(fact: Fact): Product | undefined {
  // A second match makes the result undefined, just as no match does, so callers need only one
  // check.
  const [product, other] = productsOf(fact);
  return other ? undefined : product;
}

/** More kinds of one article have to be told apart first. */
const MOST_KINDS = 5;

/** What one piece costs the shop. */
export function costOf(fact: Fact): AssistantReply | null {
  const products = productsOf(fact);
  // This comes before the check of rights, so a question that fits no product gives null and not a
  // refusal.
  if (products.length === 0 || products.length > MOST_KINDS) return null;
  if (!fact.asker.can("viewCost")) return replyWith(refusalOf("viewCost", "成本"));
  // 卖多少，进价多少
  const isPriced = fact.question.about.has("price");
  // A cost of 0 counts as not recorded and is said so, rather than shown as a free product.
  const lines = products.map(
    ({ name, cost, price, unit }) =>
      `「${name}」${cost > 0 ? `成本 ${formatFixed(cost)} 元/${unit}` : "没有登记成本"}${isPriced ? `，售价 ${formatFixed(price)} 元` : ""}`,
  );
  return replyWith(lines.join("\n"), { route: "products" });
}

/** 卖一个能赚多少, 台历15一本给他亏不亏 */
export function earnedByOne(fact: Fact): AssistantReply | null {
  const { asker, question } = fact;
  const products = productsOf(fact);
  // Figures that only say "one" are set aside, so in 台历15一本 the 15 is left as the offered price. A
  // second figure left over makes the question unclear, and the result is null.
  const [offered, other] = question.figures.filter((figure) => !isOne(figure));
  // The size was already used by productsOf, so it must not count as an unread word. The figures
  // are emptied for isClear because they are checked here.
  const unread = question.unread.filter((word) => word !== sizeIn(fact)?.text);
  if (other || !isClear({ ...question, unread, figures: [] })) return null;
  // Both rights are needed, since the profit together with the price gives away the cost. The
  // first one that is missing is named in the refusal.
  const missing = (["viewCost", "viewProfit"] as const).find((cap) => !asker.can(cap));
  if (missing) return replyWith(refusalOf(missing, "毛利"));
  // Having the right is not enough while profits are covered. The owner is told how to uncover
  // them, and others that only the owner can.
  if (areProfitsCovered(asker)) return replyWith(howToUncover(asker) ?? ONLY_FOR_OWNERS);
  if (products.length === 0 || products.length > MOST_KINDS) return null;
  const lines = products.map((product) => {
    const { name, unit, cost } = product;
    // An offered price takes the place of the list price. With a cost of 12, an offer of 15 earns
    // 3 and is told as 赚 3, while an offer of 10 gives -2 and is told as 亏 2, the word standing
    // for the sign.
    const price = offered && "value" in offered ? Number(offered.value) : product.price;
    const earned = roundMoney(price - cost);
    return cost > 0
      ? `「${name}」卖一${unit}${earned < 0 ? "亏" : "赚"} ${formatFixed(Math.abs(earned))} 元：${offered ? "按" : "售价"} ${formatFixed(price)}${offered ? " 元卖" : ""}，成本 ${formatFixed(cost)}。`
      : `「${name}」没有登记成本，算不出赚多少。售价 ${formatFixed(price)} 元/${unit}。`;
  });
  return replyWith(lines.join("\n"), { route: "products" });
}

/** 蓝天广告拿名片多少钱一盒: with the price or the discount that was agreed on. */
export function priceFor(fact: Fact): AssistantReply | null {
  const { question, data, asker } = fact;
  const customer = data.customers.find(({ name }) => name === question.names[0]?.meant[0]);
  const meant = productsOf(fact);
  // When too many products are meant, those with a price agreed for this customer are tried
  // instead, which often brings the list below the limit.
  const agreed = meant.filter(({ id }) => customer?.prices?.some(({ productId }) => productId === id));
  const products = meant.length > MOST_KINDS ? agreed : meant;
  const [figure, other] = question.figures;
  const isCounted = figure?.kind === "count" && figure.value !== 1;
  if (!customer || products.length === 0 || products.length > MOST_KINDS) return null;
  if (other || question.unread.length > 0) return null;
  // A count can be multiplied only if it is in the unit of every product found: 3盒 says nothing
  // about a product sold by the 张. Any other figure, apart from a plain one, leads to null.
  const isOfUnit = isCounted && products.every(({ unit }) => unit === figure.unit);
  if (figure && !isOne(figure) && !isOfUnit) return null;
  if (!asker.can("viewProfit")) return replyWith(refusalOf("viewProfit", "专属价和协议折扣"));
  // The rate is the percentage that is paid, so 100 means no discount and 90 is told as 9 折.
  const rate = customer.discountRate ?? 100;
  const lines = products.map((product) => {
    // The total is worked out from the unrounded price. At 0.33 and a rate of 90 one piece costs
    // 0.297, shown as 0.30, but 100 pieces cost 29.70 and not 30.
    const price = priceForCustomer(product, customer);
    const why = [price !== product.price && "专属价", rate < 100 && `${rate / 10} 折`].filter(Boolean).join("、");
    const own = formatFixed(roundMoney((price * rate) / 100));
    const total = isCounted
      ? `，${figure.value} ${figure.unit} ${formatFixed(roundMoney((figure.value * price * rate) / 100))} 元`
      : "";
    const usual = `（${why ? `${why}，` : ""}标价 ${formatFixed(product.price)} 元）`;
    return `${customer.name}拿「${product.name}」${own} 元/${product.unit}${total}${usual}。`;
  });
  return replyWith(lines.join("\n"), { route: "customers" });
}

/** 手提袋和无纺布袋哪个便宜 */
export function pricesOf(fact: Fact): AssistantReply | null {
  const { question } = fact;
  const named = question.goods.filter(isA("goods"));
  // Exactly two goods are compared, and no piece of another kind may stand among them.
  if (named.length !== 2 || named.length < question.goods.length || !isClear(question)) return null;
  // Each of the two is looked up alone, by a question that holds just that piece. The sentence
  // stays whole, so a size in it applies to both. A piece that fits no product or several is
  // dropped, and the last line then gives null.
  const products = named.map((piece) => productOf({ ...fact, question: { ...question, goods: [piece] } }));
  const known = products.flatMap((product) => product ?? []);
  const each = known.map(({ name, price, unit }) => `「${name}」${formatFixed(price)} 元/${unit}`);
  // 一份证件照再过塑一张，一共多少
  if (questionPieces(fact.sentence).some(isWord("together")) || question.figures.length === named.length)
    each.push(`一共 ${formatFixed(sumMoney(known, ({ price }) => price))} 元`);
  return known.length === 2 ? replyWith(`${each.join("，")}。`, { route: "products" }) : null;
}

/** 600元能做几张不干胶标签 */
export function affordable(fact: Fact): AssistantReply | null {
  const { names, figures, unread } = fact.question;
  const [budget, other] = figures;
  // Products without a price are left out, as the budget is divided by it below.
  const products = productsOf(fact).filter(({ price }) => price > 0);
  // 信封400个，预算300以内 tells how many.
  const isCounted = budget?.kind === "count" && !/[元块]/.test(budget.unit);
  // A count in 元 or 块 is still money and passes as a budget. Any other count is a number of
  // things, which is no budget.
  if (!budget || !("value" in budget) || isCounted || other || names.length + unread.length > 0) return null;
  if (products.length === 0 || products.length > MOST_KINDS) return null;
  // The quotient is rounded before it is cut to whole pieces, because 0.3 / 0.1 gives
  // 2.9999999999999996, which would be cut to 2.
  const lines = products.map(
    ({ name, price, unit }) =>
      `「${name}」${formatFixed(price)} 元/${unit}，${budget.value} 元能做 ${Math.floor(roundMoney(budget.value / price))} ${unit}。`,
  );
  return replyWith(lines.join("\n"), { route: "products" });
}

/** 800个够吗, but not 宣传单三千张，怕不够发 */
export function isEnough(fact: Fact): AssistantReply | null {
  const product = productOf(fact);
  const [figure, other] = fact.question.figures;
  // 怕不够发 is a reason and not a question, unless a later word such as 查 or 看 asks to have it looked
  // up.
  const isReason = /怕(?!.*[看查数])/.test(fact.sentence.typed);
  if (!product || !figure || other || !("value" in figure) || isReason) return null;
  if (!fact.asker.can("manageProducts")) {
    return replyWith(refusalOf("manageProducts", "库存"));
  }
  const { name, unit, stock } = product;
  // Of what nobody counts there may be plenty.
  if (!stock) return replyWith(`「${name}」没有登记库存，不知道够不够。`, { route: "products" });
  // With 500 in stock and 800 wanted this is -300, told as 不够，差 300. Exactly enough gives 0 and
  // counts as 够.
  const left = roundMoney(stock - figure.value);
  return replyWith(
    `${left >= 0 ? "够" : `不够，差 ${-left} ${unit}`}：「${name}」库存 ${stock} ${unit}，要 ${figure.value} ${unit}。${STOCK_NOTE}。`,
    { route: "products" },
  );
}

/** 墨水还剩几瓶: what no price list holds is not counted, and only the last purchase of it is known. */
export function boughtLast({ question, data, asker }: Fact): AssistantReply | null {
  const [goods, other] = question.goods;
  if (!goods || other) return null;
  if (!asker.can("viewPurchases")) return replyWith(refusalOf("viewPurchases", "进货单"));
  // Each item takes the date of its purchase, so that items of different purchases can be sorted
  // together.
  const bought = data.purchases.flatMap(({ date, items }) => items.map((item) => ({ ...item, date })));
  // Newest first, so the first element is the last purchase. Without a match it is undefined, and
  // the result is null.
  const [last] = bought
    .filter(({ name }) => name.toLowerCase().includes(goods.text))
    .sort((a, b) => compareTexts(b.date, a.date));
  return last
    ? replyWith(`「${last.name}」不在货品里，没有登记库存。最近一次是 ${last.date} 进了 ${last.qty} ${last.unit}。`, {
        route: "purchases",
      })
    : null;
}

/** 库存的货值多少钱 */
export function stockWorth(fact: Fact): AssistantReply | null {
  const { question, data, asker } = fact;
  // Without goods the whole stock is valued, however many products there are; MOST_KINDS does not
  // apply to a sum.
  const products = question.goods.length > 0 ? productsOf(fact) : data.products;
  if (!asker.can("viewCost")) return replyWith(refusalOf("viewCost", "成本"));
  // Products taken off sale are not counted, and neither are those with no stock, so the number of
  // kinds fits the sums.
  const inStock = products.filter(({ active, stock }) => active !== false && stock > 0);
  const worth = (of: "cost" | "price") => formatFixed(sumMoney(inStock, (product) => product.stock * product[of]));
  const [only, other] = inStock;
  const stock = only && !other ? `${only.name}：库存 ${only.stock} ${only.unit}` : `库存 ${inStock.length} 种货`;
  const answer = `${stock}，按成本值 ${worth("cost")} 元，按售价值 ${worth("price")} 元。${STOCK_NOTE}。`;
  return tell("products", answer, asker);
}
