import { compactText, normalizeMatchText } from "../matching/matchText";
import { countInUnit, parseSizeMm, pieceArea } from "../matching/units";
import type { OrderExtractItem } from "../orderExtract";
import type { NoteConflict } from "./workItem";

// What the order note, typed beside the files, says of single lines.

export interface NoteHints {
  qty: number | null;
  /** What the note counts, such as 份; empty without a quantity. */
  unit: string;
  spec: string;
}

interface Quantity {
  qty: number;
  unit: string;
  start: number;
  end: number;
}

/** Not the 3 of A3, of 第 3 页, of 每份 3 页 or of 2-3 份. */
const QUANTITY = /(?<![A-Za-z\d.×xX*]|第\s*|每\S?\s*|\d\s*[-~—到至]\s*)(\d+(?:\.\d+)?)\s*([份张本块个套页面条幅盒])/g;
const PAPER = /(?<![A-Za-z\d])[AB][0-6](?!\d)/i;
const SIZE =
  /\d+(?:\.\d+)?\s*(?:毫米|mm|厘米|cm|公分|米|m)?\s*[×xX✕✖*]\s*\d+(?:\.\d+)?\s*(?:毫米|mm|厘米|cm|公分|米|m)?/i;

const quantitiesOf = (text: string): Quantity[] =>
  [...text.matchAll(QUANTITY)]
    .map(({ 0: found, 1: qty, 2: unit = "", index }) => ({
      qty: Number(qty),
      unit,
      start: index,
      end: index + found.length,
    }))
    .filter(({ qty }) => qty > 0);

const specOf = (text: string) => (PAPER.exec(text) ?? SIZE.exec(text))?.[0].trim() ?? "";

const NO_HINTS: NoteHints = { qty: null, unit: "", spec: "" };

const hintsOf = (text: string, quantity = quantitiesOf(text)[0]): NoteHints => ({
  qty: quantity?.qty ?? null,
  unit: quantity?.unit ?? "",
  spec: specOf(text),
});

type NotedLine = Pick<OrderExtractItem, "name" | "spec">;

const names = (text: string, name: string) => {
  const wanted = normalizeMatchText(name);
  return wanted.length >= 2 && normalizeMatchText(text).includes(wanted);
};

/** Whether the text means this line, and no other of the order. A size tells lines of one name apart. */
function isAbout(text: string, { name, spec }: NotedLine, others: readonly NotedLine[]): boolean {
  const [noted, wanted] = [normalizeMatchText(specOf(text)), normalizeMatchText(spec)];
  const isOfSize = noted !== "" && wanted !== "" && (noted.includes(wanted) || wanted.includes(noted));
  if (names(text, name)) return isOfSize || !others.some((other) => other.name === name);
  return isOfSize && !others.some((other) => names(text, other.name));
}

/** The quantity that stands by the name: behind it, or before it where the text begins with one. */
function quantityBeside(text: string, name: string): Quantity | undefined {
  const quantities = quantitiesOf(text);
  const start = text.toLowerCase().indexOf(name.trim().toLowerCase());
  if (start < 0) return undefined;
  const isNumberFirst = text.slice(0, quantities[0]?.start).trim() === "";
  return isNumberFirst
    ? quantities.filter(({ end }) => end <= start).at(-1)
    : quantities.find((quantity) => quantity.start >= start + name.trim().length);
}

const clausesOf = (segment: string) => segment.split(/[，,、]/);

/** The clause that names the line, by its place; -1 for none. */
const findNaming = (clauses: readonly string[], line: NotedLine, others: readonly NotedLine[]) =>
  clauses.findIndex((clause) => names(clause, line.name) && isAbout(clause, line, others));

