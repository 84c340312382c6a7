/*
 * Gathers the last step of a review: the ticks, the reasons that still stop the hand-over, the sum
 * and the two buttons. It keeps no state of its own. A tick goes through `change` into the shared
 * review state, and the check that comes back with the next render decides whether the main button
 * opens. The places that `showFirstOpen` scrolls to are found by the class names which other parts
 * of the dialog put on their elements, so renaming such a class there breaks the jump here.
 */
import type { MouseEvent } from "react";
import { formatFixed } from "../../core/basics/numbers";
import { Button } from "../../ui/Button";
import { Icon } from "../../ui/icons/Icon";
import type { ReviewState } from "../review/reviewState";
import { isOfSums } from "./findings";
import type { Reviewing } from "./useReview";

type Tick = "customerChecked" | "quantitiesChecked" | "pricesChecked" | "overlapConfirmed";

/**
 * Shown in this order. The last one appears only while some issue has `requiresAck`, and the first
 * gives way to a plain sentence for a walk-in.
 */
const TICKS: readonly [tick: Tick, label: string][] = [
  ["customerChecked", "我已核对客户名称"],
  ["quantitiesChecked", "我已核对每行数量"],
  ["pricesChecked", "我已核对单价与合计金额"],
  ["overlapConfirmed", "我确认重复使用这些页"],
];

/** What still has to be looked at, in the order in which it stands. */
const OPEN_PLACES = ".lack, .ask:not(.alerts), .findings .bad";

function showFirstOpen({ currentTarget }: MouseEvent<HTMLElement>) {
  // `:is()` keeps the whole comma list under `.middle`; without it only the first selector would
  // be bound to it. The match is the first in document order, whatever the order of the selectors.
  const first = currentTarget.closest(".review")?.querySelector(`.middle :is(${OPEN_PLACES})`);
  first?.scrollIntoView({ block: "center", behavior: "smooth" });
}

interface ReviewSignOffProps {
  reviewing: Reviewing;
  /**
   * Locks both buttons, while the ticks can still be changed.
   */
  isBusy: boolean;
  onUse: () => void;
  onRetry: () => void;
}

/** What was checked, what still stops the order, what it comes to, and the one press. */
export function ReviewSignOff({ reviewing, isBusy, onUse, onRetry }: ReviewSignOffProps) {
  // `check` also brings the sums: with a total of 100 and 90 after discount both are printed, with
  // 100 and 100 only the total.
  const { state, check, change } = reviewing;
  const { isWalkIn, canHandOff, reasons, review } = check;
  const overlap = review.issues.find(({ requiresAck }) => requiresAck);
  // Only colours and explains the sum; whether the order may go on is read from `canHandOff`
  // alone.
  const difference = review.issues.find(isOfSums);
  // The step gets the current state instead of the rendered one, so two quick ticks do not undo
  // each other.
  const tick = (key: Tick, isOn: boolean) => change((current): ReviewState => ({ ...current, [key]: isOn }));
  return (
    <footer className="sign-off">
      <div className="ticks">
        {TICKS.filter(([key]) => key !== "overlapConfirmed" || overlap).map(([key, label]) =>
          key === "customerChecked" && isWalkIn ? (
            <span key={key} className="check">
              散客单：客户按「散客」记，不需要核对客户名称。
            </span>
          ) : (
            <label key={key} className="check" title={key === "overlapConfirmed" ? overlap?.message : undefined}>
              <input type="checkbox" checked={state[key]} onChange={({ target }) => tick(key, target.checked)} />
              {label}
            </label>
          ),
        )}
      </div>
      {!canHandOff && reasons.length > 0 && (
        <button type="button" className="stops" onClick={showFirstOpen}>
          <Icon name="warn" size={15} />
          {`还不能带入：${reasons.join("、")}`}
        </button>
      )}
      <output className={difference && "warn"} title={difference?.message}>
        {difference && "与单据不一致 "}
        {review.showFinalTotal ? (
          <>
            合计 <strong className="num">{formatFixed(check.total)}</strong> 元
            {check.discounted !== check.total && (
              <>
                {`，${check.hasAgreedPrices ? "价目价按" : ""}协议折扣 ${check.discountRate}% 后 `}
                <strong className="num">{formatFixed(check.discounted)}</strong> 元
              </>
            )}
          </>
        ) : (
          "缺价 / 待定价，暂不显示最终合计"
        )}
      </output>
      <div className="press">
        <Button kind="primary" icon="plus" disabled={!canHandOff || isBusy} onClick={onUse}>
          带入开单（我确认后再保存）
        </Button>
        <Button disabled={isBusy} onClick={onRetry}>
          换一份文件
        </Button>
      </div>
      <small>这里只是草稿：带入开单页后还要你自己点保存，才会写入账本。</small>
    </footer>
  );
}
