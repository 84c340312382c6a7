import { missingAccountName } from "../../../core/accounts";
import { formatFixed, roundMoney, sumMoney } from "../../../core/basics/numbers";
import { findActiveAccount, findDefaultAccountId } from "../../../core/cashFlow";
import { payStatusOf } from "../../../core/orderMath";
import { BY_BALANCE } from "../../../core/payments";
import type { Money } from "../../../core/records/common";
import type { Account } from "../../../core/records/money";
import type { Order } from "../../../core/records/order";
import { FORMER_OPERATOR, ON_ACCOUNT, UNASSIGNED_ACCOUNT_ID } from "../../../core/vocabulary";
import { leaveOutCarriedOver } from "./carriedOver";
import {
  createUniqueCodes,
  isDoubtfulBesideDeposit,
  isUnpaidStatus,
  isVoidStatus,
  keyOf,
  owedInText,
  paidInStatus,
  paidOnTop,
  parseImportPayMethod,
  payMethodInStatus,
  saysHowPaid,
} from "./cells";
import { createCustomerFinder } from "./customerFinder";
import { warnOfBalances, warnOfMissingPrepays, warnOfOpenings } from "./doubleCounting";
import { saysOwed, textIn, typedIn } from "./orderCells";
import { readMoney } from "./orderMoney";
import { findSilentRest, hasOnlyDeposits, statusIn, wordKeyIn } from "./orderPayments";
import { importedOrder, withMoneyEntries } from "./orderRecord";
import { costOf, groupRows, type RowGroup } from "./orderRows";
import {
  findOtherMoney,
  isPaidAhead,
  isSale,
  type OtherMoney,
  type Place,
  partOtherMoney,
  settleOtherMoney,
} from "./otherMoney";
import { addOrder, type ImportContext, listOf, MOST_WORDS, type PreviewBuild, type RowParser } from "./preview";
import { createRepeatFinder, goodsOf, NUMBERLESS } from "./repeatedOrders";
import { setOffReturns } from "./returnedGoods";
import type { ImportRow } from "./rows";
import { watchOddSums } from "./sheetSums";
import { leaveOutTotals } from "./totalRows";
import { watchUnreadMoney } from "./unreadMoney";

