import type { DayBounds } from "../periods";

// What a sentence is made of. Whoever answers works with these pieces, and never with the text.

/** What tells one kind of an article from another one. */
export type Trait =
  "colour" | "paper" | "sides" | "place" | "weight" | "thickness" | "grade" | "contents" | "turn" | "length";

export type Deed =
  | ("make" | "order" | "quote")
  | ("buy" | "pay" | "earn" | "receive" | "owe" | "top up" | "give back" | "book")
  | ("create" | "change" | "raise" | "lower" | "remove");

/** What the shop knows by name. A category is one of expenses, and a payee somebody who was paid such. */
export type NameKind = "customer" | "supplier" | "colleague" | "account" | "category" | "payee";

export type Meaning =
  /** 3张, 两块 */
  | { kind: "count"; value: number; unit: string }
  /** 每本200页: how thick one copy is. */
  | { kind: "pages"; value: number; areSheets: boolean }
  /** In metres, as are lengths. `bare` are the numbers as they were said, where nobody told their unit. */
  | { kind: "size"; sides: readonly [width: number, height: number]; bare?: readonly [width: number, height: number] }
  | { kind: "length"; value: number; isWidth: boolean; bare?: number }
  | { kind: "area"; value: number }
  /**
   * "paid" is what somebody left as a deposit, "price" what one piece costs, "total" what all is to cost, "asked" one of
   * both, "less" what is taken off, "fee" what comes to it (设计费50), and "usual" what was agreed on before.
   */
  | {
      kind: "money";
      value: number;
      role: "amount" | "paid" | "price" | "total" | "asked" | "less" | "less each" | "fee" | "usual";
    }
  /** 九折 is 90. */
  | { kind: "rate"; value: number }
  | { kind: "number"; value: number }
  /** 第二个 is 2. */
  | { kind: "place"; value: number }
  /** When it was or is to be; days that have been tell which. */
  | { kind: "period" | "day"; range?: DayBounds }
  | { kind: "code" }
  | { kind: "trait"; trait: Trait; value: string }
  /** What is to be written on something: 水晶字“图文快印”. */
  | { kind: "wording"; value: string }
  /** Something that the shop sells, or that such shops make; else what it only buys. */
  | { kind: "goods"; word: string; isBought?: true }
  /** As it is said, and whom of the shop's records it can mean. */
  | { kind: NameKind; name: string; meant: readonly string[] }
  | { kind: "deed"; deed: Deed }
  /**
   * "next" and "then" begin something else, "more" something that is added. "each" shares a figure out, "per" tells one for each of several groups, and "part"
   * tells of a part of the work, such as its cover.
   */
  | { kind: "link"; link: "next" | "then" | "more" | "each" | "per" | "total" | "of" | "not" | "part" }
  /** 六个班, for each of which something may be told, and what they are. */
  | { kind: "groups"; value: number; of: string }
  /** Asks for something, tells what has been, or makes a figure a limit: 5000元以内. */
  | { kind: "asks" | "tells" | "limit" }
  /** What a question is about: answers/query has the words for it. */
  | { kind: "asked"; what: string }
  /**
   * A kind of record, what such records hold, and a word that tells what one of them is to hold: answers/records has the
   * words for them.
   */
  | { kind: "record"; record: string }
  | { kind: "field"; fields: readonly string[] }
  | { kind: "value"; means: Readonly<Record<string, string | number | boolean>> }
  | { kind: "filler" | "blank" | "unknown" };

export type Kind = Meaning["kind"];

/** A piece with the words that say it, and their place in the sentence. */
export type Piece = Meaning & { text: string; at: number };
export type PieceOf<K extends Kind> = Piece & { kind: K };

export const isA =
  <K extends Kind>(...kinds: K[]) =>
  (piece: Piece): piece is PieceOf<K> =>
    (kinds as Kind[]).includes(piece.kind);

/** Whether the piece is one of these deeds. */
export const isDeed =
  (...deeds: Deed[]) =>
  (piece: Piece | undefined): boolean =>
    piece?.kind === "deed" && deeds.includes(piece.deed);

/** Finds what begins at this place of the text. */
export type Recogniser = (text: string, at: number) => { length: number; meaning: Meaning } | undefined;

/** The text in pieces: at each place the longest that anybody recognises, of equal ones the first one's. */
export function readPieces(text: string, recognisers: readonly Recogniser[]): Piece[] {
  const pieces: Piece[] = [];
  for (let at = 0; at < text.length; ) {
    let found: ReturnType<Recogniser>;
    for (const recognise of recognisers) {
      const next = recognise(text, at);
      if (next && next.length > (found?.length ?? 0)) found = next;
    }
    const { length, meaning } = found ?? { length: 1, meaning: { kind: "unknown" } as const };
    const last = pieces.at(-1);
    const words = text.slice(at, at + length);
    if (!found && last?.kind === "unknown") last.text += words;
    else pieces.push({ ...meaning, text: words, at });
    at += length;
  }
  return pieces;
}

/** The place behind it in the sentence. */
export const endOf = ({ at, text }: Pick<Piece, "at" | "text">) => at + text.length;

/** What was typed for them. */
export const textOf = (pieces: readonly Pick<Piece, "text">[]): string => pieces.map(({ text }) => text).join("");
