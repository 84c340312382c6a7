import type { AppStore } from "../../state/appStore";
import { listCustomers } from "./customerList";

export { Customers as default } from "./Customers";

export const sumAhead = ({ customers, orders, prepays }: AppStore) => listCustomers.ahead(customers, orders, prepays);
