import type { ManualPage } from "./helpRecords";
import { CUSTOMER_PAGES } from "./manual/customers.data";
import { GOODS_PAGES } from "./manual/goods.data";
import { MONEY_PAGES } from "./manual/money.data";
import { OFFICE_PAGES } from "./manual/office.data";
import { ORDER_PAGES } from "./manual/orders.data";
import { QUOTE_PAGES } from "./manual/quotes.data";

/** Every page as it is built. Of pages that fit a question equally well, the first one answers. */
export const PAGE_MANUAL: readonly ManualPage[] = [
  ...ORDER_PAGES,
  ...QUOTE_PAGES,
  ...CUSTOMER_PAGES,
  ...GOODS_PAGES,
  ...MONEY_PAGES,
  ...OFFICE_PAGES,
];
