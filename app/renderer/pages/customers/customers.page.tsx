export { Customers as default } from "./Customers";
