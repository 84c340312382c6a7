import type { BorderSide, CellStyle } from "./sheetStyle";
import { escapeXml } from "./xml";

/** Without a font of its own a workbook looks different in every program that opens it. */
const FONT = { name: "微软雅黑", size: 10 };

/** Numbers that programs keep for the formats that every one of them knows. */
const FIRST_FORMAT = 164;

/** Gives each text a number, in the order in which they come. */
export function createNumbering(...first: string[]) {
  const numbers = new Map(first.map((text, index) => [text, index]));
  return {
    numberOf(text: string): number {
      const known = numbers.get(text);
      if (known !== undefined) return known;
      numbers.set(text, numbers.size);
      return numbers.size - 1;
    },
    texts: () => [...numbers.keys()],
  };
}

const fontXml = ({ bold, size = FONT.size, color }: NonNullable<CellStyle["font"]> = {}) =>
  `<font>${bold ? "<b/>" : ""}<sz val="${size}"/>${color ? `<color rgb="FF${color}"/>` : ""}` +
  `<name val="${FONT.name}"/><family val="2"/></font>`;

const patternXml = (type: string, color = "") =>
  `<fill><patternFill patternType="${type}">${color}</patternFill></fill>`;

const fillXml = (color: string | undefined) =>
  color ? patternXml("solid", `<fgColor rgb="FF${color}"/><bgColor indexed="64"/>`) : patternXml("none");

const sideXml = (name: string, side: BorderSide | undefined) =>
  side ? `<${name} style="${side.style}"><color rgb="FF${side.color.rgb}"/></${name}>` : `<${name}/>`;

const borderXml = ({ left, right, top, bottom }: Partial<NonNullable<CellStyle["border"]>> = {}) =>
  `<border>${sideXml("left", left)}${sideXml("right", right)}${sideXml("top", top)}${sideXml("bottom", bottom)}<diagonal/></border>`;

const list = (name: string, members: string[]) =>
  members.length > 0 ? `<${name} count="${members.length}">${members.join("")}</${name}>` : "";

const PLAIN = '<xf numFmtId="0" fontId="0" fillId="0" borderId="0" xfId="0"/>';

/** The styles of a workbook: cells name them by number. */
export function createStyles() {
  const formats = createNumbering();
  const fonts = createNumbering(fontXml());
  // The second one is always this pattern, whatever stands there.
  const fills = createNumbering(fillXml(undefined), patternXml("gray125"));
  const borders = createNumbering(borderXml());
  const formsOfCells = createNumbering(PLAIN);
  const known = { oneLine: new Map<CellStyle, number>(), wrapped: new Map<CellStyle, number>() };

  function add({ fill, font, align, middle, border, numberFormat }: CellStyle, wraps: boolean): number {
    const format = numberFormat ? FIRST_FORMAT + formats.numberOf(numberFormat) : 0;
    const alignment = [
      align && `horizontal="${align}"`,
      // Else a number touches the text in the next column.
      align === "right" && 'indent="1"',
      (middle || wraps) && 'vertical="center"',
      wraps && 'wrapText="1"',
    ].filter(Boolean);
    return formsOfCells.numberOf(
      `<xf numFmtId="${format}" fontId="${fonts.numberOf(fontXml(font))}" fillId="${fills.numberOf(fillXml(fill))}" ` +
        `borderId="${borders.numberOf(borderXml(border))}" xfId="0" applyNumberFormat="1" applyFont="1" applyFill="1" ` +
        `applyBorder="1" applyAlignment="1">${alignment.length > 0 ? `<alignment ${alignment.join(" ")}/>` : ""}</xf>`,
    );
  }

  return {
    numberOf(style: CellStyle, wraps: boolean): number {
      const numbers = wraps ? known.wrapped : known.oneLine;
      const number = numbers.get(style) ?? add(style, wraps);
      numbers.set(style, number);
      return number;
    },
    xml: () =>
      `<styleSheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main">${[
        list(
          "numFmts",
          formats
            .texts()
            .map((code, index) => `<numFmt numFmtId="${FIRST_FORMAT + index}" formatCode="${escapeXml(code)}"/>`),
        ),
        list("fonts", fonts.texts()),
        list("fills", fills.texts()),
        list("borders", borders.texts()),
        list("cellStyleXfs", ['<xf numFmtId="0" fontId="0" fillId="0" borderId="0"/>']),
        list("cellXfs", formsOfCells.texts()),
        list("cellStyles", ['<cellStyle name="Normal" xfId="0" builtinId="0"/>']),
      ].join("")}</styleSheet>`,
  };
}

export type Styles = ReturnType<typeof createStyles>;
