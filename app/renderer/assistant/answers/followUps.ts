import { addDays, monthStart } from "../../core/basics/dates";
import { findDateRange } from "../../core/reading/days";
import { isA, isDeed, type Piece, textOf } from "../../core/reading/pieces";
import { readSentence, type Sentence, type ShopWords } from "../../core/reading/readSentence";
import { isAbout } from "./query/besideWords";
import { findLimit, type Question, readQuestion } from "./query/question";
import { isName, isWord, questionPieces } from "./query/questionPieces";
import { type Asked, askedWords } from "./query/questionWords.data";
import { STATES } from "./query/topics";

// The last question in other words: "海报卖了几张", then "名片呢".

export const A_MONTH = /^[一1]个月$/;

/** The pieces, in which the 三千 of 三千以上 belongs to the limit. */
function withLimit(pieces: readonly Piece[]): readonly Piece[] {
  const { words = [] } = findLimit(pieces) ?? {};
  return words.some(isA("limit")) ? pieces.map((piece) => (words.includes(piece) ? asLimit(piece) : piece)) : pieces;
}
const asLimit = ({ text, at }: Piece): Piece => ({ kind: "limit", text, at });

/** The pieces that say something, and whether the words around them ask for the same of something else, or point: 那家呢. */
type Said = ReturnType<typeof readAgain>;
export function readAgain(sentence: Sentence) {
  const pieces = withLimit(questionPieces(sentence).filter(({ text }) => /[\p{L}\p{N}]/u.test(text)));
  const isSmall = ({ kind }: Piece) => kind === "filler";
  const places = pieces.flatMap((piece, place) => (isSmall(piece) || isHe(piece) ? [] : place));
  const [from = 0, to = -1] = [places[0], places.at(-1)];
  const around = [...pieces.slice(0, from), ...pieces.slice(to + 1)];
  return {
    said: pieces.slice(from, to + 1),
    asksAgain: around.some(({ text }) => AGAIN.includes(text)),
    pointsAt: pieces.some(isHe),
  };
}

export const isHe = isWord("he");
const AGAIN = ["那", "那么", "换成", "换到", "呢", "怎么样"];

/** What a piece tells. What is told anew takes the place of what was told before. */
type Role = "days" | "limit" | "who" | "purse" | "category" | "goods" | "topic" | "how";

/** Of what a question is about: in this order they stand before what it asks. */
const PARTS = ["days", "limit", "who", "purse", "category", "goods"] as const satisfies readonly Role[];
type Part = (typeof PARTS)[number];

const ROLES = new Map(
  (
    [
      ["who", "walkIn everybody customers suppliers staff vip trade"],
      ["purse", "cash wechat alipay bank accounts"],
      [
        "how",
        "who whichOne what when month part most least dearest cheapest earliest latest longest yet oneOrder much together yuan list times people count ranking first each",
      ],
    ] as const
  ).flatMap(([role, words]) => askedWords(words).map((word): [Asked, Role] => [word, role])),
);

function roleOf(piece: Piece): Role | undefined {
  if (piece.kind === "asked") return piece.what === "he" ? undefined : (ROLES.get(piece.what as Asked) ?? "topic");
  if (isA("customer", "supplier", "colleague", "payee", "code")(piece)) return "who";
  if (isA("goods", "trait", "size")(piece)) return "goods";
  if (isA("period", "day")(piece)) return "days";
  if (isA("limit", "money")(piece)) return "limit";
  if (isA("count", "number", "place")(piece)) return "how";
  // 请客吃饭 is no word of its own, and was understood; a mark tells nothing.
  const isCategory = isA("category", "unknown")(piece) && /[\p{L}\p{N}]/u.test(piece.text);
  return piece.kind === "account" ? "purse" : isCategory ? "category" : undefined;
}

/** 最多的是谁 tells nothing without the question before it. */
export const isOpen = ({ about }: Pick<Question, "about">, mayBeEmpty = false) =>
  (about.size > 0 || mayBeEmpty) && [...about].every((word) => word === "orders" || ROLES.get(word) === "how");

/** What is worked out of the figure before it: 平均一单多少, 比昨天多吗, 占几成, 加上房租呢. */
const WORKED_OUT = askedWords("average perOrder compared sameDays better share except margin");
const isOwnTopic = (topic: Asked) => !WORKED_OUT.includes(topic);
/** What people do with money and goods. 谁拿得最多 behind a question about commissions is about these. */
const DEEDS = askedWords("sold made bought ordered paid received spent came refund invoiced");

