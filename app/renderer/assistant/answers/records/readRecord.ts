import { todayDate } from "../../../core/basics/dates";
import { roundMoney } from "../../../core/basics/numbers";
import { readNumeral } from "../../../core/basics/numerals";
import { PHONE } from "../../../core/basics/texts";
import { PAY_METHOD_ACCOUNTS } from "../../../core/cashFlow";
import { pattern, UNITS } from "../../../core/reading/figures";
import { isA, type Piece, type PieceOf, type Recogniser, textOf } from "../../../core/reading/pieces";
import { readSentence, type ShopWords } from "../../../core/reading/readSentence";
import type { DateText } from "../../../core/records/common";
import type { INCOME_CATEGORIES } from "../../../core/vocabulary";
import { readDiscountRate } from "../../../documents/importCells";
import { findPartner } from "../intents/partner";
import { costIn, expenseCategory, findAmount } from "../intents/spendingText";
import type { PlanValue } from "../planRecords";
import { CHANGE, CREATE, DELETE, FIELD_WORDS, OWN_SHOP, RECORD_WORDS, THEN, VALUE_WORDS } from "./recordWords.data";
import type { WriteTool, WriteToolField } from "./writeTools";

// What a sentence says of a record. A value belongs to the field that was named before it, else to the one that takes
// such a value. What cannot be told for sure is not read: the plan then asks.

const QUOTED = `[「『“"'][^「」『』“”"']{1,40}[」』”"']`;
const PAY_WORDS: Readonly<Record<string, string>> = {
  抽屉: "现金",
  转账: "银行转账",
  对公: "银行转账",
  公账: "银行转账",
  公户: "银行转账",
  银行: "银行转账",
  银行卡: "银行转账",
  网银: "银行转账",
  刷卡: "POS刷卡",
};
/** 微信推广费 was paid for, not with, and 微信13800010001 is where somebody is reached. */
const IS_SERVICE =
  "推广|广告|认证|还款|小程序|公众|会员|年费|手续|服务|收款[码牌音]|二维|提现|利息|截图|里的|\\s*[是:：]?1[3-9]\\d{2}|[号群名码券单]";
const PAID_WITH = String.raw`[从用在走拿]?的?(微信|支付宝|现金|抽屉|转账|对公|公[账户]|刷卡|银行卡?|网银|信用卡|花呗|云闪付)(?:零钱|账户)?[里上]?[走出扣]?(?!${IS_SERVICE})`;

/** 张三 counts nothing: a new name stands before its telephone number, or at the end. */
const NEW_NAME = String.raw`(?<=(?:客户|顾客|供[货应]商|叫做?)[\s:：]*)(?![叫是名])[\u4e00-\u9fa5]{2,4}(?=[\s,，]*(?:电话|手机)?号?[\s是:：]*1[3-9]\d|(?<=[^一二两三四五六七八九十第][三四五六七八九])$)`;

const recordWords: readonly Recogniser[] = [
  pattern(NEW_NAME, () => ({ kind: "unknown" })),
  pattern(QUOTED, () => ({ kind: "unknown" })),
  pattern(PHONE, ([digits = ""]) => ({ kind: "value", means: { phone: digits.replace(/[\s-]/g, "") } })),
  pattern(PAID_WITH, ([, word = ""]) => ({
    kind: "value",
    means: { account: PAY_METHOD_ACCOUNTS[PAY_WORDS[word] ?? word] ?? word },
  })),
  ...VALUE_WORDS.map(([means, source]) => pattern(source, () => ({ kind: "value", means }))),
  ...FIELD_WORDS.map(([fields, source]) => pattern(source, () => ({ kind: "field", fields: fields.split(" ") }))),
  ...RECORD_WORDS.map(([record, source]) => pattern(source, () => ({ kind: "record", record }))),
  pattern(OWN_SHOP, () => ({ kind: "record", record: "shop" })),
  // 小票上写的是68
  pattern("(?:小票|发票|收据|账单|单子)[上里]?面?[写开打印]?的?(?=应?该?是)", () => ({ kind: "filler" })),
  pattern(CREATE, () => ({ kind: "deed", deed: "create" })),
  pattern(CHANGE, () => ({ kind: "deed", deed: "change" })),
  pattern("(?:贵(?!宾)|[涨提]价)了?", () => ({ kind: "deed", deed: "raise" })),
  pattern(DELETE, () => ({ kind: "deed", deed: "remove" })),
  pattern(THEN, () => ({ kind: "link", link: "then" })),
];

