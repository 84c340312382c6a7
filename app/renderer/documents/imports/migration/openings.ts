import { datePart } from "../../../core/basics/dates";
import { formatFixed, roundMoney, sumMoney, toNumber } from "../../../core/basics/numbers";
import { prepayBalances } from "../../../core/cashFlow";
import { mayBeOneName } from "../../../core/names/typo";
import { OPENING_DEBT } from "../../../core/openingDebt";
import { findOpenings, openingMovement } from "../../../core/openingPrepay";
import type { DateText, Money } from "../../../core/records/common";
import type { Customer } from "../../../core/records/customer";
import { IMPORT_KIND_LABELS } from "../../../core/vocabulary";
import { isBlankNumber } from "../../importCells";
import { createUniqueCodes, keyOf, owedInText } from "./cells";
import { type CustomerFinder, createCustomerFinder } from "./customerFinder";
import { createOldDebts, holdPrepaid } from "./doubleCounting";
import { importedLine, importedOrder, isOpeningReceivable, recordKey } from "./orderRecord";
import { addOrder, listOf, type PreviewBuild, type RowParser } from "./preview";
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

/** A sum of the list, or one that an earlier import brought in. */
interface ToldSum {
  /** The same for all that one customer has. */
  owner: string;
  customerName: string;
  date: DateText;
  amount: Money;
}

const keyOfSum = ({ owner, date, amount }: ToldSum) => recordKey(owner, date, amount);

/** By the customer. */
function sumByOwner(sums: readonly ToldSum[]): Map<string, Money> {
  const found = new Map<string, Money>();
  for (const { owner, amount } of sums) found.set(owner, roundMoney((found.get(owner) ?? 0) + toNumber(amount)));
  return found;
}

/**
 * Leaves out what came in before. Whoever has another sum in the list now than then does not owe both, so it is added only where
 * the user wants more than what is new, and with a warning. In one file, equal sums of a day are one only where all that is
 * written beside them is equal, too.
 */
