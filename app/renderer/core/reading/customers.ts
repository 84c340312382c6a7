import { isCommonWord, namesOf } from "./names";
import { isA, type Piece, readPieces } from "./pieces";
import { plainText } from "./plainText";
import { traits } from "./traits";
import { knownWords } from "./words";

// Whom a sentence is about.

/** The one who is named at most length, of equal ones the first; empty for nobody. */
export const mainCustomer = (pieces: readonly Piece[]) =>
  pieces.reduce(
    (best, piece) => (piece.kind === "customer" && piece.name.length > best.length ? piece.name : best),
    "",
  );

/** Whom of the shop's customers the text names, as it says it. */
export const findCustomerName = (text: string, names: readonly string[]) =>
  mainCustomer(readPieces(plainText(text), [namesOf(names, "customer")]));

const NAME = String.raw`[\u4e00-\u9fa5a-z\d()·-]`;
const AFTER_CUSTOMER = new RegExp(`客户(?:单位|名称)?\\s*(?:[是为叫:]|改成|改为|换成)?\\s*(${NAME}{2,24})`);
/** 新客户老谢烧烤，过塑8张: a name to the end of its clause. */
const NEW_CUSTOMER = new RegExp(`新(?:客[户人]|顾客)[,:\\s]*(?:名字)?[是叫为:\\s]*(${NAME}{2,12}?)(?=[\\s,。;]|$)`);
const NAME_END = /说|要|需要|希望|想要|的|[做印打下]/;
/** 客户反悔了 and 客户自己有 name nobody. */
const ACTION =
  /^[做开印打来下切制加报列拟出写配发送取拿看查问记帮给花付交充还退买再又要把我你说嫌想找催等讲听从]|[\d一二两三四五六七八九十]+[张个盒本份块条套米]|[付转给交]了|^自[己带备]|^.?[砍杀压还降讲谈议]价|了|[过着有]$|^(?:logo|标志|照片|稿件?|资料|文件)/;
/** 印刷厂, 打印店, 印社 and 图文: what shops of the trade are called, and no work. */
const TRADE_SHOP =
  "(?:(?:图文|广告|传媒|文印|印[务社业])+(?:快印)?(?:[厂社店部]|公司|中心|工作室)?|(?:[打复彩快]印|打字|印刷|喷绘|写真|装饰|设计|制作)+(?:[厂社店部]|公司|中心|工作室)|(?:印刷|[快彩]印)(?=\\s*(?:[打复]印|[做要订]|的)))";
const SERVED = new RegExp(
  `(?<![发送寄交付转借卖])[给帮](?!忙|设计|排版)((?:${TRADE_SHOP}|${NAME}){2,20}?)(?!${TRADE_SHOP})[先再也都]?(?:开(?!的)|[做下来印打切制加报出](?!版)|[复彩快]印|彩打|扫描|[过塑覆][塑封膜])`,
);
export const NOBODY =
  /^(?:们|[给帮替]我|出[个份张一]|客户|客人|散客|他|她|我|人家|对方|大家|公司|店里|某人|朋友|孩子|家里|闺女|[儿女]子|女儿|[外老]?[公婆]$|[爷姥妈爸]|奶(?!茶)|小朋友|学生(?!会)|同学|家[属长]|老乡|[\d两二三四五六七八九十]+[个家位名])/;

const TITLED =
  "(?:[老小阿]?[^\\s,。大老小阿个家位名我你他她们的那这有开打施加手员班女男客])(?:老板娘?|老师|师傅|总|经理|主任|书记|园长|校长|医生|阿姨|姐|哥|叔|姨|工)";
export const SURNAMES =
  "王李张刘陈杨黄赵吴周徐孙马朱胡郭何高林罗郑梁谢宋唐许韩冯邓曹彭曾肖田董袁潘于蒋蔡余杜叶程苏魏吕丁任沈姚卢姜崔钟谭陆汪范金石廖贾夏韦付方白邹孟熊秦邱江尹薛闫段雷侯龙史陶黎贺顾毛郝龚邵万钱严武戴莫孔汤";
