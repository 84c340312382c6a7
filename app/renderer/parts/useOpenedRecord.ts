import { useState } from "react";
import type { EntityRecord } from "../core/syncEntities";
import type { ListedEntity } from "../state/appState";
import { useApp } from "../state/useApp";

/**
 * The record as it was when its editor or dialog opened, to be handed in as `base`: nothing is then saved over a change
 * that the user has not seen. After a refused save it is read again.
 */
export function useOpenedRecord<Entity extends ListedEntity>(
  entity: Entity,
  opened: EntityRecord<Entity>,
): [record: EntityRecord<Entity>, reread: () => void] {
  const { latest } = useApp();
  const [record, setRecord] = useState(opened);
  return [record, () => setRecord(latest(entity, opened.id) ?? record)];
}
