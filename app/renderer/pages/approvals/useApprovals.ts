import { useCallback, useEffect, useRef, useState } from "react";
import { type HarnessApproval, harnessStatus, listHarnessApprovals } from "../../cloud/ai/harness";
import { messageOf } from "../../core/basics/texts";
import { useApp } from "../../state/useApp";
import type { Queue } from "./approvalTexts";

const PAGE_SIZE = 50;

/** Whether drafts need an approval in this shop; empty until the service has said so. Another `when` asks anew. */
export function useApprovalMode(when = 0): string {
  const [mode, setMode] = useState("");
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above.
  useEffect(() => {
    harnessStatus().then(
      (status) => setMode(status?.capabilities?.approvals?.mode || "off"),
      () => setMode((known) => known || "off"),
    );
  }, [when]);
  return mode;
}

interface Wanted {
  queue: Queue;
  search: string;
}

/** One of the owner's queues as the service has it. */
export function useApprovals() {
  const { toast } = useApp();
  const [wanted, setWanted] = useState<Wanted>({ queue: "dual", search: "" });
  const [found, setFound] = useState<{ items: readonly HarnessApproval[]; total: number }>({ items: [], total: 0 });
  const [isLoading, setLoading] = useState(true);
  // What was asked for before another tab was chosen must not stand under it.
  const newest = useRef(0);

  const load = useCallback(
    async ({ queue, search }: Wanted) => {
      newest.current++;
      const request = newest.current;
      setLoading(true);
      try {
        const answer = await listHarnessApprovals({ queue, q: search.trim(), pageSize: PAGE_SIZE });
        if (request !== newest.current) return;
        const items = answer?.items ?? [];
        setFound({ items, total: answer?.total ?? items.length });
      } catch (failure) {
        if (request === newest.current) toast(`加载审批队列失败：${messageOf(failure)}`, "error");
      }
      if (request === newest.current) setLoading(false);
    },
    [toast],
  );

  useEffect(() => {
    load(wanted);
    return () => {
      newest.current++;
    };
  }, [load, wanted]);

  return {
    ...wanted,
    ...found,
    isLoading,
    chooseQueue: (queue: Queue) => {
      if (queue === wanted.queue) return;
      setFound({ items: [], total: 0 });
      setWanted({ ...wanted, queue });
    },
    /** Asks anew for the same search too: somebody else may have decided meanwhile. */
    searchFor: (search: string) => setWanted({ ...wanted, search }),
    reload: () => setWanted({ ...wanted }),
  };
}
