import { toHalfWidth } from "../core/basics/texts";

/** What a box for digits keeps of a typed or pasted text. An input method may write digits of full width. */
export const typedDigits = (text: string, length: number) =>
  toHalfWidth(text)
    .replace(/[^0-9]/g, "")
    .slice(0, length);
