/**
 * The last payment that was sent for each order and got no answer, by their ids: a new dialog must not take it once more.
 */
export const unanswered = new Map<string, string>();
