import { messageOf } from "../../core/basics/texts";
import { CloudError } from "../cloudError";

// Why a question to the AI went without an answer. Every answer that stands in for the service says so in its own words.

export type AiFailureCase = "local" | "offline" | "disabled" | "down" | "exhausted" | "outdated" | "refused" | "fault";

const CASES: Readonly<Record<number, AiFailureCase>> = {
  0: "offline",
  404: "outdated",
  429: "exhausted",
  502: "down",
  503: "disabled",
};

function failureCase(error: unknown): AiFailureCase {
  if (!(error instanceof CloudError)) return "fault";
  return error.code === "local_mode" ? "local" : (CASES[error.status] ?? "refused");
}

/** The sentence for this failure; `other` is for those without one of their own and gets the failure's message. */
export function describeAiFailure(
  error: unknown,
  texts: Readonly<Partial<Record<AiFailureCase, string>>>,
  other: (message: string, failure: AiFailureCase) => string,
): string {
  const failure = failureCase(error);
  return texts[failure] ?? other(messageOf(error), failure);
}