export const isState = isWord(
  ...askedWords(
    "owed owesUs settled partial waiting approved rejected accepted drafted sent vip trade normal toInvoice",
  ),
);

/** Which parts of the last question stay when something else is asked: 欠多少 is about all that somebody owes. */
const KEPT: ReadonlyMap<Asked, readonly Part[]> = new Map(
  (
    [
      [
        "phone contact last lines came times address discount credit creditDays prepaid owed weOwe overLimit toInvoice",
        ["who"],
      ],
      ["stock price cost left enough", ["goods"]],
      ["expenses turnover income flows", ["days"]],
      ["sold made bought ordered profit", ["days", "who", "goods"]],
      ["paid received spent refund where", ["days", "who", "category"]],
      ["restocked", ["days", "who", "goods"]],
      ["commission invoiced", ["days", "who"]],
    ] as const
  ).flatMap(([words, roles]) => askedWords(words).map((word) => [word, roles] as const)),
);

/** 华兴 may be several: 装饰那家 tells which, and points at one. */
function chosenName({ said, pointsAt }: Said, before: readonly Piece[], shop: ShopWords): string | undefined {
  const words = textOf(said.filter((piece) => piece.kind !== "filler" && !isHe(piece)));
  // 欠恒丰纸业多少, then 耗材那家呢
  const named = before.find(isA("customer", "supplier"));
  const names = (named?.kind === "supplier" ? shop.supplierNames : shop.customerNames) ?? [];
  const [sister, another] =
    named && pointsAt && words.length > 1
      ? names.filter(
          (name) => name.includes(words) && name.slice(0, 2) === named.name.slice(0, 2) && name !== named.name,
        )
      : [];
  if (named && sister && !another) return before.map((each) => (each === named ? sister : each.text)).join("");
  const place = before.findIndex((piece) => isName(piece) && piece.meant.length > 1);
  const piece = before[place];
  // 做装饰的那个
  const told = said.filter(isName).flatMap(({ meant }) => meant);
  const isTold = (each: string) => (told.length > 0 ? told.includes(each) : each.includes(words));
  const [name, other] = piece && isName(piece) && words ? piece.meant.filter(isTold) : [];
  return name && !other ? textOf(before.slice(0, place)) + name + textOf(before.slice(place + 1)) : undefined;
}

/** 不是纸，是耗材; 不对，我要启明小学的 */
const NOT_THIS =
  /^(?:(?:不对|错了|我说的)?[,，\s]*不是[^是]{1,8}|不对|错了|说错了)[,，\s]*我?(?:是|要|[问说]的?是?)(.+)$/;

const BEFORE = /(?<![上大])再?(?:往?前|上)(?:面的?)?一?个?(天|周|星期|礼拜|月|年)/;

/** 再往前一个月: the days before those of the last question. */
function daysBefore(sentence: Sentence, before: readonly Piece[]): string | undefined {
  const { typed } = sentence;
  const [said, unit] = BEFORE.exec(typed) ?? [];
  const { range, text } = before.find(isA("period", "day")) ?? {};
  // 12月营业额多少, then 上个月营业额多少 in January: who says what they ask for means the calendar's last month.
  const isCalendar = /^上个?[^面]+$/.test(said ?? "") && topicsOf(readQuestion(sentence).about).some(isOwnTopic);
  // 上个月赚了多少, then 比前一个月呢
  const isSame = said && said !== text && !isCalendar && findDateRange(said)?.from === range?.from;
  if (!said || !unit || !range || !(isSame || /^(?:那|呃)?再/.test(typed))) return undefined;
  const to = addDays(range.from, -1);
  const from = { 天: to, 月: monthStart(to), 年: `${to.slice(0, 4)}-01-01` }[unit] ?? addDays(to, -6);
  return typed.replace(said, `${from}到${to}`);
}

/** 什么卖得最好, 库存最少的是什么 */
const asksWhichGoods = (pieces: readonly Piece[]) => pieces.some(isWord("what")) && pieces.some(isInOrder);

const asksWho = (pieces: readonly Piece[]) => pieces.some(isWord("who", "whichOne"));

/** 王芳做了多少, then 谁最多: of all colleagues. */
const ALL_OF: Partial<Record<Piece["kind"], string>> = { customer: "客户", colleague: "员工", supplier: "供货商" };

/** 双面呢 is another kind of the same article. */
function sameArticle(before: readonly Piece[], said: readonly Piece[]): readonly Piece[] {
  const traits = said.filter(isA("trait"));
  const isReplaced = (piece: Piece) => isA("trait")(piece) && traits.some(({ trait }) => trait === piece.trait);
  return said.some(isA("goods", "size")) || traits.length === 0
    ? said
    : [...before.filter((piece) => !isReplaced(piece)), ...said];
}

