import { useCallback, useMemo, useState } from "react";
import { formatMoney, roundMoney } from "../../../core/basics/numbers";
import { readsPhones, shownSums } from "../../../core/figureRights";
import { describeBounds } from "../../../core/periods";
import type { Money } from "../../../core/records/common";
import type { Order } from "../../../core/records/order";
import { tellPerfPaidBack } from "../../../core/statistics";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import type { PageProps } from "../../../parts/navigation";
import { useWorksAlone } from "../../../parts/useWorksAlone";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Figure, Figures } from "../../../ui/Figure";
import { LoadMoreFooter } from "../../../ui/LoadMoreFooter";
import { PageTip } from "../../../ui/PageTip";
import { SensitiveValue } from "../../../ui/SensitiveValue";
import { ListScroll } from "../../../ui/table/ListScroll";
import { useExpansion } from "../../../ui/table/useExpansion";
import { usePagedList } from "../../../ui/usePagedList";
import { ListTools } from "./ListTools";
import { type OrderDialog, OrderDialogs } from "./OrderDialogs";
import { OrderTable } from "./OrderTable";
import type { RowAction } from "./orderColumns";
import type { OrderRights } from "./orderRights";
import "./orders.css";
import { useAssistantView } from "./useAssistantView";
import { type OrderList, useOrderList } from "./useOrderList";

/** The shop's orders of a period: what they add up to, what is still open, and everything that is done with them. */
export function Orders({ route, go }: PageProps) {
  const { orders, isOwner, can, writeBlockReason } = useApp();
  const list = useOrderList(route.from === "receipt");
  const { filters, filter, shown } = list;
  const shownBy = Object.values(filters).join("|");
  const paged = usePagedList(shown, shownBy);
  const expansion = useExpansion();
  const [dialog, setDialog] = useState<OrderDialog | null>(null);
  const expanded = expansion.openId ? orders.find(({ id }) => id === expansion.openId) : undefined;
  useAssistantView(list, expanded, dialog);

  const showsPerformance = can("viewPerformance");
  const showsPhones = readsPhones(can);
  const mayDelete = can("deleteRecords");
  const worksAlone = useWorksAlone();
  const rights = useMemo<OrderRights>(
    () => ({ isOwner, showsPerformance, showsPhones, mayDelete, worksAlone, writeBlock: writeBlockReason }),
    [isOwner, showsPerformance, showsPhones, mayDelete, worksAlone, writeBlockReason],
  );

  const act = useCallback(
    (action: RowAction, order: Order) => {
      if (action === "receipt") go("receipt", { id: order.id, from: "orders" });
      else if (action === "edit") go("new", { id: order.id, from: "orders" });
      else setDialog({ kind: action, order });
    },
    [go],
  );

  const show = (order: Order) => {
    // A payment may have taken the order out of the chosen status or pay method, and debts are listed from all days.
    if (!paged.visible.some(({ id }) => id === order.id)) {
      filter({ status: "all", payMethod: "all", period: "all", search: order.code });
    }
    expansion.open(order.id);
  };

  return (
    <div className="page fill orders">
      <Sums {...list} />
      <section className="card list">
        <ListTools list={list} go={go} />
        <ListScroll shownBy={shownBy}>
          <OrderTable
            list={list}
            rows={paged.visible}
            expansion={expansion}
            rights={rights}
            onAction={act}
            firstSteps={orders.length === 0 && <FirstSteps go={go} />}
          />
          <LoadMoreFooter shown={paged.visible.length} total={paged.total} onMore={paged.loadMore} unit="张单据" />
        </ListScroll>
      </section>
      <Tip isOwner={isOwner} />
      {dialog && <OrderDialogs dialog={dialog} setDialog={setDialog} rights={rights} go={go} onShow={show} />}
    </div>
  );
}

function FirstSteps({ go }: Pick<PageProps, "go">) {
  const { can } = useApp();
  return (
    <>
      <Button onClick={() => go("new")}>开第一单</Button>
      {can("manageSettings") && (
        <Button kind="link" onClick={() => go("import")}>
          从别的记账软件搬过来？导入旧账
        </Button>
      )}
    </>
  );
}

function Tip({ isOwner }: { isOwner: boolean }) {
  const text = isOwner
    ? "提示：上面选「按业务日期 / 按登记时间」时，列表的日期列会跟着切换（对账看业务日期，查「今天补录的单」看登记时间）；单击任意一行可展开明细，要打印请点该行的「预览」。"
    : "提示：已审核的单据不对员工显示；单击任意一行可展开明细，要打印请点该行的「预览」。";
  return <PageTip text={text} />;
}

function Sums({ totals, received, bounds, shown, filters }: OrderList) {
  const { can, isOwner } = useApp();
  const sums = shownSums(can);
  const openingDebt = roundMoney(totals.due - totals.revenue);
  // Other pages count them, and tell a larger sum. In front, since the end of a long hint is cut off.
  const tell = (hint: string) => (isOwner ? hint : `不含已审核的单据，${hint}`);
  /** Reports leave old debts out, and would seem to tell another sum. */
  const withOpenings = (amount: Money, hint: string) =>
    amount > MONEY_EPSILON ? `含期初应收 ${formatMoney(amount)}` : hint;
  const isPart = Math.abs(received - totals.received) > MONEY_EPSILON;
  if (!sums.revenue && !sums.unpaid && !sums.profit) return null;
  return (
    <Figures label="单据汇总">
      {sums.revenue && (
        <Figure
          label="营业额（应收）"
          value={formatMoney(totals.revenue)}
          hint={tell(
            openingDebt > MONEY_EPSILON
              ? `不含期初应收 ${formatMoney(openingDebt)}`
              : describeBounds(bounds, "全部单据"),
          )}
        />
      )}
      {sums.received && (
        <Figure
          label="已结金额"
          value={formatMoney(received)}
          hint={tell(
            isPart
              ? `只算${filters.payMethod}，这些单共已结 ${formatMoney(totals.received)}`
              : withOpenings(totals.openings.received, `共 ${shown.length} 张单据`),
          )}
        />
      )}
      {sums.unpaid && (
        <Figure
          label="未结金额"
          tone={totals.unpaid > MONEY_EPSILON ? "bad" : undefined}
          value={formatMoney(totals.unpaid)}
          hint={tell(withOpenings(totals.openings.unpaid, "挂账待收"))}
        />
      )}
      {sums.profit && (
        <Figure
          label="毛利估算"
          value={<SensitiveValue value={totals.profit} />}
          hint={
            sums.performance &&
            [`绩效合计 ${formatMoney(totals.performance)}`, tellPerfPaidBack(totals.performanceBack)]
              .filter(Boolean)
              .join("，")
          }
        />
      )}
    </Figures>
  );
}
