import { roundQty } from "../../core/basics/numbers";
import { mainCustomer, SURNAMES } from "../../core/reading/customers";
import { UNITS } from "../../core/reading/figures";
import { findNewcomers, isHeardAs } from "../../core/reading/learnt/roles";
import { isTelling } from "../../core/reading/leftOver";
import { isCommonWord } from "../../core/reading/names";
import { isA, isDeed, type Piece, type PieceOf, textOf } from "../../core/reading/pieces";
import { plainText } from "../../core/reading/plainText";
import { fitOf, type Goods } from "../../core/reading/priceList";
import { readSentence, type Sentence } from "../../core/reading/readSentence";
import { isCraft, isPrinting } from "../../core/reading/words";
import { clausesOf, isFigure, isLink } from "./clauses";
import { readAsOrder, SAME_SIZE } from "./orderWords";
import { withPauses } from "./wantedItems";
import { withWholeNames } from "./wholeNames";

// The sentence as one that orders something: with a customer who may be new, and with its words as they are meant in the end.

const IS_PLACE = /[店馆厂班园院校会司局所部队社场行业学]$/;
/** 海棠书店 is not the 海棠印务 whose name begins alike: its order would be the other one's debt. */
function findNamesake(sentence: Sentence): string {
  const [named] = sentence.pieces.filter(isA("customer"));
  if (!named) return "";
  const isOther = (name: string) => {
    const rest = plainText(name).startsWith(named.text) && name.slice(named.text.length);
    return (
      rest &&
      IS_PLACE.test(rest) &&
      !named.meant.some((known) => known.includes(rest) || named.text.length >= known.length)
    );
  };
  return findNewcomers(sentence).find(isOther) ?? "";
}

const isNamed = isA("goods", "trait", "unknown");
/** Clauses that order something for nobody on file; 王姐打20张 is the work of a colleague. */
const ordersOfOthers = ({ pieces }: Sentence) =>
  clausesOf(pieces)
    // 王老师要奖状六十张, too, but 李总300张 tells for whom some of them are.
    .filter(
      (clause) => clause.some(isFigure) && clause.some(clause.some(isDeed("make")) ? isNamed : isA("goods", "trait")),
    )
    .filter(
      (clause) => !clause.some(isA("customer")) && clause.find(({ kind }) => kind !== "blank")?.kind !== "colleague",
    )
    .map((clause) => textOf(clause).trim());

/** 陈工20张A4彩色 and 黄六打20张 begin with whom it is for. */
const CALLED = new RegExp(
  `^[${SURNAMES}](?:(?:[工总姐哥]|老师|师傅|经理|主任|老板)(?=[打印复做订要\\d])|(?<=[李王赵孙吴郑陈刘杨徐朱黄])[三四五六七八九](?=[打印复做订]))`,
);
/** Everybody in no file who orders: whoever listens for names misses the second of two. */
function findBuyers(sentence: Sentence): string[] {
  const heard = findNewcomers(sentence);
  const called = ordersOfOthers(sentence).flatMap((text) => CALLED.exec(text)?.[0] ?? []);
  return [...heard, ...called.filter((name) => !heard.some((other) => plainText(other).includes(name)))];
}

/**
 * 启明小学名片2盒，李娜海报3张: who else orders something of their own beside a customer on file. 张老师的名片3盒 may be the school's.
 */
function findOthers(sentence: Sentence): string[] {
  const orders = ordersOfOthers(sentence);
  return findBuyers(sentence).filter((name) => {
    const said = plainText(name);
    return orders.some((text) => text.startsWith(said) && text[said.length] !== "的");
  });
}

/** 摆在路口三天就撤, 让人排队站的, 送3号楼706室, 他老婆, 二楼八间 and 一班到八班 are nobody's name. */
const NO_NAME =
  /^(?:[摆放挂贴立钉靠][在到]|[让叫]人|送.*\d|[他她我]?(?:老[婆公]|媳妇|爱人|对象|儿子|女儿|闺女|孙[子女])$)|[\d一二三四五六七八九十][间桌户]$|到[\d一二三四五六七八九十]+.$/;

