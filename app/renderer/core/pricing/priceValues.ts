// Figures of a price book or a job as they come: checked, and replaced where that does no harm.

type FaultCode =
  | "bad_book"
  | "bad_input"
  | "rule_not_found"
  | "rule_inactive"
  | "unsupported_mode"
  | "process_not_found"
  | "process_inactive";

/** Why a job has no price; the message is for the user. */
export class QuoteError extends Error {
  override readonly name = "QuoteError";

  constructor(
    readonly code: FaultCode,
    message: string,
  ) {
    super(message);
  }
}

/** Notes what was replaced or looks wrong, without stopping. */
export type Warn = (text: string) => void;

export const FULL_RATE_BP = 10_000;
const MAX_CENTS = 1_000_000_000;

export const isFiniteNumber = (value: unknown): value is number => typeof value === "number" && Number.isFinite(value);

export const isWithin = (least: number, value: unknown, most: number): value is number =>
  typeof value === "number" && value >= least && value <= most;

export const isCents = (value: unknown): value is number => isWithin(0, value, MAX_CENTS);

export const isRushFactor = (value: unknown): value is number => isWithin(0, value, 100) && value > 0;

/**
 * How much is charged for, to 4 decimals. Here and wherever a job is priced, a half counts as it comes out in binary: the
 * service reckons so, and refuses a total that is a cent off.
 */
export const roundCount = (count: number) => Math.round(count * 10_000) / 10_000;

export function readCents(value: unknown, label: string): number {
  if (!isCents(value)) throw new QuoteError("bad_book", `${label}不合法`);
  return Math.round(value);
}

export function readBasisPoints(value: unknown, fallback: number, label: string, warn: Warn): number {
  if (value === undefined || value === null) return fallback;
  if (isWithin(0, value, FULL_RATE_BP)) return Math.round(value);
  warn(`${label}不在 0~10000 之间，按 ${fallback} 处理`);
  return fallback;
}
