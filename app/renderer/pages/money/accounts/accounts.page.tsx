/*
 * Exports the accounts page as default, and sumAhead, which calls the store's sumLedgerAhead.
 */
import type { AppStore } from "../../../state/appStore";

export { Accounts as default } from "./Accounts";

export const sumAhead = ({ sumLedgerAhead }: AppStore) => sumLedgerAhead();
