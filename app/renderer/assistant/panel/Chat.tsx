import { useEffect, useRef } from "react";
import { holdFocus } from "../../ui/dialogFocus";
import { Icon } from "../../ui/icons/Icon";
import { WrennaBust } from "../../ui/illustrations/MascotPanel";
import { useDropTarget } from "../../ui/useDropTarget";
import { useAssistant } from "./assistant";
import { ChatHead } from "./ChatHead";
import { ChatFoot } from "./foot/ChatFoot";
import { PastSessions } from "./PastSessions";
import type { Axis } from "./panelSize";
import { ChatList } from "./talk/ChatList";
import { useAttach } from "./useAttach";
import { usePanelResize } from "./usePanelResize";
import { usePastSessions } from "./usePastSessions";

const GRIPS: readonly { axis: Axis; title: string }[] = [
  { axis: "x", title: "拖动调整宽度，双击恢复默认" },
  { axis: "y", title: "拖动调整高度，双击恢复默认" },
  { axis: "both", title: "拖动可同时调整宽高，双击恢复默认" },
];

/** The conversation as a card in the corner. Closed it stays as it is, out of everybody's way. */
export function Chat({ isOpen }: { isOpen: boolean }) {
  const { dismiss } = useAssistant();
  const frame = useRef<HTMLElement>(null);
  const { size, grip, fitWindow } = usePanelResize(frame);
  const past = usePastSessions(isOpen);
  const attach = useAttach();
  const { isOver, target } = useDropTarget({ onFiles: attach });

  // biome-ignore lint/correctness/useExhaustiveDependencies: only opening moves the focus.
  useEffect(() => {
    const { current: panel } = frame;
    if (!isOpen || !panel) return;
    fitWindow();
    // While the panel was loading for the first time, the button has lost the focus already.
    const { activeElement, body } = document;
    const opener = activeElement === body ? document.querySelector(".assistant-button") : activeElement;
    panel.querySelector<HTMLElement>(".compose textarea")?.focus();
    return holdFocus(panel, opener, dismiss);
  }, [isOpen]);

  return (
    <section
      ref={frame}
      className={past.historyOpen ? "assistant with-sessions" : "assistant"}
      role="dialog"
      aria-modal={isOpen}
      aria-label="Wrenna · 店内助手"
      tabIndex={-1}
      inert={!isOpen}
      style={size ? { width: size.w, height: size.h, maxHeight: "none" } : undefined}
      {...target}
    >
      {past.historyOpen && <PastSessions h={past} />}
      <div className="chat">
        <ChatHead h={past} />
        <ChatList isOpen={isOpen} h={past} />
        <ChatFoot />
      </div>
      {GRIPS.map(({ axis, title }) => (
        <span key={axis} className={`grip ${axis}`} title={title} {...grip(axis)}>
          {axis === "both" && (
            <svg viewBox="0 0 8 8" aria-hidden="true">
              <path d="M1 7l6-6M1 3.5l2.5-2.5" />
            </svg>
          )}
        </span>
      ))}
      {isOver && (
        <div className="drop-layer">
          <WrennaBust />
          <Icon name="file" />
          松开即可添加（一次最多 5 个文件）
        </div>
      )}
    </section>
  );
}
