import { Suspense, useState } from "react";
import { IS_LOCAL_EDITION } from "../../core/edition";
import type { Go } from "../../parts/navigation";
import { Button } from "../../ui/Button";
import { lateView } from "../../ui/lateView";

const QuoteCalculator = lateView(async () => (await import("./calculator/QuoteCalculator")).QuoteCalculator);

/** Opens the price calculator. Its price book lies with the service, so the local editions have neither. */
export function CalculatorButton({ go }: { go: Go }) {
  const [isOpen, setOpen] = useState(false);
  if (IS_LOCAL_EDITION) return null;
  return (
    <>
      <Button icon="money" onClick={() => setOpen(true)}>
        算价
      </Button>
      {isOpen && (
        <Suspense fallback={null}>
          <QuoteCalculator open onClose={() => setOpen(false)} go={go} />
        </Suspense>
      )}
    </>
  );
}
