export { Expenses as default } from "./Expenses";