/** A sentence, or a part of it. */
export interface Clause {
  pieces: readonly Piece[];
  /** These pieces as the user wrote them: names keep their capital letters. */
  typed(pieces: readonly Piece[]): string;
}

/** 应该是六十五，给改一下: who has said what is wrong only asks for it once more. */
function withoutPlea(pieces: readonly Piece[]): readonly Piece[] {
  const isBare = (piece: Piece) => isDeed(piece, "change") && /^[改换变更][一改换下]*$/.test(piece.text);
  const isSmall = isA("blank", "filler", "link", "field");
  const end = pieces.map((piece) => !isBare(piece) && !isSmall(piece)).lastIndexOf(true) + 1;
  const said = pieces.slice(0, end);
  // 涨价了，现在卖35，请把价钱改过来
  const isStepped = said.some((piece) => isDeed(piece, "raise", "lower")) && said.some(isFigure);
  const isSaid = isStepped || said.some((piece) => isDeed(piece, "change"));
  return isSaid && pieces.slice(end).some(isBare) ? said : pieces;
}

const WAS = /原来|原先|本来|以前|说[好要]|[开要喊标原]价|开口|张嘴|扣[了掉他她]/;
const IS_NOW = /现在|最后|结果|后来|实[发付际收给]|[只才][给付收]|[给付]了/;
const IS_SHARE = /^(?:折?合|平均|相当于|等于|摊)/;
/** 只有420个，系统里写的500 */
const IS_RECORDED = /(?:系统|电脑|软件)[里上]?[面头]?(?:显示|写|记|是|有|还)/;
const HAGGLED = /[砍讲谈还压杀磨][了下价]*到/;

/** 说好200，最后给了180, 要400，砍到350 and 原来30，现在32 tell what holds in the end. */
function withoutFormer(all: readonly Piece[]): readonly Piece[] {
  const haggled = HAGGLED.exec(textOf(all))?.index ?? 0;
  const asked = all.filter((piece) => (isSum(piece) || piece.kind === "number") && piece.at < haggled).at(-1);
  const pieces = all.filter((piece) => piece !== asked);
  const parts = partsOf(pieces).filter((part) => part.some(isFigure));
  const end = parts.map((part) => IS_NOW.test(textOf(part))).lastIndexOf(true);
  const former = parts.slice(0, Math.max(0, end)).filter((part) => WAS.test(textOf(part)));
  const recorded = parts.length > 1 ? parts.filter((part) => IS_RECORDED.test(textOf(part))) : [];
  const left = pieces.filter(
    (piece) => !(isFigure(piece) && [...former, ...recorded].some((part) => part.includes(piece))),
  );
  // 交了1440，合一个月120 says it again.
  const others = partsOf(left).filter((part) => !IS_SHARE.test(textOf(part)));
  return findAmount(others.flat()) === null
    ? left
    : left.filter((piece) => !isFigure(piece) || others.flat().includes(piece));
}

const SOLID = /[^\s,，]/g;
const solidOnes = (text: string) => text.match(SOLID)?.length ?? 0;

/** What is read mostly differs from what was typed in its blanks and the commas of its figures alone. */
export function readClause(said: string, shop: ShopWords = {}): Clause {
  const { typed: whole, pieces } = readSentence(said, shop, new Date(), recordWords);
  const plain = textOf(pieces);
  // 水费 is read as 水电费: then nobody can tell which words were typed for it.
  const typed = solidOnes(whole) === solidOnes(plain) ? whole : plain.replaceAll(",", "，");
  const places = [...typed.matchAll(SOLID)].map(({ index }) => index);
  return {
    pieces: withoutFormer(withoutPlea(pieces)),
    typed(some) {
      const [first, last] = [some[0], some.at(-1)];
      if (!first || !last) return "";
      const from = places[solidOnes(plain.slice(0, first.at))];
      const to = places[solidOnes(plain.slice(0, last.at + last.text.length)) - 1];
      return from === undefined || to === undefined ? "" : typed.slice(from, to + 1);
    },
  };
}

export const isDeed = (piece: Piece | undefined, ...deeds: readonly string[]) =>
  piece?.kind === "deed" && deeds.includes(piece.deed);
export const isPause = (piece: Piece) => piece.kind === "link" && (piece.link === "next" || piece.link === "then");

