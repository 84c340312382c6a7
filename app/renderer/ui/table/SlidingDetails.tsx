import { type ReactNode, useEffect, useEffectEvent } from "react";

/** The row goes even where the end of its sliding is never reported. */
const LATEST_CLOSE_MS = 420;

interface SlidingDetailsProps {
  /** How many columns the table has. */
  columns: number;
  isClosing: boolean;
  onClosed: () => void;
  children: ReactNode;
}

/** What a row shows of itself, sliding out from under it. */
export function SlidingDetails({ columns, isClosing, onClosed, children }: SlidingDetailsProps) {
  const close = useEffectEvent(onClosed);
  useEffect(() => {
    if (!isClosing) return;
    const timer = setTimeout(() => close(), LATEST_CLOSE_MS);
    return () => clearTimeout(timer);
  }, [isClosing]);

  return (
    <tr className="details">
      <td colSpan={columns}>
        <div
          className={isClosing ? "sliding-details closing" : "sliding-details"}
          onAnimationEnd={({ target, currentTarget }) => {
            if (isClosing && target === currentTarget) onClosed();
          }}
        >
          <div>{children}</div>
        </div>
      </td>
    </tr>
  );
}
