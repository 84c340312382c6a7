/** Why a change was not made: the record was changed or deleted elsewhere, or the assistant's draft may not be saved. */
export type RefusalReason = "changed" | "deleted" | "draft";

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
export const isChangedElsewhere = (error: unknown) => error instanceof RefusedChange && error.reason === "changed";
