import { useEffect, useState } from "react";
import {
  type CloudBackupStatus,
  fetchCloudBackupStatus,
  listRestoreRequests,
  type RestoreRequest,
} from "../../../cloud/serverOperations";
import { formatServiceTime } from "../../../core/basics/dates";

export const describeBackupTime = (status: CloudBackupStatus | undefined) =>
  status?.latestBackupAt ? formatServiceTime(status.latestBackupAt) : "尚未读取";

export const describeBackupAge = (status: CloudBackupStatus | undefined) =>
  typeof status?.backupAgeHours === "number" ? `${status.backupAgeHours} 小时前` : "—";

/** The service's backups of the shop and the requests to restore one; nothing as long as either is unknown. */
export function useCloudBackup(isCloud: boolean) {
  const [status, setStatus] = useState<CloudBackupStatus>();
  const [requests, setRequests] = useState<readonly RestoreRequest[]>([]);

  useEffect(() => {
    if (!isCloud) return;
    let isShown = true;
    Promise.all([fetchCloudBackupStatus(), listRestoreRequests()]).then(
      ([answer, { items }]) => {
        if (!isShown) return;
        setStatus(answer);
        setRequests(items);
      },
      () => {},
    );
    return () => {
      isShown = false;
    };
  }, [isCloud]);

  return {
    status,
    requests,
    add(request: RestoreRequest) {
      setRequests((others) => [request, ...others]);
      setStatus((known) => known && { ...known, openRequest: request });
    },
  };
}

export type CloudBackup = ReturnType<typeof useCloudBackup>;
