import { createWhiteCanvas, loadImageElement, pictureOnCanvas } from "../../cloud/images";
import type { ImageRecord } from "../../core/records/image";

/** Letters on a smaller picture would be coarse. */
const LEAST_SIDE = 1600;
const QUALITY = 0.9;

/**
 * The pictures with the text across all of each: an identity card cannot be cut out without it, and stays readable below. One
 * that cannot be shown stays as it is.
 */
export async function withWatermark(
  pictures: Readonly<Record<string, ImageRecord>>,
  text: string,
): Promise<Record<string, ImageRecord>> {
  const marked = await Promise.all(Object.values(pictures).map((picture) => mark(picture, text).catch(() => picture)));
  return Object.fromEntries(marked.map((picture) => [picture.id, picture]));
}

async function mark(picture: ImageRecord, text: string): Promise<ImageRecord> {
  const image = await loadImageElement(picture.url);
  const scale = Math.max(1, LEAST_SIDE / Math.max(picture.width, picture.height));
  const surface = createWhiteCanvas(picture.width * scale, picture.height * scale);
  const { canvas } = surface;
  const { width, height } = canvas;
  surface.drawImage(image, 0, 0, width, height);

  // From corner to corner, and again beside it as far as the picture reaches.
  const diagonal = Math.hypot(width, height);
  const size = Math.min(diagonal / 16, (0.8 * diagonal) / text.length);
  surface.font = `${size}px "Microsoft YaHei", sans-serif`;
  surface.textAlign = "center";
  surface.textBaseline = "middle";
  surface.lineWidth = size / 12;
  // Dark letters with a light edge show on a white page and on a dark photograph.
  surface.fillStyle = "rgba(60, 60, 60, 0.24)";
  surface.strokeStyle = "rgba(255, 255, 255, 0.24)";
  surface.translate(width / 2, height / 2);
  surface.rotate(-Math.atan2(height, width));
  const [across, down] = [surface.measureText(text).width + 2 * size, 4.5 * size];
  for (let y = -Math.ceil(diagonal / 2 / down); y * down <= diagonal / 2; y++) {
    for (let x = -Math.ceil(diagonal / 2 / across); x * across <= diagonal / 2; x++) {
      surface.strokeText(text, x * across, y * down);
      surface.fillText(text, x * across, y * down);
    }
  }
  return { ...picture, ...pictureOnCanvas(canvas, QUALITY) };
}
