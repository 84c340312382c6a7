import type { PageKey } from "../../core/pageTitles";

// The questions that the panel offers, so that nobody stands before an empty box.

const DESKTOP_SUGGESTIONS = ["本月未结的单据", "今天收了多少钱", "记一笔买相纸500元", "做一张1.2米×2.4米KT板"];

/** For the service's tasks of several steps. */
const EXAMPLE_QUESTIONS = [
  "把 9 月的单据导出成 Excel",
  "哪些客户欠款超过 5000？把名单导出来",
  "给示例图文店开三张单：黑白打印 300 张、彩色打印 50 张、名片 2 盒",
  "上个月营业额和利润是多少？",
];

const CHIPS_SHOWN = 4;
const PAGE_QUESTIONS = 2;
const EXAMPLES_SHOWN = 2;

/** What the help can be asked: by page, and at large. */
export interface HelpQuestions {
  ofPage(page: PageKey): readonly string[];
  general: readonly string[];
}

interface Surroundings {
  page: PageKey;
  desktop: boolean;
  /** The service runs tasks. */
  hasTasks: boolean;
  /** Questions that an answer offers already. */
  offered: ReadonlySet<string>;
  /** Whether the user would get an answer. */
  isAnswered(question: string): boolean;
}

export function suggestionChips(help: HelpQuestions, surroundings: Surroundings): string[] {
  const { page, desktop, hasTasks, offered, isAnswered } = surroundings;
  const isNew = (question: string) => !offered.has(question);
  const ofPage = help.ofPage(page).filter(isAnswered).slice(0, PAGE_QUESTIONS);
  const usual = new Set([...ofPage, ...(desktop ? DESKTOP_SUGGESTIONS : []), ...help.general]);
  const chips = [...usual].filter(isAnswered).slice(0, CHIPS_SHOWN).filter(isNew);
  const examples = hasTasks ? EXAMPLE_QUESTIONS.filter(isAnswered).filter(isNew).slice(0, EXAMPLES_SHOWN) : [];
  return [...new Set([...examples, ...chips])].slice(0, CHIPS_SHOWN);
}

const DATA_QUESTION = /单据|流水|欠款|金额|导出|名单|营业额|收入|支出|利润|客户|货品|进货|报价|余额|对账/;

/** Its period or amount may have to be changed first: it goes into the input. */
export const isFilledInFirst = (question: string) => DATA_QUESTION.test(question);
