/*
 * Turns a parsed PSD into a record of what the file itself tells, with warnings about what it
 * lacks and questions for the customer. The type of job is guessed first, from words in the file
 * name and the layers, and that type supplies the materials and crafts offered as options. Pixels
 * and DPI together give the finished size; without it the size joins the missing facts and its
 * question comes with no option. Material, process, quantity and delivery date are asked in any
 * case.
 */
import type { ParsedDoc } from "../../../documents/read/parsedDoc";
import { wordList } from "../../../extract/drafts/draftText";
import type { DesignTask, DesignType } from "../../answers/fileRecords";

// What a design file tells of the job. How it is made stands in none: the customer is asked.

interface DesignTypeFacts {
  label: string;
  /** In small letters. */
  words: readonly string[];
  materials: readonly string[];
  crafts: readonly string[];
}

/** The first type with one of its words in the file counts. */
const DESIGN_TYPES: Readonly<Record<DesignType, DesignTypeFacts>> = {
  card: {
    label: "名片 / 证卡",
    words: wordList("名片 证卡 会员卡 card"),
    materials: ["铜版纸", "名片纸", "特种纸"],
    crafts: ["覆膜", "裁切", "烫金"],
  },
  banner: {
    label: "条幅 / 横幅",
    words: wordList("条幅 横幅 banner 喷绘 围挡"),
    materials: ["写真布", "喷绘布", "条幅布"],
    crafts: ["四边包边", "打孔", "穿绳"],
  },
  signage: {
    label: "门头 / 招牌",
    words: wordList("门头 招牌 灯箱 发光字 导视 标识"),
    materials: ["亚克力", "铝塑板", "PVC 板"],
    crafts: ["UV 打印", "雕刻", "折弯"],
  },
  poster: {
    label: "海报 / 展板",
    words: wordList("海报 poster 展板 易拉宝 展架 画面"),
    materials: ["写真纸", "PP 胶", "相纸"],
    crafts: ["覆膜", "裱板", "裁切"],
  },
  other: {
    label: "设计稿",
    words: [],
    materials: ["写真纸", "PP 胶", "铜版纸"],
    crafts: ["覆膜", "裁切", "裱板"],
  },
};

/**
 * The order of the keys in DESIGN_TYPES settles files that fit several types: "海报名片.psd" is a
 * card, because card stands before poster. The type "other" has no words, so the search cannot
 * find it and it serves as the fallback.
 */
function guessDesignType({ fileName, layers = [] }: Pick<ParsedDoc, "fileName" | "layers">): DesignType {
  // The "|" keeps the end of one name and the start of the next from forming a word together.
  const text = [fileName, ...layers.flatMap(({ name, text = "" }) => [name, text])].join("|").toLowerCase();
  const types = Object.keys(DESIGN_TYPES) as DesignType[];
  return types.find((type) => DESIGN_TYPES[type].words.some((word) => text.includes(word))) ?? "other";
}

const MM_PER_INCH = 25.4;
/**
 * Rounds to a tenth of a millimetre: 1063 pixels at 300 DPI are 90.0007 mm, given as 90.
 */
const toMm = (pixels: number, dpi = 0) =>
  pixels > 0 && dpi > 0 ? Math.round((pixels / dpi) * MM_PER_INCH * 10) / 10 : undefined;

/** A number of the document's metadata above 0, else nothing. */
const positive = (value: unknown) => (typeof value === "number" && value > 0 ? value : undefined);

/**
 * The cut comes after blank texts are dropped, so an empty text layer takes no place here, though
 * it still counts in textLayerCount.
 */
const MOST_TEXTS = 10;
const LARGEST_CANVAS = 40_000_000;
const PRINTABLE_MODES = ["RGB", "CMYK", "Grayscale"];

/** Nothing for a document that is no design file. */
export function buildDesignTask(doc: ParsedDoc): DesignTask | undefined {
  if (doc.ext !== "psd") return undefined;
  const { fileName, pages, layers = [], metadata, thumbnail } = doc;
  // A first page whose width is 0 keeps that 0: "??" goes on to the metadata only when the page or
  // its width is absent.
  const widthPx = pages[0]?.width ?? positive(metadata.widthPx) ?? 0;
  const heightPx = pages[0]?.height ?? positive(metadata.heightPx) ?? 0;
  const dpi = positive(metadata.dpi);
  const [widthMm, heightMm] = [toMm(widthPx, dpi), toMm(heightPx, dpi)];
  // Stays empty unless both sides are known. The size text, the missing facts and the size
  // question all test this string.
  const finished = widthMm && heightMm ? `${widthMm}×${heightMm}mm` : "";
  const colorMode = metadata.colorMode ? String(metadata.colorMode) : undefined;
  const designType = guessDesignType(doc);
  const { label, materials, crafts } = DESIGN_TYPES[designType];
  const textLayers = layers.filter(({ type }) => type === "text");

  // The conditions are tested one by one, so several warnings can stand together, in this order. A
  // canvas of 8000×5000 is exactly at the limit and brings none.
  const warnings: readonly [applies: boolean, warning: string][] = [
    [!dpi, "PSD 没有 DPI，无法换算成品尺寸；尺寸必须问客户"],
    [textLayers.length === 0, "这份 PSD 没有文本层；文字内容只能靠缩略图 / 客户补充"],
    [!thumbnail, "PSD 没有缩略图；Android 无法预览，建议客户导出 JPG / PDF"],
    [colorMode !== undefined && !PRINTABLE_MODES.includes(colorMode), `颜色模式是 ${colorMode}；印刷前请让客户转 CMYK`],
    [widthPx * heightPx > LARGEST_CANVAS, "画布像素超过 40MP；只展示缩略图，不做整图合成预览"],
  ];
  return {
    fileName,
    widthPx,
    heightPx,
    dpi,
    widthMm,
    heightMm,
    sizeText: `${widthPx}×${heightPx}px${dpi ? ` / ${dpi}DPI` : ""}${finished && ` ≈ ${finished}`}`,
    designType,
    designTypeLabel: label,
    layerCount: layers.length,
    textLayerCount: textLayers.length,
    textLayers: textLayers
      .map(({ text = "" }) => text.replace(/\s+/g, " ").trim())
      .filter(Boolean)
      .slice(0, MOST_TEXTS),
    thumbnail,
    colorMode,
    warnings: warnings.flatMap(([applies, warning]) => (applies ? [warning] : [])),
    missing: [...(finished ? [] : ["成品尺寸"]), "材料", "工艺", "数量", "交期"],
    questions: [
      {
        id: "design:size",
        text: "这份设计稿的成品尺寸是多少？",
        options: finished ? [`按画布尺寸：${finished}`] : [],
      },
      { id: "design:material", text: "用什么材料？", options: [...materials] },
      { id: "design:process", text: "需要哪些工艺？（可多选）", options: [...crafts] },
      { id: "design:quantity", text: "要做多少份 / 多少件？", options: [] },
      { id: "design:deliveryDate", text: "什么时候要交货？", options: [] },
    ],
  };
}
