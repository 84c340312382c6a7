import { todayDate } from "../../core/basics/dates";
import type { AppStore } from "../../state/appStore";
import { listReceivables } from "./receivableList";

export { Receivables as default } from "./Receivables";

export const sumAhead = ({ orders, customers }: AppStore) => listReceivables.ahead(orders, customers, todayDate());
