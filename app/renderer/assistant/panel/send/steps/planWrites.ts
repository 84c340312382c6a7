import { isA, type Piece } from "../../../../core/reading/pieces";
import { readSentence, type ShopWords } from "../../../../core/reading/readSentence";
import { isOrderIntent, isQuoteIntent } from "../../../../extract/drafts/wishes";
import { joinAssistantContext } from "../../../../parts/handoff/pageContext";
import { replyWith } from "../../../answers/aiAnswers";
import { isSmallTalk, localHelpAnswer } from "../../../answers/help/localHelp";
import { isBookkeepingIntent } from "../../../answers/intents/bookkeeping";
import { isSameAgain } from "../../../answers/intents/draftOfOther";
import { isToldMoney } from "../../../answers/intents/moneyWay";
import { changeOfStored, nameOfOrder, soundsLikeChange } from "../../../answers/intents/storedOrder";
import { changeOfQuote, nameOfQuote } from "../../../answers/intents/storedQuote";
import type { WritePlan } from "../../../answers/planRecords";
import { asksOfSomebody, isAnswered, isDataQuestion } from "../../../answers/query/parseQuestion";
import { ASKS_REMARK } from "../../../answers/query/questionWords.data";
import { readClause } from "../../../answers/records/readRecord";
import { buildSessionContext, type SessionMemory, saidBefore } from "../../../answers/sessionMemory";
import { shopWords } from "../../../answers/shopWords";
import { isUiPlanRequest } from "../../../tasks/plans/planWords";
import { asksForTask } from "../../../tasks/routing/routeTurn";
import { askWritePlan } from "../../../tasks/writePlans/modelWritePlan";
import { planMissingText, planStepsText } from "../../../tasks/writePlans/planTexts";
import { checkPlanPermission, classifyQuestionIntent } from "../../../tasks/writePlans/questionGate";
import { findOrderChange, isWriteRequest, orderCodeIn, wantsDeletion } from "../../../tasks/writePlans/readWish";
import { type PlanRecords, planWords } from "../../../tasks/writePlans/recordNames";
import { correctPlan, fillPlanFromReply, parseLocalWritePlan } from "../../../tasks/writePlans/writePlan";
import { draftsMeant } from "../../drafts/draftsMeant";
import { answerMessage } from "../../message";
import { contextLine } from "../../pageContext";
import { give, noteText } from "../answer";
import { askerOf } from "../asker";
import type { Turn } from "../turn";

/** What the assistant would write, with what it still has to know or do. */
export function planReply(plan: WritePlan, [incomplete, complete]: readonly [string, string]) {
  const text =
    plan.missing.length > 0 ? `${incomplete}\n${planMissingText(plan)}` : `${complete}\n${planStepsText(plan)}`;
  return replyWith(text, { agent: { plan } });
}

export const REPLIED = ["这几项还需要你补一下：", "信息齐了，确认后点「生成草稿」："] as const;
const ASKED = ["这个操作还差一些信息，你补一句我就办：", "计划已拟好，确认后点「生成草稿」："] as const;

/** Whether the plan is about a record of its own, and corrects no other plan: 打车30 behind 卖废纸92. */
const namesRecord = ({ steps }: WritePlan) =>
  steps.some(({ tool, args }) => args.target || args.name || (tool.endsWith(".create") && args.amount !== undefined));

/** 记一笔房租3800 gets the card that books it with one press, like any spending that is told in passing. */
const isOneExpense = ({ steps: [step, other] }: WritePlan) =>
  step?.tool === "expense.create" && step.args.amount !== undefined && !other;

/** The plan that was made last and can still be changed, with its message. */
function findOpenPlan({ conversation: { state, openPlan } }: Turn["panel"]) {
  const message = state.messages.find(({ id }) => id === openPlan.current);
  const view = message?.answer?.agent;
  const isLast = message === state.messages.filter(({ role }) => role === "assistant").at(-1);
  return message && view && !view.generated ? { id: message.id, plan: view.plan, isLast } : null;
}

/** 王建国打了八折没有, 王建国备注写的什么 */
const ASKS_OF_RECORD = new RegExp(`(?:[了过][^,，]*没有?[?？]?$|${ASKS_REMARK})`);

const LONGEST_REPLY = 40;
const ASKING =
  /^(?:查|看一下|看看|打开|进入|去|统计|报表)|多少|几[点个张笔单天]|哪|谁|怎么|如何|为什么|什么|咋|啥|[吗呢?？]$/;
const OTHER_WISHES = [
  ...[isSmallTalk, isUiPlanRequest, asksForTask, isDataQuestion],
  ...[isBookkeepingIntent, isOrderIntent, isQuoteIntent].map((holds) => (text: string) => holds(readSentence(text))),
];