function watchRepeats({ preview, context, skip, warn }: PreviewBuild, earlier: readonly ToldSum[]) {
  const label = IMPORT_KIND_LABELS[preview.kind];
  const known = new Set(earlier.map(keyOfSum));
  const sumsBefore = sumByOwner(earlier);
  const warned = new Set<string>();
  const inFile = new Set<string>();
  const changed = new Map<string, string>();
  return {
    /** What is left of the list. */
    *leaveOut<T extends ToldSum & { row: ImportRow }>(sums: readonly T[]): Generator<T> {
      const listed = new Set(sums.map(keyOfSum));
      const sumsNow = sumByOwner(sums);
      const gone = earlier.filter((each) => !listed.has(keyOfSum(each)));
      const corrected = new Set(gone.map(({ owner }) => owner));
      for (const sum of sums) {
        const { row, owner, customerName, amount } = sum;
        const keyInFile = recordKey(owner, sum.date, amount, row.text("remark"));
        const isKnown = known.has(keyOfSum(sum));
        if (isKnown || inFile.has(keyInFile)) {
          skip(row, `这笔${label}${isKnown ? "已经导入过" : "和上面的一行完全相同"}，已跳过`);
          continue;
        }
        inFile.add(keyInFile);
        const [before, now] = [sumsBefore, sumsNow].map((all) => formatFixed(all.get(owner) ?? 0));
        if (context.onlyNewOrders && corrected.has(owner)) {
          skip(row, `客户「${customerName}」之前已导入${label} ${before} 元，已跳过`);
          if (before !== now) changed.set(owner, `${customerName} 账上 ${before} 元、表里 ${now} 元`);
          continue;
        }
        if ((sumsBefore.get(owner) ?? 0) > 0) {
          const how = `之前已导入${label} ${before} 元，这笔会再加上去，请核对是否重复`;
          if (!warned.has(owner)) warn(row, `客户「${customerName}」${how}`);
          warned.add(owner);
        } else {
          const same = gone.find((each) => each.amount === amount && mayBeOneName(each.customerName, customerName));
          const how = "写入会再记一遍：是同一位客户的，请删掉这一行再导入";
          if (same)
            warn(
              row,
              `「${customerName}」的 ${formatFixed(amount)} 元像是之前导入的「${same.customerName}」那笔，${how}`,
            );
        }
        yield sum;
      }
    },
    *tell(): Generator<string> {
      if (changed.size === 0) return;
      const isPrepaid = preview.kind === "openingPrepay";
      const where = isPrepaid ? "到「客户档案」点「预存」更正" : "到「账目单据」修改原单";
      const more = `确实另外还有的，请在「数据迁移」取消勾选「只导入新的」再预演`;
      yield `${changed.size} 位客户的${label}之前导入过，和表里的不同，没有写入：${listOf([...changed.values()])}；要改的，请${where}；${more}`;
    },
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

/** Old orders know their customers by the name of their day, and by an id that may be gone. */
function createOwnerKeys({ context }: PreviewBuild, finder: CustomerFinder) {
  const names = new Map(context.customers.map(({ id, name }) => [id, name]));
  return (name: string, id = "") => {
    const nameNow = names.get(id) ?? name;
    return `${keyOf(nameNow)}|${finder.keyAmongNamesakes(nameNow, id)}`;
  };
}

interface OpeningSum {
  row: ImportRow;
  amount: Money;
}

/** The last line may sum up the others under any word: no customer owes just that. */
function leaveOutTotal({ context, fail }: PreviewBuild, read: readonly OpeningSum[]): readonly OpeningSum[] {
  const [last, others] = [read.at(-1), read.slice(0, -1)];
  if (!last || others.length < 3 || last.amount !== sumMoney(others, ({ amount }) => amount)) return read;
  const name = last.row.text("customerName");
  const known = [...context.customers.map((each) => each.name), ...others.map(({ row }) => row.text("customerName"))];
  if (known.some((each) => keyOf(each) === keyOf(name))) return read;
  const how = "不是合计的，请把这一行移到最前面再导入";
  fail(last.row, `「${name}」的 ${formatFixed(last.amount)} 元正好是上面各行加起来，像是合计，没有导入；${how}`);
  return others;
}

/** Each debt becomes an order that holds nothing else. */
export const parseOpeningReceivables: RowParser = function* (build) {
  const { preview, rows, context, openingDate, warn } = build;
  const codes = createUniqueCodes(context.orders.map(({ code }) => code));
  const finder = createCustomerFinder(build);
  const ownerOf = createOwnerKeys(build, finder);
  const repeats = watchRepeats(
    build,
    context.orders.filter(isOpeningReceivable).map(({ customerName, customerId, businessDate, totalAmount }) => ({
      ...{ owner: ownerOf(customerName, customerId), customerName },
      ...{ date: businessDate, amount: totalAmount },
    })),
  );
  const unpaidOrders = createOldDebts(context.orders);
  const balances = createBalanceReader(build);
  const read: OpeningSum[] = [];
  for (const row of rows) {
    yield;
    const amount = balances.read(row);
    if (amount) read.push({ row, amount });
  }
  const sums: (ToldSum & { row: ImportRow; customer: Customer | undefined })[] = [];
  for (const { row, amount } of leaveOutTotal(build, read)) {
    yield;
    const customerName = row.text("customerName");
    const date = row.date("date", openingDate);
    const customer = finder.find(row, customerName);
    sums.push({ row, customer, owner: ownerOf(customerName, customer?.id), customerName, date, amount });
  }
  for (const { row, customer, customerName: name, date, amount } of repeats.leaveOut(sums)) {
    yield;
    const until = row.dateOrNone("date") ?? build.listDay;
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
  preview.warnings.unshift(...repeats.tell(), ...balances.tell());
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
  const repeats = watchRepeats(
    build,
    findOpenings(context.prepays).map(({ customerId, customerName, date, kind, amount }) => ({
      ...{ owner: customerId, customerName, date },
      amount: kind === "refund" ? -amount : amount,
    })),
  );
  // What was paid in since the list was made is not in it.
  const entered = prepayBalances(
    context.prepays.filter(({ opening, date }) => !opening && datePart(date) <= build.listDay),
    context.orders.filter(({ importedAt, businessDate }) => !importedAt && datePart(businessDate) <= build.listDay),
  );
  const balances = createBalanceReader(build);
  const sums: (ToldSum & { row: ImportRow })[] = [];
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
      sums.push({ row, owner: customer.id, customerName: customer.name, date, amount });
    }
  }
  for (const { row, owner: customerId, customerName, date, amount } of repeats.leaveOut(sums)) {
    yield;
    const there = entered.get(customerId) ?? 0;
    if (there > 0) {
      const how = `如果 ${formatFixed(amount)} 元里已经算了它，请减掉再导入`;
      warn(row, `客户「${customerName}」账上已有预存 ${formatFixed(there)} 元，这笔会再加上去：${how}`);
    }
    const remark = row.text("remark") || "期初预存（旧账导入）";
    const opening = openingMovement({ customerId, customerName, kind: "recharge", amount, date, remark }, context);
    preview.prepays.push({ ...opening, importSource: preview.sourceName });
    preview.stats.created++;
  }
  holdPrepaid(build);
  preview.warnings.unshift(...repeats.tell(), ...balances.tell());
  warnOfRunningBalance(
    build,
    preview.prepays.map(({ customerId }) => customerId),
  );
};
