import { NUMBER } from "../../../core/reading/figures";
import type { Want } from "../../../core/reading/learnt/states";
import { surelyWants, wantsOf } from "../../../core/reading/learnt/wants";
import { isA, isDeed, type Piece, textOf } from "../../../core/reading/pieces";
import { readWords, type ShopWords } from "../../../core/reading/readSentence";
import { findPartner } from "./partner";
import { amountsIn, costIn, tellsAmount } from "./spendingText";

// Where money went that a sentence tells of.

/** Of "either" nobody but the user can tell whether it came in or went out. */
export type MoneyWay =
  | ("spent" | "topped up" | "used up" | "received" | "given back" | "earned" | "moved over" | "stocked up")
  | ("kept" | "either");

/** Below this it may be anything, and no money at all. */
const LIKELY = 0.3;
/** 记一笔支出：柜子处理给隔壁了，拿了120; 收款方 is whom the shop has paid. */
const OUTRIGHT = /记(?:一?笔|个|成|到)?(?:其他)?(支出|收入)|收款[方人]/;

const CAME_IN: readonly Want[] = ["received", "topped", "earned"];
const WENT_OUT: readonly Want[] = ["spent", "stocked", "back"];
/** 滨江社区又来了 tells of none, though whoever comes mostly pays; nor does 恒丰那两家，卖纸的和卖配件的. */
const MONEY = /[钱款账付给交转打汇结清还欠收退充存花赔抵扣垫买进送]|卖(?!.{1,4}的)/;

const SUM = `${NUMBER}(?:元|块钱?|圆)?`;
/** 王建国欠了300, but 王建国欠的300给了 */
const OWES = new RegExp(`还[欠差剩]|[还都]没[给付结]|欠[款账帐]?了?(?:我们?|咱们?|店里?)?${SUM}[了呢啊吧。]*$`);
/** 启明小学还欠200 and 上次的60还没给 tell of money that has not come; 付了100，还欠50 of some that has. */
const isStillOwed = (pieces: readonly Piece[]) =>
  pieces.some(isA("customer")) &&
  OWES.test(textOf(pieces)) &&
  !/[付给交转打汇结收还存充]了|[付交给收]\d|到账|过来/.test(textOf(pieces));

/** 换灯 65 现金 and 收到赞助500 微信 tell only how it was paid, and move nothing between accounts. */
const MOVES = /(?<!收)[到进从在放拿打充补倒]|[转存取提题挪划拨兑归汇→]|零钱|抽屉|换[成了][微支现]/;

const WORK = "(?:上门)?[修换装贴挂裱焊]";
/** 给启明小学换了个灯箱 300 and 修机器收了200 are the shop's own work, but 修打印头的收了360 was paid. */
const WORKED = new RegExp(
  `^(?:[今昨]天|上午|下午)?${WORK}[^的,，师工人]{1,8}[,，\\s]*收了?[\\d一二两三四五六七八九十]`,
);
/** 修机器 280 客户付的 */
const FROM_OTHERS = /客[人户](?:自己)?[付给出掏]的|^收到(?!一张)/;
const IS_WORK = new RegExp(`^${WORK}`);
/** 给学校装了灯带 600, 蓝天广告换了个灯箱 300 */
function isWorkFor(pieces: readonly Piece[]): boolean {
  const text = textOf(pieces);
  const follows = (name: string) => text.includes(name) && IS_WORK.test(text.slice(text.indexOf(name) + name.length));
  const isFor = (name: string) => ["给", "帮", "替"].some((lead) => follows(lead + name));
  const partner = findPartner(pieces).toLowerCase();
  return (
    pieces.some((piece) => isA("customer")(piece) && follows(piece.text)) ||
    [partner || "客人", "客人", "客户"].some(isFor)
  );
}

/** 印刷厂代印名片20盒 300块: another shop of the trade did it, and was paid. */
const MADE_FOR_US = /^[^,，\s]{0,6}(?:厂|印[刷务]|快印|图文|广告(?:公司)?)[店社部]?(?:帮我们?|给我们?)?代[印做打加]/;

const OUT_OF = "(?:[从在把]?(?:店里?|抽屉|钱箱|现金|微信|支付宝|对公|银行|账户?)(?:零钱|账户|抽屉)?[里上]?的?钱?)?";
const TAKES = "(?:[拿取提支借]|[转拿取提借](?:走|去|出来?|回家))了?(?:现金|钱)?";
const PRIVATE = "(?:[拿带]?回家|(?:自己|家里?|私人|个人)[花用]?|自用|零花|花|用|走了?|现金)";
/** 老板从抽屉拿了500, 我拿走2000, 从抽屉拿了200给老板; but 老板拿500交电费 pays a bill of the shop. */
const KEPT = new RegExp(
  `^(?:老板娘?(?:自己|本人)?${OUT_OF}${TAKES}${SUM}${PRIVATE}?` +
    `|老板娘?${OUT_OF}${SUM}${TAKES}${PRIVATE}?` +
    `|老板娘?(?:自己|个人|私人)[花用]了?${SUM}` +
    `|(?:我自?己?|自己)${OUT_OF}${TAKES}${SUM}${PRIVATE}` +
    `|我(?:[拿取提]走了?|从(?:店里|抽屉|钱箱)[里]?[拿取]走?了?)${SUM}` +
    `|${OUT_OF}${TAKES}${SUM}给老板娘?)$`,
);

