import { useEffect, useEffectEvent } from "react";
import { forgetDraftHandoffs } from "../../cloud/ai/draftHandoffs";
import type { DraftKind } from "../../core/pageTitles";
import { useApp } from "../../state/useApp";

/**
 * A form may hold a draft of the assistant that the owner has approved. Once it is emptied (`isEmpty`) or left, no other
 * record may be saved as that draft.
 */
export function useDraftEnd(kind: DraftKind, isEmpty: boolean): void {
  const { currentUser, shopId } = useApp();
  const forget = useEffectEvent(() => forgetDraftHandoffs({ shopId, userId: currentUser?.id ?? "" }, kind));
  useEffect(() => {
    if (isEmpty) forget();
  }, [isEmpty]);
  useEffect(() => () => forget(), []);
}