/** The pieces part by part; `isKept` leaves in front of each what has ended the one before. */
export function partsOf(
  pieces: readonly Piece[],
  isEnd: (piece: Piece) => boolean = isPause,
  isKept = false,
): Piece[][] {
  const parts: Piece[][] = [[]];
  for (const piece of pieces) {
    if (isEnd(piece)) parts.push(isKept ? [piece] : []);
    else parts.at(-1)?.push(piece);
  }
  return parts;
}

const isFigure = isA("money", "number", "count", "rate", "period");
const isKnown = isA(
  ...(["money", "number", "count", "rate", "period", "value", "day"] as const),
  ...(["customer", "supplier", "colleague", "account", "category"] as const),
);
/** 库存改下 tells nothing new. */
const isTold = (piece: Piece) => isKnown(piece) || (piece.kind === "unknown" && piece.text.length > 1);

/** What no longer holds: the 500 of 不是500，是560, and the 120 of 从120改成150. */
export function pastOf(pieces: readonly Piece[]): ReadonlySet<Piece> {
  const past = new Set<Piece>();
  const parts = partsOf(pieces);
  for (const [place, part] of parts.entries()) {
    const change = part.map((piece) => isDeed(piece, "change") && !piece.text.endsWith("后")).lastIndexOf(true);
    // 昨天那笔水电费记错了，是500
    const isWrong = /错/.test(part[change]?.text ?? "");
    const isChanged = [...part.slice(change + 1), ...(isWrong ? parts.slice(place + 1).flat() : [])].some(isTold);
    const before = part.slice(0, isChanged ? Math.max(0, change) : 0);
    // 额度给5000 账期改60天 tells the figures of two fields.
    const [first, ...others] = before.filter(isA("field"));
    const isOfOther = ({ at }: Piece) => first && at > first.at && others.some((field) => at < field.at);
    for (const piece of before) if (isTold(piece) && !(isFigure(piece) && isOfOther(piece))) past.add(piece);
    // 文具店那笔五十六，记错了，是六十五
    const former = isWrong && isChanged ? (parts[place - 1] ?? []) : [];
    for (const piece of former) if (isFigure(piece)) past.add(piece);
    const denial = part.findIndex(
      (piece) => (piece.kind === "link" && piece.link === "not") || /^(?:不(?:再?[按打])?|别)$/.test(piece.text),
    );
    const denied = denial < 0 ? undefined : part.slice(denial).find(isTold);
    if (denied) past.add(denied);
  }
  return past;
}

/** 记多了10块 and 少记了10块 tell by how much the sum differs; 少记了，是65 tells the sum. */
export function amountStep(pieces: readonly Piece[]): number {
  const place = pieces.findIndex((piece) => isDeed(piece, "change") && /[多少](?:[记写打])?了$/.test(piece.text));
  const by = pieces[place + 1];
  if (place < 0 || !by || !isSum(by) || !("value" in by)) return 0;
  return pieces[place]?.text.includes("多") ? -Number(by.value) : Number(by.value);
}

/** The clause of something new, of which 提前付了 changes nothing. */
export const asNew = (clause: Clause): Clause => ({
  ...clause,
  pieces: clause.pieces.filter((piece) => !isDeed(piece, "change")),
});

const IS_TAIL = /^(?:[\s的了吧啊呀。.!！]|[去来]了)+$/;

/** The pieces without those in front that only lead to them, and without particles at their end. */
export function withoutLead(pieces: readonly Piece[], isLead: (piece: Piece) => boolean): readonly Piece[] {
  const start = pieces.findIndex((piece) => !isLead(piece));
  const end = pieces.map(({ text }) => !IS_TAIL.test(text)).lastIndexOf(true) + 1;
  return start < 0 ? [] : pieces.slice(start, end);
}

const leadsToValue = (piece: Piece) =>
  /^(?:[\s:：,，是为叫了在]|现在|以后)*$/.test(piece.text) || isDeed(piece, "change", "book");

