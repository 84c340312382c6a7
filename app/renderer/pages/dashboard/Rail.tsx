import { useMemo } from "react";
import { formatFixed, formatMoney, toNumber } from "../../core/basics/numbers";
import { shownSums } from "../../core/figureRights";
import type { DateText } from "../../core/records/common";
import type { Order } from "../../core/records/order";
import { dueFollowUps, tellPerfPaidBack } from "../../core/statistics";
import { openAssistant } from "../../parts/handoff/assistantOpen";
import { publishFilterHandoff } from "../../parts/handoff/filterHandoff";
import { type Go, mayOpen } from "../../parts/navigation";
import { useWorksAlone } from "../../parts/useWorksAlone";
import { useApp } from "../../state/useApp";
import { Avatar } from "../../ui/Avatar";
import { Button } from "../../ui/Button";
import { Card } from "../../ui/Card";
import { Icon, type IconName } from "../../ui/icons/Icon";
import { QuickArt } from "../../ui/illustrations/QuickArt";
import {
  collectionPercent,
  collectionRatio,
  latestMovements,
  performanceRows,
  type ShopSummary,
  shortTime,
  twoDigits,
} from "./figures";

interface RailProps {
  go: Go;
  shop: ShopSummary;
  today: DateText;
}

export const TodayCount = ({ go, shop, today }: RailProps) => (
  <Card className="today-count" title="今日开单" actions={<span className="tag num">{today.slice(5)}</span>}>
    <QuickArt name="order" size={72} />
    <p>
      <strong className="num">{twoDigits(shop.today.count)}</strong> 笔生意
    </p>
    <small>每一张认真做好的单，都在积累下一次信任。</small>
    <button type="button" className="link" onClick={() => go("orders")}>
      查看业务单据 ›
    </button>
  </Card>
);

const MOST_FOLLOW_UPS = 5;
const NONE = [] as const;

export function Tasks({ go, shop, today }: RailProps) {
  const { quotes, can, isOwner } = useApp();
  const worksAlone = useWorksAlone();
  const followUps = useMemo(() => dueFollowUps(quotes, today).slice(0, MOST_FOLLOW_UPS), [quotes, today]);
  const open = (page: "orders" | "quotes", status: string) => {
    // The numbers here are of all days, and the order list begins with this month.
    publishFilterHandoff(page, { only: true, status });
    go(page);
  };
  return (
    <Card title="这些事，记得处理">
      {isOwner && !worksAlone && (
        <Task
          icon="shield"
          title="单据待审核"
          note="核对明细，确认每一笔"
          count={shop.awaitingApproval}
          onClick={() => open("orders", "pending")}
        />
      )}
      <Task
        icon="user"
        title="客户待收款"
        note={shownSums(can).unpaid ? `合计 ¥${formatMoney(shop.debt)} · 及时对账` : "及时对账"}
        count={shop.debtors}
        onClick={() => (mayOpen("receivables", can) ? go("receivables") : open("orders", "unpaid"))}
      />
      {followUps[0] && (
        <Task
          icon="quote"
          title="报价待跟进"
          note={`最近约定 ${followUps[0].nextFollowUpAt} 回访`}
          count={followUps.length}
          onClick={() => open("quotes", "follow")}
        />
      )}
    </Card>
  );
}

interface TaskProps {
  icon: IconName;
  title: string;
  note: string;
  count: number;
  onClick: () => void;
}

const Task = ({ icon, title, note, count, onClick }: TaskProps) => (
  <button type="button" className="task" onClick={onClick}>
    <Icon name={icon} />
    <span>
      <strong>{title}</strong>
      <small>{note}</small>
    </span>
    <b className="num">{twoDigits(count)}</b>
  </button>
);

const RING_RADIUS = 40;
const RING_LENGTH = 2 * Math.PI * RING_RADIUS;

