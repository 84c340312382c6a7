import { isA, type Piece } from "../../../core/reading/pieces";
import { costIn, expenseCategory, tellsAmount } from "./spendingText";

// Where money went that a sentence tells of: what is true of the sentence, and one table of what that means.

export type MoneyWay =
  "spent" | "topped up" | "used up" | "received" | "given back" | "earned" | "moved over" | "stocked up";

const textOf = (pieces: readonly Piece[]) => pieces.map(({ text }) => text).join("");
const says = (words: RegExp) => (pieces: readonly Piece[]) => words.test(textOf(pieces));
const does =
  (...deeds: readonly string[]) =>
  (pieces: readonly Piece[]) =>
    pieces.some((piece) => piece.kind === "deed" && deeds.includes(piece.deed));
const withoutBlanks = (pieces: readonly Piece[]) => pieces.filter(({ kind }) => kind !== "blank");

const isPaid = (piece: Piece) => piece.kind === "money" && piece.role === "paid";
const isPayment = (piece: Piece) => isPaid(piece) || (piece.kind === "deed" && piece.deed === "pay");
const isCustomer = (piece: Piece) => piece.kind === "customer" || /[散顾]客|客[户人]|会员/.test(piece.text);
const isLimit = (piece: Piece) => piece.kind === "limit" && !/大[概约]|左右/.test(piece.text);
/** 提成发了460 asks nothing. */
const isQuestion = (piece: Piece) => piece.kind === "asks" && !/^(?:提成|绩效)$/.test(piece.text);

/** Whoever stands behind these words is paid, or somebody pays for him. */
const FOR_SOMEBODY = /^(?:给|替|帮|请|陪|向|在|从|找|去|跟|送|寄|发|赔|[付交转结]给)/;

/** 晨光付了500元 and 散客买了个信封, but not 给晨光付了500元运费. */
function isByCustomer(pieces: readonly Piece[]): boolean {
  const said = withoutBlanks(pieces);
  const place = said.findIndex(isCustomer);
  const isDone = pieces.some(isPayment) || (does("buy")(said.slice(place)) && !does("buy")(said.slice(0, place)));
  return place >= 0 && isDone && !FOR_SOMEBODY.test(said[place - 1]?.text ?? "");
}

/** 还房东3800, but 张三还了500 and 还了500 tell of money that came in. */
function isPaidBack(pieces: readonly Piece[]): boolean {
  const [first, next] = pieces.filter(({ kind }) => kind !== "blank" && kind !== "filler");
  return first?.kind === "deed" && /^还了?$/.test(first.text) && next?.kind === "unknown";
}

/** 给卖菜的12块, but 纸皮卖给老刘46块 was earned, and 给老张做两块 is an order. */
function isGiven(pieces: readonly Piece[]): boolean {
  const said = withoutBlanks(pieces);
  const isTo = (place: number) => said[place - 1]?.text === "给" && !said[place - 2]?.text.startsWith("卖");
  const isOrder = pieces.some(isA("goods", "customer")) || does("make", "order")(pieces);
  return !isOrder && said.some((piece, place) => isTo(place) && isA("unknown", "colleague", "deed")(piece));
}

/** What nobody orders: 灯箱坏了找人修, 请临时工发传单. Paper and ink may be either. */
const isCost = (pieces: readonly Piece[]) => ![null, "办公耗材"].includes(costIn(textOf(pieces)));

/** Work that others do for the shop: 外面找人做设计给了350. */
const givesOut = says(
  /外[发包协]|外加工|(?<!我们?|客户.*)(?:找|请|叫|让|喊)了?一?[个位]?(?:外面|外头|隔壁|别|同行)?的?(?:人家?|隔壁|同行|师傅)/,
);

function isOrder(pieces: readonly Piece[]): boolean {
  if (!pieces.some(isA("goods")) || does("buy", "book")(pieces) || givesOut(pieces)) return false;
  const isMeasured = (piece: Piece) => isA("size", "area")(piece) || (piece.kind === "count" && piece.unit !== "块");
  return pieces.some(isMeasured) || !(isCost(pieces) || says(/费/)(pieces));
}

