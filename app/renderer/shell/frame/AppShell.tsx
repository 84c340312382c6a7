import { type MouseEvent, useContext, useEffect, useRef, useState, useSyncExternalStore } from "react";
import { IS_DESKTOP } from "../../core/edition";
import { markedItem } from "../../parts/navigation";
import { AppContext, useApp } from "../../state/useApp";
import { OwnerContext } from "../../ui/SensitiveValue";
import { ErrorBoundary } from "../ErrorBoundary";
import { createNavigator } from "../navigator";
import { loadAssistant, preparePages } from "../pages";
import { Alerts } from "./Alerts";
import { AssistantLauncher } from "./AssistantLauncher";
import "./frame.css";
import { LeaveDialog } from "./LeaveDialog";
import { PageLoading, PageRegion } from "./PageRegion";
import { Sidebar } from "./Sidebar";
import { SwitchingOverlay } from "./SwitchingOverlay";
import { TopBar } from "./TopBar";
import { useConnection } from "./useConnection";
import { useDrawer } from "./useDrawer";
import { useIdleDim } from "./useIdleDim";
import { useRouteEffects } from "./useRouteEffects";

/** The frame around every page of a signed-in user. */
export function AppShell() {
  const { isReadingLedger, isFetchingLedger, syncVerified, isOwner, settings, shopId, switchingShop } = useApp();
  // A part of the orders is counted nowhere, nor may the assistant add it up.
  const isWhole = !isReadingLedger && (!isFetchingLedger || syncVerified);
  const [navigator] = useState(createNavigator);
  const { route, leaving, isDrawerOpen } = useSyncExternalStore(navigator.subscribe, navigator.getState);
  const { go, leaveFor, openDrawer, closeDrawer } = navigator;
  const connection = useConnection();
  const { dimmed, wake } = useIdleDim(IS_DESKTOP ? 0 : settings.idleDimSeconds);

  const sidebar = useRef<HTMLElement>(null);
  const menuButton = useRef<HTMLButtonElement>(null);
  useDrawer(isDrawerOpen, closeDrawer, sidebar, menuButton);
  const store = useContext(AppContext);
  useEffect(() => {
    if (store && isWhole) preparePages(store);
  }, [store, isWhole]);
  useRouteEffects(navigator, route, shopId);

  const closeByMask = (event: MouseEvent) => {
    event.preventDefault(); // or the press would take the focus that closing gives back
    closeDrawer();
  };

  return (
    <OwnerContext value={isOwner}>
      <div className="frame" inert={switchingShop !== null}>
        <a className="skip-link" href="#main-content">
          跳到主要内容
        </a>
        <Sidebar
          go={go}
          marked={markedItem(route)}
          countsOrders={isWhole}
          isDrawerOpen={isDrawerOpen}
          leaveFor={leaveFor}
          ref={sidebar}
        />
        <main id="main-content" tabIndex={-1}>
          <TopBar
            page={route.name}
            go={go}
            connection={connection}
            isDrawerOpen={isDrawerOpen}
            openDrawer={openDrawer}
            menuButton={menuButton}
          />
          <div className="frame-body">
            <Alerts go={go} leaveFor={leaveFor} connection={connection} />
            {switchingShop === shopId ? (
              <PageLoading />
            ) : (
              <PageRegion key={shopId} route={route} go={go} onDirtyChange={navigator.setUnsavedWork} />
            )}
          </div>
        </main>
      </div>
      {isDrawerOpen && <div className="drawer-mask" onMouseDown={closeByMask} />}
      {isWhole && (
        <ErrorBoundary isExtra>
          <AssistantLauncher load={loadAssistant} go={go} page={route.name} desktop={IS_DESKTOP} />
        </ErrorBoundary>
      )}
      {switchingShop && <SwitchingOverlay key={switchingShop} shopId={switchingShop} />}
      {leaving && (
        <LeaveDialog
          page={route.name}
          isKept={navigator.isWorkKept()}
          onLeave={navigator.giveUpWork}
          onStay={navigator.stay}
        />
      )}
      {dimmed && <div className="idle-dim" onMouseDown={wake} />}
    </OwnerContext>
  );
}
