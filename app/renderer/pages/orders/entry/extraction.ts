import type { ComponentType } from "react";

export interface OrderExtractProps {
  open: boolean;
  onClose: () => void;
  /** The order has been handed to order entry. */
  onDone: () => void;
  initialFiles?: readonly File[];
}

/** The dialog that reads an order out of the customer's files; nothing as long as there is none. */
export const OrderExtractDialog: ComponentType<OrderExtractProps> | undefined = undefined;
