import { isBusiness, SURNAMES } from "../../../core/reading/customers";
import type { Want } from "../../../core/reading/learnt/states";
import { surelyWants, wantsOf } from "../../../core/reading/learnt/wants";
import { isA, isDeed, type Piece, textOf } from "../../../core/reading/pieces";
import { readWords, type ShopWords } from "../../../core/reading/readSentence";
import { CREDIT_LIMIT } from "../records/recordWords.data";
import { amountsIn, COST_PATTERN, costIn, FEWEST_YUAN, isAmount, tellsAmount } from "./spendingText";

// Where money went that a sentence tells of. The sentence is drawn in outline first: then few patterns are enough, since
// people say the same thing of many names, sums and matters.

/** Of "either" nobody but the user can tell whether it came in or went out. */
export type MoneyWay =
  "spent" | "topped up" | "used up" | "received" | "given back" | "earned" | "moved over" | "stocked up" | "either";

/** What a shop earns beside its orders. */
const EARNINGS =
  "收益|分红|(?<!外)卖(?!部|完|得好|不|.的|.{1,3}的来|N|到)|(?<![作报])废(?!话)|旧(?!账)|破烂|回收|(?<=来)收纸(?![钱款])|出掉|结息|利息|佣金|返[的利点现]|补贴|退税|[借租]了?用?(?=U)|借用|场地费|放货|摇摇车|收入";

/** Whom people name by what they are. */
export const SOMEBODY = `(?:房东|隔壁|快递|楼[上下]|收[^I]{2,3}的|卖.(?:.{0,2}的(?=来)|的))?(?:${[
  `[老小](?:姑娘|伙子|先生|太太|奶奶|大[爷妈娘]|师傅|头[子儿]?|朋友)|[老小阿](?![板家是到得时票店学本心卖账同屋])[\\u4e00-\\u9fa5]|[${SURNAMES}](?:总(?![共计数额量])|[哥姐叔姨]|老[师板]|医生)|大[姐哥叔]|师傅|阿姨|小哥|[电木水瓦]工|工人|司机|租[客户]|邻居|朋友|合伙人`,
  "公司|[饭酒菜面花]店|税务局|[^格布结]局|营业厅|小卖部|厂家|平台|银行|水站|物业(?!费)|快递(?!费)|顺丰|中通|菜鸟|城管|政府|街道|隔壁店?|房东",
].join("|")})`;

/** The letters of an outline, each with the words that it stands for beside the pieces of that kind; in this order. */
const LETTERS: readonly (readonly [letter: string, words: string])[] = [
  // 结婚用的门牌 pays nothing.
  ["W", "充电.|[结订]婚|结[构果束实]|[申邀]请|请[柬帖]|支架"],
  ["G", "[^A-Z,，。\\d来拿取]{1,4}(?:牌(?!照)|匾)"],
  [
    "?",
    "哪|怎么|咋|(?<![人话价])还是(?!还)|([\\u4e00-\\u9fa5])了?没\\1|([^好行对可中能要])不\\2|会不会|(?<=N.*)行不行|可(?=[结付还收给][^以])",
  ],
  // What is changed, and costs nothing: 额度给到5000.
  [
    "~",
    `${CREDIT_LIMIT}|账期|删[了掉除]|[别不]用?(?:记(?![得清])|算(?=店))|(?:其实|实际上?|应该)是?(?=N)|[录记]重了|(?<![来打接])电话(?!费)|地址|[售定进]价|[以往]后.{0,4}[收卖](?=N)|卖到|(?<=笔)不是|报给|记[多少]了?|[多少]记了?|(?<![找算印做打裁切装弄G])错了?|(?<=[那这上]一?笔.*)[记算放归][到成在](?!,)`,
  ],
  // A customer, the shop itself, and whoever was spoken of.
  ["C", "客[户人]|散客|顾客|会员(?!卡)|同学|学生"],
  ["U", `[我咱俺]们?|店[里头上]|自己|(?<!谢谢|[的店馆${SURNAMES}])老板(?!私)`],
  ["T", "[他她]们?|人家"],
  // Where the shop keeps its money.
  ["B", "存?银行卡?(?=[了,]|$)|(?<=从)银行|银行卡|对公(?:账户)?|公账|微信|支付宝|现金|抽屉"],
  // 咖啡店
  ["P", `(?:${COST_PATTERN})[店馆厂]`],
  ["I", EARNINGS],
  ["X", COST_PATTERN],
  ["P", SOMEBODY],
];
const MARKS = LETTERS.map(([letter, words]) => [letter, new RegExp(words, "g")] as const);

