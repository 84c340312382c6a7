import { roundMoney, roundQty } from "../basics/numbers";
import { joinThousands, NUMERAL, readNumeral } from "../basics/numerals";
import { toHalfWidth } from "../basics/texts";
import { fixTypos } from "../names/typo";
import { withoutTable } from "./pastedTable";

/** 加 油 and 两 盒: single characters stand alone only where somebody speaks slowly. */
const LOOSE_CHARACTERS = /(?<=(?:^|[\s\d,，。])[\u4e00-\u9fa5])\s(?=[\u4e00-\u9fa5](?:[\s\d]|$))/g;

/** 138 0001 0009 */
const PHONE_IN_GROUPS = /(?<!\d)(1\d{2})[\s-](\d{4})[\s-](\d{4})(?!\d)/g;

const MEANS = "(?:用|走)?(?:现金|微信|支付宝|刷卡|扫码|转账|银行|对公)(?:[付给收转]的)?";
/** What people of the south say, in as many characters of the common language: 唔系 is 不是. */
const DIALECT: readonly (readonly [said: RegExp, meant: string | ((said: string) => string)])[] = [
  [/[莫没]得(?![了到])/g, "没有"],
  // 打七五折，莫打八折了
  [/(?<![老小阿姓])莫(?=[打要做印覆过])/g, "不"],
  [/(?<!印)[喃尼](?=[?？。,，\s]|$)/g, "呢"],
  // 昨个进城, 明儿要
  [/([昨今明])(?:儿个?|个儿?)(?![月周年]|星期|礼拜)|(?<![^\s,，。了])([前后])儿个?(?![子童])/g, "$1$2天"],
  // 电费给了没有哦
  [/(?<=没有?|吗)[啊呀哦噢喔嘞咯哩]+(?=[?？。,，\s]|$)/g, ""],
  [/(?<=[^,，\s])不(?=[?？。\s]*$)/g, "吗"],
  // 螺丝啥的花了32
  [/(?<![是做卖用为])(?:啥|什么)的(?=[,，。\s花共])/g, "等等"],
  [/(?<=[\d十百千])份子(?=[钱,，。\s]|$)/g, "块份子"],
  // 房东说下个月涨房租
  [/([说讲问])下(?=个?(?:[周月次午]|礼拜|星期))/g, "$1 下"],
  [/现钱|现钞/g, "现金"],
  [/个?钟头/g, "小时"],
  [/刷[的了]卡/g, "刷卡"],
  [/(?<=[小老阿].|师傅|员工|店员|伙计)不干了/g, "离职了"],
  [/(?<![墨省])水费/g, "水电费"],
  // 月底一块给他
  [/(?<=[底起回时天都])一块儿?(?=[给结付算交])/g, "一起"],
  [/([改换调])一\1/g, "$1一下"],
  [/(?<=上[次回][^,，]{0,3})一样多(?=$|[,，。\s])/g, "一样"],
  [/啷个/g, "怎么"],
  [/(?<=[了剩有花做给收差欠赚挣])好多(?!钱)|好多(?=钱)/g, "多少"],
  // 今年到现在比去年这时候: as far as the year has come, and not that whole month.
  [/(?<=[比跟和较])去年的?这个?时候/g, "去年同期"],
  // 打车去18回21
  [
    new RegExp(`去(?<there>${NUMERAL})(?:块钱?|元)?[,，]?回来?(?<back>${NUMERAL})(?=$|[,，。\\s块元])`, "g"),
    "去$<there>块,回$<back>",
  ],
  // 去年水电费一整年多少
  [/(?<=[今去前]年[^,，。\s]{1,8})(?<!年一?)(?:一?整|全)年/g, ""],
  // 去年最后一个月; what the last week or days of a period are, nobody here reckons.
  [/(?<=年的?)最后(?:那|一|的)*个?月/g, "12月"],
  [/最后(?=[一那几两三]+个?(?:月|周|星期|礼拜|天))/g, "末尾"],
  // 黑白100张，里面20张换彩色; but 画册30本，里面20页 tells what each has.
  [
    new RegExp(
      `(?<=[张页][^,，。]*[,，]\\s*)(?:里[面头边]有?(?<some>${NUMERAL}[张页])|其?中?有?(?<others>${NUMERAL}[张页])(?:要|换成?|改成?)(?=彩|黑白|[单双]面))`,
      "g",
    ),
    "其中$<some>$<others>",
  ],
  // 这个月那天卖钱最多
  [/(?<=[月周年期拜])那(?=天[^,，]{1,5}最)/g, "哪"],
  // 哪个在我们这儿花钱最多
  [/哪个(?=在(?:[我咱你]们?)?[这店])/g, "谁"],
  // 今年前三名客户
  [/(?<=[年月周天度期拜]|^)的?前([\d一二三四五六七八九十]+)[名位个大]的?(?=客户|[货产商]品)/g, "最多的前$1个"],
  // 二月份提成应发多少, 应付多少提成
  [/应该?[发付给](?=.{0,4}(?:工资|提成|绩效|奖金))|(?<=(?:工资|提成|绩效|奖金)[^,，]?)应该?[发付给]/g, "发"],
  // 海报两张还是三张来着，对，三张
  [
    new RegExp(
      `${NUMERAL}([个张本盒份套条面块])还是${NUMERAL}\\2(?:来着)?[,，\\s]+(?:[对嗯哦噢是啊]|应该)+[,，\\s]*(?=[\\d一二两三四五六七八九十])`,
      "g",
    ),
    "",
  ],
  // 无纺布袋要一百个他说上次那个颜色就行: nobody speaks the comma.
  [
    /(?<=[\d一二两三四五六七八九十百千万][张份本块个条套盒面幅页米])(?=(?:[他她]们?|客[人户]|人家|对方|老师|老板娘?)(?:还|又|就|也)?[说讲](?!好|定))/g,
    ",",
  ],
  // A4彩打20张，完了每张都过塑
  [/(?<=[,，]\s*)完了(?=[每再就还都给把又])/g, "然后"],
  // 上次来印东西是哪天 asks for the visit, with all of its order.
  [/来?[做印打买拿]东西(?=是?(?:哪[天日]|几号|[什啥]么?时候))/g, "来"],
  // 欠钱最多的3个
  [/(?<=最[多高大少低]的)(?=[2-9两二三四五六七八九十]+[个位家名]$)/g, "前"],
  // 去年花钱最多的3个月
  [
    /([今去前]年)的?([^,，的]{1,6})(最[多高好大少低差])的([2-9两二三四五六]个月)(?=(?:是哪|有哪|分别|[?？。\s]|$))[^,，]*$/g,
    "$1哪$4$2$3",
  ],
  // 水电费可交了
  [/(?<![许认不])可([交付结给还收退发到来拿开做])了(?=[?？。\s]*$)/g, "$1了没"],
  // 他一分钱都没给; 一分钱没给的 are none who have paid a part.
  [/一分钱?[都也]?(?=没有?[给付结交还](?!的))/g, ""],
  [/一分钱?[都也]?(?=没有?[给付结交还]的)/g, "分文"],
  [/记账上(?=月[底末])/g, "挂账,"],
  [/(?:只|才)?[付给结][了过]一半的?(?=(?:那张|那笔)?单)/g, "部分结清的"],
  [/发票也?要(?=$|[,，。\s])/g, "要开发票"],
  // 今年一单都没下, 哪些客户今年一单都没有
  [/一[单次回笔][都也]?没(?:[下来做]过?|有(?<=(?:客[户人]|单位|哪[些几]?家|谁)[^,，]*))/g, "没来过"],
  [/唔要住/g, "不要了"],
  [/(?<=唔)系|(?<=[,，]|^)系(?![列统])/g, "是"],
  [/唔/g, "不"],
  [/冇/g, "没"],
  [/咗/g, "了"],
  [/喇/g, "啦"],
  [/嘅/g, "的"],
  [/佢/g, "他"],
  [/[畀俾]/g, "给"],
  [/啲/g, "些"],
  [/(?<=[记看查算帮等])一哈(?!哈)/g, "一下"],
  [/(?<=[少么吗呢了的])阿(?=$|[\s，,。?？!！])/g, "啊"],
  [/(?<=[款额钱账欠])[过满够](?=[\d一二两三四五六七八九十]+[百千万块元])/g, "超过"],
  // 黑白A4 150张 装1本, but 袋子里装5本
  [/(?<=^|[张页份面\s,，。])装(?=[\d一二两三四五六七八九十]+[本册])/g, "装订"],
  // As ledgers have it: 尚欠几元, 末次下单 是哪日
  [/尚(?=[欠差未有余剩])/g, "还"],
  [/[缴付交结]讫/g, (said) => `${said.charAt(0).replace("缴", "交")}清了`],
  [/(?:几|多少)[元圆](?!几)/g, "多少钱"],
  [/几户/g, "几家"],
  [/(?<![\u4e00-\u9fa5][任如])何[日时](?![间候])/g, "什么时候"],
  [/哪日/g, "哪天"],
  [/何人/g, "谁"],
  [/末次/g, "最近一次"],
  [/结存/g, "还剩"],
  [/盘存/g, "盘点"],
  [/料款/g, "货款"],
  [/询价/g, "问价"],
  [/[共总]计(?=是?(?:多少|几))/g, "一共"],
  [/截[至止到]+今日/g, "截至今天"],
  [/本店/g, "店里"],
  // 李姐面馆的单子平均多少钱一张
  [/平均一张单子?/g, "平均每单"],
  [/(?<=单子?)平均(多少钱?)一[张单]/g, "平均每单$1"],
  // 今年晒了多少张图; 晒图 is a word of its own.
  [/(?<=晒[^,，图]{1,6})(?<![蓝白])图(?!纸)/g, "蓝图"],
  [/今[早晨](?![点餐])/g, "今天早上"],
  [/开[列具立](?=[^,，]{0,3}[单票收])/g, "开"],
  [/(?<=开(?:一?[张份个])?)单据/g, "单子"],
  [/本年度?(?![级代])/g, "今年"],
  [/上一?年度/g, "去年"],
  [/(?<![出进加收投买转])入了(?=多少)/g, "收了"],
  [/嘢/g, "活"],
  [/(?<=[\d一二两三四五六七八九十百千万几])蚊/g, "块"],
  [/净系/g, "只要"],
  [/而家/g, "现在"],
  [/听日/g, "明日"],
  [/[寻琴]日/g, "昨日"],
  [/饮茶/g, "喝茶"],
  [/记不到/g, "记不清"],
  [/主顾|顾客/g, "客户"],
  [/大不大|贵不贵/g, "怎么样"],
  // 快递费超没超一百, 营业额过两万了没: the sum tells it.
  [/(?:超没超过?|有没有(?:超过?|过|到))[\d一二两三四五六七八九十百千万]+(?:元|块钱?)?(?=[?？。\s]*$)/g, "多少"],
  [/(?:超过?|过|到)了?[\d一二两三四五六七八九十百千]*[\d十百千万](?:元|块钱?)?了?(?:没有?|吗)(?=[?？。\s]*$)/g, "多少"],
  [/突?破了?(?=[\d一二两三四五六七八九十]+[千万])/g, "超过"],
  [/几多|(?<=[了花卖付交欠个张盒本条米])多(?=钱)/g, "多少"],
  [/哪一(?=个)/g, "哪"],
  [/(?<=去年)的?(?:同一?|[那这])个?月(?=呢|[,，。?？\s]|$)/g, "同期"],
  // Laughter in a message: 搞错了hh 是华兴的
  [/(?<![a-z])h{2,}(?![a-z])|哈{2,}(?=$|[\s，,。])/gi, ""],
  [/仨(?=月)/g, "三个"],
  [/俩(?=月)/g, "两个"],
  // 那单付的现金还是微信
  [new RegExp(`(?:[付给收](?:的是?|了)|是)${MEANS}还是${MEANS}`, "g"), "怎么付的"],
  [/么事|么子|啥子/g, "什么"],
  [/出粮/g, "发工资"],
  // 条幅二十一号要挂起 puts nothing on account.
  [/(?<=要挂)起(?!来)/g, "起来"],
  [/(?<=[欠差赊挂])起(?!来)/g, "着"],
  // 上回是好久来的
  [/好久(?=的事|[来做买打印拿付给结交送进][^,，没]{0,3}的)/g, "哪天"],
  [/找了数/g, "结了账"],
  [/找数/g, "结账"],
  [/一早(?![就上])/g, "早上"],
  // 元月份, but 50元月底结
  [/(?<![\d一二两三四五六七八九十百千万零几多]\s?)元(?=月(?![底初末结租付费]))/g, "1"],
];
const inCommonWords = (text: string) =>
  DIALECT.reduce((plain, [said, meant]) => plain.replace(said, meant as string), text);

