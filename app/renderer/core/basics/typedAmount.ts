import { toHalfWidth } from "./texts";

/** What a box for an amount holds. */
export interface TypedAmount {
  /**
   * "empty" and "unfinished" ("-", ".") count as 0 while somebody types. "wrong" is no number and must never be taken
   * for one: the box refuses it, or saving does.
   */
  state: "empty" | "unfinished" | "number" | "wrong";
  /** 0 unless the state is "number". */
  value: number;
  /** The text in plain figures, "12.5" for "１２。5"; a wrong one as it was typed. */
  text: string;
}

const GROUPED = /^-?\d{1,3}(,\d{3})+(\.\d*)?$/;

/**
 * Reads an amount as people type and paste it: "12。5" with the Chinese keyboard on, "１２", "¥1,280.00" from a sheet.
 * A comma is read between thousands only: "12,5" may stand for 12.5 or 125.
 */
export function readAmount(typed: string): TypedAmount {
  const plain = toHalfWidth(typed)
    .replace(/[。｡]/g, ".")
    .replace(/−/g, "-")
    .trim()
    .replace(/^(-?)\s*[¥￥]\s*/, "$1")
    .replace(/\s*元$/, "");
  const text = GROUPED.test(plain) ? plain.replace(/,/g, "") : plain;
  if (text === "") return { state: "empty", value: 0, text };
  if (/^-?\.?$/.test(text)) return { state: "unfinished", value: 0, text };
  const isNumber = /^-?(\d+\.?\d*|\.\d+)$/.test(text) && Number.isFinite(Number(text));
  // Adding 0 turns −0 into 0.
  return isNumber ? { state: "number", value: Number(text) + 0, text } : { state: "wrong", value: 0, text: typed };
}
