import { randomUUID } from "node:crypto";
import type { Call, ShopCall } from "./backend";
import { Refusal } from "./refusal";
import { endSessions } from "./sessions";
import type { Account, Device, Member, Shop } from "./state";

type NewDevice = Pick<Device, "deviceId" | "deviceLabel" | "appVersion"> & { ip: string };

/** Lets owners in on any device, and staff on those that an owner has approved; a new one is noted and has to wait. */
export function admitDevice(
  { headers, ip }: Call,
  { shop, member }: { shop: Shop; member: Member },
  account: Account,
  { deviceId, deviceLabel }: { deviceId: string; deviceLabel: string },
) {
  if (member.role === "owner") return;
  if (!deviceId) throw new Refusal(403, "device_unknown", "读取不到这台设备的标识，请允许本机保存数据后重试");
  const appVersion = String(headers["x-app-version"] ?? "");
  const known = [...shop.devices.values()].find(
    (device) => device.accountId === account.id && device.deviceId === deviceId,
  );
  const device = known ?? addDevice(shop, account, { deviceId, deviceLabel, appVersion, ip });
  Object.assign(device, { appVersion, lastIp: ip });
  if (device.status === "pending") {
    throw new Refusal(403, "device_pending", "已向店长发送授权申请，请等店长在「员工账号」页通过");
  }
  if (device.status === "revoked") {
    throw new Refusal(403, "device_revoked", "店长取消了这台设备的授权，请联系店长重新通过");
  }
  device.lastLoginAt = new Date().toISOString();
}

export function addDevice(shop: Shop, account: Account, { ip, ...sign }: NewDevice): Device {
  const device: Device = {
    id: randomUUID(),
    accountId: account.id,
    ...sign,
    status: "pending",
    createdAt: new Date().toISOString(),
    firstIp: ip,
    lastIp: ip,
    lastLoginAt: "",
  };
  shop.devices.set(device.id, device);
  return device;
}

export const listDevices = ({ backend: { state }, shop }: ShopCall) => ({
  devices: [...shop.devices.values()].map(({ accountId, deviceId: _, ...device }) => ({
    ...device,
    userName: state.accounts.get(accountId)?.name ?? "",
  })),
});

function deviceOf({ shop, params }: ShopCall): Device {
  const device = shop.devices.get(params.id ?? "");
  if (!device) throw new Refusal(404, "device_not_found", "找不到这台设备");
  return device;
}

export function approveDevice(call: ShopCall) {
  deviceOf(call).status = "approved";
}

export function revokeDevice(call: ShopCall) {
  const device = deviceOf(call);
  device.status = "revoked";
  const signedOut = endSessions(
    call.backend,
    ({ shopId, accountId, deviceId }) =>
      shopId === call.shop.id && accountId === device.accountId && deviceId === device.deviceId,
  );
  return { signedOut };
}
