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
export const isCustomer = (piece: Piece) => piece.kind === "customer" || /[散顾]客|客[户人]|会员/.test(piece.text);
export const isLimit = (piece: Piece) => piece.kind === "limit" && !/大[概约]|左右/.test(piece.text);
/** 提成发了460 asks nothing. */
const isQuestion = (piece: Piece) => piece.kind === "asks" && !/^(?:提成|绩效)$/.test(piece.text);

/** Whoever stands behind these words is paid, or somebody pays for him. Behind a blank 付了 tells what he did. */
const FOR_SOMEBODY = /^(?:给|替|帮|请|陪|向|在|从|找|去|跟|送|寄|发|赔|[付交转结]给)/;
const OWED_TO = /^(?:付了?|[还转]了|欠)$/;

/** 晨光付了500元 and 散客买了个信封, but not 给晨光付了500元运费. */
function isByCustomer(pieces: readonly Piece[]): boolean {
  const said = withoutBlanks(pieces);
  const place = said.findIndex(isCustomer);
  const isDone = pieces.some(isPayment) || (does("buy")(said.slice(place)) && !does("buy")(said.slice(0, place)));
  const isPaid = OWED_TO.test(pieces[pieces.findIndex(isCustomer) - 1]?.text ?? "");
  return place >= 0 && isDone && !isPaid && !FOR_SOMEBODY.test(said[place - 1]?.text ?? "");
}

/** 还房东3800, but 张三还了500 and 还了500 tell of money that came in. */
function isPaidBack(pieces: readonly Piece[]): boolean {
  const [first, next] = pieces.filter(({ kind }) => kind !== "blank" && kind !== "filler");
  return first?.kind === "deed" && /^还了?$/.test(first.text) && next?.kind === "unknown";
}

/** 给卖菜的12块, but 纸皮卖给老刘46块 was earned, and 给老张做两块 is an order. */
function isGiven(pieces: readonly Piece[]): boolean {
  const said = withoutBlanks(pieces);
  const isTo = (place: number) => said[place - 1]?.text === "给" && !/^卖|租$/.test(said[place - 2]?.text ?? "");
  const isOrder = pieces.some(isA("goods", "customer")) || does("make", "order")(pieces);
  return !isOrder && said.some((piece, place) => isTo(place) && isA("unknown", "colleague", "deed")(piece));
}

/** What nobody orders: 灯箱坏了找人修, 请临时工发传单. Paper and ink may be either. */
const isCost = (pieces: readonly Piece[]) => ![null, "办公耗材"].includes(costIn(textOf(pieces)));

/** Work that others do for the shop: 外面找人做设计给了350. */
const givesOut = says(
  /外[发包协]|外加工|(?<!我们?|客户.*)(?:找|请|叫|让|喊|雇)了?一?[个位]?(?:外面|外头|隔壁|别|同行)?的?(?:人家?|隔壁|同行|师傅)/,
);

function isOrder(pieces: readonly Piece[]): boolean {
  // 记一下，启明中学要一万张宣传单
  const isBooked = does("buy")(pieces) || (does("book")(pieces) && !pieces.some(isCustomer));
  if (!pieces.some(isA("goods", "trait")) || isBooked || givesOut(pieces)) return false;
  const isMeasured = (piece: Piece) =>
    isA("size", "area")(piece) ||
    (piece.kind === "count" && piece.unit !== "块") ||
    (piece.kind === "trait" && piece.trait === "paper");
  return pieces.some(isMeasured) || !(isCost(pieces) || says(/费/)(pieces));
}

/** What stands in front of 付了: somebody who pays, as 老张付了300, or what was paid for. */
function payerOf(pieces: readonly Piece[]): string {
  const place = pieces.findIndex(isPayment);
  const before = pieces.slice(0, Math.max(0, place));
  if (before.some(isA("colleague", "supplier", "category", "link")) || /^[交发]/.test(pieces[place]?.text ?? ""))
    return "";
  const said = textOf(before.filter((piece) => !isA("day", "period")(piece))).replace(
    /^(?:刚[才刚]?|又|[上下]午|晚上)/,
    "",
  );
  return /[给替帮找请从]/.test(said) || expenseCategory(said) !== null ? "" : said.trim();
}

const LONGEST_NAME = 6;
/** 老张, 刘总 and 隔壁饭店 */
const SOMEBODY =
  /^[老小阿][\u4e00-\u9fa5]$|(?:[总哥姐叔姨嫂]|师傅|老板|经理|主任|老师|先生|女士|公司|[饭酒]?店|厂|学校|单位|那边)$/;

