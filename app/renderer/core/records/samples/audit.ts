import type { AuditEntry } from "../audit";
import { AT } from "./common";

export const auditEntry = (fields: Partial<AuditEntry> = {}): AuditEntry => ({
  id: "log_1",
  at: AT,
  userId: "usr_1",
  userName: "小李",
  action: "update",
  entity: "order",
  entityId: "ord_1",
  entityLabel: "D20250301-001 · 晨光中学",
  summary: "应收 260.00 → 300.00",
  ...fields,
});
