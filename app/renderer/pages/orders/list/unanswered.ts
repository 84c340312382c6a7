import { hasArrivedBefore, UnknownOutcome } from "../../../state/refusedChange";

/**
 * The last payment that was sent for each order and got no answer, by their ids: a new dialog must not take it once more.
 */
export const unanswered = new Map<string, string>();

/** Sends a payment, and keeps it in mind for as long as it may have arrived without an answer. */
export async function sendPayment(orderId: string, paymentId: string, send: () => Promise<unknown>): Promise<void> {
  const earlier = unanswered.get(orderId);
  unanswered.set(orderId, paymentId);
  try {
    await send();
    unanswered.delete(orderId);
  } catch (error) {
    const mayHaveArrived = earlier === paymentId || error instanceof UnknownOutcome || hasArrivedBefore(error);
    if (!mayHaveArrived && earlier) unanswered.set(orderId, earlier);
    else if (!mayHaveArrived) unanswered.delete(orderId);
    throw error;
  }
}

/** For what is sent once more because only its answer was lost. */
export const passArrived = (error: unknown) => {
  if (!hasArrivedBefore(error)) throw error;
};
