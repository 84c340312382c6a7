import { expect, test } from "vitest";
import type { ReleaseInfo } from "../../cloud/release";
import type { SyncIssue } from "../../core/records/sync";
import { adviseMoney } from "../../state/uploadOutcome";
import {
  describeEarlyClock,
  describeStaleData,
  describeSyncIssues,
  describeSyncStatus,
  describeWrongClock,
  formatLastSync,
} from "./syncStatus";

const synced = {
  signInEnded: false,
  online: true,
  busy: false,
  syncActive: false,
  syncIncomplete: false,
  syncFailed: false,
  verified: true,
  pendingCount: 0,
  lastSyncAt: new Date(2026, 2, 7, 9, 5).getTime(),
};

test.each([
  [{}, "已同步", "badge-ok", "账本已与云端一致（最后同步 03-07 09:05）"],
  [{ signInEnded: true, pendingCount: 2 }, "登录已失效 · 待传 2", "badge-offline", "重新登录后才会继续"],
  [{ busy: true }, "同步中", "badge-busy", "正在与云端同步"],
  [{ pendingCount: 3, syncActive: true, syncFailed: true }, "待传 3", "badge-busy", "这些改动已存在本机，联网后"],
  [{ pendingCount: 3, online: false }, "离线 · 待传 3", "badge-busy", "这些改动已存在本机（最后同步 03-07 09:05）"],
  [{ syncFailed: true, syncIncomplete: true }, "未同步 · 数据可能过期", "badge-busy", "最近一次同步没有成功（"],
  [{ syncIncomplete: true }, "未同步 · 数据可能过期", "badge-busy", "本次只同步了一部分（"],
  [
    { verified: false, lastSyncAt: 0 },
    "未同步 · 数据可能过期",
    "badge-busy",
    "本次还没有成功拉完一轮云端数据（最后成功 尚未",
  ],
  [
    { online: false, busy: true },
    "离线 · 数据可能过期",
    "badge-offline",
    "当前显示的是本机缓存（最后同步 03-07 09:05）",
  ],
])("%j reads %s", (change, text, cls, tip) => {
  const badge = describeSyncStatus({ ...synced, ...change });
  expect(badge).toMatchObject({ text, cls });
  expect(badge.tip.startsWith(tip)).toBe(true);
});

const [now, right] = [new Date(2009, 0, 1, 8).getTime(), new Date(2026, 2, 7, 9, 5).getTime()];
const at = (time: number) => ({ serverTime: new Date(time).toISOString() }) as ReleaseInfo;
const answered = (releaseAt: number) => ({
  offline: false,
  offlineLastSync: "",
  release: at(right),
  releaseAt,
});

test.each([
  [answered(now), "电脑上是 2009-01-01 08:00，实际是 2026-03-07 09:05"],
  [answered(right + 30 * 86_400_000), "电脑上是 2026-04-06 09:05，实际是 2026-03-07 09:05"],
  [answered(right + 3_600_000), undefined],
  [{ ...answered(now), release: null }, undefined],
  [
    { ...answered(right), offline: true, offlineLastSync: "2026-03-07 09:05:00" },
    "电脑上是 2009-01-01 08:00，比上次联网的时间还早",
  ],
  [{ ...answered(right), offline: true, offlineLastSync: "2008-12-30 09:05:00" }, undefined],
  [
    { ...answered(now - 60_000), offline: true, offlineLastSync: "2009-01-01 07:59:00" },
    "电脑上是 2009-01-01 08:00，实际是 2026-03-07 09:06",
  ],
  // Ahead when the service told the time, and put right since.
  [
    { ...answered(now + 86_400_000), offline: true, offlineLastSync: "2009-01-02 08:00:00", release: at(now) },
    undefined,
  ],
])("a clock that the service contradicts is told as wrong: %#", (state, text) => {
  expect(describeWrongClock(state, now)?.split("。")[0]).toBe(text);
});

