import type { ShopCall } from "./backend";
import { fieldsOf, invalid, optionalText, text } from "./input";

// Answers about a customer's file by rule: in figures, and by the words of the question. One that holds 残缺 gets an
// answer with members missing or of the wrong kind, as a model sometimes gives.

const LONGEST_TEXT = 6000;
const LONGEST_PICTURE = 1_500_000;

export function describeFile({ body }: ShopCall) {
  const fields = fieldsOf(body);
  const { pages, colorPages, widthPx, heightPx } = fields;
  if (text(fields, "question", LONGEST_TEXT).includes("残缺")) return { answer: 7, source: null };
  const isPdf = text(fields, "kind") === "pdf";
  const size = isPdf ? `共 ${pages} 页，其中彩色 ${colorPages} 页` : `${widthPx}×${heightPx} 像素`;
  const beginning = optionalText(fields, "text", LONGEST_TEXT).replace(/\s+/g, " ").slice(0, 40);
  return { answer: `「${text(fields, "name")}」${size}。${beginning && `开头写着：${beginning}`}`, source: "ai" };
}

const PICTURES: readonly [words: RegExp, answer: { category: string; orderType: string; suggestions: string[] }][] = [
  [/门头|招牌/, { category: "signage", orderType: "poster", suggestions: ["先量门头宽高", "确认是否发光"] }],
  [/图纸|蓝图/, { category: "drawing", orderType: "drawing", suggestions: ["向客户要 PDF 原图"] }],
  [/名片/, { category: "card", orderType: "image", suggestions: ["300g 铜版纸，双面覆膜"] }],
  [/海报|展架/, { category: "poster", orderType: "poster", suggestions: ["写真纸覆膜"] }],
];

export function describePicture({ body }: ShopCall) {
  const fields = fieldsOf(body);
  const question = text(fields, "question", LONGEST_TEXT);
  if (!text(fields, "image", LONGEST_PICTURE).startsWith("data:image/")) throw invalid("image 必须是图片");
  if (question.includes("残缺")) return { category: "hologram", description: "画面偏暗", confidence: "高" };
  const seen = PICTURES.find(([words]) => words.test(question))?.[1];
  const unsure = { category: "photo", orderType: "unknown", suggestions: [] };
  return { ...(seen ?? unsure), description: "画面完整，文字清楚", confidence: seen ? 0.86 : 0.4, source: "ai" };
}