/** 城建院小杜 and 鸿发建材张总 name a firm, and whom to ask for there. */
const AT_FIRM = new RegExp(
  `^(.{2,}(?:[厂店馆院局部处科校学行社楼吧业市材]|公司|集团))((?:[${SURNAMES}](?:[工总姐哥]|老师|师傅|经理|主任))|[小老][${SURNAMES}])$`,
);
/** The sentence with its customers, of whom the first may be a new one. */
export function readOrder(sentence: Sentence): Sentence {
  const { typed, shop, customerName } = sentence;
  const namesake = findNamesake(sentence);
  const newcomers = customerName
    ? [namesake].filter(Boolean)
    : findBuyers(sentence)
        // 医院大门口要挂条幅, 门诊三楼换门牌
        .map((name) => name.replace(/(?:[大正前后侧]门[口前上]?|门[口前上]|[换要])$/, ""))
        .filter((name) => name.length > 1 && !NO_NAME.test(name))
        .flatMap((name) => AT_FIRM.exec(name)?.slice(1) ?? name);
  const [stranger, ...others] = newcomers;
  if (!stranger) {
    const beside = customerName ? findOthers(sentence) : [];
    const customerNames = [...(shop.customerNames ?? []), ...beside];
    return beside.length > 0 ? readSentence(typed, { ...shop, customerNames }) : sentence;
  }
  // 面馆 is 李姐面馆 where there is no other, and so is 李姐的面馆.
  const [known, other] = (shop.customerNames ?? []).filter((name) => name.endsWith(stranger.replace("的", "")));
  return known && !other && !isCommonWord(stranger)
    ? readSentence(typed, { ...shop, contacts: [{ name: stranger, kind: "customer", of: known }] })
    : readSentence(typed, { ...shop, customerNames: [stranger, ...others] });
}

const IS_SAME_SIZE = new RegExp(`^(?:${SAME_SIZE})$`);

/** 一半双面 and 一样多 of what was counted before. 一半红的 only describes it, and 先付一半 tells of money. */
function withRelativeCounts(pieces: readonly Piece[]): readonly Piece[] {
  // 96页，一张纸缩印6页 are 16.
  const packed = pieces.find((piece) => piece.kind === "rate" && /[页面个张份]$|[页面].*一[张面页]/.test(piece.text));
  const isOfSheets = (piece: Piece) => piece.kind === "trait" && /^(?:paper|colour|sides)$/.test(piece.trait);
  // 锦旗一面，感谢信一张彩色
  const arePrints = pieces.some(isOfSheets) && !pieces.some(({ text }) => text.endsWith("旗"));
  return pieces.map((said, place): Piece => {
    const other = pieces.slice(0, place).map(isA("size")).lastIndexOf(true);
    const size = pieces[other];
    const isOfOther = size?.kind === "size" && pieces.slice(other, place).some(isA("goods", "trait"));
    if (isOfOther && IS_SAME_SIZE.test(said.text)) return { ...size, text: said.text, at: said.at };
    // 教案正反打，八十六面 are 43 sheets.
    const piece = said.kind === "count" && said.unit === "面" && arePrints ? { ...said, unit: "页" } : said;
    if (piece === packed) return { kind: "filler", text: piece.text, at: piece.at };
    const isPacked =
      piece.kind === "count" && (/[个张份]$/.exec(packed?.text ?? "")?.[0] ?? "页面").includes(piece.unit);
    if (packed?.kind === "rate" && isPacked)
      return { ...piece, unit: "页", value: Math.ceil(roundQty((piece.value * packed.value) / 100)) };
    const before = pieces.slice(0, place).filter((each) => !isA("blank", "filler")(each));
    const [count, last] = [before.filter(isA("count")).at(-1), before.at(-1)];
    // 一令，也就是500张; 96页，双面打印是48张纸
    const told = pieces[place - 1]?.text ?? "";
    const isAgain =
      piece.kind === "count" &&
      ((told === "就是" && piece.value === count?.value) ||
        (told.endsWith("是") && count?.unit === "页" && piece.value === Math.ceil(count.value / 2)));
    if (isAgain) return { kind: "filler", text: piece.text, at: piece.at };
    const next = pieces.slice(place + 1).find((each) => !isA("blank", "filler")(each));
    // 先给一半, 付一半钱
    const isOfMoney = pieces[place - 1]?.text === "给" || next?.text === "钱";
    const isRelative =
      piece.kind === "rate" && /半|多|数量/.test(piece.text) && !isDeed("pay", "receive")(last) && !isOfMoney;
    const { text, at } = piece;
    // 电话打一半 tells of no money.
    const isOfTalk = /[说讲聊谈打]$/.test(pieces[place - 1]?.text ?? "");
    if (isRelative && !count && isOfTalk) return { kind: "unknown", text, at };
    if (!isRelative || !count) return piece;
    const isCount = isDeed("make")(last) || [last, next].some((each) => each && isA("goods", "trait")(each));
    return isCount ? { ...count, value: (count.value * piece.value) / 100, text, at } : { kind: "filler", text, at };
  });
}

