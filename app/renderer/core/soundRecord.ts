import { isSoundNumber } from "./basics/numbers";
import { isPlainObject } from "./basics/values";
import { Optional, PICTURE, STORE_FIELDS } from "./records/fields";
import type { StoreName } from "./records/stores";

/** Gives the value in the field's type, or nothing when it is of no use there. A sound value comes back as it is. */
type Read = (value: unknown) => unknown;

interface Field {
  key: string;
  /** Of a text, number or flag: a value of it needs no closer look. */
  type: string;
  isOptional: boolean;
  read: Read;
  /** What a field holds that must be there; nothing for one that may be absent. */
  makeEmpty: () => unknown;
}

const readText: Read = (value) => {
  if (typeof value === "string") return value;
  return typeof value === "number" ? String(value) : undefined;
};

const readPicture: Read = (value) => (typeof value === "string" && value.startsWith(PICTURE) ? value : undefined);

const readNumber: Read = (value) => {
  if (typeof value === "string" && value.trim() !== "") return readNumber(Number(value));
  return isSoundNumber(value) ? value : undefined;
};

const readFlag: Read = (value) => {
  if (typeof value === "boolean") return value;
  return value === 0 || value === 1 ? value === 1 : undefined;
};

function readerOf(example: unknown): Read {
  if (example === PICTURE) return readPicture;
  if (typeof example === "string") return readText;
  if (typeof example === "number") return readNumber;
  if (typeof example === "boolean") return readFlag;
  if (Array.isArray(example)) return listReader(readerOf(example[0]));
  const fields = fieldsOf(example as object);
  return (value) => (isPlainObject(value) ? withSoundFields(value, fields) : undefined);
}

/** Reads a list entry by entry and leaves out those that are of no use. */
function listReader(read: Read): Read {
  const isSound = (entry: unknown) => entry !== undefined && read(entry) === entry;
  return (value) => {
    if (!Array.isArray(value)) return undefined;
    return value.every(isSound) ? value : value.map(read).filter((entry) => entry !== undefined);
  };
}

function emptyMaker(example: unknown): () => unknown {
  if (example instanceof Optional) return () => undefined;
  if (example === PICTURE) return () => "";
  if (Array.isArray(example)) return () => [];
  if (typeof example !== "object" || example === null) return () => example;
  const fields = fieldsOf(example);
  return () => withSoundFields({}, fields);
}

const fieldsOf = (examples: object): Field[] =>
  Object.entries(examples).map(([key, example]) => {
    const isOptional = example instanceof Optional;
    const kept = isOptional ? example.value : example;
    return {
      key,
      type: kept === PICTURE ? "" : typeof kept,
      isOptional,
      read: readerOf(kept),
      makeEmpty: emptyMaker(example),
    };
  });

const isPlain = (value: unknown, type: string) =>
  typeof value === type && type !== "object" && (type !== "number" || isSoundNumber(value));

function withSoundFields(record: Record<string, unknown>, fields: readonly Field[]): Record<string, unknown> {
  let sound = record;
  for (const { key, type, isOptional, read, makeEmpty } of fields) {
    const value = record[key];
    // Nearly every value of a large ledger ends here, at each start.
    if (value === undefined ? isOptional : isPlain(value, type)) continue;
    const next = read(value) ?? makeEmpty();
    if (next === value) continue;
    if (sound === record) sound = { ...record };
    if (next === undefined) delete sound[key];
    else sound[key] = next;
  }
  return sound;
}

// Without its id a record cannot be stored, so none is made up.
const ID: Field = { key: "id", type: "string", isOptional: true, read: readText, makeEmpty: () => undefined };

const FIELDS = new Map(Object.entries(STORE_FIELDS).map(([store, fields]) => [store, [ID, ...fieldsOf(fields)]]));

/**
 * The record as every page may rely on it: each known field has its type or, when nothing of use came in, its empty
 * value. Unknown fields stay. A sound record comes back as it is, and so does what is no record at all.
 */
export function soundRecord<Stored>(store: StoreName, record: Stored): Stored {
  const fields = FIELDS.get(store);
  return fields && isPlainObject(record) ? (withSoundFields(record, fields) as Stored) : record;
}

/** The same for a list; one whose records are all sound comes back as it is. */
export function soundRecords<Stored>(store: StoreName, records: Stored[]): Stored[] {
  const sound = records.map((record) => soundRecord(store, record));
  return sound.some((record, index) => record !== records[index]) ? sound : records;
}
