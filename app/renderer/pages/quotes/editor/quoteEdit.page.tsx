export { QuoteEdit as default } from "./QuoteEdit";
