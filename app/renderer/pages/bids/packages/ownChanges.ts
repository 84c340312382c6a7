import { discountLabel, formatMoney } from "../../../core/basics/numbers";
import { trimmed } from "../../../core/basics/texts";
import type { Quote, QuoteItem } from "../../../core/records/quote";
import { labelOf, QUOTE_STATUS_LABELS } from "../../../core/vocabulary";

// A firm's quote is a quote like others: somebody may have given a discount on it, or told how the customer took it. Its
// package knows nothing of that, and writes the quote anew with each save.

type Parts<Record> = readonly (readonly [label: string, read: (record: Record) => string])[];

const QUOTE_PARTS: Parts<Quote> = [
  ["协议折扣", ({ discountRate }) => discountLabel(discountRate)],
  ["优惠", ({ discountAmount }) => formatMoney(discountAmount)],
  ["报价状态", ({ status }) => labelOf(QUOTE_STATUS_LABELS, status)],
  ["报价标题", ({ title }) => trimmed(title)],
  ["客户单位", ({ customerName }) => trimmed(customerName)],
  ["联系人", ({ contact }) => trimmed(contact)],
  ["联系电话", ({ phone }) => trimmed(phone)],
  ["客户地址", ({ address }) => trimmed(address)],
  ["报价日期", ({ date }) => date],
  ["有效期至", ({ validUntil }) => validUntil],
  ["下次跟进", ({ nextFollowUpAt }) => trimmed(nextFollowUpAt)],
  ["跟进备注", ({ followUpNote }) => trimmed(followUpNote)],
  ["内部备注", ({ remark }) => trimmed(remark)],
];

const LINE_PARTS: Parts<QuoteItem> = [
  ["名称", ({ name }) => trimmed(name)],
  ["规格", ({ spec }) => trimmed(spec)],
  ["单位", ({ unit }) => unit],
  ["数量", ({ qty }) => String(qty)],
  ["报价", ({ price }) => String(price)],
  ["成本", ({ cost }) => String(cost)],
  ["分组", ({ group }) => group],
  ["配图", ({ imageId }) => imageId],
  ["备注", ({ remark }) => trimmed(remark)],
];

/** A quote three times: as it is stored, as its package knows it, and as a save would write it now. */
export interface Rewriting<Record = Quote> {
  stored: Record;
  known: Record;
  next: Record;
}

/** What was changed in the quote alone. Whoever has typed the same in the package, or something newer, loses nothing. */
const findOwn = <Record>(parts: Parts<Record>, { stored, known, next }: Rewriting<Record>) =>
  parts.filter(([, read]) => read(stored) !== read(known) && read(stored) !== read(next));

const readTotal = ({ totalAmount }: Quote) => formatMoney(totalAmount);

/** Each change that the save would take back, in words, after what they come to. */
export function describeOwnChanges(quote: Rewriting): string[] {
  const { stored, known, next } = quote;
  const tell = ([label, read]: Parts<Quote>[number]) =>
    `${label} ${read(stored) || "（空）"} → ${read(next) || "（空）"}`;
  const twinIn = ({ items }: Quote, { id }: QuoteItem) => items.find((item) => item.id === id);
  const lines = stored.items.flatMap((line) => {
    const [before, after] = [twinIn(known, line), twinIn(next, line)];
    if (!before) return [`去掉明细「${line.name}」`];
    const own = after ? findOwn(LINE_PARTS, { stored: line, known: before, next: after }) : [];
    return own.length > 0 ? [`明细「${line.name}」的${own.map(([label]) => label).join("、")}`] : [];
  });
  const back = next.items.filter((line) => !twinIn(stored, line) && twinIn(known, line));
  const changes = [
    ...findOwn(QUOTE_PARTS, quote).map(tell),
    ...lines,
    ...back.map(({ name }) => `加回明细「${name}」`),
  ];
  // By itself, another total is only rounded otherwise.
  const hasOtherTotal = changes.length > 0 && readTotal(stored) !== readTotal(next);
  return hasOtherTotal ? [tell(["报价合计", readTotal]), ...changes] : changes;
}
