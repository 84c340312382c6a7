import { foldName } from "../basics/texts";
import { PRODUCT_CATEGORIES } from "../vocabulary";
import { type Piece, type Recogniser, readPieces } from "./pieces";
import { plainText } from "./plainText";

// Whom a sentence is about.

/** 蓝图 and 广告 are what such shops make, also where a customer is called 蓝图广告. */
const TRADE_WORDS = [
  ...PRODUCT_CATEGORIES,
  ...(
    "蓝图 图文 印刷 彩印 设计 装饰 展览 展板 名片 画册 标识 标书 招牌 海报 横幅 相纸 照片 彩色 黑白 打印 复印 双面 单面 图纸 " +
    "文件"
  ).split(" "),
];
const isTradeWord = (text: string) => TRADE_WORDS.some((word) => word.includes(text));

/** Finds the shop's customers or suppliers, also where only the beginning of a long name is said. */
export function peopleOf(names: readonly string[], kind: "customer" | "supplier"): Recogniser {
  // 张三（城东） is said without its brackets, too.
  const known = [...new Set(names.flatMap((name) => [plainText(name.trim()), foldName(plainText(name))]))].filter(
    (name) => name.length > 1,
  );
  return (text, at) => {
    let length = 0;
    for (const name of known) {
      let same = 0;
      while (same < name.length && name[same] === text[at + same]) same++;
      if (same > length && (same === name.length || (same > 1 && !isTradeWord(name.slice(0, same))))) length = same;
    }
    return length > 1 ? { length, meaning: { kind, name: text.slice(at, at + length) } } : undefined;
  };
}

/** The one who is named at most length, of equal ones the first; empty for nobody. */
export const mainCustomer = (pieces: readonly Piece[]) =>
  pieces.reduce(
    (best, piece) => (piece.kind === "customer" && piece.name.length > best.length ? piece.name : best),
    "",
  );

/** Whom of the shop's customers the text names, as it says it. */
export const findCustomerName = (text: string, names: readonly string[]) =>
  mainCustomer(readPieces(plainText(text), [peopleOf(names, "customer")]));

const NAME = String.raw`[\u4e00-\u9fa5a-z\d()·-]`;
const AFTER_CUSTOMER = new RegExp(`客户(?:单位|名称)?\\s*(?:[是为叫:]|改成|改为|换成)?\\s*(${NAME}{2,24})`);
const NAME_END = /说|要|需要|希望|想要|的|[做印打下]/;
const ACTION = /^[做开印打来下切制加报列拟出写配发送取拿看查问记帮给花付交充还退买]/;
const SERVED = new RegExp(`(?<![发送寄交付转借卖])[给帮](${NAME}{2,20}?)[做开下来印打切制加报]`);
const NOBODY = /^(?:客户|客人|散客|他|她|我|公司|店里|某人|朋友)/;

/** Somebody who is no customer yet: 客户是晨光设计, 给老王做两块. Empty for nobody. */
export function findStranger(text: string): string {
  const [named = ""] = AFTER_CUSTOMER.exec(text)?.[1]?.split(NAME_END) ?? [];
  if (named.trim() && !ACTION.test(named.trim())) return named.trim();
  const served = SERVED.exec(text)?.[1]?.trim() ?? "";
  return NOBODY.test(served) ? "" : served;
}
