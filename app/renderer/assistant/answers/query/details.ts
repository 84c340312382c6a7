import type { Asker, QueryData } from "../askOptions";
import type { QueryEntity, QueryResult, QuerySpec } from "../querySpec";
import { type CheckedQuery, runCheckedQuery } from "./checkedQuery";
import { queryField } from "./entities";

// What a record holds beside its line in a list. Whoever asks about one order wants to hear what the ticket says.

const DETAILS: Readonly<Partial<Record<QueryEntity, string>>> = {
  order: "code goods rate netReceivedAmount unpaidAmount payMethod invoiceStatus deliverAt operatorName remark",
  quote: "goods validUntil status operatorName remark",
  purchase: "goods paidAmount unpaidAmount payMethod operatorName remark",
};

const MOST_DETAILED = 3;

/** The records in full, as far as the one who asks may read them; nothing for a longer list. */
export function detailsOf(
  { result, spec }: { result: QueryResult; spec: QuerySpec },
  data: QueryData,
  asker: Asker,
): string[] {
  const fields = (DETAILS[spec.entity] ?? "").split(" ").flatMap((key) => queryField(spec.entity, key) ?? []);
  if (result.total > MOST_DETAILED || result.grouped || fields.length === 0) return [];
  const show = fields.filter(({ needs }) => !needs || asker.can(needs)).map(({ key }) => key);
  const found: CheckedQuery | null = runCheckedQuery({ ...spec, show }, data, asker);
  if (!found || "refusal" in found) return [];
  return found.result.rows.map((row) =>
    fields.flatMap(({ key, label }) => (row[key] && row[key] !== "0.00" ? `${label} ${row[key]}` : [])).join("；"),
  );
}
