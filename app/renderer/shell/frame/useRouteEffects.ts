import { useEffect, useLayoutEffect, useRef } from "react";
import { setErrorReportPage } from "../../cloud/errorReports";
import { PAGE_TITLES } from "../../core/pageTitles";
import { isDocumentPage, type PageRoute } from "../../parts/navigation";
import { setNavigationBroker } from "../../parts/navigationBroker";
import { hidePrivacy } from "../../ui/privacy";
import type { Navigator } from "../navigator";

/** Does what every change of page or shop asks for, and holds the window back while an order or a quote is unsaved. */
export function useRouteEffects(navigator: Navigator, route: PageRoute, shopId: string) {
  const { broker, isWorkAtRisk, leaveRecord, getState } = navigator;

  const shownShop = useRef(shopId);
  useLayoutEffect(() => {
    if (shownShop.current === shopId) return;
    shownShop.current = shopId;
    hidePrivacy();
    leaveRecord();
  }, [shopId, leaveRecord]);

  const title = PAGE_TITLES[route.name];
  useLayoutEffect(() => {
    hidePrivacy();
    setErrorReportPage(title);
    document.title = `${title} · Corvane`;
  }, [title]);

  const scrolled = useRef(new Set<EventTarget>());
  useEffect(() => {
    const remember = ({ target }: Event) => {
      if (target === document || (target instanceof Element && target.matches(".frame-body"))) {
        scrolled.current.add(target);
      }
    };
    window.addEventListener("scroll", remember, { capture: true, passive: true });
    return () => window.removeEventListener("scroll", remember, { capture: true });
  }, []);

  useLayoutEffect(() => {
    // Only where somebody has scrolled: the engine would lay the new page out for it before it is finished.
    for (const place of scrolled.current) (place instanceof Element ? place : window).scrollTo(0, 0);
    scrolled.current.clear();
    // What was marked on the page before, if only by a second press on a dialog that had closed, would mark all of this one.
    const marked = getSelection();
    if (!marked?.isCollapsed) marked?.removeAllRanges();
    broker.arrive(route.name);
  }, [broker, route]);

  useEffect(() => {
    setNavigationBroker({ request: broker.go, losesWork: broker.losesWork });
    const holdBack = (event: BeforeUnloadEvent) => {
      // The host's question speaks of a document. On other pages its ordinary one before the end has to do.
      if (!isWorkAtRisk() || !isDocumentPage(getState().route.name)) return;
      event.preventDefault();
      event.returnValue = ""; // what Chromium 108 looks at
    };
    window.addEventListener("beforeunload", holdBack);
    return () => {
      setNavigationBroker(null);
      document.title = "Corvane";
      window.removeEventListener("beforeunload", holdBack);
    };
  }, [broker, isWorkAtRisk, getState]);
}
