import { isTelling } from "./leftOver";
import { isA, isDeed, type Piece, textOf } from "./pieces";
import { isCraft } from "./words";

// People correct themselves while they speak: 打200张，等会儿，他说要250张. What they say anew takes the place of the last thing
// of its kind, and the words of correction go. So nobody who answers has to know that anything was said wrong.

const PAUSE = "[\\s,。.;…!?~-]";
const OH = "(?:哎呀?妈呀?|妈呀|[啊哦噢喔呃额嗯唉哎诶欸呀哟嗨]|不好意思|对不起|抱歉)";
const TELLER = "(?:客[人户]|人家|对方|[他她]们?)";
/** 写错了两本，不收钱: so many are spoilt. */
const IS_SPOILT =
  "(?!了?[一二两三四五六七八九十百\\d]+[^,，\\s][,，\\s]*[^,，]{0,4}(?:[不别没][用要]?[算收]|重新?[做写打印弄]|送))";
const ERR = `(?:我|${TELLER}|刚才|刚刚?)*(?:[说讲打看听算报念弄搞整想数写记量填]?(?:错|岔|反)[劈巴]?了?|[搞弄整记]混了|更正|口误了?|嘴瓢了?)(?:啦|哈|了)?${IS_SPOILT}|[瞧看]我这?(?:记性|脑子|嘴)|我(?:是想?[说问]|[说问]的是)`;
/** 客人要三十个，后来又说要二十个 */
const CHANGED_MIND =
  "(?:(?:后来|现在|刚才?)又?|又)(?:打(?:了?电话)?|发(?:消息|微信))?[过来]*(?:说|讲|改口说?|改主意了?|变卦了?|反悔了?)";
/** 改成两块五，他刚才说三块又嫌贵 */
const REFUSES = "(?![^\\s,。]{1,8}(?:嫌|不同意|没同意|不答应|没答应|不肯))";
const INSTEAD = "(?:[就都]|还是)*(?:换成|改(?:[成做为]|(?=\\d+(?:[乘x×*]\\d|米))))";
const SAYS_ANEW = `${TELLER}?(?:${CHANGED_MIND}|改口说?|改主意了?)(?:${INSTEAD})?${REFUSES}`;
const BEGINS = `(?<=${PAUSE}|${OH})`;
/** 不是小学，是中学 */
const DENIED = `([^\\s,。]{1,10}?)${PAUSE}*(?:应该|而)?是`;
/** 不是他们家，是海棠印务 denies whoever was named. */
const SOMEBODY = /^(?:[他她]们?|[这那]个?)(?:家|单位|公司)?的?$/;
/** 上个月，不是，我是说这个月 */
const MEANT = `(?:${PAUSE}*我(?:是|想|要)*[说讲问]的?是?)?`;
const SLIP = new RegExp(
  [
    `(?<!对)不对(?:不对|${PAUSE}|${OH})*(?:${ERR}|${SAYS_ANEW})?`,
    // 说错了不是十五是五十
    `(?:${BEGINS}${ERR})(?:${PAUSE}*不是(?=${DENIED}))?`,
    // 20张，不是30张 takes nothing back.
    `(?<=${OH})(?:不是?)+${MEANT}|${BEGINS}(?:(?:不是?)+(?=${PAUSE})${MEANT}|不是(?=${DENIED}))`,
    `${BEGINS}(?:等一?会儿?|等等|等一?下|慢着)(?=${PAUSE})|${BEGINS}算了(?!多少|几)`,
    // 我都要点了他又改口说只要60张
    `(?:${BEGINS}|(?<=了)(?=${TELLER}))${SAYS_ANEW}`,
    // 哎宣传单改三千吧
    `(?<=${OH})(?=[^\\s,。\\d]{2,6}改[成做为]?[\\d一二两三四五六七八九十])`,
    `${BEGINS}${INSTEAD}`,
  ].join("|"),
  "g",
);
const LEADS_TO_SLIP = new RegExp(`(?:${PAUSE}|${OH})+$`);
/** These take something back whatever comes then: 等一下，再加两盒 does not. */
const IS_SURE = /不对|^不|错|岔|混|算了|我/;

