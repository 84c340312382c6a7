import { useEffect, useEffectEvent } from "react";
import { type EditEntity, type EditHandoff, subscribeEditHandoff, takeEditHandoff } from "./handoffs";

/**
 * Opens the records that the assistant has changed values for, one that waits already included. While the editor is busy
 * (something is typed in it) they go on waiting. `open` answers whether it took the record.
 */
export function useEditHandoff<Entity extends EditEntity>(
  entity: Entity,
  isBusy: boolean,
  open: (handoff: EditHandoff<Entity>) => boolean,
): void {
  const receive = useEffectEvent((handoff: EditHandoff<Entity>) => !isBusy && open(handoff));
  useEffect(() => subscribeEditHandoff(entity, (handoff) => receive(handoff)), [entity]);
  useEffect(() => {
    if (!isBusy) takeEditHandoff(entity, (handoff) => receive(handoff));
  }, [entity, isBusy]);
}
