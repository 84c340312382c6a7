/*
 * Shows an editable estimate for a sign and lets the user carry it into a quote. The analysis
 * fills the inputs once; from then on each edit goes through change, and the price, the open
 * questions and the marks on lacking fields are derived again from the inputs. The analysis itself
 * stays as it was and still supplies the heading, the facts and the hints. The quote button opens
 * once the estimate has lines and reports nothing missing, and it passes the draft to onQuote.
 */
import { type ReactNode, useEffect, useMemo, useState } from "react";
import type { Product } from "../../../core/records/product";
import type { QuoteDraft } from "../../../extract/drafts/quoteDraft";
import { Button } from "../../../ui/Button";
import { Icon } from "../../../ui/icons/Icon";
import { NumberField } from "../../../ui/NumberField";
import { LabelOptions, SelectField } from "../../../ui/SelectField";
import { Tag } from "../../../ui/Tag";
import type { SignageAnalysis } from "../../answers/signRecords";
import { Slip } from "../../slips/Slip";
import { SignEstimateLines } from "./SignEstimateLines";
import { SignFacts } from "./SignFacts";
import { confidenceClass, confidenceLabel } from "./signConfidence";
import { estimateInputsFromAnalysis, estimateSignPrice, type SignEstimateInputs } from "./signEstimate";
import { clientQuestions, openSignQuestions, signQuoteDraft } from "./signQuote";
import type { ShopRegion } from "./signRegion";
import { LETTER_TECHNIQUE_LABELS, LIT_LABELS, PANEL_LABELS, SIGN_TYPE_LABELS } from "./signTables";
import "./signEstimate.css";

interface SignEstimateCardProps {
  analysis: SignageAnalysis;
  products: readonly Product[];
  region: ShopRegion | null;
  onQuote: (draft: QuoteDraft) => void;
}

/**
 * How long the copy button keeps its confirmation, in milliseconds.
 */
const COPIED_MS = 1800;

/**
 * The inputs that hold a number or null. Units differ: the letter height is in centimetres and the
 * other lengths are in metres, so 60 stands for letters of 0.6 m.
 */
type SizeName = "widthM" | "heightM" | "letterHeightCm" | "letterCount" | "installHeightM" | "lightboxAreaM2";

interface SizeField {
  name: SizeName;
  label: string;
  placeholder: string;
  decimals?: number;
  className?: string;
}

const SIZES: readonly SizeField[] = [
  { name: "widthM", label: "门头宽（米）", placeholder: "如 6" },
  { name: "heightM", label: "门头高（米）", placeholder: "如 1.2" },
  { name: "letterHeightCm", label: "字高（厘米）", placeholder: "如 60" },
  { name: "letterCount", label: "字数", placeholder: "如 9", decimals: 0 },
];
/**
 * Neither of these is among the needed sizes, so an empty one is not marked as lacking.
 */
const FURTHER_SIZES: readonly SizeField[] = [
  { name: "installHeightM", label: "离地高度（米）", placeholder: "如 3" },
  { name: "lightboxAreaM2", label: "灯箱面积（㎡）", placeholder: "不含灯箱留空", className: "whole" },
];
/** Without them there is no quote; those of the letters are asked for once their technique is known. */
const NEEDED: readonly SizeName[] = ["widthM", "heightM"];
const NEEDED_OF_LETTERS: readonly SizeName[] = ["letterHeightCm", "letterCount"];

