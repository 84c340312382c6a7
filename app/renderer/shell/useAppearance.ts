import { useLayoutEffect } from "react";
import { useApp } from "../state/useApp";
import { applyUiScale } from "../ui/uiScale";

/** Gives the window the theme and the size that the settings ask for. */
export function useAppearance() {
  const { currentUser, settings } = useApp();
  const { darkTheme, uiScale } = settings;

  useLayoutEffect(() => {
    document.documentElement.classList.toggle("theme-dark", darkTheme);
    document
      .querySelector<HTMLMetaElement>("meta[name=theme-color]")
      ?.setAttribute("content", darkTheme ? "#0d1117" : "#f3f5fa");
  }, [darkTheme]);

  // Nobody's settings are the defaults: the sign-in page keeps the size of the user before.
  const isSignedIn = currentUser !== null;
  useLayoutEffect(() => {
    if (isSignedIn) applyUiScale(uiScale ?? 1);
  }, [isSignedIn, uiScale]);
}
