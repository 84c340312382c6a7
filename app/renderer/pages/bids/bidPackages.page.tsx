export { BidPackages as default } from "./packages/BidPackages";
