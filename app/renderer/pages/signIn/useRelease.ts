import { useState } from "react";
import { getReleaseState } from "../../cloud/release";
import { useApp } from "../../state/useApp";

/** What the last check for a newer version found; nothing before the first one and in the local editions. */
export function useRelease() {
  const { release, releaseAt } = useApp();
  return release && { release, ...getReleaseState(release, releaseAt) };
}

/** Asks the service again, past every cache. */
export function useRecheck() {
  const { releaseRefresh } = useApp();
  const [isChecking, setChecking] = useState(false);
  const recheck = async () => {
    setChecking(true);
    await releaseRefresh(true);
    setChecking(false);
  };
  return { isChecking, recheck };
}
