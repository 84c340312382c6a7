/*
 * Sends customer wordings the way of a model's answer: normalizeOrderExtract cleans them,
 * mapExtractToDraft matches them against the built-in catalog, and the tests look at the
 * candidates that come back. The first test runs one item at a time through judge and sorts each
 * outcome into found, chosen, missed or wrong. The second sends two items together and looks only
 * at which candidate stands first. Both share one catalog and pass no customers, so nothing but
 * the products decides the result.
 */
import { expect, test } from "vitest";
import { buildCatalogProducts } from "../../core/catalog";
import { normalizeOrderExtract } from "../normalizeExtract";
import { mapExtractToDraft } from "./extractDraft";

const catalog = buildCatalogProducts();

/** How customers write what they want, with the products that would be right. */
const WORDINGS: readonly [name: string, spec: string, unit: string, right: RegExp | null][] = [
  ["黑白打印", "A4", "张", /^黑白打印，A4/],
  ["A4黑白打印", "", "张", /^黑白打印，A4/],
  ["A4黑白双面", "", "张", /^黑白打印，A4，双面/],
  ["黑白复印", "A4", "页", /^黑白打印，A4/],
  ["彩色打印", "A4", "张", /^彩色打印，A4/],
  ["彩打", "A3", "张", /^彩色打印，A3/],
  ["彩色打印，A4，单面，157g", "铜版纸", "张", /^彩色打印，A4，单面，157g（铜版纸）$/],
  ["彩色打印，A4，单面，157g（铜版纸）", "", "张", /^彩色打印，A4，单面，157g（铜版纸）$/],
  ["黑白打印，A3，双面，80g（普通纸）", "A3", "张", /^黑白打印，A3，双面，80g（普通纸）$/],
  ["铜版纸彩打", "157g", "张", /^彩色打印.*157g（铜版纸）/],
  ["CAD蓝图", "A1", "张", /^CAD蓝图，A1$/],
  ["蓝图A1", "", "张", /^CAD蓝图，A1$/],
  ["CAD蓝图，A0", "", "张", /^CAD蓝图，A0$/],
  ["CAD加长蓝图，A1 + 1/4", "", "张", /^CAD加长蓝图，A1 \+ 1\/4$/],
  ["白图", "A2", "张", /^CAD白图，A2$/],
  ["晒蓝图", "A2", "张", /^CAD蓝图，A2$/],
  ["户内KT板", "60×90cm", "张", /^户内KT板$/],
  ["户内KT板", "", "平米", /^户内KT板$/],
  ["KT板", "80×120cm", "块", /^户[内外]KT板/],
  ["KT板双面", "", "块", /^户[内外]KT板.*双面/],
  ["户外写真布", "3×2米", "张", /^户外写真布$/],
  ["写真", "背胶", "平方米", /背胶$/],
  ["背胶写真", "60*90", "张", /^户[内外]背胶$/],
  ["车贴", "", "平米", /车贴$/],
  ["灯箱片", "", "平方米", /^灯箱片$/],
  ["灯布喷绘", "5×3米", "张", null],
  ["5mm雪弗板+户内背胶", "", "平米", /^5mm雪弗板\+户内背胶$/],
  ["雪弗板", "5mm", "块", /^5mm雪弗板/],
  ["胶装", "A4", "本", /^铜版纸装订|^封皮纸/],
  ["铁圈装订", "A4", "本", null],
  ["标书装订", "", "本", /装订/],
  ["硬皮精装，A4竖版", "", "本", /^硬皮精装，A4竖版$/],
  ["精装", "A4", "本", /^硬皮精装，A4/],
  ["扫描", "A4", "页", /^扫描，A4$/],
  ["A3扫描", "", "页", /^扫描，A3$/],
  ["扫描，A1", "", "张", /^扫描，A1$/],
  ["叠图", "A1", "张", /^叠图，A1$/],
  ["叠图，A1加长", "", "张", /^叠图，A1加长$/],
  ["名片", "", "盒", null],
  ["X展架", "80×180", "套", /^X展架（80cm\*180cm/],
  ["易拉宝", "80×200", "个", /^易拉宝（80cm\*200cm）$/],
  ["易拉宝（80cm*200cm）", "", "套", /^易拉宝（80cm\*200cm）$/],
  ["门型展架带内容", "", "套", /^门型展架（80cm\*180cm带内容）$/],
  ["锦旗", "70*110", "面", /^锦旗（70cm\*110cm）$/],
  ["条幅", "70cm", "米", /^条幅（70cm宽）$/],
  ["横幅", "10米", "条", /^条幅/],
  ["档案袋", "大", "个", /^牛皮纸档案袋（大）$/],
  ["牛皮纸档案盒（中）", "", "个", /^牛皮纸档案盒（中）$/],
  ["拉杆夹", "", "个", /^拉杆夹/],
  ["光盘刻录", "DVD", "张", /^刻盘（DVD）$/],
  ["不锈钢铜牌", "40×60", "块", /铜牌（40cm\*60cm）$/],
  ["宣传册", "A4", "本", null],
  ["海报", "A2", "张", null],
  ["不干胶标签", "5×8cm", "张", null],
  ["设计费", "", "项", null],
  ["U盘", "32G", "个", null],
  ["证件照", "2寸", "版", null],
  ["户外写真布", "双面", "平米", /^户外写真布，双面$/],
  ["户外KT板", "异形雕刻", "平米", /^户外KT板，异形雕刻$/],
  ["CAD蓝图，A1", "加长1/4", "张", /^CAD加长蓝图，A1 \+ 1\/4$/],
  ["CAD蓝图，A1加长1/2", "", "张", /^CAD加长蓝图，A1 \+ 1\/2$/],
  ["户内背胶裱KT板", "60×90", "块", /KT板/],
  ["户内背胶裱5mm雪弗板", "", "平米", /^5mm雪弗板\+户内背胶$/],
  ["扫描，A4", "A3", "张", /^扫描，A3$/],
  ["黑白打印，A4，单面，70g（普通纸）", "双面", "张", /^黑白打印，A4，双面，70g/],
  ["硬皮精装，A4竖版", "横版", "本", /^硬皮精装，A4横版$/],
  ["油画布", "UV", "平米", /^油画布（UV）$/],
  ["磨砂贴（喷绘）", "UV", "平米", /^磨砂贴（UV）$/],
  ["CAD蓝图", "A0", "张", /^CAD蓝图，A0$/],
  ["CAD蓝图", "A0加长", "张", /^CAD加长蓝图，A0/],
  ["旗帜", "2号", "面", /^旗帜（2号旗帜）$/],
  ["打印", "", "张", /打印/],
  ["装订", "", "本", /装订/],
  ["蓝图", "", "张", /蓝图/],
];

