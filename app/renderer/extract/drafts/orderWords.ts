import { roundMoney } from "../../core/basics/numbers";
import { readNumeral, WRITTEN_NUMBER } from "../../core/basics/numerals";
import { NUMBERED } from "../../core/reading/customers";
import { COUNTED, LINE, NUMBER, pattern, UNITS, YUAN } from "../../core/reading/figures";
import { PREPAID_WORDS } from "../../core/reading/payMethodText";
import type { Meaning, PieceOf, Recogniser } from "../../core/reading/pieces";
import type { Goods } from "../../core/reading/priceList";
import { readSentence, type Sentence } from "../../core/reading/readSentence";
import { knownWords } from "../../core/reading/words";
import { ORDER_CRAFT_WORDS } from "../../core/reading/words.data";
import { MEMBERS } from "./groups";

// What words and figures mean beside goods that are ordered: elsewhere 收400 is money that came in.

type Parts = readonly (string | undefined)[];
const says = (meaning: Meaning) => (): Meaning => meaning;
const figure = (text = "") => readNumeral(text) ?? Number.NaN;
const END = String.raw`(?=[\s,。;]|$)`;
const CRAFT = `(?:${ORDER_CRAFT_WORDS.join("|")}|叠图?|塑封|设计|排版|安装)`;

// --- who wants it, and how that came: 刚才有个大姐打电话来说

const PEOPLE =
  "(?:客人|客户|散客|顾客|学生|同学|老师|家长|阿[姨婆公]|[婆爷奶]{2}|嬢嬢|大[爷妈姐叔哥]|小伙子?|小年轻|(?:[小老]?(?:夫妻|两口子)|情侣|新人)(?!.*(?:[每各一]人|人手))|姑娘|小朋友|老头|老人|师傅|先生|女士|美女|帅哥|熟人|人家|对方|老板娘?|他们?|她们?|(?<=[个位])[男女]的(?=[来过要想说进])|(?<=[个位有])人)";
const CHANNEL =
  "(?:打?了?个?电话(?:过?来)?|(?:邮箱|qq|手机|微信|群)(?!壳)[上里]?(?:[发传](?:过?来)?)?的?|[发传]了?个?(?:[你您我]的?)?(?:邮箱|qq|手机|微信|群|信息|消息)[上里]?(?:过?来)?了?)";
const SAYING = "(?:(?:说|讲)(?![好定妥])(?:一声|一下|了)?|改口|改主意了?|还?想(?=[加要再做]))";
const WHEN = `(?:刚才|刚刚?|又|后来|现在|有|来了?|过来|进来|店里|门口|那边|[老新小](?=总|${PEOPLE})|[一两三几]?[个位对](?!.*(?:[每各一]人|人手)))`;

const UNTIL = `(?:(?:${WRITTEN_NUMBER}|半)\\s*(?:天|个?(?:周|星期|礼拜)(?![一二三四五六日天])|个?月(?![底\\d]))|(?:\\d+月)?\\d+[号日]|下*[本这]?个?(?:周|星期|礼拜)[一二三四五六日天]|月底|[今明后]天)`;
/** How long a quote holds: 有效期7天, 下周三前有效. */
export const VALIDITY = `有效期?[是为到至:：\\s]*${UNTIL}|${UNTIL}[之以]?[前内]?都?有效`;

const BROUGHT = `[^,。;\\s\\d]{0,6}?${WRITTEN_NUMBER}[张页份本][^,。;\\s\\d]{1,6}来(?:扫描|${CRAFT})(?!\\s*${WRITTEN_NUMBER})`;

const OWN_ORDER = `[说想来]?[要拿订做印打照复][^,。;\\s\\d]{1,6}?${NUMBER}[${UNITS}]`;

