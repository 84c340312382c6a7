/** The error of every call to the service. */
export class CloudError extends Error {
  override readonly name = "CloudError";

  /** The message is for the user; `payload` is the whole body of the refusal. */
  constructor(
    /** The answer's HTTP status; 0 when no answer came. */
    readonly status: number,
    /** The service's own code, "http_" and the status when it gave none, or a code of this client. */
    readonly code: string,
    message: string,
    readonly details?: unknown,
    readonly payload?: unknown,
  ) {
    super(message);
  }

  get isNetwork(): boolean {
    return this.status === 0;
  }
}

export const cancelledError = () => new CloudError(0, "cancelled", "已取消");

/** Whether the service gave no answer, the request not having been called off here. */
export const isUnanswered = (error: unknown) =>
  error instanceof CloudError && error.isNetwork && error.code !== "cancelled";
