import { chineseCapitalAmount, discountLabel, formatMoney, normalizeDiscountRate } from "../../../core/basics/numbers";
import { MARGIN_WARN_RATE, marginLevel } from "../../../core/quoteMath";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { RateInput } from "../../../parts/RateInput";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { NumberInput } from "../../../ui/NumberInput";
import { SensitiveValue } from "../../../ui/SensitiveValue";
import { Hint, Sum } from "../../../ui/Sum";
import { TextField } from "../../../ui/TextField";
import { MARGIN_TONES } from "../marginTones";
import {
  enterDiscount,
  enterRate,
  QUOTE_DISCOUNT_PRESETS,
  QUOTE_DISCOUNT_RATE_PRESETS,
  type QuoteForm,
  roundTotal,
} from "./quoteForm";
import type { QuoteEditor } from "./useQuoteForm";

interface QuoteRailProps {
  editor: QuoteEditor;
  /** Tells the user that a price for this quote alone has ended. */
  onPriceEnded: () => void;
}

/** What the lines come to, what the shop earns, and the words that go with it. */
export function QuoteRail({ editor, onPriceEnded }: QuoteRailProps) {
  const { mode } = useApp();
  const { form, change } = editor;
  const set = (fields: Partial<QuoteForm>) => change((current) => ({ ...current, ...fields }));
  return (
    <section className="rail-body" aria-label="结算">
      <Price editor={editor} onPriceEnded={onPriceEnded} />
      <Internal editor={editor} />
      <TextField
        tight
        label="报价条款"
        hint="显示在报价单末尾，保密约定、付款方式等"
        rows={5}
        value={form.terms}
        onChange={(terms) => set({ terms })}
      />
      <TextField
        tight
        label="内部备注"
        hint={`${mode === "cloud" ? "只供店内查看" : "只保存在本机"}，不会出现在客户版 PDF 上`}
        rows={3}
        value={form.remark}
        onChange={(remark) => set({ remark })}
      />
    </section>
  );
}

function Price({ editor: { form, change, customer, figures }, onPriceEnded }: QuoteRailProps) {
  const { grossAmount, rateAmount, totalAmount } = figures;
  const { discountRate, discountAmount, hasTemporaryTotal } = form;
  const setRate = (rate: number) => {
    if (hasTemporaryTotal) onPriceEnded();
    change((current) => enterRate(current, rate));
  };
  // An order takes the customer's rate by itself: a quote without it asks more for the same work.
  const agreed = normalizeDiscountRate(customer?.discountRate);
  const rates = [...new Set([...QUOTE_DISCOUNT_RATE_PRESETS, agreed])].sort((a, b) => b - a);
  const setDiscount = (discount: number) => change((current) => enterDiscount(current, discount));
  return (
    <>
      <Sum label="明细合计">
        <b className="num">{formatMoney(grossAmount)}</b>
      </Sum>
      <Sum label="协议折扣率（%）">
        <RateInput label="协议折扣率（%）" rate={discountRate} onChange={setRate} />
      </Sum>
      <div className="choices">
        {rates.map((rate) => (
          <Preset key={rate} isActive={rate === discountRate} onChoose={() => setRate(rate)}>
            {discountLabel(rate)}
          </Preset>
        ))}
      </div>
      {agreed < 100 && agreed !== discountRate && !hasTemporaryTotal && (
        <small className="warn">
          {`该客户开单按 ${discountLabel(agreed)}，这里没有用上 `}
          <Button kind="link" onClick={() => setRate(agreed)}>{`改按 ${discountLabel(agreed)}`}</Button>
        </small>
      )}
      {rateAmount > MONEY_EPSILON && (
        <Sum label="折扣让利">
          <span className="num">−{formatMoney(rateAmount)}</span>
        </Sum>
      )}
      <Sum label={hasTemporaryTotal ? "临时改价差额（手动）" : "优惠"} tag={hasTemporaryTotal ? "手动改价" : undefined}>
        <NumberInput label="优惠" value={discountAmount} onChange={setDiscount} />
      </Sum>
      <div className="choices">
        {QUOTE_DISCOUNT_PRESETS.map((discount) => (
          <Preset key={discount} isActive={discount === discountAmount} onChoose={() => setDiscount(discount)}>
            {discount ? `减 ${discount}` : "不优惠"}
          </Preset>
        ))}
        <Preset onChoose={() => change(roundTotal)}>减到整元</Preset>
      </div>
      <div className="due">
        <span>报价合计</span>
        <strong className="num">{formatMoney(totalAmount)}</strong>
        <small>大写：{chineseCapitalAmount(totalAmount)}</small>
      </div>
    </>
  );
}

interface PresetProps {
  isActive?: boolean;
  onChoose: () => void;
  children: string;
}

const Preset = ({ isActive, onChoose, children }: PresetProps) => (
  <button type="button" className={isActive ? "choice active" : "choice"} aria-pressed={isActive} onClick={onChoose}>
    {children}
  </button>
);

/** For the shop alone. */
function Internal({ editor: { figures } }: { editor: QuoteEditor }) {
  const { can } = useApp();
  const { costAmount, profitAmount, marginRate } = figures;
  const [showsCost, showsProfit] = [can("viewCost"), can("viewProfit")];
  if (!showsCost && !showsProfit) return null;
  const note = `毛利率 = 预计毛利 ÷ 报价合计。低于 ${MARGIN_WARN_RATE}% 显示为红色预警。`;
  return (
    <section className="quote-internal" aria-label="内部核算">
      <header>
        <b>内部核算</b>
        <span className="tag">客户版 PDF 不显示</span>
      </header>
      {showsCost && (
        <Sum label="成本合计">
          <span className="num">{formatMoney(costAmount)}</span>
        </Sum>
      )}
      {showsProfit && (
        <>
          <Sum label="预计毛利">
            <SensitiveValue value={profitAmount} className={profitAmount >= 0 ? "ok" : "bad"} />
          </Sum>
          <Sum label="毛利率">
            <SensitiveValue
              value={marginRate}
              kind="percent"
              digits={1}
              className={MARGIN_TONES[marginLevel(marginRate)]}
            />
          </Sum>
          <Hint text={note} />
        </>
      )}
    </section>
  );
}
