export { Receivables as default } from "./Receivables";
