import { useState } from "react";
import { SignInAgainDialog } from "./SignInAgainDialog";

/** Keeps an act from whoever passes by an unattended computer: it waits for the login password of the user. */
export function useOwnPassword(reason: string) {
  const [waiting, setWaiting] = useState<() => void>();
  return {
    askFirst: (act: () => void) => setWaiting(() => act),
    question: waiting && (
      <SignInAgainDialog reason={reason} onClose={() => setWaiting(undefined)} onSignedIn={waiting} />
    ),
  };
}
