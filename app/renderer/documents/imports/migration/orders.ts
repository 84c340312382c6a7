import { datePart } from "../../../core/basics/dates";
import { roundMoney, sumMoney } from "../../../core/basics/numbers";
import { payStatusOf } from "../../../core/orderMath";
import { BY_BALANCE } from "../../../core/payments";
import type { DateText, Money } from "../../../core/records/common";
import type { Order } from "../../../core/records/order";
import { FORMER_OPERATOR, MONEY_EPSILON, ON_ACCOUNT, WALK_IN } from "../../../core/vocabulary";
import { NUMBERLESS } from "./bookedOrder";
import { leaveOutCarriedOver } from "./carriedOver";
import {
  createUniqueCodes,
  isBroughtBack,
  isCancelled,
  isDoubtfulBesideDeposit,
  isUnpaidStatus,
  isVoidStatus,
  keyOf,
  mayBeVoid,
  owedInText,
  paidInStatus,
  paidOnTop,
  saysHowPaid,
} from "./cells";
import { normalizeHeader } from "./columns";
import { nameContinuedRows } from "./continuedRows";
import { createCustomerFinder } from "./customerFinder";
import { holdPrepaid, warnOfBalances, warnOfMissingPrepays, warnOfOpenings } from "./doubleCounting";
import { PAID_ON, WITH_TAX } from "./kinds";
import { readAmounts, saysOwed, textIn, typedIn } from "./orderCells";
import { noGaps, noteDoubts, tellGaps } from "./orderGaps";
import { readMoney } from "./orderMoney";
import { findSilentRest, hasOnlyDeposits, statusIn, wordKeyIn } from "./orderPayments";
import { findPlace, partPayment } from "./orderPlace";
import { importedOrder, withMoneyEntries } from "./orderRecord";
import { costOf, groupRows, holdsNoMoney, type RowGroup } from "./orderRows";
import {
  createDepositFinder,
  createRepaymentCheck,
  findOtherMoney,
  isOnlyPaid,
  isPaidAhead,
  isSale,
  mayBeRepayment,
  type OtherMoney,
  type Owed,
  partOtherMoney,
} from "./otherMoney";
import { addOrder, type ImportContext, type PreviewBuild, type RowParser } from "./preview";
import { watchRepeats } from "./repeatedOrders";
import { type ReturnedGoods, watchReturns } from "./returnedGoods";
import type { ImportRow } from "./rows";
import { settleOtherMoney } from "./settledMoney";
import { watchOddSums } from "./sheetSums";
import { leaveOutTotals } from "./totalRows";
import { RETURNED, SOLD, SPENT, watchUnreadMoney } from "./unreadMoney";

