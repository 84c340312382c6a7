import "../ui/styles.css"; // before the styles of the screens, which build on it
import { createRoot } from "react-dom/client";
import { AppProvider } from "../state/useApp";
import { applyDensity, readDensity } from "../ui/density";
import { hideNeedlessTips } from "../ui/needlessTips";
import { pressEnterOnce } from "../ui/pressEnterOnce";
import { applyRememberedUiScale } from "../ui/uiScale";
import { AppRoot } from "./AppRoot";
import { ErrorBoundary } from "./ErrorBoundary";

// Before the first screen is drawn, so that it does not jump.
applyRememberedUiScale();
applyDensity(readDensity());
hideNeedlessTips();
pressEnterOnce();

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
