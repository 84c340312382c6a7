import type { AppStore } from "../../state/appStore";
import { recallCustomers } from "./customerList";

export { Customers as default } from "./Customers";

export const prepare = ({ customers, orders, prepays }: AppStore) => recallCustomers(customers, orders, prepays);
