import { asObject } from "../../core/basics/values";
import { IS_LOCAL_EDITION } from "../../core/edition";
import { cloudRequest, type RequestOptions } from "../client";
import { CloudError } from "../cloudError";

// The assistant's questions to the service. The callers decide what to send, and check every member of an answer
// before they use it: a model wrote it.

export const AI_TIMEOUT_MS = 60_000;
const IMAGE_SEARCH_TIMEOUT_MS = 20_000;

export type AiAnswer = Record<string, unknown>;

/** Tells the callers to answer from the rules and the help of this computer. */
function throwLocalMode(): never {
  throw new CloudError(0, "local_mode", "本地版不联网，以下用本地帮助回答。");
}

type AskOptions = Pick<RequestOptions, "signal">;

async function ask(path: string, timeoutMs: number, body: object, options: AskOptions): Promise<unknown> {
  if (IS_LOCAL_EDITION) throwLocalMode();
  return cloudRequest("POST", path, body, { timeoutMs, ...options });
}

const question =
  (path: string, timeoutMs = AI_TIMEOUT_MS) =>
  async (body: object, options: AskOptions = {}): Promise<AiAnswer> =>
    asObject(await ask(path, timeoutMs, body, options));

/** {question, page, deviceTag, cards, context?} → {answer, route, hint, …} */
export const askAiHelp = question("/ai/ask");
/** {question, page, deviceTag, schema, today, context?} → {spec, source} */
export const askAiQuerySpec = question("/ai/query");
/** {question, page, deviceTag, actions, today, context?, assistantContextDigest?} → {plan} */
export const askAiActionPlan = question("/ai/plan");
/** {question, page, deviceTag, tools, today, context?} → {plan, missing} */
export const askAiWritePlan = question("/ai/agent");
/** {kind, headers, samples, fields, deviceTag} → {mapping: [{header, field, confidence}], source} */
export const askAiImportMapping = question("/ai/import-map");
/** {kind, text, fields, today, deviceTag} → {rows, source} */
export const askAiImportRows = question("/ai/import-extract");
/** {question, page, deviceTag, budget?, candidates, previous?, context?} → {picks: [{productId, qty}], source, note} */
export const askAiQuotePicks = question("/ai/quote");
/** {question, page, deviceTag, today, products, context?} → {picks: [{productId, qty}], source, note} */
export const askAiOrderPicks = question("/ai/order");
/** {question, page, deviceTag, today, categories, context?} → {date, category, amount, payee, …, source} */
export const askAiExpenseDraft = question("/ai/record");
/** The figures of a day → {text, source} */
export const askAiDailyBrief = question("/ai/brief");
/** What was measured in a file, and {question} → {answer, source} */
export const askAiAboutFile = question("/ai/file");
/** {kind, text, today, deviceTag, categories?} → {amount, date, party, …, source} */
export const askAiReceiptFields = question("/ai/document");
/** {image?, text?, today, deviceTag, fileName, …} → the fields of an order; the answer as it came, so that none is noticed */
export const askAiOrderExtract = (body: object, options: AskOptions = {}) =>
  ask("/ai/order-extract", AI_TIMEOUT_MS, body, options);
/** {image, today, deviceTag} → {text} */
export const askAiNoteExtract = question("/ai/note-extract");
/** {image, question, today, deviceTag} → material and craft of a shop sign */
export const askAiSignageEstimate = question("/ai/signage");
/** {image, question, today, deviceTag} → {category, description, suggestions, confidence, orderType, source} */
export const askAiAboutImage = question("/ai/image");
/** {question, page, deviceTag, suppliers?, state?, picks?, context?} → {answer?, clarify?, prices, …} */
export const askAiKnowledge = question("/ai/kb");
/** {keyword, deviceTag} → {hits: [{id, thumb, full, title, siteName, width, height}]} */
export const askAiImageSearch = question("/ai/image-search", IMAGE_SEARCH_TIMEOUT_MS);

/** The source behind an answer: {title, category, body, steps?, page?, …} */
export async function fetchKnowledgeEntry(id: string): Promise<AiAnswer> {
  if (IS_LOCAL_EDITION) throwLocalMode();
  return asObject(await cloudRequest("GET", `/ai/kb/entry/${encodeURIComponent(id)}`));
}