const NOT_WANTED = "(?:不[要做印弄打用算]|别[整弄搞做印要打]|甭[整弄做要]|取消|去掉|删掉|算)";
const GONE_BEHIND = new RegExp(`^(?:先|就|都|也|咱|还是)*${NOT_WANTED}了`);
const GONE_BEFORE = new RegExp(`${NOT_WANTED}$`);
const GONE_END = new RegExp(`^了?(?=${PAUSE}|$)`);
const STARTS_INSTEAD = new RegExp(`^${PAUSE}*${INSTEAD}`);
/** 桌牌不要了，光弄证书 */
const ONLY = new RegExp(`^${PAUSE}*(?:光|只|就)[弄做要印打]+[^\\s,。\\d]+`);

const OTHER_NAME = new RegExp(`^${PAUSE}*(?:应该|[是付给要就])*([\\u4e00-\\u9fa5]{2,4}?)的?(?=${PAUSE}|$)`);
const HALVED = /(?<![价费钱])[减砍少][掉去了]?一?半(?:就?[够行好]了)?/;

const isName = isA("customer", "supplier", "colleague");
const isDay = isA("day", "period");
const isFigure = isA("count", "number", "money", "pages");
const isMeasure = isA("size", "length", "area", "rate");
const isGoods = isA("goods");
const isSaid = (piece: Piece) =>
  isGoods(piece) ||
  isName(piece) ||
  isDay(piece) ||
  isFigure(piece) ||
  isMeasure(piece) ||
  isA("trait", "category", "account", "code")(piece);
const isTrait = isA("trait");
const isPaper = (piece: Piece) => isTrait(piece) && piece.trait === "paper";
const isSmall = isA("filler", "blank");
const isMore = (piece: Piece | undefined) => piece?.kind === "link" && piece.link === "more";
const isPause = (piece: Piece) => piece.kind === "link" && piece.link === "next";

/** 张, 块, or nothing for a number that may count anything. */
function unitOf(piece: Piece): string {
  if (piece.kind === "count") return piece.unit;
  if (piece.kind === "money") return "块";
  return piece.kind === "pages" ? piece.text.slice(-1) : "";
}

/** Whether the two tell the same of a thing, so that one can stand in the other's place. */
function isSameKind(one: Piece, other: Piece): boolean {
  if (one.kind === "trait") return other.kind === "trait" && one.trait === other.trait;
  if (one.kind === "length") return other.kind === "length" && one.isWidth === other.isWidth;
  return [isName, isDay, isFigure].some((is) => is(one) && is(other)) || one.kind === other.kind;
}

/** The last thing of the same kind, and of the same unit where there is one. */
function whatWas(said: readonly Piece[], anew: Piece): Piece | undefined {
  const same = said.filter((piece) => isSameKind(piece, anew)).reverse();
  const [unit, isCount] = [unitOf(anew), isFigure(anew)];
  const isOfUnit = (piece: Piece) => !isCount || !unit || !unitOf(piece) || unitOf(piece) === unit;
  return (
    same.find((piece) => piece.kind === anew.kind && isOfUnit(piece)) ??
    same.find(isOfUnit) ??
    // 10本台历，不对，20个
    same.find((piece) => piece.kind === "count" && anew.kind === "count")
  );
}

const MANNERS: Readonly<Record<string, string>> = { price: "单价", paid: "已付", total: "一共" };

/** The new figure in the manner of the old one: behind 一个15块 also 18 is a price. */
function inMannerOf(old: Piece, anew: Piece): string {
  const text = anew.kind === "number" ? anew.text + unitOf(old) : anew.text;
  if (old.kind === "pages" && anew.kind !== "pages") return `每本${text}`;
  const isBare = anew.kind !== "money" || anew.role === "amount";
  return old.kind === "money" && isBare ? (MANNERS[old.role] ?? "") + text : text;
}

