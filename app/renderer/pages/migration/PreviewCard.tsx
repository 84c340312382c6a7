/*
 * Shows what a planned import would write and lets the user confirm it, go back or start the
 * write. The numbers come from the finished preview; the confirmation, the progress and the write
 * itself belong to the migration object. For kinds that can come from paper, OrderSums adds the
 * money totals and compares them with the orders the shop already has. Writing needs a ticked
 * confirmation and at least one record to create.
 */
import { useEffect, useMemo, useRef, useState } from "react";
import { formatMoney, sumMoney } from "../../core/basics/numbers";
import { messageOf } from "../../core/basics/texts";
import { setOffTotal } from "../../core/orderMath";
import { takesPaper } from "../../documents/imports/migration/importBatch";
import { IMPORT_KINDS } from "../../documents/imports/migration/kinds";
import { type ImportPreview, prepaidSum } from "../../documents/imports/migration/preview";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { Card } from "../../ui/Card";
import { Figure, Figures } from "../../ui/Figure";
import { ProgressBar } from "../../ui/ProgressBar";
import { exportProblems } from "./exportProblems";
import { Problems } from "./Problems";
import { AccountTargets, Samples } from "./Samples";
import type { Migration } from "./useMigration";
import { sumWipes } from "./wizard";

interface PreviewCardProps {
  migration: Migration;
  preview: ImportPreview;
}

/** What will be written, and the button that writes it. */
export function PreviewCard({ migration, preview }: PreviewCardProps) {
  const { toast } = useApp();
  const { wizard, isWriting, progress } = migration;
  const { kind, total, sheetName, stats, errors, warnings } = preview;
  // Exporting can fail after the click handler has returned, so the error is caught here and shown
  // as a toast.
  const download = () =>
    exportProblems(preview).catch((error) => {
      toast(messageOf(error), "error");
    });
  const top = useRef<HTMLDivElement>(null);
  // The button that made it stands at the lower edge of the window.
  useEffect(() => top.current?.scrollIntoView({ behavior: "smooth" }), []);
  // Warnings are split in two passes that keep their order within each group: "A 已跳过" followed by
  // "B" is listed as "B", then "A 已跳过". While progress exists it takes the place of the checkbox,
  // so the confirmation cannot be withdrawn in the middle of a write.
  return (
    <Card
      icon="warn"
      title="3 · 预演与对账"
      actions={
        <Button icon="excel" onClick={download}>
          下载问题清单
        </Button>
      }
    >
      <div className="work" ref={top}>
        <div className="stack">
          <Figures label="预演结果">
            <Figure label="文件行数" value={total} hint={sheetName || IMPORT_KINDS[kind].label} />
            <Figure label="将写入" value={stats.created} tone="ok" hint="条 / 张" />
            <Figure label="跳过" value={stats.skipped} tone="warn" hint="已存在 / 重复" />
            <Figure label="问题" value={stats.failed} tone={stats.failed > 0 ? "bad" : undefined} hint="行级错误" />
          </Figures>
          {takesPaper(kind) && <OrderSums {...preview} />}
          {preview.prepays.length > 0 && (
            <Figures label="本批金额" deep>
              <Figure label="本批预存" value={formatMoney(prepaidSum(preview))} />
            </Figures>
          )}
          <AccountTargets targets={preview.accountTargets} />
          <Problems tone="bad" lines={errors} />
          <Problems
            tone="warn"
            lines={[...warnings.filter((line) => !isRoutine(line)), ...warnings.filter(isRoutine)]}
          />
          <Samples preview={preview} />
        </div>
        <footer className="save-bar">
          {progress ? (
            <div className="writing">
              <p>{`正在写入：${progress.done}/${progress.total} · ${progress.label}`}</p>
              <ProgressBar label="写入进度" done={progress.done} total={progress.total} />
            </div>
          ) : (
            <label className="check long">
              <input
                type="checkbox"
                checked={wizard.isConfirmed}
                onChange={({ target }) => migration.confirm(target.checked)}
              />
              <span>
                我已核对预演结果{takesPaper(kind) && "与三组金额"}。写入后如发现问题，可在下方「导入批次」里整批撤销；
                {"期初预存写错了，到「客户档案 → 预存」里更正。"}
              </span>
            </label>
          )}
          <Button disabled={isWriting} onClick={migration.dropPlan}>
            返回修改
          </Button>
          <Button
            kind="primary"
            icon="save"
            disabled={isWriting || !wizard.isConfirmed || stats.created === 0}
            onClick={migration.write}
          >
            {isWriting ? "正在写入..." : `确认写入 ${stats.created} 条`}
          </Button>
        </footer>
      </div>
    </Card>
  );
}

