import { createRoot } from "react-dom/client";
import { AppRoot } from "./AppRoot";
import { applyDensity, readDensity } from "./density";
import { ErrorBoundary } from "./ErrorBoundary";
import "./ui/styles.css";
import { applyRememberedUiScale } from "./uiScale";

// Before the first screen is drawn, so that it does not jump.
applyRememberedUiScale();
applyDensity(readDensity());

const root = document.getElementById("root");
if (root) {
  createRoot(root).render(
    <ErrorBoundary>
      <AppRoot />
    </ErrorBoundary>,
  );
}
