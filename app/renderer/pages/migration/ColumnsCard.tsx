/*
 * Lets the user correct which sheet column feeds which import field, then starts the trial run.
 * The mapping, the required fields still open and the busy flags come from the migration object,
 * and each choice goes back through its methods, so the card holds no state of its own. Headers
 * and the counts of skipped rows are taken from the table as sheetsFor gives it for the chosen
 * kind. The trial run stays blocked until no required field is missing.
 */
import { IS_LOCAL_EDITION } from "../../core/edition";
import { tellMissingCustomer } from "../../documents/imports/migration/customerTabs";
import { type ImportTable, sheetsFor } from "../../documents/imports/migration/importTable";
import { leftOutHeaders } from "../../documents/imports/migration/unreadMoney";
import { Button } from "../../ui/Button";
import { Card } from "../../ui/Card";
import { Field } from "../../ui/Field";
import { Suggestions } from "./Suggestions";
import type { Migration } from "./useMigration";

interface ColumnsCardProps {
  migration: Migration;
  table: ImportTable;
}

/** Which column of the sheet is what. */
export function ColumnsCard({ migration, table }: ColumnsCardProps) {
  const { wizard, fields, missing, busy, isMapping, isWriting } = migration;
  const { mapping, suggestions } = wizard;
  // Both counts may be absent from the table; the default of 0 then hides the note about skipped
  // rows.
  const { headers, headerRowIndex = 0, skippedSummaryRows = 0 } = sheetsFor(wizard.kind, table);
  const unused = leftOutHeaders(wizard.kind, headers, mapping);
  // Both buttons wait while a mapping or a write is under way. The one that asks the AI is not
  // rendered at all in the local edition.
  const actions = (
    <>
      <Button disabled={isMapping || isWriting} onClick={migration.mapAgain}>
        重新自动识别
      </Button>
      {!IS_LOCAL_EDITION && (
        <Button
          title="只发表头与脱敏样例，不发全量账目"
          disabled={isMapping || isWriting}
          onClick={migration.askForMapping}
        >
          {isMapping ? "AI 认列中..." : "AI 认列"}
        </Button>
      )}
    </>
  );
  // A headerRowIndex of 2 reads as 2 rows skipped and the header in the 3rd. In the select the
  // empty value becomes undefined, while "0" becomes the number 0, the first column. A blank
  // header gets no option, yet the others keep their index in the full header list, so the value
  // still points at the right cell of a row.
  return (
    <Card icon="list" title="2 · 认列" actions={actions}>
      <div className="stack">
        {(headerRowIndex > 0 || skippedSummaryRows > 0) && (
          <p className="note">
            {headerRowIndex > 0 &&
              `已自动跳过前 ${headerRowIndex} 个非空行，表头识别为第 ${headerRowIndex + 1} 个非空行。`}
            {skippedSummaryRows > 0 && `已跳过 ${skippedSummaryRows} 行合计 / 小计。`}
            如识别不对，可在下方逐列改。
          </p>
        )}
        <div className="fields">
          {fields.map(({ key, label, required }) => {
            // Compared with undefined further down, not tested for truth, because column 0 is a
            // valid choice.
            const column = mapping[key];
            return (
              <Field
                key={key}
                label={label}
                className={required && "required"}
                hint={column === undefined ? undefined : `样例：${samplesOf(table, column)}`}
              >
                <select
                  className="input"
                  value={column ?? ""}
                  disabled={isWriting}
                  onChange={({ target }) =>
                    migration.mapColumn(key, target.value === "" ? undefined : Number(target.value))
                  }
                >
                  <option value="">不导入</option>
                  {headers.map(
                    (header, index) =>
                      header && (
                        <option key={index} value={index}>
                          {header}
                        </option>
                      ),
                  )}
                </select>
              </Field>
            );
          })}
        </div>
        {unused.length > 0 && <p className="note">{`不会导入的列：${unused.join("、")}`}</p>}
        {suggestions && <Suggestions migration={migration} {...suggestions} />}
        <div className="row">
          <Button
            kind={wizard.plan ? undefined : "primary"}
            disabled={busy !== "" || missing.length > 0 || isWriting}
            onClick={migration.buildPlan}
          >
            {busy === "planning" ? "正在预演..." : "预演这批数据"}
          </Button>
          {missing.length > 0 && (
            <span className="bad">
              还差必填列：{missing.map(({ label }) => label).join("、")}
              {wizard.kind === "orders" && `。${tellMissingCustomer(table)}`}
            </span>
          )}
        </div>
      </div>
    </Card>
  );
}

/**
 * Looks at the first three rows and leaves out blank cells: "12", "" and " 8 " give "12 / 8". A
 * number 0 stays, as it is turned into text before the filter. If nothing is left, a dash stands
 * in.
 */
const samplesOf = ({ rows }: ImportTable, column: number) =>
  rows
    .slice(0, 3)
    .map((row) => String(row[column] ?? "").trim())
    .filter(Boolean)
    .join(" / ") || "—";
