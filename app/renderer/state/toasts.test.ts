import { afterEach, expect, test, vi } from "vitest";
import { createStateHub } from "./stateHub";
import { createToasts } from "./toasts";

afterEach(() => vi.useRealTimers());

test("a notice repeated at once shows once, also after the clock was set back; only the newest four stay", () => {
  vi.useFakeTimers({ now: new Date(2025, 5, 8, 12) });
  const hub = createStateHub();
  const reported: string[] = [];
  const { toast } = createToasts(hub, (text) => reported.push(text));
  const shown = () => hub.state.toasts.map(({ text }) => text.trim());

  toast("保存失败", "error");
  toast(" 保存失败 ", "error");
  expect([shown(), reported.length]).toEqual([["保存失败"], 2]);
  vi.advanceTimersByTime(1000);
  vi.setSystemTime(new Date(2025, 5, 8, 9));
  toast("保存失败");
  expect(shown()).toHaveLength(2);

  for (const text of ["一", "二", "三"]) toast(text);
  expect(shown()).toEqual(["保存失败", "一", "二", "三"]);
  const long = "断线前没有回应的 1 笔已经记上，不用再记，请核对今天的单据";
  toast(long);
  vi.advanceTimersByTime(2600);
  expect(shown()).toEqual([long]);
  vi.advanceTimersByTime(2600);
  expect(shown()).toEqual([]);
});
