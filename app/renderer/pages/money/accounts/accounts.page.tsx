export { Accounts as default } from "./Accounts";