/** What stands in front of 付了: somebody who pays, as 老张付了300, or what was paid for. */
function payerOf(pieces: readonly Piece[]): string {
  const place = pieces.findIndex(isPayment);
  const before = pieces.slice(0, Math.max(0, place));
  if (before.some(isA("colleague", "supplier", "category", "link")) || pieces[place]?.text.startsWith("交")) return "";
  const said = textOf(before.filter((piece) => !isA("day", "period")(piece))).replace(
    /^(?:刚[才刚]?|又|[上下]午|晚上)/,
    "",
  );
  return /[给替帮找请从]/.test(said) || expenseCategory(said) !== null ? "" : said.trim();
}

/** 老张, 刘总 and 隔壁饭店 */
const SOMEBODY =
  /^[老小阿][\u4e00-\u9fa5]$|(?:[总哥姐叔姨嫂]|师傅|老板|经理|主任|老师|先生|女士|公司|[饭酒]?店|厂|学校|单位|那边)$/;

/** 华美付了500: nobody knows them, and it may be a customer's money. */
export function unknownPayer(pieces: readonly Piece[]): string | undefined {
  const payer = payerOf(pieces);
  return /^[\u4e00-\u9fa5]{2,4}$/.test(payer) && !/[费款税租金钱]$/.test(payer) ? payer : undefined;
}

/** The names of places where a shop keeps its money. */
const PURSE = "(?:银行|对公|公[账户]|微信|支付宝|现金|卡|账户|柜员机|atm)";
const SUM = String.raw`[\d.,一二两三四五六七八九十百千万]+(?:块钱?|元)?的?`;
/** 存了5000到银行, 从微信转2000到支付宝, 取了2000现金 */
const BETWEEN_PURSES = new RegExp(
  [
    `存[了入进]?(?:${SUM})?(?:${PURSE}|[到进去]${PURSE})`,
    `^(?:[今昨]天)?存[了入进]?${SUM}$`,
    `(?:往|去)${PURSE}里?存`,
    `从?${PURSE}.{0,10}[到进]了?${PURSE}`,
    `提现|从${PURSE}里?[取提]|取[了出]?${SUM}现金`,
  ].join("|"),
);

/** 修电脑收了50 was done by the shop, but 快递来收件收了36 by somebody else. */
const isOwnWork = (pieces: readonly Piece[]) =>
  /^(?:[今昨]天|刚[才刚]?|早上|[上下]午|[给帮]人家?|一下)*(?:修|装|做|设计|排版|教|维修|送)/.test(textOf(pieces));

/** What can be true of a sentence. */
const FACTS = {
  asked: (pieces) => pieces.some(isQuestion) || pieces.some(isLimit),
  priced: does("quote", "raise", "lower"),
  changed: does("change"),
  amount: (pieces) => tellsAmount(pieces) || does("book")(pieces),
  customer: (pieces) => pieces.some(isCustomer),
  byCustomer: isByCustomer,
  supplier: (pieces) => pieces.some(isA("supplier")),
  colleague: (pieces) => pieces.some(isA("colleague")),
  somebody: (pieces) => SOMEBODY.test(payerOf(pieces)),
  settled: says(/(?<![未没])(?:[付结还]清|补[上齐]|[款钱账].*打过来|[钱账款]都?[付结]了|来[结付还][账钱款])/),
  betweenPurses: says(BETWEEN_PURSES),
  cost: (pieces) => isCost(pieces) || givesOut(pieces),
  ownWork: isOwnWork,
  goods: (pieces) => pieces.some(isA("goods")) && pieces.some(isA("count")),
  arrived: says(/(?:进|到|送来)了|进货|到货|送来/),
  // 税点收了30 came in.
  byOthers: says(/快递|顺丰|房东|师傅|[老小阿][\u4e00-\u9fa5]|公司|物业|局|营业厅|银行|工人|[^\s]来.*收|收走/),
  paid: (pieces) => pieces.some(isPayment),
  prepaid: says(/预存|储值/),
  deducted: says(/[扣抵]/),
  topUp: does("top up"),
  givenBack: does("give back"),
  earned: does("earn"),
  received: does("receive"),
  owed: does("owe"),
  booked: does("buy", "book"),
  moved: (pieces) =>
    pieces.some(isPayment) || says(/加.{0,8}的油|请.{1,10}吃/)(pieces) || does("buy", "top up", "book")(pieces),
  given: isGiven,
  paidBack: isPaidBack,
  ordered: isOrder,
  tookFromUs: says(/收[了走]我们?/),
  compensated: says(/赔[了给他她]/),
  toAccount: says(/[打转汇].*到(?:对公|微信|支付宝|账|卡|银行)/),
  waste: says(/(?:废[纸品料铁铜铝]|回收站?|破烂)(?!.*费)/),
  cameIn: says(/收[到了]|收(?=\s*\d)|[已预]收|到账|过来了?$|给我们?了?$/),
} satisfies Record<string, (pieces: readonly Piece[]) => boolean>;

