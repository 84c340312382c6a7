import { roundMoney, sumMoney } from "../../../core/basics/numbers";
import type { Money } from "../../../core/records/common";
import { isBlankNumber } from "../../importCells";
import { isGift, isSettledStatus, paidInStatus, WIPE_WORDS } from "./cells";
import { isRateInWords } from "./discounts";
import { costOf, ORDER_AMOUNTS } from "./orderRows";
import type { ImportRow } from "./rows";

// What the cells of an order say of its money. They may stand in any of its rows: some programs write them below its lines.

export type OrderAmounts = Record<(typeof ORDER_AMOUNTS)[number], Money>;

export function readAmounts(rows: readonly ImportRow[]): OrderAmounts {
  const due = typedIn(rows, "totalAmount") || sumMoney(rows, costOf);
  return Object.fromEntries(ORDER_AMOUNTS.map((key) => [key, amountIn(rows, key, due)])) as OrderAmounts;
}

function amountIn(rows: readonly ImportRow[], key: string, due: Money): Money {
  const row = rows.find((each) => each.numberOrNone(key)) ?? rows[0];
  const text = row?.text(key) ?? "";
  // 现金100 and 定金300 hold their sum as well as a number does.
  const paid = key === "received" || key === "deposit" ? paidInStatus(text, due) || paidInStatus(`付${text}`, due) : 0;
  if (paid > 0 && row?.numberOrNone(key) === undefined) return paid;
  const isWord =
    NOT_PAID.test(text) ||
    (key === "discount" && isRateInWords(text)) ||
    (key === "received" && wordIn(rows) === text) ||
    isForgiven(key, text);
  return row && !isWord ? roundMoney(row.number(key)) : 0;
}

/** What stands below 已收 or 收款 in place of a sum: √, 月结 and 12.5已付. */
export const wordIn = (rows: readonly ImportRow[]): string =>
  rows
    .filter((row) => row.numberOrNone("received") === undefined)
    .map((row) => row.text("received"))
    .find((text) => !isBlankNumber(text)) ?? "";

/** Some books only tick what was paid, or write 已付, 微信 or 未付 where others have the sum. */
const NOT_PAID = /^(?:[×否欠]|[未没][收付结](?:款|清)?|挂账|月结)$/;

/** Nothing when no row has a number there: a typed 0 is one. */
export const typedIn = (rows: readonly ImportRow[], key: string): Money | undefined =>
  rows.flatMap((row) => row.numberOrNone(key) ?? [])[0];

export const textIn = (rows: readonly ImportRow[], key: string): string =>
  rows.find((row) => row.text(key))?.text(key) ?? "";

const FORGIVEN = {
  writeOff: /^(?:[尾余欠]款)?已?[作转记按列]?[为入]?(?:[坏呆死][账帐]|核销)(?:了|处理|核销)?$/,
  wipe: new RegExp(`^(?:${WIPE_WORDS})$`),
};

/** A tick below 坏账 or 抹零 means all that was not paid. */
const isForgiven = (key: string, text: string) =>
  Object.hasOwn(FORGIVEN, key) && (/^[是√✓✔]$/.test(text) || FORGIVEN[key as keyof typeof FORGIVEN].test(text));

/** How the shop gave up what was not paid, where the sheet says so without a sum: as a bad debt, or as a kindness. */
export const forgivenIn = (rows: readonly ImportRow[], status: string) =>
  (["writeOff", "wipe"] as const).find(
    (key) =>
      isForgiven(key, textIn(rows, key)) ||
      (key === "wipe" && isGift(status)) ||
      FORGIVEN[key].test(status.split(/[\s,，;；。]+/).at(-1) ?? ""),
  );

const OWED = /^(?:[是√✓✔有欠赊]|[欠赊][款账帐]|[未没][付收结给]清?|挂账|月结)$/;

/** A tick below 欠款 means that all is owed, or what the payments leave of it. */
export const saysOwed = (owing: string) => OWED.test(owing);

/** "抹零20", "免了" and "已清" where others have what is owed; "已付首款" leaves a debt. */
export const saysNoDebt = (owing: string) =>
  !saysOwed(owing) && (isSettledStatus(owing) || /^(?:已?[抹免]|[付结]?清|[否无×✗]$|没有?$|不欠)/.test(owing));
