/**
 * The same function, remembering its result for each record. Records are values: one that did not change keeps its result,
 * and one that has changed is another object.
 */
export function rememberEach<Item extends object, Result>(work: (item: Item) => Result): (item: Item) => Result {
  const known = new WeakMap<Item, Result>();
  return (item) => {
    const last = known.get(item);
    if (last !== undefined) return last;
    const result = work(item);
    known.set(item, result);
    return result;
  };
}