const TALK = [
  `${WHEN}*(?:${PEOPLE}|${CHANNEL}|${SAYING})(?:${PEOPLE}|${CHANNEL}|${SAYING}|${WHEN})*|刚才|刚刚?`,
  // 水晶字“诚信”，一个字30公分
  `[一每]个字(?:(?=\\s*${NUMBER}(?:公分|厘米|cm|米))|[算是]?一个)`,
  // 正本里有12页彩色，副本全黑白
  "(?<=页.*)副本(?=[都全是]+部?黑)",
  // 网吧价格表，A3，四张 is no quote.
  `(?<=[\\u4e00-\\u9fa5]{2})价[格目]表(?=[\\s,].*${NUMBER}张)`,
  // 开业一套：胸牌35个; 散客一笔：信封两百个; 他爹过八十大寿
  `一[套批笔](?=:)|过?${NUMBER}(?:大寿|岁生?日?)`,
  // 开成一单
  "[开做合并拼记写算]{0,2}[成到在]?一单(?![页面价据])",
  // 备注走顺丰 goes into the order's remark.
  "备注(?:一下|上|写上?|里写|是)?[:\\s]*[^\\s,。;]+",
  // A quote's own field.
  VALIDITY,
  "补[记录登上]一?下?|(?<=补[记录登上][^,。;]*)一单|还?没(?:来得及)?(?:开单?|[记录]单?)(?=[^。;]*补)|[漏忘]记?[记录开]了(?:[一两]?[张个]?单子?)?",
  // 做一份5000元以内的报价 orders no copy of anything.
  "一?[份张个](?=[^,。;]{0,10}报价)|(?<=报价单?[来开出写做弄拟]*)一?[份张]",
  // 他们要走付款流程
  "走[^,。;\\s]{0,4}流程",
  // 明天第一节课之前要
  `第${NUMBER}[节堂场轮期次][课会]?`,
  // 客人带了U盘来, 拿U盘来打的 and 把照片过塑 order none, and 一本一本包好 no more of them.
  `[带拿送发](?!${BROUGHT})[^,。;\\s\\d]{0,8}过?来了?(?:${END}|(?=扫描|${CRAFT})|[打印复洗][打印]?[的了]*${END})|把[^,。;\\s\\d一二两三四五六七八九十]{1,8}(?=${CRAFT})|一([${UNITS}])一\\1`,
  // 拿六张照片来过塑: what is worked on is no thing of its own, but as many.
  `(?<=[带拿送发](?=${BROUGHT})[^,。;\\s\\d]{0,6}?${WRITTEN_NUMBER}[张页份本])[^,。;\\s\\d]{1,6}来`,
  "(?:自己?)?[带拿送]来?[了着]?(?:一?个)?(?:u盘|优盘|硬盘|手机)来?了?(?=[\\s,。;打彩黑])",
  "([算问看数说想])一\\1|[初高大][一二三四](?=\\d)|一?[大清]早|一早(?=[就来取拿要送])",
  `${NUMBER}家[都各自]*分开[开算]?|[开分]${NUMBER}张单子?`,
  // 先别开，客户说再想想
  "(?:再|先)?(?:看看|想一?想|考虑(?:考虑|一下)?|商量(?:商量|一下)?)(?:再说|看)?",
  // 能不能给我做两盒, 周五前能好吗, 来得及吧: politeness, and no question about the books.
  "(?:能不能|可不可以|能否|可否)(?=[给帮做印打来弄便优少今明后周拿取])",
  `(?:行不行|好不好|成不成|可不可以)(?=[\\s,。?!]|$)|(?:能|可以|来得及|赶得[上及出]|行)[给做取拿好印出弄到完]*[吗吧不嘛么](?=[\\s,。?!]|$)`,
  // 打印了15张, 取走了五个文件袋: what is done is still to be paid.
  `(?<=不[要用]?${CRAFT})了|[做印打弄]完了?(?=[^\\s,。;?])|了(?=[^,。;\\s]{0,8}${NUMBER}\\s*[${UNITS}])|[才就也都](?:够|行|好|可以|成)了?|(?:赶不[及上出]|来不及)就?|不(?:着?急|赶)${END}|(?:[跟和按照]?(?:上[次回]|以前|之前|原来)的?)?一个价`,
  // 印一批宣传单，再做几张海报 tells no number.
  `一[批些]|(?<=[要来做印打拿这那]|[来多]了)几[${UNITS}](?=[^,。?;\\s])`,
  // 两盒不够，再加三盒; 分两批，先要40本
  `(?:${NUMBER}[${UNITS}米])?(?:怕|可能|好像|有点|还)*(?:不够|太[少多]|用不[完了])[用分发摆的了]*${END}`,
  `分${NUMBER}[批次趟回][交取拿做印送来]?(?:[,\\s]*每[批次趟回][交取拿做印送来]?${NUMBER}[${UNITS}]?${END})?`,
  // 海报一张多少钱，给我来四张
  `一[${UNITS}](?=(?:多少钱|什么价|怎么卖).*${NUMBER}[${UNITS}])`,
  // 100本，多少钱一本
  `(?<=钱)一[${UNITS}]`,
  // 3份，每份30页，一共90页
  `(?<=[每一]份${NUMBER}页[,\\s]*)(?:一共|总共|合计|共)${NUMBER}页`,
  // 胸牌100个，比上次多20个
  `比(?:上[次回批]|去年|以前|之前|原来|平时)(?:要|还|又)?[多少]了?${NUMBER}[${UNITS}]`,
  // 再加五本，一个孩子都不能落下
  "一[个位][^,。;\\s\\d]{0,4}[都也]不能?[少落漏缺]下?",
  // 先记着，海报3张 puts nothing on account.
  "(?<![^\\s,。;])先?记[着上](?=[,\\s])",
  // 两个客人，一个要名片两盒，一个要海报三张
  `另?一[个位](?=${OWN_ORDER})(?:(?=.+一[个位]${OWN_ORDER})|(?<=一[个位]${OWN_ORDER}.+))`,
  // 我刚数了一遍
  "[数点看查算对量][了过]?一遍|[忘漏]了?说了?",
  // 海报10张，别的不动; 记他账上, 王建国拿的
  "(?:别的|其[他它余]的?|剩下的?)?(?:都|全|先)?(?:不[动变改]|不用[动改]|照旧)了?|(?:别的|其[他它余]的?)一样|暂时|目前|[数用]?量(?:比较|挺|很)?[大多](?![小一])",
  `(?:[账帐]上|名下|头上)(?:吧|就行)?|算在?一起|(?<=^|[\\s,。;])[和跟与][^\\s,。;\\d一二两三四五六七八九十]{1,6}一[起块]儿?[开算记]|一块儿|[转逛]了一圈|一道(?=[记算结])|一起[算结]|等一?[下等]|对了|再给(?!\\s*${NUMBER})`,
  `来?(?:拿|要|订|定|买|做|印|打|弄|叫|喊)走?的(?:单子?|活)?${END}`,
  // 其中彩色20页，其余黑白 tells of the plain ones, and 身份证正反面印在一张A4上 of no number.
  "(?:其[余他它]|剩下|后[面边头]|别)的?[都是打印]*(?:黑白|单面)",
  "(?:正反两?面)?(?:都)?(?:复印|打印|印|打|放)?(?:[在到]一(?:张|面|页)(?:a4)?纸?|一张(?:a4)?纸)上|一张(?:a4)?纸?上[复打]?印正反两?面",
  // 五套，一套A1蓝图22张
  `(?<=[,。;\\s])一[套份](?=a\\d[^,。;\\d]*${NUMBER}[张页])`,
  // 三个文件，10页、6页、22页 are 38 in all; of 三本，分别80页、120页 each is bound on its own.
  `${NUMBER}(?:个|份(?=[^。;]*\\d页[、,和]\\d+页))(?:文件|文档|图片|表格|附件)(?=[^。;]*\\d页)`,
  // 资料100页，只打前面20页
  `${NUMBER}[${UNITS}](?=[^。;]{0,6}只[要需打印复]+[^,。;\\d]{0,4}${NUMBER}[${UNITS}])`,
  // 叠图，每一张都要叠 folds them once. 老关系了, 我数过了 and 怕孩子弄湿了 order nothing.
  `(?<=叠图.*)(?:每一?[${UNITS}])?[都要得]*叠好?(?![图加放])|老(?:关系|客户|主顾|顾客|朋友|熟人)了${END}|(?:别|不要)忘(?:了|记)?|我?[数点量]过?了|怕(?:(?!${CRAFT}|[要今明后周多加换做一二两三四五六七八九十])[^,。;\\s\\d]){2,12}${END}`,
  // KT板太薄，换成雪弗板
  `[^,。;\\s\\d]{2,8}太[薄厚软硬滑脆短长小大贵暗][了啦]?(?=[,\\s]+[就想要]*换)`,
  // 照片全换掉，电话也换了: what is new in the file
  `(?<=[,。;\\s])[^,。;\\s\\d]{2,6}[全都也]+[要得]?[换改删][掉过了]+${END}`,
  `${CRAFT}(?:的?话)?[由让就都]?[他她们客户人]*(?:自己|自个儿?|自理|不[用要归][我咱店弄做管搞])[^,。;\\s]{0,4}|自己[^,。;\\s]{0,3}${CRAFT}`,
  // 张三、李四的名片各2盒
  `${NUMBERED}(?=[、和跟与])|(?<=[、和跟与])${NUMBERED}(?![毛块元角分折联十百千万])`,
].map((said) => pattern(said, says({ kind: "filler" })));

// --- how many

/** 1-200页, 目录里1到18号, 门牌101到112 */
function readRange([, first = "", last = "", unit = "个"]: Parts): Meaning | undefined {
  const value = figure(last) - figure(first) + 1;
  return value > 1 ? { kind: "count", value, unit: unit === "号" ? "张" : unit } : undefined;
}
const TO = "\\s*(?:到|至|-|~)\\s*";
const readBareSize = ([, width, height]: Parts): Meaning => ({
  kind: "size",
  sides: [figure(width) / 100, figure(height) / 100],
});
const SIDE = "(\\d{2,3}|[一二三四五六七八九]十|一百[一二三四五六七八九]?)";

