import type { ListFilters } from "../../cloud/ai/assistantActions";
import { datePart } from "../../core/basics/dates";
import type { AuditEntry } from "../../core/records/audit";
import type { EntityRecord } from "../../core/syncEntities";
import type { AuditEntity } from "../../core/vocabulary";
import type { ListedEntity } from "../../state/appState";

/** The record as it is now, if there still is one. */
export type FindRecord = <Entity extends ListedEntity>(entity: Entity, id: string) => EntityRecord<Entity> | undefined;

type Place = (find: FindRecord, id: string) => ListFilters | undefined;

const place =
  <Entity extends ListedEntity>(entity: Entity, filtersOf: (record: EntityRecord<Entity>) => ListFilters): Place =>
  (find, id) => {
    const record = find(entity, id);
    return record && filtersOf(record);
  };

/** Lists go by the day of business or by that of the entry. */
function daysOf(day: string, createdAt: string): ListFilters {
  const [from, to] = [datePart(day), datePart(createdAt) || datePart(day)].sort();
  return { from, to };
}

const PLACES: Partial<Record<AuditEntity, Place>> = {
  order: place("orders", ({ code, businessDate, createdAt }) => ({ search: code, ...daysOf(businessDate, createdAt) })),
  purchase: place("purchases", ({ code, date }) => ({ search: code, from: date, to: date })),
  expense: place("expenses", ({ code, date }) => ({ search: code, from: date, to: date })),
  income: place("incomes", ({ code, date }) => ({ search: code, from: date, to: date })),
  quote: place("quotes", ({ code }) => ({ search: code })),
  product: place("products", ({ name, category }) => ({ search: name, category })),
  supplier: place("suppliers", ({ name }) => ({ search: name })),
  customer: place("customers", ({ name }) => ({ search: name })),
  prepay: place("prepays", ({ customerName }) => ({ search: customerName })),
};

/**
 * With which filters the page of an entry's record shows that record: nothing when it is gone, none where the page shows
 * all of its few records.
 */
export function findPlace({ entity, entityId }: AuditEntry, find: FindRecord): ListFilters | undefined {
  const findFilters = PLACES[entity];
  return findFilters ? findFilters(find, entityId) : {};
}
