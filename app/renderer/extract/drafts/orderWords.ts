import { roundMoney } from "../../core/basics/numbers";
import { readNumeral, WRITTEN_NUMBER } from "../../core/basics/numerals";
import { COUNTED, NUMBER, pattern, UNITS, YUAN } from "../../core/reading/figures";
import type { Meaning, PieceOf, Recogniser } from "../../core/reading/pieces";
import { plainText } from "../../core/reading/plainText";
import type { Goods } from "../../core/reading/priceList";
import { readSentence, type Sentence } from "../../core/reading/readSentence";
import { ORDER_CRAFT_WORDS } from "../../core/reading/words.data";

// What words and figures mean beside goods that are ordered: elsewhere 收400 is money that came in.

type Parts = readonly (string | undefined)[];
const says = (meaning: Meaning) => (): Meaning => meaning;
const figure = (text = "") => readNumeral(text) ?? Number.NaN;

/** So many of the goods, as they stand before what is said of them. */
const SO_MANY = `[\\d一二两三四五六七八九十百千万]\\s*[${UNITS}]`;

// --- what only tells of the order

const SOMEBODY = "(?:客户|客人|顾客|人家|对方|老板|他们?|她们?|佢)";
/** Whoever comes to the counter: what they buy is sold. */
const BUYERS =
  "(?:人|客人|客户|散客|顾客|学生|同学|老师|家长|阿姨|大[爷妈姐叔哥]|小伙子?|姑娘|小朋友|老头|老人|师傅|先生|女士|美女|帅哥)";
const PLACES = "(?:邮箱|qq|手机|微信|群)";
const FILLERS = [
  // 有个人拿了35张奖状过来要过塑
  `(?:刚才|刚刚?|[又有]|来了?|进来|店里|门口|一?[个位]|老|新)*${BUYERS}(?:过来|进来|来店里|来)?(?=[,\\s刚又再]*(?:说|来|要|想|拿|取|买|[订定做打印复彩扫过塑刻叫]))`,
  `(?:刚刚?|又)*(?:来了?|进来)一?[个位](?:老|新|小)?${BUYERS}(?=[,\\s])`,
  `${SOMEBODY}还?想(?=[加要再])`,
  "那个?谁(?=[,\\s])|刚才|刚刚?|(?:老客户|老顾客|熟人)了",
  `${PLACES}[上里]?[发传]?(?:过?来)?的(?=.*${SO_MANY})`,
  // 客户又说要10张, 他打电话来说再加两盒
  `${SOMEBODY}?(?:刚才|刚刚?|又|后来|现在)*(?:说了?|讲|话(?=[要再两一\\d])|改主意了?|(?:来|打了?个?)电话(?:过?来)?说?|发(?:了?个?)(?:微信|信息|消息)(?:过?来)?说?)`,
  "(?:老板|师傅|有人)?在(?:吗|不在|不)(?=[\\s,?!。]|$)",
  // 能不能给我做两盒, 帮我印两盒可以吗, 台历28本，周日前可以吗; but 给我做的两盒好了吗 asks.
  "(?:能不能|可不可以|能否|可否|可以|能)(?=[给帮])",
  `(?<=(?:[给帮]我|我[想需]?要|${SO_MANY})[^了的]*)(?:(?:可以|行|好|成|能做|来得及|赶得及|做得出来)[吗不嘛么]|吗)(?=[?!。\\s]*$)`,
  `再给(?!\\s*${NUMBER})`,
  // 打印了15张
  `(?<=[打印做扫描塑封晒刻裱喷膜])了(?=\\s*${NUMBER}\\s*[${UNITS}])`,
  // 海报10张，别的不动
  "(?:别的|其[他它余]的?|剩下的?)?(?:都|全|先)?(?:不[动变改]|不用[动改]|照旧)了?|(?:别的|其[他它余]的?)一样|暂时|目前",
  "(?:账上|名下|头上)(?:吧|就行)?|算在?一起|一起[算结]|等一?[下等]|对了",
  "(?:能|可以)?(?:来得及|赶得[上及出])[吗吧不嘛么]?",
  // 其中彩色20页，其余黑白
  "(?<=其中彩色.*)(?:其[余他它]|剩下|别)的?(?:都?[是打印])?黑白",
  // 图发你邮箱了
  `(?:图纸?|文件|资料|稿子)?(?:已经|都)?发到?[你您]的?${PLACES}里?了`,
  // 身份证正反面印在一张A4上
  "正反两?面(?:都)?(?:复印|打印|印|打|放)?[在到]一(?:张|面|页)(?:a4)?纸?上?",
  "(?<=身份证[^,。]*)正反两?面?",
  // 今天能取吗，名片2盒
  `(?:能|可以|来得及)[做取拿好印出]*[吗不嘛么](?=[,\\s?].*${NUMBER}\\s*[${UNITS}])`,
  "外发|[才就]够了?",
  // 先别开，客户说再想想
  "(?:再|先)?(?:想一?想|考虑(?:考虑|一下)?|商量(?:商量|一下)?)(?:再说|看)?",
  // 装订他自己弄
  `(?:${ORDER_CRAFT_WORDS.join("|")}|塑封|设计|排版|安装)(?:的?话)?[由让]?${SOMEBODY}?(?:自己|自个儿?)(?:来|会|去|回去|再|能|负责)*[弄做搞来装订裁切贴打设排]*的?|(?:${ORDER_CRAFT_WORDS.join("|")}|安装)自理`,
  `(?:${ORDER_CRAFT_WORDS.join("|")}|塑封|设计|排版|安装)(?:就|都)?(?:不用|不要|不需要|不归|别)(?:我们?|咱们?|店里|[你您]们?)(?:来|去)?[弄做管搞]?了?`,
  `自己(?:再|来|去|拿?回去|找人|会)*(?:${ORDER_CRAFT_WORDS.join("|")}|塑封|设计|排版|安装)`,
  // A4复印纸搬了10包走
  `(?:搬|抱|提|领|扛|带)走?了?(?=\\s*${NUMBER}\\s*[${UNITS}])`,
  `(?<=${SO_MANY})走了?(?=[\\s,。]|$)`,
  `(?<=不[要用]?(?:${ORDER_CRAFT_WORDS.join("|")}|塑封))了`,
  // 门牌101到112，一间一块
  `[一每](?:间|户|人|家|门)一[${UNITS}]`,
];

