import { memo } from "react";
import { addProcess, deleteProcess } from "../../../core/pricing/editPriceBook";
import type { PriceProcess } from "../../../core/pricing/priceBook";
import { centsToYuanText, processUnitLabel } from "../../../core/pricing/priceTexts";
import { Button } from "../../../ui/Button";
import { type Column, DataTable } from "../../../ui/table/DataTable";
import {
  actionsColumn,
  DeleteEntryDialog,
  lossColumn,
  type PartProps,
  replaceEntry,
  switchColumn,
  useChosenEntry,
} from "./bookParts";
import { PriceProcessDialog } from "./PriceProcessDialog";

const COLUMNS: readonly Column<PriceProcess>[] = [
  { title: "工艺", cell: ({ name }) => <b>{name}</b>, tip: ({ name }) => name },
  { title: "计价单位", width: 12, cell: ({ unit }) => processUnitLabel(unit) },
  { title: "单价", kind: "number", width: 8, cell: ({ priceCents }) => centsToYuanText(priceCents) },
  { title: "起步价", kind: "number", width: 8, cell: ({ minChargeCents }) => centsToYuanText(minChargeCents) },
  lossColumn,
];

/** What can be done to a job beyond making it: lamination, eyelets, binding. */
export const ProcessesPart = memo(function ProcessesPart({ book, edit }: PartProps) {
  const chosen = useChosenEntry(book.processes);
  const { edited, deleted, release } = chosen;
  const save = (process: PriceProcess) => edit((old) => ({ ...old, processes: replaceEntry(old.processes, process) }));
  const add = () => {
    const longer = addProcess(book);
    edit(() => longer);
    chosen.onEdit(longer.processes[longer.processes.length - 1] as PriceProcess);
  };

  return (
    <>
      <div className="table-wrap">
        <DataTable
          oneLine
          columns={[switchColumn(save), ...COLUMNS, actionsColumn(chosen)]}
          rows={book.processes}
          rowClass={({ active }) => (active ? undefined : "off")}
          empty={{ icon: "layers", text: "还没有工艺" }}
        />
      </div>
      <div className="sheet-foot">
        <Button kind="ghost" small icon="plus" onClick={add}>
          新增工艺
        </Button>
      </div>
      {edited && (
        <PriceProcessDialog
          process={edited}
          onClose={release}
          onSave={(process) => {
            save(process);
            release();
          }}
        />
      )}
      {deleted && (
        <DeleteEntryDialog
          title="删除工艺"
          name={deleted.name}
          note="用到它的规则会一起去掉这项工艺，发布后才会生效。"
          onClose={release}
          onDelete={() =>
            edit((old) =>
              deleteProcess(
                old,
                old.processes.findIndex(({ id }) => id === deleted.id),
              ),
            )
          }
        />
      )}
    </>
  );
});