/** The figures and traits that belong to the thing: 桌牌十个，一个5块 and 三盒名片. */
function itemOf(pieces: readonly Piece[], thing: Piece): readonly Piece[] {
  const at = pieces.indexOf(thing);
  const tells = (piece: Piece) =>
    isSmall(piece) || (isSaid(piece) && !isGoods(piece) && !isName(piece) && !isDay(piece));
  const begin = pieces.slice(0, at).map(isPause).lastIndexOf(true) + 1;
  const first = pieces.slice(begin).find((piece) => isGoods(piece) || isFigure(piece));
  let [from, to] = [at, at + 1];
  const isBehind = first && isFigure(first);
  while (from > begin && tells(pieces[from - 1] as Piece) && (isBehind || !isFigure(pieces[from - 1] as Piece))) from--;
  if (!isBehind) while (to < pieces.length && tells(pieces[to] as Piece)) to++;
  for (let end = to; isPause(pieces[end] ?? thing); to = end) {
    const rest = pieces.slice(end + 1);
    const length = rest.findIndex((piece) => !tells(piece));
    const clause = length < 0 ? rest : rest.slice(0, length);
    if (!clause.some(isFigure) || (length >= 0 && !isPause(rest[length] as Piece))) break;
    end += clause.length + 1;
  }
  const item = pieces.slice(from, to);
  return item.slice(item.findIndex((piece) => !isSmall(piece)));
}

type Read = (text: string) => readonly Piece[];
const endOf = (piece: Piece | undefined) => (piece ? piece.at + piece.text.length : 0);
/** 是金鼎物业的, 改成24个了 */
const withoutOf = (text: string) => text.replace(new RegExp(`^[的了](?=${PAUSE}|$)`), "");

const SAYS = /^(?:后来|刚才?|现在|又)*[说讲]/;

/** What stands right behind the words of correction, up to what would tell something of the same kind again. */
function saidAnew(pieces: readonly Piece[]): Piece[] {
  // 吴主任说的是三百个, 周老师后来又说要八百张
  const isSaying = (place: number) =>
    isName(pieces[place] as Piece) && SAYS.test(pieces.slice(place + 1).reduce((text, piece) => text + piece.text, ""));
  const start = pieces.findIndex((piece, place) => isSaid(piece) && !isSaying(place));
  const isAdded = pieces.slice(0, Math.max(0, start)).some(isMore);
  const run: Piece[] = [];
  // 后来又说再加两盒 corrects nothing.
  for (const piece of start < 0 || isAdded ? [] : pieces.slice(start)) {
    const isNew = isSaid(piece) && !run.some((each) => isSameKind(each, piece));
    if (isNew) run.push(piece);
    else if (isSaid(piece) || !(isSmall(piece) || isDeed("make", "change")(piece) || /^[的改]$/.test(piece.text)))
      break;
  }
  return run;
}

/** 给王老师开3盒，不对，张老师; 给启明小学，不是小学，是中学的: a name that nobody knows. */
function withOtherName(left: string, right: string, denied: string | undefined): string | undefined {
  const [said = "", name = ""] = OTHER_NAME.exec(right) ?? [];
  // 老周 and 小陈 as well
  const isSame = (one = "", other = "") => one === other || [one, other].every((each) => /[老小阿]/.test(each));
  const isLike = (at: number) => [...name].filter((each, place) => !isSame(each, left[at + place])).length === 1;
  const places = Array.from({ length: left.length - name.length + 1 }, (_, at) => at);
  const at = denied ? left.lastIndexOf(denied) : name ? places.filter(isLike).at(-1) : undefined;
  if (!name || at === undefined) return undefined;
  return left.slice(0, at) + name + left.slice(at + (denied ?? name).length) + right.slice(said.length);
}

/**
 * `left` with what `right` says in other words, and the rest of `right`. Undefined where nothing is said anew. `gone` is the
 * thing that another one replaces; `isSure` takes the correction for one though nothing of its kind was said before.
 */
