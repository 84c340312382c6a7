/*
 * Finds the best offline answer to a question about using the program. localHelpAnswer tries its
 * sources from exact to vague: a task of the manual in its own words, a spoken way that stands for
 * another question, small talk, the known questions, topics and situations, a near spoken way, and
 * at last the likeliest page. The first source that reaches its least score answers, so moving a
 * step or lowering a score changes what the later ones ever get to see. The searched tables are
 * built once, when the module loads.
 */
import type { PageKey } from "../../../core/pageTitles";
import { replyWith } from "../aiAnswers";
import type { AssistantReply } from "../assistantReply";
import { LOCAL_FAQ } from "./faq.data";
import { entranceTo, type FaqEntry, type HelpTopic, type ManualPage, type ManualTask } from "./helpRecords";
import { rankManualPages } from "./manualSearch";
import { findManualTask, isHelpQuestion } from "./ownQuestions";
import { HELP_QA } from "./questions.data";
import {
  bigramScore,
  faqBigramScore,
  findBest,
  namesAny,
  textBigrams,
  type WeightedField,
  weightedField,
} from "./scores";
import { findWay, plainly, saysMore } from "./spokenWays";
import { HELP_TOPICS } from "./topics.data";

// Answers how the program is used from what it knows of itself, without asking anybody.

/** Offered when nothing was found; each is a question of the help. */
const DEFAULT_HELP_FOLLOWUPS = ["客人赊账怎么记？", "收钱在哪登记？", "打一张工单", "货品几十种怎么一次录进去？"];

/**
 * Higher than the other least scores, because words like 怎么 count in full for these entries and a
 * named keyword adds its bonus.
 */
const LEAST_FAQ_SCORE = 2.1;
const KEYWORD_BONUS = 1.2;
/**
 * Three of five pairs found in the question, at weight 3, give 9 / 5 = 1.8. Pairs found just in
 * the answer give 1 at most and can never reach this.
 */
const LEAST_QUESTION_SCORE = 1.8;
const LEAST_TOPIC_SCORE = 1.8;
/**
 * Measured against a score with the bonuses of rankManualPages in it: a named word (1.2) is enough
 * by itself, the open page (0.6) is not.
 */
const LEAST_PAGE_SCORE = 1;
/**
 * Above the 1.2 that matching steps can give, so part of the task's question has to match as well.
 */
const LEAST_TASK_SCORE = 1.6;

/** An entry with its fields, folded once: the tables never change. */
const searched = <Entry>(entries: readonly Entry[], fieldsOf: (entry: Entry) => WeightedField[]) =>
  entries.map((entry) => ({ entry, fields: fieldsOf(entry) }));

const QUESTIONS = searched(HELP_QA, ({ q, a }) => [weightedField(3, q), weightedField(1, a)]);
const TOPICS = searched(HELP_TOPICS, ({ title, q }) => [weightedField(3, title), weightedField(3, ...q)]);
/**
 * The heaviest field that holds a pair counts alone: a pair in both title and answer gives 4, not
 * 5.
 */
const FAQ = searched(LOCAL_FAQ, ({ title, keywords, answer }) => [
  weightedField(4, title),
  weightedField(3, ...keywords),
  weightedField(1, answer),
]);

const numbered = (title: string, lines: readonly string[]) =>
  [`${title}：`, ...lines.map((line, index) => `${index + 1}. ${line}`)].join("\n");

/**
 * At most three, in the order of the table. `except` is compared letter by letter, so it has to be
 * the text of the table and not what somebody typed.
 */
const firstQuestions = (routes: readonly PageKey[], except = "") =>
  HELP_QA.filter(({ q, route }) => route && routes.includes(route) && q !== except)
    .slice(0, 3)
    .map(({ q }) => q);

/** Other questions about the same page. */
export const relatedHelpQuestions = (route: PageKey, question: string): string[] => firstQuestions([route], question);

const topicReply = ({ title, points, routes = [] }: HelpTopic) =>
  replyWith(numbered(title, points), { followups: firstQuestions(routes) });

/** The entry about a situation or a message that the user describes or pastes. */
export function searchLocalFaq(question: string): FaqEntry | undefined {
  const bigrams = textBigrams(question);
  // The bonus is added once, however many keywords are named.
  const scoreOf = ({ entry, fields }: (typeof FAQ)[number]) =>
    faqBigramScore(bigrams, fields) + (namesAny(question, entry.keywords) ? KEYWORD_BONUS : 0);
  return findBest(FAQ, scoreOf, LEAST_FAQ_SCORE)?.entry;
}

const faqReply = ({ title, answer, page, hint = "", followups = [] }: FaqEntry) =>
  replyWith(`${title}：\n${answer}`, { route: page ?? "", hint, followups: [...followups] });

/**
 * Without a task nothing is left out, since no question equals undefined.
 */
const otherTasks = ({ tasks }: ManualPage, task?: ManualTask) =>
  tasks
    .map(({ q }) => q)
    .filter((q) => q !== task?.q)
    .slice(0, 3);

/**
 * The route is that of the task, which need not be the page whose name heads the steps.
 */
const taskReply = (page: ManualPage, task: ManualTask) =>
  replyWith(numbered(`在「${page.name}」`, task.steps), {
    route: task.route,
    hint: task.hint ?? "",
    followups: otherTasks(page, task),
  });

/**
 * Goes from the page down to one of its tasks. When none fits well enough, the first four
 * abilities are listed instead and the reply carries `isLost`.
 */
