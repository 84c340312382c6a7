import { isPlainObject } from "../core/basics/values";
import { API_BASE, APP_VERSION, BUILD_EDITION, IS_LOCAL_EDITION } from "../core/edition";
import { CloudError, cancelledError } from "./cloudError";

// One request and its answer, and what these say about the connection.

const DEFAULT_TIMEOUT_MS = 20_000;

export type Method = "GET" | "POST" | "PATCH" | "DELETE";

export type Exchange = {
  method: Method;
  /** Begins with "/", query included. */
  path: string;
  /** Sent as JSON. */
  body?: unknown;
  token?: string | null;
  /** Covers the reading of the answer too. */
  timeoutMs?: number;
  signal?: AbortSignal;
};

/** An answer of any status. */
export type Answer = { status: number; contentType: string; bytes: Uint8Array };

export type ConnectionStatus = {
  online: boolean;
  busy: boolean;
  /** When the service answered last, in milliseconds since the epoch; 0 when it has not. */
  lastOkAt: number;
};

const listeners = new Set<() => void>();
let running = 0;
let unanswered = false;
let lastOkAt = 0;

/** Sends one request. Fails only when no answer comes or the caller cancels. */
export async function exchange({ method, path, body, token = null, timeoutMs, signal }: Exchange): Promise<Answer> {
  if (IS_LOCAL_EDITION) throw new CloudError(0, "edition_not_allowed", "当前版本为本地版，不连接云端");
  if (signal?.aborted) throw cancelledError();
  const json = body === undefined ? undefined : JSON.stringify(body);
  const headers = requestHeaders("application/json", token, json ? { "Content-Type": "application/json" } : {});

  const request = new AbortController();
  const abort = () => request.abort();
  const timer = setTimeout(abort, timeoutMs ?? DEFAULT_TIMEOUT_MS);
  signal?.addEventListener("abort", abort);
  countRunning(1);
  try {
    // The engine would take token and password along to whatever host an answer names.
    const redirect = token || json ? "error" : "follow";
    const options: RequestInit = { method, headers, body: json, cache: "no-store", redirect, signal: request.signal };
    const response = await fetch(API_BASE + path, options);
    const bytes = new Uint8Array(await response.arrayBuffer());
    if (signal?.aborted) throw cancelledError();
    unanswered = false;
    lastOkAt = Date.now();
    return { status: response.status, contentType: response.headers.get("content-type") ?? "", bytes };
  } catch {
    if (signal?.aborted) throw cancelledError();
    const isTooSlow = request.signal.aborted;
    // A model that thinks for too long says nothing of the connection, nor does a picture that takes its time on a thin
    // line, and the ledger must not close for them.
    if (!isTooSlow || !/^\/(ai|images)\b/.test(path)) unanswered = true;
    // The engine's own text is English and may quote the request.
    throw new CloudError(0, "network_error", `连不上服务器：${isTooSlow ? "等待超时" : "网络没有响应"}`);
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener("abort", abort);
    countRunning(-1);
  }
}

export const requestHeaders = (accept: string, token: string | null, more: Record<string, string>) => ({
  Accept: accept,
  "x-app-version": APP_VERSION,
  "x-app-edition": BUILD_EDITION,
  ...more,
  ...(token && { Authorization: `Bearer ${token}` }),
});

export const isSuccess = (answer: { status: number }) => answer.status >= 200 && answer.status <= 299;

export const readText = (answer: Answer) => new TextDecoder().decode(answer.bytes);

/** The body as JSON, or as text when it is none; null when it is empty. */
export function readBody(answer: Answer): unknown {
  const text = readText(answer);
  if (!text) return null;
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

/** The error that a refusal means. */
export function toError(answer: Answer): CloudError {
  if (isSuccess(answer)) throw new Error("toError 只应处理失败响应");
  const payload = readBody(answer) ?? {};
  const { error, message, details } = isPlainObject(payload) ? payload : {};
  const code = error ? String(error) : `http_${answer.status}`;
  return new CloudError(answer.status, code, message ? String(message) : "请求失败", details, payload);
}

function countRunning(change: 1 | -1) {
  running += change;
  for (const listener of [...listeners]) listener();
}

/** False while the system reports no network, and after a request without an answer until the next answer. */
export const isOnline = () => navigator.onLine && !unanswered;

export const getConnectionStatus = (): ConnectionStatus => ({ online: isOnline(), busy: running > 0, lastOkAt });

/** Calls the listener at the start and the end of every exchange; the result takes it away again. */
export function subscribeConnectionStatus(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