/** What a sign like the one on the photograph costs, worked out anew with everything that the user fills in. */
export function SignEstimateCard({ analysis, products, region, onQuote }: SignEstimateCardProps) {
  // The initial value is worked out for the first render only. A later analysis passed to the same
  // mounted card would change the heading but leave these inputs, and with them what the user
  // typed, as they are.
  const [inputs, setInputs] = useState(() => estimateInputsFromAnalysis(analysis));
  // Merges into the latest state instead of the rendered one, so that two changes made before the
  // next render both survive.
  const change = (part: Partial<SignEstimateInputs>) => setInputs((old) => ({ ...old, ...part }));
  // Worked out again when the inputs, the product list or the region is a different object. Change
  // makes a new inputs object, which is what sets this off; altering the old one in place would
  // not.
  const estimate = useMemo(() => estimateSignPrice(inputs, products, region), [inputs, products, region]);
  const { lines, missing, notes } = estimate;
  const { confidence, isRendering, lightbox, signType, source, summary } = analysis;
  // Compares the analysis with the present inputs, so the list follows what the user fills in.
  const questions = openSignQuestions(analysis, inputs);
  // Decides which fields are marked, not whether the quote is open. With an unknown technique
  // these are width and height; choosing one adds letter height and letter count.
  const needed = inputs.technique === "unknown" ? NEEDED : [...NEEDED, ...NEEDED_OF_LETTERS];
  // Both halves count: an estimate can already list some lines while other details are still
  // missing. The table is shown then, but the button stays closed.
  const isReady = lines.length > 0 && missing.length === 0;

  // Null and zero stand for the same thing here. An unknown size is shown as 0, and a 0 that comes
  // back is stored as null, so the estimate does not meet a size of zero from this field. A needed
  // field without a value takes the class "lack" in place of its own.
  const sizeField = ({ name, className, ...field }: SizeField) => (
    <NumberField
      key={name}
      {...field}
      className={needed.includes(name) && !inputs[name] ? "lack" : className}
      allowNegative={false}
      value={inputs[name] ?? 0}
      onChange={(size) => change({ [name]: size > 0 ? size : null })}
    />
  );

  return (
    <Slip className="sign-estimate">
      <header className="slip-head wrap">
        <b>{`门头估价 · ${SIGN_TYPE_LABELS[signType]}`}</b>
        {confidence > 0 ? (
          <Tag tone={confidenceClass(confidence)}>
            {`${Math.round(confidence * 100)}% · ${confidenceLabel(confidence)}`}
          </Tag>
        ) : (
          <Tag>未识别</Tag>
        )}
        <CopyQuestions text={clientQuestions(analysis, inputs)} />
        {summary && <small>{summary}</small>}
      </header>
      {isRendering && (
        <Remark>这是效果图：材质、灯箱与安装条件只能按图推测。请补一张现场正面照，或让客户确认尺寸后再定稿。</Remark>
      )}
      {source === "local" ? (
        <p className="slip-note">视觉识别未开启，以下工艺需要你手动选择；价格仍按本店价目 + 行情区间计算。</p>
      ) : (
        <SignFacts analysis={analysis} />
      )}

      <div className="cells entry">
        {SIZES.map(sizeField)}
        <SelectField
          label="字工艺"
          className={inputs.technique === "unknown" ? "lack" : undefined}
          value={inputs.technique}
          onChange={(technique) => change({ technique })}
        >
          <LabelOptions labels={LETTER_TECHNIQUE_LABELS} />
        </SelectField>
        <SelectField label="发光" value={inputs.lit} onChange={(lit) => change({ lit })}>
          <LabelOptions labels={LIT_LABELS} />
        </SelectField>
        <SelectField label="底板" value={inputs.panel} onChange={(panel) => change({ panel })}>
          <LabelOptions labels={PANEL_LABELS} />
        </SelectField>
        {FURTHER_SIZES.map(sizeField)}
      </div>
      <div className="slip-part checks">
        <Check isOn={inputs.needsStructure} onChange={(needsStructure) => change({ needsStructure })}>
          含钢结构
        </Check>
        <Check isOn={inputs.needsCrane} onChange={(needsCrane) => change({ needsCrane })}>
          需要吊车 / 高空车
        </Check>
      </div>
      {lightbox.present && !inputs.lightboxAreaM2 && (
        <Remark>
          {`识别到独立灯箱${lightbox.type && `（${lightbox.type}）`}：在「灯箱面积」里填多少㎡后会计入报价。`}
        </Remark>
      )}
      {questions.length > 0 && <p>{`还需要确认：${questions.join(" ")}`}</p>}

      {lines.length > 0 ? (
        <SignEstimateLines estimate={estimate} />
      ) : (
        <p className="slip-note">补上门头宽 × 高后，这里会按本店价目逐项列出报价。</p>
      )}
      {notes.map((note) => (
        <p className="slip-note" key={note}>
          {note}
        </p>
      ))}
      {!isReady && (
        <p className="verdict bad">
          <Icon name="warn" size={14} />
          {missing.length > 0 ? `补全：${missing.join("、")}` : "补全尺寸后可带入"}
        </p>
      )}
      <div className="slip-foot">
        <Button kind="primary" disabled={!isReady} onClick={() => onQuote(signQuoteDraft(analysis, inputs, estimate))}>
          带入报价单
        </Button>
      </div>
    </Slip>
  );
}

const Remark = ({ children }: { children: ReactNode }) => (
  <p className="warn">
    <Icon name="warn" size={14} /> {children}
  </p>
);

interface CheckProps {
  isOn: boolean;
  onChange: (isOn: boolean) => void;
  children: ReactNode;
}

/**
 * Holds no state of its own: the tick shows what the card's inputs say and changes when they do.
 */
const Check = ({ isOn, onChange, children }: CheckProps) => (
  <label className="check">
    <input type="checkbox" checked={isOn} onChange={(event) => onChange(event.target.checked)} />
    {children}
  </label>
);

function CopyQuestions({ text }: { text: string }) {
  const [isCopied, setCopied] = useState(false);
  // Takes the confirmation back after 1.8 seconds. The cleanup stops the timer when the card goes
  // away first. Copying again while it is shown leaves the state at true, so the first timer runs
  // on and is not extended.
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setCopied(false), COPIED_MS);
    return () => clearTimeout(timer);
  }, [isCopied]);

  // The label changes once the clipboard has taken the text. A refusal is swallowed, and the
  // button then keeps its usual words.
  const copy = () =>
    navigator.clipboard.writeText(text).then(
      () => setCopied(true),
      () => {},
    );
  return (
    <Button small icon="copy" className="end" onClick={copy}>
      {isCopied ? "已复制" : "复制问客户的话"}
    </Button>
  );
}
