import { type ComponentType, lazy, useState } from "react";

export type LateView<Props> = ComponentType<Props> & {
  /** Loads the module before anybody opens the view. Absent where it is part of the start. */
  preload?(): Promise<unknown>;
};

/** A view whose module is loaded when it is first drawn. It belongs inside a `Suspense`. */
export function lateView<Props extends object>(load: () => Promise<ComponentType<Props>>): LateView<Props> {
  let loaded: ComponentType<Props> | undefined;
  const preload = async () => {
    loaded ??= await load();
    return { default: loaded };
  };
  const Late: ComponentType<Props> = lazy(preload);
  // What is loaded is drawn at once: React holds back for 300 ms whatever follows a loading screen.
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each module, never while drawing.
  const View = (props: Props) => {
    const [Drawn] = useState(() => loaded ?? Late);
    return <Drawn {...props} />;
  };
  return Object.assign(View, { preload });
}
