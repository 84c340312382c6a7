// Takes a picture of the gallery, or of any address, in the window's oldest engine:
//   npx tsx tests/support/screenshot.ts OUT.png [--url ADDRESS] [--dark] [--size 1280x840] [--part CSS-SELECTOR]
import { parseArgs } from "node:util";
import { launchChromium } from "./chromium";
import { serveGallery } from "./gallery";

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    url: { type: "string" },
    dark: { type: "boolean" },
    size: { type: "string", default: "1280x840" },
    part: { type: "string" },
  },
});
const [path] = positionals;
if (!path) throw new Error("Name the picture to write, for example shot.png");
const [width = 1280, height = 840] = values.size.split("x").map(Number);

const gallery = values.url ? undefined : await serveGallery();
const browser = await launchChromium();
try {
  const page = await browser.newPage({ viewport: { width, height } });
  page.on("console", (message) => console.log(`[${message.type()}] ${message.text()}`));
  page.on("pageerror", (error) => console.error(error));
  await page.goto(values.url ?? gallery?.url ?? "", { waitUntil: "networkidle" });
  if (values.dark) await page.evaluate(() => document.documentElement.classList.add("theme-dark"));
  if (values.part) await page.locator(values.part).first().screenshot({ path });
  else await page.screenshot({ path, fullPage: true });
} finally {
  await browser.close();
  await gallery?.close();
}