/** For each of whom or which there is the same: 六个班，每班5本. */
const GROUPS = `(?:[个位名])?(${MEMBERS}|班级?|(?<=个)年级|小?组|支?队伍?|桌|户|家(?:[门分]?店|公司|单位)?|部门|科室|楼?层|单元|栋|包[间厢房]|间|种)(?![牌签卡布])`;
/** 两个车间，每个车间30个工人: whatever is counted or listed and then told of each. */
const NOUN = `(?<noun>(?![${UNITS}米平天年月周人次要做印打一二两三四五六七八九十])[^的\\s,、。;\\d]{1,4})`;
const MEASURE = "[个位名条家栋间层]";
const SOME = `${NUMBER}${MEASURE}?(?![${UNITS}米公厘])[^\\s,、。;“"\\d]{0,3}?`;
const LISTED = "(?!每|[\\d一二两三四五六七八九十]+[个位名条家])[^\\s,、。;]{1,4}?";
const EACH = `(?:每${MEASURE}?|一${MEASURE})`;
const OF_EACH = `(?:(?=各|[^。;]*${EACH}\\k<noun>)|(?<=${EACH}\\k<noun>.+))`;
const EACH_PERSON = `(?:[每一][个位名]?(?:${MEMBERS})|人手|人均)`;
/** Of goods there are so many themselves. */
const groups = (value: number, noun = "", of = noun): Meaning | undefined =>
  value < 2 || [0, 1, 2].some((at) => knownWords(noun, at)?.meaning.kind === "goods")
    ? undefined
    : { kind: "groups", value, of };

const SIDES = "前后|左右|两[边侧头]";
const PARTY = "[甲乙丙]方|业主|监理|总包|分包|施工方|设计方|客户|我们|财务|档案室";

/** As large as what was told before. */
export const SAME_SIZE = "(?:同样?|一样)的?(?:尺寸|大小?)|(?:尺寸|大小)[也都]?(?:一样|相同|同上)";

