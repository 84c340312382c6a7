/*
 * Turns the result of a question about the shop's records into a table block and draws it, with a
 * button to the list page where that makes sense. queryResultBlock does the conversion without
 * rendering anything and is exported, so the same table can be had outside the card.
 */
import type { AnswerBlock } from "../../../cloud/ai/answerBlocks";
import type { ListFilters } from "../../../cloud/ai/assistantActions";
import { groupAmounts } from "../../../core/basics/numbers";
import { PAGE_TITLES, type PageKey } from "../../../core/pageTitles";
import { Button } from "../../../ui/Button";
import { sumValue } from "../../answers/query/figures";
import type { QueryResult } from "../../answers/querySpec";
import { AnswerBlocks } from "../blocks/AnswerBlocks";
import "./cards.css";

interface QueryResultCardProps {
  result: QueryResult;
  /** Opens the list page that shows the same records. */
  onGoAll: (route: PageKey, handoff: ListFilters) => void;
}

export function queryResultBlock(result: QueryResult): AnswerBlock<"table"> {
  const { describe, label, columns, rows, sums, truncated, shown, total } = result;
  // Conditions that fail leave false here, which is filtered out before joining. A result cut to
  // 20 of 135 rows reads 仅显示前 20 条，共 135 条.
  const notes = [
    sums.length > 0 && `合计：${sums.map((sum) => `${sum.label} ${sumValue(sum)}`).join("，")}`,
    truncated && `仅显示前 ${shown} 条，共 ${total} 条`,
  ];
  // In a narrow panel it pushed the amounts out of sight.
  const inOrder = [...columns.filter(({ key }) => key !== "code"), ...columns.filter(({ key }) => key === "code")];
  // Cells are found by column key, so moving the code column to the end needs no change to the
  // rows. An empty note becomes undefined.
  return {
    kind: "table",
    title: describe || label,
    columns: inOrder.map(({ key, label, align }) => ({ key, label, ...(align === "right" && { align }) })),
    rows: rows.map((row) => Object.fromEntries(Object.entries(row).map(([key, text]) => [key, groupAmounts(text)]))),
    note: groupAmounts(notes.filter(Boolean).join("；")) || undefined,
  };
}

/** What a question about the shop's records found. */
export function QueryResultCard({ result, onGoAll }: QueryResultCardProps) {
  const { total, grouped, route, handoff } = result;
  // Nothing found draws nothing, not even an empty table.
  if (!total) return null;
  // Grouped rows get no button, and neither does a result without a handoff, as the list page
  // would have no filters to open with.
  return (
    <div className="query-result">
      <AnswerBlocks blocks={[queryResultBlock(result)]} />
      {!grouped && handoff && (
        <Button kind="quick" small icon="back" onClick={() => onGoAll(route, handoff)}>
          {`去「${PAGE_TITLES[route]}」看全部`}
        </Button>
      )}
    </div>
  );
}
