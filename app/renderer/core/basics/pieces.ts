import { rememberLast } from "./rememberLast";

/** Work that pauses at each yield, for whoever does it in the pauses of something else. */
export type Pieces<Result = void> = Generator<void, Result>;

export function allAtOnce<Result>(pieces: Pieces<Result>): Result {
  for (;;) {
    const { done, value } = pieces.next();
    if (done) return value;
  }
}

/** An old computer is done with so many before anybody notices. */
const AT_ONCE = 500;

/** Looks at each item in turn, and pauses now and then. */
export function* eachInPieces<Item>(items: readonly Item[], look: (item: Item) => void): Pieces {
  let left = AT_ONCE;
  for (const item of items) {
    look(item);
    if (--left > 0) continue;
    left = AT_ONCE;
    yield;
  }
}

/**
 * `rememberLast` for a sum over a large ledger. Whoever needs it gets it at once; `ahead` works it out piece by piece before
 * anybody does, and whatever is done by then need not be done again.
 */
export function rememberPieces<List extends object, Rest extends readonly unknown[], Result>(
  work: (list: List, ...rest: Rest) => Pieces<Result>,
) {
  const begun = rememberLast((list: List, ...rest: Rest) => {
    let pieces = work(list, ...rest);
    let last: IteratorResult<void, Result> | undefined;
    return () => {
      if (last?.done) return last;
      try {
        last = pieces.next();
      } catch (error) {
        // Whoever asks next has to learn of it as well.
        pieces = work(list, ...rest);
        throw error;
      }
      return last;
    };
  });
  const sum = (list: List, ...rest: Rest): Result => {
    const next = begun(list, ...rest);
    for (;;) {
      const { done, value } = next();
      if (done) return value;
    }
  };
  function* ahead(list: List, ...rest: Rest): Pieces {
    const next = begun(list, ...rest);
    while (!next().done) yield;
  }
  return Object.assign(sum, { ahead });
}
