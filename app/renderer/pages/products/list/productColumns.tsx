import { formatQty, roundQty } from "../../../core/basics/numbers";
import { STOCK_NOTE } from "../../../core/products";
import type { Product } from "../../../core/records/product";
import { DeleteButton } from "../../../parts/list/rowActions";
import { Button } from "../../../ui/Button";
import { DocumentCode } from "../../../ui/DocumentCode";
import { onFirstPress } from "../../../ui/firstPress";
import { SensitiveValue } from "../../../ui/SensitiveValue";
import { ActiveTag, Tag } from "../../../ui/Tag";
import type { Column } from "../../../ui/table/DataTable";
import { marginOf, performanceText } from "../productForm";
import type { PRODUCT_COLUMNS, ProductColumn } from "../productList";

export type RowAction = "edit" | "toggle" | "delete";

export interface ProductRights {
  mayDelete: boolean;
  /** Why nothing can be written now; empty when it can. */
  writeBlock: string;
}

type OnRowAction = (action: RowAction, product: Product) => void;

const CELLS: Record<ProductColumn, Omit<Column<Product>, "title">> = {
  code: {
    width: 8.667,
    spareIn: "narrowest",
    tip: ({ code }) => code,
    cell: ({ code }) => <DocumentCode code={code} oneLine />,
  },
  name: {
    tip: ({ name }) => name,
    cell: ({ name, builtin }) => (
      <>
        {name} {builtin && <Tag quiet>默认</Tag>}
      </>
    ),
  },
  category: { width: 6.833, spareIn: "narrow", cell: ({ category }) => category },
  spec: { width: 9, tip: ({ spec }) => spec, cell: ({ spec }) => spec || "-" },
  unit: { width: 7.167, cell: ({ unit }) => unit },
  cost: { width: 5.833, kind: "number", cell: ({ cost }) => formatQty(cost) },
  price: { width: 6, kind: "number", cell: ({ price }) => formatQty(price) },
  profit: {
    width: 5,
    spareIn: "narrow",
    kind: "number",
    cell: (product) => <SensitiveValue isListed value={marginOf(product)} />,
  },
  perf: { width: 6.667, spareIn: "narrow", cell: performanceText },
  stock: { width: 4.667, kind: "number", tip: () => STOCK_NOTE, cell: ({ stock }) => roundQty(stock) },
  status: {
    width: 5,
    spareIn: "narrowest",
    cell: ({ active }) => <ActiveTag active={active} />,
  },
};

export const productColumns = (
  shown: readonly (typeof PRODUCT_COLUMNS)[number][],
  { mayDelete, writeBlock }: ProductRights,
  onAction: OnRowAction,
): Column<Product>[] => [
  ...shown.map(({ key, title }) => ({ title, ...CELLS[key] })),
  {
    title: "操作",
    width: mayDelete ? 10.667 : 7.667,
    kind: "actions",
    cell: (product) => (
      <>
        <Button onClick={() => onAction("edit", product)}>编辑</Button>
        <Button
          disabled={writeBlock !== ""}
          title={writeBlock || undefined}
          onClick={onFirstPress(() => onAction("toggle", product))}
        >
          {product.active ? "停用" : "启用"}
        </Button>
        {mayDelete && !product.builtin && (
          <DeleteButton writeBlock={writeBlock} onClick={() => onAction("delete", product)} />
        )}
      </>
    ),
  },
];
