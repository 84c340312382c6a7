import { endOf, isA, type Piece, textOf } from "../pieces";
import type { Sentence } from "../readSentence";
import { recall } from "./chain";
import learnt from "./roles.data.json";
import { signsOfEach } from "./signs";
import { ROLES, type Role } from "./states";

// Who is who in a sentence. Words that nobody here knows can name a new customer, or be nothing but talk around a wish. No rule
// tells them apart; thousands of sentences do in which somebody has marked it (tools/data/sentences.txt).

export interface Part {
  role: Role;
  text: string;
  at: number;
  /** From 0 to 1. */
  sure: number;
}

const recallRoles = recall(learnt);

interface Told {
  role: Role | "none";
  sure: number;
}
/** Whoever answers asks for the same sentence many times. */
const known = new WeakMap<readonly Piece[], readonly Told[]>();

/** 402的租客 is no 402的租: where a name begins and ends is less sure than that there is one. */
const SURE_BESIDE = 0.25;

/** The role of each character, with how sure that is. */
export function rolesOfEach(pieces: readonly Piece[]): readonly Told[] {
  const before = known.get(pieces);
  if (before) return before;
  const chances = recallRoles(signsOfEach(pieces));
  const told = chances.map((states): Told => {
    const sure = Math.max(...states);
    return { role: ROLES[states.indexOf(sure)] ?? "none", sure };
  });
  const who = ROLES.indexOf("who");
  const isUnknown = pieces.flatMap(({ kind, text }) => Array.from(text, () => kind === "unknown"));
  const joins = (at: number, beside: number) => {
    const [one, chance = 0] = [told[at], chances[at]?.[who]];
    if (isUnknown[at] && one?.role === "none" && told[beside]?.role === "who" && chance > SURE_BESIDE)
      told[at] = { role: "who", sure: chance };
  };
  for (let at = 1; at < told.length; at++) joins(at, at - 1);
  // 王师傅 is no 王师.
  for (const { kind, text, at } of pieces)
    if (kind === "filler")
      for (let next = at + 1; next < at + text.length; next++)
        if (told[next - 1]?.role === "who" && told[next]?.role === "none") told[next] = told[next - 1] as Told;
  for (let at = told.length - 2; at >= 0; at--) joins(at, at + 1);
  const isTalk = told.map(({ role }) => role === "talk" || role === "gone");
  const isSaid = (piece: Piece) =>
    !isA("blank", "link", "filler", "day", "period")(piece) && [...piece.text].some((_, at) => !isTalk[piece.at + at]);
  // 宽带呢，我老觉得它贵: nobody says nothing at all.
  const heard = pieces.some(isSaid)
    ? told
    : told.map((one, at): Told => (isTalk[at] ? { role: "none", sure: one.sure } : one));
  known.set(pieces, heard);
  return heard;
}

/** The parts of the sentence that have a role, in their order. */
export function rolesIn(pieces: readonly Piece[]): Part[] {
  const text = textOf(pieces);
  const parts: Part[] = [];
  rolesOfEach(pieces).forEach(({ role, sure }, at) => {
    const last = parts.at(-1);
    if (role === "none") return;
    if (last?.role === role && last.at + last.text.length === at) {
      last.text += text[at];
      last.sure = Math.min(last.sure, sure);
    } else parts.push({ role, text: text[at] ?? "", at, sure });
  });
  return parts;
}

const SURE = 0.7;
/** Whether somebody who has heard many sentences hears that the whole piece is this. */
export function isHeardAs(role: Role, said: readonly Piece[]): (piece: Piece) => boolean {
  const parts = rolesIn(said).filter((part) => part.role === role && part.sure > SURE);
  return (piece) => parts.some((part) => part.at <= piece.at && endOf(piece) <= part.at + part.text.length);
}

/** 张姐说 is what she is called by nobody. */
const AROUND_NAME = /^[\s"“”'「」,，:的是]+|(?:(?<!小)说)?[\s"“”'「」,，:]*$/g;
/** 把GD2701020007的交期改了 names a document. */
const CODE = /\d{8}/;

/** Everybody who is in no file yet, as they were typed: 豆豆妈妈 证件照2份. */
export function findNewcomers({ pieces, typed }: Pick<Sentence, "pieces" | "typed">): string[] {
  const names = rolesIn(pieces).flatMap(({ role, text, at }) => {
    if (role !== "who") return [];
    // 上个月酒店的挂账 names no 月酒店.
    const day = pieces.find((piece) => isA("day", "period")(piece) && piece.at < at && endOf(piece) > at);
    // 顺达物流两台车 begins to count behind the name.
    const end = at + text.length;
    const count = pieces.find((piece) => isA("count")(piece) && at < piece.at && piece.at < end && endOf(piece) > end);
    return text.slice(day ? endOf(day) - at : 0, count && count.at - at).replace(AROUND_NAME, "");
  });
  // 王芳姐让我开一单; but 小李 alone may buy something.
  const isOurs = (name: string) =>
    pieces.some(({ kind, text }) => kind === "colleague" && text === name && /.(?:姐|哥|师傅)$/.test(text));
  // 公司年会要六个奖杯 tells not whose, and 送东门店 where to.
  const isName = (name: string) =>
    name.length > 1 && !CODE.test(name) && !/^(?:公司|单位|送[^的]+)$/.test(name) && !isOurs(name);
  return names.filter(isName).map((name) => {
    const at = typed.toLowerCase().indexOf(name);
    return at < 0 ? name : typed.slice(at, at + name.length);
  });
}

const SURE_TALK = 0.35;
/**
 * What is left of the sentence without the talk around it, and what no longer holds. Days and names stay where nothing else
 * tells them.
 */
export function withoutTalk(pieces: readonly Piece[]): { rest: string; talk: string[] } {
  const parts = rolesIn(pieces).filter(({ role, sure }) => (role === "talk" || role === "gone") && sure > SURE_TALK);
  const isTalk = (at: number) => parts.some((part) => part.at <= at && at < part.at + part.text.length);
  const isTold = ({ at, text }: Piece) => [...text].every((_, place) => !isTalk(at + place));
  const isKept = (piece: Piece) =>
    isA("day", "period", "customer", "supplier")(piece) &&
    !pieces.some((other) => other.kind === piece.kind && isTold(other));
  const rest = pieces.map((piece) =>
    isKept(piece) ? piece.text : [...piece.text].filter((_, place) => !isTalk(piece.at + place)).join(""),
  );
  return { rest: rest.join(""), talk: parts.map(({ text }) => text.replace(/[,。;\s]+$/, "")) };
}
