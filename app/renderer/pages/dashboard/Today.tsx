import { formatMoney } from "../../core/basics/numbers";
import { shownSums } from "../../core/figureRights";
import type { PageKey } from "../../core/pageTitles";
import type { DateText } from "../../core/records/common";
import { type CapKey, MONEY_EPSILON } from "../../core/vocabulary";
import type { Go } from "../../parts/navigation";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { Card } from "../../ui/Card";
import { Figure, Figures } from "../../ui/Figure";
import { QuickArt, type QuickArtName } from "../../ui/illustrations/QuickArt";
import { WelcomeArt } from "../../ui/illustrations/WelcomeArt";
import { SensitiveValue } from "../../ui/SensitiveValue";
import { cameInToday, greetingAt, type ShopSummary } from "./figures";

interface TodayProps {
  go: Go;
  shop: ShopSummary;
  today: DateText;
}

export function Welcome({ go, shop, today, now }: TodayProps & { now: string }) {
  const { currentUser, settings, can } = useApp();
  const { storeName, branchName } = settings;
  // Without its name no paper says whose it is.
  const isNameless = !storeName.trim() && can("manageSettings");
  return (
    <section className="card welcome">
      <WelcomeArt />
      <p>Corvane · 你的门店经营伙伴</p>
      <h2>
        {greetingAt(Number(now.slice(11, 13)))}，<em>{currentUser?.name || "店主"}</em>。
      </h2>
      <p>
        {today}
        {storeName && ` · ${storeName}`}
        {branchName && `（${branchName}）`}
        {" · "}
        <span>今日已开 {shop.today.count} 单 ，生意有数，今天也从容一点。</span>
      </p>
      <div className="row">
        <Button icon="plus" onClick={() => go("new")}>
          开始开单
        </Button>
        <Button className="quiet" onClick={() => go(isNameless ? "settings" : "orders")}>
          {isNameless ? "先填店名和电话" : "查看账本"}
        </Button>
      </div>
    </section>
  );
}

export function TodayFigures({ shop: { today, openToday }, today: day }: TodayProps) {
  const { can, orders, prepays } = useApp();
  const sums = shownSums(can);
  // Old debts and deposits are not today's turnover, and prepaid money is, which came in before.
  const cameIn = cameInToday(orders, prepays, day);
  const isOther = Math.abs(cameIn - today.received) > MONEY_EPSILON;
  return (
    <Figures deep label="今日经营数据">
      {sums.revenue && (
        <Figure
          label="今日营业额"
          value={formatMoney(today.revenue)}
          hint={
            <>
              {today.count} 笔 今日开单
              {sums.profit && (
                <>
                  {" · 毛利 "}
                  <SensitiveValue value={today.profit} />
                </>
              )}
            </>
          }
        />
      )}
      {sums.received && (
        <Figure
          label="今日已收款"
          value={formatMoney(today.received)}
          hint={isOther ? `今天实际进账 ${formatMoney(cameIn)}` : "已确认的单据收款"}
          needsHint={isOther}
        />
      )}
      {sums.unpaid ? (
        <Figure
          label="今日未结款"
          value={formatMoney(today.unpaid)}
          tone={today.unpaid > MONEY_EPSILON ? "bad" : undefined}
          hint={`${openToday} 笔 待结清单据`}
        />
      ) : (
        <Figure label="今日未结款" value={`${openToday} 笔`} hint="待结清单据" />
      )}
    </Figures>
  );
}

const SHORTCUTS: readonly { art: QuickArtName; label: string; note: string; page: PageKey; cap?: CapKey }[] = [
  { art: "new", label: "记账开单", note: "开始新生意", page: "new" },
  { art: "income", label: "账目单据", note: "让账款落袋", page: "orders" },
  { art: "expense", label: "日常支出", note: "每笔有记录", page: "expenses", cap: "viewExpenses" },
  { art: "receivable", label: "应收账款", note: "往来都清楚", page: "receivables", cap: "viewReceivables" },
  { art: "report", label: "统计报表", note: "经营有方向", page: "reports", cap: "viewReports" },
];

export function Shortcuts({ go }: { go: Go }) {
  const { can } = useApp();
  return (
    <Card className="ways" title="快捷工作台" note="一眼找到，顺手完成">
      <div className="shortcuts">
        {SHORTCUTS.filter(({ cap }) => !cap || can(cap)).map(({ art, label, note, page }) => (
          <button key={page} type="button" onClick={() => go(page)}>
            <QuickArt name={art} />
            <span>
              <strong>{label}</strong>
              <small>{note}</small>
            </span>
          </button>
        ))}
      </div>
    </Card>
  );
}