const isSheets = (piece: Piece): piece is PieceOf<"count" | "pages"> =>
  piece.kind === "pages" || (piece.kind === "count" && /[页张]/.test(piece.unit));
/** 85张，60张黑白，剩下的彩色, and 每本85页，60页黑白: the 60 are some of the others, which are in colour. */
function withRest(pieces: readonly Piece[]): readonly Piece[] {
  const rest = pieces.find(({ text }) => /^(?:其[余他它]|剩|余下|后[面边头]).*[黑彩]/.test(text));
  const value = rest?.text.includes("彩") ? "彩色" : "黑白";
  const before = pieces.slice(0, rest ? pieces.indexOf(rest) : 0);
  const sheets = before.filter(isSheets);
  const [whole, part, other] = sheets;
  const isColour = (piece: Piece) => piece.kind === "trait" && piece.trait === "colour";
  const [colour, another] = before.filter(isColour);
  const isOfPart = whole && part && !other && part.value < whole.value && colour && !another;
  if (!rest || !isOfPart || (colour.kind === "trait" && colour.value === value)) return pieces;
  // 前4页彩色，其余黑白双面
  const next = pieces[pieces.indexOf(rest) + 1];
  const sides = next?.kind === "trait" && next.trait === "sides" ? [next] : [];
  return pieces.flatMap((piece): Piece[] => {
    const { text, at } = piece;
    if (piece === rest) return [{ kind: "filler", text, at }];
    if (piece === whole) return [piece, { kind: "trait", trait: "colour", value, text: value, at }, ...sides];
    return piece === part ? [{ kind: "filler", text: "其中", at }, piece] : [piece];
  });
}

/**
 * A4彩色12张，客人嫌贵改成黑白了: what is said in the place of something else. 展板10块，都是KT板 tells by another name what the price
 * list lacks.
 */
function withoutReplaced(pieces: readonly Piece[], products: readonly Goods[] = []): readonly Piece[] {
  const isLacking = (piece: Piece) =>
    piece.kind === "goods" && !products.some((product) => fitOf(piece.word, product) > 1);
  const clauses = clausesOf(pieces);
  const renamed = clauses.flatMap((clause, place) =>
    /^(?:都|全部?)都?[是用]/.test(textOf(clause)) && clause.some(isA("goods")) && !clause.some(isA("count"))
      ? (clauses[place - 1] ?? []).filter(isLacking)
      : [],
  );
  const changed = pieces.flatMap((piece, place) =>
    piece.kind === "trait" && isDeed("change")(pieces[place - 1])
      ? pieces.slice(0, place).filter((each) => each.kind === "trait" && each.trait === piece.trait)
      : [],
  );
  const replaced = [...renamed, ...changed];
  return pieces.map((piece) => (replaced.includes(piece) ? { kind: "filler", text: piece.text, at: piece.at } : piece));
}

