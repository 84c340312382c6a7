import { type ReactNode, useEffect, useState } from "react";
import { SignInAgainDialog } from "../../parts/SignInAgainDialog";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { Notice } from "../../ui/Notice";
import { whenQuiet } from "../../ui/whenQuiet";
import { describeSignIn } from "./syncStatus";

const QUIET_MS = 1500;

/** Stays until somebody signs in again: without that, nothing that is changed here reaches the shop. */
export function SignInNotice({ isReached }: { isReached: boolean }): ReactNode {
  const { offline, signInEnded, pendingCount } = useApp();
  const [isSigningIn, setSigningIn] = useState(false);

  // A dialog lies over the notice, and closing it would lose what is typed there.
  useEffect(() => {
    if (!signInEnded || !document.querySelector("[aria-modal=true]")) return;
    return whenQuiet(QUIET_MS, () => setSigningIn(true));
  }, [signInEnded]);

  const notice = describeSignIn({ signInEnded, isBackOnline: offline && isReached, pendingCount });
  return (
    <>
      {notice && (
        <div role="alert">
          <Notice
            tone="warn"
            icon="lock"
            title={notice.title}
            actions={
              <Button small kind="primary" onClick={() => setSigningIn(true)}>
                {notice.action}
              </Button>
            }
          >
            {notice.text}
          </Notice>
        </div>
      )}
      {isSigningIn && <SignInAgainDialog onClose={() => setSigningIn(false)} />}
    </>
  );
}
