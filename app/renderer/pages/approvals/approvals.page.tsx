export { Approvals as default } from "./Approvals";