const DIGIT = "[\\d一二两三四五六七八九壹贰叁肆伍陆柒捌玖]";

/** What dictation writes out, and others in Latin letters: 二零二六年, 一三九…, A四, 问号. */
const SPOKEN: readonly (readonly [said: RegExp, meant: string | ((...said: string[]) => string)])[] = [
  // Years and telephone numbers
  [
    /[一二三四五六七八九零〇]{4}(?=年)|[一幺][一二三四五六七八九零〇幺]{10}/g,
    (said) =>
      [...said].map((digit) => "零一二三四五六七八九".indexOf(digit.replace("〇", "零").replace("幺", "一"))).join(""),
  ],
  [/(?<![a-z])[a诶欸](?:三|四|五)(?![十百千万])/gi, (paper) => `A${"零一二三四五".indexOf(paper.slice(1))}`],
  // Papers as printers call them: 八开 is as large as A3, but 十八开业 is a day.
  [
    /(?<![\d一二三四五六七八九十百])(?:八|8|十六|16|三十二|32)开(?![\d始头单票门张具户学业发工会了车])/g,
    (said) => (/^[八8]/.test(said) ? "A3" : /六|6/.test(said) ? "A4" : "A5"),
  ],
  // 157铜版 and 250双铜 are papers by their weight, and no number of sheets.
  [
    /(?<![\d.])(80|90|105|115|120|128|157|200|250|300|350)\s*[克g]?\s*[双单]?铜(?:版纸?|纸|(?![牌字章线条]))/gi,
    "$1克铜版纸",
  ],
  // Three 尺 are a metre, and ten of them a 丈.
  [
    new RegExp(`(?:${NUMERAL}丈)?(?:${NUMERAL}尺(?![寸子码度牌])|(?<=丈))`, "g"),
    (said) => {
      const [tens = "", ones = ""] = said.includes("丈") ? said.split("丈") : ["", said];
      const feet = 10 * (readNumeral(tens) ?? 0) + (readNumeral(ones.replace("尺", "")) ?? 0);
      return feet > 0 ? `${roundQty(feet / 3)}米` : said;
    },
  ],
  // A dozen: 五打手提袋, 半打; but 三打印 and 20打出来 print.
  [
    new RegExp(
      `(?<!(?:a[345]|黑白|彩色?|[单双]面)[^,，。;；]{0,6})(?:${NUMERAL}|半)打(?=$|[\\s,，。;；吧呢啊的人]|[^\\da-z印包折孔样字完好出一二两三四五六七八九十双单正反黑彩给成到在了对往进过回款]{2})`,
      "gi",
    ),
    (said) => `${said.startsWith("半") ? 6 : (readNumeral(said.slice(0, -1)) ?? 0) * 12}个`,
  ],
  // 叁拾贰元伍角整, 三元零五分 and 37元6角: one figure, whose 元 alone would be the whole sum.
  [
    new RegExp(
      `${NUMERAL}[元圆]零?(?:(${DIGIT})[毛角](?:零?(${DIGIT})(?:分钱?|(?=$|[\\s,，。一每/])))?|(${DIGIT})分)(?![钟\\d])[整正]?`,
      "g",
    ),
    (_, yuan, tenths = "0", hundredths, cents = hundredths) => {
      const [whole = 0, ...parts] = [yuan, tenths, cents].map((digits = "0") => readNumeral(digits) ?? 0);
      return `${roundMoney(whole + (parts[0] ?? 0) / 10 + (parts[1] ?? 0) / 100)}元`;
    },
  ],
  // 3元2一瓶
  [/(?<=[\d一二两三四五六七八九十])元(?=[\d一二三四五六七八九][一每/])/g, "块"],
  [/[壹贰叁肆伍陆柒捌玖](?=[毛角])/g, (digit) => String(readNumeral(digit))],
  [/乘[以上](?=\s*[\d一二两三四五六七八九十])/g, "乘"],
  [
    /[零一二三四五六七八九]点[一二三四五六七八九]+(?=米|平|公分|厘米|折|元)/g,
    (said) => said.replace(/./g, (char) => (char === "点" ? "." : String("零一二三四五六七八九".indexOf(char)))),
  ],
  [/两联(?=单)/g, "二联"],
  // 宣传单两千三折页一千
  [/(?<=[十百千万])(?=[二三四](?:折页|联单)|二维码)/g, " "],
  // As in a chat: 谁欠款>3000, top3客户, 华兴科技 tel, 房租+水电=?
  [/(?<![-=])[>≥]=?\s*(?=\d)/g, "超过"],
  [/(?<![-=])[<≤]=?\s*(?=\d)/g, "低于"],
  [/=\s*(?=[?？]|$)/g, "多少"],
  // 双面120页=60张纸
  [/(?<=[页张])\s*=\s*(?=\d+[页张])/g, "就是"],
  [/(?<![a-z])top\s*(\d{1,2})(?!\d)/gi, "前$1名"],
  [/(?<![a-z])tel(?![a-z])/gi, "电话"],
  [/(?<![a-z])(?:[wv]x|wechat)(?![a-z])/gi, "微信"],
  [/(?<![a-z])(?:zfb|alipay)(?![a-z])/gi, "支付宝"],
  // 多少💰; any other little picture says nothing.
  [/💰/gu, "钱"],
  [/(?![©®™])\p{Extended_Pictographic}\uFE0F?/gu, ""],
  [/(?<![a-z\d])q([1-4])(?![a-z\d])/gi, "第$1季度"],
  [/逗号/g, ","],
  [/(?:句|感叹)号/g, "。"],
  [/问号/g, "?"],
  // 5.5m一条
  [/(?<=\d\s*)m(?=[一每][条面块张根])/gi, "米"],
  // 60/㎡
  [/(?<=[\d/一每]\s*)(?:㎡|m[2²])(?!\d)/gi, "平米"],
  // 20pcs, 3 sets
  [/(?<=\d\s*)(?:pcs?|ea)(?![a-z])/gi, "个"],
  [/(?<=\d\s*)sets?(?![a-z])/gi, "套"],
  [/(?<=\d\s*)box(?:es)?(?![a-z])/gi, "盒"],
  // [抱拳]
  [/\[[\u4e00-\u9fa5]{1,4}\]/g, ""],
];

