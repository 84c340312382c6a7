import { useCallback, useEffect, useRef, useState } from "react";
import { listStaffDevices, type StaffDevice } from "../../../cloud/serverOperations";
import { messageOf } from "../../../core/basics/texts";
import { useApp } from "../../../state/useApp";

const POLL_MS = 15_000;

/**
 * The devices on which staff have signed in or want to, asked for again and again while they are shown; absent until the
 * service has told them.
 */
export function useStaffDevices() {
  const { online } = useApp();
  const [devices, setDevices] = useState<readonly StaffDevice[]>();
  const [error, setError] = useState("");
  // An answer that was on its way while a device was let in would put the old state back: only the newest request counts.
  const newest = useRef(0);

  const load = useCallback(async () => {
    newest.current++;
    const request = newest.current;
    try {
      const answer = await listStaffDevices();
      if (request !== newest.current) return;
      setDevices(answer.devices);
      setError("");
    } catch (failure) {
      if (request === newest.current) setError(messageOf(failure) || "读取登录设备失败");
    }
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: what was let in while the line was down shows once it is back.
  useEffect(() => {
    load();
    const timer = setInterval(load, POLL_MS);
    return () => {
      clearInterval(timer);
      newest.current++;
    };
  }, [load, online]);

  return { devices, error, load };
}
