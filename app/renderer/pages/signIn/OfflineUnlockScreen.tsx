/*
 * Takes the unlock code and hands it to unlockOffline from the app state. On failure it shows the
 * message and selects the code for another try; on success it does nothing more itself. The other
 * way on is onUseLogin, for signing in with account and password.
 */
import { type SyntheticEvent, useRef, useState } from "react";
import { isValidVaultPin } from "../../cloud/offlineVault";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { Card } from "../../ui/Card";
import "./offline.css";
import { UNLOCK_CODE_INPUT, unlockCodeDigits } from "./unlockCode";

/** Opens this computer's copy of the ledger with the unlock code, while the service cannot be reached. */
export function OfflineUnlockScreen({ onUseLogin }: { onUseLogin: () => void }) {
  const { unlockOffline } = useApp();
  const [code, setCode] = useState("");
  const [error, setError] = useState("");
  const [isOpening, setOpening] = useState(false);
  const field = useRef<HTMLInputElement>(null);

  // Does not test the code itself: the submit button stays disabled until isValidVaultPin accepts
  // the code, and while an attempt is running.
  const open = async (event: SyntheticEvent) => {
    // Without this the browser would submit the form by itself and reload the page.
    event.preventDefault();
    setOpening(true);
    // Takes the old message away while the new attempt runs, so it cannot be read as the answer to
    // this one.
    setError("");
    const result = await unlockOffline(code);
    setOpening(false);
    // Leaving the screen is up to whoever renders it; the code stays in the field until then.
    if (result.ok) return;
    setError(result.error || "解锁失败");
    // With the whole code selected, the next digit typed replaces it. The field is not disabled
    // during the attempt, so it can take the focus at once.
    field.current?.select();
  };

  return (
    <main className="offline-unlock">
      <Card title="离线打开账本" icon="lock">
        <form className="stack" onSubmit={open}>
          <span className="offline-mark" aria-hidden="true">
            C
          </span>
          <p>
            本机保存了一份离线副本。输入之前设置的 <strong>6 位离线解锁码</strong> 即可打开。
          </p>
          <p className="muted">
            离线期间：账本可读；最后在线验证后 7 天内可继续记账（可在设置里调整）， 联网登录后自动补传。
          </p>
          <input
            ref={field}
            className="input code"
            aria-label="离线解锁码"
            aria-invalid={error !== ""}
            autoFocus
            {...UNLOCK_CODE_INPUT}
            value={code}
            onChange={(event) => setCode(unlockCodeDigits(event.target.value))}
          />
          {error && (
            <p className="bad" role="alert">
              {error}
            </p>
          )}
          <Button
            type="submit"
            kind="primary"
            className="wide"
            icon="check"
            disabled={isOpening || !isValidVaultPin(code)}
          >
            {isOpening ? "正在打开…" : "离线打开"}
          </Button>
          <Button className="wide" onClick={onUseLogin}>
            使用账号密码登录（需要联网）
          </Button>
          <small className="muted">忘记解锁码？联网登录后可在「系统设置」里重新设置。</small>
        </form>
      </Card>
    </main>
  );
}
