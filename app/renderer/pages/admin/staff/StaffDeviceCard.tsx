import { useState } from "react";
import { isOutcomeUnknown } from "../../../cloud/cloudError";
import { approveStaffDevice, revokeStaffDevice, type StaffDevice } from "../../../cloud/serverOperations";
import { formatDateTimeMinute } from "../../../core/basics/dates";
import { messageOf } from "../../../core/basics/texts";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Card } from "../../../ui/Card";
import { ConfirmDialog } from "../../../ui/ConfirmDialog";
import { Tag } from "../../../ui/Tag";
import { type Column, DataTable } from "../../../ui/table/DataTable";
import { ListScroll } from "../../../ui/table/ListScroll";
import { useStaffDevices } from "./useStaffDevices";

const STATES = {
  pending: <Tag tone="warn">待授权</Tag>,
  approved: <Tag tone="ok">已授权</Tag>,
  revoked: <Tag>已取消</Tag>,
} as const;

const formatDeviceTime = (time: string) => (time ? formatDateTimeMinute(time) || time : "—");

/** Where staff may sign in. */
export function StaffDeviceCard({ onAsk }: { onAsk: (isAsking: boolean) => void }) {
  const { toast } = useApp();
  const { devices, error, load } = useStaffDevices();
  const [busyId, setBusyId] = useState("");
  const [asked, setAsked] = useState<StaffDevice>();
  const pending = devices?.filter(({ status }) => status === "pending").length ?? 0;

  const ask = (device: StaffDevice | undefined) => {
    setAsked(device);
    onAsk(device !== undefined);
  };

  /** Whether it went well. */
  const run = async ({ id }: StaffDevice, action: string, work: () => Promise<string>) => {
    setBusyId(id);
    try {
      toast(await work());
      return true;
    } catch (failure) {
      const isUnknown = isOutcomeUnknown(failure);
      toast(isUnknown ? `${action}的结果未知，请联网后核对列表` : `${action}失败：${messageOf(failure)}`, "error");
      return false;
    } finally {
      setBusyId("");
      load();
    }
  };

  const approve = (device: StaffDevice) =>
    run(device, "授权", async () => {
      await approveStaffDevice(device.id);
      return `已通过「${device.userName}」的${device.deviceLabel || "这台设备"}授权`;
    });

  const revoke = async (device: StaffDevice) => {
    const isRevoked = await run(device, "取消授权", async () => {
      const { signedOut } = await revokeStaffDevice(device.id);
      const ended = signedOut ? `，${signedOut} 台在线设备已下线` : "";
      return `已取消「${device.userName}」的${device.deviceLabel || "这台设备"}授权${ended}`;
    });
    if (isRevoked) ask(undefined);
  };

  const columns: Column<StaffDevice>[] = [
    { title: "员工", width: 9, cell: ({ userName }) => userName || "—" },
    {
      title: "设备",
      cell: ({ deviceLabel, appVersion }) => (
        <>
          {deviceLabel || "未知设备"}
          <small>{appVersion ? `v${appVersion}` : "版本未知"}</small>
        </>
      ),
    },
    { title: "状态", width: 7, cell: ({ status }) => STATES[status] },
    { title: "首次申请", width: 12, cell: ({ createdAt }) => formatDeviceTime(createdAt) },
    {
      title: "来源 IP",
      width: 11,
      cell: ({ firstIp }) => firstIp || "—",
      tip: ({ lastIp, firstIp }) => lastIp || firstIp || undefined,
    },
    { title: "最近登录", width: 12, cell: ({ lastLoginAt }) => formatDeviceTime(lastLoginAt) },
    {
      title: "操作",
      width: 13,
      kind: "actions",
      cell: (device) => {
        const isBusy = device.id === busyId;
        if (device.status === "approved") {
          return (
            <Button className="remove" disabled={isBusy} onClick={() => ask(device)}>
              取消授权
            </Button>
          );
        }
        return (
          <>
            <Button className="success" disabled={isBusy} onClick={() => approve(device)}>
              通过授权
            </Button>
            {device.status === "pending" && (
              <Button className="remove" disabled={isBusy} onClick={() => ask(device)}>
                拒绝
              </Button>
            )}
          </>
        );
      },
    },
  ];

  return (
    <Card
      list
      icon="lock"
      title="登录设备授权"
      note={devices && (pending > 0 ? <Tag tone="warn">{pending} 台待授权</Tag> : <Tag>无待授权</Tag>)}
      actions={
        <Button small disabled={busyId !== ""} onClick={load}>
          刷新
        </Button>
      }
    >
      <p className="card-part note">
        管理员（店主）有外网就能登录；员工的新设备第一次登录会先拦下， 需要你在这里点「通过授权」。按「员工 +
        设备」授权：每个员工在店里的电脑 / 平板上
        第一次用时通过一次，之后他在那台设备上直接登录；换手机或在家里的电脑登录，要重新授权。
      </p>
      {error && (
        <p className="card-part bad" role="alert">
          {error}
        </p>
      )}
      {devices && (
        <ListScroll shownBy="" columnsWidth={80}>
          <DataTable
            columns={columns}
            rows={devices}
            empty={{ icon: "lock", text: "还没有设备申请。员工在新设备上登录时，这里会出现待授权记录" }}
          />
        </ListScroll>
      )}
      {asked && (
        <ConfirmDialog
          danger
          title={asked.status === "pending" ? "拒绝这台设备" : "取消设备授权"}
          message={
            <>
              即将取消 <b>{asked.userName}</b> 的<b>{asked.deviceLabel || "这台设备"}</b> 登录授权。
              <br />
              这台设备上已登录的会话会被立即踢下线；员工需要重新登录并向你再次申请。
            </>
          }
          confirmText={asked.status === "pending" ? "拒绝申请" : "取消授权"}
          onConfirm={() => revoke(asked)}
          onCancel={() => ask(undefined)}
        />
      )}
    </Card>
  );
}
