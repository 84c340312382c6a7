import { whitenPaper } from "./paperLight";
import { stripTableLines } from "./tableLines";

/** Enough for small print on a sheet that fills the picture; the engine takes longer for more. */
const LONGEST_SIDE = 2000;
/** A table on a photograph may fill little of it. */
const TABLE_LINES = { across: 0.15, down: 0.1 };
const THICKEST_LINE = 1 / 200;

self.onmessage = async ({ data: picture }: MessageEvent<Blob>) => {
  self.postMessage(await prepare(picture).catch(() => picture));
};

async function prepare(picture: Blob): Promise<Blob> {
  // Turned as the camera says.
  const image = await createImageBitmap(picture);
  const longer = Math.max(image.width, image.height);
  const scale = Math.min(1, LONGEST_SIDE / longer);
  const width = Math.max(1, Math.round(image.width * scale));
  const height = Math.max(1, Math.round(image.height * scale));
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext("2d", { willReadFrequently: true });
  if (!context) return picture;
  // Under transparent pictures.
  context.fillStyle = "#fff";
  context.fillRect(0, 0, width, height);
  context.imageSmoothingQuality = "high";
  context.drawImage(image, 0, 0, width, height);
  image.close();

  const pixels = context.getImageData(0, 0, width, height);
  whitenPaper(pixels);
  stripTableLines(pixels, { ...TABLE_LINES, thickest: longer * scale * THICKEST_LINE });
  context.putImageData(pixels, 0, 0);
  return canvas.convertToBlob({ type: "image/png" });
}
