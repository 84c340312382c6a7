import { nowDateTime, todayDate } from "../../../core/basics/dates";
import { newId } from "../../../core/basics/ids";
import { quoteValidUntil } from "../../../core/quoteMath";
import type { Quote } from "../../../core/records/quote";

/** The quote once more, as a draft of today. One that has run out meanwhile is valid anew. */
export function copyOfQuote(source: Quote, code: string): Quote {
  const { version: _, ...content } = source;
  const now = nowDateTime();
  const date = todayDate();
  const hasRunOut = source.validUntil !== "" && source.validUntil < date;
  return {
    ...content,
    id: newId("qte"),
    code,
    title: `${source.title || "报价单"}（副本）`,
    date,
    validUntil: hasRunOut ? quoteValidUntil(date) : source.validUntil,
    items: source.items.map((item) => ({ ...item, id: newId("qi") })),
    status: "draft",
    createdAt: now,
    updatedAt: now,
    exportCount: 0,
    exportedAt: "",
  };
}
