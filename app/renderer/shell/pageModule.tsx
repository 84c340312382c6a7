import { type ComponentType, lazy, type ReactNode, useState } from "react";
import type { Go, PageRoute } from "../parts/navigation";

/** What the frame gives a page to choose its inputs from. */
export interface PageContext {
  route: PageRoute;
  go: Go;
  /** Order entry reports whether leaving it would lose something. */
  onDirtyChange: (dirty: boolean) => void;
}

export interface PageModule {
  draw(context: PageContext): ReactNode;
  /** Loads the module before anybody opens the page. */
  preload?(): Promise<unknown>;
}

interface Loading<Props> {
  /** The page, once its module is there. */
  loaded?: ComponentType<Props>;
  Late: ComponentType<Props>;
}

/** A page whose module is loaded when it is first opened. */
export function page<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
  inputs: (context: PageContext) => Props,
): PageModule {
  const preload = async () => {
    loading.loaded ??= await load();
    return { default: loading.loaded };
  };
  const loading: Loading<Props> = { Late: lazy(preload) };
  return { preload, draw: (context) => <LoadedPage loading={loading} inputs={inputs(context)} /> };
}

/** Draws a page that is loaded at once: React holds back for 300 ms whatever follows a loading screen. */
function LoadedPage<Props extends object>({ loading, inputs }: { loading: Loading<Props>; inputs: Props }) {
  const [Page] = useState(() => loading.loaded ?? loading.Late);
  return <Page {...inputs} />;
}
