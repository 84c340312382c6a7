import { afterEach, expect, test, vi } from "vitest";
import { newComputer, prepareWindow, signIn } from "../../../tests/support/device";
import { serviceForFile } from "../../../tests/support/fileService";
import { DEMO_ACCOUNTS } from "../../../tools/service/seed";

const service = await serviceForFile();
afterEach(() => {
  vi.restoreAllMocks();
});

async function openWindow() {
  prepareWindow(service.url);
  return import("./errorReports");
}

type SentReport = { message: string; stack: string; page: string; context: { recent: { message: string }[] } };
/** What arrived; a report that met an expired token comes twice. */
const reports = () =>
  service
    .requests({ path: "/reports" })
    .filter(({ status }) => status !== 401)
    .map(({ body }) => body as SentReport);
const received = (count: number) => expect.poll(() => reports()).toHaveLength(count);

test("an error is reported once an hour for each page, without personal data", async () => {
  const { reportError, reportErrorMessage, setErrorReportPage } = await openWindow();
  reportError("登录之前的错误");
  await signIn(DEMO_ACCOUNTS.neighbour);
  vi.useFakeTimers({ toFake: ["Date"] });

  reportErrorMessage("请输入金额");
  reportError("  保存失败：13812345678 a.b@c-d.cn ");
  reportError("保存失败：13812345678   a.b@c-d.cn");
  setErrorReportPage("账目单据");
  reportError("保存失败：13812345678 a.b@c-d.cn");
  await received(2);
  const message = "保存失败：[手机号] [邮箱]";
  expect(reports().map((report) => [report.page, report.message])).toEqual([
    ["", message],
    ["账目单据", message],
  ]);
  expect(reports()[0]?.context.recent.map((error) => error.message)).toEqual(["登录之前的错误", message]);

  vi.advanceTimersByTime(3_600_000);
  reportError("保存失败：13812345678 a.b@c-d.cn");
  await received(3);
});

test("the shop's customers, documents and sums stay here, also in a feedback's recent errors", async () => {
  const { reportErrorMessage, sendFeedback } = await openWindow();
  await signIn(DEMO_ACCOUNTS.neighbour);
  reportErrorMessage("「晨光文化」的预存超支 1,388.80 元，另欠 ¥20；单据 GD2701010001-D02 已审核");
  await received(1);
  await sendFeedback("「保存」点了没反应");
  await received(2);
  const message = "「…」的预存超支 [金额] 元，另欠 [金额]；单据 [单号] 已审核";
  expect(reports()).toMatchObject([{ message }, { note: "「保存」点了没反应", context: { recent: [{ message }] } }]);
});

test("what cannot be sent waits, is tried less and less often and given up in the end", async () => {
  const { installErrorHooks, reportError } = await openWindow();
  installErrorHooks();
  await signIn(DEMO_ACCOUNTS.neighbour);
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "setInterval", "clearInterval", "Date"] });
  service.answerNext({ path: "/reports", status: 503, times: 100 });
  reportError("打印失败");
  await until(1);

  // The first attempt from the queue comes with its next round; then it waits 1, 2, 3 and 4 minutes.
  const minutes: number[] = [];
  for (let minute = 1; minute <= 20; minute++) {
    const before = reports().length;
    await vi.advanceTimersByTimeAsync(60_000);
    for (let turn = 0; turn < 20; turn++) await new Promise(setImmediate);
    if (reports().length > before) minutes.push(minute);
  }
  expect(minutes).toEqual([1, 2, 4, 7, 11]);

  async function until(count: number) {
    while (reports().length < count) await new Promise(setImmediate);
  }
});

test("while offline errors wait for the network", async () => {
  const { installErrorHooks, reportError } = await openWindow();
  installErrorHooks();
  await signIn(DEMO_ACCOUNTS.neighbour);
  vi.stubGlobal("navigator", { onLine: false });
  reportError("打印失败");
  reportError("导出失败");
  vi.stubGlobal("navigator", { onLine: true });
  window.dispatchEvent(new Event("online"));
  await received(2);
});

test("no secret reaches a report, the console or an error", async () => {
  const written: unknown[] = [];
  for (const method of ["log", "info", "warn", "error", "debug"] as const) {
    vi.spyOn(console, method).mockImplementation((...values) => written.push(...values));
  }
  const computer = prepareWindow(service.url, newComputer());
  const reporting = await import("./errorReports");
  const { cloudRequest } = await import("./client");
  const { getAccessToken, getRefreshToken } = await import("./session");
  const vault = await import("./offlineVault");
  reporting.installErrorHooks();

  const { account, password } = DEMO_ACCOUNTS.neighbour;
  const identity = await signIn({ account, password });
  const pin = "493817";
  const content = { ...identity, name: "周老板", lastVerifiedAt: "2025-06-01 08:00:00" };
  await vault.writeOfflineVault(await vault.createOfflineVault(content, pin));
  const secrets = [password, getAccessToken() ?? "", getRefreshToken(), pin];
  expect(secrets.every((secret) => secret.length >= 6)).toBe(true);

  // Every way in which the client fails, each failure reported as the window would.
  service.answerNext({ path: "/auth/login", drop: "before" });
  service.answerNext({ path: "/auth/refresh", status: 503, times: 2 });
  service.answerNext({ path: "/shop", status: 401, times: 2 });
  const failures = [
    await signIn({ account, password }).catch((error) => error),
    await signIn({ account, password: `${password}!` }).catch((error) => error),
    await cloudRequest("GET", "/shop").catch((error) => error),
  ];
  for (const error of failures) reporting.reportError(error.message, error.stack);
  // And errors of other code that quote a request.
  const [, accessToken, refreshToken] = secrets;
  reporting.reportError(`Bearer ${accessToken} refused`);
  reporting.reportError(`Unexpected token in {"refreshToken":"${refreshToken}"}`, `at https://x/?t=${accessToken}`);
  const quoted = new Error(JSON.stringify({ account, password, code: pin }));
  window.dispatchEvent(Object.assign(new Event("unhandledrejection"), { reason: quoted }));

  await received(6);
  const stored = ["velmora.cloud.vault", "velmora.cloud.vault.fail"].map((key) => computer.device.read(key));
  const seen = JSON.stringify([reports(), written.map(String), failures.map((error) => ({ ...error })), stored]);
  expect(secrets.filter((secret) => seen.includes(secret))).toEqual([]);
});