/** The words behind a piece, to the next pause or field. An address and a remark hold blanks, and a remark any word. */
function wordsBehind(pieces: readonly Piece[], piece: Piece, key: string): readonly Piece[] {
  const isLong = /^(?:address|remark|taxNo)$/.test(key);
  // 地址给她改成东门8号, but 备注给小李用
  const isLead = (each: Piece) => leadsToValue(each) || (key !== "remark" && /^[给帮请他她你们]+$/.test(each.text));
  const all = pieces.slice(pieces.indexOf(piece) + 1);
  // 税号补进客户资料：9133…
  const colon = key === "remark" ? -1 : (partsOf(all)[0] ?? []).findIndex(({ text }) => /^[:：]$/.test(text));
  const behind = withoutLead(all.slice(colon + 1), isLead);
  // 联系人不是老徐了
  if (behind[0]?.kind === "link" && behind[0].link === "not") return [];
  /** 备注改成：走北门，找保安登记; 滨江路18号，北门进 */
  const goesOn = (pause: Piece) => {
    const [next = []] = partsOf(behind.slice(behind.indexOf(pause) + 1));
    const isOther =
      next[0]?.kind === "field" || next.some((each) => isA("value")(each) || isDeed(each, "change", "book"));
    return !isOther && (key === "remark" ? next.length > 0 : /[东西南北前后侧]门|[楼层栋]/.test(textOf(next)));
  };
  const isEnd = (each: Piece) =>
    // 和平路12号
    (isPause(each) && !(isLong && (each.text === "和" || goesOn(each)))) ||
    (each.kind === "field" && key !== "remark") ||
    (!isLong && (isA("blank", "value", "money", "rate")(each) || /^\d/.test(each.text)));
  const [said = []] = partsOf(behind, isEnd);
  return withoutLead(said, leadsToValue);
}

interface Told {
  value?: PlanValue | null;
  from: readonly Piece[];
}

type Reader = (clause: Clause, field: WriteToolField) => Told;

const optionIn = (text: string, { options }: WriteToolField) =>
  options.find(({ value, label }) => text.includes(label) || text.includes(value))?.value;

const readWords: Reader = ({ pieces, typed }, field) => {
  // 地址改一下，搬到文昌路5号了
  const named = pieces.filter((piece) => piece.kind === "field" && piece.fields.includes(field.key));
  const from =
    named
      .map((each) => wordsBehind(pieces, each, field.key))
      .filter((words) => words.some(({ kind, text }) => kind !== "filler" || /[急]/.test(text)))
      .at(-1) ?? [];
  return { value: field.options.length > 0 ? optionIn(typed(from), field) : typed(from), from };
};

/** The day that is told; 3月5日到6月4日 is none, and 三月份的水电费今天付清了 tells no day of the bill. */
export function toldDay(pieces: readonly Piece[]): DateText | undefined {
  const days = pieces.flatMap((piece) => ("range" in piece && piece.range) || []);
  return days.find(({ from, to }) => from === to)?.from;
}

const LONG_AGO = /前[几些]天|前阵子|上[次回]/;
/** 上个月的快递费，补一下: no word tells which day that was. */
export function openDay(pieces: readonly Piece[]): string[] {
  const isPast = (piece: Piece) => "range" in piece && piece.range !== undefined && piece.range.to < todayDate();
  const said = pieces.find((piece) => isA("day", "period")(piece) && isPast(piece))?.text;
  const word = said ?? LONG_AGO.exec(textOf(pieces))?.[0];
  return word && !toldDay(pieces) ? [word] : [];
}

const readDate: Reader = ({ pieces }) => ({ value: toldDay(pieces), from: pieces.filter(isA("day", "period")) });

/** 1块 is one yuan where a record is told of. */
export const isSum = (piece: Piece) => piece.kind === "money" || (piece.kind === "count" && piece.unit === "块");
/** The figures that need no name of their field. */
const UNNAMED: Readonly<Record<string, (piece: Piece) => boolean>> = {
  ...{
    discountRate: (piece) => piece.kind === "rate" && piece.text.includes("折"),
    creditDays: (piece) => piece.kind === "period" && piece.text.endsWith("天"),
    price: isSum,
    openingBalance: isSum,
  },
};

export function numberOf(key: string, piece: Piece): number | undefined {
  if (key === "discountRate" && piece.kind === "number") return readDiscountRate(piece.value);
  if (piece.kind === "period") return readNumeral(/^(.+?)\s*天$/.exec(piece.text)?.[1] ?? "");
  return "value" in piece ? Number(piece.value) : undefined;
}

/** 售价120 成本95: the sum holds the name of its own field. */
const IS_PRICE = /^(?:零售|[售卖定单标])价/;

/** No sum stands behind these: 单位盒 30元 tells the price. */
const isOfWords = ({ fields }: PieceOf<"field">) => /^(?:name|spec|unit|category|contact)\b/.test(fields.join(" "));

