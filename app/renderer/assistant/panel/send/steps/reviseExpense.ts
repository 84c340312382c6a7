import { PAY_METHOD_ACCOUNTS } from "../../../../core/cashFlow";
import { isA } from "../../../../core/reading/pieces";
import { readSentence, saidAnew } from "../../../../core/reading/readSentence";
import type { AppStore } from "../../../../state/appStore";
import { replyWith } from "../../../answers/aiAnswers";
import type { PaymentDraft } from "../../../answers/assistantReply";
import { mayBookExpense, reviseExpenseDraft, wholeName } from "../../../answers/intents/bookkeeping";
import { findMoneyWay, isBareSum, isToldMoney, onlyNamed } from "../../../answers/intents/moneyWay";
import { findAmount } from "../../../answers/intents/spendingText";
import { PAYMENT_NOTE } from "../../../answers/intents/toldPayment";
import { isWholeOrder } from "../../../answers/openDrafts";
import { withPayMethod } from "../../../answers/payments/paymentDraft";
import { type Args, isDeed, pastOf, readClause, tellCorrection } from "../../../answers/records/readRecord";
import { findWriteTool } from "../../../answers/records/writeTools";
import { replyTaskKind } from "../../../answers/sessionMemory";
import { shopWords } from "../../../answers/shopWords";
import { planFor } from "../../../tasks/writePlans/writePlan";
import { isDraftBooked, isDraftRunning, keepTyped, typedDraft } from "../../cards/useDraftBooking";
import type { AssistantMessage } from "../../message";
import { give } from "../answer";
import type { Step } from "../turn";
import { askRecords } from "./askRecords";
import { planReply } from "./planWrites";

/** Whether the message brought something new to talk of, and explained not only how something is done. */
export const holdsMatter = ({ answer, plan, harness }: AssistantMessage) =>
  plan !== undefined || harness !== undefined || (answer && (answer.agent || replyTaskKind(answer) !== "guide"));

const BOOKED = ["这笔已经记账了，还差一些信息：", "这笔已经记账了，要改的话点「生成草稿」，核对后保存："] as const;

const EXPENSE = findWriteTool("expense", "update");

/** The payment with another amount, day or way that it came; null when the sentence says anything else. */
function revisePayment(draft: PaymentDraft, args: Args, said: string, { accounts }: AppStore): PaymentDraft | null {
  const { amount = draft.amount, date = draft.date, account, ...others } = args;
  const [method = draft.payMethod] = Object.entries(PAY_METHOD_ACCOUNTS).find(([, name]) => name === account) ?? [];
  const note = draft.note.startsWith(PAYMENT_NOTE) ? `${draft.note}，${said}` : draft.note;
  const unsure = draft.unsure?.filter((field) => !((field === "payMethod" ? "account" : field) in args));
  const revised = { ...draft, amount: Number(amount), date: String(date), note, ...(unsure && { unsure }) };
  return Object.keys(others).length > 0 ? null : withPayMethod(revised, method, accounts);
}

/** 是跟东方律所的人吃的 and 结的是2月份那单 only say more of it, and 是去年12月11号那单 tells no day of the payment. */
const OF_ORDER = /那[单笔批张]/;
const SAYS_MORE = /^(?:[这那]|[结付还给]的)?是(?!不|谁|哪|什).+(?:的|那[单笔批次])(?:$|[,，])/;

/**
 * "不是500，是560" corrects the expense or the payment that was drafted last, until something else is talked of. One that is
 * booked already is changed like any other record.
 */
export const reviseExpense: Step = (turn) => {
  const { panel, question, files } = turn;
  const { conversation } = panel;
  const app = panel.app();
  const message = conversation.state.messages.filter(holdsMatter).at(-1);
  const { expenseDraft: last, paymentDraft } = message?.answer ?? {};
  const card = last ?? paymentDraft;
  if (!message || !card || files.length > 0 || isDraftRunning(card.id)) return false;
  const draft = typedDraft(card);
  const shop = shopWords(app);
  const { pieces, typed } = readClause(question, shop);
  // 老张 300 and 打车30 are money of their own; 只给了500 and 不是现金，微信转的 are not.
  const isOther =
    isWholeOrder(readSentence(question, shop)) ||
    onlyNamed(pieces) !== undefined ||
    (isToldMoney(readSentence(question, shop).pieces) &&
      pastOf(pieces).size === 0 &&
      !pieces.some((piece) => isDeed(piece, "change") && /[错反]/.test(piece.text)) &&
      !isBareSum(pieces, paymentDraft !== undefined || draft.amount === 0));
  // 还有两块袋子钱没算，一共十八 behind a draft of 16 is the whole of both.
  const sum = last && pieces.some(isA("link")) ? findAmount(pieces) : null;
  const isSumOfBoth = pieces.some((piece) => "value" in piece && Number(piece.value) + draft.amount === sum);
  const args = isSumOfBoth
    ? { amount: Number(sum), remark: `${last?.remark}，${question}` }
    : isOther
      ? null
      : tellCorrection({ pieces, typed }, EXPENSE, { amount: draft.amount });
  // The card goes on below the reply, where the user looks; the old one could still be booked.
  const takeAway = () =>
    message.answer?.fileReport
      ? conversation.changeAnswer(message.id, { expenseDraft: undefined, paymentDraft: undefined })
      : conversation.remove(message.id);
  const isBooked = isDraftBooked(card.id);
  const before = last ? typedDraft(last).remark : draft.note.replace(PAYMENT_NOTE, "");
  const more = SAYS_MORE.test(question) && !pieces.some(isA("asks")) ? `${before}，${question}` : null;
  // 说错了，是启明中学 is no field of the card, and another sum may be for another order: then the whole is said anew.
  const anew = saidAnew(before, question, shop);
  const whole = anew ?? (last ? null : OF_ORDER.test(question) && args ? `${before}，${question}` : more);
  if (whole && !isBooked && !(last && args) && findMoneyWay(readSentence(whole, shop).pieces)) {
    takeAway();
    return askRecords({ ...turn, question: whole });
  }
  if (paymentDraft) {
    const revised = isBooked || !args ? null : revisePayment(typedDraft(paymentDraft), args, question, app);
    if (!revised) return false;
    takeAway();
    return give(turn, replyWith("收款已改好，核对无误后点「确认收款」。", { paymentDraft: keepTyped(revised) }));
  }
  // 供电公司 names who was paid, and 给供电公司付了18 behind a draft of 12 tells of another payment.
  const isSame = !isOther || findAmount(pieces) === draft.amount;
  const payee = draft.missing.includes("收款方") && !args?.payee && isSame ? wholeName("", question, shop) : "";
  const told = payee ? { ...args, payee } : (args ?? (more && { remark: more }));
  if (!last || !told || !mayBookExpense(app)) return false;

  if (isBooked) {
    const target = app.latest("expenses", last.id)?.code;
    if (!target) return false;
    const plan = planFor(question, [{ tool: EXPENSE, args: { target, ...told } }], app);
    return give(turn, planReply(plan, BOOKED));
  }
  const revised = reviseExpenseDraft({ ...typedDraft(last), ...(anew && { remark: anew }), id: last.id }, told, app);
  takeAway();
  return give(turn, replyWith(`${revised.told}核对无误后点「确认记账」。`, { expenseDraft: keepTyped(revised.draft) }));
};
