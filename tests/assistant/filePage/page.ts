// What the assistant answers about files, without its panel, for the tests to ask.
import { analyzeAttachedFile } from "../../../app/renderer/assistant/tasks/files/analyzeFile";
import { analyzeAttachedFiles } from "../../../app/renderer/assistant/tasks/files/analyzeFiles";
import { buildDesignTask } from "../../../app/renderer/assistant/tasks/files/designTask";
import { parseToSessionFile, reparseSessionFile } from "../../../app/renderer/assistant/tasks/files/readSessionFile";
import { sessionFileFromReport } from "../../../app/renderer/assistant/tasks/files/sessionFiles";
import { splitSessionFileByPages } from "../../../app/renderer/assistant/tasks/files/splitSessionFile";
import { imageThumbnail, pdfFirstPageThumbnail } from "../../../app/renderer/assistant/tasks/files/thumbnails";
import { submitLogin } from "../../../app/renderer/cloud/serverOperations";
import { setShopId, setTokens } from "../../../app/renderer/cloud/session";
import { buildCatalogProducts } from "../../../app/renderer/core/catalog";
import type { Customer } from "../../../app/renderer/core/records/customer";

const customers: Customer[] = [];
const shop = { customers, products: buildCatalogProducts() };

export interface SampleFile {
  name: string;
  base64: string;
  type?: string;
}

const toFile = ({ name, base64, type }: SampleFile) =>
  new File([Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0))], name, { type });

async function signIn(login: { account: string; password: string }) {
  const { tokens, identity } = await submitLogin({ ...login, deviceLabel: "Windows 电脑", deviceId: "front-desk" });
  setTokens(tokens);
  setShopId(identity.shopId);
}

/** Asks about one file, or about several at once. */
async function ask(samples: readonly SampleFile[], question: string) {
  const shown: string[] = [];
  const options = { ...shop, onProgress: (text: string) => shown.push(text) };
  const [first, ...more] = samples.map(toFile);
  if (!first) throw new Error("No file");
  const reply =
    more.length > 0
      ? await analyzeAttachedFiles([first, ...more], question, options)
      : await analyzeAttachedFile(first, question, options);
  return { reply, shown };
}

async function readDesign(sample: SampleFile) {
  const { doc } = await parseToSessionFile(toFile(sample));
  return doc && buildDesignTask(doc);
}

/** Cuts the file into pages, and reads the last of them again. */
async function rereadLastPage(sample: SampleFile) {
  const file = toFile(sample);
  const { fileReport } = await analyzeAttachedFile(file, "", shop);
  const parts = fileReport ? splitSessionFileByPages(sessionFileFromReport(file, fileReport)) : [];
  const last = parts.at(-1);
  return last && reparseSessionFile(last);
}

/** The middle and a corner of the thumbnail, or nothing when there is none. */
async function thumbnail(sample: SampleFile) {
  const file = toFile(sample);
  const address = await (sample.name.endsWith(".pdf") ? pdfFirstPageThumbnail(file) : imageThumbnail(file));
  if (!address) return null;
  const image = new Image();
  image.src = address;
  await image.decode();
  const context = new OffscreenCanvas(image.width, image.height).getContext("2d");
  context?.drawImage(image, 0, 0);
  const pixel = (x: number, y: number) => [...(context?.getImageData(x, y, 1, 1).data ?? [])];
  return { size: [image.width, image.height], middle: pixel(image.width / 2, image.height / 2), corner: pixel(0, 0) };
}

const files = { signIn, ask, readDesign, rereadLastPage, thumbnail, customers };
declare global {
  interface Window {
    files: typeof files;
  }
}
window.files = files;
