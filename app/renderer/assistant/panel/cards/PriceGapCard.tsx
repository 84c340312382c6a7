/*
 * Asks what to do about one size that has no price and offers three ways out: create a price, use
 * an existing one or leave it blank. The answer goes to the matching handler together with the
 * gap, and the card itself remembers only whether the list of candidates is open. The candidates
 * arrive inside the gap, so nothing is looked up here.
 */
import { useState } from "react";
import { formatFixed, formatQty } from "../../../core/basics/numbers";
import type { PriceGap } from "../../../extract/drafts/orderDraft";
import { Button } from "../../../ui/Button";
import { onFirstPress } from "../../../ui/firstPress";
import { Icon } from "../../../ui/icons/Icon";
import type { PriceGapCandidate } from "./priceGaps";

export interface GapHandlers {
  onCreatePrice: (gap: PriceGap) => void;
  onUseCandidate: (gap: PriceGap, candidate: PriceGapCandidate) => void;
  onSkipGap: (gap: PriceGap) => void;
}

function describeSuggestion({ suggestedPrice, suggestedFrom }: PriceGap): string {
  // No suggestion, or one of 0, adds nothing. Otherwise the text starts with a space, because it
  // is set directly behind another sentence.
  if (!suggestedPrice) return "";
  const source = suggestedFrom ? `按 ${suggestedFrom} 的面积比例折算，只是建议` : "只是建议";
  return ` 建议价 ¥${formatFixed(suggestedPrice)}/张（${source}）。`;
}

/**
 * A size that the shop's list has no price for. Once it is answered the next one takes its place under the pointer, so
 * that only first presses count.
 */
export function PriceGapCard({ gap, onCreatePrice, onUseCandidate, onSkipGap }: GapHandlers & { gap: PriceGap }) {
  // OrderDraftCard keys these cards by gap, so the next gap begins with its list closed.
  const [isListOpen, setListOpen] = useState(false);
  // An opened list without candidates shows advice instead of an empty box. Blank names or specs
  // are filtered out before joining, so no stray dots appear.
  return (
    <div className="ask">
      <Icon name="warn" size={14} />
      <b>{`缺价目：${gap.sizeLabel} · ${formatQty(gap.pages)} 张`}</b>
      <p>货品库里没有这个规格的蓝图价目，这部分暂时不能算价。{describeSuggestion(gap)}</p>
      <Button small kind="primary" icon="plus" onClick={onFirstPress(() => onCreatePrice(gap))}>
        帮我建价目
      </Button>
      <Button small aria-expanded={isListOpen} onClick={onFirstPress(() => setListOpen(!isListOpen))}>
        用已有价目
      </Button>
      <Button small onClick={onFirstPress(() => onSkipGap(gap))}>
        先留空
      </Button>
      {isListOpen &&
        (gap.candidates.length > 0 ? (
          <div className="picks">
            {gap.candidates.map((candidate, index) => (
              <button key={index} type="button" onClick={onFirstPress(() => onUseCandidate(gap, candidate))}>
                {[candidate.name, candidate.spec, `¥${formatQty(candidate.price)}/${candidate.unit}`]
                  .filter(Boolean)
                  .join(" · ")}
                {candidate.reason && <small> {candidate.reason}</small>}
              </button>
            ))}
          </div>
        ) : (
          <p>库里没有可替代的蓝图价目，建议直接建价目，或在开单页手动选货品。</p>
        ))}
    </div>
  );
}
