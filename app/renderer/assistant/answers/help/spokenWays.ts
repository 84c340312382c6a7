import { plainText } from "../../../core/reading/plainText";
import { ASKS_THE_WAY, BY_THE_WAY, MATTERS, type Matter, SPOKEN_WAYS } from "./spokenWays.data";

// The question of the help that people mean who ask in their own words.

/** The question without dialect and mistypes. */
export const plainly = (question: string) =>
  plainText(question)
    .replace(/咋个?/g, "怎么")
    .replace(/是?啥意思/g, "是什么意思");

/**
 * The question of the help that spoken words mean: 客户的钱怎么退. It is about all that they are about, or else about what is
 * asked and as little as possible of what leads to it; with `inPart` about most of it.
 */
export function findWay(question: string, inPart = false): string | undefined {
  if (!ASKS_THE_WAY.test(question)) return undefined;
  const clauses = question.split(/[,，。;；!！]/);
  const end = clauses.map((clause) => ASKS_THE_WAY.test(clause)).lastIndexOf(true) + 1;
  const parts = clauses.slice(0, end).map((_, place) => clauses.slice(end - 1 - place, end).join());
  const asked = mattersIn(parts[0] ?? "");
  const ways = [question, ...parts].map((part) => wayOf(part, asked));
  const near = inPart ? [parts[0] ?? "", question].map((part) => wayOf(part, asked, true)) : [];
  return [...ways, ...near].find((way) => way !== undefined);
}

const mattersIn = (text: string) => MATTERS.filter(([, words]) => words.test(text)).map(([matter]) => matter);

/** `asked` are the matters of the clause that asks: 单子存好了客户又要加东西，在哪里改 is about 改. */
function wayOf(question: string, asked: readonly Matter[], inPart = false): string | undefined {
  const named = mattersIn(question);
  const fitting = SPOKEN_WAYS.filter(([matters]) => matters.every((matter) => named.includes(matter)));
  const [best] = [...fitting].sort(([a], [b]) => weightOf(b, asked) - weightOf(a, asked));
  const isWhole = best && named.every((matter) => best[0].includes(matter) || BY_THE_WAY.includes(matter));
  return best && (inPart || isWhole) ? best[1] : undefined;
}

/** Whether it speaks of the matter, in whatever words: 存在我们这儿的钱 is 预存. */
export const isAbout = (matter: Matter, text: string) => mattersIn(text).includes(matter);

const SMALL =
  /[的了吗呢啊呀吧嘛我你他她它们这那个是有要想让给把在上下里外去到来和跟与一二两几就才还都也只再又先能会可以怎么样咋如何哪儿点开填写弄做办搞设改看查找出进过得着没不最好请问店客人户时候什多少月底天学生应该重新直接处理数据掉张钱\s\d?？a-z]/gi;

/** 怎么让单子不显示单价: more than the answer and the matters of the help, so that another one may be meant. */
export function saysMore(question: string, answer: string): boolean {
  const asked = question.split(/[,，。;；!！]/).filter((clause) => ASKS_THE_WAY.test(clause));
  const left = [...MATTERS.map(([, words]) => words), ASKS_THE_WAY].reduce(
    (text, words) => text.replace(new RegExp(words, "gi"), " "),
    asked.at(-1) ?? "",
  );
  const words = left.split(/\s+/).map((word) => word.replace(SMALL, ""));
  return words.some((word) => word.length > 1 && !answer.includes(word.slice(0, 2)));
}

/** Two matters tell more than one, and one that is asked for more than one that is told by the way. */
const weightOf = (matters: readonly Matter[], asked: readonly Matter[]) =>
  matters.reduce((sum, matter) => sum + (BY_THE_WAY.includes(matter) ? 1 : 3) * (asked.includes(matter) ? 1.5 : 1), 0);