// --- how many

const GROUPS = "人|班级|班|组|桌|户|家|部门|科室|楼层|层";
const times = (groups: string | undefined, each: string | undefined, unit = ""): Meaning => ({
  kind: "count",
  value: figure(groups) * figure(each),
  unit,
});
/** 1-200页, 目录里1到18号, 门牌101到112 */
function readRange([, first = "", last = "", unit = "个"]: Parts): Meaning | undefined {
  const value = Number(last) - Number(first) + 1;
  return value > 1 ? { kind: "count", value, unit: unit === "号" ? "张" : unit } : undefined;
}
const TO = "\\s*(?:到|至|-|~)\\s*";

const SIDE = "(\\d{2,3}|[一二三四五六七八九]十|一百[一二三四五六七八九]?)";

const COUNTS: readonly Recogniser[] = [
  // KT板80 120 两块, 六十九十的
  pattern(`${SIDE}\\s?${SIDE}(?=的|\\s?${NUMBER}[块张面])(?<=\\d\\s\\d+|[十百].+)`, ([, width, height]) => ({
    kind: "size",
    sides: [figure(width) / 100, figure(height) / 100],
  })),
  // 四个班，每班50份; 一人一张，37个人
  pattern(
    `${NUMBER}个?(${GROUPS})[\\s,、]*(?:都是)?[每一]个?\\2[各发要印打]*\\s*${NUMBER}([${UNITS}])`,
    ([, groups, , each, unit]) => times(groups, each, unit),
  ),
  pattern(
    `[每一]个?(${GROUPS})[各发要印打]*\\s*${NUMBER}([${UNITS}])[\\s,、]*(?:一共|总共|共|有|打|印|做|要)?(?!${WRITTEN_NUMBER}[班层])${NUMBER}个?\\1`,
    ([, , each, unit, groups]) => times(groups, each, unit),
  ),
  pattern(`从?第?(\\d+)[页张]?[打印]*${TO}第?(\\d+)(页|张|号(?![之前要取交送]))`, readRange),
  pattern(`从?(\\d{3,4})号?${TO}(\\d{3,4})号?(?!\\s*[${UNITS}米元块\\d])`, readRange),
  // 正本1本副本4本
  pattern(`正本${NUMBER}[本份套][\\s,、]*副本${NUMBER}([本份套])`, ([, one, other, unit = ""]) => ({
    kind: "count",
    value: figure(one) + figure(other),
    unit,
  })),
  // 资料一沓50张
  pattern(`[每一][沓摞](?:是|有)?\\s*${NUMBER}([张页])`, ([, sheets, unit]) => ({
    kind: "pages",
    value: figure(sheets),
    areSheets: unit === "张",
  })),
  // 打四遍, 复三沓
  pattern(`${NUMBER}[遍沓摞]`, ([, times]) => ({ kind: "count", value: figure(times), unit: "份" })),
  // 名片x2
  pattern(String.raw`(?<=[\u4e00-\u9fa5]\s?)[x×*]\s*(\d{1,4})(?=[\s,。;]|$)`, readCount),
  // 名片3盒，胸牌也要一样多
  pattern(
    "(?:数量)?[也都]?(?:要|做|印|是)?(?:一样|同样|这么|那么)的?(?:多|数量)|数量[也都]?(?:一样|相同)",
    says({ kind: "link", link: "same" }),
  ),
];
function readCount([, count]: Parts): Meaning {
  return { kind: "count", value: figure(count), unit: "个" };
}

