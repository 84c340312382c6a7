/** How a field of a draft is marked: red when the draft cannot be booked with it, amber when it was only guessed. */
export function fieldMark(isLacking: boolean, isUnsure = false): { className?: string; hint?: string } {
  if (isLacking) return { className: "lack" };
  return isUnsure ? { className: "doubt", hint: "请核对" } : {};
}