function correct(left: string, right: string, read: Read, isSure: boolean, gone?: Piece): string | undefined {
  const [before, after] = [read(left), read(right)];
  const run = saidAnew(after);
  const [first] = run;
  if (!first) return undefined;
  const goods = run.find(isGoods);
  // 名片…算了先打A4黑白吧 20张: a print has no other name.
  const isPrint = run.some(isPaper) && run.some(isFigure) && !before.some(isPaper);
  const things = before.filter(isGoods).reverse();
  const same = goods && things.find(({ word }) => word.endsWith(goods.word));
  const thing = things.find(({ at }) => at === gone?.at) ?? same ?? (goods || isPrint ? things[0] : undefined);
  const item = thing ? itemOf(before, thing) : before;
  const edits: { from: number; to: number; text: string }[] = [];
  // What was said before it in a clause of its own: 不对，老周又来了，180.
  const clause = after.filter((piece) => isPause(piece) && piece.at < first.at).at(-1);
  // 宣传单800张，不对，何姐说要1000张: nobody else was named.
  const teller = after.find(({ kind, at }) => kind === "customer" && at < first.at && at > (clause?.at ?? -1));
  let more = before.some(isName) ? "" : (teller?.text ?? "");
  if (thing && !same && run.some((piece) => isFigure(piece) || isMeasure(piece))) {
    edits.push({ from: item[0]?.at ?? 0, to: endOf(item.at(-1)), text: right.slice(first.at, endOf(run.at(-1))) });
  } else {
    for (const piece of run) {
      const old = isGoods(piece) ? thing : whatWas(item, piece);
      const text = old && !isGoods(piece) ? inMannerOf(old, piece) : piece.text;
      // A4彩打30张，彩色太贵了，改成黑白的
      const isOld = (each: Piece) => each === old || (isTrait(each) && old && isTrait(old) && each.value === old.value);
      edits.push(...item.filter(isOld).map((each) => ({ from: each.at, to: endOf(each), text })));
      if (!old) more += text;
    }
  }
  if (!isSure && (edits.length === 0 || (goods && !same))) return undefined;
  const corrected = edits
    .sort((a, b) => b.from - a.from)
    .reduce((text, { from, to, text: anew }) => text.slice(0, from) + anew + text.slice(to), left);
  const behind = right.slice(endOf(run.at(-1)));
  // 八张海报，不对，九张，九张海报 says it twice.
  const again = `,${run.find(isFigure)?.text}${(thing ?? things[0])?.text}`;
  const isAgain = behind.startsWith(again) && ENDS.test(behind.slice(again.length));
  const rest = withoutOf(isAgain ? behind.slice(again.length) : behind);
  return [corrected, right.slice(0, clause?.at ?? 0), more].filter(Boolean).join(",") + rest;
}

/** 昨天那笔56不对，应该是65, and 那个台历单写错客户了，应该是启明小学 change a record, and take back nothing that was said. */
const isOfRecord = (pieces: readonly Piece[], text: string) =>
  /那(?:一|[个张][^,，\s]{0,4})?[笔单]|库存/.test(text) && !pieces.some(isDeed("change", "raise", "lower"));

/** 手提袋50个，换成信封 changes what is ordered, and 信封六毛太便宜，改成七毛 a price. */
const isOrdered = (pieces: readonly Piece[], [first]: readonly Piece[]) =>
  first !== undefined &&
  isA("goods", "trait", "size", "length", "count")(first) &&
  pieces.some((piece) => piece.kind === "count" || (isMeasure(first) && isSameKind(piece, first))) &&
  pieces.some((piece) => isGoods(piece) || isPaper(piece));

/** 打200张，等会儿，他说要250张 */
function withoutSlip(text: string, read: Read): string | undefined {
  for (const { 0: slip, index } of text.matchAll(SLIP)) {
    const left = text.slice(0, index).replace(LEADS_TO_SLIP, "");
    const pieces = read(left);
    const isApart = left.length < index || left.endsWith("了");
    // 不是海棠，我说的是滨江社区 takes back what the last sentence said.
    if (!pieces.some(isSaid) || !(isApart || isSaid(pieces.at(-1) as Piece)) || /^不是[^,]*$/.test(left)) continue;
    const said = text.slice(index + slip.length);
    const [denial = "", name = ""] = (slip.endsWith("不是") && new RegExp(`^${DENIED}`).exec(said)) || [];
    const denied = SOMEBODY.test(name) ? undefined : name || undefined;
    const right = said.slice(denial.length);
    const anew = saidAnew(read(right));
    const isInstead = /[成做为改]$/.test(slip);
    if ((denied && !left.includes(denied)) || (isInstead && !isOrdered(pieces, anew))) continue;
    if ((anew.some(isFigure) || /[写记填]/.test(slip)) && isOfRecord(pieces, left)) continue;
    // 无纺布袋150个多少钱，换成手提袋呢 asks for both.
    if (isInstead && /多少钱?[^,]{0,3}$/.test(left) && /^[^,]+呢/.test(said)) continue;
    const isSure = isInstead || (isApart && IS_SURE.test(slip));
    const isOtherName = isSure && anew.every(isName) && (anew.length === 0 || !pieces.some(isName));
    const meant = isOtherName ? withOtherName(left, right, denied) : correct(left, right, read, isSure);
    if (meant !== undefined) return meant;
  }
  return undefined;
}

