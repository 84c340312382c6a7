import { useCallback, useEffect, useEffectEvent, useRef, useState } from "react";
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
  /** How many pages of it are shown. */
  pages: number;
}

async function readQueue({ queue, search, pages }: Wanted) {
  const filter = { queue, q: search.trim(), pageSize: PAGE_SIZE };
  const answers = await Promise.all(
    Array.from({ length: pages }, (_, index) =>
      listHarnessApprovals({ ...filter, ...(index > 0 && { page: index + 1 }) }),
    ),
  );
  const found = answers.flatMap((answer) => answer?.items ?? []);
  // One that was decided between two answers moves the others up.
  const items = [...new Map(found.map((item) => [item.id, item])).values()];
  return { items, total: answers[0]?.total ?? items.length };
}

/** One of the owner's queues as the service has it. */
export function useApprovals() {
  const { toast, lastSyncOkAt } = useApp();
  const [wanted, setWanted] = useState<Wanted>({ queue: "dual", search: "", pages: 1 });
  const [found, setFound] = useState<{ items: readonly HarnessApproval[]; total: number }>({ items: [], total: 0 });
  const [isLoading, setLoading] = useState(true);
  // What was asked for before another tab was chosen must not stand under it.
  const newest = useRef(0);

  const load = useCallback(
    async (asked: Wanted, isUnasked = false) => {
      newest.current++;
      const request = newest.current;
      if (!isUnasked) setLoading(true);
      try {
        const answer = await readQueue(asked);
        if (request === newest.current) setFound(answer);
      } catch (failure) {
        if (request === newest.current && !isUnasked) toast(`加载审批队列失败：${messageOf(failure)}`, "error");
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

  // Requests and answers are noted in the shop's log, whose arrival ends a sync.
  const loadAgain = useEffectEvent(() => {
    if (!isLoading) load(wanted, true);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: after each.
  useEffect(() => loadAgain(), [lastSyncOkAt]);

  return {
    ...wanted,
    ...found,
    isLoading,
    chooseQueue: (queue: Queue) => {
      if (queue === wanted.queue) return;
      setFound({ items: [], total: 0 });
      setWanted({ ...wanted, queue, pages: 1 });
    },
    /** Asks anew for the same search too: somebody else may have decided meanwhile. */
    searchFor: (search: string) => setWanted({ ...wanted, search, pages: 1 }),
    showMore: () => setWanted({ ...wanted, pages: wanted.pages + 1 }),
    reload: () => setWanted({ ...wanted }),
  };
}