/** What a part of the note says of the line, which may be one of several that it speaks of. */
function hintsFrom(segment: string, line: NotedLine, others: readonly NotedLine[]): NoteHints {
  const clauses = clausesOf(segment);
  const naming = findNaming(clauses, line, others);
  const own = naming < 0 ? clauses.findIndex((clause) => isAbout(clause, line, others)) : naming;
  const clause = clauses[own];
  if (clause === undefined) return NO_HINTS;
  if (quantitiesOf(segment).length <= 1) {
    // What stands before the line's own words is said of another, and so is what follows another's name.
    const rest = clauses.slice(own);
    const next = rest.findIndex((each, place) => place > 0 && others.some(({ name }) => names(each, name)));
    return hintsOf(rest.slice(0, next < 0 ? rest.length : next).join("，"));
  }
  if (quantitiesOf(clause).length <= 1) return hintsOf(clause);
  const beside = quantityBeside(clause, line.name);
  return { qty: beside?.qty ?? null, unit: beside?.unit ?? "", spec: "" };
}

/** Quantity and spec that the note gives a line; an order of one line may take them without being named. */
export function noteHintsForItem(
  note: string,
  line: NotedLine,
  itemCount: number,
  others: readonly NotedLine[] = [],
): NoteHints {
  const segments = note
    .replace(/(\d),(?=\d{3}(?!\d))/g, "$1")
    .split(/[\n\r；;。]/)
    .map((segment) => segment.trim())
    .filter(Boolean);
  const about = segments.filter(
    (segment) => isAbout(segment, line, others) || findNaming(clausesOf(segment), line, others) >= 0,
  );
  if (itemCount <= 1 && quantitiesOf(about[0] ?? segments[0] ?? "").length <= 1) {
    return hintsOf(about[0] ?? segments[0] ?? "");
  }
  const hints = about.map((segment) => hintsFrom(segment, line, others));
  const counted = hints.find(({ qty }) => qty !== null) ?? NO_HINTS;
  return { ...counted, spec: hints.find(({ spec }) => spec !== "")?.spec ?? "" };
}

/** Whether the file says what the note does, in other signs or with more words: "A3 157g" for "A3". */
export function saysAsMuch(written: string, noted: string): boolean {
  if (compactText(written) === compactText(noted)) return true;
  const [own, wanted] = [parseSizeMm(written), parseSizeMm(noted)];
  if (wanted) return own?.widthMm === wanted.widthMm && own.heightMm === wanted.heightMm;
  return compactText(PAPER.exec(written)?.[0] ?? "") === compactText(noted);
}

const EQUAL = 1e-9;

type ConflictLine = Pick<OrderExtractItem, "name" | "spec" | "qty" | "unit" | "widthMm" | "heightMm">;

/** Where the note and the file differ. The items get their ids when there are any. */
export const noteFileConflicts = (note: string, lines: readonly ConflictLine[]) => conflictsByLine(note, lines).flat();

/** One list for each line. */
export function conflictsByLine(note: string, lines: readonly ConflictLine[]): NoteConflict[][] {
  if (!note.trim()) return [];
  return lines.map((line, index) => {
    const hints = noteHintsForItem(
      note,
      line,
      lines.length,
      lines.filter((other) => other !== line),
    );
    const conflict = (field: "qty" | "spec", noteValue: string, fileValue: string): NoteConflict => ({
      id: `${field}-${index}-${noteValue}-${fileValue}`,
      itemId: "",
      field,
      noteValue,
      fileValue,
      message: `说明写 ${noteValue}，文件是 ${fileValue}，请确认按哪个`,
    });
    const conflicts: NoteConflict[] = [];
    if (hints.qty !== null && line.qty !== null) {
      const counted = { qty: hints.qty, unit: hints.unit, pieceSqm: pieceArea(line.spec, line) };
      const noted = countInUnit(counted, line.unit) ?? hints.qty;
      if (Math.abs(noted - line.qty) > EQUAL) conflicts.push(conflict("qty", String(noted), String(line.qty)));
    }
    if (hints.spec && line.spec && !saysAsMuch(line.spec, hints.spec)) {
      conflicts.push(conflict("spec", hints.spec, line.spec));
    }
    return conflicts;
  });
}
