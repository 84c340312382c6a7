import { useDeferredValue, useState } from "react";
import { datePart } from "../../core/basics/dates";
import { shownSums } from "../../core/figureRights";
import { buildDashboardKpis } from "../../core/keyFigures";
import { pickContextCaps, snapshotEnvironment } from "../../parts/handoff/contextParts";
import { usePageContext } from "../../parts/handoff/usePageContext";
import { usePageSnapshot } from "../../parts/handoff/usePageSnapshot";
import { type Go, mayOpen } from "../../parts/navigation";
import { useApp } from "../../state/useApp";
import { useNow } from "../../ui/useNow";
import { ReleaseBanner } from "../signIn/ReleaseBanner";
import { BusinessTrend } from "./BusinessTrend";
import "./dashboard.css";
import { type Period, summarizeShop } from "./figures";
import { LatestOrders } from "./LatestOrders";
import { AssistantTile, Collection, LatestMovements, Performance, Tasks, TodayCount } from "./Rail";
import { Shortcuts, TodayFigures, Welcome } from "./Today";
import { useSettledOrders } from "./useSettledOrders";

/** The shop at a glance: what came in today, what is still open, and the ways to the daily work. */
export function Dashboard({ go }: { go: Go }) {
  const { can, customers, isOwner, isReadingLedger } = useApp();
  const orders = useSettledOrders();
  const now = useNow();
  const today = datePart(now);
  const shop = summarizeShop(orders, customers, today, isOwner, mayOpen("receivables", can));
  const sums = shownSums(can);
  const [period, setPeriod] = useState<Period>("week");

  const context = {
    filters: { range: period },
    visibleKpi: buildDashboardKpis(shop.today, sums),
  };
  usePageContext("dashboard", context);
  usePageSnapshot("dashboard", {
    ...context,
    ability: { actions: ["navigate"] },
    ...snapshotEnvironment(pickContextCaps(can)),
  });

  const views = { go, orders, shop, today };
  // Today's figures first: the others need all orders, which an old computer reads for seconds.
  const showsAll = useDeferredValue(!isReadingLedger, false);
  return (
    <div className="page dashboard">
      <ReleaseBanner variant="dashboard" />
      <div className="columns">
        <div className="main">
          <Welcome {...views} now={now} />
          <TodayFigures {...views} />
          <Shortcuts go={go} />
          {sums.revenue && <BusinessTrend {...views} period={period} onPeriod={setPeriod} />}
          {showsAll && <LatestOrders {...views} />}
        </div>
        <aside className="aside" aria-label="待办和经营动态">
          {showsAll && (
            <>
              <TodayCount {...views} />
              <Tasks {...views} />
              {sums.received && <Collection {...views} />}
              <Performance {...views} />
              <LatestMovements {...views} />
              <AssistantTile />
            </>
          )}
        </aside>
      </div>
    </div>
  );
}
