// The road from a customer's files to an order without the dialog, for the tests to walk.
import { submitLogin } from "../../../app/renderer/cloud/serverOperations";
import { setShopId, setTokens } from "../../../app/renderer/cloud/session";
import { base64ToBytes } from "../../../app/renderer/core/basics/bytes";
import { buildCatalogProducts } from "../../../app/renderer/core/catalog";
import type { Customer } from "../../../app/renderer/core/records/customer";
import { billDrawings, drawingOrderDraft, startDrawing } from "../../../app/renderer/extract/drawing/drawingBill";
import { checkReview, finishReview, startReview } from "../../../app/renderer/extract/review/review";
import { createExtractSession } from "../../../app/renderer/extract/session/extractSession";
import { compressForVision } from "../../../app/renderer/extract/visionPicture";

const products = buildCatalogProducts();
const customers: Customer[] = [];
const session = createExtractSession(() => ({ customers, products }));

async function signIn(login: { account: string; password: string }) {
  const { tokens, identity } = await submitLogin({ ...login, deviceLabel: "Windows 电脑", deviceId: "front-desk" });
  setTokens(tokens);
  setShopId(identity.shopId);
}

/** Drops the files and reads them; gives how long that took, and the texts that were shown meanwhile. */
async function read(files: readonly { name: string; base64: string; type?: string }[], note = "") {
  const shown = new Set<string>();
  const stop = session.subscribe(() => {
    for (const { progress } of session.getState().files) if (progress) shown.add(`${progress.stage} ${progress.text}`);
  });
  const dropped = files.map(({ name, base64, type }) => {
    const bytes = Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0));
    return new File([bytes], name, { type });
  });
  await session.open({ files: dropped, note });
  const startedAt = performance.now();
  await session.start();
  stop();
  return { seconds: (performance.now() - startedAt) / 1000, shown: [...shown], state: session.getState() };
}

/** The drawing card, taken over as it first stands. */
function takeDrawings() {
  const { drawing, note } = session.getState();
  if (!drawing) return null;
  const choice = startDrawing(drawing, note);
  const bill = billDrawings(drawing, products, note, choice);
  return { bill, draft: drawingOrderDraft(drawing, bill, note, choice) };
}

/** The review card as it first stands. */
function review() {
  const { result, note, priceBook } = session.getState();
  if (!result) return null;
  const input = { result, note, customers, products, priceBook, showProfit: true };
  const state = startReview(input);
  return { check: checkReview(input, state), rows: state.rows, ...finishReview(input, state) };
}

/** A clear picture with a black stroke, as the service would get it: its size and its first pixel. */
async function compress(width: number, height: number, maxEdge?: number) {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext("2d")?.fillRect(width / 2, 0, 5, height);
  const address = await compressForVision(await canvas.convertToBlob(), { maxEdge });
  const seen = await createImageBitmap(new Blob([base64ToBytes(address.split(",")[1] ?? "")]));
  const context = new OffscreenCanvas(1, 1).getContext("2d");
  context?.drawImage(seen, 0, 0);
  return { size: [seen.width, seen.height], pixel: [...(context?.getImageData(0, 0, 1, 1).data ?? [])] };
}

const extract = { signIn, read, takeDrawings, review, compress, compressForVision, session, customers };
declare global {
  interface Window {
    extract: typeof extract;
  }
}
window.extract = extract;