/**
 * Sums up the batch and forecasts what customers will owe after it. The forecast is the earlier
 * debt, less what this batch settles of it, plus what the batch itself leaves unpaid.
 */
function OrderSums({ kind, orders: made, repayments, setOffs, stats }: ImportPreview) {
  const { orders } = useApp();
  // Worked out once, and without its own orders: some are among those of the shop already when writing broke off.
  const [owed] = useState(() => {
    // Ids of the batch's orders, used twice: to leave them out of the earlier debt and to tell
    // which set-offs concern older orders.
    const own = new Set(made.map(({ id }) => id));
    const before = sumMoney(orders, ({ id, unpaidAmount }) => (own.has(id) ? 0 : unpaidAmount));
    // Repayments count in full. A set-off counts only if its order lies outside the batch, because
    // one against an order of the batch does not lower the earlier debt.
    const settled = [
      ...repayments.map(({ payment }) => payment),
      ...setOffs.filter(({ orderId }) => !own.has(orderId)),
    ];
    // With 1000 owed before, 200 repaid and 50 set off, this gives 750. If the batch leaves 300
    // unpaid, the card shows 1050 as the total after the import.
    return before - sumMoney(settled, ({ amount }) => amount);
  });
  // Holds both the number of orders with a wiped difference and its amount; the note below needs
  // the number, the figure needs the amount.
  const wipes = useMemo(() => sumWipes(made), [made]);
  const repaid = useMemo(() => sumMoney(repayments, ({ payment }) => payment.amount), [repayments]);
  // The sign tells the direction. Below zero, returns in the batch reduce earlier debts, so -80 is
  // shown as 80 under that label; above zero, earlier returns reduce debts of the batch. As it is
  // one net sum, at most one of the two figures appears, and neither at 0.
  const setOff = useMemo(() => sumMoney(made, setOffTotal), [made]);
  const writtenOff = useMemo(() => sumMoney(made, ({ writeOffAmount }) => writeOffAmount), [made]);
  // Figures for repayments, set-offs and write-offs appear only when there is something to show,
  // while the others stay even at zero. The note on wiped differences is limited to orders.
  return (
    <>
      <Figures label="本批金额" deep>
        <Figure label="本批应收" value={formatMoney(stats.orderAmount)} />
        <Figure label="本批已收" value={formatMoney(stats.receivedAmount)} />
        {repaid > 0 && <Figure label="收回以前的欠款" value={formatMoney(repaid)} />}
        <Figure label="本批抹零（不改应收）" value={formatMoney(wipes.amount)} />
        {setOff < 0 && <Figure label="退货减以前的欠款" value={formatMoney(-setOff)} />}
        {setOff > 0 && <Figure label="以前的退货减本批欠款" value={formatMoney(setOff)} />}
        {writtenOff > 0 && <Figure label="本批坏账核销" value={formatMoney(writtenOff)} />}
        <Figure label="本批未收" value={formatMoney(stats.unpaidAmount)} />
        <Figure label="导入后客户应收合计" value={formatMoney(owed + stats.unpaidAmount)} />
      </Figures>
      {kind === "orders" && wipes.orders > 0 && (
        <p className="note">
          {`${wipes.orders} 单有差额，合计 ${formatMoney(wipes.amount)} 元按抹零处理； 抹零不改应收，这部分也不再是欠款。`}
        </p>
      )}
    </>
  );
}

/** What thousands of rows may say comes last, or it would bury what is wrong with an amount. */
const isRoutine = (warning: string) => /已跳过$/.test(warning);
