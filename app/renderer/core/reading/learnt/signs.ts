import { SURNAMES } from "../customers";
import type { Piece } from "../pieces";
import type { Role } from "./states";

// What a sentence can be told by: its characters in a row, and the known words among them. What these signs mean is learnt by
// tools/data/learn.ts, which reads its sentences with this same code.

const END = /[,。;!?:]/;
const SURNAME = new RegExp(`[${SURNAMES}]`);
const FIGURES: readonly string[] = ["count", "number", "money", "size", "length", "area", "rate"];
const THINGS: readonly string[] = ["goods", "trait", "size", "area"];
/** Their words differ from sentence to sentence, and tell no more than their kind does. */
const ANY: readonly string[] = [...FIGURES, "customer", "supplier", "period", "day", "code"];

interface Clause {
  from: number;
  to: number;
  kinds: Set<string>;
}

const kindOf = (piece: Piece) =>
  piece.kind === "deed" ? piece.deed : piece.kind === "link" ? `link ${piece.link}` : piece.kind;

const flag = (isSo: boolean) => (isSo ? "1" : "0");
/** Whether there are things, figures and questions in them. */
const holds = (clauses: readonly Clause[]) =>
  [THINGS, FIGURES, ["asks", "asked"]]
    .map((kinds) => flag(clauses.some((clause) => kinds.some((kind) => clause.kinds.has(kind)))))
    .join("");

/** The characters of a piece, or its kind for each where its words tell no more than that. */
const charsOf = (piece: Piece) =>
  Array.from({ length: piece.text.length }, (_, at) => {
    const char = piece.text[at] ?? "";
    return ANY.includes(kindOf(piece)) ? `<${kindOf(piece)}>` : /\d/.test(char) ? "0" : char;
  });

/** In place of a name, whatever it is. */
const WHO = "<who>";

/**
 * What can tell the want of a whole sentence: every few characters and known words in a row. Whom it names and what is only
 * talked around it is told by `roleAt`, for each character.
 */
export function signsOfAll(pieces: readonly Piece[], roleAt: readonly (Role | "none" | undefined)[]): string[] {
  const chars = ["^"];
  const kinds = ["^"];
  const say = (all: string[], what: string) => {
    if (all.at(-1) !== what || !what.startsWith("<")) all.push(what);
  };
  let at = 0;
  for (const piece of pieces) {
    const kind = kindOf(piece);
    const own = charsOf(piece);
    const said = own.flatMap((char, place) => {
      const role = roleAt[at + place];
      return role === "talk" || role === "gone" ? [] : role === "who" ? WHO : char;
    });
    at += own.length;
    if (said.length === 0 || kind === "blank") continue;
    const isNewcomer = kind !== "customer" && said.includes(WHO);
    // 李娜预存 is one unknown piece, and only its beginning names her.
    if (kind === "customer" || (isNewcomer && ANY.includes(kind))) say(chars, WHO);
    else for (const char of said) say(chars, char);
    if (kind !== "filler") say(kinds, isNewcomer ? WHO : kind);
  }
  chars.push("$");
  kinds.push("$");
  const signs = new Set<string>(["all"]);
  for (let from = 0; from < chars.length; from++)
    for (let to = from + 1; to <= Math.min(from + 4, chars.length); to++) signs.add(chars.slice(from, to).join(""));
  for (let from = 0; from < kinds.length; from++) {
    for (let to = from + 1; to <= Math.min(from + 3, kinds.length); to++)
      signs.add(`K${kinds.slice(from, to).join("|")}`);
    for (const later of kinds.slice(from + 1, from + 7)) signs.add(`L${kinds[from]}~${later}`);
  }
  return [...signs];
}

/** The signs of each character: its neighbours, the known words around it, and its clause among the others. */
export function signsOfEach(pieces: readonly Piece[]): string[][] {
  const kinds = pieces.map(kindOf);
  const wordAt = pieces.flatMap(({ text }, word) => Array.from<number>({ length: text.length }).fill(word));
  const chars = pieces.flatMap(charsOf);
  const say = (at: number) => (at < 0 ? "^" : (chars[at] ?? "$"));
  const kindAt = (word: number) => kinds[word] ?? "#";
  /** The next known word in one direction, past fillers and blanks. */
  const beside = (word: number, step: 1 | -1): number => {
    let next = word + step;
    while (kinds[next] === "blank" || kinds[next] === "filler") next += step;
    return next;
  };

  const clauses: Clause[] = [];
  for (let at = 0; at < chars.length; at++) {
    if (at === 0 || END.test(say(at - 1))) clauses.push({ from: at, to: at, kinds: new Set() });
    const clause = clauses.at(-1);
    clause?.kinds.add(kindAt(wordAt[at] ?? 0));
    if (clause) clause.to = at + 1;
  }

  return clauses.flatMap((clause, place) => {
    const own = chars.slice(clause.from, clause.to).filter((char) => !END.test(char));
    const [before, after] = [clauses.slice(0, place), clauses.slice(place + 1)];
    const among = flag(place > 0) + flag(after.length > 0);
    const shared = [
      "all",
      `C${holds([clause])}${holds(before)}${holds(after)}${among}`,
      `c${holds([clause])}${holds(after)}${among}`,
      `B${own.slice(0, 2).join("")}`,
      `b${own[0]}`,
      `E${own.slice(-2).join("")}`,
      `e${own.at(-1)}`,
      ...own.slice(1).map((char, at) => `T${own[at]}${char}`),
    ];
    return Array.from({ length: clause.to - clause.from }, (_, offset) => {
      const at = clause.from + offset;
      const word = wordAt[at] ?? 0;
      const [kind, isFirst] = [kindAt(word), flag(wordAt[at - 1] !== word)];
      const [last, next] = [beside(word, -1), beside(word, 1)];
      const signs = [
        ...shared,
        `K${kind}${isFirst}`,
        `P${kindAt(last)}|${kind}`,
        `N${kind}|${kindAt(next)}`,
        `Q${kindAt(beside(last, -1))}|${kindAt(last)}|${kind}`,
        `M${kind}|${kindAt(next)}|${kindAt(beside(next, 1))}`,
        `R${kindAt(last)}|${kind}|${kindAt(next)}`,
        `F${Math.min(offset, 5)}${isFirst}`,
      ];
      for (let near = -2; near <= 2; near++) {
        signs.push(`1${near}${say(at + near)}`, `S${near}${flag(SURNAME.test(say(at + near)))}`);
        if (near < 2) signs.push(`2${near}${say(at + near)}${say(at + near + 1)}`);
        if (near < 1) signs.push(`3${near}${say(at + near)}${say(at + near + 1)}${say(at + near + 2)}`);
      }
      return signs;
    });
  });
}
