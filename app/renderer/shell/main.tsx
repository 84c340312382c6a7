import "./ui/styles.css"; // before the styles of the screens, which build on it
import { createRoot } from "react-dom/client";
import { AppProvider } from "../core/state/useApp";
import { AppRoot } from "./AppRoot";
import { applyDensity, readDensity } from "./density";
import { ErrorBoundary } from "./ErrorBoundary";
import { applyRememberedUiScale } from "./uiScale";

// Before the first screen is drawn, so that it does not jump.
applyRememberedUiScale();
applyDensity(readDensity());

const root = document.getElementById("root");
if (root) {
  createRoot(root).render(
    <AppProvider>
      <ErrorBoundary>
        <AppRoot />
      </ErrorBoundary>
    </AppProvider>,
  );
}
