/*
 * Scales a picture down, paints it on white and encodes it as a JPEG data address short enough for
 * a request. The off-screen canvas is tried first; if that fails or its output does not fit, the
 * same picture goes through a canvas element, whose errors reach the caller. Both ways share the
 * scaling and the drawing.
 */
import { loadImageElement } from "../cloud/images";
import { throwIfAborted } from "../core/basics/abort";
import { bytesToBase64 } from "../core/basics/bytes";

// A picture small enough to travel to the service inside a request.

export const MAX_DATA_URL_CHARS = 1_500_000;
/** Pixels of the longest side. */
const VISION_MAX_EDGE = 1280;
const VISION_MIN_EDGE = 320;
const VISION_JPEG_QUALITY = 0.82;

/** The picture as a JPEG data address of at most `MAX_DATA_URL_CHARS` characters. Fails with a sentence for the user. */
export async function compressForVision(
  picture: Blob,
  { maxEdge = VISION_MAX_EDGE, signal }: { maxEdge?: number; signal?: AbortSignal } = {},
): Promise<string> {
  throwIfAborted(signal);
  // Keeps the caller's wish between 320 and 1280: 1024 stays, 100 becomes 320 and 5000 becomes
  // 1280.
  const edge = Math.min(VISION_MAX_EDGE, Math.max(VISION_MIN_EDGE, maxEdge));
  // Any failure here, such as a missing `OffscreenCanvas`, only means that the second way is
  // taken.
  const quick = await compressOffScreen(picture, edge).catch(() => undefined);
  throwIfAborted(signal);
  if (quick && isFit(quick)) return quick;
  return compressOnPage(picture, edge, signal);
}

/**
 * The prefix matters as well as the length: a canvas that cannot encode JPEG falls back to PNG
 * without an error.
 */
const isFit = (address: string) =>
  address.startsWith("data:image/jpeg;base64,") && address.length <= MAX_DATA_URL_CHARS;

async function compressOffScreen(picture: Blob, edge: number): Promise<string> {
  const bitmap = await createImageBitmap(picture);
  try {
    const size = fitInto(edge, bitmap);
    const canvas = new OffscreenCanvas(size.width, size.height);
    drawOnWhite(canvas.getContext("2d"), bitmap, size);
    return await toDataUrl(await canvas.convertToBlob({ type: "image/jpeg", quality: VISION_JPEG_QUALITY }));
  } finally {
    // Frees the decoded pixels at once, also when drawing or encoding fails.
    bitmap.close();
  }
}

async function compressOnPage(picture: Blob, edge: number, signal?: AbortSignal): Promise<string> {
  const address = URL.createObjectURL(picture);
  try {
    const image = await loadImageElement(address);
    throwIfAborted(signal);
    const { naturalWidth: width, naturalHeight: height } = image;
    if (!width || !height) throw new Error("读不出这张图片的尺寸");
    const canvas = Object.assign(document.createElement("canvas"), fitInto(edge, { width, height }));
    drawOnWhite(canvas.getContext("2d"), image, canvas);
    throwIfAborted(signal);
    const small = canvas.toDataURL("image/jpeg", VISION_JPEG_QUALITY);
    if (isFit(small)) return small;
    throw new Error(small.length > MAX_DATA_URL_CHARS ? "这张图片压缩后仍然太大，请先裁剪后再试" : "图片压缩失败");
  } finally {
    // The object address would otherwise keep the picture in memory as long as the page lives.
    URL.revokeObjectURL(address);
  }
}

interface Size {
  width: number;
  height: number;
}

/** Never larger than the picture itself. */
function fitInto(edge: number, { width, height }: Size): Size {
  // 4000×3000 with an edge of 1024 gives a scale of 0.256 and so 1024×768. A strip of 5000×1 would
  // round to a height of 0, which the lower bound of 1 prevents.
  const scale = Math.min(1, edge / Math.max(width, height));
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) };
}

// JPEG has no transparency: what is clear would come out black.
function drawOnWhite(context: CanvasDrawing | null, picture: CanvasImageSource, { width, height }: Size) {
  if (!context) throw new Error("本机画布不可用，无法压缩图片");
  context.fillStyle = "#fff";
  // Has to come before the picture, which it would otherwise cover.
  context.fillRect(0, 0, width, height);
  context.drawImage(picture, 0, 0, width, height);
}

/**
 * The little that both kinds of canvas context have in common, so one function can draw on either.
 */
type CanvasDrawing = Pick<CanvasRenderingContext2D, "fillRect" | "drawImage"> & { fillStyle: unknown };

const toDataUrl = async (blob: Blob) =>
  `data:${blob.type};base64,${bytesToBase64(new Uint8Array(await blob.arrayBuffer()))}`;