/** A short text may also begin something else: then it is no answer to the open question. */
const isReply = (text: string, shop: ShopWords) =>
  text.length <= LONGEST_REPLY &&
  !ASKING.test(text) &&
  !asksOfSomebody(readSentence(text, shop)) &&
  !classifyQuestionIntent(text).delete &&
  !OTHER_WISHES.some((holds) => holds(text));

/** The plan with the answer to what it asks, or with what was just corrected in it. */
function completed(
  { plan, isLast }: NonNullable<ReturnType<typeof findOpenPlan>>,
  said: string,
  records: PlanRecords,
  isOther: boolean,
) {
  const [question] = plan.missing;
  const fill = () => (question && isReply(said, planWords(records)) ? fillPlanFromReply(plan, said, records) : null);
  const correct = () => (isLast ? correctPlan(plan, said, records, isOther) : null);
  if (isOther) return correct();
  // 改成7块 to 成本改成多少？ is the cost.
  return question?.field === "patch" || !question ? (correct() ?? fill()) : (fill() ?? correct());
}

const isDraftTalk = ({ task }: SessionMemory) => task === "order" || task === "quote" || task === "record";
const isSubject = isA("goods", "customer", "supplier");

/** 改成35 behind 名片多少钱一盒: the change of what was asked about. */
function changeOfAsked(said: string, memory: SessionMemory, records: PlanRecords): WritePlan | null {
  const before = saidBefore(memory);
  const shop = planWords(records);
  if (!before || isDraftTalk(memory) || readSentence(said, shop).pieces.some(isSubject)) return null;
  const [subject, other] = readSentence(before, shop).pieces.filter(isSubject);
  // 又进了20盒 behind 名片库存还有多少
  const [stock = ""] = /库存/.exec(before) ?? [];
  const plan = subject && !other ? parseLocalWritePlan(subject.text + stock + said, records) : null;
  return plan?.missing.length === 0 ? plan : null;
}

