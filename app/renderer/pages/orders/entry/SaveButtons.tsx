import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { onFirstPress } from "../../../ui/firstPress";
import type { SaveMode } from "./settlement";
import type { SaveRequest } from "./useSaveOrder";

interface SaveButtonsProps {
  isBlocked: boolean;
  isSaving: boolean;
  /** What the user will want: the button of it stands out. */
  usualMode: SaveMode;
  onSave: (request: SaveRequest) => void;
  /** Quiet ones above the page, for those who never look at the money; the loud ones end the work. */
  place: "top" | "foot";
}

interface SaveButton extends SaveRequest {
  text: string;
  isMain?: boolean;
}

const BUTTONS: Record<SaveButtonsProps["place"], readonly SaveButton[]> = {
  top: [
    { mode: "collect", text: "收款并保存" },
    { mode: "credit", text: "记账并保存" },
    { mode: "plain", text: "仅保存，继续开单" },
  ],
  foot: [
    { mode: "collect", text: "收款并保存", isMain: true },
    { mode: "credit", text: "记账并保存", isMain: true },
    { mode: "plain", text: "仅保存，继续开下一单" },
    { mode: "plain", preview: true, text: "保存并预览单据" },
  ],
};

/** Every way to store the order. The usual one for this customer stands out. */
export function SaveButtons({ isBlocked, isSaving, usualMode, onSave, place }: SaveButtonsProps) {
  const { canWrite, writeBlockReason } = useApp();
  return BUTTONS[place].map(({ text, isMain, ...request }) => {
    const isUsual = isMain && request.mode === usualMode;
    const quiet = place === "top" ? "ghost" : undefined;
    return (
      <Button
        key={text}
        small={!isMain}
        className={isMain ? "main" : undefined}
        kind={isUsual ? "primary" : quiet}
        disabled={isBlocked || !canWrite}
        title={canWrite ? undefined : writeBlockReason}
        // The second press of a double click would take the cursor out of the next order.
        onMouseDown={(event) => event.detail > 1 && event.preventDefault()}
        onClick={onFirstPress(() => onSave(request))}
      >
        {isSaving && isUsual ? "保存中…" : text}
      </Button>
    );
  });
}
