import { messageOf } from "../core/basics/texts";

/**
 * Why a change was not made: the record was changed or deleted elsewhere, it holds an earlier try whose answer was lost, or
 * the assistant's draft may not be saved.
 */
export type RefusalReason = "changed" | "deleted" | "arrived" | "draft";

/** A change that the app state did not make and has told the user about. Whoever asked for it says nothing more. */
export class RefusedChange extends Error {
  constructor(
    readonly reason: RefusalReason,
    message: string,
  ) {
    super(message);
  }
}

/** The form or dialog shows a record that is another one by now: it has to be read anew. */
export const isOvertaken = (error: unknown) =>
  error instanceof RefusedChange && (error.reason === "changed" || error.reason === "arrived");

/** What has changed it was an earlier try of this computer. */
export const hasArrivedBefore = (error: unknown) => error instanceof RefusedChange && error.reason === "arrived";

/** The service may have stored the change: its answer was lost. Tried again, it is stored once. */
export class UnknownOutcome extends Error {
  constructor(cause: string) {
    super(`${cause}，结果未知，请核对后再试`);
  }
}

/** What is said of a save that failed, `describe` giving the words around the reason: never "not saved" of one that may be. */
export const failureText = (error: unknown, describe = (message: string) => message) =>
  error instanceof UnknownOutcome ? error.message : describe(messageOf(error));

/** As many devices may print the same order in the same moment. */
const COUNT_TRIES = 8;

/** For a change that comes on top of whatever is stored: another device may have been faster, perhaps with one of its own. */
export async function tryUntilTaken(write: () => Promise<unknown>): Promise<void> {
  for (let triesLeft = COUNT_TRIES; triesLeft > 0; triesLeft--) {
    try {
      await write();
      return;
    } catch (error) {
      if (triesLeft === 1 || !isOvertaken(error)) throw error;
    }
  }
}
