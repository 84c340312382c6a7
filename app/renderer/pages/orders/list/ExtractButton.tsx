import { useState } from "react";
import { IS_LOCAL_EDITION } from "../../../core/edition";
import type { Go } from "../../../parts/navigation";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { OrderExtract } from "../entry/OrderExtract";

/** Begins an order with the customer's files. Only the service can read them. */
export function ExtractButton({ go }: { go: Go }) {
  const { canWrite, writeBlockReason } = useApp();
  const [isOpen, setOpen] = useState(false);
  if (IS_LOCAL_EDITION) return null;

  const close = () => setOpen(false);
  const openEntry = () => {
    close();
    go("new");
  };
  return (
    <>
      <Button icon="file" disabled={!canWrite} title={writeBlockReason || undefined} onClick={() => setOpen(true)}>
        识别开单
      </Button>
      <OrderExtract open={isOpen} onClose={close} onDone={openEntry} />
    </>
  );
}
