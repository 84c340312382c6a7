import { useRef } from "react";
import type { Booking } from "../../../core/bookings";
import { useApp } from "../../../state/useApp";

/**
 * Gives a booking its number when it is first saved. The open form keeps it: of a save that failed only the answer may have
 * been lost, and the next try must be the same record.
 */
export function useDocumentCode(prefix: "ZC" | "SR") {
  const { generateCode } = useApp();
  const fetched = useRef({ id: "", code: "" });
  return async <Item extends Booking>(booking: Item): Promise<Item> => {
    if (booking.code) return booking;
    const { id, date } = booking;
    if (fetched.current.id !== id) fetched.current = { id, code: await generateCode(prefix, date) };
    return { ...booking, code: fetched.current.code };
  };
}
