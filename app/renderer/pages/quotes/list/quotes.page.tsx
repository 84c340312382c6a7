export { Quotes as default } from "./Quotes";
