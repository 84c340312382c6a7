import { buildProductKpis } from "../../core/keyFigures";
import type { Product } from "../../core/records/product";
import { makeContextEntity } from "../../parts/handoff/contextParts";
import { productFormHasContent } from "../../parts/handoff/recordDrafts";
import { useAssistantPage } from "../../parts/handoff/useAssistantPage";
import { ALL_CATEGORIES } from "./productList";
import type { ProductList } from "./useProductList";

interface ShownProducts {
  list: ProductList;
  figures: Parameters<typeof buildProductKpis>[0];
  edited: Product | undefined;
  deleted: Product | undefined;
  /** Of the other dialogs, the open one. */
  modal: "product-manage" | "product-import" | undefined;
}

/** Tells the assistant what the page shows and what can be done there. */
export function useAssistantView({ list, figures, edited, deleted, modal }: ShownProducts) {
  const { category } = list.view;
  const product = edited ?? deleted;
  const kind = (edited && "product-edit") || (deleted && "product-delete") || modal;
  useAssistantPage("products", {
    entity:
      product &&
      makeContextEntity("product", product.name.trim() || "(未命名货品)", {
        id: product.id,
        status: product.active ? product.category : "停用",
      }),
    search: list.search.trim() || undefined,
    filters: category === ALL_CATEGORIES ? undefined : { category },
    openModal: kind && { kind, dirty: productFormHasContent(edited) },
    visibleKpi: buildProductKpis(figures),
    ability: {
      actions: ["navigate", "highlight", "scrollTo", "focusField", "openDraft", "prefillForm"],
      targets: ["products-search"],
      fields: ["products-name", "products-price"],
    },
  });
}
