import { isA, type Piece } from "../../../core/reading/pieces";
import { SOMEBODY } from "./moneyWay";

// Whom a sentence names as paid. Only what looks like a person or a firm is one: else the card would name 没给发票's 发票.

const PARTY = String.raw`(?:[^\s,，。的了给付交转在跟从找请叫个位名两二三]{0,4}(?:师傅|老板娘?|经理|老师|房东|[总姐哥叔姨]))|${SOMEBODY}`;
const FIRM = String.raw`[^\s,，。的了给付交转在跟从找请叫]{1,8}?(?:公司|营业厅|[店馆厂局行社])`;
const CALLED = "[\\u4e00-\\u9fa5a-z·]{2,6}?";
const NOBODY = /^(?:客户|客人|顾客|公司|店里|自己|大家|大伙|[我你他她].*)$/;

const PAYEES = [
  `给(${FIRM}|${PARTY}|${CALLED})(?:[转付打汇结][了过]?(?=[\\s\\d]|[^\\s\\d]{1,3}费)|交了)`,
  `给(${FIRM}|${PARTY})(?=[\\s\\d,，。]|$)`,
  `(?:支付(?!宝)|(?<!支)[付转汇]|打(?!印))[了过]?给?了?(${FIRM}|${PARTY})`,
  `(?:在|跟|从|找)(${FIRM}|${PARTY})(?=(?:那[里儿边]?)?(?:买|采购|拿|修))`,
  `(?:请|叫|喊)(${PARTY})(?=[来过上]*门?(?:修|装|搬|通|换))`,
].map((pattern) => new RegExp(pattern, "i"));

const isFigure = isA("number", "count", "size", "area", "length", "pages", "period", "day", "code");

/** Whom the sentence names behind a word of paying or buying; empty for nobody. */
export function findPayee(pieces: readonly Piece[]): string {
  const isPrice = (piece: Piece) => piece.kind === "money" && piece.role === "price";
  const read = pieces.map((piece) => (isFigure(piece) || isPrice(piece) ? " " : piece.text)).join("");
  const names = PAYEES.map((pattern) => pattern.exec(read)?.[1] ?? "");
  return (names.find((name) => name.length >= 2 && !NOBODY.test(name)) ?? "").toUpperCase();
}
