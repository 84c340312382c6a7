import { formatFixed, roundMoney, sumMoney } from "../../../core/basics/numbers";
import type { Money } from "../../../core/records/common";
import type { Order } from "../../../core/records/order";
import { IMPORT_KIND_LABELS, type ImportKind } from "../../../core/vocabulary";
import { readDiscountRate } from "../../importCells";
import {
  isGift,
  isPaymentRemark,
  isRestPaid,
  isSettledStatus,
  isUnpaidStatus,
  owedInText,
  paidInStatus,
  saysHowPaid,
} from "./cells";
import { BEFORE, type ColumnMapping, normalizeHeader, unusedHeaders } from "./columns";
import { RATE, readDiscount } from "./discounts";
import { typedIn } from "./orderCells";
import { DIFFERENCE } from "./orderRecord";
import { HOW_PAID, isJoined } from "./paymentColumns";
import type { PreviewBuild } from "./preview";
import type { ImportRow } from "./rows";

// Columns that feed no field though they may tell of an order's money: nobody looks twice at a list of heads.

const MONEY = /[款账帐钱欠赊付结清免抹费]|[已实应代]收|收入|核销|[定订押]金|金额|退|[借贷]方/;
const NO_MONEY =
  /日期|时间|[人员]$|单位|地址|电话|账[号户]|账期|户名|开户|银行|毛利|利润|税|成本|票|抬头|提成|绩效|编号|单号|方式|折|备注|说明|原因|收货|交付|累计|余额|结余|[总上前].*[欠账]|客户/;

/** A day there says that the order was paid or given up on it. */
const PAYDAY = /^(?!.*(?:应|预计|约定|到期|收货|收件)).*(?:[付收结清回]|[尾余]款|核销|坏账).*(?:日期|时间)$/;

/** What was left of the price, which no other column may tell. */
const DISCOUNTED = /[折惠]扣?后/;

/** Whether the customer took the quote: that says nothing of its payment. */
export const SOLD = /^(?:是否)?成交(?:了?没有?|与?否|情况|状态)?$/;

/** What the shop paid: a cash book has it beside what came in. */
export const SPENT = /^(?:支出|付出|开支)(?:金额)?元?$/;

/** Pieces or money that came back. */
export const RETURNED = /^退[货款]/;

/** What a list of customers or suppliers says of their accounts: it comes in by itself. */
const BALANCE = /欠|应[收付]|未[收付结]|预[存收付]|储值|余额/;
const PREPAID = /预|储值|余额/;

/** What was paid of an old debt, or spent of what a customer had paid in. */
const TAKEN =
  /^(?:[本当]?[月期年]|累计|总|客户)?[已实]?(?:[付收还结用]|[回还收付]款|消费|使用|抵扣|扣除?|支出|[定订]金|抹零|减免|优惠)[掉了]?(?:[款账帐]|金额|额)?元?$/;
/** Below 微信, a debt was paid, but money for the customer's balance came in. */
const isTakenOff = (kind: ImportKind, head: string) =>
  TAKEN.test(head) || (kind === "openingReceivable" && HOW_PAID.test(head));
/** Heads over a word on the debt. */
const STATE = /状态|情况|是否/;
const OPENING = /[款账帐欠赊付结清免抹费充赠送余]|[已实应代]收|金额|消费|销售|营业|发生|合计|总/;
const NO_OPENING =
  /日期|时间|[人员]$|单位|地址|电话|账[号户]|[账帐]期|户名|开户|银行|税|票|抬头|编号|单号|方式|折|备注|说明|额度|天数|积分|次数/;

/** What came into an account and left it since the balance beside it. */
const FLOW = /^(?:[本当]?[月期年]|累计)?(?:收入|支出|转[入出]|[进出收付]账|[借贷]方)(?:金额|合计)?元?$/;

const isOpening = (kind: ImportKind) => kind === "openingReceivable" || kind === "openingPrepay";

const tellsMoney = (kind: ImportKind, head: string): boolean => {
  if (isOpening(kind))
    return isTakenOff(kind, head) || STATE.test(head) || (OPENING.test(head) && !NO_OPENING.test(head));
  if (kind === "orders") {
    if ([RATE, SOLD, SPENT, DISCOUNTED].some((heads) => heads.test(head))) return true;
    return HOW_PAID.test(head) || PAYDAY.test(head) || (MONEY.test(head) && !NO_MONEY.test(head));
  }
  if (kind === "accountBalance") return FLOW.test(head);
  return (kind === "customers" || kind === "suppliers") && BALANCE.test(head);
};

