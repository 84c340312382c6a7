import type { CellValue } from "../../readWorkbook";
import { autoMapColumns, type ColumnMapping } from "./columns";
import type { ImportTable } from "./importTable";
import type { ImportField } from "./kinds";

/**
 * Gives the months of a book the same columns, where one of them has more than another, or calls one otherwise. They stay as they
 * are where a column would then mean something else.
 */
export function alignMonths(months: readonly ImportTable[], fields: readonly ImportField[]): readonly ImportTable[] {
  const names = months.map(({ headers }) => headers.map((head) => head.trim()));
  const isRepeated = names.some((heads) => new Set(heads.filter(Boolean)).size < heads.filter(Boolean).length);
  const [first = []] = names;
  if (isRepeated || names.every((heads) => heads.join("\t") === first.join("\t"))) return months;

  const mappings = names.map((heads) => autoMapColumns(heads, fields));
  const heads = [...first];
  const known: Record<string, number> = { ...mappings[0] };
  const places = names.map((own, month) => {
    const keyOf = keysByColumn(mappings[month] ?? {});
    return own.map((head, column) => {
      if (!head) return -1;
      const key = keyOf.get(column);
      const sameField = known[key ?? ""] ?? -1;
      let place = heads.indexOf(head);
      if (place < 0 && sameField >= 0 && !own.includes(heads[sameField] ?? "")) place = sameField;
      if (place < 0) place = heads.push(head) - 1;
      if (key) known[key] ??= place;
      return place;
    });
  });

  const mapping = autoMapColumns(heads, fields);
  const isSame = mappings.every((own, month) =>
    Object.entries(own).every(([key, column]) => mapping[key] === places[month]?.[column]),
  );
  return isSame ? months.map((table, month) => withColumns(table, heads, places[month] ?? [])) : months;
}

const keysByColumn = (mapping: ColumnMapping) => new Map(Object.entries(mapping).map(([key, column]) => [column, key]));

function withColumns(table: ImportTable, headers: string[], places: readonly number[]): ImportTable {
  const move = (row: readonly CellValue[]) => {
    const moved: CellValue[] = headers.map(() => "");
    for (const [column, cell] of row.entries()) {
      const place = places[column] ?? -1;
      if (place >= 0) moved[place] = cell;
    }
    return moved;
  };
  const { rows, values = rows, sums = [], reachedFromAbove = [] } = table;
  return {
    ...table,
    headers,
    rows: rows.map(move),
    values: values.map(move),
    sums: sums.map(({ above, cells }) => ({ above, cells: move(cells) })),
    reachedFromAbove: reachedFromAbove.map((columns) => columns.flatMap((column) => places[column] ?? [])),
  };
}
