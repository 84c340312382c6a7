import { roundMoney } from "../../core/basics/numbers";
import { readNumeral } from "../../core/basics/numerals";
import { COUNTED, NUMBER, pattern, UNITS, YUAN } from "../../core/reading/figures";
import type { Meaning, PieceOf, Recogniser } from "../../core/reading/pieces";
import { readSentence, type Sentence } from "../../core/reading/readSentence";

// What words and figures mean beside goods that are ordered: elsewhere 收400 is money that came in.

const SUM = String.raw`${NUMBER}(?!${COUNTED}|\s*${YUAN}?\s*(?:[一每/]|的?[定订押]金))\s*${YUAN}?`;
const END = String.raw`(?=[\s,。;]|$)`;
const MEANS = "(?:现金|微信|支付宝|刷卡|扫码|转账)";
const PAID = "(?:付清|结清|付款|收款|付过|付|收|结)";

const money =
  (role: PieceOf<"money">["role"]) =>
  (parts: readonly (string | undefined)[]): Meaning => ({
    kind: "money",
    role,
    value: parts[1] ? (readNumeral(parts[1]) ?? Number.NaN) : 0,
  });

/** 减两块 may be said of boards. */
const LESS = "(?:便宜|优惠|少收|减掉?(?![一两二三四五六七八九\\d]块)|抹掉?(?!零))[你您他个]?";
/** 5毛, 一块五毛 */
const TENTHS = `(?:${NUMBER}块)?([\\d一二两三四五六七八九])[毛角]`;
const TELLING =
  "(?:客户|客人|顾客|人家|对方|老板|他们?|她们?)?(?:刚刚?|刚才|又|后来|现在)*" +
  "(?:说了?|讲|改主意了?|(?:来|打了?个?)电话(?:过?来)?说?|发(?:了?个?)(?:微信|信息|消息)(?:过?来)?说?)";
const tenths =
  (role: PieceOf<"money">["role"]) =>
  ([, yuan = "0", figure = ""]: readonly (string | undefined)[]): Meaning => ({
    kind: "money",
    role,
    value: roundMoney((readNumeral(yuan) ?? Number.NaN) + (readNumeral(figure) ?? Number.NaN) / 10),
  });
const GROUPS = "人|班级|班|组|桌|户|家|部门|科室|楼层|层";
const times = (groups = "", each = "", unit: string): Meaning => ({
  kind: "count",
  value: (readNumeral(groups) ?? Number.NaN) * (readNumeral(each) ?? Number.NaN),
  unit,
});