/** Orders of another program: each row is a line of one. */
export const parseOrders: RowParser = function* (build) {
  const { preview, context, mapping, today, headOf, fail, skip, leaveOut, warn } = build;
  const codes = createUniqueCodes(context.orders.map(({ code }) => code));
  const gaps = noGaps();
  // What was agreed with a customer is no sale. Only a name may tell of one where nothing else does.
  const names = preview.sheetName + preview.sourceName;
  const isPriceList =
    (!/销售|流水|营业|开单|订单|出货|送货|[记日]账/.test(names) || /价|协议/.test(names)) &&
    mapping.price !== undefined &&
    ["code", "businessDate", "qty", ...SALE_SUMS].every((key) => mapping[key] === undefined);
  const keyBelow = (heads: RegExp) =>
    Object.keys(build.unread).find((key) => heads.test(normalizeHeader(headOf(key)))) ?? "";
  const [soldKey, spentKey] = [keyBelow(SOLD), keyBelow(SPENT)];
  /** What customers owe, of the ledger and of this book. */
  const debts = new Map<string, { day: DateText; amount: Money }[]>();
  const addDebt = (customerName: string, day: DateText, amount: Money) => {
    if (amount === 0) return;
    const own = debts.get(keyOf(customerName));
    if (own) own.push({ day, amount });
    else debts.set(keyOf(customerName), [{ day, amount }]);
  };
  for (const order of context.orders) addDebt(order.customerName, datePart(order.businessDate), order.unpaidAmount);
  const finder = createCustomerFinder(build);
  const operatorOf = createOperatorFinder(context);
  const unreadMoney = watchUnreadMoney(build);
  const oddSums = watchOddSums();
  const otherMoney: OtherMoney[] = [];
  const returned: ReturnedGoods[] = [];

  const rows = nameContinuedRows(yield* leaveOutTotals(build), gaps.continued);
  const found = (yield* groupRows({ ...build, rows })).flatMap(partOtherMoney);
  const tellsPayments = mapping.received !== undefined && !hasOnlyDeposits(build);
  const tellsState = mapping.status !== undefined && !PAID_ON.test(normalizeHeader(headOf("status")));
  const onlyDebts = !tellsPayments && !tellsState && found.some(tellsDebt);
  gaps.onlyDebts = onlyDebts;
  // Beside a deposit, nobody knows whether the debt was left out or paid.
  const isDebtless = (rows: RowGroup["rows"]) =>
    onlyDebts && ["unpaid", "received"].every((key) => textIn(rows, key) === "");
  const moneyOf = (group: RowGroup) => {
    const quiet = { ...build, warn: () => {} };
    const read = readMoney(quiet, group, statusIn(build, group.rows), false, isDebtless(group.rows));
    return typeof read === "string" ? undefined : read.money;
  };
  const groups = leaveOutCarriedOver(build, found, moneyOf);
  const repeatOf = yield* watchRepeats(build, gaps, groups, moneyOf);
  // Of a deposit, the order that it was for tells whether it was a sale, and of other money, what its customer owes.
  const paid = new Set(groups.filter((each) => isPaidAhead(each) || each.rows.every(isOnlyPaid)));
  const deposits = createDepositFinder(build, groups);
  const toldDebts = new Set<string>();
  const findRepayment = createRepaymentCheck(build);
  for (const group of [...groups.filter((each) => !paid.has(each)), ...paid]) {
    const { first, rows, number, day, unclearDay, isCarried } = group;
    yield;
    const customerName = first.text("customerName");
    if (customerName === "" && rows.every(holdsNoMoney)) {
      skip(first, "没有客户也没有金额，不是单据，已跳过");
      continue;
    }
    if (typedIn(rows, spentKey) && rows.every(holdsNoMoney)) {
      skip(first, `支出 ${textIn(rows, spentKey)} 不是销售，已跳过：要记的，请记到「日常支出」`);
      continue;
    }
    if (isPriceList) {
      fail(first, "只有单价，看不出卖了没有，没有导入：是卖出去的，请加一列「数量」");
      continue;
    }
    if (customerName === "") {
      fail(first, "没有客户名称，整单跳过");
      gaps.nameless++;
      continue;
    }
    const told = statusIn(build, rows);
    const isReturn = first.isReturn || ["amount", "totalAmount"].some((key) => (typedIn(rows, key) ?? 0) < 0);
    // Of what came back, the money went back: the sale itself was another order.
    const status = isReturn && /已退|^退单/.test(told) ? "已结清" : told;
    const sold = textIn(rows, soldKey);
    // What came in for it may have stayed in the shop.
    const isDoubtful = isCancelled(status) && !/作废|已/.test(status) && readAmounts(rows).received > 0;
    if ((isVoidStatus(status) && !isDoubtful) || /^(?:[否未没不×]|n)/i.test(sold)) {
      skip(first, `单据状态是「${isVoidStatus(status) ? status : sold}」，已跳过`);
      continue;
    }
    const backKey = isReturn ? undefined : findBroughtBack(build, rows);
    if (backKey) {
      const said = `「${headOf(backKey)}」写的「${textIn(rows, backKey)}」`;
      leaveOut(first, `${said}，已跳过`);
      gaps.broughtBack.push({ said, sum: sumMoney(rows, costOf) || (typedIn(rows, "totalAmount") ?? 0) });
      continue;
    }
    const partBack = isReturn ? undefined : rows.find((row) => rows.length > 1 && isBroughtBack(row.text("remark")));
    if (partBack) {
      const said = `「${headOf("remark")}」写的「${partBack.text("remark")}」`;
      warn(partBack, `${said}，这一行还是算卖出去的：退了的，请从表格里删掉这一行再导入`);
    }
    // Its money would raise the accounts and the turnover of a day that nobody meant.
    if (unclearDay) {
      fail(first, `日期「${unclearDay}」看不出是哪天，整单不写入；请改成 2026-12-05 这样再导入`);
      continue;
    }
    const date = first.text("businessDate") && !isCarried ? first.date("businessDate", today) : day || today;
    if (date > today) {
      fail(first, `日期 ${date} 还没到，整单不写入；请核对年份和日期，改好再导入`);
      continue;
    }
    const own = debts.get(keyOf(customerName)) ?? [];
    const owed: Owed = {
      debts: own.flatMap(({ amount }) => (amount > 0 ? amount : [])),
      open: sumMoney(own, ({ day, amount }) => (day <= date ? amount : 0)),
    };
    const other = findOtherMoney(build, { rows }, status, owed) ?? findRepayment(rows, customerName, date);
    const place = findPlace(build, rows, status);
    const describe = (found: Pick<OtherMoney, "kind" | "amount">): OtherMoney => {
      // A debt below 0 takes it off those above.
      const isOffDebt = typedIn(rows, "unpaid") === -found.amount;
      return {
        ...found,
        place,
        row: rows[0] ?? first,
        customerName,
        date,
        isOffDebt,
        orderId: deposits.orderOf(group),
      };
    };
    const notSold = other && describe(other);
    const isDeposit = notSold !== undefined && !notSold.orderId && isSale(build, notSold);
    if (notSold && !isDeposit) {
      otherMoney.push(notSold);
      if (notSold.kind === "repayment") addDebt(customerName, date, -notSold.amount);
      continue;
    }
    const unreadKey = findUnreadSum(rows);
    if (unreadKey) {
      const written = rows.map((row) => row.text(unreadKey)).find((text) => /\d/.test(text));
      fail(first, `「${headOf(unreadKey)}」写的「${written}」看不出是多少，整单没有导入：请改成数字再导入`);
      continue;
    }
    const deposit = isDeposit ? undefined : deposits.find(group);
    const read = readMoney(
      build,
      { first, rows },
      status,
      mayBeRepayment(build, group, owed),
      isDebtless(rows),
      deposit,
    );
    if (typeof read === "string") {
      fail(first, read);
      continue;
    }
    const { money, excess, leftForDeposit } = read;
    const { items, totalAmount, receivedAmount, prepayAmount, unpaidAmount } = money;
    const repeat = repeatOf(group, customerName, money);
    if (repeat === "known") continue;
    addDebt(customerName, date, unpaidAmount);

    const operator = operatorOf(first.text("operatorName"));
    const code = codes.unique(number) || codes.next(NUMBERLESS, date, preview.orders.length);
    if (repeat === "changed") {
      warn(first, `已有单号「${number}」同一天同一客户的单据，只是金额不同；会另存为「${code}」，请核对是否重复`);
    }
    const made = importedOrder(build, date, {
      code,
      customerName,
      customerPhone: first.text("customerPhone"),
      contact: first.text("contact"),
      taskName: first.text("taskName"),
      projectName: first.text("projectName"),
      ...money,
      costAmount: sumMoney(items, ({ qty, cost }) => qty * cost),
      payMethod: place.payMethod === BY_BALANCE ? "无" : place.payMethod,
      accountId: place.accountId,
      status: payStatusOf({ unpaid: unpaidAmount, paid: receivedAmount }),
      remark: first.text("remark"),
      ...operator,
      customerId: finder.find(first, customerName)?.id ?? "",
      ...(number && number !== code && { legacyNo: number }),
      costKnown: mapping.cost !== undefined && items.some(({ cost }) => cost > 0),
    });
    if (deposit && leftForDeposit > 0) deposit.orderId = made.id;
    if (typedIn(rows, "unpaid") !== undefined) toldDebts.add(made.id);
    const parts =
      prepayAmount > 0 || textIn(rows, "accountName") ? [] : partPayment(place, receivedAmount, context.accounts);
    if (parts.length === 0) noteDoubts(gaps, place, roundMoney(receivedAmount - prepayAmount), prepayAmount);
    const silentRest = unpaidAmount > 0 && findSilentRest(build, rows);
    const voidKey = isReturn ? undefined : ["status", "remark"].find((key) => mayBeVoid(textIn(rows, key)));
    if (voidKey)
      gaps.maybeVoid.push({ said: `「${headOf(voidKey)}」写的「${textIn(rows, voidKey)}」`, sum: totalAmount });
    else if (silentRest) gaps.rests.set(silentRest, [...(gaps.rests.get(silentRest) ?? []), unpaidAmount]);
    else if (unpaidAmount > 0 && isUnclear(build, rows, status, made)) {
      const head = headOf(wordKeyIn(build, rows) ?? "");
      gaps.unclear.set(status, { head, owed: [...(gaps.unclear.get(status)?.owed ?? []), unpaidAmount] });
    }
    const order = withMoneyEntries(made, parts);
    if (totalAmount - order.wipeAmount < Math.min(0, receivedAmount)) {
      returned.push({ order, lowers: loweredBy(rows, place, order) });
    }
    unreadMoney.look(order, rows);
    oddSums.look(rows);
    addOrder(preview, order);
    if (excess > 0) otherMoney.push(describe({ kind: "excess", amount: excess }));
    if (isDeposit) gaps.deposits.push(totalAmount);
    if (
      (mapping.amount ?? mapping.price) === undefined &&
      rows.filter((row) => row.numberOrNone("totalAmount")).length > 1
    )
      gaps.sharedDue.push(totalAmount);
    if (isDebtless(rows)) gaps.settled.push(receivedAmount);
    const isBelowZero = (typedIn(rows, "unpaid") ?? 0) < 0 && typedIn(rows, "received") === undefined;
    if (isBelowZero && unpaidAmount > 0 && unpaidAmount < totalAmount) gaps.belowZero.push(unpaidAmount);
    const isTaxOpen = WITH_TAX.test(normalizeHeader(headOf("totalAmount"))) && typedIn(rows, "unpaid") === undefined;
    if (isTaxOpen && unpaidAmount > 0 && receivedAmount === sumMoney(rows, costOf)) gaps.openTax.push(unpaidAmount);
    if (first.text("businessDate") === "") gaps[day ? "datedAsAbove" : "datedToday"]++;
  }
  // What one walk-in pays or brings back is no other's debt.
  const older = context.orders.filter(
    ({ unpaidAmount, customerName }) => unpaidAmount > MONEY_EPSILON && customerName !== WALK_IN,
  );
  const returns = watchReturns(build, returned, older);
  for (const { place, amount } of settleOtherMoney(build, otherMoney, { returns, older, toldDebts }))
    noteDoubts(gaps, place, amount);
  gaps.paidSince = gaps.paidSince.flatMap((open) => {
    const repaid = preview.repayments.filter(({ orderId }) => orderId === open.order);
    const amount = roundMoney(open.amount - sumMoney(repaid, ({ payment }) => payment.amount));
    return amount > 0 ? { ...open, amount } : [];
  });
  for (const { lowers, order, sum } of returns.finish()) {
    if (lowers === "prepaid") gaps.prepaidReturns.push({ ...order, sum });
    else gaps.returns.push(sum);
  }
  holdPrepaid(build);
  warnOfMissingPrepays(build);
  warnOfOpenings(build);
  warnOfBalances(build);
  // Below thousands of rows nobody would read them.
  preview.warnings.unshift(...tellGaps(build, gaps), ...unreadMoney.tell(), ...oddSums.tell());
};

