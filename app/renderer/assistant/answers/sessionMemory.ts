import type { PageKey } from "../../core/pageTitles";
import type { OrderDraft } from "../../extract/drafts/orderDraft";
import type { QuoteDraft } from "../../extract/drafts/quoteDraft";
import type { AssistantReply, PaymentDraft } from "./assistantReply";
import type { QuerySpec } from "./querySpec";

// What the open conversation is about, so that a short question is understood. Nothing of it is stored.

export type TaskKind = "quote" | "order" | "record" | "query" | "kb" | "file" | "brief" | "signage" | "guide";

export interface SessionTurn {
  role: "user" | "assistant";
  text: string;
  task?: TaskKind | "plan";
  /** In milliseconds. */
  at: number;
}

/** What the last answers were about. */
interface SessionTask {
  task: TaskKind | null;
  lastQuerySpec: QuerySpec | null;
  lastQueryQuestion: string;
  /** The last questions about the records, the newest at the end. */
  queries: readonly string[];
  lastCustomer: string;
  /** Whom 他 means: a customer, a supplier or a colleague. */
  lastNamed: string;
  /** What 那天 and 那个月 mean: "2027-03-16", "2027年03月". */
  lastDay: string;
  lastQuoteDraft: QuoteDraft | null;
  lastOrderDraft: OrderDraft | null;
  /** What somebody has paid, as it was drafted last. */
  lastPayment: PaymentDraft | null;
  /** Order entry has it: what is still to be corrected is corrected there, or the order would come twice. */
  isOrderDraftTaken: boolean;
}

/** Changed in place. */
export interface SessionMemory extends SessionTask {
  page: PageKey;
  /** How often the user has asked. */
  rounds: number;
  /** The newest ones, oldest first. */
  turns: SessionTurn[];
}

const SESSION_CONTEXT_MAX_CHARS = 1200;
const TURNS_KEPT = 12;
const TURN_LENGTH = 160;

const NO_TASK: SessionTask = {
  task: null,
  lastQuerySpec: null,
  lastQueryQuestion: "",
  queries: [],
  lastCustomer: "",
  lastNamed: "",
  lastDay: "",
  lastQuoteDraft: null,
  lastOrderDraft: null,
  lastPayment: null,
  isOrderDraftTaken: false,
};

/** What the user has said before the sentence that is to be answered: that one is the last turn. */
export const saidBefore = (memory: Pick<SessionMemory, "turns"> | undefined): string | undefined =>
  memory?.turns.filter(({ role }) => role === "user").at(-2)?.text;

export const createSessionMemory = (page: PageKey): SessionMemory => ({ ...NO_TASK, page, rounds: 0, turns: [] });

/** Forgets everything: another conversation begins. */
export const resetSessionMemory = (memory: SessionMemory, page: PageKey): void =>
  void Object.assign(memory, createSessionMemory(page));

/** Forgets what the conversation was about, not that it took place. */
export const clearSessionTask = (memory: SessionMemory): void => void Object.assign(memory, NO_TASK);

const foldBlanks = (text: string) => text.replace(/\s+/g, " ").trim();

function addTurn(memory: SessionMemory, turn: Omit<SessionTurn, "at">): void {
  const text = foldBlanks(turn.text).slice(0, TURN_LENGTH);
  memory.turns = [...memory.turns, { ...turn, text, at: Date.now() }].slice(-TURNS_KEPT);
}

export function recordUserTurn(memory: SessionMemory, text: string): void {
  memory.rounds += 1;
  addTurn(memory, { role: "user", text });
}

export const recordAssistantTurn = (memory: SessionMemory, text: string, task: SessionTurn["task"]): void =>
  addTurn(memory, { role: "assistant", text, task });

/** What kind of answer it is. */
export function replyTaskKind(reply: AssistantReply): TaskKind {
  if (reply.quoteDraft) return "quote";
  if (reply.orderDraft) return "order";
  if (reply.expenseDraft || reply.paymentDraft) return "record";
  if (reply.result || reply.querySpec || reply.asked) return "query";
  if (reply.clarify || reply.kbPrices?.length) return "kb";
  if (reply.fileReport || reply.printQuote) return "file";
  if (reply.brief) return "brief";
  return reply.signage ? "signage" : "guide";
}

const NAME_FIELDS = ["customerName", "supplierName"];
const NAME_OPERATORS = ["contains", "eq", "in"];

/** The one whom a query is about, or an empty text. */
export function querySpecCustomerName({ entity, conds, text = "" }: QuerySpec): string {
  // 名片 is the name of goods.
  const isName = (field: string) => NAME_FIELDS.includes(field) || (field === "name" && entity === "customer");
  const named = conds.find(({ field, op }) => isName(field) && NAME_OPERATORS.includes(op));
  const value = Array.isArray(named?.value) ? named.value[0] : named?.value;
  const name = typeof value === "string" ? value.trim() : "";
  return name || (entity === "customer" ? text : "");
}

/** What all lines of an answer say. */
function toldAlone({ result }: AssistantReply, key: string): string | undefined {
  const [told, other] = new Set(result?.rows.map((row) => row[key]));
  return other ? undefined : told;
}

/** Whom an answer has told first or alone: 欠款最多的是谁. */
function customerTold(reply: AssistantReply): string {
  const { result, querySpec } = reply;
  const [row] = result?.rows ?? [];
  const { by = [] } = querySpec?.group ?? {};
  if (by.length > 0) return (/^(?:customer|supplier)Name$/.test(by[0] ?? "") && querySpec?.sort && row?.g0) || "";
  // The latest orders are told in order, and none of them is the answer.
  const { sort } = querySpec ?? {};
  const isFirst = sort !== undefined && !(sort.field === "businessDate" && sort.dir === "desc");
  return (
    (isFirst ? (querySpec?.entity === "customer" ? row?.name : row?.customerName) : toldAlone(reply, "customerName")) ??
    ""
  );
}

