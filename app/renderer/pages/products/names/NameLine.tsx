import { type KeyboardEvent, type PointerEvent, useState } from "react";
import { Icon } from "../../../ui/icons/Icon";
import { Tag } from "../../../ui/Tag";

interface NameLineProps {
  name: string;
  isBuiltin: boolean;
  /** Of the products that carry the name. */
  count: number;
  isDragged: boolean;
  isRenamed: boolean;
  isMenuOpen: boolean;
  onGrab: (event: PointerEvent<HTMLElement>) => void;
  onMoveKey: (event: KeyboardEvent<HTMLElement>) => void;
  onMenu: (button: HTMLElement) => void;
  onRename: (typed: string) => void;
  /** The name stays as it was. */
  onLeaveName: () => void;
}

export function NameLine(props: NameLineProps) {
  const { name, isBuiltin, count, isDragged, isRenamed, isMenuOpen } = props;
  return (
    <li className={isDragged ? "dragged" : undefined} data-name={name}>
      <button
        type="button"
        className="sort-handle"
        aria-label={`拖动排序：${name}`}
        title="按住拖动排序；聚焦后按 ↑ ↓ 也能移动，Alt+↑↓ 到顶/底"
        onPointerDown={props.onGrab}
        onKeyDown={props.onMoveKey}
      >
        <Icon name="menu" size={14} />
      </button>
      {isRenamed ? (
        <NameField name={name} onCommit={props.onRename} onLeave={props.onLeaveName} />
      ) : (
        <span className="ellipsis" title={name}>
          {name}
        </span>
      )}
      {isBuiltin && (
        <span title="内置项：不能改名，可以在下拉里隐藏">
          <Tag>内置</Tag>
        </span>
      )}
      <small className={count === 0 ? "unused" : undefined}>在用 {count}</small>
      <button
        type="button"
        className="panel-toggle"
        aria-label={`${name} 的更多操作`}
        aria-haspopup="menu"
        aria-expanded={isMenuOpen}
        onClick={({ currentTarget }) => props.onMenu(currentTarget)}
      >
        ⋯
      </button>
    </li>
  );
}

interface NameFieldProps {
  name: string;
  onCommit: (typed: string) => void;
  onLeave: () => void;
}

function NameField({ name, onCommit, onLeave }: NameFieldProps) {
  const [typed, setTyped] = useState(name);
  return (
    <input
      type="text"
      className="input"
      aria-label={`把「${name}」改名`}
      autoFocus
      onFocus={(event) => event.target.select()}
      value={typed}
      onChange={(event) => setTyped(event.target.value)}
      onBlur={() => onCommit(typed)}
      onKeyDown={(event) => {
        if (event.nativeEvent.isComposing || (event.key !== "Enter" && event.key !== "Escape")) return;
        // Or Escape would close the dialog as well, and Enter answer the question that it brings up.
        event.preventDefault();
        if (event.key === "Enter") onCommit(typed);
        else onLeave();
      }}
    />
  );
}
