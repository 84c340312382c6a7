export { BidSubjects as default } from "./subjects/BidSubjects";