/** Whether the owner took it for himself: that is no cost of the shop. */
function isKept(pieces: readonly Piece[]): boolean {
  // 今天拿走500 has its verb with the day.
  const texts = pieces.map((piece) => (isA("day", "period")(piece) ? (/[拿取]$/.exec(piece.text) ?? "") : piece.text));
  return KEPT.test(texts.join("").replace(/[\s,，。!！]|刚才?|[今昨]天/g, ""));
}

/** 存在这儿的一千块不存了 */
const STOPS = /不(?:想|再|要)*[存充]了/;
const OF_CUSTOMER: readonly MoneyWay[] = ["topped up", "used up", "received", "given back"];
/** 恒丰纸业货款付了1000: a supplier pays the shop only where that is said. */
const FROM_THEM = /收(?![件货])|[退返赔]|过来|给[我咱店]/;

/** Where the money goes; nothing where the sentence tells of none, or asks something. */
export function findMoneyWay(pieces: readonly Piece[]): MoneyWay | undefined {
  if (isStillOwed(pieces)) return undefined;
  if (isKept(pieces)) return "kept";
  if (MADE_FOR_US.test(textOf(pieces)) && tellsAmount(pieces)) return "spent";
  const wants = wantsOf(pieces);
  const want = surelyWants(pieces, LIKELY);
  const outright = OUTRIGHT.exec(textOf(pieces));
  if (outright && want !== "ask" && want !== "how") return outright[1] === "收入" ? "earned" : "spent";
  const isMethod = ({ text }: Piece) => /^(?:微信|支付宝|现金|刷卡)$/.test(text);
  if (want === "moved" && !MOVES.test(textOf(pieces)) && pieces.some(isMethod))
    return findMoneyWay(pieces.filter((piece) => !isMethod(piece)));
  const way = want && LEARNT_WAYS[want];
  if (!way || !(tellsAmount(pieces) || MONEY.test(textOf(pieces)))) return undefined;
  const isOthers = () => WORKED.test(textOf(pieces)) || FROM_OTHERS.test(textOf(pieces)) || isWorkFor(pieces);
  if (OF_CUSTOMER.includes(way) && STOPS.test(textOf(pieces))) return "given back";
  // 顺丰刚来收件 付了23
  const isPaidByShop = pieces.some(isA("supplier")) || costIn(textOf(pieces)) === "运费快递";
  if (way === "received" && isPaidByShop && !pieces.some(isA("customer")))
    return FROM_THEM.test(textOf(pieces)) ? way : /[款钱账]/.test(textOf(pieces)) ? "spent" : "either";
  if (way === "spent" && isOthers()) return "either";
  if (way === "spent" && /^换.{0,3}零钱/.test(textOf(pieces))) return "moved over";
  // 换了个新硒鼓一百六，旧的卖了十块: there money went both ways.
  if (amountsIn(pieces).length > 1) return way;
  const chanceOf = (all: readonly Want[]) => all.reduce((sum, each) => sum + (wants.get(each) ?? 0), 0);
  return Math.min(chanceOf(CAME_IN), chanceOf(WENT_OUT)) > LIKELY ? "either" : way;
}

/** The same of pieces among which are words of records: the wants were learnt without these. */
export const moneyWayOf = (pieces: readonly Piece[], shop: ShopWords) => findMoneyWay(readWords(textOf(pieces), shop));

/** 没付的单子最早是哪一天的 tells nothing, whatever it could say of money or of a record; 库存不对，我数了是52个 does. */
export const asksOutright = (pieces: readonly Piece[], shop: ShopWords): boolean =>
  pieces.some(isA("asks")) ||
  (!(pieces.some(isDeed("change")) && pieces.some(isA("count", "number", "money"))) &&
    /^(?:ask|how)$/.test(surelyWants(readWords(textOf(pieces), shop), LIKELY) ?? ""));

const LEARNT_WAYS: Partial<Record<Want, MoneyWay>> = {
  ...{ spent: "spent", stocked: "stocked up", earned: "earned", received: "received", either: "either" },
  ...{ topped: "topped up", used: "used up", back: "given back", moved: "moved over" },
};

/** Whether money is told of that is to be booked: how much it was, or the wish itself. */
export const isToldMoney = (pieces: readonly Piece[]): boolean =>
  findMoneyWay(pieces) !== undefined && tellsAmount(pieces);

/** 上个月的 and 老张 300 without their sums and days. */
const withoutSums = (pieces: readonly Piece[]) =>
  textOf(
    pieces.filter((piece) => !isA("number", "money", "blank", "day", "period")(piece) && !/^\d+块$/.test(piece.text)),
  );

/** 只给了500 tells another sum of what was just spoken of; where none is known or a customer paid, 给了他500 does as well. */
export const isBareSum = (pieces: readonly Piece[], isOpen: boolean): boolean =>
  tellsAmount(pieces) &&
  (/^(?:[只才就]|刚才|其实|是)+[付给转还打结交]了?$|[,，][付给转还打结交花]的是$/.test(withoutSums(pieces)) ||
    (isOpen && /^(?:那个|[他她]们?|人家|[,，])*[付给转还打结交花]了?(?:[他她]们?|人家)?$/.test(withoutSums(pieces))));

/** Who paid or was paid, where nothing else is told but a sum: 老张 300. */
export function onlyNamed(pieces: readonly Piece[]): string | undefined {
  const said = withoutSums(pieces);
  const isNamed = pieces.some((piece) => isA("customer", "supplier")(piece) && piece.text === said);
  // 晨光付了300
  const isPaid = pieces.some((piece) => isA("money")(piece) && /^[^\d一二两三四五六七八九十¥]/.test(piece.text));
  return tellsAmount(pieces) && !isPaid && said && (isNamed || findPartner(pieces) === said.toUpperCase())
    ? said
    : undefined;
}
