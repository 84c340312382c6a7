import type { Piece } from "../pieces";
import { recall } from "./chain";
import { rolesOfEach } from "./roles";
import { signsOfAll } from "./signs";
import { WANTS, type Want } from "./states";
import traits from "./traits.data.json";
import learnt from "./wants.data.json";

// What a sentence wants, as somebody hears it who has heard thousands of others (tools/data/sentences.txt).

const recallWants = recall(learnt);
const recallTraits = Object.entries(traits).map(([trait, learnt]) => [trait, recall(learnt)] as const);

const signsIn = (pieces: readonly Piece[]) => [
  signsOfAll(
    pieces,
    rolesOfEach(pieces).map(({ role }) => role),
  ),
];

/** Whoever answers asks for the same sentence many times. */
const known = new WeakMap<readonly Piece[], ReadonlyMap<Want, number>>();

/** How likely each want is, from 0 to 1. */
export function wantsOf(pieces: readonly Piece[]): ReadonlyMap<Want, number> {
  const before = known.get(pieces);
  if (before) return before;
  const [chances = []] = recallWants(signsIn(pieces));
  const wants = new Map(WANTS.map((want, place) => [want, chances[place] ?? 0]));
  known.set(pieces, wants);
  return wants;
}

/** What it wants, where that is surer than this. */
export function surelyWants(pieces: readonly Piece[], least: number): Want | undefined {
  const [want, chance] = [...wantsOf(pieces)].reduce((one, other) => (other[1] > one[1] ? other : one));
  return chance > least ? want : undefined;
}

/**
 * How likely it is that an order is one of "several" things, and that a question is about a list, by its name, and "dated",
 * "open", "grouped" or "named".
 */
export function traitsOf(pieces: readonly Piece[]): ReadonlyMap<string, number> {
  const signs = signsIn(pieces);
  return new Map(recallTraits.map(([trait, recalled]) => [trait, recalled(signs)[0]?.[1] ?? 0]));
}
