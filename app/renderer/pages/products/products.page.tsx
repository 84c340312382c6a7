export { Products as default } from "./Products";
