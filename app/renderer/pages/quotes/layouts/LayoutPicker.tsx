/*
 * Draws one button for each entry of QUOTE_LAYOUTS and hands the clicked id to onChange. It keeps
 * no state: the active chip and the hint change only when the caller passes the new id back as
 * value.
 */
import type { CSSProperties } from "react";
import "./layoutPicker.css";
import { QUOTE_LAYOUTS, quoteLayoutMeta } from "./layouts";
import type { QuoteLayoutId } from "./lineTable";

interface LayoutPickerProps {
  /**
   * Any string is accepted; one that equals no layout id leaves every chip unpressed.
   */
  value: string;
  disabled?: boolean;
  onChange: (layout: QuoteLayoutId) => void;
}

/** Chooses a quote's layout; each chip shows the colour that the paper will have. */
export function LayoutPicker({ value, disabled, onChange }: LayoutPickerProps) {
  // Supplies the hint below the chips, which are matched against value itself.
  const chosen = quoteLayoutMeta(value);
  return (
    <div className="layout-picker no-print" role="group" aria-label="排版版式">
      <span>排版版式</span>
      <div className="choices">
        {QUOTE_LAYOUTS.map(({ id, name, hint, accent }) => (
          <button
            key={id}
            type="button"
            className={id === value ? "choice active" : "choice"}
            aria-pressed={id === value}
            title={hint}
            disabled={disabled}
            onClick={() => onChange(id)}
          >
            <i style={{ "--accent": accent } as CSSProperties} />
            {name}
          </button>
        ))}
      </div>
      <p aria-live="polite">{chosen.hint}</p>
      <p className="slide-more">左右滑动查看更多版式</p>
    </div>
  );
}
