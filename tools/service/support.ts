/*
 * Answers error reports, questions about backups, requests for a restore and the check for a newer
 * release. Only restore requests are stored, in the shop itself, newest first; the backup status
 * shows the one still open, and the same lookup keeps a shop from having two open at once. The
 * other answers are put together on the spot from fixed values, the clock, random bytes and the
 * program's own version.
 */
import { randomBytes, randomUUID } from "node:crypto";
import program from "../../package.json";
import type { Call, ShopCall } from "./backend";
import { fieldsOf, invalid, oneOf, optionalText, text } from "./input";
import { Refusal } from "./refusal";
import type { RestoreRequest, Shop } from "./state";

const HOUR_MS = 3_600_000;

/** Takes an error report or a user's feedback; the code is what the user reads out on the telephone. */
export function takeReport({ body }: Call) {
  const fields = fieldsOf(body);
  const kind = oneOf(fields, "kind", ["error", "feedback"]);
  // An error must bring its message and feedback its note; the texts are checked but not kept.
  text(fields, kind === "error" ? "message" : "note", 1000);
  optionalText(fields, "stack", 2000);
  return { feedbackCode: randomBytes(4).toString("hex").toUpperCase() };
}

const openRequestOf = (shop: Shop) =>
  shop.restoreRequests.find(({ status }) => ["pending", "approved", "executing"].includes(status));

/** Nothing is backed up here: the figures are those of a service that does so every night at three. */
export function backupStatus({ shop }: ShopCall) {
  const latest = new Date();
  // Before three the last backup is yesterday's: hour 3 - 24 = -21 rolls the date back to three
  // o'clock of the day before. At 02:10 the age is 23 whole hours, at 14:30 it is 11.
  latest.setHours(latest.getHours() < 3 ? 3 - 24 : 3, 0, 0, 0);
  return {
    latestBackupAt: latest.toISOString(),
    backupAgeHours: Math.floor((Date.now() - latest.getTime()) / HOUR_MS),
    rpoHours: 24,
    lastDrillAt: "",
    lastDrillOk: false,
    openRequest: openRequestOf(shop),
  };
}

export const listRestoreRequests = ({ shop }: ShopCall) => ({ items: shop.restoreRequests });

export function requestRestore({ shop, body }: ShopCall): RestoreRequest {
  const fields = fieldsOf(body);
  const reason = text(fields, "reason", 2000);
  if (reason.length < 5) throw invalid("请把情况写清楚一些（至少 5 个字）");
  const expectedAt = optionalText(fields, "expectedAt");
  if (expectedAt && Number.isNaN(Date.parse(expectedAt))) throw invalid("期望完成时间不是有效的时间");
  if (openRequestOf(shop)) throw new Refusal(409, "request_open", "已有一条恢复申请在处理中");
  const request: RestoreRequest = {
    id: randomUUID(),
    createdAt: new Date().toISOString(),
    reason,
    status: "pending",
    targetShopName: optionalText(fields, "targetName") || undefined,
    expectedAt: expectedAt || undefined,
  };
  shop.restoreRequests.unshift(request);
  return request;
}

/** A quiet answer: nothing newer, nothing forced, nothing announced. */
export const latestRelease = () => ({
  latest: { version: program.version, notes: [] },
  policy: { force: false, minVersion: "" },
  banner: { enabled: false, id: "", level: "info", text: "" },
  downloads: { windows: { installer: "" }, android: { apk: "" } },
  serverTime: new Date().toISOString(),
});
