import type { ShopCall } from "./backend";
import { fieldsOf } from "./input";

// Answers about the sheets and statements of another program by rule: by the words of a column's head, and by the form
// of the cells in a line such as "A1  2025-03-01  晨光设计院  1,200.50".

interface Field {
  key: string;
  label: string;
  hint?: string;
}

const listOf = <Item>(value: unknown) => (Array.isArray(value) ? (value as Item[]) : []);

/** Two characters in common are enough for a guess. */
function likeness(header: string, { label, hint = "" }: Field): number {
  const words = [label, ...hint.split("/")];
  if (words.includes(header)) return 95;
  const pairs = Array.from({ length: Math.max(0, header.length - 1) }, (_, start) => header.slice(start, start + 2));
  return pairs.some((pair) => words.some((word) => word.includes(pair))) ? 70 : 0;
}

export function mapImportColumns({ body }: ShopCall) {
  const { headers, fields } = fieldsOf(body);
  const mapping = listOf<string>(headers).map((header) => {
    const [best] = listOf<Field>(fields)
      .map((field) => ({ header, field: field.key, confidence: likeness(header, field) }))
      .sort((a, b) => b.confidence - a.confidence);
    return best ?? { header, field: "", confidence: 0 };
  });
  return { mapping, source: "ai" };
}

const CELLS: readonly [form: RegExp, keys: readonly string[]][] = [
  [/^\d{4}[-/.]\d{1,2}[-/.]\d{1,2}$/, ["businessDate", "date"]],
  [/^[¥￥]?-?[\d,]+\.\d{2}$/, ["totalAmount", "amount"]],
  [/^[A-Z]+\d+$/, ["code"]],
  [/^\D+$/, ["customerName"]],
];

export function extractImportRows({ body }: ShopCall) {
  const { text, fields, kind } = fieldsOf(body);
  const known = new Set(listOf<Field>(fields).map(({ key }) => key));
  // An order's "amount" is that of a line.
  const isWanted = (key: string) => known.has(key) && !(kind === "orders" && key === "amount");
  const rows = String(text ?? "")
    .split("\n")
    .map((line) => {
      const cells = line.split(/\t| {2,}|[|｜]/).map((cell) => cell.trim());
      return Object.fromEntries(
        cells.flatMap((cell) => {
          const key = CELLS.find(([form]) => form.test(cell))?.[1].find(isWanted);
          return key ? [[key, cell]] : [];
        }),
      );
    })
    .filter((row) => "customerName" in row && ("totalAmount" in row || "amount" in row));
  return { rows, source: "ai" };
}