/** The last question, and what is said now, in pieces. */
interface Again {
  before: readonly Piece[];
  said: readonly Piece[];
  about: Question["about"];
}

const ofRole = (pieces: readonly Piece[], role: Role) => pieces.filter((piece) => roleOf(piece) === role);

/** What stays of the last question: of two periods that were compared neither, and 谁 asks of all of them. */
function keptPart({ before, said, about }: Again, part: Part): readonly Piece[] {
  const pieces = ofRole(before, part);
  // 名片卖了多少盒, then 卖得最好的是什么: of all goods.
  if (part === "goods" && asksWhichGoods(said)) return [];
  // 去年房租付了多少, then 哪个员工做得最多: the rent was made by nobody.
  if (part === "category" && said.some(isWord("made", "sold")))
    return pieces.filter((piece) => !isA("category")(piece));
  if (part === "days" && pieces.length > 1) return about.has("compared") ? pieces.slice(0, 1) : [];
  if (part !== "who" || !(asksWho(said) || said.every(isInOrder))) return pieces;
  // 都是给谁开的 asks for the customers of the same colleague.
  const isOther = about.has("whichOne") || said.some(({ text }) => text.startsWith("给"));
  // 谁接的单 asks for the colleague who served the same customer.
  const isStaff = about.has("staff") && (about.has("oneOrder") || !(about.has("most") || about.has("least")));
  const isKept = ({ kind }: Piece) => (isOther && kind === "colleague") || (isStaff && kind === "customer");
  return pieces.map((piece) => (isKept(piece) ? piece : { ...piece, text: ALL_OF[piece.kind] ?? piece.text }));
}

/** What it is about: what is said now, else what stays. */
const partsText = (again: Again, isKept: (part: Part) => boolean) =>
  PARTS.map((part) => {
    const [next, kept] = [ofRole(again.said, part), keptPart(again, part)];
    if (part === "goods" && next.length > 0) return textOf(sameArticle(kept, next));
    return textOf(next.length > 0 ? next : isKept(part) ? kept : []);
  }).join("");

/** Whether it asks in its own way, and not only for the same figure: 加起来. */
const asksAnew = ({ said }: Pick<Again, "said">) =>
  said.some(({ text }) => /几|^多|多少/.test(text)) || ofRole(said, "how").some((piece) => !isWord("together")(piece));

const isInOrder = isWord("most", "least", "dearest", "cheapest");
const isToldApart = isWord("who", "whichOne", "what", "when", "month", "part");
const isTraded = isWord("made", "sold", "paid", "received", "spent");

/** What the last question asked, without what is said anew: after 未结的单据, 已结的呢 asks for another state. */
function oldAsks(again: Again): string {
  const { before, said } = again;
  const isSaid = (piece: Piece) =>
    isA("asked")(piece) &&
    // 付了多少 behind 做了多少 asks of another deed.
    [isWord(piece.what as Asked), isState, isTraded].some((isKind) => isKind(piece) && said.some(isKind));
  // 今年哪个月最好, then 最差的呢
  const how = ofRole(said, "how");
  const isTurned = how.length > 0 && how.every(isInOrder);
  // 最贵的是哪单, then 谁的
  const isOfOne = before.some(isWord("oneOrder")) && !how.some(isInOrder);
  const isHow = isTurned
    ? isToldApart
    : isOfOne
      ? (piece: Piece) => isInOrder(piece) || isWord("oneOrder")(piece)
      : () => !asksAnew(again);
  const isKept = (piece: Piece) => roleOf(piece) === "topic" || (roleOf(piece) === "how" && isHow(piece));
  return textOf(before.filter((piece) => isKept(piece) && !isSaid(piece)));
}

/** 房租跟水电费一共多少, then 房租不算: the same of those that are left. */
function withoutThese(before: readonly Piece[], said: readonly Piece[]): string | undefined {
  const wordOf = (piece: Piece) => (isName(piece) ? piece.meant.join() : isA("goods")(piece) ? piece.word : "");
  const words = said.map(wordOf).filter(Boolean);
  const left = before.filter((piece) => !words.includes(wordOf(piece)));
  return left.length < before.length && left.some(wordOf) ? textOf(left) : undefined;
}

