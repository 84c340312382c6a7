import { PRODUCT_CATEGORIES } from "../../core/vocabulary";
import { normalizeDraftText, wordList } from "./draftText";

// Whom a sentence is about.

const NAME_CHAR = String.raw`[\u4e00-\u9fa5a-z\d()（）·-]`;

/** 蓝图 and 广告 are what such shops make, also where a customer is called 蓝图广告. */
const TRADE_WORDS = [
  ...PRODUCT_CATEGORIES,
  ...wordList("蓝图 图文 印刷 彩印 设计 装饰 展览 展板 名片 画册 标识 标书 招牌 海报 横幅 相纸 照片"),
];
const isTradeWord = (text: string) => TRADE_WORDS.some((word) => word.includes(text));

/** The longest known name that the text holds, or the beginning of one; of equal ones the first there. Empty for none. */
export function findCustomerName(text: string, customerNames: readonly string[]): string {
  const normalized = normalizeDraftText(text);
  const placeOf = (name: string) => {
    const wanted = normalizeDraftText(name);
    return wanted === "" ? -1 : normalized.indexOf(wanted);
  };
  let best = "";
  for (const each of customerNames) {
    const name = each.trim();
    if (name.length < 2) continue;
    // People say the first characters of a long name.
    const beginnings = [name.length >= 4 && name.slice(0, 3), name.length >= 3 && name.slice(0, 2)];
    const spoken = [name, ...beginnings.filter((part) => part && !isTradeWord(part))];
    const found = spoken.find((part) => part && placeOf(part) >= 0) || "";
    const isEarlier = found !== "" && found.length === best.length && placeOf(found) < placeOf(best);
    if (found.length > best.length || isEarlier) best = found;
  }
  return best;
}

const AFTER_CUSTOMER = new RegExp(`客户(?:单位|名称)?\\s*(?:[是为叫：:]|改成|改为|换成)?\\s*(${NAME_CHAR}{2,24})`, "i");
const NAME_END = /说|要|需要|希望|想要|的/;
const ACTION = /^[做开印打来下切制加报列拟出写配发送取拿看查问记帮给]/;

/** The name after 客户; empty when an action follows instead. */
export function extractCustomerName(text: string): string {
  const [name = ""] = AFTER_CUSTOMER.exec(text)?.[1]?.split(NAME_END) ?? [];
  return ACTION.test(name.trim()) ? "" : name.trim();
}

const SERVED = new RegExp(`[给帮](${NAME_CHAR}{2,20}?)[做开下来印打切制加]`, "i");
const NOBODY = /^(?:客户|客人|散客|他|她|我|公司|店里|某人|朋友)/;

/** The name between 给 and what is done for them. */
export function findServedCustomer(text: string): string {
  const name = SERVED.exec(text)?.[1]?.trim() ?? "";
  return NOBODY.test(name) ? "" : name;
}
