import { asObject } from "../core/basics/values";
import { API_BASE, APP_VERSION } from "../core/edition";
import { checkServerHealth, refreshTokens } from "./client";
import { getDeviceId } from "./device";
import { getAccessToken, hasRefreshToken } from "./session";

// A socket over which the service says that the shop's records have reached a new revision. It carries no records.

const LIVE_REVISION_DEBOUNCE_MS = 300;
const LIVE_STALE_MS = 90_000;
const LIVE_WATCHDOG_INTERVAL_MS = 30_000;
const LIVE_MAX_BACKOFF_MS = 30_000;
const LIVE_READY_TIMEOUT_MS = 8_000;

/** `isNewConnection`: the service was out of reach before, if only for a moment. */
type OnRevision = (revision: number, isNewConnection: boolean) => void;
type Timer = ReturnType<typeof setTimeout>;

let channel: ReturnType<typeof createChannel> | undefined;

/**
 * Keeps a connection and calls back with the newest revision whenever the shop has changed; now and then with
 * `Infinity` where the network lets requests through, but no socket: then only a pull can tell.
 */
export function startLiveSync(onRevision: OnRevision): void {
  if (channel) {
    channel.listen(onRevision);
    return;
  }
  channel = createChannel(onRevision);
  channel.connect();
}

export function stopLiveSync(): void {
  channel?.close();
  channel = undefined;
}

const buildLiveSocketUrl = () => `${API_BASE.replace(/^http/, "ws")}/ws`;

function parseLiveMessage(data: unknown): Record<string, unknown> {
  try {
    return asObject(JSON.parse(String(data)));
  } catch {
    return {};
  }
}

function createChannel(onRevision: OnRevision) {
  let listener = onRevision;
  let isClosed = false;
  let socket: WebSocket | undefined;
  let isConnecting = false;
  let retries = 0;
  let lastMessageAt = 0;
  let newestRevision = 0;
  let isNewConnection = false;
  /** The token that the service last refused; null also stands for having none. */
  let refusedToken: string | null = null;
  let readyTimer: Timer | undefined;
  let reconnectTimer: Timer | undefined;
  let revisionTimer: Timer | undefined;
  const watchdog = setInterval(replaceSilentSocket, LIVE_WATCHDOG_INTERVAL_MS);
  window.addEventListener("online", reconnectNow);

  async function connect() {
    if (isConnecting || socket) return;
    if (!hasRefreshToken()) return stopLiveSync();
    if (!navigator.onLine) return scheduleReconnect();
    isConnecting = true;
    const hasToken = getAccessToken() !== refusedToken || (await refreshTokens().catch(() => false));
    isConnecting = false;
    if (isClosed) return;
    if (!hasToken) return scheduleReconnect();
    try {
      openSocket();
    } catch {
      scheduleReconnect();
    }
  }

  function openSocket() {
    const token = getAccessToken();
    const opened = new WebSocket(buildLiveSocketUrl());
    socket = opened;
    lastMessageAt = Date.now();
    readyTimer = setTimeout(() => opened.close(), LIVE_READY_TIMEOUT_MS);
    opened.onopen = () => {
      lastMessageAt = Date.now();
      const signOn = { type: "auth", token: token ?? "", deviceId: getDeviceId(), appVersion: APP_VERSION };
      opened.send(JSON.stringify(signOn));
    };
    opened.onmessage = ({ data }) => {
      lastMessageAt = Date.now();
      const { type, rev, code } = parseLiveMessage(data);
      if (type === "ready" || type === "rev") {
        clearTimeout(readyTimer);
        retries = 0;
        isNewConnection ||= type === "ready";
        noteRevision(rev);
      } else if (type === "auth_error") {
        if (code === "session_revoked") {
          stopLiveSync();
          // Nothing else may be asked of the service for hours, and the user would go on as if signed in.
          refreshTokens().catch(() => {});
        } else refusedToken = code === "unauthenticated" ? token : null;
      }
    };
    opened.onclose = () => {
      dropSocket();
      scheduleReconnect();
    };
  }

  /** Forgets the socket first, so that its end is no longer heard. */
  function dropSocket() {
    clearTimeout(readyTimer);
    if (!socket) return;
    const dropped = socket;
    socket = undefined;
    dropped.onopen = dropped.onmessage = dropped.onclose = null;
    dropped.close();
  }

  /** Tries again after 1, 2, 4, 8, 16 and then always 30 seconds. */
  function scheduleReconnect() {
    if (reconnectTimer !== undefined) return;
    const delay = Math.min(LIVE_MAX_BACKOFF_MS, 1000 * 2 ** retries);
    retries += 1;
    reconnectTimer = setTimeout(() => {
      reconnectTimer = undefined;
      if (delay === LIVE_MAX_BACKOFF_MS) goWithoutSocket();
      connect();
    }, delay);
  }

  async function goWithoutSocket() {
    if ((await checkServerHealth()) && !isClosed) listener(Number.POSITIVE_INFINITY, false);
  }

  function reconnectNow() {
    clearTimeout(reconnectTimer);
    reconnectTimer = undefined;
    retries = 0;
    dropSocket();
    connect();
  }

  function replaceSilentSocket() {
    if (!socket || Date.now() - lastMessageAt <= LIVE_STALE_MS) return;
    dropSocket();
    scheduleReconnect();
  }

  /** Hands on the highest revision of a burst. */
  function noteRevision(revision: unknown) {
    if (typeof revision !== "number") return;
    newestRevision = Math.max(newestRevision, revision);
    revisionTimer ??= setTimeout(() => {
      const [reached, isNew] = [newestRevision, isNewConnection];
      revisionTimer = undefined;
      newestRevision = 0;
      isNewConnection = false;
      listener(reached, isNew);
    }, LIVE_REVISION_DEBOUNCE_MS);
  }

  return {
    connect,
    listen(next: OnRevision) {
      listener = next;
    },
    close() {
      isClosed = true;
      window.removeEventListener("online", reconnectNow);
      clearInterval(watchdog);
      clearTimeout(reconnectTimer);
      clearTimeout(revisionTimer);
      dropSocket();
    },
  };
}