const SUMS_DUE = ["amount", "totalAmount", "price"];
const SALE_SUMS = ["amount", "totalAmount", "received", "deposit", "unpaid", "status"];

/**
 * The column that says of a whole order that its goods came back. Whether it is their sale, or a row of its own for what was
 * sold before, nobody can tell; beside a sum that went back, the rest was sold.
 */
function findBroughtBack({ unread, headOf }: PreviewBuild, rows: RowGroup["rows"]): "status" | "remark" | undefined {
  const sums = ["refunded", ...Object.keys(unread).filter((key) => RETURNED.test(headOf(key).trim()))];
  if (sums.some((key) => typedIn(rows, key)) || (typedIn(rows, "received") ?? 0) < 0) return undefined;
  // A remark is that of its own line, and the state beside the first one that of all.
  return (["status", "remark"] as const).find((key) =>
    rows.every((row, index) => isBroughtBack(row.text(key)) || (key === "status" && index > 0 && !row.text(key))),
  );
}

/** The column with a figure that nobody can read, such as 约200, where nothing else tells what the order came to. */
function findUnreadSum(rows: RowGroup["rows"]): string | undefined {
  const isKnown = rows.some((row) => costOf(row) || ["totalAmount", "unpaid"].some((key) => row.numberOrNone(key)));
  const isUnread = (row: ImportRow, key: string) => /\d/.test(row.text(key)) && row.numberOrNone(key) === undefined;
  return isKnown ? undefined : SUMS_DUE.find((key) => rows.some((row) => isUnread(row, key)));
}

