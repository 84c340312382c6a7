import { missingAccountName } from "../../../core/accounts";
import { formatFixed, sumMoney } from "../../../core/basics/numbers";
import { findOpenings } from "../../../core/openingPrepay";
import { BY_BALANCE } from "../../../core/payments";
import type { Money } from "../../../core/records/common";
import type { Account } from "../../../core/records/money";
import type { Order } from "../../../core/records/order";
import { UNASSIGNED_ACCOUNT_ID } from "../../../core/vocabulary";
import { parseImportPayMethod, saysHowPaid } from "./cells";
import { partsOf } from "./orderPlace";
import type { Place } from "./otherMoney";
import { addsWays } from "./paymentColumns";
import { type ImportContext, listOf, MOST_WORDS, type PreviewBuild } from "./preview";

/** What the sheet does not say of its orders. */
export interface Gaps {
  /** Orders that got the day of the import, or of the order above. */
  datedToday: number;
  datedAsAbove: number;
  nameless: number;
  /** The places of goods that were taken for those of the customer above. */
  continued: string[];
  /** The sums of orders that the ledger may have already, where either has no number for them. */
  repeats: Money[];
  /** The sums of numbered orders that the ledger has under another day. */
  otherDays: Money[];
  /** Those without a number that a file of this name has brought already: another file may be called so, too. */
  sameFile: Money[];
  /** Those that are left out because only new ones are wanted. */
  leftOut: Money[];
  /** The sums of those among them that have a number only now. */
  numberedSince: Money[];
  /** Those that were corrected or deleted here since an earlier import, with what became of them. */
  corrected: string[];
  /** Those that were corrected in the book, with what the ledger has. */
  correctedInBook: string[];
  /** Those that may have been corrected there, and come in all the same. */
  maybeCorrected: string[];
  /** Numbered orders that the ledger has with another sum, with both. */
  changed: string[];
  /** Orders that stay as they are though the sheet says that more was paid for them, with what the ledger does not know of. */
  paidSince: { order: string; called: string; amount: Money }[];
  /** The sheet tells what is owed, and nothing else of payments. */
  onlyDebts: boolean;
  /** What stays open on orders of which nobody can tell whether they were paid, by what the sheet says of it. */
  unclear: Map<string, { head: string; owed: Money[] }>;
  /** What deposits left open where the sheet tells how much, and not whether it was paid since; by the column. */
  rests: Map<string, Money[]>;
  /** What came back and lowers no debt. */
  returns: Money[];
  /** What came back for prepaid money that no order of the book had spent. */
  prepaidReturns: (Pick<Order, "customerId" | "customerName"> & { sum: Money })[];
  /** What was paid in several ways at once, by what the sheet says of them. */
  mixed: Map<string, Money[]>;
  /** What was paid into accounts that cannot take it, by the name in the sheet and the account that gets it instead. */
  moved: Map<string, Money[]>;
  /** What orders came to of which each line has a sum, taken for that of the whole order. */
  sharedDue: Money[];
  /** What was paid for orders of which it then says nothing. */
  settled: Money[];
  /** Debts that are written with a minus, where no payment proves that they are some. */
  belowZero: Money[];
  /** What is open of orders that were paid without their tax. */
  openTax: Money[];
  /** Deposits with an amount of their own that no order lacks. */
  deposits: Money[];
  /** Orders that may have been given up, with what the sheet says of it. */
  maybeVoid: { said: string; sum: Money }[];
  /** Those that are left out because their goods came back, with what the sheet says of it. */
  broughtBack: { said: string; sum: Money }[];
}

export const noGaps = (): Gaps => ({
  datedToday: 0,
  datedAsAbove: 0,
  nameless: 0,
  continued: [],
  repeats: [],
  otherDays: [],
  sameFile: [],
  leftOut: [],
  numberedSince: [],
  corrected: [],
  correctedInBook: [],
  maybeCorrected: [],
  changed: [],
  paidSince: [],
  settled: [],
  sharedDue: [],
  belowZero: [],
  openTax: [],
  deposits: [],
  maybeVoid: [],
  broughtBack: [],
  onlyDebts: false,
  unclear: new Map(),
  rests: new Map(),
  returns: [],
  prepaidReturns: [],
  mixed: new Map(),
  moved: new Map(),
});

