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

export const SURNAMES =
  "王李张刘陈杨黄赵吴周徐孙马朱胡郭何高林罗郑梁谢宋唐许韩冯邓曹彭曾肖田董袁潘于蒋蔡余杜叶程苏魏吕丁任沈姚卢姜崔钟谭陆汪范金石廖贾夏韦付方白邹孟熊秦邱江尹薛闫段雷侯龙史陶黎贺顾毛郝龚邵万钱严武戴莫孔汤";
/** People whose names end like a number: 张三复印20张 are no three sheets. */
export const NUMBERED = "(?:张三|李四|王五|赵六)";
