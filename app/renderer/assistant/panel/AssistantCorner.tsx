import { type CSSProperties, type MouseEvent, Suspense, useEffect, useMemo, useState } from "react";
import { listKeptDrafts } from "../../cloud/ai/keptDrafts";
import { onAssistantOpen } from "../../parts/handoff/assistantOpen";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { lateView } from "../../ui/lateView";
import type { AssistantWindowProps } from "./AssistantWindow";
import { createPanelView, OPENED } from "./panelView";
import { usePart } from "./store";
import { taskbarOverlap } from "./taskbarOverlap";
import "./panel.css";

const AssistantWindow = lateView(async () => (await import("./AssistantWindow")).AssistantWindow);

/** Wrenna, beside every page: the button in the corner, and the conversation once somebody has opened it. */
export function Assistant(props: Omit<AssistantWindowProps, "view">) {
  const [view] = useState(createPanelView);
  const isOpen = usePart(view, (each) => each.isOpen);
  const isDismissed = usePart(view, (each) => each.isDismissed);
  const [wasOpened, setWasOpened] = useState(false);
  if (isOpen && !wasOpened) setWasOpened(true);
  const { shopId, currentUser } = useApp();
  const userId = currentUser?.id ?? "";
  // It tells what the owner has decided, also to whoever does not open it.
  const isWaiting = useMemo(() => listKeptDrafts({ shopId, userId }).length > 0, [shopId, userId]);
  const [overlap] = useState(() => taskbarOverlap());

  const open = () => view.set(OPENED);
  useEffect(() => onAssistantOpen(() => view.set(OPENED)), [view]);
  const closeByMask = (event: MouseEvent) => {
    event.preventDefault(); // or the press would take the focus that closing gives back
    if (isOpen) view.set({ isOpen: false, isDismissed: true });
  };

  return (
    <div data-assistant-panel="" style={{ "--assistant-bottom-offset": `${overlap}px` } as CSSProperties}>
      {/* The panel that steps aside by itself leaves its mask for a moment: a second press was meant for it. */}
      {wasOpened && !isDismissed && (
        <div className={isOpen ? "assistant-mask" : "assistant-mask leaving"} onMouseDown={closeByMask} />
      )}
      {(wasOpened || isWaiting) && (
        <Suspense fallback={null}>
          <AssistantWindow view={view} {...props} />
        </Suspense>
      )}
      <Button
        className="assistant-button"
        icon="chat"
        title="Wrenna · 店内助手"
        aria-label="打开Wrenna助手"
        inert={isOpen}
        onPointerEnter={AssistantWindow.preload}
        onClick={open}
      >
        助手
      </Button>
    </div>
  );
}
