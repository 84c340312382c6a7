import { Zip, ZipDeflate } from "fflate";
import { createTimeSlices } from "../core/basics/timeSlices";
import { createRowWriter, repeatedRows, sheetEnd, sheetStart, type XlsxSheet } from "./xlsxSheet";
import { createNumbering, createStyles } from "./xlsxStyles";
import { escapeXml } from "./xml";

// An xlsx file is a zip of XML files. It is written row by row: a long list as a whole would not fit into the memory of
// an old computer, and would hold the window.

const CHUNK_LENGTH = 2 ** 16;
const ROWS_BETWEEN_NEWS = 1000;

const PROLOGUE = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';
const DOCUMENT = "http://schemas.openxmlformats.org/officeDocument/2006/relationships";
const PACKAGE = "http://schemas.openxmlformats.org/package/2006";
const MAIN = "http://schemas.openxmlformats.org/spreadsheetml/2006/main";
const CONTENT = "application/vnd.openxmlformats-officedocument.spreadsheetml";

const sheetPath = (index: number) => `worksheets/sheet${index + 1}.xml`;

const relations = (targets: readonly (readonly [id: string, type: string, target: string])[]) =>
  `<Relationships xmlns="${PACKAGE}/relationships">${targets
    .map(([id, type, target]) => `<Relationship Id="${id}" Type="${DOCUMENT}/${type}" Target="${target}"/>`)
    .join("")}</Relationships>`;

function contentTypes(sheets: readonly XlsxSheet[]): string {
  const types = [
    ["workbook.xml", "sheet.main"],
    ["styles.xml", "styles"],
    ["sharedStrings.xml", "sharedStrings"],
    ...sheets.map((_, index) => [sheetPath(index), "worksheet"]),
  ];
  return [
    `<Types xmlns="${PACKAGE}/content-types">`,
    '<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>',
    '<Default Extension="xml" ContentType="application/xml"/>',
    ...types.map(([path, type]) => `<Override PartName="/xl/${path}" ContentType="${CONTENT}.${type}+xml"/>`),
    "</Types>",
  ].join("");
}

function workbook(sheets: readonly XlsxSheet[]): string {
  const tabs = sheets.map(
    ({ name }, index) => `<sheet name="${escapeXml(name)}" sheetId="${index + 1}" r:id="sheet${index + 1}"/>`,
  );
  const names = sheets.flatMap((sheet, index) => {
    const rows = repeatedRows(sheet);
    return rows
      ? [`<definedName name="_xlnm.Print_Titles" localSheetId="${index}">${escapeXml(rows)}</definedName>`]
      : [];
  });
  return [
    `<workbook xmlns="${MAIN}" xmlns:r="${DOCUMENT}"><bookViews><workbookView/></bookViews>`,
    `<sheets>${tabs.join("")}</sheets>`,
    names.length > 0 ? `<definedNames>${names.join("")}</definedNames>` : "",
    "</workbook>",
  ].join("");
}

/** Programs read "_x0041_" as the character of that number. */
const textXml = (text: string) =>
  `<si><t xml:space="preserve">${escapeXml(text.replace(/_(?=x[\da-f]{4}_)/gi, "_x005F_"))}</t></si>`;

/** Writes the workbook. Between the rows the window draws and answers, and is told which share of them is done. */
export async function writeXlsx(sheets: readonly XlsxSheet[], onProgress?: (share: number) => void): Promise<Blob> {
  const chunks: Uint8Array<ArrayBuffer>[] = [];
  const zip = new Zip((error, chunk) => {
    if (error) throw error;
    chunks.push(chunk);
  });
  const encoder = new TextEncoder();
  const pause = createTimeSlices();

  async function addFile(path: string, pieces: Iterable<string>) {
    const file = new ZipDeflate(path);
    zip.add(file);
    let text = PROLOGUE;
    for (const piece of pieces) {
      text += piece;
      if (text.length < CHUNK_LENGTH) continue;
      file.push(encoder.encode(text));
      text = "";
      await pause();
    }
    file.push(encoder.encode(text), true);
  }

  const styles = createStyles();
  const texts = createNumbering();
  const total = sheets.reduce((sum, { count }) => sum + count, 0);
  let done = 0;

  function* sheetXml(sheet: XlsxSheet, isFirst: boolean) {
    yield sheetStart(sheet, isFirst);
    const writeRow = createRowWriter(sheet, styles, texts);
    const mergedRows: number[] = [];
    let number = 0;
    for (const row of sheet.rows) {
      number += 1;
      if (row.merged && sheet.width > 1) mergedRows.push(number);
      yield writeRow(row, number);
      done += 1;
      if (done % ROWS_BETWEEN_NEWS === 0) onProgress?.(done / total);
    }
    yield sheetEnd(sheet, mergedRows);
  }

  await addFile("[Content_Types].xml", [contentTypes(sheets)]);
  await addFile("_rels/.rels", [relations([["workbook", "officeDocument", "xl/workbook.xml"]])]);
  await addFile("xl/workbook.xml", [workbook(sheets)]);
  await addFile("xl/_rels/workbook.xml.rels", [
    relations([
      ["styles", "styles", "styles.xml"],
      ["texts", "sharedStrings", "sharedStrings.xml"],
      ...sheets.map((_, index) => [`sheet${index + 1}`, "worksheet", sheetPath(index)] as const),
    ]),
  ]);
  for (const [index, sheet] of sheets.entries()) await addFile(`xl/${sheetPath(index)}`, sheetXml(sheet, index === 0));
  await addFile("xl/styles.xml", [styles.xml()]);
  await addFile("xl/sharedStrings.xml", sharedTexts(texts.texts()));
  zip.end();
  return new Blob(chunks);
}

function* sharedTexts(texts: readonly string[]) {
  yield `<sst xmlns="${MAIN}">`;
  for (const text of texts) yield textXml(text);
  yield "</sst>";
}
