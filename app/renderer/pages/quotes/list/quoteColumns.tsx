import { discountLabel, formatMoney } from "../../../core/basics/numbers";
import { marginLevel } from "../../../core/quoteMath";
import type { DateText } from "../../../core/records/common";
import type { Order } from "../../../core/records/order";
import type { Quote } from "../../../core/records/quote";
import { labelOf, QUOTE_STATUS_LABELS } from "../../../core/vocabulary";
import { Button } from "../../../ui/Button";
import { DocumentCode } from "../../../ui/DocumentCode";
import { onFirstPress } from "../../../ui/firstPress";
import { SensitiveValue } from "../../../ui/SensitiveValue";
import { Tag } from "../../../ui/Tag";
import type { Column } from "../../../ui/table/DataTable";
import { MARGIN_TONES } from "../marginTones";
import { followUpTag, hasRateDiscount, namedLines, picturedLines, totalsOfQuote } from "./quoteList";

export type RowAction = "preview" | "edit" | "follow" | "copy" | "delete";

export interface QuoteRights {
  showsCost: boolean;
  mayDelete: boolean;
  /** Why nothing can be written now; empty when it can. */
  writeBlock: string;
}

const STATUS_TONES: Readonly<Record<Quote["status"], "ok" | "info" | "bad" | undefined>> = {
  draft: undefined,
  sent: "info",
  accepted: "ok",
  rejected: "bad",
};

const customerOf = ({ customerName, contact }: Quote) =>
  [customerName || "未填客户", contact].filter(Boolean).join(" · ");

/** `made`: the orders that were made of quotes, by the quote's id. */
export const quoteColumns = (
  today: DateText,
  made: ReadonlyMap<string, Order>,
  rights: QuoteRights,
  onAction: (action: RowAction, quote: Quote) => void,
): Column<Quote>[] => [
  { title: "报价单号", width: 9.25, cell: ({ code }) => <DocumentCode code={code} />, tip: ({ code }) => code },
  { title: "报价日期", width: 6.833, cell: ({ date }) => date },
  {
    title: "标题 / 客户",
    tip: (quote) => `${quote.title}\n${customerOf(quote)}`,
    cell: (quote) => (
      <>
        <QuoteTitle {...quote} />
        <small>{customerOf(quote)}</small>
      </>
    ),
  },
  { title: "项数", width: 3.667, spareIn: "usual", kind: "number", cell: namedLines },
  {
    title: "配图",
    width: 4.667,
    spareIn: "usual",
    tone: (quote) => (picturedLines(quote) > 0 ? "primary" : "muted"),
    cell: (quote) => (picturedLines(quote) > 0 ? `${picturedLines(quote)} 项` : "无"),
  },
  {
    title: "报价合计",
    width: 7.333,
    kind: "number",
    cell: (quote) => (
      <>
        {formatMoney(quote.totalAmount)}
        {hasRateDiscount(quote) && <small>{discountLabel(quote.discountRate)}</small>}
      </>
    ),
  },
  ...(rights.showsCost ? COST_COLUMNS : []),
  {
    title: "状态",
    width: 6.667,
    tip: ({ id }) => made.get(id)?.code ?? "",
    cell: ({ id, status }) => (
      <>
        <Tag quiet tone={STATUS_TONES[status]}>
          {labelOf(QUOTE_STATUS_LABELS, status)}
        </Tag>
        {made.has(id) && <small>已开单</small>}
      </>
    ),
  },
  { title: "有效期至", width: 6.833, spareIn: "narrow", cell: ({ validUntil }) => validUntil || "-" },
  {
    title: "下次跟进",
    width: 7.333,
    tone: ({ nextFollowUpAt }) => (nextFollowUpAt ? undefined : "muted"),
    cell: (quote) => <FollowUp quote={quote} today={today} />,
  },
  {
    title: "操作",
    width: rights.mayDelete ? 17.5 : 14,
    kind: "actions",
    cell: (quote) => <Buttons quote={quote} rights={rights} onAction={onAction} />,
  },
];

/** The quotes of one tender differ in their last letter only: a long title is cut before that. */
function QuoteTitle({ title }: Pick<Quote, "title">) {
  const [, project, bidder] = title.match(/^(.+?)( 三方报价 [A-Z])$/) ?? [];
  if (!project) return title;
  return (
    <span className="quote-title">
      <span className="ellipsis">{project}</span>
      {bidder}
    </span>
  );
}

const COST_COLUMNS: Column<Quote>[] = [
  {
    title: "成本",
    width: 6.5,
    spareIn: "narrow",
    kind: "number",
    cell: (quote) => formatMoney(totalsOfQuote(quote).costAmount),
  },
  {
    title: "毛利率",
    width: 5.5,
    spareIn: "narrowest",
    kind: "number",
    cell: (quote) => {
      const { marginRate } = totalsOfQuote(quote);
      return (
        <SensitiveValue
          isListed
          value={marginRate}
          kind="percent"
          digits={1}
          className={MARGIN_TONES[marginLevel(marginRate)]}
        />
      );
    },
  },
];

function FollowUp({ quote, today }: { quote: Quote; today: DateText }) {
  if (!quote.nextFollowUpAt) return "未安排";
  const { tone, text } = followUpTag(quote, today);
  const isDue = tone === "bad" || tone === "warn";
  return (
    <>
      {quote.nextFollowUpAt}
      <small>
        <Tag quiet={!isDue} tone={tone}>
          {text}
        </Tag>
      </small>
    </>
  );
}

interface ButtonsProps {
  quote: Quote;
  rights: QuoteRights;
  onAction: (action: RowAction, quote: Quote) => void;
}

function Buttons({ quote, rights: { mayDelete, writeBlock }, onAction }: ButtonsProps) {
  const writing = { disabled: writeBlock !== "", title: writeBlock || undefined };
  return (
    <>
      <Button onClick={() => onAction("preview", quote)}>预览</Button>
      <Button onClick={() => onAction("edit", quote)}>修改</Button>
      <Button {...writing} onClick={() => onAction("follow", quote)}>
        跟进
      </Button>
      <Button {...writing} onClick={onFirstPress(() => onAction("copy", quote))}>
        复制
      </Button>
      {mayDelete && (
        <Button {...writing} className="remove" onClick={() => onAction("delete", quote)}>
          删除
        </Button>
      )}
    </>
  );
}
