import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Modal } from "../../../ui/Modal";
import { PRODUCT_COLUMNS, type ProductViewPrefs } from "../productList";

interface ColumnsDialogProps {
  columns: ProductViewPrefs["columns"];
  onChange: (columns: ProductViewPrefs["columns"]) => void;
  onClose: () => void;
}

/** Chooses the columns of the list, on this computer. */
export function ColumnsDialog({ columns, onChange, onClose }: ColumnsDialogProps) {
  const { can } = useApp();
  const mayShow = (column: (typeof PRODUCT_COLUMNS)[number]) => !("needs" in column) || can(column.needs);
  const showAll = () =>
    onChange({ ...columns, ...Object.fromEntries(PRODUCT_COLUMNS.filter(mayShow).map(({ key }) => [key, true])) });
  return (
    <Modal
      title="列设置"
      size="narrow"
      onClose={onClose}
      footer={
        <>
          <Button onClick={showAll}>显示全部</Button>
          <Button kind="primary" onClick={onClose}>
            完成
          </Button>
        </>
      }
    >
      <p className="muted">
        勾选要在列表里显示的列；设置只记在这台电脑上，刷新后仍按它显示。 成本 / 毛利 /
        绩效需要相应权限，无权限的列不能打开。
      </p>
      <div className="column-choice">
        {PRODUCT_COLUMNS.map((column) => {
          const { key, title } = column;
          const isAllowed = mayShow(column);
          return (
            <label key={key} className="check">
              <input
                type="checkbox"
                disabled={!isAllowed}
                checked={isAllowed && columns[key] !== false}
                onChange={(event) => onChange({ ...columns, [key]: event.target.checked })}
              />
              {isAllowed ? title : `${title}（无权限）`}
            </label>
          );
        })}
      </div>
      <p className="muted">「操作」列始终显示。</p>
    </Modal>
  );
}