const withoutLastSlip = (text: string) => {
  const end = text.replace(LEADS_TO_SLIP, "");
  const slip = [...text.matchAll(SLIP)].at(-1);
  return slip && slip.index + slip[0].length >= end.length ? text.slice(0, slip.index).replace(LEADS_TO_SLIP, "") : end;
};

/** 桌牌十个，哎桌牌别整了: without the thing that is not wanted any more, or with another one in its place. */
function withoutDropped(text: string, read: Read): string | undefined {
  for (const named of read(text).filter(isGoods)) {
    const [before, behind] = [text.slice(0, named.at), text.slice(endOf(named))];
    const [lead = ""] = GONE_BEFORE.exec(before) ?? [];
    const gone = (lead ? GONE_END : GONE_BEHIND).exec(behind);
    const left = withoutLastSlip(before.slice(0, before.length - lead.length));
    const pieces = gone ? read(left) : [];
    const thing = pieces.filter(isGoods).find(({ word }) => word.endsWith(named.word));
    const item = thing ? itemOf(pieces, thing) : [];
    if (!gone || !item.some((piece) => isFigure(piece) || isMeasure(piece)) || isOfRecord(pieces, left)) continue;
    const rest = behind.slice(gone[0].length);
    const [instead] = STARTS_INSTEAD.exec(rest) ?? [];
    const other = instead && correct(left, rest.slice(instead.length), read, true, thing);
    if (other) return other;
    const kept = withoutLastSlip(left.slice(0, item[0]?.at)) + left.slice(endOf(item.at(-1)));
    return (kept + rest.replace(ONLY, "")).replace(/^,/, "");
  }
  return undefined;
}

/** 三千张…后来说减一半 */
function withHalf(text: string, read: Read): string | undefined {
  const half = HALVED.exec(text);
  const said = half ? read(text.slice(0, half.index)) : [];
  const count = said.filter(isA("count")).at(-1);
  if (!half || !count || !said.some(isGoods)) return undefined;
  const rest = text.slice(endOf(count), half.index) + text.slice(half.index + half[0].length);
  return `${text.slice(0, count.at)}${count.value / 2}${count.unit}${rest}`;
}

const DIGIT = "[\\d一二两三四五六七八九十百]";
/** 本来要三套, 先说五包, 上次印了两千张: a number of which nothing is left where another one follows. */
const FORMER = new RegExp(
  `(?:[原起本]?先[头前]?(?:[他她]们?|客[人户])?[说讲定]的?(?:是|好)?|原[来本先定]|本来|一?开始|起初|上[次回])[^\\s,。\\d]{0,6}?(?=${DIGIT})`,
);
/** 那就做两套, 这次印三千张, 照130本开, and behind the number 八盒够了: it holds, whatever was said before. */
const DECIDES =
  /(?<=^|[\s,。])(?:那么?|所以|干脆|最后|还是)*(?:就[只要开做印打来拿弄给算按]*|(?<=[要做印]了[\s,]*)就?[剩留]下?|这[次回趟][就只要开做印打来拿弄]+|照)这?$/;
/** 工牌80个，离职了5个，做75个; but 要5个双面的 are some of them. */
const MADE = /(?:^|[\s,。])(?:[要开做印打]|来)$/;
const ENDS = /^(?:[\s,。]|$)/;
/** 每人两张 and 一个班30本 tell no number of all, nor does 多少一个. */
const OF_EACH = /(?:[每各]|多少(?=$)|一[个人家班桌箱盒本份套])[^\s,。]{0,3}$/;
const ENOUGH = /^[就也]?(?:够|行|可以|成|好)了/;
const NOT_RIGHT = /^(?:怕|可能|好像|有点|还)*(?:不够|太[少多]|用不[完了])/;

