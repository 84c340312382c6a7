/*
 * Builds scripted streams of raw service events, each with its delay in seconds, and passes them
 * through the program's own event reader so that they can be played as turns. Small builders make
 * the tuples, `PLAYED_TASKS` strings them into conversations with one inner list per turn, and
 * `readPlayedTask` parses them. The tasks are functions, so a deadline that depends on the clock
 * is computed when a task is read, not when the module loads.
 */
import { type HarnessEvent, readHarnessEvent } from "../../../cloud/ai/harnessEvents";

// Tasks as the service tells them: what it sends, and after how many seconds.

type Told = [seconds: number, event: Record<string, unknown>];

/**
 * The same `step` ties the end to its start. A call with 18 seconds reports `ms` 18000, so the
 * told duration agrees with the played one.
 */
const tool = (step: number, seconds: number, label: string, summary: string, ok = true): Told[] => [
  [0.2, { type: "tool_start", step, tool: "query", label, argsText: "" }],
  [seconds, { type: "tool_end", step, ok, summary, ms: seconds * 1000 }],
];
/**
 * Statuses go to the five titles by position, and steps without one stay pending: `plan("done",
 * "running")` leaves three pending. A skipped step also makes the plan count as changed once.
 */
const plan = (...statuses: string[]) => ({
  synthesized: false,
  replanCount: statuses.includes("skipped") ? 1 : 0,
  steps: ["查本月未结单据", "按客户汇总", "生成名单", "拟催款报价", "核对联系人"].map((title, index) => ({
    id: `${index}`,
    title,
    status: statuses[index] ?? "pending",
    resultSummary: statuses[index] === "done" ? "7 条，未结 6430.00" : undefined,
  })),
});
const step = (...statuses: string[]): Told => [0.2, { type: "plan_update", plan: plan(...statuses) }];
/**
 * Spreading a string walks by code point, so a surrogate pair stays in one token. Ten characters
 * take 0.6 seconds.
 */
const words = (text: string): Told[] => [...text].map((sign) => [0.06, { type: "token", text: sign }]);
const done = (result: object = {}): Told => [0.3, { type: "done", result: { traceId: "t-7f3a91", ...result } }];

const source = (id: string, type: string, page?: string) => ({ id, type, label: id, deepLink: page && { page } });

/**
 * Each draft meets another state: ready, lacking a field, awaiting approval, rejected, and held by
 * a redline. Tasks below pick drafts by index and confirm blocks name their ids, so reordering or
 * renaming breaks those pairs.
 */
const DRAFTS = [
  {
    id: "quote-1",
    type: "quote",
    title: "启明小学 · 催款报价",
    summary: "2 张单据，未结 1480.00",
    payload: {},
  },
  { id: "quote-2", type: "quote", title: "市一中 · 催款报价", missing: ["联系人"], payload: {} },
  {
    id: "discount",
    type: "customer",
    title: "市一中 · 折扣 85%",
    payload: {},
    approval: { id: "a-1", status: "pending", level: "dual-control" },
  },
  { id: "refused", type: "order", title: "改价单", payload: {}, approval: { id: "a-2", status: "rejected" } },
  { id: "red", type: "expense", title: "补发工资", payload: {}, redline: { text: "工资由店主发放", level: "manual" } },
];

const WORKBOOK = { id: "book", title: "未结客户名单", summary: "3 位客户 · 5 张单据", filename: "未结客户.xlsx" };

/**
 * Delays count from the event before, since they do not rise along the list. They add up to about
 * 113 seconds, of which the four tools take 86 and the five drafts 20.
 */
const LONG_TASK: Told[] = [
  [0.5, { type: "phase", text: "正在理解你的问题…", traceId: "t-7f3a91" }],
  [1, { type: "plan", plan: plan("running") }],
  ...tool(1, 18, "查询单据", "7 条，未结 6430.00"),
  step("done", "running"),
  [1, { type: "say", text: "单据有点多，先按客户汇总…" }],
  ...tool(2, 22, "按客户汇总", "3 位客户超过 1000"),
  [0.5, { type: "notice", text: "有 1 张单据没有客户，已跳过" }],
  step("done", "done", "running"),
  [
    0.3,
    {
      type: "block",
      block: { kind: "kpi", title: "未结概况", metrics: [{ label: "未结合计", value: 6430, unit: "元", tone: "bad" }] },
    },
  ],
  ...tool(3, 25, "生成名单", "3 行"),
  [0.3, { type: "artifact", artifact: WORKBOOK }],
  step("done", "done", "done", "running"),
  ...tool(4, 21, "查找联系人", "市一中没有登记联系人", false),
  ...DRAFTS.map((draft): Told => [4, { type: "draft", draft }]),
  step("done", "done", "done", "done", "skipped"),
  ...words("三位客户的催款报价都拟好了，名单也可以下载。市一中还缺联系人。"),
  done({
    usage: { steps: 6 },
    stop: "steps",
    citations: [
      source("GD2612180006", "order", "orders"),
      source("启明小学", "customer", "customers"),
      { id: "kb-3", kind: "kb", label: "挂账催收怎么说", snippet: "先对账，再约日期" },
      source("未结金额", "field"),
      source("市一中", "customer", "customers"),
      source("GD2612290014", "order", "nowhere"),
    ],
  }),
];

