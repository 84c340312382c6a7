import { todayDate } from "../../core/dates";
import type { AppStore } from "../../state/appStore";
import { recallReceivables } from "./receivableList";

export { Receivables as default } from "./Receivables";

export const prepare = ({ orders, customers }: AppStore) => recallReceivables(orders, customers, todayDate());
