import type { ComponentProps } from "react";
import { Button } from "./Button";
import { useFilePicker } from "./useFilePicker";

interface FileButtonProps extends Omit<ComponentProps<typeof Button>, "onClick"> {
  /** Endings and types that the system's dialog offers. */
  accept: string;
  multiple?: boolean;
  onFiles: (files: File[]) => void;
}

/** A button that opens the system's dialog for files. */
export function FileButton({ accept, multiple, onFiles, ...button }: FileButtonProps) {
  const { pick, input } = useFilePicker({ accept, multiple, onFiles });
  return (
    <>
      <Button {...button} onClick={pick} />
      {input}
    </>
  );
}
