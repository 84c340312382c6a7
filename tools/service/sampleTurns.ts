import type { HarnessScript } from "./backend";
import type { HarnessEvent } from "./state";

/** The turn that the harness plays while a test gives it no other: every kind of progress, then the result. */
export const SAMPLE_TURN: HarnessEvent[] = [
  { type: "phase", text: "正在理解你的问题…" },
  { type: "say", text: "我先看一下本月的单据。" },
  { type: "tool_start", step: 1, tool: "query", label: "查询单据", argsText: "本月" },
  { type: "tool_end", step: 1, ok: true, summary: "3 张单据", ms: 12 },
  { type: "token", text: "本月" },
  { type: "token", text: "共 3 张单据。" },
  { type: "done", result: { answer: "本月共 3 张单据。" } },
];

const phase = (text: string): HarnessEvent => ({ type: "phase", text });
const answer = (text: string): HarnessEvent[] => [
  ...[...text.matchAll(/.{1,6}/gsu)].map(([piece]) => ({ type: "token", text: piece })),
  { type: "done", result: {} },
];
const tool = (step: number, label: string, summary: string): HarnessEvent[] => [
  { type: "tool_start", step, tool: "query", label, argsText: "" },
  { type: "tool_end", step, ok: true, summary, ms: 300 + step * 40 },
];
const blocks = (...shown: object[]): HarnessEvent[] => shown.map((block) => ({ type: "block", block }));

const CARDS = blocks(
  {
    kind: "kpi",
    title: "本月经营",
    metrics: [
      { label: "营业额", value: 18_260, unit: "元", tone: "good", hint: "比上月多 12%" },
      { label: "未结", value: 4_300, unit: "元", tone: "warn" },
      { label: "超期 60 天", value: 1, unit: "家", tone: "bad" },
    ],
  },
  {
    kind: "chart",
    title: "近三个月",
    chart: "bar",
    labels: ["一月", "二月", "三月"],
    series: [
      { name: "营业额", data: [15_400, 16_300, 18_260] },
      { name: "支出", data: [9_100, 11_800, 9_600] },
    ],
  },
  {
    kind: "chart",
    title: "每周单数",
    chart: "line",
    unit: "单",
    labels: ["第一周", "第二周", "第三周", "第四周"],
    series: [{ name: "开单", data: [21, 34, 28, 40] }],
  },
  {
    kind: "table",
    title: "欠款最多的客户",
    columns: [
      { key: "name", label: "客户" },
      { key: "unpaid", label: "未结", align: "right" },
    ],
    rows: [
      { name: "晨光文化传播有限公司", unpaid: 2_600 },
      { name: "学府路小学", unpaid: 1_700 },
    ],
  },
  { kind: "markdown", title: "小结", text: "生意在变好，\n先催两家老欠款的客户。" },
  {
    kind: "diff",
    title: "建议改动",
    fields: [
      { label: "账期", from: 60, to: 30 },
      { label: "备注", from: null, to: "月结" },
    ],
  },
  { kind: "timeline", title: "最近往来", items: [{ title: "晨光付款 800 元", at: "昨天 16:20", detail: "微信" }] },
  {
    kind: "actions",
    title: "接着看",
    actions: [{ label: "打开应收账款", primary: true, action: { type: "navigate", page: "receivables" } }],
  },
  {
    kind: "fileGroup",
    title: "这次的文件",
    groups: [{ label: "图纸", files: [{ name: "一层平面.pdf", kind: "pdf", status: "parsed", pages: 4, ocr: 55 }] }],
  },
);

const WORKBOOK = {
  id: "book-1",
  title: "客户欠款表",
  summary: "2 家客户",
  filename: "客户欠款.xlsx",
  sheets: [
    {
      name: "欠款",
      rows: [
        ["客户", "未结", "最早一单"],
        ["晨光文化传播有限公司", 2_600, "2025-01-08"],
      ],
    },
  ],
};

