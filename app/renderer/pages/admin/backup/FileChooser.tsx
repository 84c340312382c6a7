import { useRef } from "react";
import { Button } from "../../../ui/Button";

interface FileChooserProps {
  label: string;
  /** Endings and types that the system's dialog offers. */
  accept: string;
  primary?: boolean;
  disabled?: boolean;
  onChoose: (file: File) => void;
}

/** A button that opens the system's dialog for one file. */
export function FileChooser({ label, accept, primary, disabled, onChoose }: FileChooserProps) {
  const input = useRef<HTMLInputElement>(null);
  return (
    <>
      <Button
        icon="file"
        kind={primary ? "primary" : undefined}
        disabled={disabled}
        onClick={() => input.current?.click()}
      >
        {label}
      </Button>
      <input
        ref={input}
        type="file"
        hidden
        accept={accept}
        onChange={({ currentTarget }) => {
          const file = currentTarget.files?.[0];
          currentTarget.value = ""; // or the same file could not be chosen again
          if (file) onChoose(file);
        }}
      />
    </>
  );
}
