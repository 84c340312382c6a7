/*
 * Draws a card for trying the product picker by hand: buttons swap the product list, and three
 * name fields each open the picker for their own row. The fields share one `useProductQuickPick`,
 * keyed by row index, and its one panel is drawn below them. A picked product comes back through
 * `onPick` and is written by the same `setName` that typing uses.
 */
import { useState } from "react";
import { buildCatalogProducts } from "../../core/catalog";
import type { Product } from "../../core/records/product";
import { PanelToggle } from "../../ui/AnchoredPanel";
import { Button } from "../../ui/Button";
import { Card } from "../../ui/Card";
import { useProductQuickPick } from "./productQuickPick";

export const title = "货品快速选择";

const CATALOG = buildCatalogProducts();
/** A large shop's list: the catalog six times, each with codes and categories of its own. */
const LARGE_LIST = Array.from({ length: 6 }, (_, copy) =>
  CATALOG.map((product): Product => {
    // The first copy stays as it is. The second gets " 2" and the last " 6", so ids do not repeat
    // between copies.
    const mark = copy === 0 ? "" : ` ${copy + 1}`;
    return { ...product, id: product.id + mark, code: product.code + mark, category: product.category + mark };
  }),
).flat();
const LISTS = { 价目表: CATALOG, 大量货品: LARGE_LIST, 没有货品: [] };

const CATEGORY_ORDER = ["工程图纸", "写真喷绘"];

export function Section() {
  const [list, setList] = useState<keyof typeof LISTS>("价目表");
  const [names, setNames] = useState(["", "", ""]);
  const setName = (row: number, name: string) => setNames(names.map((old, index) => (index === row ? name : old)));
  const quickPick = useProductQuickPick<number>({
    products: LISTS[list],
    categoryOrder: CATEGORY_ORDER,
    onPick: (row, product) => setName(row, product.name),
    rowExists: (row) => row < names.length,
    // Row 0 has no category, row 1 has one that `CATEGORY_ORDER` does not list, and row 2 has text
    // saying there is no such group.
    categoryOf: (row) => ["", "文本装订", "没有这个分组"][row] ?? "",
  });
  return (
    <Card>
      <div className="stack">
        <div className="row">
          {Object.keys(LISTS).map((name) => (
            <Button key={name} small onClick={() => setList(name as keyof typeof LISTS)}>
              {name}
            </Button>
          ))}
        </div>
        <div className="form-grid">
          {names.map((name, row) => (
            <div className="input-group" key={row}>
              <input
                className="input"
                aria-label={`经营项目 ${row + 1}`}
                value={name}
                onChange={(event) => setName(row, event.target.value)}
              />
              <PanelToggle
                label="按货品组快速选择"
                open={quickPick.isOpen(row)}
                onToggle={(field) => quickPick.toggle(row, field)}
              />
            </div>
          ))}
        </div>
      </div>
      {quickPick.panel}
    </Card>
  );
}
