import { useSyncExternalStore } from "react";

// What became of the drafts that cards can book. It outlives its card: one that is drawn anew must neither forget what was
// typed into it or that the money is booked, nor take a second press while the first still runs.

interface Booking {
  state: "open" | "running" | "refused" | "booked";
  /** As the user corrected it. */
  draft: unknown;
}

const bookings = new Map<string, Booking>();
const listeners = new Set<() => void>();

function note(id: string, booking: Booking) {
  bookings.set(id, booking);
  for (const listener of listeners) listener();
}

function subscribe(listener: () => void) {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** Whether the money of the draft is booked. */
export const isDraftBooked = (id: string) => bookings.get(id)?.state === "booked";
export const isDraftRunning = (id: string) => bookings.get(id)?.state === "running";

/** The draft with what was typed into its card. */
export const typedDraft = <Draft extends { id: string }>(draft: Draft) =>
  (bookings.get(draft.id)?.draft ?? draft) as Draft;

/** What is typed into a card, or said of it, before it is booked. */
export function keepTyped<Draft extends { id: string }>(draft: Draft): Draft {
  const { state = "open" } = bookings.get(draft.id) ?? {};
  if (state === "open" || state === "refused") note(draft.id, { state, draft });
  return draft;
}

/** The money of the draft was booked elsewhere. */
export const endDraft = (draft: { id: string }) => note(draft.id, { state: "booked", draft });
export const useIsBooked = ({ id }: { id: string }) => useSyncExternalStore(subscribe, () => isDraftBooked(id));

export interface DraftBooking<Draft> {
  isRunning: boolean;
  isBooked: boolean;
  /** What was last typed or sent off, with the user's corrections. */
  sent?: Draft;
  book(corrected: Draft): Promise<void>;
}

/** Books a draft once. `confirm` answers with a text when it is done, and with nothing when it was refused. */
export function useDraftBooking<Draft extends { id: string }>(
  { id }: Draft,
  confirm: (corrected: Draft) => Promise<string | undefined>,
): DraftBooking<Draft> {
  const booking = useSyncExternalStore(subscribe, () => bookings.get(id));
  return {
    isRunning: booking?.state === "running",
    isBooked: booking?.state === "booked",
    sent: booking?.draft as Draft | undefined,
    async book(corrected) {
      const state = bookings.get(id)?.state;
      if (state === "running" || state === "booked") return;
      note(id, { state: "running", draft: corrected });
      let told: string | undefined;
      try {
        told = await confirm(corrected);
      } finally {
        note(id, { state: told ? "booked" : "refused", draft: corrected });
      }
    },
  };
}