/** The last questions that asked the same of several, one after the other: 小李做了多少, then 王芳呢. */
export function askedInARow(questions: readonly Sentence[]): readonly { of: string; sentence: Sentence }[] {
  const asked = questions.map((sentence) => {
    const pieces = questionPieces(sentence).filter(({ text }) => /[\p{L}\p{N}]/u.test(text));
    const told = (part: Role) => textOf(ofRole(pieces, part));
    const topics = ofRole(pieces, "topic").flatMap((piece) => (isA("asked")(piece) ? piece.what : []));
    const besides = (part: Part) =>
      [...PARTS.map((each) => (each === part ? "" : told(each))), ...topics.sort()].join();
    return { sentence, told, besides };
  });
  const last = asked.at(-1);
  for (const part of last ? PARTS : []) {
    const isOther = ({ told, besides }: (typeof asked)[number]) =>
      told(part) === "" || besides(part) !== last?.besides(part);
    const same = asked.slice(asked.map(isOther).lastIndexOf(true) + 1);
    const each = new Map(same.map(({ told, sentence }) => [told(part), sentence]));
    if (each.size > 1) return [...each].map(([of, sentence]) => ({ of, sentence }));
  }
  return [];
}

/** 欠得最多那家电话多少: who is meant, as a question, and what is asked of them. */
export function askedOfMost(sentence: Sentence, lastQuestion = ""): { who: string; rest: string } | undefined {
  const pieces = questionPieces(sentence);
  const last = questionPieces(readSentence(lastQuestion, sentence.shop));
  const place = pieces.findIndex((piece) => isHe(piece) || isPerson(piece));
  const [before, rest] = [pieces.slice(0, place), pieces.slice(place + 1)];
  // 来得最勤的客户来了几回 is one question.
  const isAbout = (piece: Piece) =>
    isA("asked")(piece) && KEPT.get(piece.what as Asked)?.[0] === "who" && !isWord(...DEEDS, "times")(piece);
  // A commission is a colleague's, also in 他拿了多少提成 behind 谁做得最多.
  const isOfStaff = rest.some(isWord("commission"));
  const who = isOfStaff ? "哪个员工" : "谁";
  if (place === 0 && isOfStaff && last.some(isInOrder) && asksWho(last)) {
    return { who: last.map((piece) => (asksWho([piece]) ? who : piece.text)).join(""), rest: textOf(rest) };
  }
  return place > 0 && before.some(isInOrder) && rest.some(isAbout)
    ? { who: `${textOf(before).replace(/的$/, "")}的是${who}`, rest: textOf(rest) }
    : undefined;
}
const isPerson = isWord("customers", "staff", "suppliers");

/** 再往前一个月, 不是纸，是耗材: the same in plain words. */
function plainly(typed: Sentence, before: readonly Piece[]): Sentence {
  const text = NOT_THIS.exec(typed.typed)?.[1] ?? daysBefore(typed, before);
  return text ? readSentence(text, typed.shop, typed.now) : typed;
}

/**
 * The last question about something else, as it may be meant: "海报卖了几张", then "名片呢". What is understood first counts;
 * nothing where the sentence says more than that. `told` is whom the last answer has named first.
 */
export function rewordings(typed: Sentence, lastQuestion: string, told = "", first?: ToldFirst): string[] {
  const last = readSentence(lastQuestion.trim(), typed.shop);
  const questions = reworded(typed, last, told, first);
  // 今天谁付过钱, then 都付了多少: what they paid was received.
  const isReceived =
    readQuestion(last).about.has("received") && lastQuestion.includes("付") && !asksWho(questionPieces(typed));
  // 他用了多少, where nobody was named, is not asked of all.
  const isOfNobody = (question: string) => {
    const pieces = questionPieces(readSentence(question, typed.shop));
    return (
      readAgain(typed).pointsAt &&
      !asksWho(pieces) &&
      !pieces.some((piece) => /^(?:who|category)$/.test(roleOf(piece) ?? ""))
    );
  };
  // 除了工资以外的呢, then 最大的一笔: not of the wages.
  const isTurned = (question: string) => {
    const again = readSentence(question, typed.shop);
    const isExcept = (sentence: Sentence) => questionPieces(sentence).some(isWord("except"));
    return isExcept(last) && !isExcept(again) && takenAlong(typed, again).some((text) => !findDateRange(text));
  };
  const meant = questions.filter((question) => !isOfNobody(question) && !isTurned(question));
  return isReceived ? meant.map((question) => question.replace(/付/g, "收")) : meant;
}

/** Who or what the answer to 谁做得最多 and 什么卖得最好 was. */
export interface ToldFirst {
  part: Part;
  text: string;
}