/** 本来说要过塑，那就不塑了, 要装订的，不订了: what is taken back of the work. */
function withoutDeclinedWork(pieces: readonly Piece[]): readonly Piece[] {
  const declined = pieces.flatMap((piece, place) => {
    const next = pieces[place + 1];
    const isOff = isLink(piece, "not") && next?.kind === "goods" && pieces[place + 2]?.text.startsWith("了");
    const [, work = isOff && next.word] = /^不(.)了$/.exec(piece.text) ?? [];
    const isIt = (each: Piece) => work && each.kind === "goods" && isCraft(each.word) && each.word.includes(work);
    return pieces.slice(0, place).filter(isIt).slice(-1);
  });
  const isReason = (piece: Piece) => declined.includes(piece);
  const isQuiet = (piece: Piece) => declined.includes(piece) || isA("filler", "deed", "link")(piece);
  const gone = clausesOf(pieces).filter(
    (clause) => clause.some((piece) => declined.includes(piece)) && clause.every(isQuiet),
  );
  return pieces
    .filter((piece) => !gone.some((clause) => clause.includes(piece)))
    .map((piece) => (isReason(piece) ? { kind: "filler", text: piece.text, at: piece.at } : piece));
}

/** 最近生意好，手提袋来一百个: why somebody comes limits nothing. */
function withoutReason(pieces: readonly Piece[]): readonly Piece[] {
  const clauses = clausesOf(pieces);
  const first = clauses.findIndex((clause) => clause.some(isA("goods", "trait", "count", "size", "money")));
  const reasons = clauses.slice(0, Math.max(first, 0)).filter((clause) => clause.some(isA("unknown", "tells")));
  // 号码布不做了，改做胸牌300个; 过塑35张，名片先不做了
  const gone = clauses.filter(
    (clause) =>
      clause.some(isDeed("remove")) &&
      clause.some(isA("goods", "trait", "unknown")) &&
      !clause.some(isFigure) &&
      clauses.some((other) => other !== clause && other.some(isA("goods")) && other.some(isFigure)),
  );
  // 海报不做了，改成条幅5米: what is wanted instead is a wish like any other.
  const isInstead = (piece: Piece) =>
    isDeed("change")(piece) && gone.some((clause) => clauses[clauses.indexOf(clause) + 1]?.includes(piece));
  // 展架坏了一个, or 倒了一个，再补一个展架
  const wordsIn = (clause: readonly Piece[]) => clause.filter(isA("goods")).map(({ word }) => word);
  // How many are spoilt is known by their verb: 做 and 拿 are deeds.
  const isLost = ({ kind, text }: Piece, at: number, clause: readonly Piece[]) =>
    (kind === "tells" && /^[坏错]/.test(text)) ||
    (text === "了" &&
      clause[at - 1]?.kind === "unknown" &&
      (clause[at + 1]?.kind === "count" || /[破旧烂断裂掉色]$/.test(clause[at - 1]?.text ?? "")));
  const broken = clauses.filter(
    (clause, place) =>
      clause.some(isLost) &&
      wordsIn(clause).length > 0 &&
      clauses.slice(place + 1).some(
        (other) =>
          other.some(isFigure) &&
          // 照了两份证件照，又打了3张黑白A4
          !other.some(isA("trait")) &&
          // 展架破了，换两个易拉宝
          (/换/.test(textOf(other)) ||
            wordsIn(other).every((word) => wordsIn(clause).some((was) => word.includes(was)))),
      ),
  );
  // 被撕了两张，再印五张: what it is was told there alone.
  const isNamed = clauses.some((clause) => !broken.includes(clause) && wordsIn(clause).length > 0);
  const isReason = (piece: Piece) =>
    gone.some((clause) => clause.includes(piece)) ||
    broken.some(
      (clause) => clause.includes(piece) && !isA("customer", ...(isNamed ? [] : (["goods", "trait"] as const)))(piece),
    ) ||
    (isA("period", "tells")(piece) && reasons.some((clause) => clause.includes(piece)));
  return pieces.flatMap((piece): Piece[] => {
    if (isInstead(piece)) return [];
    return [isReason(piece) ? { kind: "filler", text: piece.text, at: piece.at } : piece];
  });
}

