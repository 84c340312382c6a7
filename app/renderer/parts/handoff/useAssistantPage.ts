import type { PageKey } from "../../core/pageTitles";
import { useApp } from "../../state/useApp";
import { type ContextEntity, type ContextEnvironment, pickContextCaps, snapshotEnvironment } from "./contextParts";
import type { SnapshotInput } from "./pageSnapshot";
import { usePageContext } from "./usePageContext";
import { usePageSnapshot } from "./usePageSnapshot";

interface AssistantView extends Omit<SnapshotInput, keyof ContextEnvironment | "selection"> {
  /** The record that "这张单" or "刚才那个客户" means. */
  entity?: ContextEntity;
}

/** Tells the assistant what the page shows and what can be done there, for as long as it is shown. */
export function useAssistantPage(page: PageKey, { entity, ...view }: AssistantView): void {
  const { can } = useApp();
  const { filters, search, openModal, draft, files, visibleKpi } = view;
  usePageContext(page, {
    entity,
    filters,
    search,
    openModal: openModal?.kind,
    draft: draft && { kind: draft.kind, dirty: draft.dirty, missing: draft.missing && [...draft.missing] },
    files,
    visibleKpi,
  });
  usePageSnapshot(page, {
    ...view,
    ...snapshotEnvironment(pickContextCaps(can)),
    selection: entity && { mode: "single", items: [entity] },
  });
}
