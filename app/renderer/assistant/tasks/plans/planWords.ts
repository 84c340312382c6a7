import { withoutBlanks } from "../../../core/basics/texts";
// The words by which a request to open, filter or point at something is told from a question. Each is looked for in
// the text without its blanks.

export const FILTER_VERB_PATTERN = /筛选|过滤|只看|列出|查看|查一下|看看|找出|查找|调出|调取/;

/** 去年, 过去, 导进去 and 去掉 ask for no way. */
export const NAVIGATE_VERB_PATTERN = /(?<![过进出回上下])去(?![年掉哪])|打开|进入|跳到|切到|转到|看一下|看看|查看/;

export const LOCATE_VERB_PATTERN = /定位|高亮|指出|指给我看|指一下|标出|找到|带我看|(?<!现)在哪|哪儿/;

const UI_ACTION_VERB_PATTERN = new RegExp(
  [
    "打开|进入|跳到|跳去|切到|切去|换到|转到|回到|带我|看一下|看下|看看|想看|要看|瞧瞧|查看",
    "筛选|过滤|只看|列出|找出|查找|查一下|定位|高亮|指出|标出|指给|指一下|给我看|给我找",
    "调出|筛一下|筛一筛|圈出来|(?<!现)在哪|哪儿",
  ].join("|"),
);

/** Asks how or why, not for a page. */
const UI_PLAN_QUESTION_PATTERN = /怎么|如何|为什么|为啥|是什么|啥意思|能不能|可不可以|教程/;

const FIGURE_PATTERN = /多少|几[笔单张家天号]|余额|谁|哪[些天个家位单一几]|什么时候|总[支收额数花]|总共|一共|合计/;

export const MAX_REQUEST_LENGTH = 60;

/** Asks for figures, which no page has to be opened for. */
export const asksForFigures = (text: string) => FIGURE_PATTERN.test(text) && !LOCATE_VERB_PATTERN.test(text);

/** Whether it is worth asking the service for a plan that only opens, filters or points at something. */
export function isUiPlanRequest(question: string): boolean {
  const text = withoutBlanks(question);
  if (!text || text.length > MAX_REQUEST_LENGTH) return false;
  return !UI_PLAN_QUESTION_PATTERN.test(text) && !asksForFigures(text) && UI_ACTION_VERB_PATTERN.test(text);
}

type Words = readonly (readonly [RegExp, string])[];

const firstMatch = (words: Words) => (text: string) => words.find(([pattern]) => pattern.test(text))?.[1] ?? "";

export const orderStatusFromText = firstMatch([
  [/待审/, "pending"],
  [/部分结清/, "partial"],
  [/已结/, "paid"],
  [/未结|挂账|欠款/, "unpaid"],
]);

export const invoiceStatusFromText = firstMatch([
  [/待开票/, "pending"],
  [/已开票/, "issued"],
  [/不需开票|不用开票/, "none"],
]);
