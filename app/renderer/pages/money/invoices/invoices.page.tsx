export { Invoices as default } from "./Invoices";
