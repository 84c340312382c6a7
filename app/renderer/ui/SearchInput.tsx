import type { CSSProperties } from "react";
import { Icon } from "./icons/Icon";

interface SearchInputProps {
  value: string;
  onChange: (text: string) => void;
  placeholder?: string;
  label?: string;
  style?: CSSProperties;
  /** Names under which the assistant finds the box and its input. */
  anchor?: string;
  field?: string;
}

/** The search box over a list. */
export function SearchInput({ value, onChange, placeholder, label, style, anchor, field }: SearchInputProps) {
  return (
    <div className="search" style={style} data-ai-anchor={anchor}>
      <Icon name="search" size={16} />
      <input
        type="text"
        className="input"
        data-ai-field={field}
        aria-label={label || placeholder || "搜索"}
        placeholder={placeholder}
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
    </div>
  );
}
