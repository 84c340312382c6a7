import { findStranger, mainCustomer } from "../../core/reading/customers";
import { isCommonWord } from "../../core/reading/names";
import { isA, isDeed, type Piece } from "../../core/reading/pieces";
import { plainText } from "../../core/reading/plainText";
import { readSentence, type Sentence } from "../../core/reading/readSentence";
import { clausesOf } from "./clauses";
import { readAsOrder } from "./orderWords";
import { withWholeNames } from "./wholeNames";

// The sentence as one that orders something: with a customer who may be new, and with its words as they are meant in the end.

/** The sentence with its customer, who may be a new one. */
export function readOrder(sentence: Sentence): Sentence {
  const { typed, shop, customerName } = sentence;
  const stranger = customerName ? "" : findStranger(plainText(typed));
  if (!stranger) return sentence;
  // 面馆 is 李姐面馆 where there is no other.
  const [known, other] = (shop.customerNames ?? []).filter((name) => name.endsWith(stranger));
  return known && !other && !isCommonWord(stranger)
    ? readSentence(typed, { ...shop, contacts: [{ name: stranger, kind: "customer", of: known }] })
    : readSentence(typed, { ...shop, customerNames: [stranger] });
}

/** 一半双面 and 一样多 of what was counted before. 一半红的 only describes it, and 先付一半 tells of money. */
function withRelativeCounts(pieces: readonly Piece[]): readonly Piece[] {
  return pieces.map((piece, place): Piece => {
    const before = pieces.slice(0, place).filter((each) => !isA("blank", "filler")(each));
    const [count, last] = [before.filter(isA("count")).at(-1), before.at(-1)];
    const isRelative = piece.kind === "rate" && /半|多|数量/.test(piece.text) && !isDeed("pay", "receive")(last);
    if (!isRelative || !count) return piece;
    const { text, at } = piece;
    const next = pieces.slice(place + 1).find((each) => !isA("blank", "filler")(each));
    const isCount = isDeed("make")(last) || [last, next].some((each) => each && isA("goods", "trait")(each));
    return isCount ? { ...count, value: (count.value * piece.value) / 100, text, at } : { kind: "filler", text, at };
  });
}

const isSaid = isA("goods", "count", "number", "size", "length", "area", "pages", "trait", "customer", "day");
const SLIP = /^(?:(?:不对)+|算了|换成|改成|改做|改为)$|错了$/;

/**
 * 100张 哦不对 150张, 手提袋50个，算了，手提袋不要了，换成信封: all from the first such word to the last one tells that
 * what follows takes the place of what was said before.
 */
function withSlips(pieces: readonly Piece[]): readonly Piece[] {
  const isSlip = (piece: Piece, place: number) => {
    const [before, next] = [pieces[place - 1], pieces[place + 1]];
    // 20张，不是30张 takes nothing back.
    const isAlone = /^[哦噢啊呃额嗯唉哎]$/.test(before?.text ?? "") || next?.kind === "blank" || next?.text === ",";
    return (
      isDeed("remove")(piece) ||
      (isDeed("change")(piece) && SLIP.test(piece.text)) ||
      (/^不是?$/.test(piece.text) && isAlone)
    );
  };
  const from = pieces.findIndex((piece, place) => isSlip(piece, place) && pieces.slice(0, place).some(isSaid));
  if (from < 0) return pieces;
  let to = from;
  for (let place = from; place < pieces.length; place++) {
    const piece = pieces[place] as Piece;
    if (isSlip(piece, place)) to = place;
    else if (isSaid(piece) && piece.kind !== "goods") break;
  }
  // 手提袋先不要了 names once more what goes.
  const last = pieces
    .slice(0, from)
    .map((piece) => piece.kind !== "filler")
    .lastIndexOf(true);
  const named = pieces[last];
  const isNamedAgain =
    named?.kind === "goods" &&
    pieces.slice(0, last).some((piece) => piece.kind === "goods" && piece.word === named.word);
  const start = isNamedAgain ? last : from;
  const slip = pieces.slice(start, to + 1);
  const after = withSlips(pieces.slice(to + 1));
  // 名片5盒，算了 gives up the order.
  if (!after.some(isSaid) && !slip.some(isA("goods"))) return pieces;
  const [right = []] = clausesOf(after);
  const before = pieces.slice(0, start).filter((piece) => piece.kind !== "customer" || !right.some(isA("customer")));
  const text = slip.map((piece) => piece.text).join("");
  return [...before, { kind: "link", link: "instead", text, at: slip[0]?.at ?? 0 }, ...after];
}

/** The sentence as one that orders something. */
export function asOrder(sentence: Sentence): Sentence {
  const ordered = readAsOrder(readOrder(sentence));
  const whole = withWholeNames(ordered.pieces);
  const pieces = withSlips(withRelativeCounts(whole));
  return { ...ordered, pieces, customerName: mainCustomer(pieces) };
}
