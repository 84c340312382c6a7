import { type ReactNode, useMemo, useState } from "react";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { Icon } from "../../ui/icons/Icon";
import { NumberInput } from "../../ui/NumberInput";
import { SegmentedControl } from "../../ui/SegmentedControl";
import { Tag } from "../../ui/Tag";
import type { OrderDraft } from "../drafts/orderDraft";
import { billDrawings, type DrawingChoice, drawingOrderDraft, startDrawing } from "../drawing/drawingBill";
import { uncountedNote } from "../drawing/drawingDraft";
import { drawingColorIn } from "../drawing/drawingProducts";
import { differentWishes, foldName, MOST_COPIES, tooManyCopies } from "../drawing/sheetPrices";
import { DRAWING_COLOR_LABELS, type DrawingBundle, type DrawingColor } from "../drawing/sheetTypes";
import { SheetTable, yuan } from "./SheetTable";

const COLORS = (Object.keys(DRAWING_COLOR_LABELS) as DrawingColor[]).map((value) => ({
  value,
  label: DRAWING_COLOR_LABELS[value],
}));

interface DrawingCardProps {
  bundle: DrawingBundle;
  /** The order note: it may speak of copies and of folding. */
  note: string;
  onUse: (draft: OrderDraft) => void;
  onRetry: () => void;
  /** Stands above it, and scrolls away with it. */
  children: ReactNode;
}

/** Engineering drawings: how many sheets of which size, and what they cost. */
export function DrawingCard({ bundle, note, onUse, onRetry, children }: DrawingCardProps) {
  const { products } = useApp();
  const [choice, setChoice] = useState(() => startDrawing(bundle, note));
  const [showsPages, setShowsPages] = useState(false);
  const change = (changes: Partial<DrawingChoice>) => setChoice((current) => ({ ...current, ...changes }));
  const bill = useMemo(() => billDrawings(bundle, products, note, choice), [bundle, products, note, choice]);
  const { totalCents, openPrices, sheetCount, services } = bill;
  const { copies, fold, foldMode, foldFromNote } = services;

  const counted = `${bundle.sheets.length} 种图幅 · ${sheetCount} 张${copies > 1 ? ` × ${copies} 份` : ""}`;
  const colour = DRAWING_COLOR_LABELS[choice.color];
  const uncounted = uncountedNote(bundle.totalPages, bundle.uncountedPages);
  const isOtherPrint = drawingColorIn(note) === undefined;
  const alerts = [
    uncounted && `${uncounted}，请核对总张数。`,
    bundle.unread.length > 0 ? `没有按单据读，页数也算进了图纸：${bundle.unread.join("、")}。` : "",
    tooManyCopies(note),
    differentWishes(note),
    isOtherPrint ? `说明要的是彩色或黑白打印，这里按${colour}计价：请带入后在开单页改单价。` : "",
  ].filter((alert) => alert !== "");
  const use = () => onUse(drawingOrderDraft(bundle, bill, note, choice));

  return (
    <section className="review">
      <div className="middle">
        {children}
        <header className="review-head">
          <Tag tone="info">工程图纸</Tag>
          <input
            className="input"
            aria-label="项目名"
            placeholder="项目名（图框标题或文件名）"
            value={choice.projectName}
            onChange={(event) => change({ projectName: event.target.value })}
          />
          <span className="num">
            {counted} <b>{openPrices > 0 && totalCents === 0 ? "待定价" : `合计 ${yuan(totalCents)}`}</b>
          </span>
          <span className="spacer" />
          <SegmentedControl value={choice.color} options={COLORS} onChange={(color) => change({ color })} />
          <Button small aria-pressed={showsPages} onClick={() => setShowsPages(!showsPages)}>
            {showsPages ? "收起明细" : "按页明细"}
          </Button>
        </header>
        <div className="services">
          <span>份数</span>
          {/* Once the box is left it shows the number that is counted. */}
          <span className="stepper" onBlur={() => change({ copies })}>
            <Button small aria-label="少一份" disabled={copies <= 1} onClick={() => change({ copies: copies - 1 })}>
              −
            </Button>
            <NumberInput
              className="small"
              label="份数"
              decimals={0}
              allowNegative={false}
              value={choice.copies}
              onChange={(typed) => change({ copies: typed })}
            />
            <Button
              small
              aria-label="多一份"
              disabled={copies >= MOST_COPIES}
              onClick={() => change({ copies: copies + 1 })}
            >
              +
            </Button>
          </span>
          <Button small kind={fold ? "quick" : undefined} aria-pressed={fold} onClick={() => change({ fold: !fold })}>
            {fold ? "已叠图" : "+ 叠图"}
          </Button>
          {foldFromNote && <Tag tone="info">说明里有</Tag>}
          <small className="muted">
            {fold
              ? `${foldName(foldMode)}：每张图纸叠一份，按「叠图，图幅」价目算`
              : "没写叠图就不加（要叠点「+ 叠图」）"}
          </small>
        </div>
        {alerts.map((alert) => (
          <p key={alert} className="ask">
            <Icon name="warn" size={15} />
            <b>{alert}</b>
          </p>
        ))}
        <SheetTable bill={bill} showsPages={showsPages} />
      </div>
      <footer className="sign-off short">
        <p className="muted">{`${colour}价目：优先图幅 + 加长档，缺档按平米；加长不足一档按一档。`}</p>
        {openPrices > 0 && (
          <p className="warn">
            <Icon name="warn" size={15} />
            {`${openPrices} 项价目表里没有，带入后按「待定价」留空`}
          </p>
        )}
        <div className="press">
          <Button onClick={onRetry}>换文件</Button>
          <Button kind="primary" onClick={use}>
            带入开单
          </Button>
        </div>
      </footer>
    </section>
  );
}
