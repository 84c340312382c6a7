import type { Layer, Psd } from "ag-psd";
import { bytesToBase64 } from "../../core/basics/bytes";
import { roundQty } from "../../core/basics/numbers";
import { inMegabytes, MAX_BYTES_BY_KIND } from "./limits";
import { type Bounds, FileParseError, type ParsedDoc, type ParsedLayer, sniffImageMime, withDocId } from "./parsedDoc";
import { reasonOf } from "./reasonOf";

const MAX_LAYER_TEXT_CHARS = 500;

/** By the number that the format gives them. */
export const PSD_COLOR_MODES: Readonly<Record<number, string>> = {
  0: "Bitmap",
  1: "Grayscale",
  2: "Indexed",
  3: "RGB",
  4: "CMYK",
  7: "Multichannel",
  8: "Duotone",
  9: "Lab",
};

/** Reads canvas, layers, texts and the stored thumbnail of a PSD file. Fails with `FileParseError`. */
export async function parsePsd(file: File, { onProgress }: { onProgress?: (text: string) => void } = {}) {
  if (file.size > MAX_BYTES_BY_KIND.psd) {
    const limit = inMegabytes(MAX_BYTES_BY_KIND.psd);
    const guidance = `在 Photoshop 里导出 JPG / PDF，或把 PSD 压到 ${limit} 以内`;
    throw new FileParseError("oversize", `PSD 超过 ${limit}，请导出 JPG / PDF 后再上传`, guidance);
  }
  onProgress?.("正在读取 PSD 画布 / 图层 / 文本层…");
  const psd = await read(file);
  const layers = flattenPsdLayers(psd.children);
  const count = (type: ParsedLayer["type"]) => layers.filter((layer) => layer.type === type).length;
  const textLayerCount = count("text");
  const thumbnail = thumbnailOf(psd);
  const warnings: string[] = [];
  if (textLayerCount === 0) warnings.push("这份 PSD 没有文本层；文字内容只能靠缩略图 / 客户补充");
  if (!thumbnail) warnings.push("PSD 没有缩略图；Android 端将无法预览，请让客户导出 JPG / PDF");

  const { width, height, colorMode = -1, bitsPerChannel, channels, imageResources } = psd;
  // Always per inch: the unit is only the one in which the design program shows it.
  const { horizontalResolution, horizontalResolutionUnit: dpiUnit } = imageResources?.resolutionInfo ?? {};
  const dpi = roundQty(horizontalResolution);
  const doc: ParsedDoc = {
    fileName: file.name,
    ext: "psd",
    bytes: file.size,
    pages: [{ index: 1, width, height, unit: "px" }],
    tables: [],
    layers,
    metadata: {
      widthPx: width,
      heightPx: height,
      ...(dpi && { dpi }),
      ...(dpiUnit && { dpiUnit }),
      colorMode: PSD_COLOR_MODES[colorMode] ?? "未知",
      ...(bitsPerChannel && { bitsPerChannel }),
      ...(channels && { channels }),
      layerCount: layers.length,
      textLayerCount,
      groupCount: count("group"),
      hasThumbnail: Number(thumbnail !== undefined),
    },
    warnings,
    parser: "psd",
    confidence: 0.9,
    ...(thumbnail && { thumbnail }),
  };
  return withDocId(doc);
}

async function read(file: File): Promise<Psd> {
  try {
    const { readPsd } = await import("ag-psd");
    return readPsd(await file.arrayBuffer(), {
      skipLayerImageData: true,
      skipCompositeImageData: true,
      skipLinkedFilesData: true,
      useRawThumbnail: true,
    });
  } catch (error) {
    const reason = reasonOf(error, "文件可能损坏");
    throw new FileParseError(
      "parse_failed",
      `PSD 解析失败：${reason}；也可能用了不支持的颜色模式（多通道 / 双色调 / LAB）`,
      "请在 Photoshop 里导出 JPG / PDF，或另存为 RGB / CMYK PSD 后再试",
    );
  }
}

/** All layers in the file's order, a group before what it holds. */
export const flattenPsdLayers = (layers: readonly Layer[] = [], depth = 0): ParsedLayer[] =>
  layers.flatMap((layer) => [layerOf(layer, depth), ...flattenPsdLayers(layer.children, depth + 1)]);

function layerOf(layer: Layer, depth: number): ParsedLayer {
  const { name, hidden, opacity, text, children } = layer;
  const { font, fontSize } = text?.style ?? {};
  const type = children?.length ? "group" : text ? "text" : "pixel";
  const pixelBounds = boundsOf(layer);
  const textBounds = text && boundsOf(text);
  return {
    name: name || "未命名图层",
    type,
    depth,
    visible: !hidden,
    ...(typeof opacity === "number" && { opacity }),
    ...(type === "text" && { text: text?.text.slice(0, MAX_LAYER_TEXT_CHARS) }),
    ...(fontSize && { fontSize }),
    ...(font?.name && { fontName: font.name }),
    ...(pixelBounds && {
      width: Math.max(0, pixelBounds.right - pixelBounds.left),
      height: Math.max(0, pixelBounds.bottom - pixelBounds.top),
      pixelBounds,
    }),
    ...(textBounds && { textBounds }),
  };
}

function boundsOf({ top, left, bottom, right }: Partial<Bounds>): Bounds | undefined {
  if (top === undefined || left === undefined || bottom === undefined || right === undefined) return undefined;
  return { top, left, bottom, right };
}

function thumbnailOf({ imageResources }: Psd): ParsedDoc["thumbnail"] {
  const { width = 0, height = 0, data } = imageResources?.thumbnailRaw ?? {};
  if (!data?.length) return undefined;
  const mime = sniffImageMime(data);
  return { width, height, mime, dataUrl: `data:${mime};base64,${bytesToBase64(data)}` };
}
