import { isA, isDeed, type Piece } from "./pieces";

// People correct themselves while they speak: 打200张，等会儿，他说要250张. What they say anew takes the place of the last thing
// of its kind, and the words of correction go. So nobody who answers has to know that anything was said wrong.

const PAUSE = "[\\s,。.;…!~-]";
const OH = "(?:哎呀?妈呀?|妈呀|[啊哦噢喔呃额嗯唉哎诶欸呀哟嗨])";
const ERR =
  "(?:我|刚才|刚刚?)*(?:[说讲打看听算报念弄搞整想数写记](?:错|岔|反|混|漏)[劈巴]?了?|口误了?|嘴瓢了?)(?:啦|哈|了)?|[瞧看]我这?(?:记性|脑子|嘴)";
/** 客人要三十个，后来又说要二十个 */
const CHANGED_MIND =
  "(?:(?:后来|现在|刚才)又?|又)(?:打电话|发消息|发微信)?[过来]*(?:说|讲|改口说?|改主意了?|变卦了?|反悔了?)";
const BEGINS = `(?<=${PAUSE}|${OH})`;
const SLIP = new RegExp(
  [
    `(?<!对)不对(?:不对|${PAUSE}|${OH})*(?:${ERR})?`,
    `${BEGINS}${ERR}`,
    // 20张，不是30张 takes nothing back.
    `(?<=${OH})不是?|${BEGINS}不是?(?=${PAUSE})`,
    `${BEGINS}(?:等一?会儿?|等等|等一?下|慢着)(?=${PAUSE})|${BEGINS}算了(?!多少|几)`,
    `${BEGINS}(?:客[人户]|人家|对方|[他她]们?)?(?:${CHANGED_MIND}|改口说?|改主意了?)`,
  ].join("|"),
  "g",
);
const LEADS_TO_SLIP = new RegExp(`(?:${PAUSE}|${OH})+$`);
/** These take something back whatever comes then: 等一下，再加两盒 does not. */
const IS_SURE = /不对|^不|错|岔|算了/;

const NOT_WANTED = "(?:不[要做印弄打用]|别[整弄搞做印要打]|甭[整弄做要]|取消|去掉|删掉|算)";
const GONE_BEHIND = new RegExp(`^(?:先|就|都|也|咱|还是)*${NOT_WANTED}了`);
const GONE_BEFORE = new RegExp(`${NOT_WANTED}$`);
const INSTEAD = new RegExp(`^(?:${PAUSE}|[就都]|还是)*(?:换成?|改成?|改[做为])`);
/** 桌牌不要了，光弄证书 */
const ONLY = new RegExp(`^${PAUSE}*(?:光|只|就)[弄做要印打]+[^\\s,。\\d]+`);

const isName = isA("customer", "supplier", "colleague", "payee");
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
  isA("trait", "category", "account")(piece);