// --- what it costs

const DIGIT = "[\\d一二两三四五六七八九]";
/** 400, 3块8, 5毛, 两块五毛 */
const AMOUNT = `((?:${WRITTEN_NUMBER}块)?${DIGIT}[毛角](?:${DIGIT}分?)?|${WRITTEN_NUMBER}块${DIGIT}(?![${UNITS}\\d])|${WRITTEN_NUMBER}(?!\\s*块${DIGIT}))`;
const SUM = `${AMOUNT}(?!${COUNTED}|\\s*${YUAN}?\\s*(?:[一每/]|的?[定订押]金))\\s*${YUAN}?`;
const END = String.raw`(?=[\s,。;]|$)`;
const HIM = "[你您他她个]?";
const ONE = `[一每][${UNITS}]`;
/** 减两块 may be said of boards. */
const LESS = `(?:便宜|优惠|少收|减掉?(?!${DIGIT}块)|抹掉?(?!零))${HIM}`;
const MEANS = "(?:现金|微信|支付宝|刷卡|扫码|转账)";
const PAID = "(?:付清|结清|付款|收款|付过|付|收|结)";

function yuanIn(text: string): number {
  const [, yuan, tenths = "0", hundredths = "0"] =
    /^(.+?)块(.)$/.exec(text) ?? /^(?:(.+)块)?(.)[毛角](.)?/.exec(text) ?? [];
  return tenths === "0"
    ? figure(text)
    : roundMoney(figure(yuan ?? "0") + figure(tenths) / 10 + figure(hundredths) / 100);
}
const money =
  (role: PieceOf<"money">["role"], sign = 1) =>
  ([, text]: Parts): Meaning => ({ kind: "money", role, value: text ? sign * yuanIn(text) : 0 });

const FEE = "(?:运|快递|邮|设计|排版|制版|安装|加急|人工|服务|税|材料|包装|打样|测量|上门|拆除|搬运|手工|送货|出片)费";