const COUNTS: readonly Recogniser[] = [
  pattern(
    `(?:(?:(?!人)(?:${MEMBERS}))?[每一]${GROUPS}|人手|人均)(?=[^,。;\\s]{0,6}${NUMBER}\\s*(?:[${UNITS}]|${GROUPS})|[再都]?[配发送带加做]个)`,
    says({ kind: "link", link: "per" }),
  ),
  pattern(
    `${EACH}${NOUN}(?:(?<=(?:${SOME}|\\k<noun>[、,]${LISTED})\\k<noun>.+)|(?=.*${SOME}\\k<noun>))`,
    ([, noun]) => groups(2, noun) && { kind: "link", link: "per" },
  ),
  pattern(`各[再都]?[多加](?=${NUMBER}[${UNITS}](?:备用)?${END})`, () => ({ kind: "filler" })),
  // 每个配一根挂绳; 三张扫完，每张再出一份蓝图; 80箱货，一箱贴两张
  pattern(
    `(?:每[${UNITS}](?:[^,。;\\d]{0,3}里[面头边]?)?|各|一([${UNITS}])(?<=${NUMBER}\\1.*[,\\s]一.))(?=[要得都]?(?:再?[配带加装放附夹送贴塞插套]|再[^,。;\\d]{1,4}?)(?:一|${NUMBER})\\s*[${UNITS}])`,
    says({ kind: "link", link: "per" }),
  ),
  pattern(`${SOME}${NOUN}${OF_EACH}`, ([, value, noun]) => groups(figure(value), noun)),
  // 内科、外科、儿科三个科，每科15个
  pattern(
    `(?<![^\\s,。;])${LISTED}(?<noun>[组家]|(?![${UNITS}人])[\\u4e00-\\u9fa5])(?:[、,和]+${LISTED}\\k<noun>)+(?:[这共]*${NUMBER}${MEASURE}?\\k<noun>)?(?!、)${OF_EACH}`,
    ([all = "", noun]) => groups(all.split(/[、,和]+/).length, noun),
  ),
  // 桌牌：族长、书记、会计，一人一个
  pattern(
    "(?<![^\\s,。;:])[^\\s,、。;:\\d]{1,6}(?:、[^\\s,、。;:\\d]{1,6})+(?=[\\s,]*[每一]人[一两])",
    ([all = ""]) => {
      const names = all.split("、");
      return names.some((name) => !groups(2, name)) ? undefined : groups(names.length, "", "人");
    },
  ),
  pattern(`(?:一家|全[班校厂体]|[班校厂]里)?(?:${NUMBER}|([俩仨]))${GROUPS}`, ([, value, few, of]) =>
    groups(few ? "俩仨".indexOf(few) + 2 : figure(value), of),
  ),
  pattern(`(?<=[每一][辆台部]车?)(?:${SIDES})各?`, says({ kind: "filler" })),
  pattern(
    "(?:甲乙|供需|买卖|男女|我们)?双方|(?:左右|前后|上下|里外|内外|正反|正副本|两[边侧头旁])(?=[两边侧头]*各)|楼上楼下",
    says({ kind: "groups", value: 2, of: "方" }),
  ),
  pattern("爹妈|爸妈|父母|情侣|[小老]?(?:夫妻俩?|两口子?)", says({ kind: "groups", value: 2, of: "人" })),
  // 一天发500张，发三天
  pattern(`[每一]天(?=[^,。;\\d]{0,3}${NUMBER}[${UNITS}].*${NUMBER}天)`, says({ kind: "link", link: "per" })),
  pattern(`[发印做]?${NUMBER}天(?![之以]?[后内前])(?<=[每一]天.*[${UNITS}].*)`, ([, value]) =>
    groups(figure(value), "", "天"),
  ),
  // 二楼八间，三楼九间，一间一块: of which floor they are matters to none.
  pattern(`第?${NUMBER}楼(?=有?${NUMBER}(?:间|户|家))`, says({ kind: "filler" })),
  // 三台车，每辆前后各一张
  pattern(`${NUMBER}[台辆部][^\\s,。;\\d]{0,3}?车(?=.*(?:[每一][辆台部]|各))(?:(?=.*(${SIDES}))|)`, ([, value, both]) =>
    groups(figure(value) * (both ? 2 : 1), "", "台车辆车部车"),
  ),
  pattern("[每一][辆台部]车?(?<=车.*)", says({ kind: "link", link: "per" })),
  // 甲方乙方监理各一份
  pattern(`(?:(?:${PARTY})[、和跟,]?){2,}(?=都?各)`, ([all = ""]) =>
    groups((all.match(new RegExp(PARTY, "g")) ?? []).length, "", "方"),
  ),
  pattern("冠亚季军|老中青", says({ kind: "groups", value: 3, of: "方" })),
  // 一到三楼, 1单元到4单元
  pattern(`${NUMBER}(?:楼|单元|栋)?${TO}${NUMBER}(楼|层|班|年级|单元|栋)`, ([, first, last, of]) =>
    groups(figure(last) - figure(first) + 1, of),
  ),
  // 每人一张: 25个小孩, 学生25个 and 工程部9人 are people.
  pattern(
    `(?:${NUMBER}[个位名](?![人没不])([^\\s,、。;\\d印做打要订晒发送拿用每一来也都]{1,4})|(${MEMBERS}|[^\\s,、。;\\d]{2}部)[有共]*${NUMBER}[个位名人])(?=[\\s,、。;每一来也都]|$)(?:(?=.*${EACH_PERSON})|(?<=${EACH_PERSON}.*))`,
    ([, value, noun = "", whose = "人", other = value]) =>
      groups(figure(other), noun, /部$/.test(whose) ? "人" : whose),
  ),
  // 胸牌也要一样多: as many as of what was told before.
  pattern(
    "(?:数量)?[也都]?(?:要|做|印|是)?(?:一样|同样|这么|那么)的?(?:多|数量)|数量[也都]?(?:一样|相同)",
    says({ kind: "rate", value: 100 }),
  ),
  // 三折页要它的一半
  pattern("[它他]们?的(?=一半)", says({ kind: "filler" })),
  // 户内的同尺寸一块
  pattern(SAME_SIZE, says({ kind: "filler" })),
  // 尺寸客户还没发我
  pattern(
    "(?:尺寸|大小|内容|文件|稿子)[^,。;\\s]{0,8}(?:[没未][有来]?得?及?|明天|回头|晚点|等[会下]|待会儿?)(?:告诉|说|定|量|发|给|写|报|传)[^,。;\\s]{0,4}",
    says({ kind: "filler" }),
  ),
  // 多少本他还没说, 数量还没定下来: so many as nobody knows.
  pattern(
    "(?:具体)?[要做]?(?:多少|几|数量)[^,。;\\s]{0,8}(?:[没未不]有?|明天|回头|晚点|等[会下]|待会儿?|还?[在再])(?:告诉|说|定|想|确定|知道|报|商量)[^,。;\\s]{0,4}",
    says({ kind: "count", value: 0, unit: "个" }),
  ),
  // 七十来页, 二十多张: nobody has counted them yet.
  pattern(`${NUMBER}[来多几](?!块)([${UNITS}])(?!钱)`, ([, , unit = ""]) => ({ kind: "count", value: 0, unit })),
  // KT板80 120 两块, 六十九十的
  pattern(`${SIDE}\\s?${SIDE}(?=的|\\s?${NUMBER}[块张面])(?<=\\d\\s\\d+|[十百].+)`, readBareSize),
  // 标签5 8的五百张
  pattern(`(\\d)\\s(\\d)(?=的\\s?${NUMBER}[张个枚片])`, readBareSize),
  // 120的那种易拉宝, 用120那种, 加宽到80
  pattern(
    `${SIDE}的?[那这][种款]|(?:[加放改]宽|宽度?[改加])[到成为]*${SIDE}(?:公分|厘米|cm)?`,
    ([, kind, width = kind]) => ({ kind: "length", value: figure(width) / 100, isWidth: true }),
  ),
  pattern(`从?第?(\\d+)[页张]?[打印]*${TO}第?(\\d+)(页|张|号(?![之前要取交送]))`, readRange),
  pattern(`从?第${NUMBER}页?[打印]*${TO}第?${NUMBER}(页)`, readRange),
  // 101到108每间一块 is for each of eight.
  pattern(`从?(\\d{3,4})号?${TO}(\\d{3,4})号?(?=房?间?[每一]([间户家室]))`, ([, first, last, of]) =>
    groups(figure(last) - figure(first) + 1, "", of),
  ),
  pattern(`从?(\\d{3,4})号?${TO}(\\d{3,4})号?(?!\\s*[${UNITS}米元块\\d])`, readRange),
  // 门牌201、202、203
  pattern(`(?<!\\d)[1-9]\\d{2,3}(?:[、和][1-9]\\d{2,3})+(?!\\s*[${UNITS}米元块\\d])`, ([all = ""]) => ({
    kind: "count",
    value: all.split(/[、和]/).length,
    unit: "个",
  })),
  pattern(
    `(?<!(?:[分别各本份套][是有,]?|页[、,和加]))${NUMBER}页(?:[、,和加]${NUMBER}页)+(?![彩黑双单、和纸])`,
    ([all = ""]) => ({
      kind: "count",
      value: all.split(/[、,和加]/).reduce((sum, pages) => sum + figure(pages.replace("页", "")), 0),
      unit: "页",
    }),
  ),
  // 第3页和第7页各打20份
  pattern(`第${NUMBER}页(?:[、,和及]+第?${NUMBER}页?)+`, ([all = ""]) => ({
    kind: "count",
    value: all.split(/[、,和及]+/).length,
    unit: "页",
  })),
  // 第一页彩色, 前两页彩打: some of all pages.
  pattern(`(第|前|头|最?后)[面边头]?的?${NUMBER}[页张](?=[^,。;\\s]{0,3}[彩黑])`, ([, place, count]) => ({
    kind: "count",
    value: place === "第" ? 1 : figure(count),
    unit: "页",
  })),
  // 印一令纸
  pattern(`(?<=[打印复][印了]?)${NUMBER}令纸?`, ([, reams]) => ({
    kind: "count",
    value: figure(reams) * 500,
    unit: "张",
  })),
  // 一面排6页 tells how the sheets look, and 每页一张 nothing.
  pattern("[每一](?:页|面)[打印放]?一张(?:纸)?", says({ kind: "filler" })),
  pattern(
    `[每一][面张页]纸?[上里]?(?:(缩印?|[拼排裁]|放(?=了?${WRITTEN_NUMBER}[页个]))|[打印放])[印放了成]*${NUMBER}([页面个张份])`,
    ([, isPacked, pages, unit = ""]) =>
      // 一张纸打两面 has two sides.
      isPacked || (figure(pages) > 2 && !/[张份]/.test(unit))
        ? { kind: "rate", value: 100 / figure(pages) }
        : undefined,
  ),
  // 四页拼在一张纸上
  pattern(`${NUMBER}[页面](?:[拼排缩并合放]|印(?=[在到]))[印放排]?[在到]?同?一[张面页](?:a4)?纸?上?`, ([, pages]) => ({
    kind: "rate",
    value: 100 / figure(pages),
  })),
  // 打四遍, 复三沓, 证件照两版
  pattern(`(?<![改说讲问催跑数点看查算核对听]了?)${NUMBER}(?:[遍沓摞]|(?<!第.*)版(?![本面画式]))`, ([, times]) => ({
    kind: "count",
    value: figure(times),
    unit: "份",
  })),
  // 标签300张扎一捆，要4捆
  pattern(
    `${NUMBER}([张个份])[扎捆装]?成?[一每]([捆扎沓摞])[^。;\\d]{0,4}${NUMBER}\\3`,
    ([, each, unit = "", , all]) => ({
      kind: "count",
      value: figure(each) * figure(all),
      unit,
    }),
  ),
  // 标书两套，一套3本 are six.
  pattern(
    `${NUMBER}([套份批箱])[\\s,]*[每一]\\2(?:是|有|各|装)*${NUMBER}([本份册包])`,
    ([, sets, , books, unit = ""]) => ({
      kind: "count",
      value: figure(sets) * figure(books),
      unit,
    }),
  ),
  // 宣传单五千张，先两千五，再两千五: in parts that are no more of them. A1 15张 A2 8张，每张两份 holds for both.
  pattern(`每[张页幅](?=[都各要打印晒做]*${NUMBER}份)`, says({ kind: "link", link: "each" })),
  // 名片x2
  pattern(String.raw`(?<=[\u4e00-\u9fa5]\s?)[x×*]\s*(\d{1,4})(?=[\s,。;]|$)`, ([, count]) => ({
    kind: "count",
    value: figure(count),
    unit: "个",
  })),
];

// --- what it costs

