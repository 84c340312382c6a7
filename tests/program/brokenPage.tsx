import { createRoot } from "react-dom/client";
import { ErrorBoundary } from "../../app/renderer/shell/ErrorBoundary";
import "../../app/renderer/shell/ui/styles.css";

function BrokenPage(): never {
  throw new Error(new URLSearchParams(location.search).get("error") ?? "");
}

createRoot(document.body).render(
  <ErrorBoundary>
    <BrokenPage />
  </ErrorBoundary>,
);
