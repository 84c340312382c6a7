import { expect, test } from "vitest";
import type { ParsedDoc } from "../../../documents/read/parsedDoc";
import { buildDesignTask } from "./designTask";

const LAYER = { name: "背景", type: "pixel", depth: 0, visible: true } as const;
const psd = (fields: Partial<ParsedDoc> = {}, metadata: ParsedDoc["metadata"] = {}): ParsedDoc => ({
  fileName: "画面.psd",
  ext: "psd",
  bytes: 1,
  pages: [{ index: 1, width: 3000, height: 2000, unit: "px" }],
  tables: [],
  layers: [LAYER, { ...LAYER, type: "text", text: " 开业\n大吉 " }],
  metadata: { dpi: 300, colorMode: "CMYK", ...metadata },
  warnings: [],
  parser: "psd",
  confidence: 1,
  thumbnail: { width: 1, height: 1, mime: "image/jpeg", dataUrl: "data:," },
  ...fields,
});

test("a canvas of known resolution offers its size", () => {
  expect(buildDesignTask(psd())).toMatchObject({
    sizeText: "3000×2000px / 300DPI ≈ 254×169.3mm",
    designType: "poster",
    textLayers: ["开业 大吉"],
    warnings: [],
    missing: ["材料", "工艺", "数量", "交期"],
    questions: [{ options: ["按画布尺寸：254×169.3mm"] }, { options: ["写真纸", "PP 胶", "相纸"] }, {}, {}, {}],
  });
});

test("what a design file lacks is said", () => {
  const pages = [{ index: 1, width: 10_000, height: 5000 }];
  const task = buildDesignTask(psd({ pages, layers: [], thumbnail: undefined }, { dpi: 0, colorMode: "Lab" }));
  expect(task?.missing[0]).toBe("成品尺寸");
  expect(task?.warnings.map((warning) => warning.slice(0, 9))).toEqual([
    "PSD 没有 DP",
    "这份 PSD 没有",
    "PSD 没有缩略图",
    "颜色模式是 Lab",
    "画布像素超过 40",
  ]);
});

test.each([
  ["会员卡正面.psd", "海报", "card"],
  ["1.psd", "Grand BANNER", "banner"],
  ["1.psd", "开业", "other"],
])("%s with the text %s is a %s", (fileName, text, designType) => {
  expect(buildDesignTask(psd({ fileName, layers: [{ ...LAYER, type: "text", text }] }))?.designType).toBe(designType);
});
