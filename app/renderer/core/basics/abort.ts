/** The error of an operation that its user cancelled. */
export function createAbortError(message = "已取消"): Error {
  const error = new Error(message);
  error.name = "AbortError";
  return error;
}

export const isAbortError = (value: unknown): boolean =>
  typeof value === "object" && value !== null && (value as { name?: unknown }).name === "AbortError";

export function throwIfAborted(signal?: AbortSignal): void {
  if (signal?.aborted) throw createAbortError();
}

/** Waits for the work, but fails as soon as it is cancelled; the work itself may go on unseen. */
export async function untilAborted<Result>(work: Promise<Result>, signal?: AbortSignal): Promise<Result> {
  if (!signal) return work;
  let cancel = () => {};
  const aborted = new Promise<never>((_, reject) => {
    cancel = () => reject(createAbortError());
    if (signal.aborted) cancel();
    else signal.addEventListener("abort", cancel);
  });
  try {
    return await Promise.race([aborted, work]);
  } finally {
    signal.removeEventListener("abort", cancel);
  }
}
