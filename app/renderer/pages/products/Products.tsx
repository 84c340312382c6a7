/*
 * Puts the product list, its figures and its dialogs on one page. The list state comes from
 * `useProductList` and the editor state from `useProductEditor`; the page itself keeps just the
 * dialog that is open. A row action ends in the editor, in a direct save of the flipped status, or
 * in the delete dialog. A chosen file is parsed first and then opens the import dialog, which does
 * the writing. The assistant is told of the same state that the user sees.
 */
import { useCallback, useMemo, useState } from "react";
import type { Product } from "../../core/records/product";
import { type ProductRow, parseProductImport } from "../../documents/imports/productSheet";
import type { SheetImport } from "../../documents/imports/sheetImport";
import { useSaving } from "../../parts/useSaving";
import { failureText, RefusedChange } from "../../state/refusedChange";
import { useApp } from "../../state/useApp";
import { Figure, Figures } from "../../ui/Figure";
import { SensitiveValue } from "../../ui/SensitiveValue";
import { DeleteProductDialog } from "./DeleteProductDialog";
import { ProductEditor } from "./editor/ProductEditor";
import { useProductEditor } from "./editor/useProductEditor";
import { ImportDialog } from "./ImportDialog";
import { ColumnsDialog } from "./list/ColumnsDialog";
import { ProductTable } from "./list/ProductTable";
import { ProductTools } from "./list/ProductTools";
import type { RowAction } from "./list/productColumns";
import { CategoryUnitManager } from "./names/CategoryUnitManager";
import { averageMarginRate } from "./productForm";
import "./products.css";
import { ALL_CATEGORIES } from "./productList";
import { useAssistantView } from "./useAssistantView";
import { useProductList } from "./useProductList";

/**
 * One value holds the dialog, so two of these can't be open together, and the product or parsed
 * file can't be missing for a kind that needs it. The editor has a state of its own.
 */
type OpenDialog =
  | { kind: "names" | "columns" }
  | { kind: "delete"; product: Product }
  | { kind: "import"; parsed: SheetImport<ProductRow> };

/** What the shop sells and keeps in stock, with cost, price and commission. */
export function Products() {
  const { products, can } = useApp();
  const list = useProductList();
  const editing = useProductEditor();
  const { editor, open } = editing;
  const [dialog, setDialog] = useState<OpenDialog | null>(null);
  const closeDialog = () => setDialog(null);
  const { isReading, read } = useProductFile((parsed) => setDialog({ kind: "import", parsed }));
  const toggle = useToggle();

  // The callback keeps its identity while `open` and `toggle` keep theirs, so the table gets a new
  // one only when one of them changes.
  const act = useCallback(
    (action: RowAction, product: Product) => {
      // The first argument fills the form, the second is the stored record that the save will
      // refer to; without the second the editor would treat the product as new.
      if (action === "edit") open(product, product);
      else if (action === "toggle") toggle(product);
      else setDialog({ kind: "delete", product });
    },
    [open, toggle],
  );

  const active = useMemo(() => products.filter((product) => product.active).length, [products]);
  const margin = useMemo(() => averageMarginRate(products), [products]);
  // A kind that matches neither name makes the `modal` chain false, and the last step turns that
  // into undefined. The delete dialog is reported through `deleted` instead.
  useAssistantView({
    list,
    figures: {
      count: products.length,
      active,
      categoryCount: list.categories.length,
      canCost: can("viewCost") && can("viewProfit"),
      avgMargin: margin,
    },
    edited: editor?.form,
    deleted: dialog?.kind === "delete" ? dialog.product : undefined,
    modal:
      (dialog?.kind === "names" && "product-manage") || (dialog?.kind === "import" && "product-import") || undefined,
  });

  return (
    <div className="page fill products">
      <Figures label="货品汇总">
        <Figure label="货品总数" value={products.length} hint={`启用中 ${active} 项`} />
        {can("viewProfit") && (
          <Figure
            label="平均毛利率"
            value={<SensitiveValue value={margin} kind="percent" digits={1} />}
            hint="按显示价格与成本计算"
          />
        )}
        <Figure label="货品分类" value={list.categories.length} hint="可在表单中直接输入新分类" />
      </Figures>
      <section className="card list">
        <ProductTools
          list={list}
          isReading={isReading}
          onFile={read}
          onNames={() => setDialog({ kind: "names" })}
          onColumns={() => setDialog({ kind: "columns" })}
          onNew={() => editing.openNew(list.view.category === ALL_CATEGORIES ? undefined : list.view.category)}
        />
        <ProductTable list={list} onAction={act} />
      </section>
      {dialog?.kind === "names" && <CategoryUnitManager onClose={closeDialog} />}
      {dialog?.kind === "columns" && (
        <ColumnsDialog
          columns={list.view.columns}
          onChange={(columns) => list.change({ columns })}
          onClose={closeDialog}
        />
      )}
      {dialog?.kind === "delete" && <DeleteProductDialog product={dialog.product} onClose={closeDialog} />}
      {dialog?.kind === "import" && <ImportDialog parsed={dialog.parsed} onClose={closeDialog} />}
      {editor && <ProductEditor key={editor.opening} editor={editor} />}
    </div>
  );
}

/** Reads a price list; nothing is written. */
function useProductFile(onRead: (parsed: SheetImport<ProductRow>) => void) {
  // The saving hook serves for reading here. `onRead` runs after the parse within the same task,
  // so a file that can't be parsed opens no dialog.
  const { isSaving: isReading, save } = useSaving();
  const read = (file: File) =>
    save(
      async () => onRead(await parseProductImport(file)),
      (message) => `读取文件失败：${message}`,
    );
  return { isReading, read };
}

/** Offers a product in new orders, or no longer. */
function useToggle() {
  const { saveProduct, toast } = useApp();
  return useCallback(
    async (product: Product) => {
      const active = !product.active;
      try {
        // The product as the page showed it goes along as the second argument, the same place in
        // which the editor passes its stored record.
        await saveProduct({ ...product, active }, product);
        toast(`已${active ? "启用" : "停用"}「${product.name}」`);
      } catch (error) {
        // A refused change gets no toast from here, other failures do. `act` doesn't await the
        // toggle, so an error that left this function would be an unhandled rejection.
        if (!(error instanceof RefusedChange)) toast(failureText(error), "error");
      }
    },
    [saveProduct, toast],
  );
}
