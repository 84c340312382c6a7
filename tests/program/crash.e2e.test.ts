import { expect, test } from "vitest";
import { start } from "../support/program";

test("the self-test loses the page once and loads it again without a question", async () => {
  const program = await start("standalone", { env: { VELMORA_CRASH_PROBE: "1" } });
  await expect.poll(() => program.output).toContain("[crash-probe] handled crashed");
  const page = await program.page();
  // Long enough for a second crash, which must not come.
  await page.waitForTimeout(1500);
  expect(program.output.filter((line) => line.startsWith("[render-process-gone]"))).toHaveLength(1);
  expect(await page.title()).toBe("Corvane");
});

test("a lost page is loaded again when the user wants it, and each loss is asked about", async () => {
  const program = await start("standalone");
  await program.page();
  for (const _loss of ["first", "second"]) {
    void program.crashPage();
    const question = await program.question();
    expect(question).toMatchObject({
      title: "Corvane单机版",
      message: "界面进程异常退出，已为你保留本机数据",
      buttons: ["重新加载", "退出"],
      defaultId: 0,
      cancelId: 1,
    });
    question.answer("重新加载");
    await program.page();
  }
});

test("leaving after a crash still asks whether to exit, and the user may stay", async () => {
  const program = await start("standalone");
  await program.page();
  void program.crashPage();
  (await program.question()).answer("退出");
  const exit = await program.question();
  expect(exit.detail).toBe("退出不会影响本机账本；下次打开无需登录店铺账号。");
  exit.answer("取消");

  void program.pressCloseButton();
  (await program.question()).answer("退出");
  expect(await program.exited).toEqual({ code: 0, relaunch: false });
});

test("a page that is lost again while it loads restarts the program", async () => {
  const program = await start("standalone");
  const page = await program.page();
  let startsLoading = () => {};
  const loading = new Promise<void>((resolve) => {
    startsLoading = resolve;
  });
  await page.context().route("**/assets/**", () => startsLoading());

  void program.crashPage();
  (await program.question()).answer("重新加载");
  await loading;
  void program.crashPage();
  expect(await program.exited).toEqual({ code: 1, relaunch: true });
});
