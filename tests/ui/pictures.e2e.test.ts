import { beforeEach, describe, expect, test } from "vitest";
import { galleryPage } from "../support/galleryPage";

const page = galleryPage("pictures");
const button = (name: string | RegExp) => page().getByRole("button", { name });
const openPicker = () => button("为经营项目配图").click();
const picked = () => page().locator("output").innerText();

/** A picture file of this size, drawn in the page. */
const pictureFile = async (width: number, height: number) => {
  const base64 = await page().evaluate(
    ([width, height]) => {
      const canvas = document.createElement("canvas");
      Object.assign(canvas, { width, height });
      return canvas.toDataURL("image/png").split(",")[1]!;
    },
    [width, height] as const,
  );
  return Buffer.from(base64, "base64");
};

describe("a file", () => {
  const choose = (name: string, mimeType: string, buffer: Buffer) =>
    page().locator("input[type=file]").setInputFiles({ name, mimeType, buffer });

  test("of any size becomes a small picture; what is none says so, and another can follow", async () => {
    await openPicker();
    await button("相册").click();
    await choose("报价.pdf", "application/pdf", Buffer.from("%PDF-1.4"));
    await page().getByText("导入失败：请选择图片文件").waitFor();
    await choose("坏图.png", "image/png", Buffer.from("no picture"));
    await page().getByText("导入失败：图片解码失败，可能不是有效的图片文件").waitFor();
    await choose("海报.png", "image/png", await pictureFile(9000, 4500));
    await page().getByText("当前配图：名片 1000×500").waitFor();
  });

  test("can be pasted or dropped; copied text that carries a picture stays text", async () => {
    const bytes = (await pictureFile(60, 40)).toString("base64");
    const hand = (type: "paste" | "drop", text?: string) =>
      page().evaluate(
        async ([type, bytes, text]) => {
          const transfer = new DataTransfer();
          const content = await (await fetch(`data:image/png;base64,${bytes}`)).blob();
          transfer.items.add(new File([content], "截图.png", { type: "image/png" }));
          if (text) transfer.setData("text/plain", text);
          const options = { bubbles: true, cancelable: true };
          const event =
            type === "paste"
              ? new ClipboardEvent(type, { ...options, clipboardData: transfer })
              : new DragEvent(type, { ...options, dataTransfer: transfer });
          document.querySelector(".modal-body > *")?.dispatchEvent(event);
        },
        [type, bytes, text] as const,
      );
    await openPicker();
    await hand("paste", "名片 500 盒");
    expect(await page().getByRole("dialog").count()).toBe(1);
    for (const type of ["paste", "drop"] as const) {
      await hand(type);
      await page().getByText("当前配图：名片 60×40").waitFor();
      await openPicker();
      await button("移除本项配图").click();
      expect(await picked()).toContain("当前配图：无");
      await openPicker();
    }
  });
});

describe("the web search", () => {
  let sendPicture: Promise<void>;

  beforeEach(async () => {
    const headers = { "access-control-allow-origin": "*" };
    const pages = Array.from({ length: 20 }, (_, index) => {
      const url = `https://pictures.test/${index}.png`;
      return { pageid: index, title: `样图 ${index}`, imageinfo: [{ thumburl: url, url }] };
    });
    const picture = await pictureFile(300, 200);
    sendPicture = Promise.resolve();
    await page().route("https://commons.wikimedia.org/**", (route) =>
      route.fulfill({ headers, json: { query: { pages: Object.fromEntries(pages.entries()) } } }),
    );
    await page().route("https://pictures.test/**", async (route) => {
      if (route.request().resourceType() === "fetch") await sendPicture;
      await route.fulfill({ headers, body: picture, contentType: "image/png" });
    });
    await openPicker();
    await page().keyboard.press("Enter");
  });

  test("shows its pictures nine at a time", async () => {
    const tiles = () => page().locator("button.picture-tile").count();
    await page().getByText("已看过 9 / 20 张").waitFor();
    await page().getByText("连不上服务器（可能是网络不通），已用备用图库补上一些结果。").waitFor();
    await button("换一批（还有 11 张）").click();
    await button("换一批（还有 2 张）").click();
    expect(await tiles()).toBe(2);
    expect(await button("已看完这一批").isDisabled()).toBe(true);
    await page().locator("button.picture-tile").first().click();
    await page().getByText("当前配图：名片 300×200").waitFor();
  });

  test("says what there is to say about it on its own tab alone", async () => {
    const note = page().getByText("连不上服务器（可能是网络不通），已用备用图库补上一些结果。");
    await note.waitFor();
    await button("相册").click();
    expect(await note.count()).toBe(0);
    await button("联网搜索").click();
    expect(await note.count()).toBe(1);
  });

  test("a picture that arrives after the dialog was closed changes nothing", async () => {
    let send = () => {};
    sendPicture = new Promise((resolve) => {
      send = resolve;
    });
    const requested = page().waitForRequest((request) => request.resourceType() === "fetch");
    await page().locator("button.picture-tile").first().click();
    await requested;
    await button("完成").click();
    await openPicker();
    send();
    // By then it lies in the shop's own pictures.
    await page().waitForTimeout(500);
    await button("本店图库").click();
    await page().getByText("全部图片素材（1 张）").waitFor();
    expect(await picked()).toContain("当前配图：无");
    expect(await page().getByRole("dialog").count()).toBe(1);
  });
});