const colleagueTold = ({ result, querySpec }: AssistantReply) =>
  (querySpec?.group?.by[0] === "operatorName" && result?.rows[0]?.g0) ||
  querySpec?.conds.flatMap(({ field, value }) => (field === "operatorName" ? String(value) : []))[0];

/** The day or month that an answer has told first or alone: 哪天生意最好. */
function dayTold(reply: AssistantReply): string {
  const { result, querySpec } = reply;
  const [row] = result?.rows ?? [];
  const { by = [] } = querySpec?.group ?? {};
  if (by.length > 0) {
    const isDay = ["month", "date", "businessDate"].includes(by[0] ?? "") && querySpec?.sort?.field !== by[0];
    return (isDay && row?.g0?.replace(/^(\d{4})-(\d\d)$/, "$1年$2月")) || "";
  }
  return toldAlone(reply, "businessDate") ?? toldAlone(reply, "date") ?? "";
}

/** Notes what an answer was about. An answer that only explains leaves the task as it is. */
export function updateSessionMemory(memory: SessionMemory, reply: AssistantReply, question = ""): void {
  const kind = replyTaskKind(reply);
  const { querySpec, quoteDraft, orderDraft } = reply;
  if (kind !== "guide" || !memory.task) memory.task = kind;
  // Whoever is asked back for a name is about to ask the same of one of them.
  if (querySpec || reply.asked) {
    memory.lastQuerySpec = querySpec ?? null;
    memory.lastQueryQuestion = (reply.asked ?? question).trim();
    memory.queries = [...memory.queries, memory.lastQueryQuestion].slice(-TURNS_KEPT);
  }
  // Behind a question that was not understood, 最早的是哪天 is not about all orders, nor about an older question.
  if (reply.asked === "" && ["query", "guide"].includes(memory.task ?? ""))
    Object.assign(memory, { task: "query", lastQuerySpec: null, lastQueryQuestion: "" });
  if (quoteDraft) memory.lastQuoteDraft = quoteDraft;
  if (orderDraft) Object.assign(memory, { lastOrderDraft: orderDraft, isOrderDraftTaken: false });
  const named =
    reply.paymentDraft?.payerName ||
    orderDraft?.customerName ||
    quoteDraft?.customerName ||
    (querySpec && querySpecCustomerName(querySpec)) ||
    customerTold(reply);
  if (named) memory.lastCustomer = named;
  if (named && named !== memory.lastPayment?.payerName) memory.lastPayment = null;
  if (reply.paymentDraft) memory.lastPayment = reply.paymentDraft;
  // The customer of 小李's only order is not whom the question was about.
  const asked = querySpec && !querySpecCustomerName(querySpec) && colleagueTold(reply);
  memory.lastNamed = asked || named || memory.lastNamed;
  memory.lastDay = dayTold(reply) || memory.lastDay;
  if (memory.task === "quote") memory.lastOrderDraft = null;
  // Once the customer has haggled, its order is made anew.
  if (memory.task === "order" && !memory.lastOrderDraft?.quoted) memory.lastQuoteDraft = null;
}

/** The question without its figures, which are nobody else's business. */
export const maskQuestionDigits = (text: string) => foldBlanks(text.replace(/\d+(\.\d+)?/g, "＊")).slice(0, 80);

function describeLastDraft({ task, lastQuoteDraft, lastOrderDraft }: SessionMemory) {
  const draft = task === "quote" ? lastQuoteDraft : task === "order" ? lastOrderDraft : null;
  if (!draft) return undefined;
  const items = draft.items.slice(0, 6).map(({ name, qty, unit }) => `${name}×${qty}${unit}`);
  return { kind: task, customer: draft.customerName, items };
}

/** What the service has to know of the conversation, as JSON; nothing when it is about nothing yet. */
export function buildSessionContext(memory: SessionMemory): string | undefined {
  const { page, lastCustomer, lastQuerySpec, lastQueryQuestion, lastQuoteDraft, lastOrderDraft } = memory;
  const task = memory.task ?? undefined;
  if (!task && !lastQuerySpec && !lastQuoteDraft && !lastOrderDraft && !lastCustomer) return undefined;
  const short = { v: 1, page, task };
  const named = { ...short, customer: lastCustomer || undefined };
  const asked =
    task === "query" && lastQuerySpec
      ? { ...named, lastQuery: { label: lastQuerySpec.label ?? "", question: maskQuestionDigits(lastQueryQuestion) } }
      : named;
  const texts = [{ ...asked, lastDraft: describeLastDraft(memory) }, asked, named].map((each) => JSON.stringify(each));
  return texts.find((text) => text.length <= SESSION_CONTEXT_MAX_CHARS) ?? JSON.stringify(short);
}

const NUDGES = [
  [16, "strong"],
  [10, "soft"],
] as const;

export type NudgeLevel = (typeof NUDGES)[number][1];

/** How strongly a new conversation is advised: a long one is understood less and less. */
export const sessionNudgeLevel = ({ rounds }: SessionMemory): NudgeLevel | null =>
  NUDGES.find(([from]) => rounds >= from)?.[1] ?? null;

const NEW_TOPIC_PATTERN = new RegExp(
  `^(?:${[
    "换个问题|换一个问题|重新问一个|不聊这个|不说这个|从头开始|重新开始",
    "清空对话|清空聊天|新开一单|重新开单|重新报价|重新查|重新来",
  ].join("|")})`,
);

export const isNewTopicPhrase = (text: string) => NEW_TOPIC_PATTERN.test(text.trim());