/** 谁开单最多, then 开了几单: of the one who was told, and not of all. */
function ofToldFirst(again: Again, { part, text }: ToldFirst): string | undefined {
  const { said, about } = again;
  const topics = topicsOf(about);
  const isOfHim =
    topics.every((topic) => KEPT.get(topic)?.includes(part)) && (topics.length > 0 || /^多少钱?$/.test(textOf(said)));
  // 去年谁做得最多, then 今年来了几次
  const days = topics.length > 0 ? ofRole(said, "days") : [];
  const isOther =
    PARTS.some((each) => ofRole(said, each).length > days.length * Number(each === "days")) ||
    said.some(isWord(...ASKS_ANOTHER)) ||
    (part === "who" && asksWho(said));
  if (!isOfHim || isOther || !asksAnew(again)) return undefined;
  // 谁的提成最高, then 拿了多少
  const topic = again.before.filter((piece) =>
    topics.length === 0
      ? roleOf(piece) === "topic"
      : topics.every((topic) => DEEDS.includes(topic)) && isWord("commission")(piece),
  );
  // 今年谁花钱最多, then 电话多少: that is the same in all years.
  const isOfHimAlone = topics.length > 0 && topics.every((topic) => KEPT.get(topic)?.length === 1);
  const isKept = (each: Part) => each !== "who" && !isOfHimAlone;
  const keptOf = (each: Part) => (each === "days" && days.length > 0 ? [] : keptPart(again, each));
  return (
    PARTS.map((each) => (each === part ? text : textOf(isKept(each) ? keptOf(each) : []))).join("") +
    textOf([...topic, ...said])
  );
}
const ASKS_ANOTHER = askedWords("most least dearest cheapest each by ranking first together differs staff customers");

function reworded(typed: Sentence, last: Sentence, told: string, first?: ToldFirst): string[] {
  const before = questionPieces(last);
  const sentence = plainly(typed, before);
  const all = readAgain(sentence);
  const { said, asksAgain } = all;
  if (said.length === 0 || before.length === 0) return [];
  const chosen = chosenName(all, before, typed.shop);
  if (chosen) return [chosen];
  const { about, days, unread } = readQuestion(sentence);
  // 证件照多少钱, then 三个人一起拍呢: that price so many times, and nothing that was sold.
  const isPriced = isAbout(readQuestion(last).about, "goods price|yuan !period !customer");
  if (isPriced && said.some((piece) => isA("count")(piece) && piece.value > 1)) return [];
  if (unread.length > 0 || days.some(({ words }) => A_MONTH.test(words))) return [];
  if (about.has("again")) return [textOf(before)];
  if (isWhole(sentence, last)) return [textOf(said)];

  const again: Again = { before, said, about };
  const isSaid = (part: Part) => ofRole(said, part).length > 0;
  const isAsked = asksAnew(again);
  const left = about.has("except") ? withoutThese(before, said) : undefined;
  if (left) return [left];
  if (WORKED_OUT.some((word) => about.has(word)) || /^加上?$/.test(said[0]?.text ?? ""))
    return [PARTS.map((part) => textOf(keptPart(again, part))).join("") + oldAsks(again) + textOf(said)];

  const ofFirst = first && before.some(isInOrder) && ofToldFirst(again, first);
  if (ofFirst) return [ofFirst];

  const rest = textOf(said.filter((piece) => !PARTS.includes(roleOf(piece) as Part)));
  // 名片卖了几盒, then 小李开了几单: of all goods.
  const isOrder = about.has("orders") && isSaid("who");
  const same = partsText(again, (part) => part !== "goods" || !isOrder) + (isOrder ? "" : oldAsks(again)) + rest;
  const topics = toldTopics(about, said);
  if (isTaken(said) && before.some(isWord("commission"))) return [same];
  if (topics.length === 0) {
    // 华兴装饰那单多少钱 is about the order, and not about the goods that were asked for.
    const ofParts = partsText(again, (part) => part !== "goods") + rest;
    if (isOrder) return [ofParts];
    // Without a part of the last question a few words would ask of everything.
    return ofParts === rest ? [same] : [same, ofParts];
  }
  const areDeeds = topics.every((topic) => DEEDS.includes(topic));
  const asks =
    isAsked || asksAgain || isPart(typed.typed, said) || textOf(said).includes("还是") || said.some(isWord("yet"));
  // 收到了 asks for nothing.
  if (areDeeds && !asks) return [];

  /** Another question about the same people, days or goods. */
  const parts = topics.flatMap((topic) => KEPT.get(topic) ?? []);
  // 今年做得最多的客户是谁, then 电话多少
  const isOpenName = (piece: Piece) => told !== "" && isPerson(piece) && before.some(isInOrder);
  const isNamed = parts.some(
    (part) => part !== "days" && (isSaid(part) || ofRole(before, part).some((piece) => !isOpenName(piece))),
  );
  const whom = parts.includes("who") && !isNamed && !asksWho(said) ? told : "";
  // 今天那单付了多少，还差多少; but 一共还欠多少 asks for all.
  const isOfOrder =
    /那(?:一?[单笔批]|一?张单)/.test(last.typed) && said.some(isWord("owed")) && !said.some(isWord("together"));
  const isOfThese = OF_THESE.test(typed.typed) || isOfOrder;
  const isKept = (part: Part) =>
    (parts.includes(part) && !(whom && part === "who")) ||
    (part === "days" && !isNamed && !whom) ||
    // 我在数现金抽屉，账上应该有多少
    (part === "purse" && !before.some(isA("asked")));
  const other = whom + partsText(again, (part) => isKept(part) || isOfThese) + rest;
  // 没付的呢 is a part of what was asked for, 谁拿得最多 about the same, and 欠多少 a question of its own.
  const isOfSame = !namesDebt(said) && Object.values(STATES).some((states) => topics.some((topic) => topic in states));
  // 做了多少 behind 欠多少 asks for no part of the debts, and 卖了多少 behind 进价多少 for no price.
  const isOfOther =
    (before.some((piece) => isState(piece) || isWord("paidYet", "yet")(piece)) && isAbout(about, "much|yuan|times")) ||
    (before.some(isWord(...STANDING)) && isAsked);
  // 上次进纸是什么时候, then 进了多少: that time.
  const areSame = topics.every((topic) => readQuestion(last).about.has(topic));
  // 启明小学欠多少, then 最早那单都有啥: of those that are owed.
  if (before.some(isState) && /最.{1,3}那一?[单笔张]/.test(typed.typed)) return [same];
  return ((areDeeds || areSame) && !isOfOther) || (!isAsked && isOfSame && !PARTS.some(isSaid))
    ? [same, other]
    : [other, same];
}