const MONEY: readonly Recogniser[] = [
  pattern(`${FEE}(?:另[加算收]|[加收算是按])?${HIM}\\s*${SUM}`, money("fee")),
  pattern(`${SUM}的?${FEE}`, money("fee")),
  // 抹个零收400, 原价150收130, 优惠价130
  pattern(
    String.raw`(?:抹[个掉]?零头?[\s,]*|零头?(?:抹掉?|不要|不收|算|免|去掉?)了?[\s,]*|凑个?整[\s,]*|原价\d+${YUAN}?[\s,]*)?(?:[就只]?实?(?:收|算了?)|(?:优惠|便宜)[价到])${HIM}\s*${SUM}(?:好了|得了|行了|算了|就[好行])?`,
    money("asked"),
  ),
  // 他只给80, 便宜点，80
  pattern(`(?:[只就]?给${HIM}|(?:便宜|优惠|少算)一?点[,\\s]*)${SUM}(?=行|可以|成)?${END}`, money("asked")),
  pattern(String.raw`(?:抹[个掉]?零头?[\s,]*|整)${SUM}整?(?:[给就]${HIM})*(?:[算得好行]了)?`, money("total")),
  pattern(`${SUM}(?:整|打包|[给就]?${HIM}算了)`, money("total")),
  pattern(String.raw`(?<!${ONE}\s*)${LESS}\s*${SUM}`, money("less")),
  pattern("零头(?:抹掉?|不要|不收|算|免|去掉?)了?", says({ kind: "unknown" })),
  pattern("不[要收算][他她]的?钱|不算钱|免单", says({ kind: "rate", value: 0 })),
  // 5块的那种胸牌
  pattern(`${SUM}的?(?:那|这)[种款]`, money("price")),
  // 按85收 may be said of all.
  pattern(`按${SUM}收`, money("asked")),
  pattern(`按${SUM}${END}`, money("price")),
  pattern(`${ONE}\\s*(?:${LESS}|少)\\s*${SUM}`, money("less each")),
  pattern(`${ONE}\\s*(?:多收|加收?|贵)${HIM}\\s*${SUM}`, money("less each", -1)),
  // 便宜一毛一个, 便宜一块一盒
  pattern(
    `${LESS}\\s*((?:${WRITTEN_NUMBER}块)?${DIGIT}[毛角]|${WRITTEN_NUMBER}块${DIGIT}(?=一)|${WRITTEN_NUMBER})\\s*${YUAN}?\\s*${ONE}`,
    money("less each"),
  ),
  // 单价谈到4块, 一张收他8毛, 算3块8一张
  pattern(`(?:单价|价格|价钱)(?:改[成为]?|[改谈给做压降]到|谈成|按|算|是)?\\s*${SUM}`, money("price")),
  pattern(`${ONE}\\s*[就只]?[收算按给]${HIM}\\s*${SUM}`, money("price")),
  pattern(`[收算按给]${HIM}\\s*${AMOUNT}\\s*${YUAN}?\\s*(?:[一每]|/)[${UNITS}米平]`, money("price")),
  // 海报20张一共250; 一共18块 may be said of boards.
  pattern(`(?:一共|总共|共|合计)\\s*${SUM}${END}(?<!\\d块|(?<!${SO_MANY}.*)块)`, money("total")),
  // 付了200还欠240
  pattern(String.raw`[付收]了\s*${SUM}[\s,]*(?:还[欠差剩]|[欠差剩])\s*${SUM}`, money("paid")),
  pattern(`收了${HIM}\\s*${SUM}`, money("paid")),
  // 现金付清, 微信收了, 已经付了
  pattern(`(?:用|走)?${MEANS}(?:已经|都)?${PAID}[了过的]*()${END}`, money("paid")),
  pattern(`(?:钱?已经|钱?都|钱)?${PAID}了()${END}`, money("paid")),
  pattern(`${PAID}了?的?()${MEANS}${END}`, money("paid")),
  pattern(`${MEANS}(?:付了?|收了?)?\\s*${SUM}`, money("paid")),
  // 剩下月底结
  pattern("(?:剩下|剩余|其余|尾款|余款)的?[^,。;\\s]{0,8}()[结付给收补]清?", money("paid")),
];

const CHEAPER = `(?<=${SO_MANY}.*)(?:给|老客户|熟人|老顾客|能不能|能|可以)*(?:便宜|优惠|少算|打)[一个]?[点些折](?![到算\\d])[吗不么]?`;

