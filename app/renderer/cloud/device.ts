import { deviceStore } from "../core/basics/deviceStore";
import { hexOf } from "../core/basics/sha256";

// What the service is told about this computer. It goes with sign-ins and with the live channel only.

const DEVICE_ID_KEY = "velmora.device.id";

let deviceId = "";

/** An id that stays with this computer; empty when nothing can be kept here. */
export function getDeviceId(): string {
  if (deviceId) return deviceId;
  const stored = deviceStore.read(DEVICE_ID_KEY);
  if (stored && /^[\w-]{8,80}$/.test(stored)) {
    deviceId = stored;
    return deviceId;
  }
  const made = newDeviceId();
  if (deviceStore.write(DEVICE_ID_KEY, made)) deviceId = made;
  return deviceId;
}

// Only a secure page can ask for a UUID.
const newDeviceId = () =>
  typeof crypto.randomUUID === "function"
    ? crypto.randomUUID()
    : `dev-${hexOf(crypto.getRandomValues(new Uint8Array(16)))}`;

/** The kind of this device, as lists of signed-in devices show it. */
export function getDeviceLabel(): string {
  const agent = navigator.userAgent;
  if (/Android/i.test(agent)) return "安卓设备";
  if (/iPhone|iPad/i.test(agent)) return "苹果设备";
  return /Windows/i.test(agent) ? "Windows 电脑" : "网页浏览器";
}