/** 小陈拿多少钱 is read as his wage. */
const isTaken = (said: readonly Piece[]) => said.some((piece) => isWord("wage")(piece) && piece.text.startsWith("拿"));

/** What stands in a record, whatever was done. */
const STANDING = askedWords("cost stock price left enough phone contact address discount credit creditDays");

/** What a shop asks of a day or month, whoever and whatever was spoken of before: 昨天开了几单, 去年房租交了多少. */
const TAKEN_BY_DAY = askedWords(
  "received net invoiced refund spent cameIn profit ordered restocked orders oneOrder category expenses turnover income flows",
);

/** 欠多少 asks for all that somebody owes, and 没付的 for a part of what was told. */
const namesDebt = (pieces: readonly Piece[]) => pieces.some(({ text }) => /[欠债赊]/.test(text));

/** What a question must tell to need nothing of the one before it. */
function needs(topic: Asked, said: readonly Piece[]): readonly Part[] {
  // 昨天做了多少钱 and 二月比一月少做了多少 ask for the takings, 今年卖了多少 behind the price of something for that.
  const isTakings = said.some(isWord("yuan", "most")) || ofRole(said, "days").length > 1;
  // 华兴装饰一共付了多少: all that they ever paid.
  const isOfAllTimes = said.some(isWord("together")) && said.some(isA("customer", "supplier"));
  if (isOfAllTimes && said.some(isWord("paid"))) return ["who"];
  if (TAKEN_BY_DAY.includes(topic) || (isTakings && (topic === "sold" || topic === "made"))) return ["days"];
  if (topic === "sold") return ["days", "goods"];
  // 今天付了哪些钱 asks for what the shop has spent, and 今天付了多少 maybe for what a customer gave.
  if (topic === "paid" && said.some(isWord("what"))) return ["days"];
  if (topic === "balance") return ["purse"];
  // 谁没给钱 asks of the orders that were told, 谁欠钱 of everybody, and 恒丰纸业的货款还有多少没付 of one.
  const isOfOrders = topic === "owed" && !namesDebt(said) && ofRole(said, "who").length === 0;
  if (isOfOrders) return ["days", "who"];
  return (
    KEPT.get(topic)?.filter((part) => part !== "goods" || !KEPT.get(topic)?.includes("who")) ??
    (WORKED_OUT.includes(topic) ? PARTS : ["who"])
  );
}

/** 其中还有多少没付 limits what was asked for, and takes nothing of it away. */
const OF_THESE = /其中|^[那这]?里[头面]/;

