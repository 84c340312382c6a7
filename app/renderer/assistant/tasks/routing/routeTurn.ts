/*
 * Picks one of two ways to answer a question by walking an ordered list of rules and taking the
 * first that holds, together with that rule's name. routeAssistantTurn takes the blanks out of the
 * question once and hands the result to the rules beside the turn's state: connection,
 * attachments, page, previous way and approval mode. The order carries meaning: "怎么导出excel" fits
 * both how-to and export, and is answered the usual way because how-to stands earlier. asksForTask
 * runs the same list with a fixed state, reachable and online, so that the words decide.
 */
import { type ApprovalMode, type HarnessAbility, isServerFeatureOn } from "../../../cloud/ai/harnessStatus";
import { withoutBlanks } from "../../../core/basics/texts";
import type { PageContext } from "../../../parts/handoff/pageContext";
import * as words from "./routeWords";

// Decides whether a question goes to the service's tasks of several steps or is answered the usual way.

export interface RoutedTurn {
  question: string;
  harnessAvailable: boolean;
  features: Partial<Record<HarnessAbility, boolean>>;
  online: boolean;
  hasNonSheetAttachment: boolean;
  desktop: boolean;
  /** What the open page tells of itself. */
  context?: Pick<PageContext, "entity" | "files"> | null;
  /** The way that the conversation's last question took. */
  previousRoute?: Route | null;
  approvalMode: ApprovalMode;
}

export type Route = "harness" | "normal";

/** What the rules ask about. */
interface Asked extends RoutedTurn {
  /** The question without its blanks. */
  text: string;
}

/**
 * Counted in the text without its blanks, with 22 itself still allowed. A longer question is not
 * taken to be about the open page's record just because it asks for data.
 */
const LONGEST_ABOUT_PAGE = 22;
const LONGEST_FOLLOW_UP = 26;

/**
 * Makes a rule out of a single pattern. The patterns carry no g flag, so test keeps no position
 * between calls and the same pattern can be used for one question after another.
 */
const has =
  (pattern: RegExp) =>
  ({ text }: Asked) =>
    pattern.test(text);

/**
 * An ability that the turn does not mention arrives here as undefined, and isServerFeatureOn
 * settles what that means. Rules ask this after their words have matched; when it says no, the
 * search simply goes on to the later rules.
 */
const feature = ({ features }: Asked, ability: HarnessAbility) => isServerFeatureOn(features[ability]);

function isProductCreation({ text }: Asked): boolean {
  // This veto comes first: a question that names a customer or a supplier is not read as a new
  // product, even where a product is named too.
  if (words.ROUTE_OTHER_ENTITY_PATTERN.test(text)) return false;
  if (words.ROUTE_PRODUCT_CREATE_PATTERN.test(text)) return true;
  const hints = [words.ROUTE_CREATE_VERB_PATTERN, words.ROUTE_PRODUCT_SPEC_PATTERN, words.ROUTE_DRAFT_REQUEST_PATTERN];
  // Without a word for product all three hints must be there. "新建A4开单" passes with 新建, A4 and 开单;
  // "新建A4" lacks the request for an order and fails.
  return hints.every((hint) => hint.test(text));
}

/**
 * Phrases such as "这张单" count by themselves. "这页", or a text that begins with 这, counts only while
 * the page has a record: "这个月利润多少" points at something with a customer open and at nothing without
 * one.
 */
const pointsAtSomething = ({ text, context }: Asked) =>
  words.ROUTE_DEICTIC_PATTERN.test(text) || (!!context?.entity && words.ROUTE_THIS_PAGE_PATTERN.test(text));