/** 易拉宝要三套，门口放不下，就做两套: of the number that was said first nothing is left, however it came to that. */
function withoutFormer(text: string, read: Read): string | undefined {
  const isNumber = isA("count", "number", "length");
  const pieces = read(text);
  const former = FORMER.exec(text);
  const beginsAt = former ? former.index + former[0].length : -1;
  for (const last of pieces.filter(isNumber).reverse()) {
    const before = pieces.slice(0, pieces.indexOf(last));
    const thing = before
      .filter(isGoods)
      .filter(({ word }) => !isCraft(word))
      .at(-1);
    const named = before.filter(isGoods).find(({ word }) => word === thing?.word);
    const start = before.filter((piece) => isPause(piece) && piece.at < (named?.at ?? 0)).at(-1)?.at ?? -1;
    const same = before.filter(
      (piece) => piece.at > start && isNumber(piece) && isSameKind(piece, last) && unitOf(piece) === unitOf(last),
    );
    const [first] = same;
    // 原来欠80，还了50，还剩30 are three sums of money.
    if (last.kind === "number" && /[欠付还收花充差剩存]/.test(text)) continue;
    const [lead, behind] = [text.slice(0, last.at), text.slice(endOf(last))];
    // 买了五包，就用了两包 takes nothing back.
    const isMeant =
      same.some((piece) => piece.at === beginsAt) ||
      (named &&
        ((DECIDES.test(lead) && !/^(?:要|是)?(?:彩|黑白|双面|单面|覆膜|过塑)|^的?[价折]/.test(behind)) ||
          (MADE.test(lead) && ENDS.test(behind)) ||
          ENOUGH.test(behind) ||
          same.some((piece) => NOT_RIGHT.test(text.slice(endOf(piece))))));
    const between = first ? before.slice(before.indexOf(first) + 1) : [];
    const next = pieces
      .slice(pieces.indexOf(last) + 1)
      .find((piece) => piece.kind !== "blank" && piece.kind !== "filler");
    const isOfOther =
      between.some(isA("trait", "size", "customer")) || (thing && next && isGoods(next) && next.word !== thing.word);
    if (
      !first ||
      !isMeant ||
      isOfOther ||
      OF_EACH.test(text.slice(0, first.at)) ||
      !between.some(isPause) ||
      isMore(before.at(-1)) ||
      /[加添增]了?$/.test(lead)
    )
      continue;
    // Whatever else is told between them stays.
    const clauses: Piece[][] = [[]];
    for (const piece of between)
      if (isPause(piece)) clauses.push([]);
      else clauses.at(-1)?.push(piece);
    const isOther = (piece: Piece) =>
      isSaid(piece)
        ? !same.includes(piece) && (piece === named || !isGoods(piece) || piece.word !== named?.word)
        : piece.kind === "unknown" && isTelling(piece.text);
    const kept = clauses.map((clause) =>
      clause.some(isOther) ? textOf(clause.filter((piece) => !same.includes(piece))) : "",
    );
    return (
      text.slice(0, first.at).replace(/不是$|(?:原来|本来|原先|一开始)(?=[^,。]{0,4}$)/, "") +
      last.text +
      kept.filter((told, place) => told || place === 0).join(",") +
      behind.replace(ENOUGH, "")
    );
  }
  return undefined;
}

const MAY_SLIP = new RegExp(
  `${SLIP.source}|${NOT_WANTED}|${HALVED.source}|${FORMER.source}|(?:${DECIDES.source.slice(0, -1)}|${MADE.source.slice(0, -1)})(?=${DIGIT})|[够行]了|不够|太[少多]`,
);

/** The text as it is meant in the end. `read` tells the pieces of a part of it. */
export function withoutSlips(text: string, read: Read): string {
  if (!MAY_SLIP.test(text)) return text;
  const meant =
    withoutFormer(text, read) ?? withoutDropped(text, read) ?? withoutSlip(text, read) ?? withHalf(text, read);
  return meant === undefined ? text : withoutSlips(meant, read);
}

/** 说错了, 改成40: what took something back, where nobody can tell what. */
export const slipsLeft = (text: string): string[] =>
  [...text.matchAll(SLIP)].flatMap(({ 0: slip, index }) =>
    /错|不对|改/.test(slip) ? slip + (/^[^\s,，。]*/.exec(text.slice(index + slip.length)) ?? "") : [],
  );
