export { Purchases as default } from "./Purchases";
