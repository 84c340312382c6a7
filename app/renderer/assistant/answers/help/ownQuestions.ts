import { foldName } from "../../../core/basics/texts";
import type { Can } from "../../../core/figureRights";
import type { PageKey } from "../../../core/pageTitles";
import type { CapKey } from "../../../core/vocabulary";
import { mayOpen } from "../../../parts/navigation";
import type { ManualPage, ManualTask } from "./helpRecords";
import { PAGE_MANUAL } from "./pageManual";
import { HELP_QA } from "./questions.data";
import { findWay, plainly } from "./spokenWays";

// The questions that the help offers by itself. Those that ask how something is done ask for no record: whatever words
// they hold, the help answers them.

interface OwnTask {
  page: ManualPage;
  task: ManualTask;
}

const TASKS: ReadonlyMap<string, OwnTask> = new Map(
  PAGE_MANUAL.flatMap((page) => page.tasks.map((task) => [foldName(task.q), { page, task }] as const)),
);

/** The task of the manual that is asked for in its own words. */
export const findManualTask = (question: string) => TASKS.get(foldName(question));

/** 他多给了，退回去: word for word a question of the help, and about nobody. */
export const isHelpQuestion = (text: string) => HELP_QA.some(({ q }) => foldName(q) === foldName(text));

const ASKS_HOW = /怎么(?!样)|如何|在哪|哪个页面|为什么|能.*吗/;

interface HowTo {
  q: string;
  route?: PageKey;
  needs?: CapKey;
}

const HOW_TOS: ReadonlyMap<string, HowTo> = new Map(
  [...HELP_QA.filter(({ q }) => ASKS_HOW.test(q)), ...PAGE_MANUAL.flatMap(({ tasks }) => tasks)].map((howTo: HowTo) => [
    foldName(howTo.q),
    howTo,
  ]),
);

/** Whether the one who asks may do what the question wants to know; nothing for what is none of these questions. */
export function mayDoWhatIsAsked(question: string, can: Can): boolean | undefined {
  const howTo = HOW_TOS.get(foldName(question));
  return howTo && mayDo(howTo, can);
}

/** The same of a question in other words: 挂账怎么记. */
export function mayDoWhatIsMeant(question: string, can: Can): boolean {
  const howTo = HOW_TOS.get(foldName(findWay(plainly(question)) ?? ""));
  return howTo !== undefined && mayDo(howTo, can);
}

function mayDo(howTo: HowTo, can: Can): boolean {
  const { route, needs } = howTo;
  return (!route || mayOpen(route, can)) && (!needs || can(needs));
}
