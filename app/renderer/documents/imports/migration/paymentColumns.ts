import { roundMoney, sumMoney } from "../../../core/basics/numbers";
import { isBlankNumber, readSheetNumber, withoutUnit } from "../../importCells";
import type { CellValue } from "../../readWorkbook";
import { autoMapColumns, type ColumnMapping, normalizeHeader } from "./columns";
import type { ImportTable } from "./importTable";
import { DEPOSIT, IMPORT_KINDS, type ImportField } from "./kinds";

// Some books have a column of sums for each way to pay.

/** Others note there how a customer is reached. */
export const HOW_PAID = /^(?:现金|微信|支付宝|银行卡?|转账|刷卡|对公)(?:收款|支付|付款)?$/;

const [RECEIVED, WAY] = ["已收", "收款方式"];

/** Whether such a column has gone into the one that `joinPaymentColumns` adds. */
export const isJoined = (head: string, headers: readonly string[], { received, payMethod }: ColumnMapping) =>
  HOW_PAID.test(normalizeHeader(head)) &&
  [received, payMethod].some((column) =>
    /（(.+)）$/
      .exec(headers[column ?? -1] ?? "")?.[1]
      ?.split("+")
      .includes(head.trim()),
  );

/** Whether the column is one that adds those of all ways to pay. */
export const addsWays = (head: string) => head.startsWith(`${RECEIVED}（`);

/** Longer numbers are those of telephones. */
const MOST_IN_CASH_BOOK = 999_999;

const sumIn = (cell: CellValue = "") => (isBlankNumber(String(cell)) ? 0 : readSheetNumber(withoutUnit(cell)));

/**
 * Adds what was received in all ways together, and how: "微信" or "现金30+微信50". The sheets of a book that have the same
 * columns still have them afterwards.
 */
export function joinPaymentColumns(tables: readonly ImportTable[], fields: readonly ImportField[]): ImportTable[] {
  if (fields.every(({ key }) => key !== "received")) return [...tables];
  const heads = new Map<string, ImportTable[]>();
  for (const table of tables) {
    const key = table.headers.join("\t").trimEnd();
    heads.set(key, [...(heads.get(key) ?? []), table]);
  }
  const joins = new Map([...heads].map(([key, alike]) => [key, findJoin(alike)]));
  return tables.map((table) => joins.get(table.headers.join("\t").trimEnd())?.(table) ?? table);
}

function findJoin(alike: readonly ImportTable[]): ((table: ImportTable) => ImportTable) | undefined {
  const headers = alike[0]?.headers ?? [];
  const mapping = autoMapColumns(headers, IMPORT_KINDS.orders.fields);
  const hasAny = (...keys: string[]) => keys.some((key) => mapping[key] !== undefined);
  const tellsPrice = hasAny("amount", "totalAmount", "price");
  // A cash book may have no other sums than these: what was sold for them stands beside.
  const isOfSales = tellsPrice || (hasAny("businessDate") && hasAny("customerName", "itemName"));
  const used = new Set(Object.values(mapping));
  const cells = alike.flatMap(({ rows, values = rows }) => values);
  const numberIn = (row: readonly CellValue[], key: string) => sumIn(row[mapping[key] ?? -1]) ?? 0;
  const dues = cells.map((row) =>
    Math.max(
      numberIn(row, "amount"),
      numberIn(row, "totalAmount"),
      (numberIn(row, "qty") || 1) * numberIn(row, "price"),
    ),
  );
  // Beside the first line of an order stands what was paid for all of them.
  const most = tellsPrice ? sumMoney(dues, (due) => due) : MOST_IN_CASH_BOOK;
  const ways = headers.flatMap((head, column) => {
    if (used.has(column) || !HOW_PAID.test(normalizeHeader(head))) return [];
    const sums = cells.map((row) => sumIn(row[column]));
    // 13800000001 below 微信 is no money.
    const isMoney = sums.some((sum) => sum && sum <= most) && !sums.includes(undefined);
    return isMoney ? { name: head.trim(), column } : [];
  });
  const paidIn = (row: readonly CellValue[]) =>
    ways.flatMap(({ name, column }) => {
      const sum = sumIn(row[column]);
      return sum ? { name, sum } : [];
    });
  const totalOf = (row: readonly CellValue[]) => roundMoney(sumMoney(paidIn(row), ({ sum }) => sum));
  const { payMethod } = mapping;
  const isDeposit = DEPOSIT.test(normalizeHeader(headers[mapping.received ?? -1] ?? ""));
  const received = isDeposit ? undefined : mapping.received;
  const tellsMore = received !== undefined && cells.some((row) => ![0, sumIn(row[received])].includes(totalOf(row)));
  if (!isOfSales || ways.length === 0 || tellsMore) return undefined;

  const names = `（${ways.map(({ name }) => name).join("+")}）`;
  const wayOf = (row: readonly CellValue[]) => {
    const paid = paidIn(row);
    return paid.length > 1 ? paid.map(({ name, sum }) => `${name}${sum}`).join("+") : (paid[0]?.name ?? "");
  };
  const added = [
    ...(received === undefined ? [{ head: RECEIVED, cell: (row: CellValue[]) => totalOf(row) || "" }] : []),
    ...(payMethod === undefined ? [{ head: WAY, cell: wayOf }] : []),
  ];
  return (table) => {
    const { rows, values = rows } = table;
    const more = values.map((row) => added.map(({ cell }) => cell(row)));
    const add = (list: typeof rows) =>
      list.map((row, index) => [...headers.map((_, column) => row[column] ?? ""), ...(more[index] ?? [])]);
    const heads = [...headers, ...added.map(({ head }) => head + names)];
    return { ...table, headers: heads, rows: add(rows), values: add(values) };
  };
}