const readNumber: Reader = ({ pieces }, { key }) => {
  const before = (piece: Piece) => partsOf(pieces.slice(0, pieces.indexOf(piece))).at(-1) ?? [];
  const isChanged = (piece: Piece) => before(piece).some((each) => isDeed(each, "change"));
  const meant = pieces.filter((piece) => {
    // 胸牌以后一个卖六块
    if (!isFigure(piece) || (piece.kind === "count" && !isSum(piece) && key !== "stock")) return false;
    if (piece.kind === "money" && IS_PRICE.test(piece.text)) return key === "price";
    // 进价涨了，以后按26一本卖
    const next = pieces[pieces.indexOf(piece) + 1];
    if (isSum(piece) && next?.kind !== "field" && next?.text.startsWith("卖")) return key === "price";
    // 进价涨了，现在3块6
    const isMeant = isChanged(piece) ? pieces.slice(0, pieces.indexOf(piece)) : before(piece);
    const fields = isMeant.filter(isA("field"));
    const named = (isSum(piece) || piece.kind === "rate" ? fields.filter((field) => !isOfWords(field)) : fields).at(-1);
    // 给他们5000元的信用额度
    const owner = named ?? pieces.slice(pieces.indexOf(piece) + 1).find(({ text }) => text !== "的");
    if (owner?.kind === "field") return owner.fields.includes(key);
    // 名片涨到32
    return UNNAMED[key]?.(piece) || (piece.kind === "number" && isChanged(piece) && UNNAMED[key] === isSum);
  });
  // 按25算太便宜了，改30
  // 信封只有430个，库存改下
  const [only, other] = pieces.filter(isFigure);
  const isStock = key === "stock" && pieces.some((piece) => piece.kind === "field" && piece.fields.includes(key));
  const figure = meant.filter(isChanged).at(-1) ?? meant[0] ?? (isStock && !other ? only : undefined);
  return figure ? { value: numberOf(key, figure), from: [figure] } : { from: [] };
};

const UNIT = `(平方米?|平米?|㎡|米|[${UNITS}])`;
const unitName = (said: string) => (/[平㎡]/.test(said) ? "平方米" : said);

const readUnit: Reader = (clause, field) => {
  const place = clause.pieces.findIndex((piece) => piece.kind === "field" && piece.fields.includes(field.key));
  const behind = place < 0 ? [] : withoutLead(clause.pieces.slice(place + 1), leadsToValue);
  const [, unit] = new RegExp(`^${UNIT}`).exec(textOf(behind)) ?? [];
  return unit ? { value: unitName(unit), from: behind.slice(0, 1) } : readWords(clause, field);
};

const PRICED_BY = [`[\\d元钱块圆毛角分一二两三四五六七八九十]\\s*(?:/|[每一])\\s*${UNIT}`, `^(?:每|一(?!块))${UNIT}`];
/** By what a new article is sold whose price is told for one: 3元一本, 每盒20. */
export function pricedUnit(pieces: readonly Piece[]): string | undefined {
  const price = textOf(pieces.slice(pieces.findIndex(isSum)));
  const unit = PRICED_BY.flatMap((said) => new RegExp(said).exec(price)?.[1] ?? [])[0];
  return unit && unitName(unit);
}

const INCOMES: readonly (readonly [category: (typeof INCOME_CATEGORIES)[number], words: RegExp])[] = [
  ["废纸回收", /废纸|纸[板箱皮壳]|旧纸|报纸/],
  ["废料出售", /废(?!纸)|边角料/],
];

const readAmount: Reader = ({ pieces }) => {
  // 改成200，师傅多收了20
  const changed =
    partsOf(pieces)
      .filter((part) => part.some((piece) => isDeed(piece, "change")))
      .at(-1) ?? [];
  const value = findAmount(pieces) ?? findAmount(changed);
  return { value, from: pieces.filter((piece) => "value" in piece && piece.value === value) };
};

/** What was paid for, and not what the paid one is called: 恒丰纸业. */
const readCategory: Reader = ({ pieces }) => {
  const said = pieces.filter(({ kind }) => kind !== "supplier");
  // 去拉纸，加油花了200
  const isAll = findAmount(said) === null || said.some((piece) => piece.kind === "link" && piece.link === "total");
  const part = isAll ? undefined : partsOf(said).find((each) => findAmount(each) !== null);
  // 房东生病了，买点水果，60 pays no rent.
  const bought = partsOf(said).find((each) => /^[买订](?!.*的钱)/.test(textOf(each)));
  const value = (part && costIn(textOf(part))) ?? expenseCategory(textOf(bought ?? said));
  return { value, from: said.filter(({ text }) => expenseCategory(text) !== null) };
};

/** What colleagues get. */
const PAY = /工资|薪|奖金|提成|加班费|红包|垫|自己的|报销|[预借先]支|借[了店]/;

