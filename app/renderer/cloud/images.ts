// Pictures as the program keeps them: small JPEG data addresses.

/** Longest side of a stored picture, in pixels. */
const IMAGE_MAX_SIDE = 1000;
const IMAGE_JPEG_QUALITY = 0.72;
const IMAGE_DOWNLOAD_TIMEOUT_MS = 20_000;

export type CompressedImage = { url: string; width: number; height: number; bytes: number };

/** Any picture as a JPEG on white, scaled down to the longest side allowed; a small one keeps its size. */
export async function compressImage(picture: Blob | string): Promise<CompressedImage> {
  const image = await loadImageElement(typeof picture === "string" ? picture : await readBlobAsDataUrl(picture));
  const { naturalWidth, naturalHeight } = image;
  if (naturalWidth === 0 || naturalHeight === 0) throw new Error("图片尺寸异常");
  if (typeof picture !== "string") await refuseCutOff(picture);
  const scale = Math.min(1, IMAGE_MAX_SIDE / Math.max(naturalWidth, naturalHeight));
  const surface = createWhiteCanvas(Math.round(naturalWidth * scale), Math.round(naturalHeight * scale));
  const { canvas } = surface;
  surface.drawImage(image, 0, 0, canvas.width, canvas.height);
  return pictureOnCanvas(canvas, IMAGE_JPEG_QUALITY);
}

/** An image element also shows what is there of a picture whose end is missing. */
async function refuseCutOff(picture: Blob): Promise<void> {
  // Drawings are no bitmaps.
  if (picture.type.includes("svg")) return;
  const bitmap = await createImageBitmap(picture).catch(() => {
    throw new Error("图片不完整，可能没有传完：请重新传一份，或换一张");
  });
  bitmap.close();
}

/** A surface to draw on. JPEG has no transparency: what is clear would come out black. */
export function createWhiteCanvas(width: number, height: number): CanvasRenderingContext2D {
  const canvas = document.createElement("canvas");
  canvas.width = Math.max(1, Math.ceil(width));
  canvas.height = Math.max(1, Math.ceil(height));
  const surface = canvas.getContext("2d");
  if (!surface) throw new Error("无法创建画布");
  surface.fillStyle = "#ffffff";
  surface.fillRect(0, 0, canvas.width, canvas.height);
  return surface;
}

export function pictureOnCanvas(canvas: HTMLCanvasElement, quality: number): CompressedImage {
  const url = canvas.toDataURL("image/jpeg", quality);
  return { url, width: canvas.width, height: canvas.height, bytes: estimateDataUrlBytes(url) };
}

export async function loadImageElement(url: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = url;
  await image.decode().catch(() => {
    throw new Error("图片解码失败，可能不是有效的图片文件");
  });
  return image;
}

export const readBlobAsDataUrl = (blob: Blob): Promise<string> =>
  new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(new Error("读取图片文件失败"));
    reader.readAsDataURL(blob);
  });

/** The size of the data that the address carries; 0 when it carries none. */
export function estimateDataUrlBytes(url: string): number {
  const comma = url.indexOf(",");
  return comma < 0 ? 0 : Math.round((url.length - comma - 1) * 0.75);
}

export const downloadImageDataUrl = (url: string): Promise<string> =>
  fetchWithTimeout(url, IMAGE_DOWNLOAD_TIMEOUT_MS, async (response) => {
    if (!response.ok) throw new Error(`下载失败（HTTP ${response.status}）`);
    return readBlobAsDataUrl(await response.blob());
  });

/** Fetches a public address and reads the answer, all within the time. */
export async function fetchWithTimeout<Result>(
  url: string,
  timeoutMs: number,
  read: (response: Response) => Promise<Result>,
): Promise<Result> {
  const request = new AbortController();
  const timer = setTimeout(() => request.abort(), timeoutMs);
  try {
    return await read(await fetch(url, { signal: request.signal }));
  } catch (error) {
    throw request.signal.aborted ? new Error("请求超时") : error;
  } finally {
    clearTimeout(timer);
  }
}
