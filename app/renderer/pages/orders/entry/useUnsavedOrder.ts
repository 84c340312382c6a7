import { useEffect, useEffectEvent, useRef } from "react";
import { useApp } from "../../../state/useApp";
import { withUsualPrices } from "./customers";
import type { OrderForm } from "./orderForm";
import { dropUnsavedOrder, keepUnsavedOrder } from "./unsavedOrder";

const QUIET_MS = 400;

/** Whose unsaved order the page may show. */
export function useUnsavedOwner() {
  const { currentUser, shopId } = useApp();
  return { shopId, userId: currentUser?.id ?? "" };
}

/** Keeps what is typed into a new order until it is stored. The result forgets it. */
export function useUnsavedOrder(form: OrderForm, isDirty: boolean): () => void {
  const owner = useUnsavedOwner();
  const { products, customers } = useApp();
  const forgotten = useRef("");
  const keep = useEffectEvent(() => {
    if (form.stored || form.orderId === forgotten.current) return;
    if (isDirty) keepUnsavedOrder(withUsualPrices(form, { products, customers }), owner);
    // What was typed is deleted again.
    else dropUnsavedOrder(form.orderId);
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: every change starts the quiet time anew.
  useEffect(() => {
    const timer = setTimeout(keep, QUIET_MS);
    return () => clearTimeout(timer);
  }, [form]);
  useEffect(() => {
    // Whoever closes the program at once has typed it all the same.
    const leave = () => keep();
    window.addEventListener("pagehide", leave);
    return () => {
      window.removeEventListener("pagehide", leave);
      keep();
    };
  }, []);

  return () => {
    forgotten.current = form.orderId;
    dropUnsavedOrder(form.orderId);
  };
}
