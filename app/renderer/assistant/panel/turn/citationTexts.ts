import type { Citation } from "../../../cloud/ai/harnessAnswers";
import { labelOf } from "../../../core/vocabulary";

// What the chip of a source says.

const KINDS: Readonly<Record<string, string>> = { kb: "知识", field: "指标", tool: "文件" };

const CITATION_TYPE_LABELS: Readonly<Record<string, string>> = {
  kb: "知识",
  order: "单据",
  customer: "客户",
  product: "货品",
  quote: "报价",
  invoice: "开票",
  receivable: "应收",
  purchase: "进货",
  field: "指标",
  tool: "文件",
};

export const citationKindLabel = ({ kind, type }: Citation) =>
  labelOf(KINDS, kind, labelOf(CITATION_TYPE_LABELS, type, "来源"));

export const citationLabel = ({ label, title, ref, id }: Citation) => label || title || ref || id;

/** The label with the passage that the answer relies on. */
export const citationTitle = (citation: Citation) =>
  citationLabel(citation) + (citation.snippet ? `：${citation.snippet}` : "");