export const isTreat = (pieces: readonly Piece[]) => expenseCategory(textOf(pieces)) === "业务招待";

const readPayee: Reader = (clause, field) => {
  const { pieces } = clause;
  // 小李去买了胶带, 给小李他们买夜宵 and 给小李小陈买盒饭 pay him nothing.
  const isNobody = (piece: Piece) => piece.kind !== "colleague";
  const isPaid = (piece: Piece) => {
    const place = pieces.indexOf(piece);
    const isForThem = /^[他她们爸妈家的]*[买订点叫换配租]/.test(textOf(pieces.slice(place + 1).filter(isNobody)));
    return PAY.test(textOf(pieces)) || (/[给发还付]了?$/.test(pieces[place - 1]?.text ?? "") && !isForThem);
  };
  // 请恒丰纸业的赵经理吃饭 pays the restaurant.
  const known =
    (isTreat(pieces) ? undefined : pieces.find(isA("supplier"))) ?? pieces.filter(isA("colleague")).find(isPaid);
  const [name] = known?.meant.length === 1 ? known.meant : [];
  if (name) return { value: name, from: known ? [known] : [] };
  // 收款方刘师傅
  const isNamed = pieces.some(({ kind, text }) => kind === "field" && text.startsWith("收款"));
  const told = isNamed ? readWords(clause, field) : undefined;
  if (told?.value) return told;
  const found = findPartner(pieces);
  const [before = "", ...behind] = found ? textOf(pieces).toUpperCase().split(found) : [];
  // 请那个代账的会计吃饭 pays the restaurant, too, and 房东生病了，买点水果60 or 小陈过生日，买了蛋糕 a shop.
  const isOther =
    /请(?:那[个位])?$/.test(before) ||
    /^[^,，送卖修]*[,，].*(?:买|订|送|随礼)/.test(behind.join(found)) ||
    pieces.some((piece) => isA("colleague")(piece) && piece.text.toUpperCase() === found);
  const paid = isOther ? "" : found;
  // 张记五金店 holds a numeral.
  const from = pieces.filter(({ text }) => paid.includes(text.toUpperCase()));
  return paid ? { value: paid, from } : readWords(clause, field);
};

export const accountsIn = (pieces: readonly Piece[]): string[] => [
  ...new Set(
    pieces.flatMap((piece) => {
      if (isA("account")(piece)) return piece.meant;
      return piece.kind === "value" && piece.means.account ? String(piece.means.account) : [];
    }),
  ),
];

const readAccount: Reader = (clause, field) => {
  const account = clause.pieces.find(isA("account"));
  return account ? { value: account.meant[0], from: [account] } : readWords(clause, field);
};

const TITLED =
  /^(?:[小老阿][\u4e00-\u9fa5]|[\u4e00-\u9fa5]{1,3}(?:老师|书记|经理|主任|律师|会计|总|工|姐|哥|医生|先?生|女士|师傅|[校园院所店厂]长|老板娘?))(?=(?:在?[对管]接?|负责|联系)?$)/;

const CALLED = /(老板娘?|[园校院店厂所]长|经理|老师|主任|会计|)[,，]?[是叫]?姓([\u4e00-\u9fa5])/;

/** 周老师走了，换成张老师; 园长姓白 */
const readContact: Reader = (clause, field) => {
  const [called, title = "", family = ""] = CALLED.exec(textOf(clause.pieces)) ?? [];
  if (called) return { value: family + title, from: clause.pieces.filter(({ text }) => text.includes("姓")) };
  const { value, from: words } = readWords(clause, field);
  const plainName = (name = "") =>
    name.replace(
      /^.*(?:走|离职|退休|辞职|不[在做干])$|^(?:找|[请麻烦帮我您你给]*改[成为])|(?:在管|负责|对接|接手)$/g,
      "",
    );
  const told = { value: plainName(String(value ?? "")), from: words };
  const { pieces, typed } = clause;
  const isNot = (piece: Piece) => piece.kind === "link" && piece.link === "not";
  const change = pieces.findIndex(
    (piece) => isDeed(piece, "change") || (piece.kind === "field" && piece.fields.includes("contact")),
  );
  // 新客户阳光医院，宋医生，13511112222
  // 新增客户 红星小学 李主任 13511112222
  const isNew = pieces.some((piece) => isDeed(piece, "create"));
  const isEnd = (piece: Piece) => isPause(piece) || (isNew && isA("blank", "value", "record")(piece));
  const after = told.value
    ? []
    : partsOf(pieces.slice(change + 1), isEnd).filter(
        (part) => change >= 0 || isNew || !part.some(isA("customer", "supplier")),
      );
  // 不再是钱工了，请改成孙师傅
  const names = after
    .filter((part) => !part.some(isNot))
    .map((part) => part.slice(part.map((piece) => isDeed(piece, "change")).lastIndexOf(true) + 1))
    .map((part) => withoutLead(part, leadsToValue));
  const from = names.find((part) => TITLED.test(typed(part)));
  return from ? { value: plainName(TITLED.exec(typed(from))?.[0]), from } : told;
};