export function Collection({ go, shop: { today } }: RailProps) {
  const { can } = useApp();
  const ratio = collectionRatio(today);
  const percent = `${collectionPercent(ratio)}%`;
  return (
    <Card title="今日回款进度" note="当日业务单据">
      <div className="collection">
        <div className="ring" role="img" aria-label={`今日已收款占比 ${percent}`}>
          <svg viewBox="0 0 100 100" fill="none" aria-hidden="true">
            <circle cx="50" cy="50" r={RING_RADIUS} />
            <circle className="share" cx="50" cy="50" r={RING_RADIUS} strokeDasharray={`${ratio * RING_LENGTH} 999`} />
          </svg>
          <div>
            <strong className="num">{percent}</strong>
            <small>已收款占比</small>
          </div>
        </div>
        <dl>
          <dt>已收款</dt>
          <dd className="num">{formatMoney(today.received)}</dd>
          {shownSums(can).unpaid && (
            <>
              <dt>待收款</dt>
              <dd className="num">{formatMoney(today.unpaid)}</dd>
            </>
          )}
        </dl>
      </div>
      <footer className="card-foot">
        款项有着落，经营更安心
        <span className="spacer" />
        {mayOpen("receivables", can) && (
          <button type="button" className="link" onClick={() => go("receivables")}>
            去对账 ›
          </button>
        )}
      </footer>
    </Card>
  );
}

export function Performance({ go, shop: { month } }: RailProps) {
  const { currentUser, can } = useApp();
  const worksAlone = useWorksAlone();
  const userId = currentUser?.id ?? "";
  const sums = shownSums(can);
  const seesAll = sums.performance && sums.revenue;
  const rows = performanceRows(month.orders, userId, seesAll);
  const back = tellPerfPaidBack(seesAll ? month.perfBack : toNumber(rows[0]?.perfBack));
  if (rows.length === 0 || (worksAlone && month.perf === 0)) return null;
  return (
    <Card
      title="本月绩效"
      actions={
        mayOpen("reports", can) && (
          <Button small onClick={() => go("reports")}>
            看报表
          </Button>
        )
      }
    >
      {rows.map(({ id, name, perf }) => (
        <div key={id} className="person">
          <Avatar name={name} fallback="?" />
          <span>
            {name} {id === userId && <span className="tag ok">我</span>}
          </span>
          <strong className="num warn">{formatMoney(perf)}</strong>
        </div>
      ))}
      <footer className="card-foot">
        {seesAll ? `本月共 ${month.count} 单` : `你本月经手 ${rows[0]?.orders} 单`}
        {sums.performance && `，${seesAll ? "" : "全店"}绩效合计 ${formatFixed(month.perf)} 元`}
        {back && `（${back}）`}
      </footer>
    </Card>
  );
}

export function LatestMovements({ go, orders, today }: RailProps & { orders: readonly Order[] }) {
  const { expenses, can } = useApp();
  const [seesIncome, seesExpenses] = [shownSums(can).received, can("viewExpenses")];
  const movements = latestMovements(seesIncome ? orders : NONE, seesExpenses ? expenses : NONE);
  if (movements.length === 0) return null;
  return (
    <Card
      title="最近动态"
      actions={
        mayOpen("accounts", can) && (
          <button type="button" className="link" onClick={() => go("accounts")}>
            全部 ›
          </button>
        )
      }
    >
      {movements.map(({ isIncoming, title, what, amount, time }, index) => (
        <div key={index} className="movement">
          <span className={isIncoming ? "mark ok" : "mark warn"}>
            <Icon name={isIncoming ? "money" : "download"} size={16} />
          </span>
          <div>
            <strong title={title}>{title}</strong>
            <small>
              {what} ¥{formatMoney(amount)}
            </small>
          </div>
          <small className="num">{shortTime(time, today)}</small>
        </div>
      ))}
    </Card>
  );
}

export const AssistantTile = () => (
  <button type="button" className="card assistant-tile" onClick={openAssistant}>
    <QuickArt name="assistant" />
    <span>
      <strong>有问题，找Wrenna</strong>
      <small>查收款、看欠款 — 点这里或右下角「助手」随时问</small>
    </span>
    ↗
  </button>
);
