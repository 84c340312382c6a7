/** The records of a few rows that lie together, and the key of the row in which each of them is drawn. */
export interface KeyedRows {
  ids: readonly string[];
  keys: readonly number[];
  /** How many keys were given out. */
  given: number;
}

const NONE: KeyedRows = { ids: [], keys: [], given: 0 };

/** With more new records than this, the list is another one. */
const MOST_ADDED = 3;

/**
 * A record that stays in sight keeps its row, and with it the focus and its open details, while others come and go. After
 * another filter the new records take over the rows of the old ones: to change their texts is much quicker than new rows.
 */
export function keyRows(records: readonly { id: string }[], old = NONE): KeyedRows {
  const ids = records.map(({ id }) => id);
  if (ids.length === old.ids.length && ids.every((id, place) => id === old.ids[place])) return old;
  const keyOf = new Map(old.ids.map((id, place) => [id, old.keys[place]]));
  const isAnother = ids.filter((id) => !keyOf.has(id)).length > MOST_ADDED;
  let { given } = old;
  const keys = ids.map((id, place) => (isAnother ? old.keys[place] : keyOf.get(id)) ?? given++);
  return { ids, keys, given };
}