function pageReply(page: ManualPage, bigrams: readonly string[]): AssistantReply {
  const { route, name, canDo, tasks } = page;
  const task = findBest(
    tasks,
    ({ q, steps }) => bigramScore(bigrams, [weightedField(3, q), weightedField(1.2, ...steps)]),
    LEAST_TASK_SCORE,
  );
  if (task) return taskReply(page, task);
  const followups = otherTasks(page);
  const abilities = canDo.slice(0, 4).map((line) => `· ${line}`);
  return replyWith([`「${name}」页可以做：`, ...abilities].join("\n"), {
    route: entranceTo(route),
    followups,
    isLost: true,
  });
}

type Searched<Entry> = readonly { entry: Entry; fields: readonly WeightedField[] }[];

const findFitting = <Entry>(entries: Searched<Entry>, bigrams: readonly string[], least: number) =>
  findBest(entries, ({ fields }) => bigramScore(bigrams, fields), least)?.entry;

/**
 * Anchored at both ends, so that a real question which merely begins with 谢谢 still goes on to the
 * help.
 */
const SMALL_TALK: readonly (readonly [said: RegExp, reply: string])[] = [
  [/^(?:你好|您好|在吗|在不在|哈喽|嗨|早上好|下午好|晚上好|早|hi|hello)$/i, "在的，要办什么直接说。"],
  [/^(?:谢谢[你啦了]?|多谢|辛苦了?|好的?谢谢)$/, "不客气，有事随时叫我。"],
  [/^(?:好|好的|行|可以|嗯+|哦+|ok|知道了|收到|明白|明白了)$/i, "好，有事随时叫我。"],
  [
    /^(?:你是谁|你叫(?:什么|啥)(?:名字)?|你(?:都|还)?[能会](?:做|干|帮我做)?(?:些|点)?(?:什么|啥)|晚安)$/,
    "我是店里的助手Wrenna：查账、报价、拟开单草稿、读文件和收款截图都行，也能告诉你软件怎么用。要写进账本的，都由你确认。",
  ],
];
const SMALL_TALK_FOLLOWUPS = ["今天收了多少钱", "本月未结的单据", "做一张1.2米×2.4米KT板"];

export const isSmallTalk = (question: string) => answerSmallTalk(question) !== undefined;

function answerSmallTalk(question: string): AssistantReply | undefined {
  // 谢谢啊！ loses its mark and then one closing particle, which leaves 谢谢 for the patterns.
  const said = question.replace(/[\s。！？!?，,~～]/g, "").replace(/[啊呀呢哦]$/, "");
  const reply = SMALL_TALK.find(([words]) => words.test(said))?.[1];
  return reply === undefined ? undefined : replyWith(reply, { followups: SMALL_TALK_FOLLOWUPS });
}

/** The answer to a question, a matter or a situation that the help knows as such; null when it knows none like it. */
export function answerKnownQuestion(typed: string): AssistantReply | null {
  const question = plainly(typed);
  // Figures alone are no question: 138… is not the 300 of some answer.
  if (!/\p{L}/u.test(question)) return null;
  const bigrams = textBigrams(question);
  // Scores of different tables are not compared: a question that fits here wins even over a topic
  // or situation that would score higher.
  const known = findFitting(QUESTIONS, bigrams, LEAST_QUESTION_SCORE);
  if (known) {
    const { q, a, route = "", hint = "" } = known;
    return replyWith(a, { route, hint, followups: route ? relatedHelpQuestions(route, q) : [] });
  }
  const topic = findFitting(TOPICS, bigrams, LEAST_TOPIC_SCORE);
  if (topic) return topicReply(topic);
  const situation = searchLocalFaq(question);
  return situation ? faqReply(situation) : null;
}

/** The best answer of the help; `openPage` is where the user is. */
export function localHelpAnswer(typed: string, openPage: PageKey | ""): AssistantReply {
  const question = plainly(typed);
  const own = findManualTask(question);
  if (own) return taskReply(own.page, own.task);
  // Answers the question that was meant by calling localHelpAnswer again, and puts that question
  // above the answer.
  const asked = (way: string, isNear = false) => {
    const reply = localHelpAnswer(way, openPage);
    // Whoever asked in other words sees which question is answered.
    const lead = isNear || saysMore(question, way + reply.answer) ? "没有完全一样的说明，最接近的是：" : "";
    return { ...reply, answer: `${lead}${way}\n${reply.answer}`, ...(isNear && { isLost: true as const }) };
  };
  // A question in the help's own words must not be reread as a different one, so both searches for
  // spoken ways are skipped.
  const isOwn = isHelpQuestion(question);
  const way = isOwn ? undefined : findWay(question);
  // A way equal to the question would call this function with the same text again and again.
  if (way && way !== question) return asked(way);
  const known = answerSmallTalk(question) ?? answerKnownQuestion(question);
  if (known) return known;
  // Comes after the tables because a near way may pass over a matter that the question names.
  const near = isOwn ? undefined : findWay(question, true);
  if (near && near !== question) return asked(near, true);
  // The open page tips the balance just here, once nothing more definite was found.
  const [best] = rankManualPages(question, openPage);
  if (best && best.score >= LEAST_PAGE_SCORE) return pageReply(best.page, textBigrams(question));
  return replyWith("这个问题我暂时没查到。你可以换个说法，或者问我这些：", {
    followups: DEFAULT_HELP_FOLLOWUPS,
    isLost: true,
  });
}
