/*
 * Prepares one picture for text recognition away from the window's thread, and answers each
 * request with exactly one picture.
 */
import type { OcrPreparation } from "./ocrPicture";
import { whitenPaper } from "./paperLight";
import { stripTableLines } from "./tableLines";

type Request = OcrPreparation & { picture: Blob };

self.onmessage = async ({ data: request }: MessageEvent<Request>) => {
  // A picture that cannot be decoded or processed comes back unchanged, so the waiting side gets
  // an answer.
  self.postMessage(await prepare(request).catch(() => request.picture));
};

async function prepare({ picture, lines, longestSide = Number.POSITIVE_INFINITY }: Request): Promise<Blob> {
  // Turned as the camera says.
  const image = await createImageBitmap(picture);
  // Never above 1, so small pictures are not enlarged. Without a `longestSide` the quotient is
  // infinite and the scale stays 1.
  const scale = Math.min(1, longestSide / Math.max(image.width, image.height));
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
  // Comes first, so that the line removal works on grey pixels with the shade already evened out.
  whitenPaper(pixels);
  stripTableLines(pixels, lines);
  context.putImageData(pixels, 0, 0);
  return canvas.convertToBlob({ type: "image/png" });
}
