export { AuditLog as default } from "./AuditLog";
