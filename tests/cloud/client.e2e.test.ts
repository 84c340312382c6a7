/*
 * Runs the renderer's cloud client in a browser page against a service started for these tests.
 * Service, browser and page are made once and shared, and the client is called in the page as the
 * global `client`. It covers login, live revisions, a task's stream that breaks, the shrinking of
 * pictures and the loading of certificates. Calls that need the shop first set the tokens from a
 * login.
 */
import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { DEMO_ACCOUNTS } from "../../tools/service/seed";
import { type RunningService, startService } from "../../tools/service/service";
import { signIn } from "../../tools/service/testClient";
import { launchChromium } from "../support/chromium";
import { buildWindowScript, openWindowScript } from "../support/windowScript";

/** Exists inside the page only. */
declare const client: typeof import("./clientInWindow");

let service: RunningService;
let browser: Browser;
let page: Page;

beforeAll(async () => {
  [service, browser] = await Promise.all([startService(), launchChromium()]);
  // The script is built after the service has started, because its address is written into the
  // code in place of the expression. JSON.stringify makes it a quoted string literal.
  const script = await buildWindowScript(new URL("clientInWindow.ts", import.meta.url), "client", {
    "import.meta.env.VITE_API_BASE": JSON.stringify(service.url),
  });
  page = await openWindowScript(browser, script);
});
afterAll(async () => {
  await browser?.close();
  await service?.close();
});

test("the window's engine signs in, hears of the shop's revision and follows a task", async () => {
  // Events that arrive together with the break are lost: the engine drops what it has not handed over yet.
  service.playHarness({ paceMs: 50 });
  // The stream breaks after three events. Seven events and the full answer at the end show that
  // the client took it up again without losing or repeating any.
  service.cutStream({ after: 3 });
  const seen = await page.evaluate(async (login) => {
    const { tokens } = await client.submitLogin({ ...login, deviceLabel: "Windows 电脑", deviceId: "e2e-window" });
    client.setTokens(tokens);
    // The first revision that is reported settles the promise; later ones change nothing, as a
    // promise settles once.
    const revision = await new Promise<number>((resolve) => client.startLiveSync(resolve));
    const request = { sessionId: await client.createHarnessSession(), question: "本月多少单？", page: "orders" };
    const events: string[] = [];
    const { answer } = await client.askHarnessStream(request, { onEvent: ({ type }) => events.push(type) });
    return { revision, events: events.length, answer };
  }, DEMO_ACCOUNTS.neighbour);
  expect(seen).toEqual({ revision: expect.any(Number), events: 7, answer: "本月共 3 张单据。" });
});

/** A picture of one colour, drawn in the page. */
const compress = (width: number, height: number, colour: string) =>
  page.evaluate(
    async ([width, height, colour]) => {
      const canvas = Object.assign(document.createElement("canvas"), { width, height });
      const surface = canvas.getContext("2d");
      // Without a colour the canvas stays transparent, which is how the tests see what becomes of
      // transparent areas.
      if (surface && colour) {
        surface.fillStyle = colour;
        surface.fillRect(0, 0, width, height);
      }
      const { url, ...size } = await client.compressImage(canvas.toDataURL("image/png"));
      const image = new Image();
      image.src = url;
      await image.decode();
      const shown = document.createElement("canvas").getContext("2d");
      shown?.drawImage(image, 0, 0);
      // The first 15 characters are exactly "data:image/jpeg". The pixel at the corner tells the
      // colour.
      return { type: url.slice(0, 15), ...size, pixel: [...(shown?.getImageData(0, 0, 1, 1).data ?? [])] };
    },
    [width, height, colour] as const,
  );

// 4000 × 3000 is divided by four to a width of 1000. 800 × 600 is smaller and is not enlarged.
// 3000 × 1 would come to a height of a third of a pixel, and must keep at least 1.
test.each([
  [4000, 3000, 1000, 750],
  [800, 600, 800, 600],
  [3000, 1, 1000, 1],
])("a picture of %i × %i is kept with %i × %i, on white", async (width, height, keptWidth, keptHeight) => {
  // JPEG knows no transparency, so the empty picture has to be laid on white; otherwise it would
  // come out black.
  expect(await compress(width, height, "")).toEqual({
    type: "data:image/jpeg",
    width: keptWidth,
    height: keptHeight,
    bytes: expect.any(Number),
    pixel: [255, 255, 255, 255],
  });
});

test("what is no picture is refused", async () => {
  // The type claims a PNG, so the refusal has to come from decoding the content.
  const refused = page.evaluate(() => client.compressImage(new Blob(["no picture"], { type: "image/png" })));
  await expect(refused).rejects.toThrow("图片解码失败，可能不是有效的图片文件");
});

test("certificates that were added on another computer come with their sizes; a broken one counts as missing", async () => {
  const drawn = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement("canvas"), { width: 30, height: 40 });
    return canvas.toDataURL("image/png").split(",")[1];
  });
  // A second login, made outside the page, plays the other computer of the same shop.
  const neighbour = await signIn(service, DEMO_ACCOUNTS.neighbour);
  await neighbour("POST /images?id=licence", { data: drawn, mime: "image/png" });
  await neighbour("POST /images?id=broken", { data: btoa("no picture"), mime: "image/png" });
  const sizes = await page.evaluate(async (login) => {
    // Signs in again, so that this test does not rely on the tokens of an earlier one.
    const { tokens } = await client.submitLogin({ ...login, deviceLabel: "Windows 电脑", deviceId: "e2e-window" });
    client.setTokens(tokens);
    // Four cases: a good picture, one that cannot be decoded, one that was never uploaded, and a
    // certificate without a picture. Only the first comes back. Its 30 × 40 was not sent with the
    // upload, so it has to be measured from the picture.
    const certs = ["licence", "broken", "gone", ""].map((imageId) => ({ imageId }));
    return Object.values(await client.getCertificateImages(certs)).map(({ id, width, height }) => [id, width, height]);
  }, DEMO_ACCOUNTS.neighbour);
  expect(sizes).toEqual([["licence", 30, 40]]);
});
