import { type ReactNode, useRef } from "react";
import { ProductQuickPickButton } from "./productQuickPick";

interface ProductNameInputProps {
  label: string;
  placeholder: string;
  value: string;
  /** Why the line is not complete without a name. */
  warning?: string | false;
  onChange: (name: string) => void;
  /** Somebody has typed the name and goes on: it may be that of a product. */
  onTyped: () => void;
  /** `isTyped` while the name is being typed. */
  onDoubleClick?: (isTyped: boolean) => void;
  isQuickPickOpen: boolean;
  /** Gets the element that holds the input and its button. */
  onQuickPick: (field: Element) => void;
  /** Stands between the two. */
  children?: ReactNode;
}

/** The name of a line: typed, or picked from the panel that the button and the arrow down open. */
export function ProductNameInput(props: ProductNameInputProps) {
  const { label, placeholder, value, warning, onChange, onTyped, onDoubleClick } = props;
  const { isQuickPickOpen, onQuickPick, children } = props;
  const isTyped = useRef(false);
  return (
    <div className="input-group">
      <input
        type="text"
        className="input"
        aria-label={label}
        aria-invalid={Boolean(warning) || undefined}
        title={warning || value}
        placeholder={placeholder}
        value={value}
        onChange={({ target }) => {
          isTyped.current = true;
          onChange(target.value);
        }}
        onBlur={() => {
          if (isTyped.current) onTyped();
          isTyped.current = false;
        }}
        onDoubleClick={() => onDoubleClick?.(isTyped.current)}
        onKeyDown={(event) => {
          if (event.key !== "ArrowDown" || event.nativeEvent.isComposing) return;
          event.preventDefault();
          onQuickPick(event.currentTarget.parentElement ?? event.currentTarget);
        }}
      />
      {children}
      <ProductQuickPickButton open={isQuickPickOpen} onToggle={onQuickPick} tabIndex={-1} />
    </div>
  );
}
