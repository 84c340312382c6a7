import { useState } from "react";
import { askAiImportRows } from "../../cloud/ai/aiOperations";
import { getDeviceTag } from "../../cloud/session";
import { todayDate } from "../../core/basics/dates";
import type { ImportKind } from "../../core/vocabulary";
import { fieldsForService } from "../../documents/imports/migration/samples";
import { useApp } from "../../state/useApp";
import { useRun } from "./useRun";
import { reasonOfService, tableOfAnswer } from "./wizard";

/** Takes over the rows that were found in a document. */
export type TakeTable = (found: NonNullable<ReturnType<typeof tableOfAnswer>>) => void;

/** Lets the service find the rows in a text. Its answer counts only while the document is shown. */
export function useExtraction(kind: ImportKind, onTable: TakeTable) {
  const { toast } = useApp();
  const [isExtracting, setExtracting] = useState(false);
  const run = useRun();

  const extract = async ({ text, label, doubt = "" }: { text: string; label: string; doubt?: string }) => {
    const signal = run.begin();
    setExtracting(true);
    try {
      const question = { kind, text, fields: fieldsForService(kind), today: todayDate(), deviceTag: getDeviceTag() };
      const answer = await askAiImportRows(question, { signal });
      if (signal.aborted) return;
      const found = tableOfAnswer(kind, answer, label);
      if (!found) return toast("没有识别出明细行。可以换一页/换一张更清晰的照片，或改用 Excel 导入", "error");
      const source = answer.source === "cache" ? "（来自服务端缓存）" : "";
      toast(`识别出 ${found.table.rows.length} 行${source}；请核对认列与预演`);
      if (doubt) toast(doubt, "error");
      onTable(found);
    } catch (error) {
      if (!signal.aborted) toast(`识别失败：${reasonOfService(error)}。可改用 Excel 导入`, "error");
    } finally {
      if (!signal.aborted) setExtracting(false);
    }
  };
  return { isExtracting, extract };
}
