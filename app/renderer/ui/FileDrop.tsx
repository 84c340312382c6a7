import { type DragEvent, type ReactNode, useState } from "react";
import { FileButton } from "./FileButton";
import { Icon } from "./icons/Icon";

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
  const [isOver, setOver] = useState(false);
  const hold = (event: DragEvent) => {
    if (!event.dataTransfer.types.includes("Files")) return;
    event.preventDefault(); // or the window would open the file in place of the program
    event.stopPropagation();
    setOver(event.type === "dragover" && !disabled);
    if (event.type !== "drop" || disabled) return;
    const dropped = [...event.dataTransfer.files];
    if (dropped.length > 0) onFiles(files.multiple ? dropped : dropped.slice(0, 1));
  };
  const classes = ["file-zone", large && "large", isOver && "over"];
  return (
    <div className={classes.filter(Boolean).join(" ")} onDragOver={hold} onDragLeave={hold} onDrop={hold}>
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
