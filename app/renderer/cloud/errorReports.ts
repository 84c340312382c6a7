import { messageOf } from "../core/basics/texts";
import { APP_VERSION } from "../core/edition";
import { isOnline } from "./exchange";
import { submitReport } from "./serverOperations";
import { getAccessToken, getDeviceTag, getRefreshToken, hasRefreshToken } from "./session";

// Failures inside the window reach the people who run the service without the shop having to call. Nothing of it
// is stored: what still waits when the window closes is lost.

type RecentError = { at: number; message: string; page: string };

type ErrorReport = {
  kind: "error" | "feedback";
  message?: string;
  stack?: string;
  note?: string;
  page: string;
  appVersion: string;
  platform: string;
  deviceTag: string;
  context: object;
};

type QueuedReport = { report: ErrorReport; key: string; attempts: number; nextAttemptAt: number };

/** What the window can tell about its state. */
export type ErrorContextProvider = () => object;

const RECENT_ERRORS_MAX = 20;
const RECENT_ERRORS_SENT = 5;
const SENT_KEYS_MAX = 200;
const REPORT_QUEUE_MAX = 20;
const REPORT_DEDUP_WINDOW_MS = 3_600_000;
const REPORT_MAX_ATTEMPTS = 5;
const REPORT_RETRY_STEP_MS = 60_000;

/** A toast with one of these asks the user for something; nothing has failed. */
const VALIDATION_PHRASES = ["请填写", "请输入", "请选择", "请先", "不能为空", "密码至少", "两次输入"];

let page = "";
let contextProvider: ErrorContextProvider | null = null;
let recentErrors: RecentError[] = [];
const sentAt = new Map<string, number>();
let queue: QueuedReport[] = [];
let queueTimer: ReturnType<typeof setInterval> | undefined;
let isDraining = false;
let hooksInstalled = false;

export function setErrorReportPage(title: string): void {
  page = title;
}

export function setErrorContextProvider(provider: ErrorContextProvider | null): void {
  contextProvider = provider;
}

/** Reports uncaught errors of the window from now on; only the first call counts. */
export function installErrorHooks(): void {
  if (hooksInstalled) return;
  hooksInstalled = true;
  window.addEventListener("error", ({ message, error }) => reportError(message || "脚本错误", stackOf(error)));
  window.addEventListener("unhandledrejection", ({ reason }) =>
    reportError(`未处理的拒绝：${messageOf(reason)}`, stackOf(reason)),
  );
  window.addEventListener("online", drainQueue);
}

const stackOf = (error: unknown) => (error instanceof Error ? error.stack : undefined);

/** Reports a message that the user was shown, unless it only asks for an input. */
export function reportErrorMessage(message: string): void {
  if (!VALIDATION_PHRASES.some((phrase) => message.includes(phrase))) reportError(message);
}

/** Notes an error and, on a device with a cloud sign-in, reports it once an hour. Never fails. */
export function reportError(message: string, stack = ""): void {
  const text = maskLedger(String(message)).slice(0, 1000).trim();
  if (!text) return;
  recentErrors = [...recentErrors, { at: Date.now(), message: text, page }].slice(-RECENT_ERRORS_MAX);
  if (!hasRefreshToken()) return;

  const key = errorReportKey(text);
  if (Date.now() - (sentAt.get(key) ?? Number.NEGATIVE_INFINITY) < REPORT_DEDUP_WINDOW_MS) return;
  sentAt.set(key, Date.now());
  if (sentAt.size > SENT_KEYS_MAX) sentAt.clear();

  const report: ErrorReport = {
    kind: "error",
    message: text,
    stack: maskLedger(stack).slice(0, 2000),
    ...reportFrame(),
  };
  if (isOnline()) submitReport(report).catch(() => enqueue(report, key));
  else enqueue(report, key);
}

/** Sends the user's own words at once and gives the code under which the service keeps them. */
export async function sendFeedback(note: string): Promise<string> {
  const report: ErrorReport = { kind: "feedback", note: maskPersonalData(note).slice(0, 500), ...reportFrame() };
  return (await submitReport(report)).feedbackCode;
}

const reportFrame = () => ({
  page,
  appVersion: APP_VERSION,
  platform: "web",
  deviceTag: getDeviceTag(),
  context: reportContext(),
});

function reportContext(): object {
  const recent = recentErrors
    .slice(-RECENT_ERRORS_SENT)
    .map(({ at, ...error }) => ({ at: new Date(at).toISOString(), ...error }));
  try {
    return { ...contextProvider?.(), recent };
  } catch {
    return { recent };
  }
}

/** Without the tokens held here, and without what a quoted request or answer may contain. */
function maskSecrets(text: string): string {
  let masked = text;
  for (const token of [getAccessToken(), getRefreshToken()]) if (token) masked = masked.replaceAll(token, "[密钥]");
  return masked
    .replace(/Bearer\s+[^\s"']+/gi, "Bearer [密钥]")
    .replace(/("(?:password|code|accessToken|refreshToken|token)"\s*:\s*)"[^"]*"?/gi, '$1"[密钥]"');
}

const maskPersonalData = (text: string) =>
  text.replace(/1[3-9]\d{9}/g, "[手机号]").replace(/[\w.+-]+@[\w-]+\.[\w.-]+/g, "[邮箱]");

/**
 * Without what the settings promise to keep here: notices put the names of customers and goods into 「」. Numbers of
 * documents have the day and four digits behind a prefix that the shop chooses.
 */
const maskLedger = (text: string) =>
  maskPersonalData(maskSecrets(text))
    .replace(/「[^」]*」/g, "「…」")
    .replace(/[a-z]*\d{10,}(?:-[a-z\d]+)?/gi, "[单号]")
    .replace(/¥\s*-?[\d,.]*\d|-?\d[\d,.]*(?=\s*元)/g, "[金额]");

/** The same for the same error on the same page in the same version. */
function errorReportKey(message: string): string {
  const text = `${APP_VERSION}\n${page}\n${message.replace(/\s+/g, " ").trim().slice(0, 300)}`;
  let hash = 5381;
  for (let index = 0; index < text.length; index++) hash = (Math.imul(hash, 33) + text.charCodeAt(index)) >>> 0;
  return hash.toString(36);
}

function enqueue(report: ErrorReport, key: string) {
  if (queue.some((waiting) => waiting.key === key)) return;
  queue = [...queue, { report, key, attempts: 0, nextAttemptAt: Date.now() }].slice(-REPORT_QUEUE_MAX);
  queueTimer ??= setInterval(drainQueue, REPORT_RETRY_STEP_MS);
}

/** Sends what waits, oldest first, until one is not due yet or fails. */
async function drainQueue() {
  if (isDraining || !isOnline() || !hasRefreshToken()) return;
  isDraining = true;
  for (let next = queue[0]; next && next.nextAttemptAt <= Date.now(); next = queue[0]) {
    const sent = await submitReport(next.report).then(
      () => true,
      () => false,
    );
    if (!sent) next.attempts += 1;
    if (sent || next.attempts >= REPORT_MAX_ATTEMPTS) queue = queue.filter((waiting) => waiting !== next);
    if (sent) continue;
    // Half a step early: the answer has taken its time, and the timer would come round just before a whole one is over.
    next.nextAttemptAt = Date.now() + REPORT_RETRY_STEP_MS * (next.attempts - 0.5);
    break;
  }
  isDraining = false;
  if (queue.length > 0) return;
  clearInterval(queueTimer);
  queueTimer = undefined;
}
