/**
 * Where a list differs from the one that it takes the place of, as places of both: whatever stands before and after them is
 * in both. Among tens of thousands of records it is mostly one, and this finds it in no time.
 */
export function listChange(list: readonly unknown[], known: readonly unknown[]) {
  const shift = known.length - list.length;
  let start = 0;
  let end = list.length;
  while (start < end && list[start] === known[start]) start++;
  while (end > start && end + shift > start && list[end - 1] === known[end - 1 + shift]) end--;
  return { start, end, knownEnd: end + shift };
}

/**
 * Counts the items that match. Asked about the next list, it looks at those alone that came or went: a save must not take
 * longer in an old shop.
 */
export function countMatches<Item>(matches: (item: Item) => boolean): (list: readonly Item[]) => number {
  let known: readonly Item[] = [];
  let count = 0;
  return (list) => {
    const { start, end, knownEnd } = listChange(list, known);
    count += list.slice(start, end).filter(matches).length - known.slice(start, knownEnd).filter(matches).length;
    known = list;
    return count;
  };
}