const DIGIT = "[\\d一二两三四五六七八九]";
/** 400, 3块8, 5毛, 两块五毛; but 三十二一块 is the price of one. */
const AMOUNT = `(?!一[样起共下直定点般些算部半口整]|[一二两三四五六七八九十百]*[二两三四五六七八九]一[${UNITS}])((?:${WRITTEN_NUMBER}块)?${DIGIT}[毛角](?:${DIGIT}分?|(?!${DIGIT}))|${WRITTEN_NUMBER}块${DIGIT}(?![${UNITS}\\d])|${WRITTEN_NUMBER}(?!\\s*块${DIGIT}))`;
const SUM = `(?:人家|客[人户]|[你您他她我咱个们])*\\s*${AMOUNT}(?!${COUNTED}|\\s*[层道圈排栋楼]|折[页叠]|联单?|成(?!交)|\\s*${YUAN}?\\s*(?:[一每/]|的?(?:现金|微信|支付宝|转账)?的?[定订押]金))\\s*${YUAN}?`;
const ONE = `[一每](?:[${UNITS}]|平方?米?|米)\\s*`;
const FEE = `(?:运|快递|邮|制版|加急|人工|服务|税|材料|包装|打样|测量|上门|拆除|搬运|手工|送货|配送|停车|过路|跑腿|打包|上楼|出片|${CRAFT})费`;
const LESS = `(?:便宜了?|优惠了?|少收?|减掉?|抹掉?(?!零))`;
const MEANS = "(?:现金|微信|支付宝|刷卡|扫码|(?:对公)?转账|对公)";
/** 取货付款, 到了微信给你, 拿的时候给钱 */
const ON_DELIVERY = "(?:货到|到了|(?:[取拿提见]货?|[收送]货)(?:的时候|时|了|后)?)";
/** 不够的微信付, 剩下的给现金 */
const REST = "(?:不够|剩下?|剩余|其[余他它]|余下|差额?|差多少)的?(?:部分|钱)?";
const BALANCE = `(?:[他她]们?的?)?(?:${PREPAID_WORDS})(?:里[头面边]?|上|中)?的?钱?(?:里[头面边]?)?`;
const PAID = "(?:付清|结清|[收付]讫|付款|收款|[付给]过钱?|付|收|结)";

const ODD_SUM = "零头?[就都]?(?:抹掉?|不要|不收|算|免|去掉?)(?:[他她]们?的)?了?";
const AGREED = "(?:成交|[说谈讲][好定妥]了?)";

type Role = PieceOf<"money">["role"];
/** What is said of a sum, which stands for the blank. */
const SUMS: readonly (readonly [said: string, role: Role, sign?: -1])[] = [
  [`${FEE}(?:一共|总共|另外?|再|还要|[加算收按是])*_`, "fee"],
  // 加急 一共多收20
  [
    `(?:加急[\\s,]*)?(?:一共|总共|总价|整单)?[再都]?(?:[多另]外?[收要算]|额外[收加]|(?<=加急.*|[总共单]价?)多?加)_`,
    "fee",
  ],
  [`(?:另外?|再|多|额外)*[加收算]?_的?${FEE}`, "fee"],
  // 抹个零收400, 原价150收130, 优惠价130, 他只给80
  [
    String.raw`(?:(?:抹[个掉]?零头?|${ODD_SUM}|凑个?整|原价\d+)[\s,]*)?(?:[就只实]*(?:收|给|报|算了?)|(?:优惠|便宜)[价到]|按(?=.+收))_(?:收|好了|得了|行了|算了|就[好行])?`,
    "asked",
  ],
  // 算便宜点，70吧
  [`(?:便宜|优惠|少)一?[点些]儿?[,\\s]*[就收给算]*_吧?${END}`, "asked"],
  // 总价抹到2500, 最后3800成交
  [`(?:总价|总共|一共|整单)?(?:[抹降减压讲砍谈凑杀]价?[到成]|${AGREED}|最低)_(?:给[他她])?`, "asked"],
  [`(?:最[后终])?[按以]?_${AGREED}`, "asked"],
  [`整?_(?:整|打包|全?包(?:干|了|下来?)|[给就他]*算了)`, "total"],
  [`(?:一共|总共|共|合计)_${END}(?<!块)`, "total"],
  // 减两块 may be said of boards.
  [`(?<!${ONE})${LESS}_(?<!(?:减|少)${DIGIT}块)(?!块)`, "less"],
  [`(?:${ONE}|单价)(?:[再都就]|给?(?:[他她您你]们?|人家|客[户人]))*${LESS}_`, "less each"],
  [`${ONE}(?:多收|加收?|贵)_`, "less each", -1],
  // 单价谈到4块, 3盒，售价改成28 (KT板的售价改成85 changes the price list), 一张收他8毛, 5块的那种胸牌
  [`(?:单价|价格|价钱|(?<=[${UNITS}][,\\s]*)[售定]价)(?:改[成为]?|[改谈给做压降]到|谈成|按|算|是)?_`, "price"],
  [`${ONE}(?:[就只都]|给[他她]们?)*[给收算按]+_`, "price"],
  ["_(?<=[元块圆钱毛角])的?[那这][种款个]", "price"],
  [`按_${END}`, "price"],
  // 上次45一张，这次也45
  [`(?<=上[次回].*[一每][${UNITS}].*)这[次回][也还]?[是按算收]*_${END}`, "price"],
  [
    `(?:(?:一共|总共)?${MEANS}?(?:[付收给转]了|先[付收给交转]了?|[再又][付转]|[付收]款)|${MEANS}(?:[付收给转]|扫了?)?|还[欠差剩])_`,
    "paid",
  ],
  // 150给了
  [`_(?:已经?|都|他)*[付给转][过清]?了${END}`, "paid"],
  // 剩下四十拿货的时候给, but 剩下50明天给我 are pieces.
  [`(?:剩下?的?|还有|[尾余]款)_(?=[^,。;\\d]*[给付结](?![我你他她]))`, "paid"],
];

function yuanIn(text: string): number {
  const [, yuan, tenths = "0", hundredths = "0"] =
    /^(.+?)块(.)$/.exec(text) ?? /^(?:(.+)块)?(.)[毛角](.)?/.exec(text) ?? [];
  return tenths === "0"
    ? figure(text)
    : roundMoney(figure(yuan ?? "0") + figure(tenths) / 10 + figure(hundredths) / 100);
}

