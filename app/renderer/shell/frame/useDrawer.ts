import { type RefObject, useEffect } from "react";
import { holdFocus } from "../../ui/dialogFocus";

const NARROW = "(max-width: 820px)";

/** While the menu lies over the page as a drawer: the page stands still, the keys stay in the menu, Escape closes it. */
export function useDrawer(
  isOpen: boolean,
  close: () => void,
  sidebar: RefObject<HTMLElement | null>,
  menuButton: RefObject<HTMLElement | null>,
) {
  useEffect(() => {
    const drawer = sidebar.current;
    if (!isOpen || !drawer) return;
    const { overflow } = document.body.style;
    document.body.style.overflow = "hidden";
    (drawer.querySelector<HTMLElement>("nav button") ?? drawer).focus();
    const releaseFocus = holdFocus(drawer, menuButton.current, close);
    // In a wide window the menu is part of the page again.
    const narrow = window.matchMedia(NARROW);
    narrow.addEventListener("change", close);
    return () => {
      narrow.removeEventListener("change", close);
      releaseFocus();
      document.body.style.overflow = overflow;
    };
  }, [isOpen, close, sidebar, menuButton]);
}
