/** What a box for digits keeps of a typed or pasted text. */
export const typedDigits = (text: string, length: number) => text.replace(/[^0-9]/g, "").slice(0, length);