const asWritten = (text: string) =>
  SPOKEN.reduce((written, [said, meant]) => written.replace(said, meant as (said: string) => string), text);

const LIST_NUMBER = /(?<=^|[\s,，。:：;；、])(\d{1,2})\s*[、.)]\s*(?=[^\d\s])/g;

/** 1、试卷500份 2、奖状100张: the numbers of a list count nothing, but 海报 1、展架 2 does. */
function withoutListNumbers(text: string): string {
  const marks = [...text.matchAll(LIST_NUMBER)];
  const isList = marks.length > 1 && marks.every(([, number], index) => Number(number) === index + 1);
  const parts = text.split(LIST_NUMBER).filter((_, index) => index % 2 === 0);
  const areCounted = parts.slice(1).every((part) => /[\d一二两三四五六七八九十百千]/.test(part));
  return isList && areCounted ? parts.join(";").replace(/^;/, "") : text;
}

/** A new line parts as a comma does: the price at the end of one is not that of the next. */
const NEW_LINE = /(?<=[^\s,，。;；:：、])[^\S\n]*\n\s*(?=\S)/g;

/** 12。5 on a keyboard that writes Chinese marks; but A4。5盒名片 */
const DECIMAL_MARK = /(?<=(?<![a-z\d])\d+)。(?=\d{1,2}(?!\d|\s*[张个盒本份套条幅面]))/gi;