const ORDER_WORDS: readonly Recogniser[] = [
  // 满100减10 is for the user to work out.
  pattern(`满${NUMBER}${YUAN}?[减送]${NUMBER}${YUAN}?`, () => ({ kind: "unknown" })),
  // 名片3盒，胸牌也要一样多
  pattern("(?:数量)?[也都]?(?:要|做|印|是)?(?:一样|同样|这么|那么)的?(?:多|数量)|数量[也都]?(?:一样|相同)", () => ({
    kind: "link",
    link: "same",
  })),
  // 四个班，每班50份; 一人一张，37个人
  pattern(
    `${NUMBER}个?(${GROUPS})[\\s,、]*(?:都是)?[每一]个?\\2[各发要印打]*\\s*${NUMBER}([${UNITS}])`,
    ([, groups, , each, unit = ""]) => times(groups, each, unit),
  ),
  pattern(
    `[每一]个?(${GROUPS})[各发要印打]*\\s*${NUMBER}([${UNITS}])[\\s,、]*(?:一共|总共|共|有)?${NUMBER}个?\\1`,
    ([, , each, unit = "", groups]) => times(groups, each, unit),
  ),
  // 抹个零收400, 原价150收130, 优惠价130
  pattern(
    String.raw`(?:抹[个掉]?零头?[\s,]*|原价\d+${YUAN}?[\s,]*)?(?:[就只]?实?[收算]|(?:优惠|便宜)[价到])[你您他个]?\s*${SUM}`,
    money("asked"),
  ),
  pattern(String.raw`抹[个掉]?零头?[\s,]*${SUM}`, money("total")),
  pattern(String.raw`(?<![一每][${UNITS}]\s*)${LESS}\s*${SUM}`, money("less")),
  pattern(`[一每][${UNITS}]\\s*${LESS}\\s*${SUM}`, money("less each")),
  pattern(`[一每][${UNITS}]\\s*${LESS}\\s*${TENTHS}`, tenths("less each")),
  pattern(String.raw`(?<![一每][${UNITS}]\s*)${LESS}\s*${TENTHS}`, tenths("less")),
  // 单价改成12
  pattern(`(?:单价|价格|价钱)(?:改成|改为|改到|按|算|是)?\\s*${SUM}`, money("price")),
  // 客户又说要10张, 他打电话来说再加两盒
  pattern(TELLING, () => ({ kind: "filler" })),
  // 海报20张一共250
  pattern(`(?:一共|总共|共|合计)\\s*${SUM}${END}`, money("total")),
  // 付了200还欠240
  pattern(String.raw`[付收]了\s*${SUM}[\s,]*(?:还[欠差剩]|[欠差剩])\s*${SUM}`, money("paid")),
  // 现金付清, 微信收了, 已经付了
  pattern(`(?:用|走)?${MEANS}(?:已经|都)?${PAID}[了过的]*()${END}`, money("paid")),
  pattern(`(?:钱?已经|钱?都|钱)?${PAID}了()${END}`, money("paid")),
  // 能不能给我做两盒, 帮我印两盒可以吗; but 给我做的两盒好了吗 asks.
  pattern("(?:能不能|可不可以|能否|可否|可以|能)(?=[给帮])", () => ({ kind: "filler" })),
  pattern("(?<=(?:[给帮]我|我[想需]?要)[^了的]*)(?:(?:可以|行|好|成)[吗不嘛么]|吗)(?=[?!。\\s]*$)", () => ({
    kind: "filler",
  })),
  pattern("刚?刚?接了?一?个?[单活]子?", () => ({ kind: "deed", deed: "order" })),
  pattern(`(?:补|拍)(?=个|${NUMBER}\\s*[${UNITS}])`, () => ({ kind: "deed", deed: "make" })),
  pattern(`再给(?!\\s*${NUMBER})`, () => ({ kind: "filler" })),
  // 扫描15张发邮箱
  pattern("发到?(?:我|他|客户)?的?(?:邮箱|qq|手机|微信)[上里]?", () => ({ kind: "unknown" })),
  pattern(`${MEANS}(?:付了?|收了?)?\\s*${SUM}`, money("paid")),
  // 剩下月底结
  pattern("(?:剩下|剩余|其余|尾款|余款)的?[^,。;\\s]{0,8}()[结付给收补]清?", money("paid")),
  // 名片x2
  pattern(String.raw`(?<=[\u4e00-\u9fa5]\s?)[x×*]\s*(\d{1,4})${END}`, ([, figure]) => ({
    kind: "count",
    value: Number(figure),
    unit: "个",
  })),
];

const NUMBERING = String.raw`(?<=^|[\s:,;。])\d{1,2}[、.)](?=[^\d\s,、])`;
/** 1、海报10张 2、名片2盒; but 海报1、名片2 tells how many. */
const NUMBERED = new RegExp(String.raw`(?:^|[\s:,;。])1[、.)][^\d,、]+${NUMBER}\s*[${UNITS}米].*[\s,;。]2[、.)]`, "s");
const numbering = pattern(NUMBERING, () => ({ kind: "link", link: "next" }));

/** 李姐面馆拿了20本台历: what a customer took is theirs to pay. */
const taking = pattern(`[拿要订定]了(?=${NUMBER}\\s*[${UNITS}])`, () => ({ kind: "deed", deed: "make" }));

/** The sentence as one that orders something. */
export function readAsOrder({ typed, shop, customerName }: Sentence): Sentence {
  const words = [...ORDER_WORDS, ...(customerName ? [taking] : []), ...(NUMBERED.test(typed) ? [numbering] : [])];
  return readSentence(typed, shop, undefined, words);
}
