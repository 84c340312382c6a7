import { namesOf } from "./names";
import { type Piece, readPieces } from "./pieces";
import { plainText } from "./plainText";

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

/** 印刷厂, 打印店, 印社 and 图文: what shops of the trade are called, and no work. */
const TRADE_SHOP =
  "(?:(?:图文|广告|传媒|文印|印[务社业])+(?:快印)?(?:[厂社店部]|公司|中心|工作室)?|(?:[打复彩快]印|打字|印刷|喷绘|写真|装饰|设计|制作)+(?:[厂社店部]|公司|中心|工作室)|(?:印刷|[快彩]印)(?=\\s*(?:[打复]印|[做要订]|的)))";

export const SURNAMES =
  "王李张刘陈杨黄赵吴周徐孙马朱胡郭何高林罗郑梁谢宋唐许韩冯邓曹彭曾肖田董袁潘于蒋蔡余杜叶程苏魏吕丁任沈姚卢姜崔钟谭陆汪范金石廖贾夏韦付方白邹孟熊秦邱江尹薛闫段雷侯龙史陶黎贺顾毛郝龚邵万钱严武戴莫孔汤";
/** 老孟, 小雨 and 阿珍; but 小号, 老样子 and 小本 are nobody. */
const PERSON = `(?:[小老][${SURNAMES}]|[小阿][美雨丽芳燕敏静玲红娟霞梅兰莉萍艳慧婷倩珍珠琳佳宁轩涛强军磊勇杰超辉鹏飞斌波凯])`;
const FIRM = "公司|集团|学校|医院|幼儿园|物业|超市|银行|工厂";
/** What the names of shops and firms end with, and hardly ever anything that is made for them. */
const BUSINESS = `书[店屋]|[店馆铺厂]|[纸木药实置]业|${FIRM}|[车商琴]行|诊所|事务所|药房|口腔|建材|五金|火锅|烧烤|餐厅|酒楼|茶楼|汽修|驾校|影楼|美容|美发|[地房]产(?!证)|物流|家政|小区|[酒网]吧|(?<![布结格当全饭])局(?![部面限长])|政府|派出所|美甲|婚庆|[蹈训导]班|[部办](?=${PERSON})`;
const PLACE = `[\\u4e00-\\u9fa5]{1,8}(?:${BUSINESS}|装饰)|[\\u4e00-\\u9fa5]{0,8}(?:${FIRM}|[小中大]学|[影剧诗文学画行]社|社区|委会|学生会|[工商协]会|食堂|学院|团委|妇联|残联|健身房|(?:组织|宣传|统战|武装|人事|工程|财务|后勤|销售)部)|[\\u4e00-\\u9fa5]{1,6}(?:办公室|[务事传]处|科)|校办`;

const COMPANY = new RegExp(`^(?:${PLACE}|[\\u4e00-\\u9fa5\\da-z()·-]{2,8}${TRADE_SHOP})$`);
/** Whether it is called as shops and firms are: 王姐花店, 鸿运建材. */
export const isBusiness = (name: string) => COMPANY.test(name);

/** People whose names end like a number: 张三复印20张 are no three sheets. */
export const NUMBERED = "(?:张三|李四|王五|赵六)";