const ORDER_WORDS: readonly Recogniser[] = [
  // 再多印500
  pattern(`[多添加][印打做要来](?=${NUMBER}(?:$|[\\s,。]))`, says({ kind: "link", link: "more" })),
  pattern("(?:抬头|单位)(?:[是写填开]|改成|换成)|客户[写填]", says({ kind: "deed", deed: "change" })),
  ...FILLERS.map((words) => pattern(words, says({ kind: "filler" }))),
  ...COUNTS,
  ...MONEY,
  // 名片5盒，老客户便宜点 tells not by how much, unless a price comes behind it.
  pattern(`${CHEAPER}(?=.*${SUM}${END})`, says({ kind: "filler" })),
  pattern(CHEAPER, says({ kind: "unknown" })),
  // 满100减10 is for the user to work out.
  pattern(`满${NUMBER}${YUAN}?[减送]${NUMBER}${YUAN}?`, says({ kind: "unknown" })),
  // 名片 张三2盒 李四3盒, 海报 一楼3张 二楼2张
  pattern(
    `(?:张三|李四|王五|赵六|[\\d一二三四五六七八九十]+(?:楼|班|年级|单元|等奖|车间))(?=的|\\s*要?\\s*${NUMBER}\\s*[${UNITS}])`,
    says({ kind: "unknown" }),
  ),
  // 客人取走五个文件袋: what somebody takes is theirs to pay.
  pattern(
    `[又再先]?(?:[拿取领叫要订定]走?了?|[做印打]了)(?=[^,。;\\s]{0,8}${NUMBER}\\s*[${UNITS}])`,
    says({ kind: "deed", deed: "make" }),
  ),
  pattern(
    `(?:补|拍)(?=个|${NUMBER}\\s*[${UNITS}])|整一?[个套张](?=[^月年天店体])`,
    says({ kind: "deed", deed: "make" }),
  ),
  pattern(`(?<=${BUYERS}[^,。;]{0,3})买了?(?=${NUMBER}\\s*[${UNITS}])`, says({ kind: "deed", deed: "make" })),
  // 扫描15张发邮箱, 拷到他自己的U盘
  pattern(`发到?(?:我|他|客户)?的?${PLACES}[上里]?`, says({ kind: "unknown" })),
  pattern("(?:拷|存|传|导)贝?[到进在给]?[^,。;\\s]{0,6}(?:u盘|优盘|硬盘|手机|电脑)里?", says({ kind: "unknown" })),
  // 不要彩的
  ...(
    [
      ["colour", "彩(?:色|打|印)?", "黑白"],
      ["colour", "黑白?", "彩色"],
      ["sides", "双面", "单面"],
    ] as const
  ).map(([trait, source, value]) =>
    pattern(`(?:不要|不用|别)[打印用]?${source}[的了]*(?=[,\\s]|$)`, says({ kind: "trait", trait, value })),
  ),
  // 一套图十二张
  pattern("(?<=[套张份的])图(?![纸文书片章册案])", says({ kind: "goods", word: "图纸" })),
  // 要叠, 不装订
  pattern("叠好?(?![图加放])", says({ kind: "goods", word: "叠图" })),
  pattern(
    `(?:不用|不要|不需要|无需|别|不|免)(?=${ORDER_CRAFT_WORDS.join("|")}|叠|塑封|设计|排版)`,
    says({ kind: "link", link: "not" }),
  ),
  pattern("(?:不对){2,}", says({ kind: "deed", deed: "change" })),
  pattern("(?:太|嫌|有点|有些)贵了?|打[个点]折", says({ kind: "deed", deed: "lower" })),
  // 锦旗一面，写医德高尚
  pattern(
    '(?:(?:内容|上[面头])(?:是|写上?|印上?|为|改成)|写上?(?![真\\d])|印上)\\s*(?!\\S+\\d[个张盒本套面条](?:[、,。]|$))([^\\s,。;"“]{2,40})',
    ([, value = ""]) => ({ kind: "wording", value }),
  ),
  // 菜单过个塑
  pattern("([过塑覆压打裱包锁])(?:一下|[个下了])(塑|胶|膜|孔|扣|板|边|痕)", ([, work = "", on = ""]) => ({
    kind: "goods",
    word: work + on,
  })),
  // 有5张不过了
  pattern(
    "不[过打弄搞塑晒订覆裱刻喷]了|拿掉|撤了|撤掉|划掉|先(?:别|不)[开做印弄下]了?",
    says({ kind: "deed", deed: "remove" }),
  ),
  pattern("(?:推|挪|延|拖|加长|延长|加宽|放大|缩短|记|算|挂|写|开)到", says({ kind: "deed", deed: "change" })),
  pattern("先?(?:挂(?:着|上)(?=[吧了,。\\s]*$)|[挂记]账上?)", says({ kind: "deed", deed: "owe" })),
  // 数漏了, 客户改尺寸了
  pattern(
    "[数搞弄看说记写报听量算][错漏少多]了|改了?(?:尺寸|数量|规格|颜色|时间)了",
    says({ kind: "deed", deed: "change" }),
  ),
];

const NUMBERING = String.raw`(?<=^|[\s:,;。])\d{1,2}[、.)](?=[^\d\s,、])`;
/** 1、海报10张 2、名片2盒; but 海报1、名片2 tells how many. */
const NUMBERED = new RegExp(String.raw`(?:^|[\s:,;。])1[、.)][^\d,、]+${NUMBER}\s*[${UNITS}米].*[\s,;。]2[、.)]`, "s");
const numbering = pattern(NUMBERING, says({ kind: "link", link: "next" }));

/** 李姐面馆买了20本台历 */
const buying = pattern(`买走?了?(?=${NUMBER}\\s*[${UNITS}])|拿货`, says({ kind: "deed", deed: "make" }));

/** 王建国拿的 */
const taken = pattern(
  "来?(?:拿|要|订|定|买|做|印|打|弄|叫|喊)走?的(?:单子?|活)?(?=[\\s,。]|$)",
  says({ kind: "filler" }),
);

/** Behind a draft of flags 一面 is one of them, and on no side. */
const flags = pattern(`${NUMBER}面(?![的都印打])`, ([, count]) => ({
  kind: "count",
  value: figure(count),
  unit: "面",
}));

/** The sentence as one that orders something, or changes the draft of these lines. */
export function readAsOrder({ typed, shop, customerName }: Sentence, lines: readonly Goods[] = []): Sentence {
  const words = [
    ...(lines.some(({ name }) => name.includes("旗")) ? [flags] : []),
    ...ORDER_WORDS,
    ...(customerName ? [buying, taken] : []),
    ...(NUMBERED.test(plainText(typed)) ? [numbering] : []),
  ];
  return readSentence(typed, shop, undefined, words);
}
