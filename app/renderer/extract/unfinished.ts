/** Marks what this stretch of work has yet to fill in. */
export function unfinished(): never {
  throw new Error("尚未完成");
}
