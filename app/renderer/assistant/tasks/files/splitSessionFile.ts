import { newId } from "../../../core/basics/ids";
import type { ParsedDoc, ParsedTable } from "../../../documents/read/parsedDoc";
import type { SessionFile } from "../../answers/fileRecords";
import { countParts } from "./sessionFileList";
import { countsOf, describeCounts } from "./sessionFiles";

// One file may hold several jobs: the user chooses the pages or tables that make one each.

interface DocParts {
  /** Counted from 1. */
  pages?: readonly number[];
  /** Counted from 0. */
  tables?: readonly number[];
}

const textOfTable = ({ rows }: ParsedTable) => rows.map((row) => row.join("\t")).join("\n");

/** The document with the chosen pages or tables alone; nothing when it lacks one of them. */
export function sliceParsedDoc(doc: ParsedDoc, { pages = [], tables = [] }: DocParts): ParsedDoc | undefined {
  const chosenPages = doc.pages.filter(({ index }) => pages.length === 0 || pages.includes(index));
  const isOnPage = ({ page }: ParsedTable) => page !== undefined && pages.includes(page);
  const chosenTables =
    tables.length > 0
      ? tables.flatMap((index) => doc.tables[index] ?? [])
      : doc.tables.filter((table) => pages.length === 0 || isOnPage(table));
  if (chosenPages.length === 0 || (tables.length > 0 && chosenTables.length < tables.length)) return undefined;

  const tablePages = tables.length > 0 ? chosenTables.flatMap(({ page }) => page ?? []) : [];
  const kept = chosenPages.filter(({ index }) => tablePages.length === 0 || tablePages.includes(index));
  const pageText = chosenPages.flatMap(({ text }) => text || []).join("\n");
  const tableText = chosenTables.map(textOfTable).join("\n");
  const text = tables.length > 0 ? tableText || pageText : pageText || doc.text;
  return { ...doc, id: newId("doc"), pages: kept, tables: chosenTables, text: text || undefined };
}

/** The chosen places that exist, each once; all of them only when nothing was chosen at all. */
function pickSplitIndices(chosen: readonly number[] | undefined, count: number, first: 0 | 1): number[] {
  const all = Array.from({ length: count }, (_, index) => index + first);
  return chosen ? all.filter((index) => chosen.some((each) => Math.floor(each) === index)) : all;
}

type PartsOf = (
  place: number,
) => { label: string } & Pick<SessionFile, "pages" | "tables" | "splitPages" | "splitTables">;

/** The item as one for each place; the item alone when fewer than two are left or one of them cannot be cut out. */
function split(item: SessionFile, places: readonly number[], partsOf: PartsOf): SessionFile[] {
  if (places.length < 2) return [item];
  const parts = places.flatMap((place, index): SessionFile[] => {
    const { label, splitPages, splitTables, ...counts } = partsOf(place);
    const doc = item.doc && sliceParsedDoc(item.doc, { pages: splitPages, tables: splitTables });
    if (item.doc && !doc) return [];
    const { pages, tables } = doc ? countsOf(doc) : counts;
    return [
      {
        ...item,
        id: index === 0 ? item.id : newId("sfile"),
        group: `${item.name} · ${label}`,
        pages,
        tables,
        fields: undefined,
        error: undefined,
        summary: describeCounts(item.kind, pages, tables),
        doc,
        splitPages,
        splitTables,
      },
    ];
  });
  return parts.length === places.length ? parts : [item];
}

export const splitSessionFileByPages = (item: SessionFile, chosen?: readonly number[]): SessionFile[] =>
  split(item, pickSplitIndices(chosen, countParts(item).pages, 1), (page) => ({
    label: `第 ${page} 页`,
    pages: 1,
    splitPages: [page],
  }));

export const splitSessionFileByTables = (item: SessionFile, chosen?: readonly number[]): SessionFile[] =>
  split(item, pickSplitIndices(chosen, countParts(item).tables, 0), (table) => ({
    label: `第 ${table + 1} 张表`,
    tables: 1,
    splitTables: [table],
  }));
