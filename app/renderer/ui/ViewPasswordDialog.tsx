import { useState } from "react";
import { lockedText } from "../core/wrongCodes";
import { Button } from "./Button";
import { Modal } from "./Modal";
import { revealPrivacy, tryPrivacyPin } from "./privacy";
import { typedDigits } from "./typedDigits";

const REVEAL_BY_PASSWORD_MS = 5 * 60_000;
const PIN_LENGTH = 6;

/** Asks for the view password and, when it is right, uncovers the owner-only amounts. */
export function ViewPasswordDialog({ onClose }: { onClose: () => void }) {
  const [pin, setPin] = useState("");
  const [error, setError] = useState("");
  const complete = pin.length === PIN_LENGTH;

  const submit = async () => {
    const { isRight, lockedMs } = await tryPrivacyPin(pin);
    if (!isRight) return setError(lockedMs > 0 ? lockedText("查看密码", lockedMs) : "查看密码不正确");
    onClose();
    revealPrivacy(REVEAL_BY_PASSWORD_MS);
  };

  const footer = (
    <>
      <Button onClick={onClose}>取消</Button>
      <Button kind="primary" icon="check" disabled={!complete} onClick={submit}>
        查看
      </Button>
    </>
  );
  return (
    <Modal title="查看利润数据" size="narrow" onClose={onClose} footer={footer}>
      <div className="stack">
        <p className="muted small-text">
          输入在「系统设置 → 隐私保护」里设置的 6 位查看密码。验证通过后显示 5 分钟， 切页、最小化或失焦会立即恢复遮罩。
        </p>
        <input
          className="input code"
          aria-label="查看密码"
          inputMode="numeric"
          autoComplete="off"
          placeholder="6 位数字"
          value={pin}
          aria-invalid={error !== ""}
          onChange={(event) => {
            setPin(typedDigits(event.target.value, PIN_LENGTH));
            setError("");
          }}
          onKeyDown={(event) => {
            if (event.key === "Enter" && complete) submit();
          }}
        />
        {error && (
          <small className="bad" role="alert">
            {error}
          </small>
        )}
      </div>
    </Modal>
  );
}
