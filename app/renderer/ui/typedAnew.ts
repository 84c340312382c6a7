import type { FocusEvent, MouseEvent } from "react";
import { enterField } from "./goToLine";

/** Whether somebody has clicked or typed into the box that has the focus. */
let isEntered = false;

/** The next click is as good as the first: what the box holds was just put there. */
export const expectAnew = () => {
  isEntered = false;
};

/**
 * For a box in which another value is typed rather than the old one changed: the first click selects it all, also where the
 * program had led to the box before, and so does a double one. The next click sets the cursor.
 */
export const typedAnew = {
  onFocus: ({ currentTarget }: FocusEvent<HTMLInputElement>) => {
    isEntered = false;
    currentTarget.select();
  },
  onInput: () => {
    isEntered = true;
  },
  onMouseDown: (event: MouseEvent<HTMLInputElement>) => {
    const { currentTarget: box, detail } = event;
    if (isEntered && document.activeElement === box && detail < 2) return;
    // Otherwise the selection would end as the button is let go.
    event.preventDefault();
    enterField(box);
    isEntered = true;
  },
};