test("a clock earlier than the last order is told, until that order's date is corrected", () => {
  const now = new Date(2009, 0, 1, 0, 3).getTime();
  const at = (createdAt: string, businessDate = createdAt, importedAt = "") =>
    describeEarlyClock([{ code: "GD1", createdAt, businessDate, importedAt }], now)?.split("，新单")[0];
  expect(at("2027-01-03 09:05:10")).toBe("电脑上是 2009-01-01 00:03，比单据 GD1（2027-01-03）还早");
  expect(at("2027-01-03 09:05:10", "2009-01-01 00:00")).toBeUndefined();
  expect(at("2009-01-01 23:50:00")).toBeUndefined();
  expect(at("2009-01-01 05:00:00", "2009-02-01 05:00")).toBeUndefined();
  expect(at("2009-01-01 12:00", "2009-01-01", "2009-01-01 00:01:00")).toBeUndefined();
  expect(describeEarlyClock([], now)).toBeUndefined();
});

test("stale data is told apart from being offline", () => {
  expect(formatLastSync(0)).toBe("尚未成功同步");
  expect(describeStaleData(true, 0)).toEqual({
    title: "数据可能不是最新",
    text: "当前显示的是本机缓存（最后完整同步 尚未成功同步）。同步没有完成，金额与库存可能过期；点「重试连接」继续。",
  });
  expect(describeStaleData(false, 0).title).toBe("当前离线，已切换为只读");
});

const issue = (label: string, reason: SyncIssue["reason"], message?: string) =>
  ({ label, reason, message }) as SyncIssue;

test("money that could not be kept is named before all else, however much there is", () => {
  const lost = [1, 2, 3, 4].map((amount) => ({
    ...issue(`单据 ${amount}`, "conflict"),
    lostMoney: [`收款 ${amount}.00 微信 未能同步`],
  }));
  const text = describeSyncIssues([issue("客户 1", "missing"), ...lost]);
  expect(text).toMatch(/^单据 1（已被其它设备修改；收款 1.00 微信 未能同步）/);
  expect(text).toContain("收款 4.00 微信 未能同步） 等 5 条");
});

test("one advice does for all money of one kind, on both computers", () => {
  const twice = {
    ...issue("GD1 · 南门书局", "conflict", "陈店长已收 90.00 银行转账"),
    lostMoney: ["收款 90.00 现金 未能同步"],
  };
  const gone = { ...issue("GD3 · 南门书局", "missing"), lostMoney: ["收款 66.00 现金 未能同步"] };
  const lost = [twice, { ...twice, label: "GD2 · 南门书局" }, gone];
  const forOwner = lost.map((each) => issue(each.label, "staff", `小林离线时记的；${adviseMoney(each)}`));
  for (const issues of [lost, forOwner]) {
    expect(describeSyncIssues(issues)).toMatch(
      /^GD1[^。]*GD2[^。]*。客户付了两次，就把钱退给他；是同一笔，就不用补。GD3[^。]*。请补记，或把钱退回去。$/,
    );
  }
});

test("all that has to be typed or deleted again is named, for it stands nowhere else", () => {
  const lost = [1, 2, 3, 4].map((day) => ({
    ...issue(`单据 ${day}`, "conflict"),
    typed: { text: `备注 周${day}来取`, userId: "usr_1" },
  }));
  const text = describeSyncIssues([{ ...issue("GD18", "conflict"), isDeletion: true }, ...lost], {
    id: "usr_1",
    role: "staff",
  });
  expect(text).toContain("备注 周4来取");
  expect(text).toContain("GD18（删除没有生效：已被其它设备修改）");
});

test("what has to be typed again is told to whoever typed it, and to the owner", () => {
  const lost = { ...issue("Z017", "conflict"), typed: { text: "售价 25.00", userId: "usr_2" } };
  const told = (id: string, role: "owner" | "staff") => describeSyncIssues([lost], { id, role }).includes("售价 25.00");
  expect([told("usr_2", "staff"), told("usr_1", "owner"), told("usr_3", "staff")]).toEqual([true, true, false]);
});

test("refused changes are named up to three, and the advice looks at all of them", () => {
  const conflict = issue("单据 1", "conflict");
  expect(describeSyncIssues([conflict, issue("单据 2", "missing")])).toBe(
    "单据 1（已被其它设备修改）；单据 2（已被删除）。这些记录已刷新为云端最新版本，请核对后重新录入。",
  );
  expect(
    describeSyncIssues([conflict, conflict, issue("客户 3", "rejected"), issue("客户 4", "rejected", "重名")]),
  ).toBe(
    "单据 1（已被其它设备修改）；单据 1（已被其它设备修改）；客户 3（服务端拒绝：数据不合规） 等 4 条" +
      "。冲突的记录已刷新为云端版本；被拒绝的改动没有上传成功，请核对后重新操作。",
  );
});
