import type { MouseEvent } from "react";

/**
 * For buttons after which something else lies under the pointer: many people double-click everything, and the second
 * press would add, delete or save that as well.
 */
export const onFirstPress =
  (act: () => void) =>
  ({ detail }: MouseEvent) => {
    if (detail < 2) act();
  };
