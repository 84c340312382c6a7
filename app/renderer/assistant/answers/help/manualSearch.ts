import { COLLOQUIAL_WORDS } from "./colloquialWords.data";
import type { ManualPage, ManualTask } from "./helpRecords";
import { PAGE_MANUAL } from "./pageManual";
import { bigramScore, namesAny, textBigrams, weightedField } from "./scores";

// Which pages of the manual a question is about, and what of them goes to the service with it.

const MANUAL_ROUTES: ReadonlySet<string> = new Set(PAGE_MANUAL.map(({ route }) => route));

/** Whether a text from outside names a page that the manual describes. */
export const isManualRoute = (route: string): route is ManualPage["route"] => MANUAL_ROUTES.has(route);

const NAMED_BONUS = 1.2;
const OPEN_PAGE_BONUS = 0.6;

const manualPageFields = (page: ManualPage) => [
  weightedField(5, page.name),
  weightedField(4, ...page.synonyms),
  weightedField(4, ...(COLLOQUIAL_WORDS[page.route] ?? [])),
  weightedField(3, ...page.tasks.map(({ q }) => q)),
  weightedField(2.5, ...page.buttons),
  weightedField(1.6, ...page.canDo),
  weightedField(1.2, ...page.tasks.flatMap(({ steps }) => steps)),
  weightedField(1, ...page.fields),
  weightedField(1, ...page.limits),
];

// The tables never change, and folding them takes longer than searching them.
const SEARCHED_PAGES = PAGE_MANUAL.map((page) => ({
  page,
  fields: manualPageFields(page),
  words: [...page.synonyms, ...(COLLOQUIAL_WORDS[page.route] ?? [])],
}));

/** All pages, the likeliest first; the open one is a little likelier. */
export function rankManualPages(question: string, openPage: string): { page: ManualPage; score: number }[] {
  const bigrams = textBigrams(question);
  return SEARCHED_PAGES.map(({ page, fields, words }) => ({
    page,
    score:
      bigramScore(bigrams, fields) +
      (namesAny(question, words) ? NAMED_BONUS : 0) +
      (page.route === openPage ? OPEN_PAGE_BONUS : 0),
  })).sort((a, b) => b.score - a.score);
}

/** What the service learns of a page, to answer from it. */
export type ManualCard = Pick<ManualPage, "name" | "route" | "canDo" | "buttons" | "limits"> & {
  tasks: Pick<ManualTask, "q" | "steps">[];
};

const LEAST_CARD_SCORE = 1.2;
const FEWEST_CARDS = 2;
const MANUAL_CARDS_MAX_CHARS = 5200;

const cardOf = ({ name, route, canDo, buttons, tasks, limits }: ManualPage): ManualCard => ({
  name,
  route,
  canDo,
  buttons,
  tasks: tasks.map(({ q, steps }) => ({ q, steps })),
  limits,
});

/** The pages that fit the question, but never fewer than two unless they are too long. */
export function buildManualCards(question: string, openPage: string, most = 3): ManualCard[] {
  const ranking = rankManualPages(question, openPage);
  const fitting = ranking.filter(({ score }) => score >= LEAST_CARD_SCORE).length;
  const count = Math.min(most, Math.max(FEWEST_CARDS, fitting));
  const cards = ranking.slice(0, count).map(({ page }) => cardOf(page));
  while (cards.length > 1 && JSON.stringify(cards).length > MANUAL_CARDS_MAX_CHARS) cards.pop();
  return cards;
}

/** Whether the cards know the button that an answer points at. */
export const hintMatchesCards = (cards: readonly ManualCard[], hint: string) =>
  hint !== "" &&
  cards.some(
    ({ buttons, tasks }) =>
      buttons.some((button) => button.includes(hint) || hint.includes(button)) ||
      tasks.some(({ steps }) => steps.some((step) => step.includes(hint))),
  );