/** Heads over what is left, and over what there was before anything was taken off: 欠款 and 预存款 may be either. */
const IS_LEFT = /[剩余未尚]|[还仍][欠差]|期末|净/;
const IS_WHOLE = /应收|充值|^金额|总/;
const tellsWhatIsLeft = (head: string) => IS_LEFT.test(head) && !BEFORE.test(head);

/** The heads whose columns change nothing of what is imported. */
export function leftOutHeaders(kind: ImportKind, headers: readonly string[], mapping: ColumnMapping): string[] {
  const isRead = (head: string) =>
    isOpening(kind)
      ? (isTakenOff(kind, head) || STATE.test(head)) && !tellsWhatIsLeft(headers[mapping.amount ?? -1] ?? "")
      : kind === "orders" && (RATE.test(head) || SOLD.test(head));
  return unusedHeaders(headers, mapping).filter(
    (head) => !isRead(normalizeHeader(head)) && !isJoined(head, headers, mapping),
  );
}

/** The keys by which the rows of an import give the cells of such columns. */
export const unreadMoneyColumns = (
  kind: ImportKind,
  headers: readonly string[],
  mapping: ColumnMapping,
): ColumnMapping => {
  const used = new Set(Object.values(mapping));
  return Object.fromEntries(
    headers.flatMap((text, column) =>
      !used.has(column) && tellsMoney(kind, normalizeHeader(text)) && !isJoined(text, headers, mapping)
        ? [[`unread ${column}`, column]]
        : [],
    ),
  );
};

/** Says where the balances beside the names of a list can be brought in. */
export function watchUnreadBalances({ unread, headOf, preview }: PreviewBuild) {
  const counts = new Map<string, number>();
  return {
    look(row: ImportRow): void {
      for (const key of Object.keys(unread)) {
        if (row.numberOrNone(key) ?? owedInText(row.text(key))) counts.set(key, (counts.get(key) ?? 0) + 1);
      }
    },
    *tell(): Generator<string> {
      for (const [key, count] of counts) {
        const head = headOf(key);
        const kind = IMPORT_KIND_LABELS[PREPAID.test(head) ? "openingPrepay" : "openingReceivable"];
        const how =
          preview.kind === "customers"
            ? `请再用这个文件导入「${kind}」`
            : "还没付的，请到「进货录入」补一张未付的进货单";
        yield `「${head}」列有 ${count} 行写了金额，不会随档案导入：${how}`;
      }
    },
  };
}