const isPaper = (piece: Piece) => piece.kind === "trait" && piece.trait === "paper";
const isSmall = isA("filler", "blank");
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
  // 10本台历，不对，20个; but 3块 are no 20张.
  return (
    same.find((piece) => piece.kind === anew.kind && isOfUnit(piece)) ??
    same.find(isOfUnit) ??
    same.find((piece) => piece.kind === "count" && anew.kind === "count" && unit !== "块" && unitOf(piece) !== "块")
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

/** What stands right behind the words of correction, up to what would tell something of the same kind again. */
function saidAnew(pieces: readonly Piece[]): Piece[] {
  // 吴主任说的是三百个
  const isSaying = (place: number) => isName(pieces[place] as Piece) && /^[说讲]/.test(pieces[place + 1]?.text ?? "");
  const start = pieces.findIndex((piece, place) => isSaid(piece) && !isSaying(place));
  const run: Piece[] = [];
  // 后来又说再加两盒
  if (pieces.slice(0, Math.max(0, start)).some((piece) => piece.kind === "link" && piece.link === "more")) return run;
  for (const piece of start < 0 ? [] : pieces.slice(start)) {
    if (isSaid(piece) && !run.some((each) => isSameKind(each, piece))) run.push(piece);
    else if (isSaid(piece) || !(isSmall(piece) || piece.text === "的")) break;
  }
  return run;
}

/** `left` with what `right` says in other words, and the rest of `right`. Undefined where nothing is said anew. */
function correct(left: string, right: string, read: Read, isSure: boolean, gone?: Piece): string | undefined {
  const [before, after] = [read(left), read(right)];
  const run = saidAnew(after);
  const [first] = run;
  if (!first || !before.some(isSaid)) return undefined;
  // 名片…算了先打A4黑白吧 20张: a print has no other name.
  const isPrint = run.some(isPaper) && run.some(isFigure) && !before.some(isPaper);
  const goods = run.find(isGoods);
  const things = before.filter(isGoods).reverse();
  const same = goods && things.find(({ word }) => word.endsWith(goods.word));
  const thing = things.find(({ at }) => at === gone?.at) ?? same ?? (goods || isPrint ? things[0] : undefined);
  const item = thing ? itemOf(before, thing) : before;
  const isOther = thing !== undefined && !same && run.some((piece) => isFigure(piece) || isMeasure(piece));
  const edits: { from: number; to: number; text: string }[] = [];
  const used = new Set<Piece>();
  if (isOther) {
    edits.push({ from: item[0]?.at ?? 0, to: endOf(item.at(-1)), text: right.slice(first.at, endOf(run.at(-1))) });
    for (const piece of run) used.add(piece);
  } else {
    for (const piece of run) {
      const old = isGoods(piece) ? thing : whatWas(item, piece);
      if (!old) continue;
      edits.push({ from: old.at, to: endOf(old), text: isGoods(piece) ? piece.text : inMannerOf(old, piece) });
      used.add(piece);
    }
  }
  if (!isSure && (used.size === 0 || (goods && !same))) return undefined;
  const corrected = edits
    .sort((a, b) => b.from - a.from)
    .reduce((text, { from, to, text: anew }) => text.slice(0, from) + anew + text.slice(to), left);
  // What was said before it in a clause of its own: 不对，老周又来了，180.
  const clause = after.filter((piece) => isPause(piece) && piece.at < first.at).at(-1);
  const more = run.filter((piece) => !used.has(piece)).map(({ text }) => text);
  const rest = right.slice(endOf(run.at(-1))).replace(new RegExp(`^的(?=${PAUSE}|$)`), "");
  return [corrected, right.slice(0, clause?.at ?? 0), more.join("")].filter(Boolean).join(",") + rest;
}

const withoutEnd = (text: string) => {
  const [slip] = [...text.matchAll(SLIP)].slice(-1);
  const end = text.replace(LEADS_TO_SLIP, "").length;
  const isSlip = slip && slip.index + slip[0].length >= end;
  return text.slice(0, isSlip ? slip.index : end).replace(LEADS_TO_SLIP, "");
};

/** 桌牌十个，哎桌牌别整了: without the thing that is not wanted any more, or with another one in its place. */
function withoutDropped(text: string, read: Read): string | undefined {
  const pieces = read(text);
  for (const piece of pieces.filter(isGoods)) {
    const [before, behind] = [text.slice(0, piece.at), text.slice(endOf(piece))];
    const [end = ""] = GONE_BEFORE.exec(before) ?? [];
    const [gone] = (end ? new RegExp(`^了?(?=${PAUSE}|$)`) : GONE_BEHIND).exec(behind) ?? [];
    if (gone === undefined) continue;
    const left = withoutEnd(before.slice(0, before.length - end.length));
    const said = read(left);
    const thing = said.filter(isGoods).find(({ word }) => word.endsWith(piece.word));
    const item = thing ? itemOf(said, thing) : [];
    if (!thing || (!item.some(isFigure) && !item.some(isMeasure))) continue;
    const rest = behind.slice(gone.length);
    const [instead = ""] = INSTEAD.exec(rest) ?? [];
    const other = instead && correct(left, rest.slice(instead.length), read, true, thing);
    if (other) return other;
    const [from, to] = [item[0]?.at ?? 0, endOf(item.at(-1))];
    return (withoutEnd(left.slice(0, from)) + left.slice(to) + rest.replace(ONLY, "")).replace(/^,/, "");
  }
  return undefined;
}

/** 三千张…后来说减一半 */
const HALVED = /(?<![价费钱])[减砍少][掉去了]?一?半(?:就?[够行好]了)?/;

function withHalf(text: string, read: Read): string | undefined {
  const half = HALVED.exec(text);
  const said = half ? read(text.slice(0, half.index)) : [];
  const count = said.filter(isA("count")).at(-1);
  if (!half || !count || !said.some(isGoods)) return undefined;
  const rest = text.slice(endOf(count), half.index) + text.slice(half.index + half[0].length);
  return `${text.slice(0, count.at)}${count.value / 2}${count.unit}${rest}`;
}

/** 昨天那笔56不对，应该是65 changes a record, and takes back nothing that was said. */
const isOfRecord = (pieces: readonly Piece[], text: string) =>
  /那一?[笔单]|库存/.test(text) && !pieces.some(isDeed("change", "raise", "lower"));

const MAY_SLIP = new RegExp(`${SLIP.source}|${NOT_WANTED}|${HALVED.source}`);

/** The text as it is meant in the end. `read` tells the pieces of a part of it. */
export function withoutSlips(text: string, read: Read): string {
  if (!MAY_SLIP.test(text)) return text;
  for (const slip of text.matchAll(SLIP)) {
    const left = text.slice(0, slip.index);
    const end = left.replace(LEADS_TO_SLIP, "");
    const isApart = end.length < left.length;
    const pieces = read(end);
    if (!end || isOfRecord(pieces, end) || !(isApart || isSaid(pieces.at(-1) as Piece))) continue;
    const right = text.slice(slip.index + slip[0].length);
    const meant = withoutDropped(text, read) ?? correct(end, right, read, isApart && IS_SURE.test(slip[0]));
    if (meant !== undefined) return withoutSlips(meant, read);
  }
  const meant = withoutDropped(text, read) ?? withHalf(text, read);
  return meant === undefined ? text : withoutSlips(meant, read);
}