const tellsDebt = ({ rows }: RowGroup) =>
  rows.some((row) => row.numberOrNone("unpaid") !== undefined || saysOwed(row.text("unpaid")));

/** What the money lowers that did not go back for returned goods. */
function loweredBy(
  rows: RowGroup["rows"],
  { howPaid, payMethod }: Pick<OtherMoney["place"], "howPaid" | "payMethod">,
  { refundedAmount = 0, remark }: Order,
): ReturnedGoods["lowers"] {
  if (payMethod === BY_BALANCE) return "prepaid";
  const isNonePaid = typedIn(rows, "received") === 0 && !saysHowPaid(howPaid);
  const isOffDebt = refundedAmount > 0 || isNonePaid || (typedIn(rows, "unpaid") ?? 0) < 0;
  return isOffDebt || payMethod === ON_ACCOUNT || /欠|未付|[记冲抵][账帐]/.test(howPaid + remark) ? "debt" : "";
}

/** Whether a word beside what was received may say that more was paid: 补200, but not 部分付款, 欠尾款 or 付100 of 100. */
const mayAddPayment = (status: string, { receivedAmount }: Order) =>
  /[付收结清补退转到折免减]/.test(status) &&
  !/[部半欠未没待差]|[定订]金|首[付款]/.test(status) &&
  !paidOnTop(status) &&
  paidInStatus(status) !== receivedAmount;

/** Whether the sheet says something of the payment that leaves open how much it was. */
function isUnclear(build: PreviewBuild, rows: RowGroup["rows"], status: string, order: Order): boolean {
  const key = wordKeyIn(build, rows);
  if (!key || isUnpaidStatus(status) || owedInText(status)) return false;
  if (key === "status" && textIn(rows, "received") && !hasOnlyDeposits(build)) {
    return typedIn(rows, "status") === undefined && mayAddPayment(status, order);
  }
  return order.receivedAmount <= 0 || isDoubtfulBesideDeposit(status, order.totalAmount);
}

/** Turnover counts by id: under that of whoever imports, the orders of all who ever worked here would be theirs. */
function createOperatorFinder({ users, operatorId, operatorName }: ImportContext) {
  const ids = new Map(users.map(({ id, name }) => [keyOf(name), id]));
  return (name: string) =>
    name === "" || name === operatorName
      ? { operatorId, operatorName }
      : { operatorId: ids.get(keyOf(name)) ?? `${FORMER_OPERATOR}${keyOf(name)}`, operatorName: name };
}
