import { datePart, formatDate, formatDateTimeMinute } from "../../core/basics/dates";
import type { AuditEntry } from "../../core/records/audit";
import type { Order } from "../../core/records/order";
import type { SyncIssue } from "../../core/records/sync";
import type { User } from "../../core/records/user";
import type { AppState } from "../../state/appState";
import { CLOCK_TOLERANCE_MS, clockError, passedMoment } from "../../state/shopTime";
import { adviseMoney, describeLoss, isForOwner, partAdvice } from "../../state/uploadOutcome";
import type { IconName } from "../../ui/icons/Icon";

// What the frame says about the connection and the local copy of the shop.

const two = (value: number) => String(value).padStart(2, "0");

/** Month, day and time of the last complete sync; `at` in milliseconds, 0 for never. */
export function formatLastSync(at: number | undefined): string {
  if (!at) return "尚未成功同步";
  const date = new Date(at);
  const [month, day, hours, minutes] = [date.getMonth() + 1, date.getDate(), date.getHours(), date.getMinutes()];
  return `${two(month)}-${two(day)} ${two(hours)}:${two(minutes)}`;
}

export interface SyncStatus {
  /** The service no longer accepts the sign-in. */
  signInEnded: boolean;
  /** The service answers. */
  online: boolean;
  /** A request is running. */
  busy: boolean;
  syncActive: boolean;
  syncIncomplete: boolean;
  syncFailed: boolean;
  /** A pull has reached the end since the user signed in. */
  verified: boolean;
  pendingCount: number;
  lastSyncAt: number;
}

export interface SyncBadge {
  text: string;
  icon: IconName;
  cls: "badge-ok" | "badge-busy" | "badge-offline";
  tip: string;
}

/** In a word or two, whether the local copy of the ledger matches the service's. */
export function describeSyncStatus(status: SyncStatus): SyncBadge {
  const { online, pendingCount } = status;
  const last = formatLastSync(status.lastSyncAt);
  if (status.signInEnded) {
    const tip = `重新登录后才会继续与云端同步（最后同步 ${last}）`;
    return { text: `登录已失效${describeWaiting(pendingCount)}`, icon: "lock", cls: "badge-offline", tip };
  }
  if (pendingCount > 0) {
    const [text, tip] = online
      ? [`待传 ${pendingCount}`, "这些改动已存在本机，联网后会自动上传到云端"]
      : [
          `离线 · 待传 ${pendingCount}`,
          `这些改动已存在本机（最后同步 ${last}），联网后会自动上传；离线期间只能查看，不能继续保存。`,
        ];
    return { text, icon: "warn", cls: "badge-busy", tip };
  }
  if (!online) {
    const tip = `当前显示的是本机缓存（最后同步 ${last}），金额可能不是最新；离线期间只能查看，联网后自动恢复。`;
    return { text: "离线 · 数据可能过期", icon: "warn", cls: "badge-offline", tip };
  }
  if (status.syncActive || status.busy) {
    return { text: "同步中", icon: "refresh", cls: "badge-busy", tip: "正在与云端同步" };
  }
  const doubt = describeDoubt(status, last);
  if (doubt) return { text: "未同步 · 数据可能过期", icon: "warn", cls: "badge-busy", tip: doubt };
  return { text: "已同步", icon: "check", cls: "badge-ok", tip: `账本已与云端一致（最后同步 ${last}）` };
}

const describeWaiting = (count: number) => (count > 0 ? ` · 待传 ${count}` : "");

/** The badge while the ledger is open from the offline vault. */
export function describeOfflineMode(lastSyncAt: number, pendingCount: number): { text: string; label: string } {
  const last = formatLastSync(lastSyncAt);
  return pendingCount > 0
    ? {
        text: `离线模式${describeWaiting(pendingCount)}`,
        label: `离线模式，还有 ${pendingCount} 条没有上传，最后同步 ${last}`,
      }
    : { text: `离线模式 · 最后同步 ${last}`, label: `离线模式，最后同步 ${last}` };
}

/** Why somebody should sign in who opened the ledger without the service, once it can be reached. */
export const describeSignIn = (pendingCount: number) => ({
  title: pendingCount > 0 ? `网络已恢复，还有 ${pendingCount} 条没有上传` : "网络已恢复",
  text: "登录后自动上传，并取回其它电脑上的新账目。这一页和已填的内容都会保留。",
});

/** Why the copy may differ although the service answers; empty when it does not. */
function describeDoubt({ syncFailed, syncIncomplete, verified }: SyncStatus, last: string): string {
  const advice = `（最后完整同步 ${last}），点「重试连接」继续；未拉完前不会显示「已同步」。`;
  if (syncFailed) return `最近一次同步没有成功${advice}`;
  if (syncIncomplete) return `本次只同步了一部分${advice}`;
  return verified ? "" : `本次还没有成功拉完一轮云端数据（最后成功 ${last}）；同步完成后才会显示「已同步」。`;
}

/** What somebody who may only read can do for the customer at the counter. */
const adviseReader = (hasOfflineVault: boolean) =>
  hasOfflineVault ? "要开单就退出登录，用离线解锁码打开账本，联网后自动补传。" : "要开的单先记在纸上，联网后补录。";

/** The alert over the page while the copy may be out of date. */
export function describeStaleData(online: boolean, lastSyncAt: number, hasOfflineVault = false) {
  const last = formatLastSync(lastSyncAt);
  return online
    ? {
        title: "数据可能不是最新",
        text: `当前显示的是本机缓存（最后完整同步 ${last}）。同步没有完成，金额与库存可能过期；点「重试连接」继续。`,
      }
    : {
        title: "当前离线，已切换为只读",
        // One line of a small window: what to do comes first.
        text: `${adviseReader(hasOfflineVault)}现在只能查看（最后完整同步 ${last}）。`,
      };
}

