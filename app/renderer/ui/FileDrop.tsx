import type { ReactNode } from "react";
import { FileButton } from "./FileButton";
import { Icon } from "./icons/Icon";
import { useDropTarget } from "./useDropTarget";

interface FileDropProps {
  title: string;
  hint?: string;
  /** Endings and types that the system's dialog offers; what is dropped may be anything. */
  accept: string;
  multiple?: boolean;
  onFiles: (files: File[]) => void;
  disabled?: boolean;
  /** Higher than a line: where the file is what the page or dialog is about. */
  large?: boolean;
  /** The words of its button. */
  children?: ReactNode;
}

/** Takes files that are dropped on it, or chosen with its button. */
export function FileDrop({ title, hint, onFiles, disabled, large, children = "选择文件", ...files }: FileDropProps) {
  const { isOver, target } = useDropTarget({
    disabled,
    onFiles: (dropped) => onFiles(files.multiple ? dropped : dropped.slice(0, 1)),
  });
  const classes = ["file-zone", large && "large", isOver && "over"];
  return (
    <div className={classes.filter(Boolean).join(" ")} {...target}>
      <Icon name="file" size={large ? 30 : 15} />
      <b>{title}</b>
      {hint && (
        <span title={large ? undefined : hint} className={large ? undefined : "ellipsis"}>
          {hint}
        </span>
      )}
      <FileButton {...files} small={!large} disabled={disabled} onFiles={onFiles}>
        {children}
      </FileButton>
    </div>
  );
}
