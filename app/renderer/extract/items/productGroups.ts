import { normalizeMatchText } from "../matching/matchText";

/** How a print shop's work is parted for production. */
export interface ProductGroup {
  key: string;
  code: string;
  label: string;
  /** Such work is made from a file of the customer's. */
  needsSource: boolean;
  defaultUnit: string;
  keywords: readonly string[];
  formTemplate: string;
}

const group = (
  key: string,
  code: string,
  label: string,
  needsSource: boolean,
  defaultUnit: string,
  keywords: string,
): ProductGroup => ({
  key,
  code,
  label,
  needsSource,
  defaultUnit,
  keywords: keywords.split(" "),
  formTemplate: key,
});

const OTHER = group("other", "60", "其他", false, "个", "u盘 档案袋 封标 封套 其他 实物");

export const PRODUCT_GROUPS: readonly ProductGroup[] = [
  group("color_print", "10", "彩色打印", true, "份", "彩色打印 彩色复印 彩印 彩打 彩页 彩色"),
  group("bw_print", "15", "黑白打印复印", true, "份", "黑白打印 黑白复印 文本打印 复印 黑白 打印"),
  group("engineering", "20", "工程图纸", true, "张", "工程图纸 工程图 晒图 蓝图 图纸"),
  group("photo", "25", "写真喷绘", true, "张", "写真 喷绘 海报 展板 相纸 背胶 kt板 雪弗板 裱板"),
  group("binding", "30", "文本装订", false, "本", "装订 胶装 骑马钉 铁圈 精装 封面"),
  group("ad", "35", "广告制作及销售", false, "项", "广告 门头 招牌 发光字 灯箱 标识 安装"),
  group("scan", "40", "扫描", true, "页", "扫描 扫描件 扫图"),
  group("offset", "45", "印刷", true, "张", "不干胶 名片 画册 宣传册 折页 标签 印刷 起印"),
  group("folding", "50", "叠图", true, "份", "叠图 折叠 手风琴 a4叠"),
  group("design", "55", "设计", false, "项", "设计 排版 改图 修图 设计费"),
  OTHER,
];

export const productGroupOf = (key: string): ProductGroup => PRODUCT_GROUPS.find((each) => each.key === key) ?? OTHER;

/** What a text counts for by its place; the first ones say more of the work than a name does. */
const PLACE_SCORES = [30, 20];

/** The group whose words are found in the texts: the longest word wins. */
export function classifyProductGroup({
  category = "",
  productCategory = "",
  name = "",
}: {
  category?: string;
  productCategory?: string;
  name?: string;
}): string {
  const texts = [category, productCategory, name].map(normalizeMatchText).filter(Boolean);
  let best = { key: OTHER.key, score: 0 };
  for (const { key, keywords } of PRODUCT_GROUPS) {
    if (key === OTHER.key) continue;
    for (const keyword of keywords.map(normalizeMatchText)) {
      for (const [place, text] of texts.entries()) {
        const score = keyword.length * 10 + (PLACE_SCORES[place] ?? 0);
        if (text.includes(keyword) && score > best.score) best = { key, score };
      }
    }
  }
  return best.key;
}
