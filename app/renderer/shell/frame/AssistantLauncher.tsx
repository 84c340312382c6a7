import { type ComponentType, Suspense, useEffect, useRef, useState } from "react";
import type { PageKey } from "../../core/pageTitles";
import { onAssistantOpen, openAssistant } from "../../parts/handoff/assistantOpen";
import type { Go } from "../../parts/navigation";
import { lateView } from "../../ui/lateView";

export interface AssistantProps {
  go: Go;
  page: PageKey;
  desktop: boolean;
}

interface LauncherProps extends AssistantProps {
  load(): Promise<ComponentType<AssistantProps>>;
}

const MOUNT_AFTER_MS = 1200;

/** Keeps the assistant's large module out of the start, and brings it at once when somebody asks for it. */
export function AssistantLauncher({ load, ...props }: LauncherProps) {
  const [Panel] = useState(() => lateView(load));
  const [isMounted, setMounted] = useState(false);
  const isAskedFor = useRef(false);

  useEffect(() => {
    const timer = setTimeout(() => setMounted(true), MOUNT_AFTER_MS);
    const stopListening = onAssistantOpen(() => {
      isAskedFor.current = true;
      setMounted(true);
    });
    return () => {
      clearTimeout(timer);
      stopListening();
    };
  }, []);

  if (!isMounted) return null;
  return (
    <Suspense fallback={null}>
      <Panel {...props} />
      <RepeatRequest isAskedFor={isAskedFor} />
    </Suspense>
  );
}

/** Appears together with the panel, however long that took: from now on the panel hears requests itself. */
function RepeatRequest({ isAskedFor }: { isAskedFor: { readonly current: boolean } }) {
  useEffect(() => {
    if (isAskedFor.current) openAssistant();
  }, [isAskedFor]);
  return null;
}
