import { type RefObject, useLayoutEffect } from "react";

/** Makes a box that begins with one line as high as the text in it. */
export function useTextHeight(box: RefObject<HTMLTextAreaElement | null>, text: string) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: as high as what is typed.
  useLayoutEffect(() => {
    const { current } = box;
    if (!current) return;
    current.style.height = "";
    const { scrollHeight, clientHeight, offsetHeight } = current;
    if (scrollHeight > clientHeight) current.style.height = `${scrollHeight + offsetHeight - clientHeight}px`;
  }, [text]);
}
