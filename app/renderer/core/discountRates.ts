import { roundMoney } from "./basics/numbers";

// Agreed rates, in percent of the price.

/** Hardly a shop charges less than half: then 9.5 was typed for 九五折. */
const LEAST_USUAL = 50;

/** What to tell who typed 9.5 or 0.95 for 九五折: no shop charges less than a tenth. */
function rateSlip(rate: number): string | undefined {
  if (rate >= 10) return undefined;
  return rate < 1 ? `${rate} 请填 ${roundMoney(rate * 100)}` : `${rate} 折请填 ${roundMoney(rate * 10)}`;
}

/** What to tell who typed a rate that is hardly meant; nothing for a usual one. */
export const rateDoubt = (rate: number): string | undefined =>
  rate < LEAST_USUAL ? (rateSlip(rate) ?? `只收 ${rate}%`) : undefined;

/** Why a record is not saved with the rate. One that it has had before hinders nobody who changes the rest. */
export function refuseRate(rate: number, stored?: { discountRate?: number } | null): string | undefined {
  const slip = rate === stored?.discountRate ? undefined : rateSlip(rate);
  return slip && `协议折扣率：${slip}`;
}
