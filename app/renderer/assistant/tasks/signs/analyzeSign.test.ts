/*
 * Runs the analysis of a photograph against a started test service with a signed-in store, and
 * follows four cases in turn: no sizes, sizes in the question, a picture that stays here, and a
 * used-up allowance. The last two must end in a local answer with its reason.
 */
import { expect, test, vi } from "vitest";
import { openCloudStore } from "../../../../../tests/support/appStore";
import { DEMO_ACCOUNTS } from "../../../../../tools/service/seed";
import { startService } from "../../../../../tools/service/service";

// Stands in for the compression, which is why a File without any bytes will do as the photograph.
vi.mock("../../../extract/visionPicture", () => ({ compressForVision: async () => "data:image/jpeg;base64,AA==" }));

test("a photograph is described by the service, and without it the card asks for the sizes", async () => {
  const service = await startService();
  const store = await openCloudStore(service, DEMO_ACCOUNTS.neighbour);
  const { analyzeSignPhoto } = await import("./analyzeSign");
  const photo = new File([""], "门头.jpg");

  // Without sizes in the question the answer has no measurements and no questions either.
  const unmeasured = await analyzeSignPhoto(photo, "");
  expect(unmeasured.signage).toMatchObject({
    signType: "aluminum_panel",
    measurements: { widthM: null },
    source: "ai",
  });
  // The service asked nothing here, so the closing words come from the sizes that the estimate
  // itself misses.
  expect(unmeasured.answer).toContain("识别到：红底白字，九个不锈钢字（把握约 62%）。 还差几个关键尺寸");
  const measured = await analyzeSignPhoto(photo, "宽 6 米、高 1.2 米，字高 60 厘米，多少钱");
  expect(measured.signage?.measurements).toEqual({ widthM: 6, heightM: 1.2, letterHeightCm: 60 });
  expect(measured.answer).toContain("尺寸看起来够了");

  const unasked = await analyzeSignPhoto(photo, "", { staysHere: true });
  expect([unasked.source, unasked.note]).toEqual(["local", "图片没有上传，先按尺寸问答估价。"]);

  // Holds for the next request, so it must be set right before the call that is to fail.
  service.answerNext({ path: "/ai/signage", status: 429, body: {} });
  const { signage, note, source } = await analyzeSignPhoto(photo, "");
  expect([source, note]).toEqual(["local", "助手今天的额度用完了，先按尺寸问答估价。"]);
  expect(signage?.questions.map(({ id }) => id)).toEqual(["width", "height", "letterHeight", "letterCount"]);
  store.getSnapshot().logout();
  await service.close();
});