/** Takes off an opening balance what the sheet says was paid or spent of it, and collects what else it tells. */
export function watchOpenings({ unread, headOf, preview }: PreviewBuild) {
  const isOfAccounts = preview.kind === "accountBalance";
  const head = headOf(isOfAccounts ? "balance" : "amount").trim();
  const label = IMPORT_KIND_LABELS[preview.kind];
  const isLeft = tellsWhatIsLeft(head);
  const headsOf = (keys: Iterable<string>) => [...keys].map((key) => `「${headOf(key).trim()}」`).join("");
  const keys = Object.keys(unread);
  const isTaken = (key: string) => !isOfAccounts && isTakenOff(preview.kind, normalizeHeader(headOf(key)));
  const isState = (key: string) => !isTaken(key) && STATE.test(headOf(key));
  const sums = keys.filter((key) => !isTaken(key) && !isState(key));
  /** By the key of the column. */
  const taken = new Map<string, Money>();
  const unused = new Map<string, string[]>();
  let isRestTold = false;
  const leaveOut = (key: string, row: ImportRow) => unused.set(key, [...(unused.get(key) ?? []), row.text(key)]);

  /** What a column says was taken off; nothing for a word that does not tell. */
  function takenIn(row: ImportRow, key: string, amount: Money): Money | undefined {
    const text = row.text(key);
    const sum = isState(key) ? undefined : row.numberOrNone(key);
    // 13800000001 below 微信 is how a customer is reached.
    if (HOW_PAID.test(normalizeHeader(headOf(key)))) return sum !== undefined && sum <= amount ? sum : 0;
    if (sum !== undefined || text === "" || isUnpaidStatus(text)) return sum ?? 0;
    if (isSettledStatus(text)) return amount;
    const owed = owedInText(text);
    return owed === undefined ? paidInStatus(text, amount) || undefined : roundMoney(amount - owed);
  }

  return {
    /** What is left of the sum in a row: below 0 where more was taken off than there was. */
    leftOf(row: ImportRow, written = row.number("amount")): Money {
      const amount = roundMoney(written);
      if (amount <= 0) return amount;
      const off = keys.filter((key) => !sums.includes(key)).map((key) => ({ key, sum: takenIn(row, key, amount) }));
      const all = sumMoney(off, ({ sum = 0 }) => sum);
      const figures = sums.map((key) => [key, row.numberOrNone(key) ?? 0] as const);
      const isRest =
        isLeft || (!IS_WHOLE.test(head) && figures.some(([, figure]) => figure >= amount + all && all > 0));
      /** 充值 500, 赠送 50 and 已用 320 leave 230 only with the gift. */
      const isInAmount = (gift: string, sum: Money) =>
        figures.some(([key, paid]) => key !== gift && paid > 0 && [0, all].includes(roundMoney(paid + sum - amount)));
      // 总欠款 600, 已还 100 and 结余 500: the last one says again what is left.
      const rest = roundMoney(amount - all);
      isRestTold ||= all > 0 && figures.some(([, figure]) => figure > 0 && figure === rest);
      for (const [key, figure] of figures) {
        const isMissing = /赠/.test(headOf(key)) ? !isInAmount(key, figure) : !isRest;
        if (figure > 0 && ![amount, rest].includes(figure) && isMissing) leaveOut(key, row);
      }
      const remark = row.text("remark");
      if (!isRest && isPaymentRemark(remark) && isSettledStatus(remark)) return 0;
      const [, said] = SUM_IN_REMARK.exec(remark) ?? [];
      if (said && !isRest && all === 0 && Number(said) !== amount) leaveOut("remark", row);
      if (isRest) return amount;
      for (const { key, sum } of off) {
        // A word that all was paid is told of the row.
        if (sum && !(isState(key) && sum === amount)) taken.set(key, roundMoney(sum + (taken.get(key) ?? 0)));
        else if (sum === undefined && (isTaken(key) || /[付收还结清欠]/.test(row.text(key)))) leaveOut(key, row);
      }
      return rest;
    },
    *tell(): Generator<string> {
      if (taken.size > 0) {
        const off = headsOf(taken.keys());
        const sum = formatFixed(sumMoney([...taken.values()], (each) => each));
        const doubt = isRestTold || IS_WHOLE.test(head) ? "" : `；「${head}」如果已经减过，请从表格里删掉${off}再导入`;
        yield `${label}按「${head}」减去${off}算，共减 ${sum} 元${doubt}`;
      }
      for (const [key, cells] of unused) {
        const what = `${headsOf([key])}列有 ${cells.length} 行写了内容（如「${cells[0]}」），没有算进${label}`;
        yield `${what}：要算的，请先在表格里算进「${head}」列再导入`;
      }
    },
  };
}

/** "12.5 退款300" and "押金100另收", but not "退货2张" or "收件人13800000001". */
const SUM_IN_REMARK =
  /(?:[付收退欠还抹免扣]|[定订押]金|[尾余]款)[^\d，,。；;]{0,3}(\d{1,6}(?:\.\d+)?)(?![\d.]|[^元块，,。；;\s另存])/;

/** 付了一半 and 12.5付, but not 已收到. */
const PAID_IN_REMARK = /(?:已经?|先)付|已收(?!到|货)|付[了过]|\d付$/;

/** Whether a remark tells of money that the order made of its row does not. */
function tellsMore(remark: string, order: Order, rows: readonly ImportRow[]): boolean {
  const isOpen = order.unpaidAmount > 0;
  // 尾款已付 tells nothing where nobody knows what was paid before, and what was 送的 may have been a gift or only brought.
  const isPayment =
    isRestPaid(remark) ||
    /^白?送[的了]?$/.test(remark) ||
    isGift(remark) ||
    PAID_IN_REMARK.test(remark) ||
    paidInStatus(remark) > 0;
  if (isOpen && order.receivedAmount === 0 && isPayment) return true;
  const [words = "", sum] = SUM_IN_REMARK.exec(remark) ?? [];
  if (!sum) return false;
  // What was paid back is none of the sums that it may equal.
  if (words.startsWith("退")) return Number(sum) !== order.refundedAmount;
  // How an order was paid off is of no interest any more.
  return (isOpen || words.startsWith("押")) && !isTold(Number(sum), order, rows);
}

