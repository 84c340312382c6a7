/** A page in mm, A4 unless it says otherwise. */
export interface SamplePage {
  width?: number;
  height?: number;
  /** Degrees by which it is shown turned. */
  turned?: number;
  /**
   * Drawing operators. Fonts: /Latin, /Mute, which does not tell its digits, and /Chinese, which the file only names and
   * which takes GBK codes. /Photo is the picture given to `samplePdf`, one unit wide and high. /Endless draws itself.
   */
  draw?: string;
  /** What was written into the finished page, as the file's own dictionaries. */
  filledIn?: readonly string[];
}

const POINTS_PER_MM = 72 / 25.4;

/**
 * Lines of text from the top left corner, each 20 points below the last. A line is Latin, with tabs between columns, or
 * GBK codes as "<…>".
 */
export const textLines = (...lines: string[]) =>
  lines
    .flatMap((line, row) =>
      line.split("\t").map((cell, column) => {
        const [font, text] = cell.startsWith("<") ? ["Chinese", cell] : ["Latin", `(${cell})`];
        return `BT /${font} 12 Tf ${50 + column * 150} ${780 - row * 20} Td ${text} Tj ET`;
      }),
    )
    .join("\n");

interface Photo {
  jpeg: Buffer;
  width: number;
  height: number;
}

/** Writes a PDF as small as it can be, with what others leave out or get wrong. */
export function samplePdf(
  pages: readonly SamplePage[],
  { photo, isLocked = false }: { photo?: Photo; isLocked?: boolean } = {},
) {
  const objects: (string | Buffer)[] = [];
  const add = (dictionary: string, stream?: string | Buffer) => {
    const bytes = Buffer.from(stream ?? "");
    objects.push(
      stream === undefined
        ? dictionary
        : Buffer.concat([
            Buffer.from(`<<${dictionary}/Length ${bytes.length}>>stream\n`),
            bytes,
            Buffer.from("\nendstream"),
          ]),
    );
    return `${objects.length} 0 R`;
  };
  const catalog = add("<</Type/Catalog/Pages 2 0 R>>");
  const root = add("");
  const latin = add("<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>");
  const untold = Array.from("0123456789", (digit) => `<3${digit}> <0000>`).join("\n");
  const letters = add(
    "",
    `begincmap 1 begincodespacerange <00> <FF> endcodespacerange 10 beginbfchar\n${untold}\nendbfchar endcmap`,
  );
  const mute = add(`<</Type/Font/Subtype/Type1/BaseFont/Helvetica/ToUnicode ${letters}>>`);
  const glyphs = add(
    "<</Type/Font/Subtype/CIDFontType0/BaseFont/SimSun/DW 1000/CIDSystemInfo<</Registry(Adobe)/Ordering(GB1)/Supplement 2>>" +
      "/FontDescriptor<</Type/FontDescriptor/FontName/SimSun/Flags 4/FontBBox[0 -200 1000 900]/ItalicAngle 0/Ascent 900" +
      "/Descent -200/CapHeight 800/StemV 80>>>>",
  );
  const chinese = add(`<</Type/Font/Subtype/Type0/BaseFont/SimSun/Encoding/GBK-EUC-H/DescendantFonts[${glyphs}]>>`);
  const picture =
    photo &&
    add(
      `/Type/XObject/Subtype/Image/Width ${photo.width}/Height ${photo.height}/ColorSpace/DeviceGray/BitsPerComponent 8` +
        "/Filter/DCTDecode",
      photo.jpeg,
    );
  const itself = `<</XObject<</Endless ${objects.length + 1} 0 R>>>>`;
  const endless = add(`/Type/XObject/Subtype/Form/BBox[0 0 100 100]/Resources${itself}`, "/Endless Do");
  const drawings = `<</Endless ${endless}${picture ? `/Photo ${picture}` : ""}>>`;
  const resources = `<</Font<</Latin ${latin}/Mute ${mute}/Chinese ${chinese}>>/XObject${drawings}>>`;
  const kids = pages.map(({ width = 210, height = 297, turned = 0, draw = "", filledIn = [] }) => {
    const box = `[0 0 ${(width * POINTS_PER_MM).toFixed(2)} ${(height * POINTS_PER_MM).toFixed(2)}]`;
    const contents = add("", draw);
    return add(
      `<</Type/Page/Parent ${root}/MediaBox${box}/Rotate ${turned}/Contents ${contents}/Resources${resources}` +
        `/Annots[${filledIn.map((dictionary) => add(`<</Type/Annot${dictionary}>>`)).join(" ")}]>>`,
    );
  });
  objects[1] = `<</Type/Pages/Count ${kids.length}/Kids[${kids.join(" ")}]>>`;

  const key = "00".repeat(32);
  const lock = `/Encrypt<</Filter/Standard/V 1/R 2/P -4/O<${key}>/U<${key}>>>/ID[<00><00>]`;
  const bodies = objects.map((body, index) =>
    Buffer.concat([Buffer.from(`${index + 1} 0 obj\n`), Buffer.from(body), Buffer.from("\nendobj\n")]),
  );
  // The readers find the objects without a table of their places.
  return Buffer.concat([
    Buffer.from("%PDF-1.4\n"),
    ...bodies,
    Buffer.from(`trailer\n<</Size ${objects.length + 1}/Root ${catalog}${isLocked ? lock : ""}>>\n%%EOF\n`),
  ]);
}
