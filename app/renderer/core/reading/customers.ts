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