/**
 * Gives one of four results. A match that is not sure counts as chosen when it offers candidates
 * and as missed when it offers none; only a sure match can be found or wrong.
 */
function judge([name, spec, unit, right]: (typeof WORDINGS)[number]) {
  const { extract } = normalizeOrderExtract({ items: [{ name, spec, unit, qty: 2 }] });
  if (!extract) throw new Error("no extract");
  // One item goes in, so one match is expected; it is undefined if normalizing left the line out,
  // and the wording then counts as missed.
  const [match] = mapExtractToDraft({ extract, customers: [], products: catalog }).archive.items;
  const offered = match?.candidates.map((candidate) => candidate.name) ?? [];
  // Serves the failure report only; empty parts are left out, so 名片 with no spec reads "名片 盒".
  const wording = [name, spec, unit].filter(Boolean).join(" ");
  if (match?.status !== "matched") return { wording, result: offered.length > 0 ? "chosen" : "missed" };
  // A null pattern means that no product is right: the optional call gives undefined, so any sure
  // match for 名片 is reported as wrong, while leaving it to be chosen is fine.
  return { wording, result: right?.test(offered[0] ?? "") ? "found" : `wrong: ${offered[0]}` };
}

test("customers' own words find no wrong product in the built-in price list", () => {
  const judged = WORDINGS.map(judge);
  const count = (result: string) => judged.filter((each) => each.result === result).length;
  // The results must be spelled exactly as judge returns them, or a count silently stays 0.
  const [found, chosen, missed] = ["found", "chosen", "missed"].map(count);
  console.info(`${WORDINGS.length} wordings: ${found} found, ${chosen} to be chosen, ${missed} missed`);
  // Comparing the filtered list with an empty one, not its length with 0, makes a failure print
  // each wrong wording beside the product it got.
  expect(judged.filter(({ result }) => result.startsWith("wrong"))).toEqual([]);
  // What is sure today must not become a question.
  expect(found).toBeGreaterThanOrEqual(17);
});

test("the kind that a line names is offered first", () => {
  const { extract } = normalizeOrderExtract({
    items: [
      { name: "CAD蓝图", spec: "A0" },
      { name: "户外写真布", spec: "双面" },
    ],
  });
  if (!extract) throw new Error("no extract");
  const { items } = mapExtractToDraft({ extract, customers: [], products: catalog }).archive;
  // Looks at the order of the candidates and not at the status, so this also holds for a line that
  // is left to be chosen.
  expect(items.map(({ candidates }) => candidates[0]?.name)).toEqual(["CAD蓝图，A0", "户外写真布，双面"]);
});
