import { useMemo } from "react";
import { formatPrice } from "../../../core/basics/numbers";
import type { Product } from "../../../core/records/product";
import type { CapKey } from "../../../core/vocabulary";
import { ProductPicker } from "../../../parts/products/ProductPicker";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import type { Column } from "../../../ui/table/DataTable";

interface OrderProductPickerProps {
  onAdd: (product: Product) => void;
  /** The user writes the line by hand instead. */
  onBlankLine: () => void;
  onClose: () => void;
}

export function OrderProductPicker({ onAdd, onBlankLine, onClose }: OrderProductPickerProps) {
  const { can } = useApp();
  const columns = useMemo(
    () =>
      COLUMNS.filter(({ title }) => {
        const cap = NEEDED_RIGHTS[title];
        return !cap || can(cap);
      }),
    [can],
  );
  return (
    <ProductPicker
      title="选择货品 / 经营项目"
      addText="添加"
      doneText="完成选择"
      columns={columns}
      otherWay={<Button onClick={onBlankLine}>手工录入一行</Button>}
      onAdd={onAdd}
      onClose={onClose}
    />
  );
}

const COLUMNS: readonly Column<Product>[] = [
  { title: "货品编号", width: 8, cell: ({ code }) => code },
  {
    title: "货品名称",
    cell: ({ name, spec }) => (
      <>
        {name}
        {spec && spec !== name && <small>{spec}</small>}
      </>
    ),
    tip: ({ name }) => name,
  },
  { title: "分类", width: 8, cell: ({ category }) => category },
  { title: "计量单位", width: 6, cell: ({ unit }) => unit },
  { title: "成本单价", width: 7, kind: "number", cell: ({ cost }) => formatPrice(cost) },
  { title: "显示价格", width: 7, kind: "number", cell: ({ price }) => formatPrice(price) },
  { title: "员工绩效", width: 7, kind: "number", cell: performanceRule },
];

const NEEDED_RIGHTS: Readonly<Record<string, CapKey | undefined>> = {
  成本单价: "viewCost",
  员工绩效: "viewPerformance",
};

function performanceRule({ perfType, perfValue, unit }: Product): string {
  if (perfType === "rate") return `${perfValue}%`;
  return perfType === "fixed" ? `${perfValue}/${unit}` : "-";
}