/** Who paid or was paid, where nothing else is told but a sum: 老张 300. */
export function onlyNamed(pieces: readonly Piece[]): string | undefined {
  const said = pieces.filter((piece) => !isA("number", "money", "blank")(piece) && !/^\d+块$/.test(piece.text));
  const name = textOf(said);
  const isKnown = said.length === 1 && said.some(isA("customer", "supplier"));
  const isName = name.length <= LONGEST_NAME && SOMEBODY.test(name) && !/[费款税租金钱]/.test(name);
  return isKnown || isName ? name : undefined;
}

/** 华美付了500: nobody knows them, and it may be a customer's money. */
export function unknownPayer(pieces: readonly Piece[]): string | undefined {
  const payer = payerOf(pieces);
  const isMatter = /[费款税租金钱货]$/.test(payer) || costIn(payer) !== null || payer.search(PURSES) >= 0;
  return /^[\u4e00-\u9fa5]{2,4}$/.test(payer) && !isMatter ? payer : undefined;
}

/** Where a shop keeps its money. */
const PURSES = /银行|对公|公[账户]|微信|支付宝|现金|抽屉|私账|卡(?!片|纸)|柜员机|atm/g;
/** 从微信转2000到支付宝, 存了5000到银行, 存了一千块 */
function isBetweenPurses(pieces: readonly Piece[]): boolean {
  const text = textOf(pieces);
  const purses = new Set(text.match(PURSES));
  const isLaidBy = /存(?!货|在)|提现|[从去].{0,4}[取提]|取[了出]/.test(text);
  return (
    (purses.size > 1 && /[存取提转倒挪划放充]/.test(text)) || (isLaidBy && (purses.size > 0 || /^.{0,4}存/.test(text)))
  );
}

/** 修电脑收了50 was done by the shop, but 快递来收件收了36 by somebody else. */
const isOwnWork = (pieces: readonly Piece[]) =>
  /^(?:[今昨]天|刚[才刚]?|早上|[上下]午|[给帮]人家?|一下)*(?:修|装|做|设计|排版|教|维修|送)/.test(textOf(pieces));

/** 扣小李工资100 pays nobody. */
export const isWithheld = says(/扣.{0,4}(?:工资|奖金|提成|全勤)/);

/** What can be true of a sentence. */
const FACTS = {
  asked: (pieces) => pieces.some(isQuestion) || pieces.some(isLimit) || isWithheld(pieces),
  // 房租涨了，4000转给老赵 tells what was paid.
  changed: (pieces) => does("quote", "raise", "lower", "change")(pieces) && !(isCost(pieces) && pieces.some(isPayment)),
  sum: tellsAmount,
  amount: (pieces) => tellsAmount(pieces) || does("book")(pieces),
  customer: (pieces) => pieces.some(isCustomer),
  byCustomer: isByCustomer,
  supplier: (pieces) => pieces.some(isA("supplier")),
  colleague: (pieces) => pieces.some(isA("colleague")),
  somebody: (pieces) => SOMEBODY.test(payerOf(pieces)),
  settled: says(
    /(?<![未没])(?:[付结还]清|补[上齐]|[款钱账].*打过来|[钱账款]都?[付结还给交转]你?了|来[结付还][账钱款]|付了?一半|[,，]结.*的$)/,
  ),
  betweenPurses: isBetweenPurses,
  cost: (pieces) => isCost(pieces) || givesOut(pieces),
  ownWork: isOwnWork,
  goods: (pieces) => pieces.some(isA("goods", "trait")) && pieces.some(isA("count")),
  arrived: says(/(?:进|到)了|进货|到货|送来/),
  // 税点收了30 came in.
  byOthers: says(
    /(?:快递|顺丰|小哥|房东|师傅|阿姨|[电水木瓦]工|工人|[老小阿][\u4e00-\u9fa5]|公司|物业|局|营业厅|银行)[^,，。的那\d]{0,6}收|[^\s]来.*收|收走/,
  ),
  paid: (pieces) => pieces.some(isPayment),
  // 先放2000，印东西从里面抵 is paid in advance.
  prepaid: says(/预存|储值|放[咱我店这]|慢慢扣|先[放存](?!着)|存.{0,8}在(?:店|[咱我]们?|这)|卡里.{0,3}续/),
  deducted: says(/(?<!(?:以后|后面|慢慢|下次|先[放存]).*)[扣抵]|用.*付/),
  topUp: does("top up"),
  givenBack: does("give back"),
  earned: (pieces) => does("earn")(pieces) && !says(/[发包].{0,6}红包|红包.{0,6}发/)(pieces),
  received: does("receive"),
  owed: does("owe"),
  booked: does("buy", "book"),
  moved: (pieces) =>
    pieces.some(isPayment) || says(/加.{0,8}的油|请.{1,10}吃/)(pieces) || does("buy", "top up", "book")(pieces),
  given: isGiven,
  paidBack: isPaidBack,
  ordered: isOrder,
  byUs: says(
    /(?<![给帮替向找])我们?(?:自己)?先?(?:掏|出|付|垫|贴)(?:了|的|$)|给了?[他她]们?\s*\d|请.{0,10}[吃喝]|招待|^(?!客)[^:]{2,6}:.*收到|送.{0,3}(?:[花果]篮|花圈|礼|红包)/,
  ),
  // 客户的钱退他, 收重了 and 赔人家50 go back to whoever paid.
  owedBack: says(/[得要]退(?!休)|退[给还了]?[他她人]|把.{1,6}退[掉给]|多收了|收[重多]了|赔[了给]?[他她人]/),
  waste: says(/(?:废[纸品料铁铜铝]|回收站?|破烂|旧.*换了\s*\d)(?!.*费)/),
  cameIn: says(
    /收[到了]|收(?=\s*\d|[定订押]金)|[已预]收|到(?:账|对公)|[打转汇].*到(?:微信|支付宝|卡|银行)|给我们?[付转打扫]|[转打付]你了|收一下|钱.{0,2}到了|下来了|过来了?$|给我们?了?$|拿来(?=[\d一二两三四五六七八九])|扫了/,
  ),
  // 隔壁放货在我们店，给了三百
  toUs: says(/[给分]了?[我咱]们?(?=\s*[\d一二两三四五六七八九十百])|[借租用放停].{0,6}(?:[我咱]们|店[里门]).*给了/),
  fromOthers: says(
    /(?:银行|保险|平台|菜鸟|驿站|政府|街道|房东|物业|供[货应]商|厂家|公司|快递|顺丰)[^,，。]{0,6}(?:返|退|赔|补)|赔给?了?我们?|(?:银行|菜鸟|平台)[^,，。]{0,4}给了|(?:佣金|利息).*到|结息|退税|(?:跟|向|找|问|从).{1,6}借/,
  ),
} satisfies Record<string, (pieces: readonly Piece[]) => boolean>;

