export { Statement as default } from "./Statement";
