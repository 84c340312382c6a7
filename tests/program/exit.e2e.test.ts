import { expect, test } from "vitest";
import { start } from "../support/program";

test.each([
  ["standalone", "Corvane单机版", "退出不会影响本机账本；下次打开无需登录店铺账号。"],
  ["cloud", "Corvane联网版", "退出后需要重新输入账号密码登录（登录需要联网）。"],
] as const)("closing the %s edition asks first, and staying is the default", async (edition, title, detail) => {
  const program = await start(edition);
  const page = await program.page();

  void program.pressCloseButton();
  const first = await program.question();
  expect(first).toMatchObject({ title, message: "确定要退出吗？", detail, defaultId: 1, cancelId: 1 });
  first.answer("取消");
  expect(await page.evaluate(() => document.readyState)).toBe("complete");

  void program.pressCloseButton();
  (await program.question()).answer("退出");
  expect(await program.exited).toEqual({ code: 0, relaunch: false });
});
