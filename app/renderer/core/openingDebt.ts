import type { Order } from "./records/order";

/** What the only line of such an order is called. */
export const OPENING_DEBT = "期初应收";

/** Whether the order only says what a customer owed when this ledger began: it is owed, and no turnover of any day. */
export const isOpeningDebt = ({ items = [] }: Pick<Order, "items">) =>
  items.length === 1 && items[0]?.name === OPENING_DEBT;