/** 老孟, 小雨 and 阿珍; but 小号, 老样子 and 小本 are nobody. */
const PERSON = `(?:[小老][${SURNAMES}]|[小阿][美雨丽芳燕敏静玲红娟霞梅兰莉萍艳慧婷倩珍珠琳佳宁轩涛强军磊勇杰超辉鹏飞斌波凯])`;
const FIRM = "公司|集团|学校|医院|幼儿园|物业|超市|银行|工厂";
/** What the names of shops and firms end with, and hardly ever anything that is made for them. */
const BUSINESS = `书[店屋]|[店馆铺厂]|[纸木药实置]业|${FIRM}|[车商琴]行|诊所|事务所|药房|口腔|建材|五金|火锅|烧烤|餐厅|酒楼|茶楼|汽修|驾校|影楼|美容|美发|[地房]产(?!证)|物流|家政|小区|[酒网]吧|(?<![布结格当全饭])局(?![部面限长])|政府|派出所|美甲|婚庆|[蹈训导]班|[部办](?=${PERSON})`;
const PLACE = `[\\u4e00-\\u9fa5]{1,8}(?:${BUSINESS}|装饰)|[\\u4e00-\\u9fa5]{0,8}(?:${FIRM}|[小中大]学|[影剧诗文学画行]社|社区|委会|学生会|[工商协]会|食堂|学院|团委|妇联|残联|健身房|(?:组织|宣传|统战|武装|人事|工程|财务|后勤|销售)部)|[\\u4e00-\\u9fa5]{1,6}(?:办公室|[务事传]处|科)|校办`;
/** 王老板要20本台历, 面馆要印500张宣传单 */
const WISHING = new RegExp(
  `(?:^|[\\s,。;])(?:[昨今前]天|刚[才刚]|[早晚]上|[上下]午)*(?:[那这有]个|我们?|咱们?)?((?:隔壁|楼[上下]|对面|[一二三四五六七八九十][中小]的?)?${TITLED}|[一二三四五六七八九十]中|${PLACE})(?:那边|那儿|那里|的(?:老师|同学|领导|人))?(?:刚刚?|刚才|[还又也再先]|过来|来)*(?=说|想|需?要|[问询]价|订|定[做制了]|来\\d|[印打做复]|塑封|买了|[叫拿取领]走?了|开[会业]|搞活动)`,
);

/** 孙老师 易拉宝1个, 小周，名片2盒: whoever stands before it all */
const AT_HEAD = new RegExp(
  `^\\s*(${TITLED}|[小老][${SURNAMES}]|阿[\\u4e00-\\u9fa5]|${PLACE})(?:那边|那儿|那里)?[\\s,:]`,
);

/** 王老师论文装订3本, 小陈印A4黑白20张; 李工程 and 老杨树 are nobody. */
const TITLED_AT_HEAD = new RegExp(`^\\s*(?:新[娘郎]|[\\u4e00-\\u9fa5]{2}的)?(${TITLED}|${PERSON})(?=[^\\s,:])`);
/** 名片3盒，李师傅，微信付了: a clause of its own */
const ALONE = new RegExp(`(?<=[\\s,。;])(?:${TITLED}|${PERSON})(?=[\\s,。;]|$)`, "g");
function titledBeside(text: string): string {
  const [all = "", name = ""] = TITLED_AT_HEAD.exec(text) ?? [];
  const next = knownWords(text, all.length)?.meaning;
  const isAbout = /^(?:[拍晒拿取订定问要]|下个?月|结婚|的[^,。;\s]{1,5}(?:[打复]印|扫描|过塑|塑封))/.test(
    text.slice(all.length),
  );
  const isOfWork = next && (/^(?:goods|trait)$/.test(next.kind) || (next.kind === "deed" && next.deed === "make"));
  if (name && (isOfWork || isAbout)) return name;
  // 张老师，李老师 are on the cards.
  const [only = "", other] = text.match(ALONE) ?? [];
  return other ? "" : only;
}

