/*
 * Shows the style sheet's colours as pairs of ground and ink, and a sample line in each text size.
 * The names are put into CSS variables, so the samples follow the values in force on the page.
 */
import { Card } from "../../Card";

export const title = "颜色与字";

/**
 * Ground first, then ink: "page" becomes var(--page). The ground is the React key and must not
 * repeat; an ink may.
 */
const AREAS = [
  ["page", "ink"],
  ["surface", "ink"],
  ["surface-sunken", "ink-soft"],
  ["surface-hover", "ink-faint"],
  ["primary-tint", "primary-strong"],
  ["primary-solid", "ink-on-solid"],
  ["bad-solid", "ink-on-solid"],
  ["ok-tint", "ok"],
  ["info-tint", "info"],
  ["warn-tint", "warn"],
  ["bad-tint", "bad"],
] as const;

const SIZES = ["caption", "small", "body", "title", "page", "figure"] as const;

export function Section() {
  return (
    <Card>
      <div className="stack">
        <div className="row">
          {AREAS.map(([area, ink]) => (
            <span className="swatch" key={area} style={{ background: `var(--${area})`, color: `var(--${ink})` }}>
              {ink}
              <br />
              {area}
            </span>
          ))}
        </div>
        {SIZES.map((size) => (
          <span key={size} style={{ fontSize: `var(--text-${size})`, lineHeight: 1.3 }}>
            {size} 晨光图文 <span className="num">1,280.50</span>
          </span>
        ))}
      </div>
    </Card>
  );
}
