import { nowDateTime } from "../core/basics/dates";
import { newId } from "../core/basics/ids";
import { portionsOf } from "../core/basics/portions";
import { sharedRun } from "../core/basics/sharedRun";
import { IS_LOCAL_EDITION } from "../core/edition";
import type { ImageRecord, UploadedImages } from "../core/records/image";
import { getAllIds, getAllRecords, getRecord, putRecord } from "../local/database";
import { CloudError, isOutcomeUnknown } from "./cloudError";
import {
  type CompressedImage,
  compressImage,
  downloadImageDataUrl,
  estimateDataUrlBytes,
  loadImageElement,
} from "./images";
import { downloadCloudImage, uploadCloudImage } from "./serverOperations";
import { getShopId, hasRefreshToken } from "./session";

// The pictures that lines, the logo and documents refer to by id. They lie on this computer; in the cloud edition each
// one also goes to the shop that it was added in, and to no other.

/** How many pictures are read at a time. */
const LIST_PORTION = 24;

/** How many are fetched from the service at a time: as many as the engine has lines to it. */
const FETCH_PORTION = 6;

/**
 * Marks identity cards and other certificates, which are for the papers of their company alone. An id stays the same on
 * every computer, and also after the company's record is gone.
 */
const CERTIFICATE_PREFIX = "certimg";
const isCertificate = (id: string) => id.startsWith(`${CERTIFICATE_PREFIX}_`);

const imageCache = new Map<string, ImageRecord>();

/** Needed after the store was replaced as a whole. */
export const clearImageCache = () => imageCache.clear();

async function storeImage(image: ImageRecord): Promise<ImageRecord> {
  await putRecord("images", image);
  imageCache.set(image.id, image);
  return image;
}

/**
 * Pictures of an older program name no shop: they go with the shop that is open. A local ledger has one shop, whatever the
 * pictures say that came with a backup of the cloud edition.
 */
const isOfOpenShop = ({ shopId }: ImageRecord) => IS_LOCAL_EDITION || !shopId || shopId === getShopId();

/** Stores a compressed picture; its upload goes on in the background. */
export async function addLibraryImage(
  { keyword, ...picture }: CompressedImage & Pick<ImageRecord, "keyword" | "source">,
  prefix = "img",
): Promise<ImageRecord> {
  const shopId = getShopId();
  const image = await storeImage({
    id: newId(prefix),
    keyword: keyword.trim(),
    ...picture,
    usedCount: 0,
    createdAt: nowDateTime(),
    ...(shopId && { shopId }),
  });
  uploadLibraryImage(image);
  return image;
}

export const addLocalImage = (picture: CompressedImage, keyword: string) =>
  addLibraryImage({ ...picture, keyword, source: "local" });

async function readImageFile(file: File): Promise<CompressedImage> {
  if (!file.type.startsWith("image/")) throw new Error("请选择图片文件");
  return compressImage(file);
}

export const importImageFile = async (file: File, keyword: string): Promise<ImageRecord> =>
  addLocalImage(await readImageFile(file), keyword);

/** As `importImageFile`, for a picture that is offered nowhere else. */
export const importCertificateImage = async (file: File, keyword: string): Promise<ImageRecord> =>
  addLibraryImage({ ...(await readImageFile(file)), keyword, source: "local" }, CERTIFICATE_PREFIX);

/** Takes over a picture found on the web; its small version will do when the full one cannot be had. */
export async function importWebImage(
  { full, thumb, title }: Record<"full" | "thumb" | "title", string>,
  keyword: string,
): Promise<ImageRecord> {
  const downloaded = await downloadImageDataUrl(full).catch((error) => {
    if (!thumb || thumb === full) throw error;
    return downloadImageDataUrl(thumb);
  });
  return addLibraryImage({ ...(await compressImage(downloaded)), keyword: keyword || title, source: "web" });
}

/** The picture from this computer, else from the service; null when nobody has it. */
export async function getLibraryImage(id: string): Promise<ImageRecord | null> {
  if (!id) return null;
  const known = imageCache.get(id) ?? (await getRecord("images", id));
  if (!known) return fetchMissingImage(id);
  imageCache.set(id, known);
  return known;
}

/** The pictures that could be had, by id. */
export async function getLibraryImages(ids: readonly string[]): Promise<Record<string, ImageRecord>> {
  const found: Record<string, ImageRecord> = {};
  for (const portion of portionsOf([...new Set(ids)], FETCH_PORTION)) {
    const images = await Promise.all(portion.map(getLibraryImage));
    for (const image of images) if (image) found[image.id] = image;
  }
  return found;
}

/**
 * The pictures of certificates by their ids, with their sizes: those from the service come without. One that cannot be had
 * or drawn is missing.
 */
export async function getCertificateImages(
  certs: readonly { imageId: string }[],
): Promise<Record<string, ImageRecord>> {
  const images = await getLibraryImages(certs.map(({ imageId }) => imageId));
  const measured = await Promise.all(Object.values(images).map((image) => measure(image).catch(() => undefined)));
  return Object.fromEntries(measured.filter((image) => image !== undefined).map((image) => [image.id, image]));
}

