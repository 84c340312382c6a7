/*
 * Lays out the estimate card in two columns of different width, so that the same four readings can
 * be compared: a photograph, a rendering, an answer without members and an empty analysis. The
 * readings are built once, while the module loads, and both columns share them. Shop products and
 * a region go only to chosen cards, which leaves the others to show the card without them.
 */
import { product } from "../../../core/records/samples/product";
import { SignEstimateCard } from "./SignEstimateCard";
import { emptySignAnalysis, readSignAnalysis } from "./signAnalysis";
import { parseShopRegion } from "./signRegion";

export const title = "门头估价";

const PHOTO = readSignAnalysis({
  signType: "aluminum_panel",
  panel: { material: "aluminum_panel", confidence: 0.8 },
  letters: { technique: "stainless", lit: "none", count: 9, heightCm: 60, color: "白色", confidence: 0.5 },
  installation: { heightM: 2, method: "墙面固定" },
  measurements: { widthM: 6, heightM: 1.2 },
  summary: "红底白字，九个不锈钢字，离地约两米",
  confidence: 0.62,
});
/**
 * Has no measurements, and its second question carries no id.
 */
const RENDERING = readSignAnalysis({
  isRendering: true,
  signType: "soft_film_lightbox",
  panel: { material: "soft_film", confidence: 0.3 },
  letters: { technique: "acrylic_unlit", lit: "back", count: 12, heightCm: 45, confidence: 0.75 },
  lightbox: { present: true, type: "侧面软膜灯箱" },
  installation: { heightM: 4.5, needsCrane: true },
  questions: [{ id: "width", text: "门头总宽大约多少米？" }, { text: "旧门头要不要一起拆？" }],
  summary: "两层楼高的转角门头效果图，米白底、深棕色立体字，右侧另有一个竖向软膜灯箱，字下方有一行英文小字",
  confidence: 0.35,
});
/**
 * One price is by area and the other by piece, the two ways in which a shop may price its parts.
 */
const PRODUCTS = [
  product({ id: "panel", name: "铝塑板门头", unit: "平方米", price: 220 }),
  product({ id: "letters", name: "不锈钢字", unit: "个", price: 95 }),
];
const REGION = parseShopRegion("广东省广州市天河区");

/**
 * The products reach only the photograph in the wide column, so the narrow one shows the same sign
 * at the usual prices. The region goes to the rendering in both.
 */
export const Section = () => (
  <div className="row" style={{ alignItems: "flex-start" }}>
    {[370, 490].map((width) => (
      <div key={width} className="stack" style={{ width }}>
        {[PHOTO, RENDERING, readSignAnalysis({}), emptySignAnalysis()].map((analysis, place) => (
          <SignEstimateCard
            key={place}
            analysis={analysis}
            products={place === 0 && width === 490 ? PRODUCTS : []}
            region={place === 1 ? REGION : null}
            onQuote={() => {}}
          />
        ))}
      </div>
    ))}
  </div>
);
