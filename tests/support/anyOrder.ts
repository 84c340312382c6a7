import { randomNumbers } from "./randomNumbers";

/** What is done at a box of a form, in words that a failed test can print. */
export type Step = readonly [box: string, ...what: (string | number)[]];

/** What a box holds in the end, what may be entered there before by mistake, and the box that has to be filled in first. */
export interface Box {
  last: Step;
  slips?: readonly Step[];
  after?: string;
}

const nameOf = ({ last: [box] }: Box) => box;

/**
 * Roads to one final state: the boxes in any order, with slips that are corrected later. The plain road, which nobody would
 * do wrong, goes with each.
 */
export function* roadsTo(
  makeBoxes: (pick: <Item>(...items: readonly Item[]) => Item) => readonly Box[],
  count: number,
) {
  const next = randomNumbers(7);
  const pick = <Item>(...items: readonly Item[]) => items[next(items.length)] as Item;
  for (let road = 0; road < count; road++) {
    const boxes = makeBoxes(pick);
    const steps: Step[] = [];
    const open = [...boxes];
    while (open.length > 0) {
      const ready = open.filter(({ after }) => !open.some((box) => nameOf(box) === after));
      const box = pick(...ready);
      const slip = box.slips && pick(undefined, undefined, ...box.slips);
      if (slip) steps.push(slip);
      // Something else may be done before the slip is seen.
      if (slip && pick(true, false)) continue;
      steps.push(box.last);
      open.splice(open.indexOf(box), 1);
    }
    yield { plain: boxes.map(({ last }) => last), steps };
  }
}
