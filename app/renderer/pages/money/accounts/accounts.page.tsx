import type { AppStore } from "../../../state/appStore";

export { Accounts as default } from "./Accounts";

/** The cash flow is worked out when somebody first reads it. */
export const prepare = ({ ledger }: AppStore) => ledger;