/** 打A4黑白600张，昨天说的500张不算了: whole clauses that hold no more. */
function withoutGone(pieces: readonly Piece[], said: readonly Piece[]): readonly Piece[] {
  const isGone = isHeardAs("gone", said);
  // 说好25一盒 holds.
  const counted = clausesOf(pieces).filter((clause) => clause.some(isFigure) && !clause.some(isA("money", "rate")));
  const gone = counted.filter((clause) => clause.every(isGone));
  return gone.length < counted.length
    ? pieces.filter((piece) => !gone.some((clause) => clause.includes(piece)))
    : pieces;
}

/** 荣誉证书80本，校长说每个孩子都是一颗星 orders no stars. Talk that names something is noted, and other talk is not. */
function withoutTalk(pieces: readonly Piece[], said: readonly Piece[]): readonly Piece[] {
  const isTalk = isHeardAs("talk", said);
  const isKept = isA("day", "period", "customer", "money", "rate");
  const clauses = clausesOf(pieces);
  const told = clauses.filter((clause) => !clause.every((piece) => isTalk(piece) && !isKept(piece)));
  // 画给我彩打出来，A4的，九张: what nothing else tells of the print is no talk.
  const tellsPrint = ({ kind, ...piece }: Piece) =>
    kind === "trait" &&
    "trait" in piece &&
    /^(?:colour|sides)$/.test(piece.trait) &&
    !told.flat().some((each) => each.kind === "trait" && each.trait === piece.trait);
  const talk = clauses.filter((clause) => !told.includes(clause) && !clause.some(tellsPrint));
  const isThing = (piece: Piece) =>
    isA("goods", "trait", "size", "area", "length")(piece) || (piece.kind === "count" && piece.value !== 1);
  // 阿姨说照片都过个塑，是7张: what alone names the thing is no talk.
  const named = clauses.filter((clause) => clause.some(isA("goods", "trait")));
  if (talk.length === clauses.length || (named.length > 0 && named.every((clause) => talk.includes(clause))))
    return pieces;
  // 上次那个装订都说不错，这次再做40本: the next number counts what the talk was about.
  const isOther = (piece: Piece) => isA("goods", "trait")(piece) || (piece.kind === "unknown" && piece.text.length > 1);
  const isMeant = (clause: Piece[]) => {
    const next = clauses.slice(clauses.indexOf(clause) + 1).find((each) => each.some(isFigure) || each.some(isOther));
    return clause.some(isA("goods")) && next !== undefined && !talk.includes(next) && !next.some(isOther);
  };
  return pieces.flatMap((piece): Piece | [] => {
    const { text, at } = piece;
    const own = talk.find((clause) => clause.includes(piece));
    if (own && isMeant(own)) return isA("goods", "trait")(piece) ? piece : [];
    if (!own) return piece.kind === "unknown" && isTalk(piece) ? { kind: "filler", text, at } : piece;
    const told = textOf(own);
    // 海报2张，这人真抠: a customer reads what is noted. 里面印老师您辛苦了 is a wish.
    const isNoted = own.some(isThing) || isTelling(told) || /[印写刻]/.test(told);
    return piece === own[0] && isNoted ? { kind: own.some(isThing) ? "unknown" : "filler", text: told, at } : [];
  });
}

/** 小陈你好，帮我做两面锦旗 is said to a colleague, and neither made for nor by them. */
const withoutGreeting = (pieces: readonly Piece[]): readonly Piece[] =>
  pieces.map((piece, place) =>
    piece.kind === "colleague" && /^\s*(?:[你您]好|在吗|在不在)/.test(textOf(pieces.slice(place + 1)))
      ? { kind: "filler", text: piece.text, at: piece.at }
      : piece,
  );

/**
 * 王建国介绍来的, 林律师的朋友 and 启明小学对面的奶茶店 say whom the buyer knows or lives by; nor does 挂在启明中学门口 buy where somebody
 * else does.
 */
const withoutReferrer = (pieces: readonly Piece[]): readonly Piece[] =>
  pieces.map((piece, place) =>
    piece.kind === "customer" &&
    (/^(?:介绍|推荐|的?(?:朋友|亲戚|邻居|老乡|熟人)|(?:斜?对面|隔壁|旁边|附近)[的那])/.test(
      textOf(pieces.slice(place + 1)),
    ) ||
      (/[挂贴放摆装送][在到]$/.test(textOf(pieces.slice(0, place))) &&
        pieces.some((each) => each.kind === "customer" && each.name !== piece.name)))
      ? { kind: "filler", text: piece.text, at: piece.at }
      : piece,
  );