const LETTER_OF: Partial<Record<Piece["kind"], string>> = {
  ...{ customer: "C", supplier: "V", colleague: "E", account: "B", goods: "G", trait: "G" },
  ...{ number: "Q", count: "Q", size: "Q", area: "Q", length: "Q", pages: "Q" },
};

export const ORDER_NUMBER = /^[a-z]{2}\d{8,}$/i;

/** "N" is a sum, "@" what one piece costs, and "Q" any other figure. */
function letterOf(piece: Piece, place: number, said: readonly Piece[]): string {
  const { kind, text } = piece;
  if (kind === "money") {
    const [before = ""] = /^[^\d一二两三四五六七八九十百千万¥]*/.exec(text) ?? [];
    const [deposit = ""] = /[定订]金$/.exec(text) ?? [];
    return before + (piece.role === "price" ? "@" : "N") + deposit;
  }
  // KT板一米二乘八十，两块; 门牌掉了两块
  const areSoldSo = (each: Piece) => isA("size")(each) || (each.kind === "goods" && /[板牌匾]$/.test(each.word));
  const isBoards = kind === "count" && piece.value < FEWEST_YUAN && said.some(areSoldSo);
  if (!isBoards && isAmount(piece, said[place - 1], said[place + 1])) return "N";
  // 提成发了460, 余额全退给她 and 大概500 ask nothing.
  if (isA("asks", "limit")(piece)) return /^(?:提成|绩效|余额|[订单][单据]|大[概约]|左右)$/.test(text) ? text : "?";
  if (
    kind === "deed" &&
    /quote|raise|lower|change/.test(piece.deed) &&
    /[报涨降贵便减改调设换]|少(?![做印要])/.test(text)
  )
    return "~";
  // The number of an order stands for whoever had it.
  if (kind === "code" && ORDER_NUMBER.test(text)) return "C";
  // 刻个章 is work for somebody.
  if (kind === "deed" && /^[刻印喷裱雕晒覆]/.test(text)) return "G";
  // 三轮车
  return kind === "number" && !/\d|[十百千万]/.test(text) ? text : (LETTER_OF[kind] ?? text);
}

/** The sentence with a letter for each name, sum and matter: 王建国昨天转了880到微信 is C转了N到B. */
export function outlineOf(pieces: readonly Piece[]): string {
  // 今天送来500; who 看花眼了 has spent nothing.
  const said = pieces.filter(({ kind, text }) =>
    !/^(?:blank|day|period)$/.test(kind) ? !/花[眼镜]|眼花/.test(text) : /[送拿]过?来$/.test(text),
  );
  const outline = MARKS.reduce((text, [letter, words]) => text.replace(words, letter), said.map(letterOf).join(""));
  // 办喜酒的老吴 has paid for no feast.
  const told = outline.replace(/^[^,NQ@CP]{1,8}的(?=P.*N[定订]金)/, "");
  return IS_CUSTOMERS.test(told) ? told.replaceAll("P", "C") : outline;
}
/** 刘总来结账，500 and 王姐来拿名片，尾款40: whoever tops up, fetches goods or pays the rest is a customer, on file or not. */
const IS_CUSTOMERS =
  /^(?!.*[XIV退])(?=.*P).*(?:充值|尾款|结账|预[付存]|[定订押]金|押了?N|来(?:G|[拿取](?![走钱]))|取件|[拿取]了?G|G[拿取]走)/;

/** 没付的单子最早是哪一天的 tells nothing, whatever it could say of money or of a record. */
export const asksOutright = (pieces: readonly Piece[]) =>
  outlineOf(pieces.filter(({ kind }) => kind !== "limit")).includes("?");

/** Below this it may be anything, and no money at all. */
const LIKELY = 0.3;
/** 记一笔支出：柜子处理给隔壁了，拿了120 */
const OUTRIGHT = /记(?:一?笔|个|成|到)(?:其他)?(支出|收入)/;

