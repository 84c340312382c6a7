import { useState } from "react";
import { useApp } from "../../state/useApp";

/** Covers the frame while another shop is being opened. */
export function SwitchingOverlay({ shopId }: { shopId: string }) {
  const { shops } = useApp();
  // The list of shops is empty for a moment on the way.
  const [name] = useState(() => shops.find((shop) => shop.shopId === shopId)?.shopName ?? "");
  return (
    <div className="switching" role="status" aria-live="polite">
      <span className="spinner" />
      正在切换到「{name}」…
    </div>
  );
}