const MONEY: readonly Recogniser[] = [
  // 手提袋200个，这单卖6块一个
  pattern(`(?<=${NUMBER}[${UNITS}][\\s,]*)(?:这[单次回批])?卖[给他她]*(?=${NUMBER})`, says({ kind: "filler" })),
  // 他还价还到四块一个，依他嘛; 四块一个卖给他, and who comes: 卖鞋的老板娘要印名片
  pattern(
    `(?:[单还讲砍压杀]?价|[还讲谈砍压杀])+[到成](?=${NUMBER}[块元毛角]\\d?\\s*[一每/][${UNITS}])|[依随][他她]们?[嘛吧了]*${END}|(?<=[一每][${UNITS}])卖[给他她们了]*${END}|卖[^,。;\\s\\d]{1,5}?(?:的|那个?|家)(?:${PEOPLE})?(?=[要想来拿印做])`,
    says({ kind: "filler" }),
  ),
  // 说好九十一套
  pattern(`${AGREED}(?=${WRITTEN_NUMBER})`, says({ kind: "filler" })),
  // 单价按六块计，不按六块五
  pattern(`(?<=[\\s,])(?:而?不[是按]|别按)${SUM}[算收计]?${END}`, says({ kind: "filler" })),
  // 本来22一本，给20吧
  pattern(
    `(?:本来|原来|平时|标价|原价|上[次回](?=.+这[次回]))(?:是|要|卖)?${AMOUNT}(?!${COUNTED})${YUAN}?(?:[一每/][${UNITS}])?(?=.*${DIGIT})`,
    says({ kind: "filler" }),
  ),
  // 他出3600我要4000，最后3800成交
  pattern(`[^,。;\\s\\d]{0,4}(?:[出给要喊]|还价|开价|开口)${SUM}(?=.*${AGREED})`, says({ kind: "filler" })),
  ...SUMS.map(([said, role, sign = 1]) =>
    pattern(
      said.replace("_", () => SUM),
      ([all = "", text = ""], rest) => {
        // 收四块KT板 counts boards.
        const isCount = all.endsWith("块") && knownWords(rest, 0)?.meaning.kind === "goods";
        return isCount ? undefined : { kind: "money", role, value: sign * yuanIn(text) };
      },
    ),
  ),
  // 便宜一毛一个, 便宜一块一盒
  pattern(
    `${LESS}((?:${WRITTEN_NUMBER}块)?${DIGIT}[毛角]|${WRITTEN_NUMBER}块${DIGIT}(?=一)|${WRITTEN_NUMBER})${YUAN}?${ONE}`,
    ([, text = ""]) => ({ kind: "money", role: "less each", value: yuanIn(text) }),
  ),
  // 现金付清, 钱已经付过了, 剩下的下次给, 先挂账: how it is paid.
  ...[
    `(?:${REST})?(?:用|走|给的?|付的?是?)*${MEANS}(?:已经|都)?(?:${PAID}|给|转|补)?[了过的钱]*${END}`,
    // 一半现金一半微信, 现金微信各一半
    `一半(?:是|用|付|给)*${MEANS}[付给了]*[\\s,]*另?一半(?:是|用|付|给)*${MEANS}[付给了]*${END}`,
    `${MEANS}[和、,]?${MEANS}各[付给]?了?一半`,
    `(?:钱|[货尾余全]?款|费用|剩下|剩余|其余)的?(?!${SUM})[^,。;\\s\\d]{0,7}[付结收给补欠转][了过清着算]*(?:钱|账)?${END}`,
    `(?:(?:已经?|都)?${PAID}了(?:[钱款]|全款)?|${MEANS}?已经?${PAID}款?)${END}`,
    `(?:回头|下[次回]|改天|过[两几]天|明天(?<!${NUMBER}[${UNITS}][^,。;\\s]{0,4}明天(?=给${END}))|月底)(?:再|才|来|过来|统一|一起|一并|[加用扫]?${MEANS})*[给付结算][清了算]?(?:钱|账)?${END}`,
    "[账帐钱款]?[记挂算][到在](?:下个?月|月底|年底)[^,。;\\s]{0,2}",
    `${ON_DELIVERY}[再就]?${MEANS}?(?:付款?|给|结账?|转)[你您]?(?:钱|账)?${END}`,
    `先?(?:[挂记]账上?|(?:按|走)?月结|挂着|(?<=.{4})记[着上]|(?<=^|[\\s,。;先账钱他她])挂上|赊着?|欠着)${END}`,
    `(?:还|都|尚)?(?:没有?|未|忘了?)[带给付收][够过到]?(?:(?:钱|款)了?|(?<=[元块圆\\d][\\s,]*(?:还|都|尚)?(?:没有?|未).))${END}`,
    "(?:费用|[货余]?款|钱)?[都就先]?[记挂算放写走]在?(?:[他她]们?的?)?[账帐]上",
    // 台历15本，记在晨光账上; behind a draft 记晨光账上 only tells whose it is.
    `(?<=${NUMBER}[${UNITS}][^。;]*[记挂算放写走][在到]?[^,。;\\d]{2,12})[账帐]上`,
    `(?:费用|[货余]?款|钱)?[优先都就]*[从用拿把走]?${BALANCE}[来直接都]*[扣抵付出走划用](?:${NUMBER}${YUAN}?|[^,。;\\s\\d剩其]{0,2})`,
    `[优先都就]*[用扣抵走][掉完]?${BALANCE}(?:${NUMBER}${YUAN}?)?(?=剩|其余|不够|${END})`,
  ].map((how) => pattern(how, says({ kind: "money", role: "paid", value: 0 }))),
  // 按他们的折扣, 还是老价钱
  pattern(
    `(?:还?是?按)?(?:(?:他们?|她们?|咱们?|客户|公司|同行|会员|平时|原来|一直|说好|协议|老|旧|上[次回]|以前|之前)(?:的|那个)?)+(?:折扣|价钱?|价格|优惠)(?![是为]${NUMBER})(?:算|来|给)*|(?:折扣|价钱|价格)老样子|该?给?[他她]?打几折.{0,3}几折`,
    says({ kind: "money", role: "usual", value: 0 }),
  ),
  pattern(
    `(?:[定订押]金)?[付交给收]了?(${DIGIT})成(?:[定订押]金)?|[定订押]金先?[付交给收]?了?一半|一半的?[定订押]金`,
    ([, tenths = "五"]) => ({ kind: "rate", value: figure(tenths) * 10 }),
  ),
  // 给了50找2块 are 48.
  pattern(
    `[付收给]了?${SUM}[,\\s]*找(?:零|回|了|[他她]们?|客人)*${SUM}`,
    ([, given = "", back = ""]): Meaning => ({ kind: "money", role: "paid", value: yuanIn(given) - yuanIn(back) }),
  ),
  // 找他四块
  pattern(`找(?:零|回|了|[他她]们?|客人)+${AMOUNT}${YUAN}?(?:给[他她])?`, says({ kind: "filler" })),
  pattern(
    "(?:不能?|别)[要收算](?:[他她]们?|人家|客[户人])?的?钱|免单|算(?:我们|咱们?|店里)的(?=$|[,，。\\s])",
    says({ kind: "rate", value: 0 }),
  ),
  pattern(`抹[个掉去]?零头?|${ODD_SUM}`, says({ kind: "money", role: "less", value: 0 })),
  pattern(
    "(?:这[单次回])?(?:(?:不|别|不要|不用|不给[他她]?)(?:再|要|用)?(?:打折扣?|算折扣|优惠)了?|(?:没有?|不算|不要)折扣)",
    says({ kind: "rate", value: 100 }),
  ),
];

// --- what is to be done