/** 其中工资多少, 里头还有谁没付清, 面馆那单多少钱, 这几家加起来 */
const OF_THE_LAST = /^(?:[两2三3]个?[人家]|[俩仨])(?!月)|其中|^[那这]?里[头面]|[那这](?:一?[单笔张]|几[单笔张家个])/;

/** 再加十个胸牌一共多少钱, but neither 房租加水电一共多少 nor 最便宜的一单多少钱 is about a draft. */
const isOfDraft = ({ pieces, typed }: Sentence) =>
  pieces.some(
    (piece) =>
      (isDeed("change", "remove", "lower")(piece) && typed[piece.at - 1] !== "最") ||
      (piece.kind === "link" && piece.link === "more"),
  ) && pieces.some(isA("goods", "trait", "count", "number", "money"));

/** 现金的, 小李开的: a part of what was asked for. */
const isPart = (typed: string, said: readonly Piece[]) => typed.endsWith("的") && ofRole(said, "how").length === 0;

/** Whether nothing in the sentence points at what was said before. */
export function isOpenToBoth(sentence: Sentence): boolean {
  const { said, asksAgain, pointsAt } = readAgain(sentence);
  // 金鼎装饰我们给他打几折
  const isPointing = pointsAt && !said.some(isA("customer", "supplier", "colleague"));
  const isOfThatDay = readQuestion(sentence).about.has("thatDay");
  return (
    !isPart(sentence.typed, said) && !asksAgain && !isPointing && !isOfThatDay && !OF_THE_LAST.test(sentence.typed)
  );
}

/** Whom, what or which days the sentence tells itself. */
export const partsTold = (sentence: Sentence): readonly Part[] =>
  PARTS.filter((part) => ofRole(readAgain(sentence).said, part).length > 0);

/** Whom, what and which days the question has from the one before it. */
export const takenAlong = ({ typed }: Sentence, question: Sentence): string[] =>
  PARTS.flatMap((part) => ofRole(questionPieces(question), part))
    .map(({ text }) => text)
    .filter((text) => !typed.includes(text));

const OF_RECORDS = askedWords("orders oneOrder category");

/** What it asks of the records, and whether it asks for somebody; nothing where it only tells something, or speaks of a draft. */
function askedOfRecords(sentence: Sentence) {
  const { said } = readAgain(sentence);
  const { about } = readQuestion(sentence);
  // 欠钱最多的三家是哪些
  const isRanked = about.has("most") && about.has("owed") && !about.has("oneOrder");
  const asksWhom = isRanked || (["who", "whichOne", "people"] as const).some((word) => about.has(word));
  // 海棠印务电话 and 今天未结的单据 ask without a word for it.
  const isList = isWord("orders", "phone", "contact", "address");
  const asks =
    asksWhom ||
    said.some((piece) => isA("asked")(piece) && /[几哪啥多]|什么|怎/.test(piece.text)) ||
    (said.some(isList) && !sentence.pieces.some(isA("count", "number", "money"))) ||
    // 各账户余额
    said.some(isWord("each")) ||
    asksWhetherPaid(said);
  // 上个月和这个月比，哪个月卖得多 tells both, and 和1月份比差多少 only one of them.
  const areBoth = ofRole(said, "days").length > 1;
  const compared = areBoth ? askedWords("turnover") : [];
  const isHalf = about.has("compared") && !areBoth;
  // 上次进价多少 needs the goods, as 进价多少 does.
  const [, other] = toldTopics(about, said);
  const own = toldTopics(about, said).filter((topic) => !/^(?:last|perMonth|daily)$/.test(topic) || !other);
  const topics = [...own, ...OF_RECORDS.filter((word) => about.has(word)), ...compared];
  return { said, asksWhom, topics: asks && !isHalf && !isOfDraft(sentence) ? topics : [] };
}

/** 房租交了没, 水电费付了吗 */
const asksWhetherPaid = (said: readonly Piece[]) => said.some(isA("category")) && said.some(isWord("yet", "paidYet"));

/** 客户有多少个 counts those on file, whoever came on the days that were spoken of. */
const COUNTS_FILED = /^(?:我们|店里|现在|一共|总共)*(?:客户|员工|供货商|货品)(?:现在|一共|总共)*有?(?:多少|几)[个家种]/;