const COMPANY = new RegExp(`^(?:${PLACE}|${NAME}{2,8}${TRADE_SHOP})$`);
/** Whether it is called as shops and firms are: 王姐花店, 鸿运建材. */
export const isBusiness = (name: string) => COMPANY.test(name);
/** 王小明图文 名片5盒, 王五印社打印20张; but 做户外广告 and 喷绘广告 are work. */
const SHOP_AT_HEAD = new RegExp(`^\\s*([\\u4e00-\\u9fa5]{2,6}?)(${TRADE_SHOP}|(?:${BUSINESS})店?)(?![牌机纸布画语])`);
/** 对门的刘阿姨 */
const IS_TITLED = new RegExp(`的(?:${TITLED}|${PERSON})$`);
const isWork = isA("goods", "trait", "count");
function shopAtHead(text: string): string {
  const [, own = "", shop = ""] = SHOP_AT_HEAD.exec(text) ?? [];
  const isName =
    !/[做打弄搞要订贴]|.开|^(?:[有那这某几他她我你给帮]|新[开来]|一[个家])/.test(own) &&
    !isCommonWord(own) &&
    !readPieces(own, [...traits, knownWords]).some(isWork);
  return isName && !NOBODY.test(own) ? own + shop : "";
}
/** 张伟要名片, but 马上要 and 白色要两张 name nobody. */
const PERSON_AT_HEAD = new RegExp(
  `^\\s*([${SURNAMES}](?![上下色新清档级形便末天包一何材板围])[\\u4e00-\\u9fa5]{1,2}?)(?=[还又也想]?[要订])`,
);
function personAtHead(text: string): string {
  const [, name = ""] = PERSON_AT_HEAD.exec(text) ?? [];
  const isWord = ({ kind, text: word }: Piece) => kind !== "unknown" && word.length > 1;
  return isCommonWord(name) || readPieces(name, [...traits, knownWords]).some(isWord) ? "" : name;
}
/** People whose names end like a number: 张三复印20张 are no three sheets. */
export const NUMBERED = "(?:张三|李四|王五|赵六)";
const NUMBERED_AT_HEAD = new RegExp(`^\\s*(${NUMBERED})(?![、和跟与]|[\\s,]*${NUMBERED})`);
/** 想比一 of 客户想比一下价: what begins with a word of the sentence is no name, unless it ends as one. */
function isSaying(name: string): boolean {
  const { kind = "unknown" } = knownWords(name, 0)?.meaning ?? {};
  return (ACTION.test(name) || /^(?:filler|deed|asks|tells|limit)$/.test(kind)) && !COMPANY.test(name);
}

/** 病人家属给大夫做面锦旗: a banner is ordered by whoever gives it. */
const GIVER = new RegExp(
  `(?:^|[\\s,。;])(${TITLED}|${PLACE}|[\\u4e00-\\u9fa5]{0,4}(?:病人|患者|家[属长]|业主|学生|居民|村民|[员职]工))给[^,。;]*锦旗`,
);

/** Somebody who is no customer yet: 客户是晨光设计, 给老王做两块, 张姐要20本. Empty for nobody. */
export function findStranger(said: string): string {
  const text = said.replace(
    /(?<=^|[\s,。;])(?:[嗯呃哎诶哦喂额唉]+|[昨今前明]儿个?)(?![\s,。;])|^[那就]*[算记给](?=[^\s,\d]{2,12}(?:的|[账帐]上)$)/g,
    "",
  );
  const giver = GIVER.exec(text)?.[1];
  if (giver) return giver;
  const [, joined = ""] = NEW_CUSTOMER.exec(text) ?? [];
  if (joined && !ACTION.test(joined)) return joined;
  const [named = ""] = AFTER_CUSTOMER.exec(text)?.[1]?.split(NAME_END) ?? [];
  if (named.trim() && !isSaying(named.trim())) return named.trim();
  // 给我们村委会
  const whose = (SERVED.exec(text)?.[1] ?? "").replace(/^[我咱]们(?=.{3})/, "");
  // 新开的理发店, but 启明小学的海报
  const served = (isBusiness(whose) || IS_TITLED.test(whose) ? whose : (whose.split("的")[0] ?? "")).trim();
  const wishing = (WISHING.exec(text) ?? AT_HEAD.exec(text))?.[1] ?? "";
  return (
    [served, shopAtHead(text), NUMBERED_AT_HEAD.exec(text)?.[1], wishing, personAtHead(text), titledBeside(text)].find(
      (name) => name && !NOBODY.test(name),
    ) ?? ""
  );
}