/** How a text says that was paid. What a customer's balance paid is told apart where its sum is known. */
const waysIn = (howPaid: string, prepaid: Money) =>
  partsOf(howPaid.replace(/[\d.]+元?/g, "/"))
    .filter((part) => saysHowPaid(part) || (prepaid === 0 && parseImportPayMethod(part) === BY_BALANCE))
    .map(parseImportPayMethod);

/** Keeps in mind what was paid in several ways, or into an account that cannot take it. */
export function noteDoubts(
  { mixed, moved }: Gaps,
  { howPaid, accountId, missingAccount }: Place,
  paid: Money,
  prepaid: Money = 0,
): void {
  if (paid <= 0) return;
  if (new Set(waysIn(howPaid, prepaid)).size > 1) mixed.set(howPaid, [...(mixed.get(howPaid) ?? []), paid]);
  const move = JSON.stringify([missingAccount, accountId]);
  if (missingAccount) moved.set(move, [...(moved.get(move) ?? []), paid]);
}

const isOwnAccount = ({ id, active }: Account) => active && id !== UNASSIGNED_ACCOUNT_ID;

const DUES = ["amount", "price", "totalAmount"];

const totalOf = (amounts: readonly Money[]) => formatFixed(sumMoney(amounts, (amount) => amount));

/** What opening balances have to become for goods that went back to them. */
function tellOpenings({ prepays }: Pick<ImportContext, "prepays">, returned: Gaps["prepaidReturns"]): string {
  const sums = new Map<string, { name: string; sum: Money }>();
  for (const { customerId, customerName: name, sum } of returned) {
    sums.set(customerId, { name, sum: sum + (sums.get(customerId)?.sum ?? 0) });
  }
  const told = [...sums].map(([id, { name, sum }]) => {
    const openings = findOpenings(prepays).filter(({ customerId }) => customerId === id);
    const before = sumMoney(openings, ({ kind, amount }) => (kind === "refund" ? -amount : amount));
    return `${name}从 ${formatFixed(before)} 改成 ${formatFixed(before + sum)} 元`;
  });
  return listOf(told);
}

