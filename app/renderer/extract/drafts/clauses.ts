import { isA, isDeed, type Piece, type PieceOf } from "../../core/reading/pieces";

// The parts of a sentence that orders something, and what stands close together in them.

export const isFigure = isA("size", "area", "length", "pages", "count", "number");

/** Whether no blank and no other word lies between them. */
export const isClose = (before: Piece | undefined, piece: Piece | undefined) =>
  before !== undefined && before.at + before.text.length === piece?.at;

export const isLink = (piece: Piece | undefined, ...links: PieceOf<"link">["link"][]) =>
  piece?.kind === "link" && links.includes(piece.link);

/** 改成, 不要, 便宜点 and 再加: what is said to a draft that is there. */
export const corrects = (piece: Piece) => isDeed("change", "remove", "lower")(piece) || isLink(piece, "more");

/** What names and counts nothing. */
export const isSmall = isA("blank", "filler", "link");

/** The clauses of a sentence, as its marks and 和 part them. */
export function clausesOf(pieces: readonly Piece[]): Piece[][] {
  const clauses: Piece[][] = [[]];
  for (const piece of pieces) {
    if (isLink(piece, "next", "more")) clauses.push([]);
    else if (piece.kind !== "blank") clauses.at(-1)?.push(piece);
  }
  return clauses.filter(({ length }) => length > 0);
}

/** The clause without what is not wanted: 不要彩色, 名片不要. In 不装订 3份 the copies are. */
export function withoutDeclined(clause: readonly Piece[]): readonly Piece[] {
  const at = clause.findIndex((piece) => isLink(piece, "not"));
  if (at < 0) return clause;
  const rest = clause.slice(at + 1);
  if (rest.every(isA("filler", "link"))) return [];
  // 不是30张 declines its number, 不装订 only what stands close to it.
  const end = rest.findIndex((piece, place) => place > 0 && (isFigure(piece) || !isClose(rest[place - 1], piece)));
  return [...clause.slice(0, at), ...(end > 0 ? rest.slice(end) : [])];
}

const lastSaid = (pieces: readonly Piece[]) =>
  pieces
    .filter((piece) => !isA("blank", "filler")(piece) && !isLink(piece, "next") && !/^[吧啊了]$/.test(piece.text))
    .at(-1);

/** 海报3张，加上 says at the end that it comes to what is drafted. */
export const endsWithMore = (pieces: readonly Piece[]) => isLink(lastSaid(pieces), "more");

/** The same as people say it mostly: 加上海报3张. */
export function moreFirst(pieces: readonly Piece[]): readonly Piece[] {
  const more = endsWithMore(pieces) && lastSaid(pieces);
  return more ? [{ ...more, at: -1 }, ...pieces.filter((piece) => piece !== more)] : pieces;
}
