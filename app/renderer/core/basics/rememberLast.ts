/**
 * The same function, remembering its last result for each list that it is given first: whoever comes back to a page finds
 * its sums while nothing has changed. Lists of records are values, and one that has changed is another list.
 */
export function rememberLast<List extends object, Rest extends readonly unknown[], Result>(
  work: (list: List, ...rest: Rest) => Result,
): (list: List, ...rest: Rest) => Result {
  const known = new WeakMap<List, { rest: Rest; result: Result }>();
  return (list, ...rest) => {
    const last = known.get(list);
    const isSame =
      last?.rest.length === rest.length && rest.every((value, place) => Object.is(value, last.rest[place]));
    if (last && isSame) return last.result;
    const result = work(list, ...rest);
    known.set(list, { rest, result });
    return result;
  };
}
