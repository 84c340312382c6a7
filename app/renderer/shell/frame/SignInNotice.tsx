import { type ReactNode, useState } from "react";
import { SignInAgainDialog } from "../../pages/signIn/SignInAgainDialog";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { Notice } from "../../ui/Notice";
import { describeSignIn } from "./syncStatus";

/** Stays until somebody signs in again: without that, nothing that is changed here reaches the shop. */
export function SignInNotice({ online }: { online: boolean }): ReactNode {
  const { offline, signInEnded, pendingCount } = useApp();
  const [isSigningIn, setSigningIn] = useState(false);
  const notice = describeSignIn({ signInEnded, isBackOnline: offline && online, pendingCount });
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