/** 老板娘，海报5张哈; 嗯那个，海报5张，谢谢. Of 查一下哈 it is a part. */
const AROUND =
  /^(?:(?:老板娘?|师傅|美女|帅哥|掌柜|[嗯呃额]*那个|[嗯呃额]+)[,，]\s*)+(?=.{2})|(?<=..[^看查问算等找说记一哈\s])哈(?=[。！!~]*$)|[,，。\s]+(?:多?谢谢?|麻烦|辛苦)[你您了啦啊哈]*[。！!~]*$/g;
/** 高园长 9:42, before what was copied from a chat, tells when she wrote it. */
const CHAT_TIME =
  /(?<=^|\n)([^\s\d]{1,12})[^\S\n]+(?:[昨今前]天\s?|[\d/月日-]+\s)?\d{1,2}:\d{2}(?::\d{2})?(?=[^\S\n]*\n)/g;
const ADDRESSEE = "(?:小[\\u4e00-\\u9fa5]|妹子|小?妹妹?|美女|帅哥|亲|老板娘?|师傅)";
/** 小林早上好呀, 早呀小林 and 在吗 greet whoever reads it, before anything is said. */
const GREETING = new RegExp(
  `(?:^|[^\\S\\n]+|(?<=[\\n,，。])|[:：])${ADDRESSEE}?[,，]?(?:[你您]好|早上好|[上中下]午好|晚上好|早安|早(?=[呀啊哈])|在吗|在不在)[呀啊哈呢哦]*(?:${ADDRESSEE}(?=[\\s,，。!！~]))?[\\s,，。!！~]*(?=[^\\s,，。!！~?？])`,
  "g",
);
/** 画册五十本，星期五来拿，请问可以开了吗: a newcomer's politeness behind what is told. 请问怎么改 and 请问欠多少 do ask. */
const ASKS_LEAVE =
  /[,，。\s]+(?=请问)(?<=[\d一二两三四五六七八九十百千].*)请问(?:现在|这样)?(?:可不可以|能不能|可以|能|是不是要|要不要|在这里说一声就)[^,，。多少几怎哪什谁查看退删]*$/;
