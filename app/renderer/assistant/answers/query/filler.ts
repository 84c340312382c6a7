// What people add to a question for politeness or by habit.

/** Says nothing about the records. Longer words first: of 有没有 nothing may stay. */
const PHRASES = new RegExp(
  [
    "帮我|给我|替我|麻烦|请问|我[要想]|知道|我们店?|咱们?店?|我店|本店|店里|全店|有没有|是不是|还有(?=多少|几)|还剩|到现在|到目前|至今",
    "一共|总共|合计|总计|总额|加总|统计|多少(?:元|钱|块钱?)?|[多几]少?[笔单张个家位条项次份]|有哪些|哪些|哪几",
    "列出来?|列一下|查一?下|查查|查询?|找一?下|找找|找|看一?下|看看|显示|所有的?|全部|各个?|每个?|明细|情况|一下|金额",
    "包含|含有|含(?!税|量)|现在|目前|到底|的话|在?(?:我们|咱们?|店里)这[里儿边]?|那边|这边|那儿|那里|都?有谁|[的了吗呢啊呀吧]",
  ].join("|"),
  "g",
);
const PARTICLES = /[都是有请还又钱款元块共得笔单张个家位条种]/g;

export const withoutFiller = (text: string) => text.replace(PHRASES, "").replace(PARTICLES, "");

/** The words of the text that may say something. */
export const wordsOf = (text: string) =>
  text
    .replace(PHRASES, " ")
    .split(/[^\p{L}\p{N}.×*-]+/u)
    .filter((word) => word.length > 1);