/** 欠房东的房租补上了, 还李记纸行欠款360 */
export const PAID_OFF =
  /(?:^|[,，我们把去来])还(?:[^没欠差有剩要得是,，][^,，]{0,11})?(?:欠[款的账]|[货借]款)|(?<![没未])(?:[付还交缴补给结发][掉上清完]?了|[付交结]清|[给转]给[他她人家们]+了|给[他她人家们]+了|转过去|[付交缴]的(?=[,，\s]|$))/;

/** 3月4号那批纸，今天从对公账户付了: the day with the deed behind it */
const IS_PAID_THEN = /^才?(?:[从用][^,，的]{2,8})?[付给交转结还]/;

/** 小李垫的，刚才转给他了, but 明天还他 */
const REPAID = /(?:还|报销?)了|[还报]给|给[他她]们?了|(?:[还报转付补打]|已经|都|拿钱)给?[他她我]/;
const LATER = /没|未|[明后下]|回头|改天|月底|再|[要得等]/;

/** What is told of some records in ways of its own. */
const READERS: Readonly<Record<string, Reader>> = {
  "product.unit": readUnit,
  "expense.amount": readAmount,
  "income.amount": readAmount,
  "expense.category": readCategory,
  "income.category": ({ pieces }, field) => {
    // 收废品的老刘 is who paid.
    const text = textOf(pieces).replace(findPartner(pieces), "");
    return { value: INCOMES.find(([, words]) => words.test(text))?.[0] ?? optionIn(text, field), from: [] };
  },
  "expense.payee": readPayee,
  // 上周五换的硒鼓，今天才付
  "expense.date": (clause, field) => {
    const paid = clause.pieces.filter(
      (piece, place) => isA("day", "period")(piece) && IS_PAID_THEN.test(textOf(clause.pieces.slice(place + 1))),
    );
    return { ...readDate(clause, field), ...(toldDay(paid) && { value: toldDay(paid) }) };
  },
  "income.payer": (clause, field) => {
    const payer = findPartner(clause.pieces.filter((piece) => !isA("colleague")(piece)));
    return payer ? { value: payer, from: [] } : readWords(clause, field);
  },
  ...{ "customer.contact": readContact, "supplier.contact": readContact },
  "expense.settled": ({ pieces }) => {
    // 没给发票, 票还没开
    const isBill = (piece: Piece) =>
      [-1, 1].some((by) => /^(?:发票|收据|小票|票)/.test(pieces[pieces.indexOf(piece) + by]?.text ?? ""));
    const text = textOf(pieces);
    // 我先垫的: the shop has not paid yet.
    const isRepaid = partsOf(pieces).some((part) => REPAID.test(textOf(part)) && !LATER.test(textOf(part)));
    const isAdvanced =
      /(?<![标割绵坐脚桌地])垫(?![圈片子资])|自己(?:掏|的(?:钱|微信|支付宝|卡))|[我他她]掏|(?:老板娘?|[哥姐])出的/.test(
        text,
      ) && !isRepaid;
    const isOwed =
      isAdvanced || (pieces.some((piece) => isDeed(piece, "owe") && !isBill(piece)) && !PAID_OFF.test(text));
    return { value: isOwed ? false : null, from: [] };
  },
  ...{ "expense.account": readAccount, "income.account": readAccount },
};

const READERS_BY_TYPE: Readonly<Record<WriteToolField["type"], Reader>> = {
  ...{ text: readWords, number: readNumber, date: readDate },
  // A word of its own tells them.
  ...{ phone: () => ({ from: [] }), bool: () => ({ from: [] }) },
};

export type Args = Record<string, PlanValue>;

