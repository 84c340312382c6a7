import { formatMoney } from "../../../core/basics/numbers";
import { readNumeral } from "../../../core/basics/numerals";
import type { Product } from "../../../core/records/product";
import { replyWith } from "../../answers/aiAnswers";
import type { AssistantReply } from "../../answers/assistantReply";
import type { LetterTechnique, SignageAnalysis } from "../../answers/signRecords";
import { estimateInputsFromAnalysis, estimateSignPrice } from "./signEstimate";
import { LETTER_TECHNIQUE_LABELS } from "./signTables";

// What is said about a sign after its estimate: its sizes, and which letters would be cheaper.

interface SignSizes {
  widthM?: number;
  heightM?: number;
  letterHeightCm?: number;
  letterCount?: number;
  installHeightM?: number;
}

const FIGURE = String.raw`(?:大约|大概|约|是|有|为|共)*\s*(\d+(?:\.\d+)?)\s*`;
const METRES = `(米|厘米|公分|cm|m)?`;
const sized = (label: string) => new RegExp(`${label}度?${FIGURE}${METRES}`, "i");

/** In the order in which they are taken out of the sentence: 字高 and 离地高 before the height of the sign. */
const SIZES: readonly { name: keyof SignSizes; pattern: RegExp; perMetre: number; usual: string }[] = [
  { name: "letterHeightCm", pattern: sized("字高"), perMetre: 100, usual: "厘米" },
  { name: "installHeightM", pattern: sized("离地(?:面)?高?"), perMetre: 1, usual: "米" },
  { name: "widthM", pattern: sized("[宽长]"), perMetre: 1, usual: "米" },
  { name: "heightM", pattern: sized("高"), perMetre: 1, usual: "米" },
];
const LETTER_COUNT = /([\d一二两三四五六七八九十]+)\s*个(?:大|汉)?字/;
/** What may stand around the sizes. With anything else the sentence is about something else. */
const AROUND = /门头|招牌|店招|一共|总共|主字|左右|多少钱|大约|[总共约的是，,。、；;？?\s]/g;

/** The sizes of a sentence that tells nothing else. */
export function readSignSizes(sentence: string): SignSizes | null {
  const sizes: SignSizes = {};
  let rest = sentence;
  for (const { name, pattern, perMetre, usual } of SIZES) {
    rest = rest.replace(pattern, (_, figure: string, unit: string = usual) => {
      const metres = /^(?:米|m)$/i.test(unit) ? Number(figure) : Number(figure) / 100;
      if (metres > 0) sizes[name] = Number((metres * perMetre).toFixed(4));
      return "";
    });
  }
  rest = rest.replace(LETTER_COUNT, (_, figure: string) => {
    const count = readNumeral(figure);
    if (count) sizes.letterCount = count;
    return "";
  });
  return Object.keys(sizes).length > 0 && rest.replace(AROUND, "") === "" ? sizes : null;
}

function withSizes(signage: SignageAnalysis, sizes: SignSizes): SignageAnalysis {
  const { measurements, letters, installation } = signage;
  const { widthM, heightM, letterHeightCm, letterCount, installHeightM } = sizes;
  return {
    ...signage,
    measurements: {
      widthM: widthM ?? measurements.widthM,
      heightM: heightM ?? measurements.heightM,
      letterHeightCm: letterHeightCm ?? measurements.letterHeightCm,
    },
    letters: { ...letters, count: letterCount ?? letters.count },
    installation: { ...installation, heightM: installHeightM ?? installation.heightM },
  };
}

const WANTS_CHEAPER = /(?:什么|哪种|哪个|哪一种|啥)(?:发光)?(?:字|工艺).{0,4}(?:便宜|省钱|划算)/;
const [USUAL_COUNT, USUAL_HEIGHT_CM] = [9, 60];

/** Every kind of letters for this sign, the cheapest first. */
function compareLetters(signage: SignageAnalysis, products: readonly Product[]): string {
  const known = estimateInputsFromAnalysis(signage);
  const letterCount = known.letterCount ?? USUAL_COUNT;
  const letterHeightCm = known.letterHeightCm ?? USUAL_HEIGHT_CM;
  const techniques = Object.keys(LETTER_TECHNIQUE_LABELS) as LetterTechnique[];
  const prices = techniques
    .filter((technique) => technique !== "other" && technique !== "unknown")
    .flatMap((technique) =>
      estimateSignPrice({ ...known, letterCount, letterHeightCm, technique, lit: "unknown" }, products).lines.filter(
        ({ key }) => key === "letters",
      ),
    )
    .sort((a, b) => a.amount - b.amount);
  return [
    `按 ${letterCount} 个字、字高 ${letterHeightCm} 厘米，只算字（不含底板与安装），从便宜到贵：`,
    ...prices.map(({ name, source, amountLow, amountHigh }) =>
      source === "product"
        ? `· ${name}：¥${formatMoney(amountLow)}（本店价）`
        : `· ${name}：¥${formatMoney(amountLow, 0)} ~ ¥${formatMoney(amountHigh, 0)}（行情参考）`,
    ),
    "要换工艺，在估价卡的「字工艺」里选，总价会跟着变。",
  ].join("\n");
}

/** The answer to what is said about the sign that was estimated last; null when it is about something else. */
export function followUpSign(
  question: string,
  signage: SignageAnalysis,
  products: readonly Product[],
): AssistantReply | null {
  if (WANTS_CHEAPER.test(question)) return replyWith(compareLetters(signage, products));
  const sizes = readSignSizes(question);
  if (!sizes) return null;
  const sized = withSizes(signage, sizes);
  const { missing } = estimateSignPrice(estimateInputsFromAnalysis(sized), products);
  const next =
    missing.length > 0 ? `还差${missing.join("、")}，在卡片里补上就能报价。` : "下方就是按这些尺寸算出的范围。";
  return replyWith(`尺寸已填进新的估价卡。${next}`, { signage: sized });
}