type Fact = keyof typeof FACTS;

/** The first whose facts are all true tells the way; "none" is no money of the shop. */
export const MONEY_WAYS: readonly (readonly [
  way: MoneyWay | "none",
  facts: readonly (Fact | `!${Fact}`)[],
  example: string,
])[] = [
  ["none", ["asked"], "今天收了多少"],
  ["given back", ["owedBack"], "收重了，得退人家400"],
  ["none", ["changed", "!givenBack", "!topUp", "!prepaid"], "名片涨5块"],
  ["spent", ["byUs"], "客户退的件，邮费8块我掏的"],
  // 记一下 notes down an order as well.
  ["none", ["goods", "customer", "booked", "!sum"], "记一下，晨光要3盒名片"],
  ["received", ["customer", "settled"], "启明中学那单全结清了"],
  ["used up", ["prepaid", "deducted", "!goods"], "晨光的预存里扣300"],
  ["stocked up", ["goods", "arrived", "!amount", "!customer"], "名片进了20盒"],
  ["stocked up", ["supplier", "arrived", "!paid"], "恒丰送来20包纸，48一包"],
  ["spent", ["supplier", "paid", "!amount"], "恒丰的钱付了"],
  ["given back", ["givenBack", "goods", "!amount", "!supplier"], "客户退了2盒名片"],
  ["none", ["!amount"], "晨光付了"],
  ["moved over", ["betweenPurses", "!customer", "!supplier", "!given", "!somebody", "!cost"], "存了5000到银行"],
  ["spent", ["supplier", "moved"], "付恒丰900"],
  ["spent", ["supplier", "received"], "欠恒丰的2240还掉了"],
  ["topped up", ["topUp", "customer"], "晨光充500"],
  ["topped up", ["prepaid", "!givenBack", "!booked"], "又充了500到预存里"],
  ["given back", ["givenBack", "customer"], "客户退了张海报15"],
  ["earned", ["fromOthers"], "房东退了押金500"],
  ["earned", ["toUs", "!customer", "!somebody", "!booked"], "隔壁借用裁纸机，给了我们40块"],
  ["none", ["givenBack"], "退了500"],
  ["spent", ["given"], "给卖菜的12块"],
  ["earned", ["earned"], "卖纸箱35"],
  ["earned", ["waste", "!booked"], "回收站来拉废铝板，给了135"],
  ["none", ["ordered"], "名片3盒，先收了200定金"],
  ["received", ["customer", "cameIn", "!goods"], "晨光打了3000到对公"],
  ["spent", ["cost", "!customer", "!somebody", "!owed", "!cameIn"], "停车10块"],
  ["spent", ["paidBack"], "还房东3800"],
  ["spent", ["colleague", "!customer"], "小李垫的26还他了"],
  ["earned", ["cameIn", "ownWork"], "修电脑收了50"],
  ["spent", ["byOthers", "!customer"], "快递来收件收了36"],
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
