import { datePart } from "../../../core/basics/dates";
import { formatFixed, sumMoney } from "../../../core/basics/numbers";
import { prepayBalances } from "../../../core/cashFlow";
import { OPENING_DEBT } from "../../../core/openingDebt";
import { findOpenings, openingMovement } from "../../../core/openingPrepay";
import type { Money } from "../../../core/records/common";
import { IMPORT_KIND_LABELS } from "../../../core/vocabulary";
import { isBlankNumber } from "../../importCells";
import { createUniqueCodes, keyOf, owedInText } from "./cells";
import { createCustomerFinder } from "./customerFinder";
import { createOldDebts, holdPrepaid, type Opening, sumOpenings } from "./doubleCounting";
import { importedLine, importedOrder, isOpeningReceivable, recordKey } from "./orderRecord";
import { addOrder, type PreviewBuild, type RowParser } from "./preview";
import type { ImportRow } from "./rows";
import { watchOpenings } from "./unreadMoney";

// What customers owed the shop, and had paid in advance, when this ledger began.

/** In an account each line has the balance after it: added up, they would be many times what is owed. */
function warnOfRunningBalance({ preview, headOf }: PreviewBuild, customers: readonly string[]): void {
  const head = headOf("amount").trim();
  if (new Set(customers).size === customers.length || !/余额|结余|累计/.test(head)) return;
  preview.warnings.unshift(
    `有的客户在表里不止一行，各行的「${head}」会加在一起；如果它是逐笔累计的，请只留每位客户的最后一行`,
  );
}

/** Reads the sums of a list of balances, and tells what becomes of the rows without one. */
function createBalanceReader(build: PreviewBuild) {
  const { preview, headOf, fail, skip } = build;
  const balances = watchOpenings(build);
  const head = headOf("amount").trim() || "金额";
  const isPrepaid = preview.kind === "openingPrepay";
  const [rest, nothing] = isPrepaid ? ["还剩", "用完"] : ["还欠", "付清"];
  let blanks = 0;

  /** Below 0 the customer has the opposite: money in the shop, or a debt. */
  const refuse = (row: ImportRow, written: Money, left: Money) => {
    const name = row.text("customerName");
    if (written < 0) {
      const [means, kind] = isPrepaid
        ? (["客户还欠店里的钱", "openingReceivable"] as const)
        : (["客户有钱存在店里", "openingPrepay"] as const);
      // With the same file, all its other balances would come in as their opposite.
      const how = `请另列一张表写上 ${formatFixed(-written)}，用「${IMPORT_KIND_LABELS[kind]}」导入`;
      fail(row, `「${name}」的「${head}」是 ${formatFixed(written)}，${means}，没有导入：${how}`);
    } else if (left < 0) fail(row, `「${name}」减掉的比「${head}」还多，已跳过：请把「${head}」改成现在${rest}的数`);
    else skip(row, `「${name}」表里写着已经${nothing}，不用导入，已跳过`);
  };

  return {
    /** What the row brings in; nothing, once it is told why, where that is no sum of a customer's. */
    read(row: ImportRow): Money | undefined {
      const emptiness = row.findEmptiness();
      const text = row.text("amount");
      if (emptiness || row.text("customerName") === "") {
        // An unnamed sum may as well be that of the whole list.
        const how = text ? `${text} 没有导入：和上一行是同一个客户的，请在表格里写「同上」` : "已跳过";
        if (emptiness) skip(row, emptiness);
        else fail(row, `没有客户名称，${how}`);
        return undefined;
      }
      // 欠 415 says in a list of debts what 415 does.
      const written = row.numberOrNone("amount") ?? (isPrepaid ? undefined : owedInText(text));
      if (written === undefined && !isBlankNumber(text)) {
        fail(row, `「${row.text("customerName")}」的「${head}」写的「${text}」看不出是多少，没有导入：请改成数字`);
        return undefined;
      }
      if (!written) {
        blanks++;
        preview.stats.skipped++;
        return undefined;
      }
      const left = balances.leftOf(row, written);
      if (left > 0) return left;
      refuse(row, written, left);
      return undefined;
    },
    *tell(): Generator<string> {
      yield* balances.tell();
      if (blanks > 0) yield `${blanks} 行的「${head}」空着或是 0，不用导入，已跳过`;
    },
  };
}

/**
 * Leaves out what came in before, and warns once of a customer for whom something else did: another day makes the same sum
 * another opening balance, and the day is today's where the sheet has none. In one file, equal sums of a day are one only
 * where all that is written beside them is equal, too.
 */
function watchRepeats({ preview, skip, warn }: PreviewBuild, earlier: readonly Opening[]) {
  const label = IMPORT_KIND_LABELS[preview.kind];
  const known = new Set(earlier.map((opening) => recordKey(...opening)));
  const sums = sumOpenings(earlier);
  const inFile = new Set<string>();
  return (row: ImportRow, ...opening: Opening): boolean => {
    const [owner] = opening;
    const keyInFile = recordKey(...opening, row.text("remark"));
    const isKnown = known.has(recordKey(...opening));
    if (isKnown || inFile.has(keyInFile)) {
      skip(row, `这笔${label}${isKnown ? "已经导入过" : "和上面的一行完全相同"}，已跳过`);
      return true;
    }
    inFile.add(keyInFile);
    const { sum = 0 } = sums.get(owner) ?? {};
    sums.delete(owner);
    const name = row.text("customerName");
    if (sum > 0) {
      warn(row, `客户「${name}」之前已导入${label} ${formatFixed(sum)} 元，这笔会再加上去，请核对是否重复`);
    }
    return false;
  };
}

