export { Incomes as default } from "./Incomes";