/** 海报三张，彩打再来十张 are ten prints: 再来 stands before what it adds. */
function withMoreFirst(pieces: readonly Piece[]): readonly Piece[] {
  const at = pieces.findIndex((piece) => isLink(piece, "more"));
  const from =
    pieces
      .slice(0, Math.max(at, 0))
      .map((piece) => isLink(piece, "next"))
      .lastIndexOf(true) + 1;
  const named = pieces.slice(from, at);
  const isPrint = (piece: Piece) =>
    (piece.kind === "trait" && /^(?:paper|colour)$/.test(piece.trait)) ||
    (piece.kind === "goods" && isPrinting(piece.word));
  const [more] = pieces.slice(at);
  return at > from &&
    from > 0 &&
    more &&
    named.some(isPrint) &&
    named.every((piece) => isPrint(piece) || isA("blank", "filler")(piece))
    ? [...pieces.slice(0, from), more, ...named, ...pieces.slice(at + 1)]
    : pieces;
}

/** 把欠的40块付了, but 剩下欠的月底给 tells of what is ordered now. */
export const OLD_DEBT =
  /(?:上[次回个]|以前|之前|去年).*欠|欠.*(?:上[次回个]|以前|之前|去年)|(?<![剩余].*)欠(?:的(?!话)|款|账)(?!.*(?:下[次回]|回头|月底|以后))/;
/** 打印30张，还欠着上个月的200: what is owed from before, and how that was paid, is no part of this order and of its payment. */
function withoutOldDebt(pieces: readonly Piece[]): readonly Piece[] {
  const clauses = clausesOf(pieces);
  const debt = clauses.findIndex(
    (clause) => OLD_DEBT.test(textOf(clause)) && !clause.some(isA("goods", "trait", "customer")),
  );
  if (debt < 0 || clauses.length < 2) return pieces;
  const next = clauses[debt + 1] ?? [];
  const isHow = next.length > 0 && next.every((piece) => piece.kind === "money" && piece.value === 0);
  const said = [...(clauses[debt] ?? []), ...(isHow ? next : [])];
  return pieces.flatMap((piece) => {
    if (!said.includes(piece)) return piece;
    return piece === said[0] ? { kind: "unknown", text: textOf(said), at: piece.at } : [];
  });
}

/** 殡仪馆要的横幅不急了，先做庙里的海报10张: what can wait is no part of the order. */
const CAN_WAIT =
  /^[^,，。;；\d]{2,}(?:不着?急|不赶|先放[一放]*|先等等)了?[,，。;；\s]+(?=先(?:[给帮]|[做印打弄出]+[^,，。;；\s\d]+的))/;

/** 还问有没有信封，要40个 orders them: whoever tells how many does not only ask. */
const ASKS_FIRST =
  /(?:还|又|顺便|再)*(?:想?问[问一下]*)?[你您]?(?:们|这[儿里]?|店里?)?(?:有没有卖?([^\s,，。;；]{2,10}?)的?[吗么]?|有卖?([^\s,，。;；]{2,10}?)的?[吗么没])[?？,，\s]+(?:有的?话?)?就?[要来拿给](?:我|他)?[来拿]?(?=[\d一二两三四五六七八九十百])/g;

