import { throwIfAborted } from "../../../core/basics/abort";
import { createTimeSlices } from "../../../core/basics/timeSlices";
import type { ArchiveRecord } from "../../../documents/imports/customerArchive";
import {
  archiveNameKey,
  cleanArchiveName,
  firstArchiveSegment,
  GENERIC_ARCHIVE_GROUPS,
  isGenericArchiveGroup,
} from "./names";
import { type ArchiveUnit, buildArchiveUnit, mergeArchiveUnits, pickUnitName } from "./units";

// Some 20,000 lines become units while the window stays alive.

/** Two units that may be one. */
export interface NearDuplicate {
  kind: "near-duplicate-unit";
  names: readonly [short: string, long: string];
}

export interface ArchiveMergeResult {
  units: ArchiveUnit[];
  review: NearDuplicate[];
  warnings: string[];
  stats: {
    /** Lines with a name. */
    input: number;
    units: number;
    personContacts: number;
  };
}

export interface GroupingOptions {
  genericGroups?: readonly string[];
  /** A group of fewer lines says nothing about the unit. */
  minGroupSize?: number;
  signal?: AbortSignal;
  onProgress?: (done: number, total: number) => void;
}

const WALK_IN_LINE = "散户";

export const personsOf = ({ customer }: ArchiveUnit) => customer.contacts.length + (customer.contact ? 1 : 0);

const statsOf = (input: number, units: readonly ArchiveUnit[]): ArchiveMergeResult["stats"] => ({
  input,
  units: units.length,
  personContacts: units.reduce((count, unit) => count + personsOf(unit), 0),
});

const append = <Key, Item>(lists: Map<Key, Item[]>, key: Key, item: Item) => {
  const list = lists.get(key);
  if (list) list.push(item);
  else lists.set(key, [item]);
};

/** Some shops group by trade, and the schools in 学校 are several: most lines of a unit begin alike, or with its name. */
function isOneUnit(group: string, lines: readonly ArchiveRecord[]): boolean {
  const names = lines.map(({ name }) => archiveNameKey(firstArchiveSegment(name))).sort();
  // What more than half of them begin with, the one in the middle does.
  const middle = names[names.length >> 1] ?? "";
  const beginnings = [...new Set([archiveNameKey(group), ...names])].filter(
    (start) => start && middle.startsWith(start),
  );
  return beginnings.some((start) => names.filter((name) => name.startsWith(start)).length * 2 > names.length);
}

/** Makes one customer for each unit of the archive. Fails with an abort error when `signal` says so. */
export async function groupArchiveRecords(
  records: readonly ArchiveRecord[],
  { genericGroups = GENERIC_ARCHIVE_GROUPS, minGroupSize = 2, signal, onProgress }: GroupingOptions = {},
): Promise<ArchiveMergeResult> {
  const named = records.filter(({ name }) => name.trim() !== "");
  const slice = createTimeSlices();
  let done = 0;
  // Each line is looked at twice: to find its group and to build its unit.
  const step = async (lines: number) => {
    done += lines;
    const pause = slice();
    if (!pause) return;
    onProgress?.(done, named.length * 2);
    await pause;
    throwIfAborted(signal);
  };

  const groups = new Map<string, ArchiveRecord[]>();
  for (const record of named) {
    const name = cleanArchiveName(record.name);
    if (name !== "" && name !== WALK_IN_LINE) append(groups, record.group?.trim() ?? "", record);
    await step(1);
  }

  const units = new Map<string, ArchiveUnit>();
  const add = (unit: ArchiveUnit) => {
    const key = archiveNameKey(unit.customer.name);
    const known = units.get(key);
    if (known) mergeArchiveUnits(known, unit);
    else units.set(key, unit);
    return step(unit.sourceRecords.length);
  };

  const ungrouped = groups.get("") ?? [];
  for (const [group, lines] of groups) {
    if (group === "") continue;
    if (lines.length < minGroupSize || isGenericArchiveGroup(group, genericGroups) || !isOneUnit(group, lines)) {
      for (const line of lines) ungrouped.push(line);
      continue;
    }
    const name = pickUnitName(lines, group);
    await add(buildArchiveUnit(name, group, lines, name));
  }

  const buckets = new Map<string, ArchiveRecord[]>();
  for (const record of ungrouped) {
    append(buckets, archiveNameKey(firstArchiveSegment(record.name)) || archiveNameKey(record.name), record);
    await step(0);
  }
  for (const lines of buckets.values()) {
    const [first] = lines;
    if (!first) continue;
    const name = firstArchiveSegment(first.name) || cleanArchiveName(first.name);
    await add(buildArchiveUnit(name, first.group?.trim() ?? "", lines));
  }

  const all = [...units.values()];
  return {
    units: all,
    review: findNearDuplicateUnits(all),
    warnings: all
      .filter((unit) => personsOf(unit) > unit.sourceRecords.length)
      .map(({ customer }) => `「${customer.name}」联系人数多于原记录数，可能有重复`),
    stats: statsOf(named.length, all),
  };
}

const SUB_UNIT = /[部处科院校公司集团中心厂店队局委]/;
const LONGEST_REST = 10;

/** Units whose name begins with another's and goes on like a department: 滨江大学 and 滨江大学财务处. */
export function findNearDuplicateUnits(units: readonly ArchiveUnit[]): NearDuplicate[] {
  const names = units.map(({ customer }) => customer.name);
  const places = new Map(names.map((name, place) => [name, place]));
  const pairs: { short: number; long: number }[] = [];
  // Looking up the beginnings of each name takes moments where comparing all pairs would take minutes.
  names.forEach((name, long) => {
    for (let length = name.length - 1; length > 0; length--) {
      const rest = name.slice(length).trim();
      if (rest.length > LONGEST_REST) break;
      const short = places.get(name.slice(0, length));
      if (short !== undefined && SUB_UNIT.test(rest)) pairs.push({ short, long });
    }
  });
  const [first, second] = [
    ({ short, long }: { short: number; long: number }) => Math.min(short, long),
    ({ short, long }: { short: number; long: number }) => Math.max(short, long),
  ];
  return pairs
    .sort((a, b) => first(a) - first(b) || second(a) - second(b))
    .map(({ short, long }) => ({ kind: "near-duplicate-unit", names: [names[short] ?? "", names[long] ?? ""] }));
}

export interface MergeChoice {
  names: NearDuplicate["names"];
  merge: boolean;
}

/** The result with the chosen pairs made one, under the short name. The given result stays as it is. */
export function applyMergeChoices(result: ArchiveMergeResult, choices: readonly MergeChoice[]): ArchiveMergeResult {
  const chosen = choices.filter(({ merge }) => merge);
  if (chosen.length === 0) return result;
  const units = new Map(
    result.units.map((unit) => [archiveNameKey(unit.customer.name), { ...unit, customer: { ...unit.customer } }]),
  );
  for (const { names } of chosen) {
    const [shortKey, longKey] = names.map(archiveNameKey);
    if (!shortKey || !longKey || shortKey === longKey) continue;
    const [short, long] = [units.get(shortKey), units.get(longKey)];
    if (!short || !long) continue;
    mergeArchiveUnits(short, long);
    units.delete(longKey);
  }
  const left = [...units.values()];
  const names = new Set(left.map(({ customer }) => customer.name));
  return {
    ...result,
    units: left,
    review: result.review.filter((item) => item.names.every((name) => names.has(name))),
    stats: statsOf(result.stats.input, left),
  };
}