/** Turns the wish to create or change records into a plan, and completes it with the user's answers. */
export async function planWrites(turn: Turn): Promise<boolean> {
  const { panel, question, isCurrent, tell } = turn;
  if (!panel.desktop) return false;
  const { conversation } = panel;
  const records = panel.app();
  const { can, canWrite } = records;
  const open = findOpenPlan(panel);
  const own = ASKS_OF_RECORD.test(question) ? null : parseLocalWritePlan(question, records);
  const isWhole = open?.isLast || own?.missing.length === 0;
  const local = (isWhole ? null : changeOfAsked(question, conversation.memory.current, records)) ?? own;

  const sentence = readSentence(question, shopWords(records));
  // 要名片2盒，按每盒25算 behind the change of a price tells what this order costs.
  const isMany = (piece: Piece) =>
    isA("length", "area")(piece) || (piece.kind === "count" && piece.value > 1 && piece.unit !== "块");
  // 折页跟三折页是一个东西，把折页删了 orders none.
  const isDeletion = wantsDeletion(readClause(question, sentence.shop).pieces);
  const isOrder =
    (isOrderIntent(sentence) || isQuoteIntent(sentence)) && !(isDeletion && !sentence.pieces.some(isMany));
  const isOther = isOrder && sentence.pieces.some(isMany);
  // What names a record of its own is about that one.
  const filled = open && !isOther && completed(open, question, records, local !== null && namesRecord(local));
  if (open && filled) {
    const refusal = checkPlanPermission(filled, { can, canWrite });
    if (refusal) return give(turn, replyWith(refusal));
    const answer = planReply(filled, REPLIED);
    // The card goes on below the reply, where the user looks.
    conversation.remove(open.id);
    conversation.add({ ...answerMessage(answer), id: open.id });
    noteText(conversation, answer.answer);
    return true;
  }
  // 李姐想先看价钱，改成报价单 changes the draft, and no record.
  if (isSameAgain(sentence) || /改[成为做]?(?:一?[张份个])?报价/.test(question)) return false;
  // 李姐面馆的名片以后25一盒 holds for nobody else.
  const { args: priced } =
    (local?.missing.length === 0 && local.steps.find(({ tool, args }) => tool === "product.update" && args.price)) ||
    {};
  /** The way there, for whoever is named. */
  const showWay = (howTo: string) => {
    const help = localHelpAnswer(howTo, "orders");
    const code = orderCodeIn(question);
    if (code && help.route === "orders") {
      const answer = help.answer.replace("那张单", `那张单 ${code}`);
      return give(turn, { ...help, answer, filters: { only: true, search: code } });
    }
    const [name, other] = sentence.pieces.find(isA("customer", "supplier"))?.meant ?? [];
    if (!name || other) return give(turn, help);
    const [, renamed] =
      /(?:名.*?(?:叫做?|[改换][成为叫])|(?:以后|现在)叫做?)([^,，。叫]+?)[了吧]*(?:[,，。]|$)/.exec(question) ?? [];
    const answer = help.answer
      .replace("改好后", (open) => (renamed ? `名称改成「${renamed}」，` : open))
      .replace("那张单", () => `「${name}」的那张单`)
      .replace(/这位客户|这家供货商/, () => `「${name}」`)
      .replace("货品，填好单价", (open) => (priced ? `「${priced.target}」，单价填 ${priced.price}` : open));
    const filters = { only: true as const, ...(help.route === "orders" ? { customer: name } : { search: name }) };
    return give(turn, { ...help, answer, filters });
  };
  const stored = isToldMoney(sentence.pieces)
    ? undefined
    : changeOfStored(sentence, question, { data: records, asker: askerOf(panel) });
  const orderChange = stored?.isGone
    ? "客人不要了，这单作废"
    : (findOrderChange(sentence) ?? (stored && "单开错了，改一下"));
  if (stored?.order && orderChange) {
    const { answer, ...help } = localHelpAnswer(orderChange, "orders");
    const { order, told } = stored;
    const steps = told ? answer.replace("改好", "照这样改好") : answer;
    const lead = told && `${nameOfOrder(order)}：${told}。\n`;
    const filters = { only: true as const, search: order.code };
    return give(turn, {
      ...help,
      answer: lead + steps.replace("那张单", told ? "它" : ` ${nameOfOrder(order)}`),
      filters,
    });
  }
  if (orderChange) return showWay(orderChange);
  // What is changed is in the books, unless it is drafted here: another draft would be a second order.
  const { lastDraft, lastOrderDraft } = draftsMeant(panel, sentence);
  const isStored = !lastDraft && !lastOrderDraft && soundsLikeChange(sentence);
  const quoted = isStored ? changeOfQuote(sentence, records) : undefined;
  if (quoted) {
    const { answer, ...help } = localHelpAnswer("报价写错了怎么改？", "quotes");
    const name = nameOfQuote(quoted.quote);
    const lead = quoted.told ? `${name}：${quoted.told}。\n` : "";
    return give(turn, { ...help, answer: lead + answer.replace("这份报价", quoted.told ? "它" : ` ${name} `) });
  }
  if (isStored && sentence.customerName && (isOrder || (!local && sentence.pieces.some(isA("goods")))))
    return showWay("单开错了，改一下");
  // 来个易拉宝 creates no product, but 桌牌盘出来是21个 changes one.
  const isFiled =
    local?.steps.some(({ tool }) => !/^(?:product.create|expense.update)$/.test(tool)) ||
    /新[增建]|添加|录入|建档?|登记|货品|[商产]品|客户|供应商/.test(question);
  // 新增两个货品：名片20元，车贴35元 says so itself.
  const isGoods = local?.steps.every(({ tool }) => tool === "product.create") && /货品|[商产]品/.test(question);
  // 海报十张，还按老价钱 changes no price.
  const isNoted = local?.note && sentence.pieces.some(isA("count", "area", "length"));
  if (isOrder && (local?.missing.length ? !isGoods : isNoted || !isFiled)) return false;
  // 最近有没有新客户 asks for one, and files nobody; 说错了，我问的是启明小学 corrects a question. 最多让她欠3000 asks nothing.
  const isChange = local?.missing.length === 0 && local.steps.every(({ tool }) => tool.endsWith(".update"));
  const saysAnew = conversation.memory.current.task === "query" && /我是?说/.test(question);
  const isAsked = isAnswered(sentence) && (!isChange || ASKING.test(question));
  if (isAsked || /问的?是|我是问/.test(question) || saysAnew) return false;
  if (local ? isOneExpense(local) : !isWriteRequest(question, sentence.shop)) return false;
  if (priced && sentence.pieces.some(isA("customer"))) return showWay("只有几样货品给客户特价怎么设？");
  if (!local && isDeletion) {
    return give(turn, replyWith("删除操作请到对应页面手动确认，助手不执行删除。"));
  }

  if (!local) tell("正在理解你的操作…");
  const context = joinAssistantContext(buildSessionContext(conversation.memory.current), contextLine(panel));
  const plan = local ?? (await askWritePlan(question, panel.page(), { can, canWrite }, records, context));
  if (!isCurrent()) return true;
  tell("");
  if (!plan) return false;
  const refusal = checkPlanPermission(plan, { can, canWrite });
  if (refusal) return give(turn, replyWith(refusal));
  const answer = planReply(plan, ASKED);
  const message = answerMessage(answer);
  conversation.add(message);
  conversation.openPlan.current = message.id;
  noteText(conversation, answer.answer);
  return true;
}