/** Collects what such columns say that the orders made of the sheet do not. */
export function watchUnreadMoney({ unread, headOf, discounts }: PreviewBuild) {
  const keys = Object.keys(unread).filter((key) => !SOLD.test(normalizeHeader(headOf(key))));
  /** What they say, by the key of the column. */
  const found = new Map<string, string[]>();
  const remarks: string[] = [];
  return {
    look(order: Order, rows: readonly ImportRow[]): void {
      for (const row of rows) {
        if (tellsMore(row.text("remark"), order, rows)) remarks.push(row.text("remark"));
      }
      for (const key of keys) {
        const head = normalizeHeader(headOf(key));
        const onlySums = HOW_PAID.test(head);
        // Beside a debt that the sheet does not name, a sum that was paid tells something new, whatever figure it equals.
        const isOpen = order.unpaidAmount > 0 && typedIn(rows, "unpaid") === undefined;
        const isPayment = isOpen && (onlySums || /^[^应]*(?:[付收结清贷]|期款|笔)/.test(head));
        for (const row of rows) {
          const sum = row.numberOrNone(key);
          if (row.text(key) === "" || (onlySums && sum === undefined)) continue;
          if (RATE.test(head)) {
            const { rate, off } = readDiscount(row.text(key), discounts.plain);
            const isInSum = !!row.numberOrNone("amount") && discounts.basis !== "before";
            const isUsed =
              rate < 1 || (off > 0 && discounts.basis === "before") || readDiscountRate(row.text(key)) === 100;
            if (isUsed || isInSum || typedIn(rows, "totalAmount")) continue;
          }
          if (PAYDAY.test(head)) {
            // That of a part payment may stand beside the rest.
            if (!isOpen || (order.receivedAmount > 0 && !/[尾余清核坏]/.test(head))) continue;
          } else if (isFeeInTotal(head, sum, order)) continue;
          else if (sum === 0 || (!(isPayment && sum) && isTold(sum ?? row.text(key), order, rows))) continue;
          const cells = found.get(key) ?? [];
          found.set(key, cells);
          cells.push(row.text(key));
        }
      }
    },
    *tell(): Generator<string> {
      if (remarks.length > 0) {
        yield `「${headOf("remark")}」里写到的钱没有用上，有 ${remarks.length} 行（如「${remarks[0]}」）：请核对这些单据的已收和欠款`;
      }
      for (const [key, cells] of found) {
        if (RETURNED.test(headOf(key).trim())) {
          yield `「${headOf(key)}」列有 ${cells.length} 行写了内容（如「${cells[0]}」），看不出是件数还是钱、金额里减过没有，导入时都没有再减：没减过的，请先把金额改成退货后的数`;
          continue;
        }
        yield `「${headOf(key)}」列没有用上，有 ${cells.length} 行写了内容（如「${cells[0]}」），应收和欠款里都没算它：请在「认列」里给它选一项，或核对这些单据`;
      }
    },
  };
}

/** 运费 and 税费 are in a total that is above the goods by as much or more. */
const isFeeInTotal = (head: string, sum: number | undefined, { items }: Order) =>
  head.endsWith("费") &&
  items.some(({ name, amount }) => name === DIFFERENCE && amount >= (sum ?? Number.POSITIVE_INFINITY));

/** Whether the order says the same, or has a figure that leaves it: 尾款 is the total less the deposit. */
function isTold(said: number | string, order: Order, rows: readonly ImportRow[]): boolean {
  const { totalAmount, receivedAmount, unpaidAmount } = order;
  if (typeof said === "string") {
    if (/^(?:[-—–/]+|无|没有?)$/.test(said)) return true;
    return unpaidAmount > 0 ? isUnpaidStatus(said) : isSettledStatus(said) || saysHowPaid(said);
  }
  const typed = ["received", "deposit", "unpaid"].map((key) => typedIn(rows, key) ?? 0);
  const figures = [
    ...[totalAmount, receivedAmount, unpaidAmount, order.grossAmount, order.discountAmount],
    ...[order.wipeAmount, order.writeOffAmount ?? 0, order.prepayAmount],
    ...typed.flatMap((amount) => [amount, totalAmount - amount]),
    ...order.items.flatMap(({ amount, price }) => [amount, price]),
  ];
  return figures.some((each) => Math.abs(roundMoney(each)) === Math.abs(roundMoney(said)));
}