const CAME_IN: readonly Want[] = ["received", "topped", "earned"];
const WENT_OUT: readonly Want[] = ["spent", "stocked", "back"];
/** 滨江社区又来了 tells of none, though whoever comes mostly pays. */
const MONEY = /[钱款账付给交转打汇结清还欠收退充存花赔抵扣垫买卖进送]/;

/** 启明小学还欠200 and 上次的60还没给 tell of money that has not come; 付了100，还欠50 of some that has. */
const isStillOwed = (pieces: readonly Piece[]) =>
  pieces.some(isA("customer")) &&
  /还[欠差剩]|[还都]没[给付结]/.test(textOf(pieces)) &&
  !/[付给交转打汇结收还存充]了|[付交给收]\d|到账|过来/.test(textOf(pieces));

/** Where the money goes; nothing where the sentence tells of none, or asks something. */
export function findMoneyWay(pieces: readonly Piece[]): MoneyWay | undefined {
  if (isStillOwed(pieces)) return undefined;
  const wants = wantsOf(pieces);
  const want = surelyWants(pieces, LIKELY);
  const [, outright] = OUTRIGHT.exec(textOf(pieces)) ?? [];
  if (outright && want !== "ask" && want !== "how") return outright === "支出" ? "spent" : "earned";
  const way = want && LEARNT_WAYS[want];
  if (!way || !(tellsAmount(pieces) || MONEY.test(textOf(pieces)))) return undefined;
  // 换了个新硒鼓一百六，旧的卖了十块: there money went both ways.
  if (amountsIn(pieces).length > 1) return way;
  const chanceOf = (all: readonly Want[]) => all.reduce((sum, each) => sum + (wants.get(each) ?? 0), 0);
  return Math.min(chanceOf(CAME_IN), chanceOf(WENT_OUT)) > LIKELY ? "either" : way;
}

/** The same of pieces among which are words of records: the wants were learnt without these. */
export const moneyWayOf = (pieces: readonly Piece[], shop: ShopWords) => findMoneyWay(readWords(textOf(pieces), shop));

const LEARNT_WAYS: Partial<Record<Want, MoneyWay>> = {
  ...{ spent: "spent", stocked: "stocked up", earned: "earned", received: "received", either: "either" },
  ...{ topped: "topped up", used: "used up", back: "given back", moved: "moved over" },
};

/** Whether money is told of that is to be booked: how much it was, or the wish itself. */
export const isToldMoney = (pieces: readonly Piece[]): boolean =>
  findMoneyWay(pieces) !== undefined && (tellsAmount(pieces) || pieces.some(isDeed("book")));

const withoutSums = (pieces: readonly Piece[]) =>
  textOf(
    pieces.filter((piece) => !isA("number", "money", "blank", "day", "period")(piece) && !/^\d+块$/.test(piece.text)),
  );

/** 只给了500 tells another sum of what was just spoken of; where none is known or a customer paid, 给了他500 does as well. */
export const isBareSum = (pieces: readonly Piece[], isOpen: boolean): boolean =>
  /^(?:[只才就]|刚才|其实|是)+[给付转还打结交]了?N$|,[给付转还打结交花]的是N$/.test(outlineOf(pieces)) ||
  (isOpen && /^(?:那个|[TCP,])*[给付转还打结交花]了?[TCP]?N$/.test(outlineOf(pieces)));

/** Who paid or was paid, where nothing else is told but a sum: 老张 300. */
export const onlyNamed = (pieces: readonly Piece[]): string | undefined =>
  /^[CVP]N$/.test(outlineOf(pieces)) ? withoutSums(pieces) : undefined;

/** 周老师发来675，说是尾款 and 老张 300: money of somebody whom the sentence names, and of no goods. */
export const isNamedWithSum = (pieces: readonly Piece[]): boolean =>
  onlyNamed(pieces) !== undefined || /^[^GQ~?@X]*C[^GQ~?@X]*N[^GQ~?@X]*$/.test(outlineOf(pieces));

/** Whether the sentence is a sum and what it was for: 洗车 四十. Whoever pays the shop is a customer or pays for its goods. */
export const isMatterWithSum = (pieces: readonly Piece[]): boolean =>
  /^(?!.*(?:[?~CVGI]|X里?面?扣))(?=.*[N@]).*(?![存付给收还转打交花的是了一共只要又再刚才说反错])[\u4e00-\u9fa5EPX]/.test(
    outlineOf(pieces),
  );
