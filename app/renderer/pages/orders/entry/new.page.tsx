export { NewOrder as default } from "./NewOrder";
