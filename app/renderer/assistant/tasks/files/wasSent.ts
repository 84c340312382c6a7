import { CloudError } from "../../../cloud/cloudError";
import { isOnline } from "../../../cloud/exchange";

/** Whether the service may have received the request that failed: it refused it, or took too long to answer. */
export const wasSent = (error: unknown) =>
  error instanceof CloudError && error.code !== "local_mode" && (!error.isNetwork || isOnline());