/** 算了 要10张 */
const TAKEN_BACK = /^(算了|不对|错了|说错了|等等|好了)[^\S\n]+(?=\S)/;
const WHOLE_CLAUSE = 8;
const CLAUSE_END = /(?!(?<=\d)\s+\d)[^\S\n]+(?![\d一二两三四五六七八九十百千万半]+[^\s\d]{0,2}(?:\s|$))/g;

/**
 * What was typed, without whom it is said to and what only fills a pause. Many part their clauses by blanks and never type a
 * mark: 昨天租车用了四百五 保险另外交了六十. But 海报 5张 is one, and so is 背胶90 200的.
 */
export function withMarks(typed: string): string {
  const said = typed
    .trim()
    .replace(CHAT_TIME, "$1")
    .replace(GREETING, " ")
    .trim()
    .replace(AROUND, "")
    .replace(ASKS_LEAVE, "")
    .replace(TAKEN_BACK, "$1，");
  const parts = said.split(/\s+/);
  const areClauses =
    !/[,，。;；、?？!！\n]/.test(said) &&
    (parts.some((part) => part.length >= WHOLE_CLAUSE) || said.length >= 5 * parts.length) &&
    parts.every((part) => part.length >= 2 && /[\u4e00-\u9fa5]/.test(part));
  return areClauses ? said.replace(CLAUSE_END, "，") : said;
}

const readPlain = (typed: string) =>
  joinThousands(
    fixTypos(
      inCommonWords(
        asWritten(
          withoutListNumbers(toHalfWidth(withoutTable(typed)).replace(NEW_LINE, ",").replace(DECIMAL_MARK, ".")),
        ),
      ),
    ),
  )
    .replace(LOOSE_CHARACTERS, "")
    .replace(PHONE_IN_GROUPS, "$1$2$3")
    .toLowerCase();

/** Whoever answers asks for the same clauses and names hundreds of times. */
const known = new Map<string, string>();
const MOST_KNOWN = 20_000;

/** The text as it is read: in half width, without capital letters, dialect, usual mistypes and blanks within a number. */
export function plainText(typed: string): string {
  const before = known.get(typed);
  if (before !== undefined) return before;
  if (known.size >= MOST_KNOWN) known.clear();
  const plain = readPlain(typed);
  known.set(typed, plain);
  return plain;
}