/** An order is as old as its day, also where it stands for a debt of years. */
function warnOfAge({ preview, today }: PreviewBuild): void {
  const ahead = preview.orders.filter(({ businessDate }) => datePart(businessDate) > today);
  if (ahead.length > 0) {
    const days = [...new Set(ahead.map(({ businessDate }) => datePart(businessDate)))].slice(0, 3).join("、");
    const owed = formatFixed(sumMoney(ahead, ({ totalAmount }) => totalAmount));
    preview.warnings.unshift(`${owed} 元旧欠款的期初日期还没到（${days}），账龄会算错；请改成已经过去的日期再导入`);
  }
  const made = preview.orders.filter(({ businessDate }) => datePart(businessDate) === today);
  const sum = sumMoney(made, ({ totalAmount }) => totalAmount);
  if (sum === 0) return;
  preview.warnings.unshift(
    `${formatFixed(sum)} 元旧欠款会记在今天（${today}），账龄从今天算起；请先在「数据迁移」页把「期初日期」改成搬家前的一天`,
  );
}

/** The last day whose orders a balance may hold: a list without days most likely says how things stand now. */
const countedUntil = ({ today }: PreviewBuild, row: ImportRow) => row.dateOrNone("date") ?? today;

/** Each debt becomes an order that holds nothing else. */
export const parseOpeningReceivables: RowParser = function* (build) {
  const { preview, rows, context, openingDate, warn } = build;
  const codes = createUniqueCodes(context.orders.map(({ code }) => code));
  const finder = createCustomerFinder(build);
  const ownerOf = (name: string, id: string | undefined) => `${keyOf(name)}|${finder.keyAmongNamesakes(name, id)}`;
  const isRepeated = watchRepeats(
    build,
    context.orders
      .filter(isOpeningReceivable)
      .map((made) => [ownerOf(made.customerName, made.customerId), made.businessDate, made.totalAmount]),
  );
  const unpaidOrders = createOldDebts(context.orders);
  const balances = createBalanceReader(build);
  for (const row of rows) {
    yield;
    const name = row.text("customerName");
    const amount = balances.read(row);
    if (amount) {
      const date = row.date("date", openingDate);
      const customer = finder.find(row, name);
      if (isRepeated(row, ownerOf(name, customer?.id), date, amount)) continue;
      const until = countedUntil(build, row);
      const owed = unpaidOrders(customer?.id, name, until);
      if (owed) {
        const [all, known, rest] = [amount, owed, amount - owed].map((sum) => formatFixed(sum));
        const change = amount === owed ? "删掉这一行" : `改成 ${rest} `;
        const how = amount < owed ? "请核对是否重复" : `如果 ${all} 元里已经算了它，请${change}再导入`;
        warn(row, `客户「${name}」截至 ${until} 的单据里已有未收 ${known} 元，会再加上这笔期初应收：${how}`);
      }
      addOrder(
        preview,
        importedOrder(build, date, {
          code: codes.next("QC", date, preview.orders.length),
          customerName: name,
          customerPhone: customer?.phone || row.text("customerPhone"),
          contact: customer?.contact ?? "",
          items: [importedLine({ name: OPENING_DEBT, amount, remark: "旧账期初" })],
          totalAmount: amount,
          remark: row.text("remark") || "期初应收（旧账导入）",
          customerId: customer?.id ?? "",
        }),
      );
    }
  }
  preview.warnings.unshift(...balances.tell());
  warnOfAge(build);
  warnOfRunningBalance(
    build,
    preview.orders.map(({ customerId, customerName }) => customerId || customerName),
  );
};

/** Each adds to what the customer may still spend, and moves no money. */
export const parseOpeningPrepays: RowParser = function* (build) {
  const { preview, rows, context, openingDate, fail, warn } = build;
  const finder = createCustomerFinder(build);
  const isRepeated = watchRepeats(
    build,
    findOpenings(context.prepays).map(({ customerId, date, kind, amount }) => [
      customerId,
      date,
      kind === "refund" ? -amount : amount,
    ]),
  );
  const entered = prepayBalances(
    context.prepays.filter(({ opening }) => !opening),
    context.orders.filter(({ importedAt }) => !importedAt),
  );
  const balances = createBalanceReader(build);
  for (const row of rows) {
    yield;
    const name = row.text("customerName");
    const amount = balances.read(row);
    if (!amount) continue;
    const namesakes = finder.countUnclear(row, name);
    if (namesakes > 0) {
      fail(
        row,
        `有 ${namesakes} 位客户叫「${name}」，看不出是哪一位的钱，已跳过：请在「联系电话」列写上他档案里的电话`,
      );
      continue;
    }
    const customer = finder.find(row, name);
    if (!customer) fail(row, `客户「${name}」没有档案，请先导入客户`);
    else {
      const date = row.date("date", openingDate);
      if (isRepeated(row, customer.id, date, amount)) continue;
      const there = entered.get(customer.id) ?? 0;
      if (there > 0) {
        const how = `如果 ${formatFixed(amount)} 元里已经算了它，请减掉再导入`;
        warn(row, `客户「${name}」账上已有预存 ${formatFixed(there)} 元，这笔会再加上去：${how}`);
      }
      const owner = { customerId: customer.id, customerName: customer.name };
      const remark = row.text("remark") || "期初预存（旧账导入）";
      const opening = openingMovement({ ...owner, kind: "recharge", amount, date, remark }, context);
      preview.prepays.push({ ...opening, importSource: preview.sourceName });
      preview.stats.created++;
    }
  }
  holdPrepaid(build);
  preview.warnings.unshift(...balances.tell());
  warnOfRunningBalance(
    build,
    preview.prepays.map(({ customerId }) => customerId),
  );
};
