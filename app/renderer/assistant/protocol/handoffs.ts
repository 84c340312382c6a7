import type { Customer } from "../../core/records/customer";
import type { Expense } from "../../core/records/money";
import type { Product } from "../../core/records/product";
import { createMailbox, type Mailbox } from "./mailbox";

// What the assistant prepares for a page's editor. Nothing of it is stored: the user checks and saves it there.

interface EditedRecords {
  customer: Customer;
  product: Product;
  expense: Expense;
}

export type EditEntity = keyof EditedRecords;

/** An existing record to be opened with changed values. */
export interface EditHandoff<Entity extends EditEntity = EditEntity> {
  entity: Entity;
  id: string;
  values: Partial<EditedRecords[Entity]>;
}

const edits: { readonly [Entity in EditEntity]: Mailbox<EditHandoff<Entity>> } = {
  customer: createMailbox(),
  product: createMailbox(),
  expense: createMailbox(),
};

export const publishEditHandoff = <Entity extends EditEntity>(handoff: EditHandoff<Entity>) =>
  edits[handoff.entity].publish(handoff);

/** What a page finds when it opens; later ones come through `subscribeEditHandoff`. */
export const takeEditHandoff = <Entity extends EditEntity>(entity: Entity): EditHandoff<Entity> | null =>
  edits[entity].take();

/** The receiver answers whether it opened the record. */
export const subscribeEditHandoff = <Entity extends EditEntity>(
  entity: Entity,
  receive: (handoff: EditHandoff<Entity>) => boolean,
) => edits[entity].subscribe(receive);

/** A new product, as far as the assistant knows it. */
export type ProductDraft = Pick<Product, "name" | "spec" | "unit" | "price" | "category"> &
  Partial<Pick<Product, "cost" | "stock" | "remark">>;

const productDrafts = createMailbox<ProductDraft>();

export const publishProductDraft = (draft: ProductDraft) => productDrafts.publish(draft);
export const takeProductDraft = () => productDrafts.take();
export const subscribeProductDraft = (receive: (draft: ProductDraft) => void) => productDrafts.subscribe(receive);

/** Changes to an order that exists. Amounts, lines and payments never change this way. */
export interface OrderEditHandoff {
  orderId: string;
  /** For display. */
  code?: string;
  fields: { taskName?: string; deliveryAt?: string; remark?: string; contact?: string };
}

const orderEdits = createMailbox<OrderEditHandoff>();

export const publishOrderUpdateHandoff = (handoff: OrderEditHandoff) => orderEdits.publish(handoff);

/** What waits for this order. A change of another order goes on waiting until that one is opened. */
export const takeOrderUpdateHandoff = (orderId: string) => orderEdits.take((handoff) => handoff.orderId === orderId);

/** The receiver answers whether the order is the one that it shows. */
export const subscribeOrderUpdateHandoff = (receive: (handoff: OrderEditHandoff) => boolean) =>
  orderEdits.subscribe(receive);
