import { type ReactNode, useCallback, useRef } from "react";

interface FilePickerOptions {
  /** Endings and types that the system's dialog offers. */
  accept: string;
  multiple?: boolean;
  onFiles: (files: File[]) => void;
}

/** The system's dialog for files, for several buttons of a view: `pick` opens it, and `input` has its place in the view. */
export function useFilePicker({ accept, multiple, onFiles }: FilePickerOptions): { pick(): void; input: ReactNode } {
  const box = useRef<HTMLInputElement>(null);
  const pick = useCallback(() => box.current?.click(), []);
  const input = (
    <input
      ref={box}
      type="file"
      hidden
      accept={accept}
      multiple={multiple}
      onChange={({ currentTarget }) => {
        const files = [...(currentTarget.files ?? [])];
        currentTarget.value = ""; // or the same file could not be chosen again
        if (files.length > 0) onFiles(files);
      }}
    />
  );
  return { pick, input };
}
