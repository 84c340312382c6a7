import { CloudError } from "../cloud/cloudError";
import { isAbortError } from "../core/basics/abort";
import { reasonOf } from "../documents/read/reasonOf";
import type { ExtractFailure, ExtractFailureCode } from "./extractResult";
import type { FileRoute } from "./fileRoute";

// Why a file was not read, and what the user can do instead.

const cancelledFailure: ExtractFailure = {
  code: "cancelled",
  message: "已取消识别。",
  guidance: "已完成的文件结果会保留；可以只重试失败或已取消的文件。",
};

type Refusal = [applies: (error: CloudError) => boolean, code: ExtractFailureCode, message: string, guidance: string];

const CLOUD_FAILURES: readonly Refusal[] = [
  [
    ({ code }) => code === "local_mode",
    "ai_unavailable",
    "本地版不联网，识图开单不可用。",
    "请手工开单，或改用联网版。",
  ],
  [
    ({ code }) => code === "order_extract_disabled",
    "not_enabled",
    "识图开单还没有在服务端开启。",
    "请手工开单；等店主开启后再试。",
  ],
  [
    ({ code }) => code === "vision_disabled",
    "vision_unavailable",
    "看图识别未开启（服务端没有配置视觉模型）。",
    "请手工开单，或把单据里的文字直接粘贴到助手。",
  ],
  [({ status }) => status === 429, "throttled", "今天的助手额度用完了，无法再识别。", "请手工开单，或明天再试。"],
  [({ isNetwork }) => isNetwork, "ai_unavailable", "连不上服务器，无法识别。", "请检查网络后重试，或手工开单。"],
  [
    ({ status }) => status === 502 || status === 503,
    "ai_unavailable",
    "助手暂时不可用，无法识别。",
    "请稍后重试，或手工开单。",
  ],
];

export function mapCloudFailure(error: CloudError): ExtractFailure {
  if (error.code === "cancelled") return cancelledFailure;
  const known = CLOUD_FAILURES.find(([applies]) => applies(error));
  if (!known) {
    return { code: "ai_unavailable", message: `识别失败：${error.message || "未知原因"}`, guidance: "请手工开单。" };
  }
  const [, code, message, guidance] = known;
  return { code, message, guidance };
}

/** Whatever was thrown on the way. */
export function mapExtractError(error: unknown): ExtractFailure {
  if (isAbortError(error)) return cancelledFailure;
  if (error instanceof CloudError) return mapCloudFailure(error);
  return { code: "parse_failed", message: `文件读取失败：${reasonOf(error)}`, guidance: "请换一份文件，或手工开单。" };
}

const OTHER_KINDS: Partial<Record<FileRoute["kind"], [message: string, guidance: string]>> = {
  word: ["识图开单暂不支持 Word。", "请把文件导出为 PDF 或截图后再试，也可以手工开单。"],
  psd: ["识图开单暂不支持 PSD。", "请把文件导出为 PDF 或截图后再试，也可以手工开单。"],
  dwg: ["识图开单暂不支持 DWG / DXF。", "请先在 CAD 里导出 PDF 或截图。"],
  sheet: ["识图开单不处理表格文件。", "表格请走旧账导入，或在开单页手工填写。"],
};

/** For a file that no order is read out of, whether it was refused or has another way. */
export function mapRouteFailure({ kind, failure, guidance }: FileRoute): ExtractFailure {
  if (failure?.code === "oversize") {
    const hint = guidance ?? "请拆分/压缩后重试，或只发关键页，也可以手工开单。";
    return { code: "oversize", message: failure.message, guidance: hint };
  }
  const [message, hint] = OTHER_KINDS[kind] ?? [
    failure?.message ?? "这个文件不能识别。",
    guidance ?? "请换用 PDF / JPG / PNG 再试，或手工开单。",
  ];
  return { code: "unsupported", message, guidance: hint };
}