const WORDS: readonly Recogniser[] = [
  pattern("报一?[份个下]?价(?!格)", says({ kind: "deed", deed: "quote" })),
  // 转了一圈又回来拿了一本
  pattern(`又(?:[回过]?来)?[拿买取领]了?(?=个|${NUMBER}[${UNITS}])`, says({ kind: "link", link: "more" })),
  pattern("[都全]?加(?:起来|在?一起|一块儿?)(?:一共|总共|就|是)*", says({ kind: "link", link: "total" })),
  // A0两张，A1四张，全部蓝图
  pattern("(?:全部?|统统)都?[是要用]?(?=[蓝白黑彩双单]|a\\d)", says({ kind: "link", link: "each" })),
  // 要几盒名片先给开上
  pattern(`[先就]?[给帮]?[他她我咱]?们?开(?:上|出来|了吧|起来)${END}`, says({ kind: "deed", deed: "order" })),
  // 价格先报给她, 把价钱发过去看看
  pattern(
    "(?:价格?|价钱|报价)[先也都再得要]*(?:[给跟]?[他她人家们]*[报发][给过]?[他她人家们去来]*|让[他她人家们]+(?:看|知道))(?:一?下|看看?|[听着])?(?![单\\d])",
    says({ kind: "deed", deed: "quote" }),
  ),
  // 再多印500, 再拿3本台历, 再给我补五个, 还差五个
  pattern(`[短少](?=${NUMBER}\\s*米)`, says({ kind: "deed", deed: "lower" })),
  pattern(`加长(?=${NUMBER}\\s*米)`, says({ kind: "deed", deed: "raise" })),
  pattern(`[多添加][印打做要来](?=${NUMBER}(?:$|[\\s,。]))`, says({ kind: "link", link: "more" })),
  pattern(
    `(?:再(?:给[他她我咱]们?)?(?:[拿取领叫要订定补整加做印配]|[记写]上|打(?!印))?|多备|(?:拿|送|带|发)了?来了?|还[差缺](?!${NUMBER}块))(?=[俩仨]|[^,。;]{0,8}${NUMBER}\\s*[${UNITS}])`,
    says({ kind: "link", link: "more" }),
  ),
  // 客人取走五个文件袋, 打了7张: what somebody has taken or had made is theirs to pay.
  pattern(
    `(?!领[带巾结口导]|订书|抱枕)[又再先来]?(?:[拿取领叫要订定搬抱提补拍整]走?了?|[做印打]了|(?<=${PEOPLE}(?:过?来|[想要,])*|[还又再])买了?|买走了?)(?=个|(?<=了)[${UNITS}]|[^。;\\s]{0,8}${NUMBER}\\s*[${UNITS}])`,
    says({ kind: "deed", deed: "make" }),
  ),
  pattern("(?<=太[薄厚软硬滑脆短长小大贵暗][了啦]?[,\\s]+[就想要]*)换成?", says({ kind: "deed", deed: "make" })),
  // 易拉宝换画面3张 are no stands.
  pattern(
    "(易拉宝|[xl门]?型?展架|灯箱|门头|招牌|宣传栏|广告牌)的?[只就要想]*换[一新个张套的]*画面?",
    ([, frame = ""]) => ({ kind: "goods", word: `${frame}换画面` }),
  ),
  // 门口换块新的亚克力门牌
  pattern(`换一?([个块张面条套])新的?(?=[^,。;\\s\\d]{2})`, ([, unit = ""]) => ({ kind: "count", value: 1, unit })),
  // 海报十二张，四张贴大厅: where some of them go
  pattern(
    `(?<=${NUMBER}[张块个面],[^。;]*)${NUMBER}[张块个面][贴放挂摆][在到]?[^,。;\\s\\d]{2,4}${END}`,
    says({ kind: "unknown" }),
  ),
  pattern(`改[做印要打](?=[^,。;\\d]{1,8}${NUMBER}\\s*[${UNITS}])`, says({ kind: "deed", deed: "make" })),
  pattern("(?:整一?|(?<=[每一]人[再都]?[^,。;\\s]))([个套张面块])(?=[^月年天店体报])", ([, unit = ""]) => ({
    kind: "count",
    value: 1,
    unit,
  })),
  pattern(
    "(?:其[余他它]|剩[下余]|余下|后[面边头])的?[都全是用要打印做]*彩[色打印]*的?",
    says({ kind: "trait", trait: "colour", value: "彩色" }),
  ),
  // 论文110页，彩图15页: no drawings, which come by the sheet.
  pattern(`彩图(?=${NUMBER}页)|(?<=${NUMBER}页)彩图`, says({ kind: "trait", trait: "colour", value: "彩色" })),
  // 不要彩的, 黑白就好
  pattern(`(?:不要|不用|别)[打印用]?(彩|黑|双面)[色打印白的了]*${END}`, ([, not = ""]) =>
    not === "双面"
      ? { kind: "trait", trait: "sides", value: "单面" }
      : { kind: "trait", trait: "colour", value: not === "彩" ? "黑白" : "彩色" },
  ),
  // 打3套图
  pattern(`(?<=${NUMBER}[套张份幅]\\s?)图${END}`, says({ kind: "goods", word: "图纸" })),
  // 封皮纸装上, 论文3本订起来
  pattern(
    "(?:(?<=封皮纸?)[装订]|[装订钉](?=成一?[册本书]|起来))(?:上|起来|一下|好|成一?[册本书])?",
    says({ kind: "goods", word: "装订" }),
  ),
  // 身份证正反面复印到一张纸上
  pattern("(?:正反两?面)?都?[复打]印[在到](?:一|同一)[张面页](?:a4)?纸?上", says({ kind: "goods", word: "复印" })),
  // 要叠, 菜单过个塑; but 装订他自己弄
  pattern("叠好?(?![图加放])", says({ kind: "goods", word: "叠图" })),
  pattern("([过塑覆压打裱包锁])(?:一下|[个下了])(塑|胶|膜|孔|扣|板|边|痕)", ([, work = "", on = ""]) => ({
    kind: "goods",
    word: work + on,
  })),
  pattern(
    `(?:不用|不要|不需要|无需|别|不|免)(?=${CRAFT}|[打复]印(?:$|[\\s,。;]))`,
    says({ kind: "link", link: "not" }),
  ),
  // 锦旗一面，写医德高尚; 横幅15米，热烈祝贺我校百年校庆
  // 要一条欢迎来宾的横幅, too
  pattern(
    "((?:热烈|欢迎|庆祝|祝贺|恭[贺喜])(?:[^\\s,。;]{2,40}?(?=的[^\\s,。;的]{0,3}[幅旗报板架牌匾布贴宝](?:[\\s,。;\\d]|$))|[^\\s,。;]{3,40}))(?<!个大?字)",
    ([, value = ""]) => ({ kind: "wording", value }),
  ),
  pattern(
    `(?:(?:内容|上[面头])(?:是|写上?|印上?|为|改成)(?:的(?:名字|内容|字)是)?|写的是|(?<![手别不要])写上?(?![^\\s,。;]+[账帐]上|真|错|反|漏|的|好|[一二两三四五六七八九十百千万]+[${UNITS}]吧?${END}|\\d|[一张个份]*报价)|印上)\\s*(?!\\S+\\d[个张盒本套面条](?:[、,。;]|$)|\\S*${WRITTEN_NUMBER}个?大?字)((?<=\\s)${LINE}|[^\\s,。;"“)]{2,40})`,
    // 写条幅 wants one.
    ([, value = ""]) => (knownWords(value, 0)?.length === value.length ? undefined : { kind: "wording", value }),
  ),
  // 手机壳两个，印他家小孩照片: what stands on a thing is none of its own.
  pattern(
    `(?<=(?:${WRITTEN_NUMBER}[${UNITS}]|[做要订]个[^\\s,。;]{2,5})[,\\s]*)(?:上[面头])?印上?([^\\s,。;\\d]{0,10}(?:照片?|头像|合影|全家福|图案?))(?=[。;]|$|,(?!${WRITTEN_NUMBER}[张份寸]))`,
    ([, value = ""]) => ({ kind: "wording", value }),
  ),
  pattern("(?:姓名|人名|名字)[分别都是为有写:]*\\s*([^\\s,。;、]{2,4}(?:、[^\\s,。;、]{2,4})+)", ([, value = ""]) => ({
    kind: "wording",
    value,
  })),
  // What changes a draft: 数漏了, 客户改尺寸了, 抬头写…, 有5张不过了, 客户嫌贵.
  pattern(
    "[数搞弄看说记写报听量算打开][错漏少多]了|(?<![打计核结])算了(?=[^\\s,。吧])(?!不[要做印]了)|改了?(?:尺寸|数量|规格|颜色|时间)了|(?:推|挪|延|拖|加长|延长|加宽|放大|缩短|记|算|挂|写|开)到|(?:抬头|单位)(?:[是写填开]|改成|换成)|客户[写填]",
    says({ kind: "deed", deed: "change" }),
  ),
  pattern(
    "不[过打弄搞塑晒订覆裱刻喷]了|别[做印打弄搞]了|拿掉|撤了|撤掉|划掉|先(?:别|不)[开做印弄下]了?|先放一?[放着]|先搁[着下]",
    says({ kind: "deed", deed: "remove" }),
  ),
  pattern(
    `(?:能不能|可不可以|能|可以)?再?(?:便宜|优惠)[一点些]*[吗不么呗吧]?${END}`,
    says({ kind: "deed", deed: "lower" }),
  ),
  pattern(
    `(?:太|嫌|有点|有些)(?:${NUMBER}${YUAN}?(?:一[${UNITS}])?)?贵了?|打[个点]折|再?少[一点些]*钱`,
    says({ kind: "deed", deed: "lower" }),
  ),
  // What no line can tell goes into the wishes.
  ...[
    // 名片 张三2盒 李四3盒, but 张三2盒名片 is his order; 海报 一楼3张 二楼2张
    `${NUMBERED}(?=的?\\s*要?\\s*${NUMBER}\\s*[${UNITS}]${END})`,
    `[\\d一二三四五六七八九十]+(?:楼|班|年级|单元|等奖|车间)(?=的|[做拿买印打订]|要(?!\\s*${NUMBER})|\\s*要?\\s*${NUMBER}\\s*[${UNITS}])`,
    // 印台历，一个要8本，一个要7本
    `一[个位家](?=[要拿订做印]+${NUMBER}\\s*[${UNITS}])`,
    // 他们领导批了才下单
    `[^,。;\\s\\d]{0,6}(?:批|同意|确认|点头|看(?!报价)|审|签|合适|满意|没问题)[^,。;\\s\\d]{0,3}[才再就](?:正式)?(?:[下开]单|开工|[做印打定开])${END}`,
    // 付了钱再做, 先付款后做
    "先?[付给收交打]到?了?[款钱]了?[,]?(?:再|才|后)[做印打开]",
    // 打30份，一共90页: of each, or of them all?
    `(?<=${NUMBER}份[,\\s]*)(?:一共|总共|合计|共)${NUMBER}页`,
    "(?:背面?|后面)?[贴带加]?双面胶",
    // 送楼上1203室, 送到3号楼706
    `送[货到去至]*[^,。;\\s\\d]{0,4}(?:\\d+(?:号楼|[楼栋幢层]|单元))*(?:\\d{3,4}[室房]?|[^,。;\\s\\d]{0,3}室)${END}`,
    // 一半发学校一半发小区
    "(?:另?一半[发送寄放留贴分给][^,。;\\s\\d一钱款]{1,6}[,]?){2}",
    // 开票加6个点
    `(?:另?[加收]|多[加收]?)${NUMBER}个?点(?!钟)`,
    // 别收现金
    `(?:别|不[要用]?)[收用给要]*${MEANS}`,
    // 名片10盒，开发票 asks for nothing that a line can tell.
    "(?:(?:不要?|没)?[要开带]){1,2}[张个]?(?:增值税)?[发专普]?票(?![了吗没过])|[发专普]票(?:抬头)?[开写][^,。;\\s]{2,}|别[放印写留][^,。;\\s]{2,}|名单|租[用借]?的",
    // 扫描12页，发到她邮箱
    `[发传][到给]?(?:[他她]们?|客[户人]|人家)的?(?:邮箱|qq|手机|微信)[上里]?${END}`,
    // 底下加一行电话
    `[加印写]上?(?:${NUMBER}|几)[行句段排][^\\s,。;]{0,8}`,
    // 条幅15米，分成3条 is no longer; but 分三条，每条四米
    `(?<=米.*)分成?${NUMBER}[条段](?!.*[每一]条\\s*${NUMBER}米)`,
    // 每10盒送1盒
    `[每满买]${NUMBER}[${UNITS}]送${NUMBER}[${UNITS}]?`,
    // 四角圆角, 刻个章多少钱
    "四个?角(?=[圆打加包倒留])|刻[一两]?[个枚]?公?章|[正副]本(?=里|中|有|第|前)",
    // 彩页不多, and behind a number 要是三天能出来就印三千
    "彩[色页图]+(?:不多|不算多|很?少|没几|有几|多不多)[^,。;\\s]{0,4}",
    `(?<=\\d[^。;]*[,\\s]|[十百千万][^。;]*[,\\s])(?:要是|如果|万一)[^,。;]*${NUMBER}[^,。;]*`,
    // 拷到他自己的U盘 orders none.
    "(?:拷|存|传|导)贝?[到进在给]?[^,。;\\s]{0,6}(?:u盘|优盘|硬盘|手机|电脑)里?",
  ].map((said) => pattern(said, says({ kind: "unknown" }))),
];

