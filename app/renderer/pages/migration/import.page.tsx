export { Migration as default } from "./Migration";
