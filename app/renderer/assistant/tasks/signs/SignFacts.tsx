/*
 * Turns the analysis of a photograph into a short list of facts, with codes replaced by their
 * labels and gaps by words such as 待确认. SignFacts chooses the text and decides whether a
 * confidence is worth showing; Fact then draws it and marks the doubtful ones.
 */
import type { ReactNode } from "react";
import type { SignageAnalysis } from "../../answers/signRecords";
import { confidenceClass, confidenceLabel } from "./signConfidence";
import { LETTER_TECHNIQUE_LABELS, LIT_LABELS, PANEL_LABELS } from "./signTables";

/** What was seen on the photograph. */
export function SignFacts({ analysis }: { analysis: SignageAnalysis }) {
  const { panel, letters, lightbox, installation } = analysis;
  // A count of 9 with the colour 白 gives "9 · 白". Without either it gives "待确认", as an empty
  // colour is filtered out.
  const count = [letters.count ?? "待确认", letters.color].filter(Boolean).join(" · ");
  return (
    <dl className="cells">
      <Fact name="底板" confidence={panel.material === "unknown" ? undefined : panel.confidence}>
        {PANEL_LABELS[panel.material]}
      </Fact>
      <Fact name="字工艺" confidence={letters.technique === "unknown" ? undefined : letters.confidence}>
        {LETTER_TECHNIQUE_LABELS[letters.technique]}
      </Fact>
      <Fact name="发光">{LIT_LABELS[letters.lit]}</Fact>
      <Fact name="字数">{count}</Fact>
      <Fact name="灯箱">{lightbox.type || (lightbox.present ? "有" : "无")}</Fact>
      <Fact name="安装">{installation.method === "unknown" ? "待确认" : installation.method}</Fact>
    </dl>
  );
}

interface FactProps {
  name: string;
  /** Only of what was made out. */
  confidence?: number;
  children: ReactNode;
}

/**
 * Compares with undefined and not for truth, so a confidence of 0 is still labelled.
 */
const Fact = ({ name, confidence, children }: FactProps) => (
  <div className={confidence !== undefined && confidenceClass(confidence) !== "ok" ? "field doubt" : "field"}>
    <dt>{name}</dt>
    <dd>
      {children}
      {confidence !== undefined && <span className={confidenceClass(confidence)}>{confidenceLabel(confidence)}</span>}
    </dd>
  </div>
);
