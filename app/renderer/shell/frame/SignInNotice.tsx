import { type ReactNode, useState } from "react";
import { SignInAgainDialog } from "../../parts/SignInAgainDialog";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { Notice } from "../../ui/Notice";
import { describeSignIn } from "./syncStatus";

interface SignInNoticeProps {
  isReached: boolean;
  leaveFor: (action: () => void) => void;
}

/** Asks for a new sign-in: without one, nothing that is changed here reaches the shop. */
export function SignInNotice({ isReached, leaveFor }: SignInNoticeProps): ReactNode {
  const { offline, signInEnded, pendingCount, logout } = useApp();
  const [isSigningIn, setSigningIn] = useState(false);
  if (signInEnded) return <SignInAgainDialog onSignOut={() => leaveFor(logout)} onClose={() => {}} />;

  const notice = offline && isReached && describeSignIn(pendingCount);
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
                登录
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