type Fact = keyof typeof FACTS;

/** The first whose facts are all true tells the way; "none" is no money of the shop. */
export const MONEY_WAYS: readonly (readonly [
  way: MoneyWay | "none",
  facts: readonly (Fact | `!${Fact}`)[],
  example: string,
])[] = [
  ["none", ["asked"], "今天收了多少"],
  ["none", ["priced"], "名片涨5块"],
  ["none", ["changed", "!givenBack", "!topUp"], "交期改成5号"],
  ["received", ["customer", "settled"], "启明中学那单全结清了"],
  ["stocked up", ["goods", "arrived", "!amount", "!customer"], "名片进了20盒"],
  ["spent", ["supplier", "paid", "!amount"], "恒丰的钱付了"],
  ["none", ["!amount"], "晨光付了"],
  ["moved over", ["betweenPurses", "!customer", "!supplier", "!colleague", "!somebody", "!cost"], "存了5000到银行"],
  ["spent", ["supplier", "moved"], "付恒丰900"],
  ["spent", ["supplier", "received"], "欠恒丰的2240还掉了"],
  ["none", ["supplier"], "恒丰300"],
  ["used up", ["prepaid", "deducted"], "晨光的预存里扣300"],
  ["topped up", ["topUp", "customer"], "晨光充500"],
  ["topped up", ["topUp", "prepaid"], "又充了500到预存里"],
  ["topped up", ["prepaid", "customer", "!givenBack"], "晨光预存2000"],
  ["given back", ["givenBack", "customer"], "客户退了张海报，退他15"],
  ["given back", ["compensated", "customer"], "晨光的画册印坏了，赔了他100"],
  ["none", ["givenBack"], "房东退了押金500"],
  ["spent", ["given"], "给卖菜的12块"],
  ["spent", ["tookFromUs"], "搬家公司收了我400"],
  ["earned", ["earned"], "卖纸箱35"],
  ["earned", ["waste", "!booked"], "回收站来拉废铝板，给了135"],
  ["received", ["customer", "toAccount"], "晨光打了3000到对公"],
  ["none", ["ordered"], "名片3盒，先收了200定金"],
  ["spent", ["cost", "!customer", "!somebody", "!owed", "!cameIn"], "停车10块"],
  ["spent", ["paidBack"], "还房东3800"],
  ["spent", ["colleague", "!customer"], "小李垫的26还他了"],
  ["earned", ["cameIn", "ownWork", "cost"], "修电脑收了50"],
  ["spent", ["cameIn", "cost", "byOthers", "!customer"], "快递来收件收了36"],
  ["received", ["cameIn", "!booked"], "刚收了500现金"],
  ["received", ["somebody", "!booked"], "老张给了300"],
  ["received", ["received"], "到账800"],
  ["received", ["byCustomer"], "晨光付了500"],
  ["none", ["!moved"], "水电费先欠着350"],
  ["spent", [], "付房租3500"],
];

/** Where the money goes; nothing where the sentence tells of none, or asks something. */
export function findMoneyWay(pieces: readonly Piece[]): MoneyWay | undefined {
  const holds = (fact: Fact | `!${Fact}`) =>
    fact.startsWith("!") ? !FACTS[fact.slice(1) as Fact](pieces) : FACTS[fact as Fact](pieces);
  const [way] = MONEY_WAYS.find(([, facts]) => facts.every(holds)) ?? [];
  return way === "none" ? undefined : way;
}
