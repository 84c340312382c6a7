import type { ReactNode } from "react";

/** What is opening or closing slides; what is open stands there, also when its row is drawn anew. */
export type DetailsState = "opening" | "open" | "closing";

interface SlidingDetailsProps {
  /** How many columns the table has. */
  columns: number;
  state: DetailsState;
  onClosed: () => void;
  children: ReactNode;
}

/** What a row shows of itself, sliding out from under it. */
export const SlidingDetails = ({ columns, state, onClosed, children }: SlidingDetailsProps) => (
  <tr className="details">
    <td colSpan={columns}>
      <div
        className={`sliding-details ${state}`}
        onAnimationEnd={({ target, currentTarget }) => {
          if (state === "closing" && target === currentTarget) onClosed();
        }}
      >
        <div>{children}</div>
      </div>
    </td>
  </tr>
);
