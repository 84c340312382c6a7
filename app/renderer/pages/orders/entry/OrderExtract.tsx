import { Suspense, useState } from "react";
import type { OrderExtractProps } from "../../../extract/dialog/OrderExtractDialog";
import { lateView } from "../../../ui/lateView";

const Dialog = lateView(async () => (await import("../../../extract/dialog/OrderExtractDialog")).OrderExtractDialog);

/**
 * The dialog that reads an order out of the customer's files. Loaded when it is first opened, and there from then on:
 * neither a lost connection nor its closing takes away what was read.
 */
export function OrderExtract(props: OrderExtractProps) {
  const [wasOpened, setWasOpened] = useState(false);
  if (props.open && !wasOpened) setWasOpened(true);
  return (
    wasOpened && (
      <Suspense fallback={null}>
        <Dialog {...props} />
      </Suspense>
    )
  );
}
