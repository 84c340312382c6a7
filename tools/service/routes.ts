import { answerQuestion } from "./ai";
import { applyApproval, decideApproval, keepDraftDiff, listApprovals, readApproval } from "./approvals";
import * as auth from "./auth";
import type { Call, ShopCall } from "./backend";
import { approveDevice, listDevices, revokeDevice } from "./devices";
import * as harness from "./harness";
import { deletePicture, readPicture, savePicture } from "./pictures";
import { activatePriceBook, activePriceBook, listPriceBooks, logCalculation, publishPriceBook } from "./priceBooks";
import { Refusal } from "./refusal";
import { authenticate } from "./sessions";
import { getShop, updateShop } from "./shop";
import * as staff from "./staff";
import { backupStatus, latestRelease, listRestoreRequests, requestRestore, takeReport } from "./support";
import { nextCode, pull, push } from "./sync";
import * as turns from "./turns";

interface Route {
  method: string;
  parts: string[];
  run: (call: Call) => unknown;
}

const anyone = (method: string, path: string, run: (call: Call) => unknown): Route => ({
  method,
  parts: path.split("/"),
  run,
});

const member = (method: string, path: string, run: (call: ShopCall) => unknown): Route =>
  anyone(method, path, (call) => run(enterShop(call)));

const owner = (method: string, path: string, run: (call: ShopCall) => unknown): Route =>
  member(method, path, (call) => {
    if (call.member.role !== "owner") throw new Refusal(403, "forbidden", "只有店主可以进行这项操作");
    return run(call);
  });

const acknowledge = () => undefined;

/** Who may ask for what, and who answers. Of two paths that fit, the first one counts. */
const ROUTES: readonly Route[] = [
  anyone("GET", "/health", acknowledge),
  anyone("GET", "/release/latest", latestRelease),

  anyone("POST", "/auth/register/request-code", auth.requestRegistrationCode),
  anyone("POST", "/auth/register", auth.register),
  anyone("POST", "/auth/login", auth.login),
  anyone("POST", "/auth/refresh", auth.refresh),
  anyone("POST", "/auth/password/request-code", auth.requestPasswordCode),
  anyone("POST", "/auth/password/reset", auth.resetPassword),
  member("GET", "/auth/me", auth.me),
  member("POST", "/auth/logout", auth.logout),
  member("POST", "/auth/switch-shop", auth.switchShop),
  owner("POST", "/auth/shops", auth.openShop),
  member("GET", "/auth/sessions", auth.listSessions),
  member("POST", "/auth/sessions/:id/revoke", auth.revokeSession),

  member("GET", "/shop", getShop),
  owner("PATCH", "/shop", updateShop),
  owner("GET", "/staff", staff.listStaff),
  owner("POST", "/staff", staff.createStaff),
  owner("PATCH", "/staff/:id", staff.updateStaff),
  owner("DELETE", "/staff/:id", staff.deleteStaff),
  member("POST", "/staff/:id/password", staff.setStaffPassword),
  owner("POST", "/staff/password/request-code", staff.requestStaffCode),
  owner("GET", "/staff/devices", listDevices),
  owner("POST", "/staff/devices/:id/approve", approveDevice),
  owner("POST", "/staff/devices/:id/revoke", revokeDevice),

  member("POST", "/sync/push", push),
  member("GET", "/sync/pull", pull),
  member("POST", "/sync/next-code", nextCode),

  member("POST", "/images", savePicture),
  member("GET", "/images/:id", readPicture),
  owner("DELETE", "/images/:id", deletePicture),

  member("GET", "/price-books/active", activePriceBook),
  member("GET", "/price-books", listPriceBooks),
  owner("POST", "/price-books", publishPriceBook),
  owner("POST", "/price-books/:id/activate", activatePriceBook),
  member("POST", "/price-books/calc-logs", logCalculation),

  member("POST", "/reports", takeReport),
  member("GET", "/backup/status", backupStatus),
  member("GET", "/backup/requests", listRestoreRequests),
  owner("POST", "/backup/requests", requestRestore),

  member("GET", "/ai/harness/status", harness.harnessStatus),
  owner("GET", "/ai/harness/metrics", harness.harnessMetrics),
  member("POST", "/ai/harness/session", harness.createSession),
  member("GET", "/ai/harness/sessions", harness.listSessions),
  member("GET", "/ai/harness/sessions/export", harness.exportSessions),
  member("GET", "/ai/harness/sessions/:id", harness.readSession),
  member("DELETE", "/ai/harness/sessions/:id", harness.deleteSession),
  member("POST", "/ai/harness/message", turns.answerMessage),
  member("POST", "/ai/harness/message/stream", turns.streamMessage),
  member("POST", "/ai/harness/cancel", turns.cancelTurn),
  member("POST", "/ai/harness/feedback", acknowledge),
  member("POST", "/ai/harness/draft-diff", keepDraftDiff),
  member("POST", "/ai/harness/action-receipts", acknowledge),
  member("POST", "/ai/harness/undo", acknowledge),
  owner("POST", "/ai/harness/undo-logs/:id/review", acknowledge),
  owner("GET", "/ai/harness/approvals", listApprovals),
  member("GET", "/ai/harness/approvals/:id", readApproval),
  member("POST", "/ai/harness/approvals/:id/apply", applyApproval),
  member("POST", "/ai/harness/approvals/:id/:decision", decideApproval),

  member("POST", "/ai/:task", answerQuestion),
  member("GET", "/ai/:task/entry/:id", answerQuestion),
];

/** Carries out a request, or refuses it. */
export function runRoute(method: string, path: string, call: Omit<Call, "params">): unknown {
  for (const route of ROUTES) {
    const params = route.method === method ? matchPath(route.parts, path.split("/")) : undefined;
    if (params) return route.run({ ...call, params });
  }
  throw new Refusal(404, "not_found", "服务端没有这个接口");
}

function matchPath(parts: string[], given: string[]): Record<string, string> | undefined {
  if (parts.length !== given.length) return undefined;
  const params: Record<string, string> = {};
  for (const [index, part] of parts.entries()) {
    const value = given[index] ?? "";
    if (part.startsWith(":") && value) params[part.slice(1)] = decodePart(value);
    else if (part !== value) return undefined;
  }
  return params;
}

function decodePart(value: string): string {
  try {
    return decodeURIComponent(value);
  } catch {
    throw new Refusal(400, "invalid_request", "地址里有无法识别的字符");
  }
}

/** Finds the session's user and shop: all that the request may touch. */
function enterShop(call: Call): ShopCall {
  const { backend, headers } = call;
  const session = authenticate(backend, headers.authorization?.match(/^Bearer (\S+)$/)?.[1] ?? "");
  const account = backend.state.accounts.get(session.accountId);
  const shop = backend.state.shops.get(session.shopId);
  const found = shop?.members.get(session.accountId);
  if (!account || !shop || !found?.active) throw new Refusal(401, "session_revoked", "登录已失效，请重新登录");
  return { ...call, session, account, shop, member: found };
}
