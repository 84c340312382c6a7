import { useEffect, useState } from "react";
import { listHarnessApprovals } from "../../cloud/ai/harness";
import { useApprovalMode } from "../../pages/approvals/useApprovals";
import { useApp } from "../../state/useApp";

const ASK_EVERY_MS = 10 * 60_000;

/** How many drafts wait for the owner, behind the page's entry in the menu: staff cannot go on without an answer. */
export function ApprovalCount() {
  const { lastSyncOkAt } = useApp();
  // Approvals may be switched on while the window is open.
  const mode = useApprovalMode(Math.floor(lastSyncOkAt / ASK_EVERY_MS));
  const [count, setCount] = useState(0);
  // Requests and answers are noted in the shop's log, whose arrival ends a sync.
  // biome-ignore lint/correctness/useExhaustiveDependencies: after each.
  useEffect(() => {
    if (mode !== "on") return;
    let isShown = true;
    listHarnessApprovals({ queue: "dual", pageSize: 1 }).then(
      (answer) => isShown && setCount(answer?.total ?? 0),
      () => {},
    );
    return () => {
      isShown = false;
    };
  }, [mode, lastSyncOkAt]);
  return count > 0 && <b className="num">{count}</b>;
}
