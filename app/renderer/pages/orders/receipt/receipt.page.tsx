export { Receipt as default } from "./Receipt";
