import type { CapKey, UserRole } from "../vocabulary";
import type { DateText, DateTimeText, StoredRecord } from "./common";

/** An owner or staff account. In the cloud edition it mirrors the service's staff list, without password fields. */
export interface User extends StoredRecord {
  /** Matched without regard to case at sign-in. */
  username: string;
  passwordHash: string;
  salt: string;
  /** The hash of the first-run password: while it equals `passwordHash`, nobody has chosen another. */
  firstPasswordHash?: string;
  name: string;
  role: UserRole;
  phone: string;
  remark: string;
  active: boolean;
  /** Absent or empty on a staff account: the default set. Older records may hold keys unknown today. */
  caps?: (CapKey | (string & {}))[];
  createdAt: DateTimeText;
  lastLoginAt: DateTimeText;
  hiredOn: DateText;
}