const ORDER_DRAFT = {
  id: "draft-cards",
  type: "order",
  title: "晨光：名片两盒",
  summary: "名片 2 盒，合计 50.00 元",
  payload: {
    customerName: "晨光文化传播有限公司",
    taskName: "名片",
    items: [{ name: "名片", unit: "盒", qtyExpr: "1", copies: 2, price: 25 }],
    total: 50,
  },
  missing: [],
  approval: { level: "dual-control" },
};

const CUSTOMER_FORM = {
  clarifyId: "new-customer",
  title: "还差几项客户资料",
  intro: "填好后我接着建档。",
  allowSkipAll: true,
  slots: [
    { key: "name", label: "客户名称", question: "单位叫什么？", kind: "text", required: true },
    {
      key: "level",
      label: "等级",
      question: "按哪一类客户算价？",
      kind: "enum",
      options: [
        { value: "normal", label: "普通客户", suggested: true },
        { value: "trade", label: "同行客户" },
      ],
    },
    {
      key: "creditDays",
      label: "账期",
      question: "几天内结清？",
      kind: "number",
      allowSkip: true,
      constraints: { min: 0, max: 90 },
    },
  ],
};

const comparison = (second: string, status?: string) => ({
  status,
  steps: [
    { id: "1", title: "算出本月的营业额", status: "done", resultSummary: "18260 元" },
    { id: "2", title: "算出上月的营业额", status: second },
  ],
});

const TRIAL_SCRIPTS: HarnessScript[] = [
  {
    word: "生意",
    turns: [
      [phase("正在看店里的账…"), ...tool(1, "汇总本月", "128 张单据"), ...CARDS, ...answer("本月的情况都在下面。")],
    ],
  },
  {
    word: "导出",
    turns: [
      [
        phase("正在整理表格…"),
        { type: "artifact", artifact: WORKBOOK },
        ...blocks({ kind: "file", title: WORKBOOK.title, filename: WORKBOOK.filename, artifactId: WORKBOOK.id }),
        ...answer("表格做好了，点「下载」保存。"),
      ],
    ],
  },
  {
    word: "哪些",
    turns: [
      [
        phase("正在打开页面…"),
        { type: "ui", action: { type: "navigate", page: "receivables" } },
        { type: "ui", action: { type: "highlight", anchor: "receivables-search" } },
        ...answer("欠款的客户都在应收账款里。"),
      ],
    ],
  },
  {
    word: "名片",
    turns: [
      [
        phase("正在拟单…"),
        ...tool(1, "查找货品", "名片 25 元/盒"),
        { type: "draft", draft: ORDER_DRAFT },
        ...blocks({
          kind: "confirm",
          title: ORDER_DRAFT.title,
          draftId: ORDER_DRAFT.id,
          fields: [{ label: "合计", from: null, to: 50 }],
        }),
        ...answer("草稿拟好了，店主批准后可以带入开单。"),
      ],
    ],
  },
  {
    word: "客户",
    turns: [
      [phase("正在准备建档…"), { type: "clarify", request: CUSTOMER_FORM }, ...answer("还差几项资料。")],
      [
        phase("正在建档…"),
        {
          type: "draft",
          draft: { id: "draft-customer", type: "customer", title: "新客户", payload: { name: "新客户" }, missing: [] },
        },
        ...answer("客户草稿拟好了，核对后保存。"),
      ],
    ],
  },
  {
    word: "比",
    turns: [
      [
        { type: "plan", plan: comparison("running") },
        ...tool(1, "汇总本月", "18260 元"),
        { type: "plan_update", plan: comparison("pending", "paused") },
        ...answer("先算到这里，点「继续」接着算上月。"),
      ],
      [{ type: "plan", plan: comparison("done") }, ...answer("本月 18260 元，上月 16300 元，多了 1960 元。")],
    ],
  },
  { word: "", turns: [SAMPLE_TURN] },
];

/** What the harness does while somebody tries the program out: a word of the question chooses the turn. */
export const TRIAL_PLAY = { scripts: TRIAL_SCRIPTS, approvals: "on", paceMs: 250 } as const;
