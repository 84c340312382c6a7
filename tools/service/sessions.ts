import { createHash, randomBytes, randomUUID } from "node:crypto";
import type { Backend } from "./backend";
import { signOffLive } from "./live";
import { Refusal } from "./refusal";
import type { Account, Session, Shop } from "./state";

const ACCESS_TOKEN_MS = 15 * 60_000;

const hashToken = (token: string) => createHash("sha256").update(token).digest("hex");

// A token begins with the id of its session, so that the service can tell an ended session from an old token.
const newToken = (sessionId: string) => `${sessionId}.${randomBytes(24).toString("base64url")}`;

const sessionOfToken = ({ state }: Backend, token: string) => state.sessions.get(token.split(".")[0] ?? "");

function issueTokens(backend: Backend, session: Session) {
  const accessToken = newToken(session.id);
  const refreshToken = newToken(session.id);
  session.refreshHash = hashToken(refreshToken);
  backend.accessTokens.set(accessToken, {
    expiresAt: Date.now() + ACCESS_TOKEN_MS,
    refreshHash: session.refreshHash,
  });
  return { accessToken, refreshToken };
}

/** A suffix for offline codes that stays with the device and differs from every other device of the shop. */
function deviceTagOf(shop: Shop, deviceId: string): string {
  const known = shop.deviceTags.get(deviceId);
  if (known) return known;
  // Devices without a tag of the service make up one that begins with X.
  const tag = `D${(shop.deviceTags.size + 1).toString(36).toUpperCase().padStart(2, "0")}`;
  shop.deviceTags.set(deviceId, tag);
  return tag;
}

/** Signs an account in to a shop and gives the first pair of tokens. */
export function openSession(
  backend: Backend,
  account: Account,
  shop: Shop,
  device: { deviceId: string; deviceLabel: string; replaces?: string },
) {
  const id = randomUUID();
  // A registration names no device: the session then stands for it.
  const deviceId = device.deviceId || id;
  const now = new Date().toISOString();
  const session: Session = {
    id,
    accountId: account.id,
    shopId: shop.id,
    deviceId,
    deviceLabel: device.deviceLabel,
    deviceTag: deviceTagOf(shop, deviceId),
    createdAt: now,
    lastSeenAt: now,
    refreshHash: "",
    replaces: device.replaces,
    ended: false,
  };
  backend.state.sessions.set(id, session);
  return { tokens: issueTokens(backend, session), deviceTag: session.deviceTag };
}

/** Changes a refresh token into a new pair; the old one dies once the new pair is in use. */
export function refreshSession(backend: Backend, refreshToken: string) {
  const session = sessionOfToken(backend, refreshToken);
  const hash = hashToken(refreshToken);
  if (!session || session.ended || (hash !== session.refreshHash && hash !== session.spareRefreshHash)) {
    throw new Refusal(401, session?.ended ? "session_revoked" : "session_invalid", "登录已失效，请重新登录");
  }
  session.spareRefreshHash = hash;
  return { tokens: issueTokens(backend, session), deviceTag: session.deviceTag };
}

/** The session of an access token. */
export function authenticate(backend: Backend, accessToken: string): Session {
  const session = sessionOfToken(backend, accessToken);
  if (session?.ended) throw new Refusal(401, "session_revoked", "登录已失效，请重新登录");
  const access = backend.accessTokens.get(accessToken);
  if (!session || !access || access.expiresAt <= Date.now()) {
    throw new Refusal(401, "unauthenticated", "登录已过期，请重新登录");
  }
  session.lastSeenAt = new Date().toISOString();
  if (access.refreshHash === session.refreshHash) retirePredecessors(backend, session);
  return session;
}

/** The client uses its newest tokens, so an answer lost on the way can no longer make it need the older ones. */
function retirePredecessors(backend: Backend, session: Session) {
  session.spareRefreshHash = undefined;
  const replaced = backend.state.sessions.get(session.replaces ?? "");
  session.replaces = undefined;
  if (replaced) endSession(backend, replaced);
}

export function endSession(backend: Backend, session: Session) {
  session.ended = true;
  signOffLive(backend, session);
}

/** Ends the open sessions that the test picks and tells how many there were. */
export function endSessions(backend: Backend, picked: (session: Session) => boolean): number {
  const open = [...backend.state.sessions.values()].filter((session) => !session.ended && picked(session));
  for (const session of open) endSession(backend, session);
  return open.length;
}
