import { useEffect, useEffectEvent } from "react";
import { useApp } from "../state/useApp";

/** Closes what the user had open when the right to it is taken away, and says so: it would look like a crash. */
export function useEndWithRight(isAllowed: boolean, onEnd: () => void, isOpen = true): void {
  const { toast } = useApp();
  const end = useEffectEvent(() => {
    onEnd();
    if (isOpen) toast("当前账号没有这项权限了，窗口已关闭；需要时请联系店长开通", "info");
  });
  useEffect(() => {
    if (!isAllowed) end();
  }, [isAllowed]);
}
