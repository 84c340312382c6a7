import type { Toast } from "../core/basics/toast";
import { Icon, type IconName } from "./icons/Icon";

interface ToastHostProps {
  /** The oldest first. */
  toasts: readonly Toast[];
  onDismiss: (id: string) => void;
}

const ICONS: Record<Toast["type"], IconName> = { success: "check", error: "warn", info: "eye" };

/** Shows short messages above everything else. One host serves the whole window, signed in or not. */
export function ToastHost({ toasts, onDismiss }: ToastHostProps) {
  if (toasts.length === 0) return null;
  return (
    <section className="toasts no-print" aria-label="通知">
      {toasts.map(({ id, type, text }) => (
        // biome-ignore lint/a11y/useKeyWithClickEvents: the close button inside does the same for the keyboard.
        <div
          key={id}
          className={`toast ${type}`}
          role={type === "error" ? "alert" : "status"}
          aria-live={type === "error" ? "assertive" : "polite"}
          aria-atomic="true"
          onClick={() => onDismiss(id)}
        >
          <Icon name={ICONS[type] ?? "check"} size={15} />
          <span>{text}</span>
          <button
            type="button"
            aria-label="关闭通知"
            onClick={(event) => {
              event.stopPropagation();
              onDismiss(id);
            }}
          >
            <Icon name="close" size={13} />
          </button>
        </div>
      ))}
    </section>
  );
}
