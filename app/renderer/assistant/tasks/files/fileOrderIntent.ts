/*
 * Judges by fixed word patterns whether a question with files asks for an order, for a look at the
 * files, or for both. Checks that need no word lists come first: no files, a file that is neither
 * PDF nor picture, or a question that is only a request to look. After that, words for an order
 * without words of looking make an order, both together are ambiguous, and everything else is
 * analysis.
 */
import { readSentence } from "../../../core/reading/readSentence";
import { isOrderIntent } from "../../../extract/drafts/wishes";
import type { AttachmentKind } from "./attachments";

// Whether files that come with a question are an order to be taken, or something to look at.

export interface FileOrderIntent {
  intent: "order" | "ambiguous" | "analysis";
  /** 0 to 1. */
  confidence: number;
  reason: string;
  /** The words that speak for an order, and those that ask about the files. */
  orderSignals: string[];
  analysisSignals: string[];
}

const ORDER_SIGNALS = new RegExp(
  "开单|下单|照着开|按这个开|按文件开|照这个做|按这个做|按这个价|按这个图|开一张|做一张|制作|录入|录单|订单.{0,6}录|录.{0,6}订单|" +
    "打印|彩打|彩印|黑白|复印|装订|胶装|骑马钉|覆膜|过塑|写真|喷绘|蓝图|叠图|晒图|扫描|印刷|标书|名片|画册|不干胶|kt板|展板|海报|条幅|锦旗",
  "gi",
);
const ANALYSIS_SIGNALS = new RegExp(
  "帮我看看|帮我看一下|看看|看一下|读一下|读读|分析|总结|概括|归纳|识别一下|是什么|啥文件|什么文件|内容是什么|写了什么|讲了什么|核对|校对|" +
    "对比|比较|翻译|提取文字|里面有什么|有没有问题|有什么问题|检查|能不能|可以吗",
  "g",
);
/**
 * Has to cover the whole question, so "看看？" and an empty text match, while "看看能不能打印" goes on to
 * the signals.
 */
const BARE_LOOK =
  /^(?:帮我看看|帮我看一下|看看|看一下|分析一下|帮我分析|这是什么|啥东西|这个文件|这几个文件)?[。.!！?？\s]*$/;
/**
 * "A3 打印 2份" matches: a paper size, at most 24 characters, then a number with its unit.
 */
const SIZE_AND_QUANTITY = /(?:a[0-6]|b[0-5]|\d\s*(?:mm|cm|厘米|毫米)).{0,24}?\d\s*[份张本块个套页]/is;
const CAN_YOU = /(?:能|可以).{0,4}(?:打印|做|制作|开单|下单)吗/;

const MOST_SIGNALS = 6;
const PHRASE = "开单句式";
const SPECIFICATION = "规格 + 数量";

/**
 * matchAll throws for a pattern without the "g" flag. Repeated words are dropped before the cut,
 * so they take none of the six places.
 */
const collectSignals = (pattern: RegExp, text: string) =>
  [...new Set([...text.matchAll(pattern)].map(([word]) => word))].slice(0, MOST_SIGNALS);

/**
 * Asking "能打印吗" takes out just the bare words for printing and ordering; "装订" in the same question
 * remains a signal.
 */
function orderSignalsOf(question: string): string[] {
  const signals = collectSignals(ORDER_SIGNALS, question);
  if (isOrderIntent(readSentence(question))) signals.push(PHRASE);
  if (SIZE_AND_QUANTITY.test(question)) signals.push(SPECIFICATION);
  // "能打印吗" asks what the shop can do.
  return CAN_YOU.test(question) ? signals.filter((word) => !/^(?:打印|开单|下单)$/.test(word)) : signals;
}

const analysis = (reason: string, analysisSignals: string[] = []): FileOrderIntent => ({
  intent: "analysis",
  confidence: 0.8,
  reason,
  orderSignals: [],
  analysisSignals,
});

export function classifyFileOrderIntent(
  text: string,
  attachments: readonly { name: string; kind: AttachmentKind | "unknown" }[],
): FileOrderIntent {
  const question = text.trim();
  if (attachments.length === 0) return analysis("没有附件");
  // One file of another kind is enough to rule out an order for all of them.
  if (attachments.some(({ kind }) => kind !== "pdf" && kind !== "image")) {
    return analysis("表格 / Word / PSD / CAD 仍走原文件链路，不进入识图开单");
  }
  if (BARE_LOOK.test(question)) return analysis("没有明确的开单要求，先按看文件处理");

  const orderSignals = orderSignalsOf(question);
  const analysisSignals = collectSignals(ANALYSIS_SIGNALS, question);
  if (orderSignals.length === 0) {
    return analysis(
      analysisSignals.length > 0 ? "用户是在看文件 / 问问题，不是开单" : "没有明确开单信号",
      analysisSignals,
    );
  }
  if (analysisSignals.length > 0) {
    const reason = "同时出现开单和看文件两类说法，先按看文件处理";
    return { intent: "ambiguous", confidence: 0.55, reason, orderSignals, analysisSignals };
  }
  // PHRASE contains "开单" and so passes this test too. "装订" alone is less plain and gets 0.82.
  const isPlain = orderSignals.some((word) => /开单|下单|开一张|做一张/.test(word) || word === SPECIFICATION);
  return {
    intent: "order",
    confidence: isPlain ? 0.9 : 0.82,
    reason: `出现开单 / 制作信号：${orderSignals.slice(0, 3).join("、")}`,
    orderSignals,
    analysisSignals: [],
  };
}
