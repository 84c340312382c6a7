import type { QuoteDraft } from "../../../extract/drafts/quoteDraft";
import type { SignageAnalysis } from "../../answers/signRecords";
import type { SignEstimate, SignEstimateInputs } from "./signEstimate";
import { PANEL_LABELS, SIGN_TYPE_LABELS } from "./signTables";

// What becomes of an estimate: a quote, or what the customer has to be asked first.

const NOTE_LENGTH = 400;

/** The kind of sign as the customer reads it: the panel that was chosen goes before the one on the photograph. */
function signName({ signType, panel }: SignageAnalysis, chosen: SignEstimateInputs["panel"]): string {
  if (chosen !== panel.material && chosen !== "unknown") return `${PANEL_LABELS[chosen]}门头`;
  return signType === "unknown" ? "" : SIGN_TYPE_LABELS[signType];
}

export const signQuoteDraft = (
  analysis: SignageAnalysis,
  inputs: SignEstimateInputs,
  { lines, suggested, notes }: SignEstimate,
): QuoteDraft => ({
  title: ["门头制作报价", signName(analysis, inputs.panel)].filter(Boolean).join(" · "),
  customerName: "",
  items: lines.map(({ productId, name, spec, unit, qty, price, amount }) => {
    return { productId, group: "门头制作", name, spec, unit, qty, price, amount };
  }),
  total: suggested,
  overBudget: false,
  note: [analysis.summary, ...notes].filter(Boolean).join("；").slice(0, NOTE_LENGTH),
  source: analysis.source,
});

type Answered = keyof Pick<
  SignEstimateInputs,
  "widthM" | "heightM" | "letterHeightCm" | "letterCount" | "lit" | "panel" | "installHeightM"
>;

/** The field of the card that answers a question of the reading. */
const ANSWERS: Readonly<Record<string, Answered>> = {
  width: "widthM",
  height: "heightM",
  letterHeight: "letterHeightCm",
  letterCount: "letterCount",
  lit: "lit",
  panel: "panel",
  installHeight: "installHeightM",
};

const isOpen = (inputs: SignEstimateInputs, id: string) => {
  const field = Object.hasOwn(ANSWERS, id) && ANSWERS[id];
  return !field || inputs[field] === null || inputs[field] === "unknown";
};

/** What the card still asks: each question once, and only until its field is filled in. */
export function openSignQuestions({ questions }: SignageAnalysis, inputs: SignEstimateInputs): string[] {
  const sizes = [
    { id: "width", text: "门头总宽多少米？" },
    { id: "height", text: "门头高度多少米？" },
  ];
  const byId = new Map<string, string>();
  for (const { id, text } of [...questions, ...sizes]) {
    if (!byId.has(id) && isOpen(inputs, id)) byId.set(id, text);
  }
  return [...byId.values()];
}

/** A message to the customer with everything that the estimate lacks. */
export function clientQuestions({ isRendering }: SignageAnalysis, inputs: SignEstimateInputs): string {
  const { widthM, heightM, technique, letterHeightCm, letterCount, lit, installHeightM } = inputs;
  const isKnown = technique !== "unknown";
  const asked: [boolean, string][] = [
    [!widthM, "1. 门头总宽多少米？"],
    [!heightM, "2. 门头高度多少米？"],
    [!isKnown, "3. 字想做哪种工艺（吸塑 / 平面发光 / 不锈钢 / 迷你字…）？"],
    [isKnown && !letterHeightCm, "4. 主字高度多少厘米？"],
    [isKnown && !letterCount, "5. 主招牌一共多少个字？"],
    [lit === "unknown", "6. 字要不要发光？正面发光还是背发光？"],
    [!isRendering && !installHeightM, "7. 门头离地多高？需不需要吊车？"],
  ];
  return [
    "你好，按门头照片先做个初估，还需要确认几项：",
    ...asked.filter(([isAsked]) => isAsked).map(([, question]) => question),
    "方便的话再发一张现场正面照，报价会更准。",
  ].join("\n");
}
