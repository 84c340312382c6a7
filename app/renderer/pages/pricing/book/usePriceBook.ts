import { useCallback, useEffect, useRef, useState } from "react";
import {
  activatePriceBookVersion,
  fetchActivePriceBook,
  listPriceBookVersions,
  publishPriceBook,
} from "../../../cloud/serverOperations";
import { isSoundDay, wrongDayText } from "../../../core/basics/dates";
import { messageOf } from "../../../core/basics/texts";
import { draftOfVersion, hasUnpublishedChanges, type PriceBookDraft } from "../../../core/pricing/editPriceBook";
import type { PriceBook, PriceBookVersion } from "../../../core/pricing/priceBook";
import { validatePriceBook } from "../../../core/pricing/validatePriceBook";
import { useApp } from "../../../state/useApp";

/** The book in force, the one that is being edited, and what the service does with both. */
export function usePriceBook() {
  const { toast } = useApp();
  const [active, setActive] = useState<PriceBookVersion>();
  const [versions, setVersions] = useState<readonly PriceBookVersion[]>([]);
  const [draft, setDraft] = useState<PriceBookDraft>();
  const [fault, setFault] = useState("");
  const [work, setWork] = useState<"reading" | "publishing" | "none">("reading");
  const [hasNewer, setHasNewer] = useState(false);
  /** The version that the draft follows, as far as was known when it was sent last: the answer may have been lost. */
  const followed = useRef(0);

  const open = useCallback((version: PriceBookVersion) => {
    followed.current = version.version;
    setActive(version);
    setDraft(draftOfVersion(version));
    setHasNewer(false);
  }, []);

  const read = useCallback(async () => {
    setWork("reading");
    setFault("");
    try {
      const [version, history] = await Promise.all([fetchActivePriceBook(), listPriceBookVersions()]);
      open(version);
      // The first book may have been made after the list was.
      setVersions(history.versions.length > 0 ? history.versions : [version]);
      if (version.created) toast("已按总部模板创建本店价目表", "info");
    } catch (error) {
      setFault(messageOf(error) || "读取价目表失败");
    }
    setWork("none");
  }, [open, toast]);

  useEffect(() => void read(), [read]);

  /** What fails leaves the draft as it is. The answer says whether it went well. */
  const send = async (name: string, request: () => Promise<unknown>): Promise<boolean> => {
    setWork("publishing");
    setFault("");
    try {
      await request();
      return true;
    } catch (error) {
      const message = messageOf(error);
      setFault(message || `${name}失败`);
      toast(`${name}失败：${message}`, "error");
      return false;
    } finally {
      setWork("none");
    }
  };

  return {
    active,
    versions,
    draft,
    fault,
    work,
    hasChanges: active !== undefined && draft !== undefined && hasUnpublishedChanges(active, draft),
    read,
    change: useCallback((change: Partial<PriceBookDraft>) => setDraft((old) => old && { ...old, ...change }), []),
    edit: useCallback(
      (edit: (book: PriceBook) => PriceBook) => setDraft((old) => old && { ...old, book: edit(old.book) }),
      [],
    ),
    revert() {
      if (active) open(active);
      setFault("");
      if (hasNewer) void read();
    },

    /**
     * Makes the draft the next version. When another one has come into force since the draft was begun, `ask` gets that
     * one and nothing is published.
     */
    async publish(ask?: (newer: PriceBookVersion) => void) {
      if (!active || !draft) return;
      const isDated = draft.effectiveFrom === "" || isSoundDay(draft.effectiveFrom);
      const faults = [...(isDated ? [] : [wrongDayText("生效日期")]), ...validatePriceBook(draft.book)];
      if (faults[0]) {
        setFault(faults.join("；"));
        return toast(faults[0], "error");
      }
      const isSent = await send("发布", async () => {
        const current = await fetchActivePriceBook();
        const isOvertaken = current.version !== active.version;
        // Only the answer to an earlier try was lost.
        const isPublished = isOvertaken && !hasUnpublishedChanges(current, draft);
        if (isOvertaken && !isPublished && ask) {
          setHasNewer(true);
          ask(current);
          return;
        }
        if (!isPublished) followed.current = current.version;
        const { name, effectiveFrom, book } = draft;
        const { version } = isPublished ? current : await publishPriceBook({ name, effectiveFrom, data: book });
        toast(`已发布价目表 v${version}`);
        const isShared = version > followed.current + 1;
        if (isShared) toast(`另一台电脑同时发布了 v${version - 1}，现在生效的是 v${version}，请核对`, "error");
        // Should the book not be readable now, it must not be offered for publishing again.
        setActive({ ...active, ...draft, version });
        await read();
      });
      return isSent;
    },

    /** History stays as it is: the chosen version is repeated as the newest one. */
    rollBack: (chosen: PriceBookVersion) =>
      send("回滚", async () => {
        const { version } = await activatePriceBookVersion(chosen.id);
        toast(`已回滚，生成新版本 v${version}`);
        await read();
      }),
  };
}

export type EditedPriceBook = ReturnType<typeof usePriceBook>;