/** The gravest first. */
export function* tellGaps(
  { preview, context, mapping, today, headOf, costBasis, discounts }: PreviewBuild,
  gaps: Gaps,
): Generator<string> {
  const { orders, stats } = preview;
  const { datedToday, datedAsAbove, nameless, repeats, otherDays, settled, onlyDebts, unclear, rests, mixed, moved } =
    gaps;
  const { returns, prepaidReturns, corrected, correctedInBook, changed, paidSince, deposits, sameFile, leftOut } = gaps;
  const { maybeCorrected, numberedSince, sharedDue, maybeVoid, broughtBack, belowZero, openTax } = gaps;
  const hasOwnAccount = context.accounts.some(isOwnAccount);
  if (repeats.length > 0) {
    const how = context.onlyNewOrders
      ? "只是品名不同，请核对"
      : "写入会再记一遍；只要新的，请在「数据迁移」勾选「只导入新单据」再预演";
    yield `${repeats.length} 张单据（合计 ${totalOf(repeats)} 元）可能账上已有：日期、客户、金额都相同，${how}`;
  }
  if (maybeCorrected.length > 0) {
    const how = "是同一张的，请从表格里删掉再导入，并到「账目单据」修改原单";
    yield `${maybeCorrected.length} 张单据像是之前导入的，只是表里后来改过，写入会再记一遍：${listOf(maybeCorrected)}；${how}`;
  }
  if (otherDays.length > 0) {
    yield `${otherDays.length} 张单据（合计 ${totalOf(otherDays)} 元）账上已有：单号、客户、品名、金额都相同，只是日期不同，写入会再记一遍；如果之前导入时选的是另一列日期，请不要写入`;
  }
  if (sameFile.length > 0) {
    yield `${sameFile.length} 张没有单号的单据（合计 ${totalOf(sameFile)} 元）之前从「${context.sourceName}」导入过，不再写入；如果这是另一份同名的文件，请改个文件名再导入`;
  }
  if (corrected.length > 0) {
    const how = "确实要再写入的，请在「数据迁移」取消勾选「只导入新单据」再预演";
    yield `${corrected.length} 张单据之前导入过，后来在账上改过或删过，不再写入：${listOf(corrected)}；${how}`;
  }
  if (correctedInBook.length > 0) {
    yield `${correctedInBook.length} 张单据之前导入过，表里后来改了，没有再写入，请到「账目单据」修改原单：${listOf(correctedInBook)}`;
  }
  if (changed.length > 0) {
    const how = context.onlyNewOrders
      ? "没有写入，请到「账目单据」修改原单"
      : "写入会再记一遍；只要新的，请在「数据迁移」勾选「只导入新单据」再预演";
    yield `${changed.length} 张单据账上已有同一单号、只是金额不同，${how}：${listOf(changed)}`;
  }
  if (paidSince.length > 0) {
    const open = paidSince.map(({ called, amount }) => `${called}${formatFixed(amount)} 元`);
    yield `${paidSince.length} 张跳过的单据，表里写着收了钱，账上还欠着，请到「账目单据」登记收款：${listOf(open)}`;
  }
  if (leftOut.length > 0) {
    yield `${leftOut.length} 张没有单号的单据（合计 ${totalOf(leftOut)} 元）账上已有，不再写入；确实是另外的单据，请在「数据迁移」取消勾选「只导入新单据」再预演`;
  }
  if (numberedSince.length > 0) {
    yield `${numberedSince.length} 张单据（合计 ${totalOf(numberedSince)} 元）账上已有，只是当时没有单号，不再写入；确实是另外的单据，请在「数据迁移」取消勾选「只导入新单据」再预演`;
  }
  // A cash book with a column for each way to pay and one for what is owed says all there is to say.
  const isCashBook = "unpaid" in mapping && addsWays(headOf("received"));
  if (orders.length > 0 && !isCashBook && !DUES.some((key) => key in mapping)) {
    const onlyPaid = "received" in mapping ? "收了多少就记多少，不会有欠款" : "都会是 0 元";
    const result = stats.unpaidAmount > 0 ? "的应收按已收加未收算" : onlyPaid;
    yield `没有认出金额列：本批单据${result}；请在「认列」里选好「金额」或「应收金额」`;
  }
  if (
    ["received", "deposit", "status"].every((key) => mapping[key] === undefined) &&
    !onlyDebts &&
    stats.unpaidAmount > 0
  ) {
    const sum = formatFixed(stats.unpaidAmount);
    yield `没有认出「已收金额」和「结算状态」列：本批 ${sum} 元会全部记成客户欠款；收过钱的，请在表格里加一列「已收金额」`;
  }
  if (sharedDue.length > 0) {
    const head = headOf("totalAmount");
    yield `${sharedDue.length} 张单据不止一行，每行都写了「${head}」，按整单的金额只算一次（合计 ${totalOf(sharedDue)} 元）；如果是每行各自的金额，请在「认列」里给「金额」选「${head}」`;
  }
  if (discounts.basis === "unclear" && orders.length > 0) {
    const head = headOf("amount");
    yield `表里写了折扣，看不出「${head}」打过折没有，按打过折的记；没打过折的，请加一列「折后金额」再导入`;
  }
  if (costBasis === "unclear" && orders.length > 0) {
    const head = headOf("cost");
    yield `「${head}」按每件的成本算，再乘以数量；如果写的是整行的总成本，请把表头「${head}」改成「总成本」再导入`;
  }
  if (maybeVoid.length > 0) {
    const total = totalOf(maybeVoid.map(({ sum }) => sum));
    const said = listOf([...new Set(maybeVoid.map((each) => each.said))]);
    yield `${maybeVoid.length} 张单据（合计 ${total} 元）像是取消了的，会照常写入：${said}；没做的，请从表格里删掉那一行再导入`;
  }
  if (broughtBack.length > 0) {
    const total = totalOf(broughtBack.map(({ sum }) => sum));
    const said = listOf([...new Set(broughtBack.map((each) => each.said))]);
    yield `${broughtBack.length} 张单据（合计 ${total} 元）退了货，没有导入：${said}；退的是另一行卖出去的，请把这一行的金额和已收写成负数再导入`;
  }
  for (const [status, { head, owed }] of [...unclear].slice(0, MOST_WORDS)) {
    const how = /预存|储值/.test(status)
      ? "从预存里扣的，请加一列「预存抵扣」写上金额"
      : "付过的，请改成「已付」或填上已收金额";
    yield `「${head}」写的「${status}」看不出付了多少：${owed.length} 张（${totalOf(owed)} 元）按没付记；${how}`;
  }
  const others = [...unclear].slice(MOST_WORDS);
  if (others.length > 0) {
    const owed = others.flatMap(([, each]) => each.owed);
    const words = others.slice(0, MOST_WORDS).map(([status]) => `「${status}」`);
    yield `「${others[0]?.[1].head}」另有 ${others.length} 种写法也看不出付了多少，如${words.join("")}：${owed.length} 张（${totalOf(owed)} 元）按没付记`;
  }
  if (deposits.length > 0) {
    yield `${deposits.length} 笔定金（合计 ${totalOf(deposits)} 元）会各算一张单据；后面的单据金额里已经有定金的，请删掉定金那一行再导入`;
  }
  if (returns.length > 0) {
    const paid = headOf("received") || "已收";
    const how = `退了钱的，请把「${paid}」写成负数；冲欠款的，请从原单的金额里减掉，再删掉退货这一行`;
    yield `${returns.length} 张退货（${totalOf(returns)} 元）看不出退了钱没有，客户的欠款不会减少：${how}`;
  }
  if (prepaidReturns.length > 0) {
    const total = totalOf(prepaidReturns.map(({ sum }) => sum));
    const how = "写入后请到「客户档案」点「预存」，更正期初预存";
    yield `${prepaidReturns.length} 张退货（${total} 元）退到了预存，这批里没有用预存付的原单，客户的预存不会增加：${how}：${tellOpenings(context, prepaidReturns)}`;
  }
  for (const [key, left] of rests) {
    const [head, sum] = [headOf(key), totalOf(left)];
    yield `「${head}」只写了金额，看不出收了没有：${left.length} 张（${sum} 元）按没收记；收过的，请把「${head}」改成「已收」再导入`;
  }
  for (const [ways, paid] of [...mixed].slice(0, MOST_WORDS)) {
    yield `「${headOf("payMethod")}」写的「${ways}」不止一种付法：${paid.length} 张（${totalOf(paid)} 元）都按「${parseImportPayMethod(ways)}」记，请核对账户余额和客户的预存`;
  }
  for (const [move, paid] of hasOwnAccount ? [...moved].slice(0, MOST_WORDS) : []) {
    const [name, goesTo] = JSON.parse(move) as [string, string];
    const known = context.accounts.some((account) => account.name === name);
    const place = context.accounts.find(({ id }) => id === goesTo)?.name ?? missingAccountName(UNASSIGNED_ACCOUNT_ID);
    yield `收款账户「${name}」${known ? "已停用" : "不存在"}：${paid.length} 张单据的 ${totalOf(paid)} 元会记到「${place}」；要记到「${name}」，请先到「资金账户」${known ? "启用" : "建好"}再导入`;
  }
  if (settled.length > 0) {
    yield `${settled.length} 张单据的「${headOf("unpaid")}」空着，按已收清处理（合计 ${totalOf(settled)} 元），请核对`;
  }
  if (belowZero.length > 0) {
    const what = `${belowZero.length} 张单据的「${headOf("unpaid")}」写成了负数，按客户欠的钱记（合计 ${totalOf(belowZero)} 元）`;
    yield `${what}；是客户多付的，请在表格里填上「已收金额」再导入`;
  }
  if (openTax.length > 0) {
    const head = headOf("totalAmount");
    yield `${openTax.length} 张单据只收了不含税的钱，差的税（合计 ${totalOf(openTax)} 元）记成客户欠款；不用补的，请把「${head}」改成实际收的数再导入`;
  }
  if (gaps.continued.length > 0) {
    const how = "不是的，请在表格里写上客户再导入";
    yield `${gaps.continued.length} 行没有写日期和客户，算上一行客户的（如${gaps.continued[0]}）；${how}`;
  }
  if (nameless > 0) {
    yield `${nameless} 张单据没有客户名称，不会写入：和上一行是同一个客户的，请在表格里写「同上」；散客请写「散客」`;
  }
  if (datedAsAbove > 0) yield `${datedAsAbove} 张单据没有填日期，已按上面一张的日期记，请核对`;
  if (datedToday > 0 && mapping.businessDate !== undefined) {
    yield `${datedToday} 张单据没有填日期，会记在今天（${today}），算进今天的营业额；请在表格里补上再导入`;
  }
  if (mapping.businessDate === undefined && orders.length > 0) {
    yield `没有认出日期列：本批单据都会记在今天（${today}），算进今天的营业额；要记在原来的日子，请在表格里加一列「日期」`;
  }
  if (stats.receivedAmount > 0 && !hasOwnAccount) {
    const place = missingAccountName(UNASSIGNED_ACCOUNT_ID);
    yield `还没有资金账户：请先到「资金账户」建好再导入，否则这些收款都会挂在「${place}」上`;
  }
}
