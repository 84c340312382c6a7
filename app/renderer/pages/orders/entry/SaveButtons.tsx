import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { onFirstPress } from "../../../ui/firstPress";
import type { IconName } from "../../../ui/icons/Icon";
import type { SaveRequest } from "./useSaveOrder";

interface SaveButtonsProps {
  isBlocked: boolean;
  isSaving: boolean;
  /** The customer buys on account: putting it there is what the user will want. */
  prefersCredit?: boolean;
  onSave: (request: SaveRequest) => void;
  place: "top" | "bottom";
  /** Shows the order that was saved last. */
  onShowLast?: () => void;
}

interface SaveButton extends SaveRequest {
  text: string;
  icon: IconName;
}

const COLLECT: SaveButton = { mode: "collect", text: "收款并保存", icon: "money" };
const CREDIT: SaveButton = { mode: "credit", text: "记账并保存", icon: "clock" };

const BUTTONS: Record<SaveButtonsProps["place"], readonly SaveButton[]> = {
  top: [COLLECT, CREDIT, { mode: "plain", text: "仅保存，继续开单", icon: "save" }],
  bottom: [
    COLLECT,
    CREDIT,
    { mode: "plain", text: "仅保存，继续开下一单", icon: "save" },
    { mode: "plain", preview: true, text: "保存并预览单据", icon: "printer" },
  ],
};

/** Every way to store the order. The usual one for this customer stands out. */
export function SaveButtons({ isBlocked, isSaving, prefersCredit, onSave, place, onShowLast }: SaveButtonsProps) {
  const { canWrite, writeBlockReason } = useApp();
  const usual = prefersCredit ? "credit" : "collect";
  return (
    <div className="row">
      {BUTTONS[place].map(({ text, icon, ...request }) => (
        <Button
          key={text}
          icon={icon}
          kind={request.mode === usual ? "primary" : undefined}
          disabled={isBlocked || !canWrite}
          title={canWrite ? undefined : writeBlockReason}
          onClick={onFirstPress(() => onSave(request))}
        >
          {isSaving && request.mode === usual ? "保存中…" : text}
        </Button>
      ))}
      {onShowLast && (
        <Button kind="ghost" icon="eye" onClick={onShowLast}>
          查看上一张单据预览
        </Button>
      )}
    </div>
  );
}
