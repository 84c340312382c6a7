import { writePsdUint8Array } from "ag-psd";
import { expect, test } from "vitest";
import { parsePsd } from "./parsePsd";

test("a design file gives canvas, layers, texts and thumbnail", async () => {
  const text = "开业大吉".repeat(200);
  const psd = writePsdUint8Array({
    width: 600,
    height: 400,
    imageResources: {
      resolutionInfo: {
        horizontalResolution: 300,
        horizontalResolutionUnit: "PPCM",
        widthUnit: "Centimeters",
        verticalResolution: 300,
        verticalResolutionUnit: "PPCM",
        heightUnit: "Centimeters",
      },
    },
    children: [
      { name: "底图", top: 0, left: 0, bottom: 400, right: 600 },
      { name: "文字", hidden: true, children: [{ name: "标题", text: { text, style: { fontSize: 72 } } }] },
    ],
  });
  const doc = await parsePsd(new File([new Uint8Array(psd)], "海报.psd"));
  expect(doc).toMatchObject({
    pages: [{ index: 1, width: 600, height: 400, unit: "px" }],
    metadata: { dpi: 300, colorMode: "RGB", layerCount: 3, textLayerCount: 1, groupCount: 1, hasThumbnail: 0 },
    warnings: ["PSD 没有缩略图；Android 端将无法预览，请让客户导出 JPG / PDF"],
  });
  expect(doc.layers?.map(({ name, type, depth, visible }) => [name, type, depth, visible])).toEqual([
    ["底图", "pixel", 0, true],
    ["文字", "group", 0, false],
    ["标题", "text", 1, true],
  ]);
  expect(doc.layers?.[2]).toMatchObject({ text: text.slice(0, 500), fontSize: 72 });
});

test("another file under this name says what to do", async () => {
  await expect(parsePsd(new File(["%PDF-1.4"], "海报.psd"))).rejects.toMatchObject({
    code: "parse_failed",
    guidance: "请在 Photoshop 里导出 JPG / PDF，或另存为 RGB / CMYK PSD 后再试",
  });
});
