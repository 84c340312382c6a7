import { useCallback, useMemo, useState } from "react";
import { datePart } from "../../../core/basics/dates";
import { formatMoney } from "../../../core/basics/numbers";
import { byLatestDay } from "../../../core/basics/texts";
import { buildQuoteKpis } from "../../../core/keyFigures";
import { ordersOfQuotes } from "../../../core/quotedOrders";
import { marginLevel } from "../../../core/quoteMath";
import type { Quote } from "../../../core/records/quote";
import { labelOf, QUOTE_STATUS_LABELS } from "../../../core/vocabulary";
import { makeContextEntity } from "../../../parts/handoff/contextParts";
import { useAssistantPage } from "../../../parts/handoff/useAssistantPage";
import { ListHead } from "../../../parts/list/ListHead";
import { useRecordList } from "../../../parts/list/useRecordList";
import type { PageProps } from "../../../parts/navigation";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Figure, Figures } from "../../../ui/Figure";
import { LoadMoreFooter } from "../../../ui/LoadMoreFooter";
import { PageTip } from "../../../ui/PageTip";
import { SensitiveValue } from "../../../ui/SensitiveValue";
import { useColumnsInSight, widthOf } from "../../../ui/table/columnsInSight";
import { DataTable } from "../../../ui/table/DataTable";
import { ListScroll } from "../../../ui/table/ListScroll";
import { useNow } from "../../../ui/useNow";
import { CalculatorButton } from "../../pricing/CalculatorButton";
import { MARGIN_TONES } from "../marginTones";
import { ORDER_TIP } from "../orderTip";
import { quoteLabel } from "../quoteLabel";
import { DeleteQuoteDialog } from "./DeleteQuoteDialog";
import { FollowUpDialog } from "./FollowUpDialog";
import { type QuoteRights, quoteColumns, type RowAction } from "./quoteColumns";
import { figuresOf, type QuoteFigures, quoteListRules } from "./quoteList";
import "./quotes.css";
import { useCopyQuote } from "./useCopyQuote";

const tipFor = (readers: string) =>
  `${ORDER_TIP}提示：双击任意一行可直接打开报价预览。报价单里的成本与毛利率只有${readers}可见，导出的客户版 PDF 不含这些信息。`;

interface OpenDialog {
  kind: "follow" | "delete";
  quote: Quote;
}

/** The shop's quotes: what they come to, which are to be followed up, and everything that is done with them. */
export function Quotes({ route, go }: PageProps) {
  const { mode, quotes, orders, customers, settings, can, writeBlockReason } = useApp();
  const today = datePart(useNow());
  const made = ordersOfQuotes(orders);
  const sorted = useMemo(() => [...quotes].sort(byLatestDay), [quotes]);
  const rules = useMemo(() => quoteListRules(quotes, customers, today), [quotes, customers, today]);
  const list = useRecordList(rules, sorted, route.from === "quotePreview");
  const figures = useMemo(() => figuresOf(quotes, settings.storeName), [quotes, settings.storeName]);
  const [dialog, setDialog] = useState<OpenDialog | null>(null);
  const closeDialog = () => setDialog(null);
  const copy = useCopyQuote(go);

  const pending = list.counts.follow;
  const showsCost = can("viewCost");
  const mayDelete = can("deleteRecords");
  useAssistantView(list, { ...figures, pending, canCost: showsCost }, dialog);

  const rights = useMemo<QuoteRights>(
    () => ({ showsCost, mayDelete, writeBlock: writeBlockReason }),
    [showsCost, mayDelete, writeBlockReason],
  );
  const act = useCallback(
    (action: RowAction, quote: Quote) => {
      if (action === "preview") go("quotePreview", { id: quote.id, from: "quotes" });
      else if (action === "edit") go("quoteEdit", { id: quote.id, from: "quotes" });
      else if (action === "copy") copy(quote);
      else setDialog({ kind: action, quote });
    },
    [go, copy],
  );
  const columns = useColumnsInSight(useMemo(() => quoteColumns(today, made, rights, act), [today, made, rights, act]));
  const preview = useCallback((quote: Quote) => act("preview", quote), [act]);
  const { paged, shownBy } = list;
  const tip = tipFor(mode === "cloud" ? "店内有权限的账号" : "本机");

  return (
    <div className="page fill quotes">
      <Sums {...figures} pending={pending} showsMargin={showsCost} />
      <section className="card list">
        <ListHead list={list} page="quotes" tabsLabel="报价状态筛选" placeholder="搜索单号 / 标题 / 客户 / 项目">
          <CalculatorButton go={go} />
          <Button kind="primary" icon="plus" onClick={() => go("quoteEdit")}>
            新建报价单
          </Button>
        </ListHead>
        <ListScroll shownBy={shownBy} columnsWidth={widthOf(columns)}>
          <DataTable
            columns={columns}
            rows={paged.visible}
            onDoubleOpen={preview}
            empty={{
              icon: "order",
              text:
                quotes.length > 0
                  ? "没有符合筛选条件的报价单"
                  : "还没有报价单，点「新建报价单」给客户做一份带图片的报价",
              action: quotes.length === 0 && <Button onClick={() => go("quoteEdit")}>做第一份报价</Button>,
            }}
          />
          <LoadMoreFooter shown={paged.visible.length} total={paged.total} onMore={paged.loadMore} unit="份报价" />
        </ListScroll>
      </section>
      <PageTip text={tip} />
      {dialog?.kind === "follow" && <FollowUpDialog quote={dialog.quote} onClose={closeDialog} />}
      {dialog?.kind === "delete" && <DeleteQuoteDialog quote={dialog.quote} onClose={closeDialog} />}
    </div>
  );
}

interface SumsProps extends QuoteFigures {
  pending: number;
  showsMargin: boolean;
}

const Sums = ({ count, accepted, amount, others, margin, pictured, pending, showsMargin }: SumsProps) => (
  <Figures label="报价汇总">
    <Figure label="报价单" value={count} hint={`客户已确认 ${accepted} 单`} />
    {pending > 0 && <Figure label="待跟进" tone="warn" value={pending} hint="已到或快到跟进日期的报价单" />}
    <Figure
      label="报价总额"
      value={formatMoney(amount)}
      hint={others > 0 ? `不含其他公司抬头的 ${formatMoney(others)}` : "全部报价单报价合计"}
    />
    {showsMargin && (
      <Figure
        label="平均毛利率"
        value={
          <SensitiveValue value={margin} kind="percent" digits={1} className={MARGIN_TONES[marginLevel(margin)]} />
        }
        hint="仅内部可见，不进客户版 PDF"
      />
    )}
    <Figure label="已配图项" value={pictured} hint="带示意图的报价项，客户更好理解" />
  </Figures>
);

interface ListView {
  filters: { search: string; status: string };
}

function useAssistantView(
  { filters: { search, status } }: ListView,
  figures: Parameters<typeof buildQuoteKpis>[0],
  dialog: OpenDialog | null,
) {
  const quote = dialog?.quote;
  useAssistantPage("quotes", {
    entity:
      quote &&
      makeContextEntity("quote", quoteLabel(quote), {
        id: quote.id,
        status: labelOf(QUOTE_STATUS_LABELS, quote.status),
        amount: quote.totalAmount,
      }),
    search: search.trim() || undefined,
    filters: status === "all" ? undefined : { status },
    openModal: dialog ? { kind: `quote-${dialog.kind}`, dirty: false } : undefined,
    visibleKpi: buildQuoteKpis(figures),
    ability: { actions: ["navigate"] },
  });
}
