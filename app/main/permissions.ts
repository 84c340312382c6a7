import { session } from "electron";

/** To copy a text, and to keep the ledger when the disk is full. */
const USED = ["clipboard-sanitized-write", "persistent-storage"];

/** Where nobody refuses, the runtime gives a page the camera, the place and all else that it asks for. */
export const refuseUnusedPermissions = () =>
  session.defaultSession.setPermissionRequestHandler((_page, permission: string, grant) =>
    grant(USED.includes(permission)),
  );
