export type ToastType = "success" | "error" | "info";

/** A short message above everything else. */
export interface Toast {
  id: string;
  type: ToastType;
  text: string;
}