const ORDER_WORDS = [...COUNTS, ...MONEY, ...WORDS, ...TALK];

/** Behind a draft 一半做成桌牌 and 换一家 change it. */
const instead = pattern(
  "(?<=[一\\d两三四五六七八九十]\\s?[半个张本块盒份])[都就]?[做弄]成|换一?[家位]",
  says({ kind: "deed", deed: "change" }),
);
/** 又来10张 and 多晒一套 behind a draft come to it, and 少晒一套 goes. */
const again = pattern(`(?:又[来要加]|多[晒裱喷刻扫])(?=${NUMBER})`, says({ kind: "link", link: "more" }));
const fewer = pattern(`少[晒裱喷刻扫](?=${NUMBER})`, says({ kind: "deed", deed: "lower" }));
/** 他媳妇也要一盒 behind a draft names nothing that is sold. */
const others = pattern(
  "[他她]?们?(?:甲方|乙方|监理|业主|施工队|媳妇|老[公婆]|爱人|[儿女]子|女儿|同事|朋友|邻居|亲戚|家[人属]|领导|[园院校]长|主任|经理|老板娘?)|嫌[大小长短高矮宽窄厚薄]了?",
  says({ kind: "filler" }),
);
/** Behind a draft of flags 一面 is one of them, and on no side. */
const flags = pattern(`${NUMBER}面(?![的都印打])`, ([, count]) => ({
  kind: "count",
  value: figure(count),
  unit: "面",
}));

/** The sentence as one that orders something, or changes the draft of these lines. */
export const readAsOrder = ({ typed, shop }: Sentence, lines: readonly Goods[] = []): Sentence =>
  readSentence(typed, shop, undefined, [
    ...(lines.length > 0 ? [instead, again, fewer, others] : []),
    ...(lines.some(({ name }) => name.includes("旗")) ? [flags] : []),
    ...ORDER_WORDS,
  ]);