async function measure(image: ImageRecord): Promise<ImageRecord> {
  if (image.width > 0 && image.height > 0) return image;
  const { naturalWidth: width, naturalHeight: height } = await loadImageElement(image.url);
  return storeImage({ ...(imageCache.get(image.id) ?? image), width, height });
}

/** The pictures that may be put on any line: all but those of certificates. */
export async function* listLibraryImages(): AsyncGenerator<ImageRecord[]> {
  // Those of an older program bear no mark.
  const subjects = await getAllRecords("bidSubjects");
  const attached = new Set(subjects.flatMap(({ certs = [] }) => certs.map(({ imageId }) => imageId)));
  const isOffered = (id: string) => !isCertificate(id) && !attached.has(id);
  for await (const images of readImages(isOffered)) yield images.filter(isOfOpenShop);
}

/** Pictures of every shop, newest first, a few at a time: reading all of a large library takes seconds. */
async function* readImages(isWanted: (id: string) => boolean): AsyncGenerator<ImageRecord[]> {
  // Ids begin with the time at which they were made.
  const ids = (await getAllIds("images")).filter(isWanted).reverse();
  for (const portion of portionsOf(ids, LIST_PORTION)) {
    const images = await Promise.all(portion.map((id) => getRecord("images", id)));
    yield images.filter((image) => image !== undefined);
  }
}

/** Those filed under exactly this word, the most used first. */
export function findImagesByKeyword(images: readonly ImageRecord[], keyword: string): ImageRecord[] {
  const word = keyword.trim();
  if (!word) return [];
  return images.filter((image) => image.keyword === word).sort((a, b) => b.usedCount - a.usedCount);
}

export async function markImageUsed(id: string): Promise<void> {
  const image = await getLibraryImage(id);
  if (image) await storeImage({ ...image, usedCount: image.usedCount + 1 });
}

/** What the service is sent of a picture; null for an address that holds none. */
export function parseImageDataUrl(url: string): { mime: string; base64: string } | null {
  const [, type, base64] = url.trim().match(/^data:image\/([^;,]+);base64,(.+)$/i) ?? [];
  if (!type || !base64) return null;
  return { mime: type.toLowerCase() === "png" ? "image/png" : "image/jpeg", base64 };
}

/** A picture of this window may still be missing on every other computer, and sending it again may help. */
let isBehind = false;

/** Whether the service holds the picture afterwards. Never fails: what is left over is uploaded later. */
export async function uploadLibraryImage(image: ImageRecord): Promise<boolean> {
  if (image.uploadedAt) return true;
  const picture = parseImageDataUrl(image.url);
  const shopId = getShopId();
  if (!picture || !hasRefreshToken() || !isOfOpenShop(image)) return false;
  const { id, width, height } = image;
  try {
    await uploadCloudImage({ id, data: picture.base64, mime: picture.mime, width, height });
    // The picture may have been used since.
    await storeImage({ ...(imageCache.get(id) ?? image), shopId, uploadedAt: nowDateTime() });
    return true;
  } catch (error) {
    // The sign-in may have ended and begun anew meanwhile.
    isBehind ||= isOutcomeUnknown(error) || (error instanceof CloudError && error.status === 401);
    return false;
  }
}

/** Beside the settings, so that a restored ledger brings the list that belongs to its pictures. */
const UPLOADED_ID = "uploadedImages";

/** Uploads every picture of the shop that the service does not have, and gives their number. Reads only unknown ones. */
export const uploadPendingImages = sharedRun(async (): Promise<number> => {
  if (!hasRefreshToken()) return 0;
  isBehind = false;
  const shopId = getShopId();
  const stored = (await getRecord("settings", UPLOADED_ID)) as UploadedImages | undefined;
  const done = new Set(stored?.ids);
  let uploaded = 0;
  for await (const images of readImages((id) => !done.has(id))) {
    const known = done.size;
    for (const image of images) {
      if (!(await uploadLibraryImage(image))) continue;
      done.add(image.id);
      if (!image.uploadedAt) uploaded += 1;
    }
    if (done.size > known) await putRecord("settings", { id: UPLOADED_ID, ids: [...done] });
  }
  // Those of the shop that was opened meanwhile were passed over.
  isBehind ||= shopId !== getShopId();
  return uploaded;
});

/** Tries again what the service has not answered since the last run. */
export const retryUploads = async () => (isBehind ? uploadPendingImages() : 0);

async function fetchMissingImage(id: string): Promise<ImageRecord | null> {
  if (!hasRefreshToken()) return null;
  const shopId = getShopId();
  try {
    const url = await downloadCloudImage(id);
    const now = nowDateTime();
    const picture = { url, width: 0, height: 0, bytes: estimateDataUrlBytes(url) };
    const marks = { usedCount: 0, createdAt: now, uploadedAt: now, shopId };
    return await storeImage({ id, keyword: "", source: "web", ...picture, ...marks });
  } catch {
    return null;
  }
}