/** In their order: the first rule that holds decides. Where none does, the usual way is taken. */
const RULES = [
  ["normal", "harness-unavailable", ({ harnessAvailable }) => !harnessAvailable],
  ["normal", "offline", ({ online }) => !online],
  ["normal", "attachment", ({ hasNonSheetAttachment }) => hasNonSheetAttachment],
  [
    "harness",
    "file-context",
    ({ context, text }) =>
      !!context?.files?.length &&
      words.ROUTE_FILE_CONTEXT_PATTERN.test(text) &&
      !words.ROUTE_HELP_WORD_PATTERN.test(text),
  ],
  ["normal", "default", ({ text }) => text === ""],
  ["harness", "explain-status", has(words.ROUTE_EXPLAIN_STATUS_PATTERN)],
  ["harness", "cross-module", has(words.ROUTE_CROSS_MODULE_PATTERN)],
  [
    "harness",
    "knowledge",
    (asked) =>
      words.ROUTE_DIFFERENCE_PATTERN.test(asked.text) &&
      words.ROUTE_MATERIAL_PATTERN.test(asked.text) &&
      feature(asked, "citation"),
  ],
  ["normal", "how-to", has(words.ROUTE_HOW_TO_PATTERN)],
  ["harness", "product-create", (asked) => isProductCreation(asked) && feature(asked, "productDraft")],
  [
    "harness",
    "price-override",
    (asked) =>
      words.ROUTE_PRICE_OVERRIDE_PATTERN.test(asked.text) &&
      words.ROUTE_DRAFT_REQUEST_PATTERN.test(asked.text) &&
      feature(asked, "priceOverride"),
  ],
  ["harness", "compare", has(words.ROUTE_COMPARE_PATTERN)],
  ["harness", "export", has(words.ROUTE_EXPORT_PATTERN)],
  ["harness", "batch", has(words.ROUTE_BATCH_PATTERN)],
  ["harness", "multi-intent", has(words.ROUTE_MULTI_INTENT_PATTERN)],
  ["harness", "ranking", ({ text }) => words.ROUTE_RANKING_PATTERN.test(text) && words.ROUTE_RANKED_PATTERN.test(text)],
  ["harness", "approval-draft", ({ approvalMode, text }) => approvalMode !== "off" && words.isOrderDraftRequest(text)],
  ["normal", "price-quote", has(words.ROUTE_PRICE_QUOTE_PATTERN)],
  ["harness", "deictic", (asked) => pointsAtSomething(asked) && words.ROUTE_DATA_QUESTION_PATTERN.test(asked.text)],
  [
    "harness",
    "context-data",
    ({ context, text }) =>
      !!context?.entity && text.length <= LONGEST_ABOUT_PAGE && words.ROUTE_DATA_QUESTION_PATTERN.test(text),
  ],
  ["harness", "mobile-data", ({ desktop, text }) => !desktop && words.ROUTE_MOBILE_DATA_PATTERN.test(text)],
  [
    "harness",
    "follow-up",
    ({ previousRoute, text }) =>
      previousRoute === "harness" &&
      text.length <= LONGEST_FOLLOW_UP &&
      words.ROUTE_FOLLOW_UP_PATTERN.test(text) &&
      !words.ROUTE_WRITE_ACTION_PATTERN.test(text),
  ],
  ["harness", "customer-create", has(words.ROUTE_CUSTOMER_CREATE_PATTERN)],
  ["normal", "write-action", has(words.ROUTE_WRITE_ACTION_PATTERN)],
] as const satisfies readonly (readonly [Route, string, (asked: Asked) => boolean])[];

/**
 * The union is read off the list, so a new rule's name joins it by itself. The fallback name
 * "default" is part of it because the rule for an empty text bears that name.
 */
export type RouteReason = (typeof RULES)[number][1];

/** Whether the words alone ask for one of the service's tasks, also where the service cannot be reached. */
export const asksForTask = (question: string): boolean =>
  routeAssistantTurn({
    ...{ question, harnessAvailable: true, online: true, features: {}, approvalMode: "off" },
    ...{ hasNonSheetAttachment: false, desktop: true },
  }).route === "harness";

export function routeAssistantTurn(turn: RoutedTurn): { route: Route; reason: RouteReason } {
  const asked: Asked = { ...turn, text: withoutBlanks(turn.question) };
  // Moving a rule changes answers. On the desktop "新增客户" fits customer-create and write-action,
  // and becomes a task because customer-create is asked first.
  const [route, reason] = RULES.find(([, , holds]) => holds(asked)) ?? (["normal", "default"] as const);
  return { route, reason };
}
