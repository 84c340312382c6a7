import { useMemo } from "react";
import { formatPrice } from "../../../core/basics/numbers";
import type { Product } from "../../../core/records/product";
import { ProductPicker } from "../../../parts/products/ProductPicker";
import { useApp } from "../../../state/useApp";
import type { Column } from "../../../ui/table/DataTable";

interface QuoteProductPickerProps {
  onAdd: (product: Product) => void;
  onClose: () => void;
}

export function QuoteProductPicker({ onAdd, onClose }: QuoteProductPickerProps) {
  const { can } = useApp();
  const showsCost = can("viewCost");
  const columns = useMemo(() => columnsOf(showsCost), [showsCost]);
  return (
    <ProductPicker
      title="从货品库带入报价项目"
      addText="带入"
      doneText="完成"
      columns={columns}
      onAdd={onAdd}
      onClose={onClose}
    />
  );
}

const columnsOf = (showsCost: boolean): Column<Product>[] => [
  {
    title: "货品名称",
    tip: ({ name, spec }) => [name, spec].filter(Boolean).join("\n"),
    cell: ({ name, spec }) => (
      <>
        {name}
        <small>{spec !== name && spec}</small>
      </>
    ),
  },
  { title: "分类", width: 10, cell: ({ category }) => category },
  { title: "单位", width: 6, cell: ({ unit }) => unit },
  ...(showsCost
    ? [{ title: "成本单价", width: 8, kind: "number", cell: ({ cost }) => formatPrice(cost) } satisfies Column<Product>]
    : []),
  { title: "显示价格", width: 8, kind: "number", cell: ({ price }) => formatPrice(price) },
];