/** 一份合同复印5份: what is brought along is no copy of its own, nor is 多少一盒 one where 要3盒 follows. */
const withoutOriginal = (pieces: readonly Piece[]): readonly Piece[] =>
  pieces.map((piece, place) => {
    if (!isA("count", "area", "length")(piece) || piece.value !== 1) return piece;
    const isOfUnit = (each: Piece) => each.kind === piece.kind && each.text.endsWith(piece.text.slice(-1));
    if (/^多少/.test(pieces[place - 1]?.text ?? "") && pieces.slice(place + 1).some(isOfUnit))
      return { kind: "filler", text: piece.text, at: piece.at };
    if (piece.kind !== "count" || !/[份本套]/.test(piece.unit)) return piece;
    const next = pieces.findIndex((each, at) => at > place && (isFigure(each) || isLink(each, "next", "more")));
    const [copies, work] = [pieces[next], pieces[next - 1]];
    const isPrinted =
      next - place > 2 &&
      copies?.kind === "count" &&
      /[份本套]/.test(copies.unit) &&
      work?.kind === "goods" &&
      isPrinting(work.word);
    return isPrinted ? { kind: "filler", text: piece.text, at: piece.at } : piece;
  });

const IS_FREE =
  /^[^,，。;；\d]{0,8}[,，\s]?(?:[这那]?[^,，。;；\d]{0,4})(?:(?:不|别|没|甭)[用要再]*[算收](?=$|[了钱费他她人客,，。\s])|免费|白?送的?(?=$|[,，。\s]))[^,，。;；\s\d]*/;
const IS_GONE = /^(?:又|就|都|先)*不[要印打做]了/;
/** A4彩打88张，有8张打废了不算钱, 名片12盒，其中2盒是送的 and 海报5张，两张不要了: some of what was counted costs nothing. */
function withoutFree(pieces: readonly Piece[]): readonly Piece[] {
  for (const [place, piece] of pieces.entries()) {
    const [before, behind] = [textOf(pieces.slice(0, place)), textOf(pieces.slice(place + 1))];
    const isPart = piece.kind === "count" && /(?:有|其中)的?$/.test(before);
    const isAlone = piece.kind === "count" && /(?:[,，。;；\s说又有]|后来)$/.test(before);
    const [free] = (isPart && IS_FREE.exec(behind)) || (isAlone && IS_GONE.exec(behind)) || [];
    const whole = pieces
      .slice(0, place)
      .filter(isA("count"))
      .filter((each) => piece.kind === "count" && each.unit === piece.unit && each.value > piece.value)
      .at(-1);
    if (!free || !whole || piece.kind !== "count") continue;
    const end = piece.at + piece.text.length + free.length;
    const rest = pieces.filter(({ at }) => at < piece.at || at >= end);
    const left = { ...whole, value: whole.value - piece.value, text: `${whole.value}－${piece.value}` };
    return rest.map((each) => (each === whole ? left : each));
  }
  return pieces;
}

const OF_ONE = new RegExp(`^一([${UNITS}])`);
/** 锦旗一面八十 orders one, where nothing counts any. */
function withOne(pieces: readonly Piece[]): readonly Piece[] {
  if (pieces.some(isFigure)) return pieces;
  return pieces.flatMap((piece, place): Piece[] => {
    const [, unit] = piece.kind === "money" && piece.role === "price" ? (OF_ONE.exec(piece.text) ?? []) : [];
    const isOfThing = clausesOf(pieces.slice(0, place)).at(-1)?.some(isA("goods"));
    return unit && isOfThing ? [{ kind: "count", value: 1, unit, text: "", at: -1 }, piece] : [piece];
  });
}

/** The sentence as one that orders something. */
export function asOrder(whole: Sentence): Sentence {
  const urgent = whole.typed.replace(CAN_WAIT, "").replace(ASKS_FIRST, "$1$2");
  const sentence = urgent === whole.typed ? whole : readSentence(urgent, whole.shop);
  const ordered = readAsOrder(readOrder(sentence));
  const pieces = withRelativeCounts(
    withRest(
      withoutDeclinedWork(
        withoutReplaced(
          withoutReason(
            withoutReferrer(
              withWholeNames(
                withMoreFirst(
                  withPauses(
                    withoutOriginal(
                      withoutOldDebt(
                        withoutTalk(
                          withoutGone(withoutFree(withoutGreeting(ordered.pieces)), sentence.pieces),
                          sentence.pieces,
                        ),
                      ),
                    ),
                  ),
                ),
              ),
            ),
          ),
          sentence.shop.products,
        ),
      ),
    ),
  );
  return { ...ordered, pieces: withOne(pieces), customerName: mainCustomer(pieces) };
}
