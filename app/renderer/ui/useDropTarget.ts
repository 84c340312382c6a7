import { type DragEvent, useState } from "react";

interface DropTargetOptions {
  onFiles: (files: File[]) => void;
  /** Keeps the files away from the window and takes none. */
  disabled?: boolean;
  /** Leaves what it does not want to the target around it. */
  wants?: (transfer: DataTransfer) => boolean;
}

const carriesFiles = ({ types }: DataTransfer) => types.includes("Files");

/** Makes an element take the files that are dropped on it: `target` are its handlers. */
export function useDropTarget({ onFiles, disabled, wants = carriesFiles }: DropTargetOptions) {
  const [isOver, setOver] = useState(false);
  const hold = (event: DragEvent) => {
    if (!wants(event.dataTransfer)) return;
    event.preventDefault(); // or the window would open the file in place of the program
    event.stopPropagation();
    setOver(event.type === "dragover" && !disabled);
    if (event.type !== "drop" || disabled) return;
    const dropped = [...event.dataTransfer.files];
    if (dropped.length > 0) onFiles(dropped);
  };
  return { isOver, target: { onDragOver: hold, onDragLeave: hold, onDrop: hold } };
}
