export { QuotePreview as default } from "./QuotePreview";
