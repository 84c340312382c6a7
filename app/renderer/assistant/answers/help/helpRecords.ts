import { PAGE_TITLES, type PageKey } from "../../../core/pageTitles";
import type { CapKey } from "../../../core/vocabulary";

// What the program knows of itself. Names of pages and controls inside a text stand in 「」, as the screen shows them.

/** A situation that users run into, most of them a refusal. */
export interface FaqEntry {
  id: string;
  title: string;
  /** What users type for it, and the code under which the service reports it. */
  keywords: readonly string[];
  answer: string;
  page?: PageKey;
  /** The button on that page to point at. */
  hint?: string;
  followups?: readonly string[];
}

/** A right that no staff account can be given. */
export const OWNERS_ONLY: CapKey = "manageSettings";

export interface ManualTask {
  q: string;
  steps: readonly string[];
  route: PageKey;
  hint?: string;
  /** What it takes besides the page being open to the user. */
  needs?: CapKey;
}

export interface ManualPage {
  route: PageKey;
  name: string;
  canDo: readonly string[];
  /** Labels of buttons and switches, as shown. */
  buttons: readonly string[];
  /** A label, or a label, "：" and what it means. */
  fields: readonly string[];
  tasks: readonly ManualTask[];
  /** Other words for the page and its matters. */
  synonyms: readonly string[];
  limits: readonly string[];
}

/** A matter that goes across pages. */
export interface HelpTopic {
  title: string;
  q: readonly string[];
  points: readonly string[];
  routes?: readonly PageKey[];
}

export interface HelpQuestion {
  q: string;
  a: string;
  route?: PageKey;
  hint?: string;
}

/** The entries of a text that has one on each line, or several parted by " | ". */
export const listed = (text: string) =>
  text
    .split(/\n| \| /)
    .map((entry) => entry.trim())
    .filter(Boolean);

/** Pages that show one record, each with the list that leads there: opened by themselves they have nothing to show. */
const ENTRANCES: Partial<Record<PageKey, PageKey>> = {
  receipt: "orders",
  quotePreview: "quotes",
  statement: "receivables",
};

/** Where to send somebody who wants to go to the page. */
export const entranceTo = (page: PageKey): PageKey => ENTRANCES[page] ?? page;

type WrittenTask = Omit<ManualTask, "steps" | "route"> & { steps: string; route?: PageKey };
type WrittenPage = Record<"canDo" | "buttons" | "fields" | "synonyms" | "limits", string> & {
  tasks: readonly WrittenTask[];
};

/** A page of the manual as it is written: lists as texts, and tasks that begin on the page itself. */
export const manualPage = (route: PageKey, page: WrittenPage): ManualPage => ({
  route,
  name: PAGE_TITLES[route],
  canDo: listed(page.canDo),
  buttons: listed(page.buttons),
  fields: listed(page.fields),
  tasks: page.tasks.map((task) => ({ route: entranceTo(route), ...task, steps: listed(task.steps) })),
  synonyms: listed(page.synonyms),
  limits: listed(page.limits),
});