/** Orders of another program: each row is a line of one. */
export const parseOrders: RowParser = function* (build) {
  const { preview, context, mapping, today, headOf, fail, skip, warn } = build;
  const codes = createUniqueCodes(context.orders.map(({ code }) => code));
  const repeats = createRepeatFinder(context.orders);
  // An import that broke off is begun again with the same file.
  const ofThisFile = createRepeatFinder(
    context.orders.filter(({ importSource }) => importSource === context.sourceName),
  );
  const gaps: Gaps = {
    datedToday: 0,
    datedAsAbove: 0,
    nameless: 0,
    repeats: [],
    otherDays: [],
    sameFile: [],
    changed: [],
    paidSince: [],
    settled: [],
    deposits: [],
    onlyDebts: false,
    unclear: new Map(),
    rests: new Map(),
    returns: [],
    mixed: new Map(),
    moved: new Map(),
  };
  const debtors = new Set<string>();
  const finder = createCustomerFinder(build);
  const operatorOf = createOperatorFinder(context);
  const unreadMoney = watchUnreadMoney(build);
  const oddSums = watchOddSums();
  const otherMoney: OtherMoney[] = [];
  /** Goods that came back without a word on their money. */
  const returned: Order[] = [];

  const found = (yield* groupRows({ ...build, rows: yield* leaveOutTotals(build) })).flatMap(partOtherMoney);
  const tellsPayments = mapping.received !== undefined && !hasOnlyDeposits(build);
  const onlyDebts = !tellsPayments && mapping.status === undefined && found.some(tellsDebt);
  gaps.onlyDebts = onlyDebts;
  // Beside a deposit, nobody knows whether the debt was left out or paid.
  const isDebtless = (rows: RowGroup["rows"]) =>
    onlyDebts && ["unpaid", "received"].every((key) => textIn(rows, key) === "");
  const groups = leaveOutCarriedOver(build, found, (group) => {
    const read = readMoney(
      { ...build, warn: () => {} },
      group,
      statusIn(build, group.rows),
      false,
      isDebtless(group.rows),
    );
    return typeof read === "string" ? undefined : read.money;
  });
  // Of a deposit, the order that it was for tells whether it was a sale.
  const ahead = new Set(groups.filter(isPaidAhead));
  for (const group of [...groups.filter((each) => !ahead.has(each)), ...ahead]) {
    const { first, rows, number, day, unclearDay, isCarried } = group;
    yield;
    const customerName = first.text("customerName");
    if (customerName === "" && rows.every(holdsNoMoney)) {
      skip(first, "没有客户也没有金额，不是单据，已跳过");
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
    const status = isReturn && /已退/.test(told) ? "已结清" : told;
    if (isVoidStatus(status)) {
      skip(first, `单据状态是「${status}」，已跳过`);
      continue;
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
    const other = findOtherMoney(build, { rows }, status, debtors.has(customerName));
    const place = findPlace(build, rows, status);
    const describe = (found: Pick<OtherMoney, "kind" | "amount">): OtherMoney => {
      // A debt below 0 takes it off those above.
      const isOffDebt = typedIn(rows, "unpaid") === -found.amount;
      return { ...found, place, row: rows[0] ?? first, customerName, date, isOffDebt };
    };
    const notSold = other && describe(other);
    const isDeposit = notSold !== undefined && isSale(build, notSold);
    if (notSold && !isDeposit) {
      otherMoney.push(notSold);
      continue;
    }
    const read = readMoney(build, { first, rows }, status, debtors.has(customerName), isDebtless(rows));
    if (typeof read === "string") {
      fail(first, read);
      continue;
    }
    const { money, excess } = read;
    const { items, totalAmount, receivedAmount, prepayAmount, unpaidAmount } = money;
    if (unpaidAmount > 0) debtors.add(customerName);
    const booked = { customerName, day, totalAmount, number };
    const byGoods = { ...booked, number: number || goodsOf(items) };
    const called = `${customerName}${number ? `「${number}」` : ` ${day}`}`;
    const skipKnown = (reason: string) => {
      skip(first, `${reason}，已跳过`);
      const paid = roundMoney(repeats.openAmount(byGoods) - unpaidAmount);
      if (paid > 0) gaps.paidSince.push(`${called} ${formatFixed(paid)} 元`);
    };
    const isKnown = repeats.isKnown(booked);
    if (number && (isKnown || repeats.isKnownWithoutDay(booked, items))) {
      skipKnown(`疑似重复（同旧单号 / ${isKnown ? "日期 / 客户" : "客户 / 品名"} / 金额）`);
      continue;
    }
    if (number && repeats.isKnownOnOtherDay(booked, items)) gaps.otherDays.push(totalAmount);
    const sumBefore = number ? repeats.findOtherSum(booked) : undefined;
    if (sumBefore !== undefined) {
      gaps.changed.push(`${called}账上 ${formatFixed(sumBefore)} 元、表里 ${formatFixed(totalAmount)} 元`);
      if (context.onlyNewOrders) {
        skip(first, `已有单号「${number}」同一天同一客户的单据，只是金额不同，已跳过`);
        continue;
      }
    }
    if (number) repeats.add(booked);
    else {
      const isAlike = repeats.takeEqual(booked);
      const hasSameGoods = repeats.takeEqual(byGoods);
      const same = `日期 / 客户 / 金额${hasSameGoods ? " / 品名" : ""}`;
      const isImported = day !== "" && ofThisFile.takeEqual(byGoods);
      if (isImported || (hasSameGoods && context.onlyNewOrders)) {
        skipKnown(`没有单号，账上已有${same}都相同的单据`);
        if (!context.onlyNewOrders) gaps.sameFile.push(totalAmount);
        continue;
      }
      if (isAlike || hasSameGoods) {
        warn(first, `没有单号，账上已有${same}都相同的单据，仍会写入`);
        gaps.repeats.push(totalAmount);
      }
    }

    const operator = operatorOf(first.text("operatorName"));
    const code = codes.unique(number) || codes.next(NUMBERLESS, date, preview.orders.length);
    if (sumBefore !== undefined) {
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
    noteDoubts(gaps, place, roundMoney(receivedAmount - prepayAmount));
    const silentRest = unpaidAmount > 0 && findSilentRest(build, rows);
    if (silentRest) gaps.rests.set(silentRest, [...(gaps.rests.get(silentRest) ?? []), unpaidAmount]);
    else if (unpaidAmount > 0 && isUnclear(build, rows, status, made)) {
      const head = headOf(wordKeyIn(build, rows) ?? "");
      gaps.unclear.set(status, { head, owed: [...(gaps.unclear.get(status)?.owed ?? []), unpaidAmount] });
    }
    const order = withMoneyEntries(made);
    if (totalAmount < 0 && receivedAmount === 0) returned.push(order);
    unreadMoney.look(order, rows);
    oddSums.look(rows);
    addOrder(preview, order);
    if (excess > 0) otherMoney.push(describe({ kind: "excess", amount: excess }));
    if (isDeposit) gaps.deposits.push(totalAmount);
    if (isDebtless(rows)) gaps.settled.push(receivedAmount);
    if (first.text("businessDate") === "") gaps[day ? "datedAsAbove" : "datedToday"]++;
  }
  for (const { place, amount } of settleOtherMoney(build, otherMoney)) noteDoubts(gaps, place, amount);
  const isOnAccount = ({ payMethod }: Order) => payMethod === ON_ACCOUNT;
  const unclear = [
    ...returned.filter((order) => !isOnAccount(order)),
    ...setOffReturns(build, returned.filter(isOnAccount)),
  ];
  gaps.returns = unclear.map(({ totalAmount }) => -totalAmount);
  warnOfMissingPrepays(build);
  warnOfOpenings(build);
  warnOfBalances(build);
  // Below thousands of rows nobody would read them.
  preview.warnings.unshift(...tellGaps(build, gaps), ...unreadMoney.tell(), ...oddSums.tell());
};

const holdsNoMoney = (row: ImportRow) =>
  costOf(row) === 0 && ["totalAmount", "received", "unpaid"].every((key) => !row.numberOrNone(key));

/** What the sheet does not say of its orders. */
interface Gaps {
  /** Orders that got the day of the import, or of the order above. */
  datedToday: number;
  datedAsAbove: number;
  nameless: number;
  /** The sums of orders without a number that the ledger may have already. */
  repeats: Money[];
  /** The sums of numbered orders that the ledger has under another day. */
  otherDays: Money[];
  /** Those without a number that a file of this name has brought already: another file may be called so, too. */
  sameFile: Money[];
  /** Numbered orders that the ledger has with another sum, with both. */
  changed: string[];
  /** Orders that stay as they are though the sheet says that more was paid for them, with what the ledger does not know of. */
  paidSince: string[];
  /** The sheet tells what is owed, and nothing else of payments. */
  onlyDebts: boolean;
  /** What stays open on orders of which nobody can tell whether they were paid, by what the sheet says of it. */
  unclear: Map<string, { head: string; owed: Money[] }>;
  /** What deposits left open where the sheet tells how much, and not whether it was paid since; by the column. */
  rests: Map<string, Money[]>;
  /** What came back and lowers no debt. */
  returns: Money[];
  /** What was paid in several ways at once, by what the sheet says of them. */
  mixed: Map<string, Money[]>;
  /** What was paid into accounts that cannot take it, by the name in the sheet and the account that gets it instead. */
  moved: Map<string, Money[]>;
  /** What was paid for orders of which it then says nothing. */
  settled: Money[];
  /** Deposits with an amount of their own that no order lacks. */
  deposits: Money[];
}

const tellsDebt = ({ rows }: RowGroup) =>
  rows.some((row) => row.numberOrNone("unpaid") !== undefined || saysOwed(row.text("unpaid")));

const DUES = ["amount", "price", "totalAmount"];

const totalOf = (amounts: readonly Money[]) => formatFixed(sumMoney(amounts, (amount) => amount));

/** The gravest first. */
function* tellGaps(
  { preview, context, mapping, today, headOf, costBasis }: PreviewBuild,
  gaps: Gaps,
): Generator<string> {
  const { orders, stats } = preview;
  const { datedToday, datedAsAbove, nameless, repeats, otherDays, settled, onlyDebts, unclear, rests, mixed, moved } =
    gaps;
  const { returns, changed, paidSince, deposits, sameFile } = gaps;
  const hasOwnAccount = context.accounts.some(isOwnAccount);
  if (repeats.length > 0) {
    yield `${repeats.length} 张没有单号的单据（合计 ${totalOf(repeats)} 元）可能账上已有：日期、客户、金额都相同，写入会再记一遍；只要新的，请在「数据迁移」勾选「只导入新单据」再预演`;
  }
  if (otherDays.length > 0) {
    yield `${otherDays.length} 张单据（合计 ${totalOf(otherDays)} 元）账上已有：单号、客户、品名、金额都相同，只是日期不同，写入会再记一遍；如果之前导入时选的是另一列日期，请不要写入`;
  }
  if (sameFile.length > 0) {
    yield `${sameFile.length} 张没有单号的单据（合计 ${totalOf(sameFile)} 元）之前从「${context.sourceName}」导入过，不再写入；如果这是另一份同名的文件，请改个文件名再导入`;
  }
  if (changed.length > 0) {
    const how = context.onlyNewOrders
      ? "没有写入，请到「账目单据」修改原单"
      : "写入会再记一遍；只要新的，请在「数据迁移」勾选「只导入新单据」再预演";
    yield `${changed.length} 张单据账上已有同一单号、只是金额不同，${how}：${listOf(changed)}`;
  }
  if (paidSince.length > 0) {
    yield `${paidSince.length} 张跳过的单据，表里写着收了钱，账上还欠着，请到「账目单据」登记收款：${listOf(paidSince)}`;
  }
  if (orders.length > 0 && !DUES.some((key) => key in mapping)) {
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
  if (costBasis === "unclear" && orders.length > 0) {
    const head = headOf("cost");
    yield `「${head}」按每件的成本算，再乘以数量；如果写的是整行的总成本，请把表头「${head}」改成「总成本」再导入`;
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
  for (const [key, left] of rests) {
    const [head, sum] = [headOf(key), totalOf(left)];
    yield `「${head}」只写了金额，看不出收了没有：${left.length} 张（${sum} 元）按没收记；收过的，请把「${head}」改成「已收」再导入`;
  }
  for (const [ways, paid] of [...mixed].slice(0, MOST_WORDS)) {
    yield `「${headOf("payMethod")}」写的「${ways}」看不出各收了多少：${paid.length} 张（${totalOf(paid)} 元）都按「${parseImportPayMethod(ways)}」记，请核对账户余额`;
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
  if (nameless > 0) {
    yield `${nameless} 张单据没有客户名称，不会写入：和上一行是同一个客户的，请在表格里写「同上」；散客请写「散客」`;
  }
  if (datedAsAbove > 0) yield `${datedAsAbove} 张单据没有填日期，已按上面一张的日期记，请核对`;
  if (datedToday > 0 && mapping.businessDate !== undefined) {
    yield `${datedToday} 张单据没有填日期，会记在今天（${today}），算进今天的营业额；请在表格里补上再导入`;
  }
  if (mapping.businessDate === undefined && orders.length > 0) {
    yield `没有认出日期列：本批单据都会记在今天（${today}），算进今天的营业额`;
  }
  if (stats.receivedAmount > 0 && !hasOwnAccount) {
    const place = missingAccountName(UNASSIGNED_ACCOUNT_ID);
    yield `还没有资金账户：请先到「资金账户」建好再导入，否则这些收款都会挂在「${place}」上`;
  }
}

const partsOf = (howPaid: string) => howPaid.split(/[/／、,，;；+＋\s]+/).filter(Boolean);

/** One column may hold both: "微信/老板私账". */
const accountIn = (howPaid: string, accounts: readonly Account[]) =>
  partsOf(howPaid).find((part) => accounts.some(({ name }) => name === part)) ?? "";

const namesSeveralWays = (howPaid: string) =>
  new Set(partsOf(howPaid).filter(saysHowPaid).map(parseImportPayMethod)).size > 1;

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

/** How money was paid, and the account that it is booked on. */
function findPlace({ context: { accounts } }: PreviewBuild, rows: RowGroup["rows"], status: string): Place {
  const howPaid = textIn(rows, "payMethod") || payMethodInStatus(status);
  const payMethod = parseImportPayMethod(howPaid);
  const accountName = textIn(rows, "accountName") || accountIn(howPaid, accounts);
  const namedAccount = findNamedAccount(accountName, accounts);
  const accountId = namedAccount || findDefaultAccountId(payMethod, accounts);
  return { howPaid, payMethod, accountId, missingAccount: namedAccount ? "" : accountName };
}

/** Keeps in mind what was paid in several ways, or into an account that cannot take it. */
function noteDoubts({ mixed, moved }: Gaps, { howPaid, accountId, missingAccount }: Place, paid: Money): void {
  if (paid <= 0) return;
  if (namesSeveralWays(howPaid)) mixed.set(howPaid, [...(mixed.get(howPaid) ?? []), paid]);
  const move = JSON.stringify([missingAccount, accountId]);
  if (missingAccount) moved.set(move, [...(moved.get(move) ?? []), paid]);
}

const isOwnAccount = ({ id, active }: Account) => active && id !== UNASSIGNED_ACCOUNT_ID;

/** The account in use that the sheet means, also where it only says 微信; one that is out of use has no substitute. */
function findNamedAccount(name: string, accounts: readonly Account[]): string {
  if (accounts.some((account) => account.name === name && !account.active)) return "";
  const isPayMethod = saysHowPaid(name);
  return (
    findActiveAccount(name, accounts)?.id ??
    (isPayMethod ? findDefaultAccountId(parseImportPayMethod(name), accounts) : "")
  );
}

/** Turnover counts by id: under that of whoever imports, the orders of all who ever worked here would be theirs. */
function createOperatorFinder({ users, operatorId, operatorName }: ImportContext) {
  const ids = new Map(users.map(({ id, name }) => [keyOf(name), id]));
  return (name: string) =>
    name === "" || name === operatorName
      ? { operatorId, operatorName }
      : { operatorId: ids.get(keyOf(name)) ?? `${FORMER_OPERATOR}${keyOf(name)}`, operatorName: name };
}
