/*
 * Turns one imported table into a preview of the records it would write. For orders, the mapping
 * and the sheets are first adjusted; the build begun from them is then shared by the row parser
 * and the later checks. The parser runs in slices, so the window can answer and an abort can stop
 * it between steps. Warnings about the whole table are put in front of the parser's own, so the
 * check that runs last is read first.
 */
import { throwIfAborted } from "../../../core/basics/abort";
import { createTimeSlices } from "../../../core/basics/timeSlices";
import type { ImportKind } from "../../../core/vocabulary";
import { parseCustomers, parseProducts, parseSuppliers } from "./archives";
import { parseAccountBalances } from "./balances";
import { type ColumnMapping, normalizeHeader } from "./columns";
import { warnOfStrayOrders } from "./customerFinder";
import { tellCustomerTabs } from "./customerTabs";
import { type ImportTable, sheetsFor } from "./importTable";
import { ACCOUNT_SIDES } from "./kinds";
import { parseOpeningPrepays, parseOpeningReceivables } from "./openings";
import { parseOrders } from "./orders";
import { findOtherBook } from "./otherBooks";
import { readPaydays } from "./paydays";
import { beginPreview, type ImportContext, type ImportPreview, type RowParser } from "./preview";
import { readDueOfLines } from "./sheetSums";

/**
 * The record type demands a parser for each kind, so a new kind doesn't compile until it has one
 * here.
 */
const PARSERS: Readonly<Record<ImportKind, RowParser>> = {
  customers: parseCustomers,
  products: parseProducts,
  suppliers: parseSuppliers,
  orders: parseOrders,
  openingReceivable: parseOpeningReceivables,
  openingPrepay: parseOpeningPrepays,
  accountBalance: parseAccountBalances,
};

interface PreviewInput {
  kind: ImportKind;
  table: ImportTable;
  mapping: ColumnMapping;
  ctx: ImportContext;
}

/** Works out what an import would write. The window goes on answering meanwhile; nothing is written. */
export async function buildImportPreview(
  { kind, table, mapping: chosen, ctx }: PreviewInput,
  { signal }: { signal?: AbortSignal } = {},
): Promise<ImportPreview> {
  const all = sheetsFor(kind, table);
  const mapping = kind === "orders" ? readDueOfLines(all, chosen) : chosen;
  // Everything below works on `sheets`, not `all`; `told` stays undefined for kinds other than
  // orders.
  const { table: sheets, told } = kind === "orders" ? readPaydays(all, mapping) : { table: all };
  const build = beginPreview(kind, sheets, mapping, ctx);
  const pause = createTimeSlices();
  // The yielded values don't matter: the parser fills `build`, and each yield is a chance to
  // pause. An abort throws here, so no half-read preview is returned.
  for (const _ of PARSERS[kind](build)) {
    await pause();
    throwIfAborted(signal);
  }
  warnOfStrayOrders(build);
  if (told) build.preview.warnings.unshift(told);
  const customers = kind === "orders" && tellCustomerTabs(sheets, mapping);
  if (customers) build.preview.warnings.unshift(customers);
  if (kind === "orders" && ACCOUNT_SIDES.due.test(normalizeHeader(build.headOf("amount")))) {
    const how = "现金账是反过来的，请在「认列」里改选";
    build.preview.warnings.unshift(`「借方」按客户该付的记，「贷方」按客户付了的记；${how}`);
  }
  if (sheets.hasNoHead) build.preview.warnings.unshift("表里没有标题行，第一行也算一条，请核对");
  const other = findOtherBook(kind, sheets, ctx.sourceName);
  if (other) {
    const how = `写入会记成客户的账；${other.how}`;
    build.preview.warnings.unshift(`这张表像是${other.what}，不是客户的账，请不要写入：${how}`);
  }
  if (sheets.unread?.length) {
    // One hidden sheet among the unread is enough to add the advice to unhide it.
    const show = sheets.unread.some((name) => name.endsWith("（已隐藏）")) ? "先取消隐藏，或" : "";
    const how = `里面的内容不会导入；要导入的，请${show}另存成单独的文件`;
    build.preview.warnings.unshift(`还有工作表没有读：${sheets.unread.join("、")}。${how}`);
  }
  return build.preview;
}
