import { useEffect } from "react";
import { fitAllTables, refitLockedTables } from "./fitTables";
import { resetColumnsOnDoubleClick, startColumnResize } from "./resizeColumns";

const REFIT_DELAY_MS = 120;

const bringsTable = ({ addedNodes }: MutationRecord) =>
  Array.from(addedNodes).some(
    (node) => node instanceof Element && (node.matches("table.data") || node.querySelector("table.data")),
  );

/** Fits, resizes and remembers the columns of every data table in the window. Installed once, by the root screen. */
export const useColumnAutoFit = () => useEffect(installColumnAutoFit, []);

function installColumnAutoFit() {
  let nextFit: number | undefined;
  let nextRefit: number | undefined;

  const refitSoon = () => {
    clearTimeout(nextRefit);
    nextRefit = window.setTimeout(refitLockedTables, REFIT_DELAY_MS);
  };
  // A page that grows a scroll bar narrows its tables while the window keeps its size.
  const containers = new ResizeObserver(refitSoon);
  const fitAndWatch = () => {
    fitAllTables();
    for (const container of document.querySelectorAll(".table-wrap")) containers.observe(container);
  };
  const page = new MutationObserver((changes) => {
    // A new table is fitted before it is first painted, so that its columns don't jump.
    if (changes.some(bringsTable)) fitAndWatch();
    nextFit ??= window.setTimeout(() => {
      nextFit = undefined;
      fitAndWatch();
    }, REFIT_DELAY_MS);
  });

  fitAndWatch();
  page.observe(document.body, { childList: true, subtree: true });
  window.addEventListener("resize", refitSoon);
  document.addEventListener("pointerdown", startColumnResize, true);
  document.addEventListener("dblclick", resetColumnsOnDoubleClick, true);

  return () => {
    page.disconnect();
    containers.disconnect();
    clearTimeout(nextFit);
    clearTimeout(nextRefit);
    window.removeEventListener("resize", refitSoon);
    document.removeEventListener("pointerdown", startColumnResize, true);
    document.removeEventListener("dblclick", resetColumnsOnDoubleClick, true);
  };
}