const MOST_NAMED = 3;

type Reader = Pick<User, "id" | "role"> | null;

/** What was typed shows only to whoever typed it, and to the owner: others may have no right to see it. */
function describeIssue(issue: SyncIssue, reader: Reader): string {
  const { label, typed, isDeletion, reason, message } = issue;
  if (reason === "staff") return `${label}（${partAdvice(message).text}）`;
  const isOpen = typed && (reader?.role === "owner" || reader?.id === typed.userId);
  return `${label}（${isDeletion ? "删除没有生效：" : ""}${describeLoss(issue)}${isOpen ? `；当时填的是：${typed.text}` : ""}）`;
}

/** Which offline changes the service did not take, and what to do about them. */
export function describeSyncIssues(issues: readonly SyncIssue[], reader: Reader = null): string {
  // What stands on no record any more has to be done again: it is named in any case, and money before all else.
  const money = issues.filter(({ lostMoney }) => lostMoney);
  const rest = issues.filter(({ lostMoney }) => !lostMoney);
  const isToBeDone = ({ typed, isDeletion, reason }: SyncIssue) => Boolean(typed || isDeletion || reason === "staff");
  const toBeDone = [...money, ...rest.filter(isToBeDone)];
  const others = rest.filter((issue) => !isToBeDone(issue));
  const shown = [...toBeDone, ...others].slice(0, Math.max(MOST_NAMED, toBeDone.length));
  const named = shown.map((issue) => describeIssue(issue, reader)).join("；");
  const more = issues.length > shown.length ? ` 等 ${issues.length} 条` : "";
  if (issues.every(({ reason }) => reason === "others")) return `${named}${more}。记的人可能已经没有这项权限。`;
  // One advice does for all that it is about.
  const advise = (adviceOf: (issue: SyncIssue) => string) =>
    [...new Set(issues.map(adviceOf))]
      .flatMap((advice) => {
        const about = issues.filter((issue) => adviceOf(issue) === advice).map((issue) => describeIssue(issue, reader));
        return [about.join("；"), advice].filter(Boolean).map((text) => `${text}。`);
      })
      .join("");
  if (issues.every(({ reason }) => reason === "staff")) return advise(({ message }) => partAdvice(message).advice);
  if (issues.every(({ reason }) => reason === "late")) {
    return `${named}${more}。请再数一次，对不上就到「资金账户」改当前余额。`;
  }
  // Nobody has to enter an order again that is paid or gone.
  if (issues.every(({ reason, lostMoney }) => lostMoney && reason !== "rejected")) return advise(adviseMoney);
  if (issues.every(isForOwner)) return `${named}${more}。请店长补上。`;
  const advice = issues.some(({ reason }) => reason === "rejected")
    ? "。冲突的记录已刷新为云端版本；被拒绝的改动没有上传成功，请核对后重新操作。"
    : "。这些记录已刷新为云端最新版本，请核对后重新录入。";
  return named + more + advice;
}

/** Which saves without an answer the offline ledger holds: of each, the last words of the log say what was done. */
export const describeTakenOver = (entries: readonly AuditEntry[]) =>
  `${entries.map(({ entityLabel, summary }) => `${entityLabel}：${summary.split("；").at(-1)}`).join("；")}。联网后自动核对，不会重复。`;

/**
 * What tells that this computer's clock is wrong, as an old one's is once its battery is empty; nothing while it may be
 * right. Without the service it stays as wrong as it was, and cannot be earlier than the last time that the service answered.
 */
export function describeWrongClock(
  clocks: Pick<AppState, "offline" | "offlineLastSync" | "release" | "releaseAt">,
  now = Date.now(),
): string | undefined {
  const advice = "新开的单据和收款会记到错误的日期；请在 Windows 里校准日期和时间，再重新打开软件。";
  const error = clockError(clocks);
  const shown = clocks.offline ? now : clocks.releaseAt;
  // Put right since, it has leapt by the error.
  if (shown >= clocks.releaseAt && shown - clocks.releaseAt < Math.abs(error)) {
    return `电脑上是 ${formatDateTimeMinute(shown)}，实际是 ${formatDateTimeMinute(shown - error)}。${advice}`;
  }
  const isEarlier = clocks.offline && passedMoment(clocks) - now > CLOCK_TOLERANCE_MS;
  return isEarlier ? `电脑上是 ${formatDateTimeMinute(now)}，比上次联网的时间还早。${advice}` : undefined;
}

type BookedOrder = Pick<Order, "code" | "createdAt" | "businessDate" | "importedAt">;

/**
 * The same for a ledger that no service knows: the clock cannot be earlier than the last order was written down. Of one
 * that was written down by a clock ahead, the business date can be corrected.
 */
export function describeEarlyClock(orders: readonly BookedOrder[], now = Date.now()): string | undefined {
  let [latest, code] = ["", ""];
  for (const order of orders) {
    // The newest come first: none of the others was written later.
    if (order.createdAt <= latest) break;
    // An imported order is of noon, whenever it came in.
    if (order.importedAt || order.businessDate <= latest) continue;
    [latest = "", code] = [[order.createdAt, order.businessDate].sort()[0], order.code];
  }
  // A clock that was only set back by some hours dates nothing wrongly.
  if (datePart(latest) <= formatDate(new Date(now))) return undefined;
  return `电脑上是 ${formatDateTimeMinute(now)}，比单据 ${code}（${datePart(latest)}）还早，新单会记错日期。请在 Windows 里校准；电脑没错的话，请改正那张单据的业务日期。`;
}
