/*
 * Shows an order draft for checking before it goes to order entry: the customer, the lines with
 * their total, the risks and whatever still lacks a price. The draft's price gaps are split into
 * open and skipped ones, and that split steers the rest. Open gaps each get a PriceGapCard and
 * hold back the button that calls onUse; skipped ones are merely listed and let the draft through.
 * Nothing is kept in state, so an answer given through the gap handlers shows once a new draft is
 * passed in.
 */
import { formatFixed } from "../../../core/basics/numbers";
import { trimmed } from "../../../core/basics/texts";
import { isUnsaid, type OrderDraft, type OrderDraftRisk } from "../../../extract/drafts/orderDraft";
import { paymentText } from "../../../extract/drafts/payments";
import { Button } from "../../../ui/Button";
import { onFirstPress } from "../../../ui/firstPress";
import { Icon } from "../../../ui/icons/Icon";
import { BoldText } from "../../slips/BoldText";
import { Slip } from "../../slips/Slip";
import { Verdict } from "../../slips/Verdict";
import { DismissButton } from "./BookingFoot";
import { Facts } from "./Facts";
import { Counted, type LineColumn, OrderLines } from "./OrderLines";
import { type GapHandlers, PriceGapCard } from "./PriceGapCard";

interface OrderDraftCardProps extends GapHandlers {
  draft: OrderDraft;
  /** Takes it to order entry. */
  onUse: (draft: OrderDraft) => void;
  /**
   * Without this, a draft with open gaps has no foot at all.
   */
  onDismiss?: () => void;
}

const COLUMNS: readonly LineColumn[] = [
  {
    label: "项目",
    isText: true,
    cell: ({ name, category }) => (
      <>
        <b>{name}</b>
        {category && <small>{`\u00a0· ${category}`}</small>}
      </>
    ),
  },
  // Many products are described by their name alone.
  { label: "规格", isText: true, cell: ({ name, spec }) => trimmed(spec).replace(name, "").trim() || "-" },
  {
    label: "计量",
    // Copies are added only behind an expression other than "1": "2*3" with 2 copies reads 2*3×2,
    // whereas "1" with 5 copies reads 1 and the copies do not appear in this column.
    cell: ({ qtyExpr, copies }) => (copies > 1 && qtyExpr !== "1" ? `${qtyExpr}×${copies}` : qtyExpr),
  },
  {
    label: "数量",
    cell: Counted,
  },
];

/**
 * An info risk has no tone class and differs from the others by its eye icon.
 */
const RISK_TONES: Readonly<Record<OrderDraftRisk["level"], string>> = { danger: "bad", warn: "warn", info: "" };

/** An order put together from a sentence or a customer's files. It is saved by the user, in order entry. */
export function OrderDraftCard({ draft, onUse, onDismiss, ...gapHandlers }: OrderDraftCardProps) {
  const { customerName, contact, due, businessDate, deliveryText, requirement, remark } = draft;
  // Both lists may be absent from a draft and then count as empty, so that the filters and maps
  // below need no checks.
  const { priceGaps = [], risks = [], missing, note } = draft;
  const open = priceGaps.filter(({ skipped }) => !skipped);
  const skipped = priceGaps.filter((gap) => gap.skipped);
  // The missing words are of two sorts, details that were not said and products that are not on
  // file, and each sort has its own verdict. Both verdicts wait until priceGaps is empty; a
  // skipped gap holds them back too.
  const unsaid = missing.filter(isUnsaid);
  const unknown = missing.filter((word) => !isUnsaid(word));
  // An empty text means there is nothing to tell, and the fact is left out. Beyond 8 characters it
  // is laid out as a long one.
  const payment = paymentText(draft);
  // The button for order entry appears only when no gap is open, and its words change if some were
  // skipped, since those lines go along unpriced. The total's suffix follows the same order: open
  // gaps are counted first, and skipped ones are mentioned there only when none is open.
  return (
    <Slip>
      <Facts
        facts={[
          { label: "客户", value: customerName || "没说" },
          !!contact && { label: "联络人", value: contact },
          payment !== "" && { label: "收款", value: payment, isLong: payment.length > 8 },
          !!businessDate && { label: "业务日期", value: businessDate },
          !!deliveryText && { label: "交期", value: deliveryText, isLong: true },
        ]}
      />
      <OrderLines draft={draft} columns={COLUMNS}>
        {open.length > 0 ? (
          <small className="warn"> 另有 {open.length} 项待定价</small>
        ) : (
          skipped.length > 0 && <small> 另有 {skipped.length} 项未计入</small>
        )}
        {due !== undefined && (
          <>
            {"\u00a0· 应收\u00a0"}
            <strong className="num">{formatFixed(due)}</strong>
          </>
        )}
        {requirement && ` · 要求 ${requirement}`}
        {remark && ` · 备注 ${remark}`}
      </OrderLines>
      {risks.map(({ level, text }, index) => (
        <p key={index} className={`risk ${RISK_TONES[level]}`}>
          <Icon name={level === "info" ? "eye" : "warn"} size={14} />
          <span>{text}</span>
        </p>
      ))}
      {open.map((gap) => (
        <PriceGapCard key={gap.key} gap={gap} {...gapHandlers} />
      ))}
      {skipped.length > 0 && (
        <p className="slip-note">
          {`已选择先留空：${skipped.map(({ sizeLabel, pages }) => `${sizeLabel} ${pages} 张`).join("、")}`}
          ，带入开单后请在开单页选货品；这部分未计入合计。
        </p>
      )}
      {note && (
        <p className="slip-note">
          <BoldText text={note} />
        </p>
      )}
      {unsaid.length > 0 && priceGaps.length === 0 && (
        <Verdict tone="warn">{`还没说：${unsaid.join("、")}（带入开单后请填上）`}</Verdict>
      )}
      {unknown.length > 0 && priceGaps.length === 0 && (
        <Verdict tone="warn">{`货品档案里没有：${unknown.join("、")}（先在「货品管理」建好）`}</Verdict>
      )}
      {open.length > 0 && <Verdict tone="warn">先处理上面的缺价项，再带入开单。</Verdict>}
      {(open.length === 0 || onDismiss) && (
        <div className="slip-foot">
          {open.length === 0 && (
            <Button kind="primary" icon="plus" onClick={onFirstPress(() => onUse(draft))}>
              {skipped.length > 0 ? "带入开单（含待定价行）" : "带入开单（我确认后再保存）"}
            </Button>
          )}
          <DismissButton onDismiss={onDismiss} />
        </div>
      )}
    </Slip>
  );
}