/** What a question can be about that the one before it had nothing to do with. */
function namesRecords(said: readonly Piece[], before: readonly Piece[]): boolean {
  const isOf = (...kinds: Parameters<typeof isA>) => before.some(isA(...kinds));
  // 哪些支出还没付, 哪些报价还没成交
  const isListed = (["expenses", "quotes"] as const).some(
    (word) => said.some(isWord(word)) && !before.some(isWord(word)),
  );
  return (
    (said.some(isWord("what", "whichOne")) && isListed) ||
    (asksWhetherPaid(said) && !isOf("category")) ||
    // 最近一笔进货是什么时候
    (said.some(isWord("restocked")) && said.some(isWord("last", "latest")) && !isOf("supplier", "goods")) ||
    // 谁还没给钱 asks for customers.
    (asksWho(said) && said.some(isWord("owed")) && isOf("colleague", "supplier"))
  );
}

/**
 * 明天要交什么货, and 哪些单还没收钱 where no orders or days were asked about, name what the shop itself has to see to: of all its
 * customers, whichever of them was spoken of before. 明天来拿什么 is asked of one, and 这个月要交多少 behind the rent of that.
 */
function isOfWholeShop(said: readonly Piece[], before: readonly Piece[]): boolean {
  const isOther = (piece: Piece) => ["who", "category"].includes(roleOf(piece) ?? "") && !isA("customer")(piece);
  if (ofRole(said, "who").length > 0 || before.some(isOther)) return false;
  const isDue = (piece: Piece) => isWord("deliver")(piece) && !/[来取拿]/.test(piece.text);
  if (said.some(isDue)) return ofRole(said, "days").length > 0 && /[什啥哪几货活单]/.test(textOf(said));
  const isNew = !before.some(isWord("orders")) && ofRole(before, "days").length === 0;
  const asksWhich = (piece: Piece) => isWord("orders")(piece) && /[哪几多]/.test(piece.text);
  const isOpenState = (piece: Piece) => isWord("owed", "toInvoice", "waiting")(piece) && !piece.text.endsWith("的");
  return isNew && said.some(asksWhich) && said.some(isOpenState);
}

/**
 * Whether it is a question of its own: it tells itself of whom, of what or of which days it asks, and takes nothing along
 * from the conversation. 昨天几单 behind 小陈今天开了几单 asks the same of another day, and is none.
 */
export function isWhole(sentence: Sentence, last = readSentence("")): boolean {
  const { said, asksWhom, topics } = askedOfRecords(sentence);
  const { said: before, topics: lastTopics, asksWhom: askedWhom } = askedOfRecords(last);
  const asksOther = asksWhom || asksWhichGoods(said) || (topics.includes("paid") && said.some(isWord("what")));
  const tells = (part: Part) =>
    ofRole(said, part).length > 0 || (part === "who" && asksWhom) || (part === "goods" && asksWhichGoods(said));
  // 待开票的有多少 behind 今天收了多少: nobody was named whom it could mean.
  const isNobody = before.length > 0 && !askedWhom && ofRole(before, "who").length === 0;
  const isTold = (part: Part) => tells(part) || (part === "who" && isNobody);
  if (COUNTS_FILED.test(sentence.typed)) return true;
  if (isOpenToBoth(sentence) && topics.length > 0 && (namesRecords(said, before) || isOfWholeShop(said, before)))
    return true;
  if (!isOpenToBoth(sentence) || !topics.some((topic) => needs(topic, said).every(isTold))) return false;
  // 小李提成多少, then 小陈拿多少钱: the same of him, and not his wage.
  if (isTaken(said) && lastTopics.includes("commission")) return false;
  const isSame = lastTopics.some((topic) => topics.includes(topic));
  const isOther = (part: Part) => {
    const [old, next] = [ofRole(before, part), ofRole(said, part)].map(textOf);
    return next === "" || (old !== "" && old !== next);
  };
  return !isSame || asksOther || !PARTS.every(isOther);
}

/** 昨天那单多少钱 asks for no turnover, though that is what it would be alone. */
const toldTopics = (about: Question["about"], said: readonly Piece[]) =>
  topicsOf(about).filter((word) => word !== "turnover" || said.some(isWord(word)));

/** 欠多少 and 电话 ask of somebody whom they do not name. */
export function isOfSomebody(sentence: Sentence): boolean {
  const { said } = readAgain(sentence);
  const isNamed = asksWho(said) || said.some(isWord("together")) || PARTS.some((part) => ofRole(said, part).length > 0);
  return !isNamed && topicsOf(readQuestion(sentence).about).some((topic) => KEPT.get(topic)?.includes("who"));
}

export const topicsOf = (about: Question["about"]) =>
  [...about].filter((word) => !NO_TOPIC.includes(word) && !ROLES.has(word));

/** What a question tells besides what it asks for. */
const NO_TOPIC = askedWords(
  "orders products customer supplier colleague account category goods period orderCode phoneNumber he",
);
