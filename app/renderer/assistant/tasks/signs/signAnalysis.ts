/*
 * Turns the service's loosely typed answer into a complete SignageAnalysis, so that the card and
 * the estimate need not check it again. Unknown codes become "unknown", unusable sizes null and
 * absent confidences 0. The empty analysis is the same reading of an empty answer with its own
 * questions, summary and source, so both share one shape.
 */
import type { AiAnswer } from "../../../cloud/ai/aiOperations";
import { asListOf, asNumber, asObject, asOneOf, asText, asTexts } from "../../../core/basics/values";
import type { SignageAnalysis } from "../../answers/signRecords";
import { LETTER_TECHNIQUE_LABELS, LIT_LABELS, PANEL_LABELS, SIGN_QUESTIONS, SIGN_TYPE_LABELS } from "./signTables";

/**
 * The label tables serve as the lists of permitted codes: a key added to one of them is accepted
 * here and has its label at once.
 */
const keysOf = <Key extends string>(labels: Readonly<Record<Key, string>>) => Object.keys(labels) as Key[];
const SIGN_TYPES = keysOf(SIGN_TYPE_LABELS);
const PANELS = keysOf(PANEL_LABELS);
const TECHNIQUES = keysOf(LETTER_TECHNIQUE_LABELS);
const LIGHTINGS = keysOf(LIT_LABELS);

/** A size or a number of letters. */
function asSize(value: unknown): number | null {
  // Zero and negative numbers count as not known, so a size is either null or above zero.
  const size = asNumber(value) ?? 0;
  return size > 0 ? size : null;
}

/**
 * Holds the value between 0 and 1: 1.4 becomes 1, and a missing one becomes 0.
 */
const asConfidence = (value: unknown) => Math.min(1, Math.max(0, asNumber(value) ?? 0));

/** The service's view of a sign; whatever it left out or made up is not known. */
export function readSignAnalysis(answer: AiAnswer): SignageAnalysis {
  // Each part is read through asObject first, as an answer may lack whole parts; the empty
  // analysis passes none at all.
  const [panel, letters, lightbox] = [asObject(answer.panel), asObject(answer.letters), asObject(answer.lightbox)];
  const [installation, measurements] = [asObject(answer.installation), asObject(answer.measurements)];
  return {
    isRendering: answer.isRendering === true,
    signType: asOneOf(answer.signType, SIGN_TYPES) ?? "unknown",
    panel: { material: asOneOf(panel.material, PANELS) ?? "unknown", confidence: asConfidence(panel.confidence) },
    letters: {
      technique: asOneOf(letters.technique, TECHNIQUES) ?? "unknown",
      lit: asOneOf(letters.lit, LIGHTINGS) ?? "unknown",
      count: asSize(letters.count),
      chineseCount: asSize(letters.chineseCount),
      latinCount: asSize(letters.latinCount),
      heightCm: asSize(letters.heightCm),
      color: asText(letters.color),
      confidence: asConfidence(letters.confidence),
    },
    lightbox: {
      present: lightbox.present === true,
      type: asText(lightbox.type),
      confidence: asConfidence(lightbox.confidence),
    },
    installation: {
      heightM: asSize(installation.heightM),
      needsCrane: typeof installation.needsCrane === "boolean" ? installation.needsCrane : null,
      method: asText(installation.method) || "unknown",
      confidence: asConfidence(installation.confidence),
    },
    measurements: {
      widthM: asSize(measurements.widthM),
      heightM: asSize(measurements.heightM),
      letterHeightCm: asSize(measurements.letterHeightCm),
    },
    questions: asListOf(answer.questions, (entry) => {
      const { id, text, options } = asObject(entry);
      // A question without text yields null. One without an id takes its text as the id, so it can
      // still be told apart.
      return asText(text) ? { id: asText(id) || asText(text), text: asText(text), options: asTexts(options) } : null;
    }),
    summary: asText(answer.summary).trim(),
    confidence: asConfidence(answer.confidence),
    source: answer.source === "cache" ? "cache" : "ai",
  };
}

/** Nothing is known yet: the user tells all of it. */
export const emptySignAnalysis = (): SignageAnalysis => ({
  ...readSignAnalysis({}),
  questions: SIGN_QUESTIONS.slice(0, 4),
  summary: "视觉识别未开启：先补尺寸与工艺，仍可按行情区间估价",
  source: "local",
});
