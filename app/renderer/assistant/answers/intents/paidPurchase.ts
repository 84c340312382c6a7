import { formatFixed, roundMoney } from "../../../core/basics/numbers";
import { compareTexts } from "../../../core/basics/texts";
import { isA } from "../../../core/reading/pieces";
import type { Purchase } from "../../../core/records/purchasing";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { replyWith } from "../aiAnswers";
import type { AssistantReply } from "../assistantReply";
import { localHelpAnswer } from "../help/localHelp";
import { toldDay } from "../records/readRecord";
import type { ExpenseReading } from "./bookkeeping";
import { expenseCategory } from "./spendingText";

// What was bought is booked already: paid as an expense, it would be spent twice and still be owed.

const isOwed = ({ unpaidAmount }: Purchase) => unpaidAmount > MONEY_EPSILON;

/** The purchases for which the supplier is paid; whoever says nothing of what for pays for such goods. */
export function purchasesPaid(
  text: string,
  { supplierName, amount, pieces = [] }: ExpenseReading,
  purchases: readonly Purchase[] = [],
): Purchase[] {
  const isForGoods = /货款|欠款|尾款|[纸墨]水?[钱款]|[那这]批|欠.*[付还][掉清了]/.test(text);
  const said = pieces.filter(({ kind }) => kind !== "supplier");
  const isForOther =
    said.some((piece) => isA("goods")(piece) || (piece.kind === "deed" && piece.deed === "buy")) ||
    expenseCategory(said.map((piece) => piece.text).join("")) !== null;
  if (!supplierName || (!isForGoods && isForOther)) return [];
  const theirs = purchases.filter((each) => each.supplierName === supplierName);
  const meant = theirs.filter((each) => isOwed(each) || each.totalAmount === amount);
  // Of what is settled already the last one is named.
  return meant.length > 0 || !isForGoods ? meant : theirs.sort((a, b) => compareTexts(b.date, a.date)).slice(0, 1);
}

/** Where the payment is entered, and what is to stand there then. */
export function tellPurchasePayment(paid: readonly Purchase[], reading: ExpenseReading): AssistantReply {
  const { supplierName, amount, accountName, told: { date = "" } = {}, pieces = [] } = reading;
  const owed = roundMoney(paid.reduce((sum, { unpaidAmount }) => sum + unpaidAmount, 0));
  const day = toldDay(pieces);
  // 3月4号那批的钱, or the one that was paid to the cent
  const isMeant = ({ date, unpaidAmount }: Purchase) => date === day || unpaidAmount === amount;
  const all = paid.filter(isOwed);
  const open = all.some(isMeant) ? all.filter(isMeant) : all;
  const [first, other] = open;
  const [settled] = paid;
  const link = { route: "purchases", filters: { search: supplierName, only: true } } as const;
  if (!first && settled) {
    const answer = `「${supplierName}」${settled.date} 的进货 ${formatFixed(settled.totalAmount)} 元已经记成付清了，不用再记。`;
    const isOther = amount !== null && amount !== settled.totalAmount;
    return replyWith(answer + (isOther ? `这 ${formatFixed(amount)} 元要是付别的货，先录那张进货单。` : ""), link);
  }
  const help = localHelpAnswer("以前欠供货商的货款付掉了怎么登记？", "purchases");
  const total =
    first && !other && roundMoney(first.paidAmount + Math.min(amount ?? first.unpaidAmount, first.unpaidAmount));
  // 就是三月四日进的那批 tells no day of the payment.
  const told = amount
    ? `${date && !open.some((each) => each.date === date) ? `${date} ` : ""}付了 ${formatFixed(amount)} 元，记在进货单上，不另记支出。`
    : "";
  const left = amount && amount < owed ? `，付了这笔还欠 ${formatFixed(roundMoney(owed - amount))} 元` : "";
  const steps = help.answer
    .replace("那张进货单", `「${supplierName}」${other ? "" : ` ${first?.date} `}的进货单`)
    .replace(
      "到现在一共付的钱",
      (words) => (total ? ` ${formatFixed(total)}` : words) + (accountName && `，付款账户选「${accountName}」`),
    );
  return {
    ...help,
    ...link,
    answer: `${told}账上还欠「${supplierName}」货款 ${formatFixed(owed)} 元${left}。${steps}`,
  };
}
