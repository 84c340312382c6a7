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

/** Something else than the service has answered, such as the login page of a public network. */
export const badAnswer = () => new CloudError(200, "bad_answer", "服务没有正确回答，请检查网络");

export const cancelledError = () => new CloudError(0, "cancelled", "已取消");

/** Whether the service gave no answer, the request not having been called off here. */
export const isUnanswered = (error: unknown) =>
  error instanceof CloudError && error.isNetwork && error.code !== "cancelled";

/** Whether the service may have done what was asked: its answer was lost, or somebody on the way gave another. */
export const isOutcomeUnknown = (error: unknown) =>
  isUnanswered(error) || (error instanceof CloudError && error.status >= 500);
