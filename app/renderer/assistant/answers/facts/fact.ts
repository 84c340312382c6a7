import { PAGE_TITLES, type PageKey } from "../../../core/pageTitles";
import type { Sentence } from "../../../core/reading/readSentence";
import { mayOpen, PAGE_CAPS } from "../../../parts/navigation";
import { replyWith } from "../aiAnswers";
import type { Asker, QueryData } from "../askOptions";
import type { AssistantReply } from "../assistantReply";
import { refusalOf } from "../permissionRefusal";
import type { Question } from "../query/question";

// A fact that a page tells in one line.

export interface Fact {
  question: Question;
  sentence: Sentence;
  data: QueryData;
  asker: Asker;
}

export type Tell = (fact: Fact) => AssistantReply | null;

/** The fact, for those who may open the page that shows it. */
export function tell(page: PageKey, answer: string, { can }: Asker): AssistantReply {
  const cap = PAGE_CAPS[page];
  if (cap && !mayOpen(page, can)) return replyWith(refusalOf(cap, PAGE_TITLES[page]));
  return replyWith(answer, { route: page });
}
