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
