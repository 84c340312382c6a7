import { getDocument } from "pdfjs-dist/legacy/build/pdf.mjs";
import type { Page } from "playwright-core";

/** Presses 打印 and gives the text of each sheet that would come out. Some fonts call a character by its radical. */
export async function printedSheets(page: Page): Promise<string[]> {
  await page.evaluate(() => {
    document.body.removeAttribute("data-printed");
    window.print = () => document.body.setAttribute("data-printed", "");
  });
  await page.getByRole("button", { name: "打印", exact: true }).click();
  await page.locator("body[data-printed]").waitFor();
  const pdf = await page.pdf({ preferCSSPageSize: true });
  const file = await getDocument({ data: new Uint8Array(pdf), verbosity: 0 }).promise;
  const numbers = Array.from({ length: file.numPages }, (_, index) => index + 1);
  return Promise.all(
    numbers.map(async (number) => {
      const { items } = await (await file.getPage(number)).getTextContent();
      return items
        .map((item) => ("str" in item ? item.str : ""))
        .join("")
        .normalize("NFKC");
    }),
  );
}
