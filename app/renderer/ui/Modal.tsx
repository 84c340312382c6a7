import {
  type FocusEventHandler,
  type KeyboardEventHandler,
  type ReactNode,
  type SyntheticEvent,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
} from "react";
import { createPortal } from "react-dom";
import { Button } from "./Button";
import { holdFocus } from "./dialogFocus";

export interface ModalProps {
  title: string;
  /** The user wants to leave: the caller takes the dialog away, it never closes itself. */
  onClose: () => void;
  children: ReactNode;
  footer?: ReactNode;
  size?: "normal" | "narrow" | "wide" | "full" | "manage";
  /** Comes by itself, hides the page altogether, and cannot be waved away. */
  covers?: boolean;
  onKeyDown?: KeyboardEventHandler<HTMLDivElement>;
  onFocus?: FocusEventHandler<HTMLDivElement>;
}

// React hands events up to whatever the dialog was written in: a click inside would open the table row below it.
const stopEvent = (event: SyntheticEvent) => event.stopPropagation();

/** A dialog over the dimmed page. It holds the focus while it is shown and gives it back afterwards. */
export function Modal({ title, onClose, children, footer, size = "normal", covers, ...events }: ModalProps) {
  const panel = useRef<HTMLDivElement>(null);
  // Read before the first drawing: a field with autoFocus takes the focus while the dialog is put up.
  const [opener] = useState(() => document.activeElement);
  const leave = covers ? () => {} : onClose;
  const close = useEffectEvent(leave);

  useEffect(
    () => (panel.current ? holdFocus(panel.current, opener, () => close(), covers) : undefined),
    [opener, covers],
  );

  return createPortal(
    // biome-ignore lint/a11y/useKeyWithClickEvents: clicks are stopped here, not answered; Escape closes the dialog.
    <div
      className={covers ? "modal-mask covers" : "modal-mask"}
      onMouseDown={(event) => {
        if (event.target !== event.currentTarget) return;
        event.preventDefault(); // or the press would take the focus that closing has just given back
        // The second press of a double click on the button that opened the dialog falls on the mask.
        if (event.detail < 2) leave();
      }}
      onClick={stopEvent}
      onDoubleClick={stopEvent}
      onSubmit={stopEvent}
    >
      <div
        ref={panel}
        className={size === "normal" ? "modal-panel" : `modal-panel ${size}`}
        role="dialog"
        aria-modal="true"
        aria-label={title}
        tabIndex={-1}
        {...events}
      >
        <div className="modal-head">
          <h3>{title}</h3>
          {!covers && <Button kind="ghost" icon="close" aria-label="关闭" onClick={onClose} />}
        </div>
        <div className="modal-body">{children}</div>
        {footer && <div className="modal-foot">{footer}</div>}
      </div>
    </div>,
    document.body,
  );
}
