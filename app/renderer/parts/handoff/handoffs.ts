import type { DateText, Money } from "../../core/records/common";
import type { Customer } from "../../core/records/customer";
import type { Expense } from "../../core/records/money";
import type { Product } from "../../core/records/product";
import type { ImportKind } from "../../core/vocabulary";
import type { ColumnMapping } from "../../documents/imports/migration/columns";
import type { ImportTable } from "../../documents/imports/migration/importTable";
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

/** How long a page may take to open. What comes later would surprise the user. */
const OPENING_MS = 5000;

const edits: { readonly [Entity in EditEntity]: Mailbox<EditHandoff<Entity>> } = {
  customer: createMailbox(OPENING_MS),
  product: createMailbox(OPENING_MS),
  expense: createMailbox(OPENING_MS),
};

/** For a page that is open or about to be; tells whether it took the change. */
export const publishEditHandoff = <Entity extends EditEntity>(handoff: EditHandoff<Entity>) =>
  edits[handoff.entity].publish(handoff);

/** What a page finds when it opens, unless it does not fit; later ones come through `subscribeEditHandoff`. */
export const takeEditHandoff = <Entity extends EditEntity>(
  entity: Entity,
  fits?: (handoff: EditHandoff<Entity>) => boolean,
): EditHandoff<Entity> | null => edits[entity].take(fits);

/** The receiver answers whether it opened the record. */
export const subscribeEditHandoff = <Entity extends EditEntity>(
  entity: Entity,
  receive: (handoff: EditHandoff<Entity>) => boolean,
) => edits[entity].subscribe(receive);

/** A new product, as far as the assistant knows it. */
export type ProductDraft = Pick<Product, "name" | "spec" | "unit" | "price" | "category"> &
  Partial<Pick<Product, "cost" | "stock" | "remark">>;

const productDrafts = createMailbox<ProductDraft>(OPENING_MS);

/** For the products page, open or about to be; tells whether it took the draft. */
export const publishProductDraft = (draft: ProductDraft) => productDrafts.publish(draft);
export const takeProductDraft = () => productDrafts.take();
export const subscribeProductDraft = (receive: (draft: ProductDraft) => void) => productDrafts.subscribe(receive);

/** Changes to an order that exists. Amounts, lines and payments never change this way. */
export interface OrderEditHandoff {
  orderId: string;
  /** For display. */
  code?: string;
  fields: { taskName?: string; deliveryAt?: string; remark?: string; contact?: string };
  /** What these fields held when the change was prepared, as far as that is known. */
  before?: OrderEditHandoff["fields"];
}

const orderEdits = createMailbox<OrderEditHandoff>(OPENING_MS);

/** For an order that is open or about to be; tells whether its page took the change. */
export const publishOrderUpdateHandoff = (handoff: OrderEditHandoff) => orderEdits.publish(handoff);

/** What waits for this order. A change of another order goes on waiting until that one is opened. */
export const takeOrderUpdateHandoff = (orderId: string) => orderEdits.take((handoff) => handoff.orderId === orderId);

/** The receiver answers whether the order is the one that it shows. */
export const subscribeOrderUpdateHandoff = (receive: (handoff: OrderEditHandoff) => boolean) =>
  orderEdits.subscribe(receive);

/** One sum that a customer has paid for several orders. */
export interface PaidDebts {
  customerName: string;
  orderIds: readonly string[];
  amount: Money;
  date: DateText;
  payMethod: string;
  note: string;
  /** Begins the ids of its payments: however often it is handed over, each order gets one. */
  markId: string;
  /** Of money that was read from a file, to be kept with each payment. */
  proofs?: string[];
  onBooked: () => void;
}

const paidDebts = createMailbox<PaidDebts>(OPENING_MS);

/** For the page of receivables, open or about to be. */
export const publishPaidDebts = (paid: PaidDebts) => paidDebts.publish(paid);
export const takePaidDebts = () => paidDebts.take();
export const subscribePaidDebts = (receive: (paid: PaidDebts) => void) => paidDebts.subscribe(receive);

/** A sheet whose columns the user wants to choose. */
export interface SheetHandoff {
  kind: ImportKind;
  fileName: string;
  table: ImportTable;
  mapping: ColumnMapping;
}

const sheets = createMailbox<SheetHandoff>(OPENING_MS);

/** For the page of imports, open or about to be; tells whether it took the sheet. */
export const publishSheetHandoff = (sheet: SheetHandoff) => sheets.publish(sheet);
export const takeSheetHandoff = () => sheets.take();
export const subscribeSheetHandoff = (receive: (sheet: SheetHandoff) => void) => sheets.subscribe(receive);