/** The values that the clause gives to the fields, and the pieces that tell them. */
export function tellFields(said: Clause, { fields, entity }: WriteTool): { args: Args; used: Set<Piece> } {
  const past = pastOf(said.pieces);
  const used = new Set<Piece>();
  const now = { ...said, pieces: said.pieces.filter((piece) => !past.has(piece)) };
  const args: Args = {};
  // 备注给客户喝的 names nobody who was paid.
  const remark = now.pieces.findIndex((piece) => piece.kind === "field" && piece.fields.includes("remark"));
  const inRemark = remark < 0 ? [] : (partsOf(now.pieces.slice(remark + 1))[0] ?? []);
  const others = { ...now, pieces: now.pieces.filter((piece) => !inRemark.includes(piece)) };
  for (const field of fields) {
    const clause = field.key === "remark" ? now : others;
    const word = clause.pieces.find((piece) => piece.kind === "value" && piece.means[field.key] !== undefined);
    const read = READERS[`${entity}.${field.key}`] ?? READERS_BY_TYPE[field.type];
    const { value, from } =
      word?.kind === "value" ? { value: word.means[field.key], from: [word] } : read(clause, field);
    if (value === undefined || value === null || value === "") continue;
    args[field.key] = value;
    for (const piece of from) used.add(piece);
  }
  return { args, used };
}

/** The clause as if the field had been named in front of it: 35 to 售价改成多少？ */
export const asAnswer = (clause: Clause, field: string): Clause => ({
  ...clause,
  pieces: [{ kind: "field", fields: [field], text: "", at: -1 }, ...clause.pieces],
});

const ONLY_LEADS = isA("blank", "filler", "link", "tells", "record", "field");
const IS_READY = /[要取送拿]/;

/**
 * The values that the sentence corrects in what was just said: 不是500，是560, 昨天的, 付给老王的. Null when it says anything
 * else, or could be said of something new: 吃饭80.
 */
export function tellCorrection(clause: Clause, tool: WriteTool, before: Args): Args | null {
  const { pieces } = clause;
  const { args, used } = tellFields(clause, tool);
  const step = amountStep(pieces);
  if (step && before.amount !== undefined) args.amount = roundMoney(Number(before.amount) + step);
  const past = pastOf(pieces);
  const isMarked = pieces.some((piece) => isDeed(piece, "change")) || past.size > 0;
  const named = pieces.flatMap((piece) => (piece.kind === "field" ? piece.fields : []));
  const isMeant = (key: string) => (named.length > 0 ? named.includes(key) : before[key] !== undefined);
  const [field, other] = tool.fields.filter(({ key, type }) => type === "number" && isMeant(key));
  // 不对，36: the one figure that was told, or the one that is named: 售价也改，40.
  const figure = pieces.find((piece) => isFigure(piece) && !used.has(piece) && !past.has(piece));
  const isCounted = figure?.kind === "count" && !isSum(figure) && field?.key !== "stock";
  const value = figure && field && !other && !isCounted ? numberOf(field.key, figure) : undefined;
  if (figure && field && value !== undefined && args[field.key] === undefined) {
    args[field.key] = value;
    used.add(figure);
  }
  // 抱歉，刚才说快了，是3600: a part that tells nothing of the record only says why.
  const isSaidToBe = /(?:是|实际|就|只)$/.test(textOf(pieces.slice(0, pieces.findIndex(isFigure))));
  const told = partsOf(pieces).filter((part) => !(isMarked || isSaidToBe) || part.some((piece) => used.has(piece)));
  // Of 前天换的 a single character is no matter of its own, but 茶 60 tells of tea.
  const isCrumb = (piece: Piece) => piece.kind === "unknown" && piece.text.length === 1;
  const isOther = (piece: Piece) =>
    !(isCrumb(piece) && (isMarked || !pieces.some(isA("money", "number", "count")))) &&
    !used.has(piece) &&
    !ONLY_LEADS(piece) &&
    !isDeed(piece, "change", "pay", "buy", "owe", "book", "make");
  // 多打了个0
  if (args.amount === 0) args.amount = roundMoney(Number(before.amount) * (/少/.test(textOf(pieces)) ? 10 : 0.1));
  const keys = Object.keys(args);
  // 280 昨天的 corrects, but 吃饭80 names a matter of its own.
  const isNew = !isMarked && args.amount !== undefined && keys.some((key) => /category|payee/.test(key));
  const isAsked = pieces.some(isA("asks")) || /[?？]|(?<!没.*)呢$/.test(textOf(pieces));
  const isForLater = pieces.some(({ kind, text }) => kind === "day" && IS_READY.test(text));
  return keys.length === 0 || isNew || isAsked || isForLater || told.flat().some(isOther) ? null : args;
}
