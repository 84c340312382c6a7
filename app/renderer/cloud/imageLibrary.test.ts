import { expect, test, vi } from "vitest";
import { type Computer, newComputer, prepareWindow, signIn } from "../../../tests/support/device";
import { serviceForFile } from "../../../tests/support/fileService";
import { DEMO_ACCOUNTS } from "../../../tools/service/seed";
import type { ImageRecord } from "../core/records/image";

const { owner } = DEMO_ACCOUNTS;
const PICTURE = { url: `data:image/jpeg;base64,${btoa("picture")}`, width: 10, height: 20, bytes: 7 };

const service = await serviceForFile();

async function openWindow(computer?: Computer) {
  prepareWindow(service.url, computer);
  return { ...(await import("./imageLibrary")), ...(await import("./session")) };
}

async function libraryOf({ listLibraryImages }: Awaited<ReturnType<typeof openWindow>>) {
  const library: ImageRecord[] = [];
  for await (const images of listLibraryImages()) library.push(...images);
  return library;
}

const uploads = () => service.requests({ path: "/images" }).filter(({ status }) => status === 200).length;
const [firstShop, secondShop] = [0, 1].map((index) => () => service.shopsOf({ account: owner.account })[index]?.shopId);

test("a picture goes to the shop that it was added in, and to no other", async () => {
  const shopWindow = await openWindow();
  const { addLocalImage, clearTokens, getLibraryImage, hasRefreshToken, retryUploads, uploadPendingImages } =
    shopWindow;
  await signIn(owner, firstShop?.());
  service.answerNext({ path: "/images", status: 503 });
  const { id } = await addLocalImage(PICTURE, " 名片 ");
  await expect.poll(() => service.requests({ path: "/images" })).toHaveLength(1);

  await signIn(owner, secondShop?.());
  expect([await uploadPendingImages(), await libraryOf(shopWindow)]).toEqual([0, []]);
  clearTokens();
  expect(await uploadPendingImages()).toBe(0);

  await signIn(owner, firstShop?.());
  expect(await Promise.all([uploadPendingImages(), uploadPendingImages()])).toEqual([1, 1]);
  expect([await uploadPendingImages(), uploads()]).toEqual([0, 1]);
  expect(await retryUploads()).toBe(0);
  service.answerNext({ path: "/images", drop: "before" });
  await addLocalImage(PICTURE, "海报");
  await expect.poll(retryUploads).toBe(1);

  // The sign-in ended while the picture was on its way, and began anew.
  service.answerNext({ path: "/images", status: 401 });
  service.answerNext({ path: "/auth/refresh", status: 401 });
  await addLocalImage(PICTURE, "易拉宝");
  await expect.poll(hasRefreshToken).toBe(false);
  await signIn(owner, firstShop?.());
  await expect.poll(retryUploads).toBe(1);
  expect(await getLibraryImage(id)).toMatchObject({ keyword: "名片", uploadedAt: expect.any(String) });
});

test("a local ledger offers the pictures that a backup of the cloud edition brought", async () => {
  const stored: ImageRecord = {
    ...{ id: "img_1", ...PICTURE, keyword: "名片", source: "local", usedCount: 0 },
    ...{ createdAt: "", shopId: "shop_1" },
  };
  vi.stubGlobal("__EDITION__", "standalone");
  const shopWindow = await openWindow(newComputer());
  await (await import("../local/database")).putRecords("images", [stored]);
  expect(await libraryOf(shopWindow)).toEqual([stored]);
});

test("of many pictures only those are read at a start that may still have to be uploaded", async () => {
  const computer = newComputer();
  const old: ImageRecord = { id: "img_1", ...PICTURE, keyword: "", source: "local", usedCount: 0, createdAt: "" };
  const uploadedAt = "2025-03-01 08:00:00";
  const start = async (...added: ImageRecord[]) => {
    const { uploadPendingImages } = await openWindow(computer);
    await signIn(owner, firstShop?.());
    await (await import("../local/database")).putRecords("images", added);
    const read = vi.spyOn(IDBObjectStore.prototype, "get");
    const count = await uploadPendingImages();
    const ids = read.mock.calls.map(([id]) => String(id)).filter((id) => id.startsWith("img_"));
    read.mockRestore();
    return { count, ids };
  };
  // As a program of before has left them, one without its upload.
  const stored = [old, { ...old, id: "img_2", uploadedAt }, { ...old, id: "img_3", uploadedAt, shopId: "another" }];
  expect(await start(...stored)).toEqual({ count: 1, ids: ["img_3", "img_2", "img_1"] });
  expect(await start()).toEqual({ count: 0, ids: [] });
  expect(await start({ ...old, id: "img_4" })).toEqual({ count: 1, ids: ["img_4"] });
});

test("a picture that this computer lacks comes from the service, once", async () => {
  const front = await openWindow();
  await signIn(owner, firstShop?.());
  const { id } = await front.addLocalImage(PICTURE, "名片");
  await expect.poll(() => uploads()).toBe(1);

  const back = await openWindow();
  expect(await back.getLibraryImage(id)).toBeNull();
  await signIn(owner, firstShop?.());
  const found = await back.getLibraryImages([id, "img_none", "", id]);
  expect(found).toEqual({ [id]: expect.objectContaining({ url: PICTURE.url, keyword: "", usedCount: 0 }) });
  back.clearImageCache();
  await back.getLibraryImage(id);
  expect(service.requests({ path: `/images/${id}` })).toHaveLength(1);
});

test("pictures are found by their exact keyword, the most used first", async () => {
  const shopWindow = await openWindow();
  const { addLocalImage, findImagesByKeyword, markImageUsed } = shopWindow;
  vi.useFakeTimers({ toFake: ["Date"], now: new Date(2025, 5, 1) });
  const ids: string[] = [];
  for (const keyword of ["名片", "名片", "名片", "名片盒"]) {
    ids.push((await addLocalImage(PICTURE, keyword)).id);
    vi.advanceTimersByTime(1_000);
  }
  await markImageUsed(ids[0] ?? "");
  const library = await libraryOf(shopWindow);
  expect(findImagesByKeyword(library, " 名片 ").map(({ id }) => ids.indexOf(id))).toEqual([0, 2, 1]);
  expect(findImagesByKeyword(library, " ")).toEqual([]);
});
