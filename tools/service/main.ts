/*
 * Starts the service from the command line, gives it the trial play and prints the address with
 * the owner's demo sign-in.
 */
import { resolve } from "node:path";
import { parseArgs } from "node:util";
import { TRIAL_PLAY } from "./sampleTurns";
import { DEMO_ACCOUNTS } from "./seed";
import { startService } from "./service";

const { values } = parseArgs({
  options: { port: { type: "string", default: "0" }, data: { type: "string" } },
});

const service = await startService({
  port: Number(values.port),
  dataFile: values.data && resolve(values.data),
});
service.playHarness(TRIAL_PLAY);
const { account, password } = DEMO_ACCOUNTS.owner;
console.log(`服务地址：${service.url}\n登录账号：${account}\n登录密码：${password}\n按 Ctrl+C 结束`);

// The handler is gone after its first signal, so repeating that signal is not caught here again.
for (const signal of ["SIGINT", "SIGTERM"] as const) process.once(signal, () => void service.close());
