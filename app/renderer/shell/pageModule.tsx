import { type ComponentType, lazy, type ReactNode } from "react";
import type { Go, PageRoute } from "./navigation";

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

/** A page whose module is loaded when it is first opened. */
export function page<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
  inputs: (context: PageContext) => Props,
): PageModule {
  const Page = lazy(async () => ({ default: await load() }));
  return { preload: load, draw: (context) => <Page {...inputs(context)} /> };
}
