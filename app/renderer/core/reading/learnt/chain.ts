// What was learnt from sentences, put to use: how likely each state is at each place of a chain where the neighbours have a say.
// A chain of one place tells what a whole sentence is.

/** As tools/data/learn.ts writes it. */
export interface Learnt {
  step: number;
  /** From each state to each next one. */
  turns: readonly (readonly number[])[];
  /** A line has the weights of the states behind the first one, in steps, and the signs that have them. */
  signs: string;
}

/** The logarithm of a sum of powers, without ever leaving the range of numbers. */
function logSum(values: readonly number[]): number {
  const most = Math.max(...values);
  return most + Math.log(values.reduce((sum, value) => sum + Math.exp(value - most), 0));
}

export interface Likely {
  /** From 0 to 1, by place and state. */
  states: number[][];
  /** By place, of each state behind each one of the place before. */
  turns(place: number): number[][];
}

/** `scores` are those of each state at each place, `turns` those from each state to the next. */
export function likely(scores: readonly (readonly number[])[], turns: Learnt["turns"]): Likely {
  const states = turns.map((_, state) => state);
  const score = (place: number, state: number) => scores[place]?.[state] ?? 0;
  const turn = (from: number, to: number) => turns[from]?.[to] ?? 0;
  const before: number[][] = [];
  for (const place of scores.keys()) {
    const last = before.at(-1);
    before.push(
      states.map(
        (to) => score(place, to) + (last ? logSum(states.map((from) => (last[from] ?? 0) + turn(from, to))) : 0),
      ),
    );
  }
  const after: number[][] = [];
  for (let place = scores.length - 1; place >= 0; place--) {
    const [next] = after;
    after.unshift(
      states.map((from) =>
        next ? logSum(states.map((to) => turn(from, to) + score(place + 1, to) + (next[to] ?? 0))) : 0,
      ),
    );
  }
  const all = logSum(before.at(-1) ?? [0]);
  const both = (place: number, from: number, to: number) =>
    Math.exp((before[place - 1]?.[from] ?? 0) + turn(from, to) + score(place, to) + (after[place]?.[to] ?? 0) - all);
  return {
    states: scores.map((_, place) =>
      states.map((state) => Math.exp((before[place]?.[state] ?? 0) + (after[place]?.[state] ?? 0) - all)),
    ),
    turns: (place) => states.map((from) => states.map((to) => both(place, from, to))),
  };
}

/** Tells of the signs of each place how likely its states are. */
export function recall({ step, turns, signs }: Learnt): (signs: readonly (readonly string[])[]) => number[][] {
  let weights: ReadonlyMap<string, readonly number[]> | undefined;
  const read = () =>
    new Map(
      signs.split("\n").flatMap((line) => {
        const [steps = "", ...own] = line.split("\t");
        const each = [0, ...steps.split(" ").map((count) => Number(count) * step)];
        return own.map((sign) => [sign, each] as const);
      }),
    );
  return (places) => {
    weights ??= read();
    const scores = places.map((own) => {
      const sums = turns.map(() => 0);
      for (const sign of own)
        weights?.get(sign)?.forEach((weight, state) => {
          sums[state] = (sums[state] ?? 0) + weight;
        });
      return sums;
    });
    return likely(scores, turns).states;
  };
}