/**
 * The id is derived from the deadline, so forms with different deadlines stay distinct. The slots
 * mix required, skippable, prefilled and limited ones; the day is both required and skippable.
 */
const clarify = (expiresAt: number) => ({
  clarifyId: `order-${expiresAt}`,
  title: "开单前确认几项",
  intro: "填好后我接着拟单。",
  allowSkipAll: true,
  expiresAt,
  slots: [
    {
      key: "customer",
      label: "客户",
      question: "是哪一家？",
      kind: "customer",
      required: true,
      options: [{ value: "市一中" }, { value: "启明小学", suggested: true }, { value: "启明小学教务处" }],
    },
    { key: "product", label: "货品", question: "打印哪一种？", kind: "product", required: true, prefill: "打印" },
    { key: "buyer", label: "付款单位", question: "开给谁？", kind: "customer", allowSkip: true },
    { key: "copies", label: "份数", question: "要多少份？", kind: "number", constraints: { min: 1, max: 500 } },
    { key: "day", label: "交期", question: "什么时候要？", kind: "date", required: true, allowSkip: true },
    { key: "remark", label: "备注", question: "还有别的要求吗？", kind: "text", constraints: { maxLength: 40 } },
  ],
});

/**
 * The event types are known ones but their fields have wrong shapes: objects for texts, numbers
 * for lists, null among the entries. The reader has to cope with each without throwing, or the
 * whole task cannot be read.
 */
const ODD_EVENTS: Told[] = [
  [0.1, { type: "phase", text: { a: 1 } }],
  [0.1, { type: "plan", plan: { steps: [null, 4, { title: {}, status: "lost" }], reason: [] } }],
  [0.1, { type: "tool_start", step: {}, label: null }],
  [0.1, { type: "block", block: { kind: "table", rows: 4 } }],
  [0.1, { type: "draft", draft: { id: "odd", title: {}, missing: "x", redline: 5, approval: [] } }],
  [0.1, { type: "artifact", artifact: { id: "odd", sheets: [null, { rows: [1] }] } }],
  [0.1, { type: "clarify", request: { clarifyId: "odd", slots: [{ key: "a", kind: "enum" }, { key: "a" }, 7] } }],
  done({ usage: [], citations: [{}, { id: "x", deepLink: "y" }, 3], stop: {}, personaVersion: 1, ui: {} }),
];

/** The turns that follow one another in each conversation: the next one answers a form or goes on with a paused task. */
export const PLAYED_TASKS = {
  两分钟的任务: () => [LONG_TASK],
  要填表: () => [
    [
      [0.5, { type: "phase", text: "正在准备开单…" }],
      [0.5, { type: "clarify", request: clarify(Date.now() + 9.5 * 60_000) }],
      done({ answer: "还差几项。", clarifyTicket: "c-1" }),
    ],
    [[1, { type: "phase", text: "正在拟单…" }], [1, { type: "draft", draft: DRAFTS[0] }], done({ answer: "拟好了。" })],
  ],
  // The deadline lies one second before the moment of reading, so the form has expired whenever it
  // is played.
  表单过期: () => [[[0.2, { type: "clarify", request: clarify(Date.now() - 1000) }], done({})]],
  // `status` and `reason` come after the spread plan. A turn can be resumed only with both a
  // paused plan and a `resumeTicket`, so the first turn carries the two.
  暂停后继续: () => [
    [
      [0.5, { type: "plan", plan: { ...plan("done", "running"), status: "paused", reason: "今天的步骤用完了" } }],
      done({ resumeTicket: "r-1", usage: { steps: 3 }, stop: "steps" }),
    ],
    [[1, { type: "plan", plan: plan("done", "done", "done", "done", "done") }], done({ answer: "都做完了。" })],
  ],
  要核对: () => [
    [
      [0.3, { type: "draft", draft: DRAFTS[0] }],
      [0.3, { type: "draft", draft: DRAFTS[2] }],
      [0.3, { type: "block", block: { kind: "confirm", title: "催款报价", draftId: "quote-1" } }],
      [0.3, { type: "block", block: { kind: "confirm", title: "客户折扣", draftId: "discount" } }],
      done({}),
    ],
  ],
  残缺的任务: () => [ODD_EVENTS],
} satisfies Record<string, () => Told[][]>;

export type PlayedTask = keyof typeof PLAYED_TASKS;

/** The turns of a task as the program reads them. */
export const readPlayedTask = (task: PlayedTask) =>
  (PLAYED_TASKS[task]() as Told[][]).map((turn) =>
    turn.flatMap(([seconds, told]): { seconds: number; event: HarnessEvent }[] => {
      const event = readHarnessEvent(told);
      // An event that the reader rejects disappears together with its delay, so what follows it
      // comes that much earlier.
      return event ? [{ seconds, event }] : [];
    }),
  );
