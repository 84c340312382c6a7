import { Button } from "../../ui/Button";
import type { Column } from "../../ui/table/DataTable";

interface DeleteButtonProps {
  /** Why nothing can be written now; empty when it can. */
  writeBlock: string;
  onClick: () => void;
}

/** Deletes the record of a row, after a question. */
export const DeleteButton = ({ writeBlock, onClick }: DeleteButtonProps) => (
  <Button className="remove" disabled={writeBlock !== ""} title={writeBlock || undefined} onClick={onClick}>
    删除
  </Button>
);

export interface RowActions<Item> {
  /** Why nothing can be written now; empty when it can. */
  writeBlock: string;
  onEdit: (record: Item) => void;
  /** Absent for whoever may not delete. */
  onDelete?: (record: Item) => void;
}

/** The last column of a list whose records are edited and deleted. A row may hold more than its record. */
export const actionsColumn = <Item, Row = Item>(
  { writeBlock, onEdit, onDelete }: RowActions<Item>,
  recordOf: (row: Row) => Item,
): Column<Row> => ({
  title: "操作",
  width: onDelete ? 7.667 : 5,
  kind: "actions",
  cell: (row) => (
    <>
      <Button onClick={() => onEdit(recordOf(row))}>编辑</Button>
      {onDelete && <DeleteButton writeBlock={writeBlock} onClick={() => onDelete(recordOf(row))} />}
    </>
  ),
});
