import { Suspense, useState } from "react";
import { IS_LOCAL_EDITION } from "../../../core/edition";
import type { Go } from "../../../parts/navigation";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { OrderExtractDialog } from "../entry/extraction";

/** Begins an order with the customer's files. Only the service can read them. */
export function ExtractButton({ go }: { go: Go }) {
  const { canWrite, writeBlockReason } = useApp();
  const [isOpen, setOpen] = useState(false);
  if (IS_LOCAL_EDITION || !OrderExtractDialog) return null;

  const close = () => setOpen(false);
  return (
    <>
      <Button icon="file" disabled={!canWrite} title={writeBlockReason || undefined} onClick={() => setOpen(true)}>
        识别开单
      </Button>
      {isOpen && (
        <Suspense fallback={null}>
          <OrderExtractDialog
            open
            onClose={close}
            onDone={() => {
              close();
              go("new");
            }}
          />
        </Suspense>
      )}
    </>
  );
}
