import type { LineSizes } from "./tableLines";

export interface OcrPreparation {
  /** The lines of tables that are taken out. */
  lines: LineSizes;
  /** In pixels; a larger picture is made smaller. */
  longestSide?: number;
}

/**
 * A picture made ready for text recognition: upright, not too large, on white paper and without the lines of tables.
 * What the window cannot decode, as TIFF files, stays as it is.
 */
export async function pictureForOcr(picture: Blob, preparation: OcrPreparation): Promise<Blob> {
  const worker = new Worker(new URL("./ocrPicture.worker.ts", import.meta.url), { type: "module" });
  try {
    return await new Promise<Blob>((resolve) => {
      worker.onmessage = ({ data }) => resolve(data);
      worker.onerror = () => resolve(picture);
      worker.postMessage({ picture, ...preparation });
    });
  } finally {
    worker.terminate();
  }
}
