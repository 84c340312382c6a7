export { Suppliers as default } from "./Suppliers";
