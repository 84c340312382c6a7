import { createRoot } from "react-dom/client";
import { deviceStore } from "../../app/renderer/core/basics/deviceStore";
import { ErrorBoundary } from "../../app/renderer/shell/ErrorBoundary";

// Somebody is signed in, so that errors go to the service.
deviceStore.write("velmora.cloud.refresh", "token");
export const reported: string[] = [];
window.fetch = async (_address, options) => {
  reported.push(JSON.parse(String(options?.body)).message);
  return Response.json({});
};

function BrokenPage(): never {
  throw new Error(new URLSearchParams(location.search).get("error") ?? "");
}

createRoot(document.body).render(
  <ErrorBoundary>
    <BrokenPage />
  </ErrorBoundary>,
);
