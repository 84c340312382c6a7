/*
 * Builds the sample answers that the answer cards can be shown with, under five group names, and
 * the drafts that the confirm samples refer to. readSample passes one group through
 * filterSupportedBlocks, and SAMPLE_DRAFTS has been through readDraft, so both come out as the
 * readers leave them. Most broken samples are derived from the sound ones: a card added to SOUND
 * also yields damaged copies, and a new kind also yields a card with nothing but its kind. Confirm
 * cards and drafts are tied by nothing but equal ids, so both lists have to change together.
 */
import { filterSupportedBlocks } from "../../../cloud/ai/answerBlocks";
import { type HarnessDraft, readDraft } from "../../../cloud/ai/harnessAnswers";

// Answers as the service sends them: sound ones, very long ones, and ones with members missing or of the wrong kind.

const LONG = "晨光文化传播有限公司（含印前设计、装订、送货到工地项目部）2026年度春季招生宣传物料";

/**
 * Shapes that a layout can trip over, besides the usual ones: values as text and as numbers, a
 * metric without unit or tone, a null cell in the fourth table row, charts without a chart member,
 * and five series where BARS_SIDE_BY_SIDE is 3. The second shop has -9 in a chart whose highest
 * value is 40, so barHeights makes its bar 22.5% high. The place of a card in this list also
 * decides which values of ODD replace its members.
 */
const SOUND = [
  {
    kind: "kpi",
    title: "未结概况",
    metrics: [
      { label: "未结合计", value: "6430.00", unit: "元", tone: "bad" },
      { label: "超过 1000 的客户", value: 3, unit: "位", tone: "warn", hint: "比上月多 1 位" },
      { label: "本月已收", value: "42190.00", unit: "元", tone: "good" },
      { label: "单据", value: 128 },
    ],
    note: "截至今天 10:24",
  },
  {
    kind: "table",
    title: "单据 · 未结 > 0 · 2026-12-01 ~ 2026-12-31",
    columns: [
      { key: "customer", label: "客户" },
      { key: "unpaid", label: "未结", align: "right" },
      { key: "total", label: "应收", align: "right" },
      { key: "date", label: "日期" },
      { key: "code", label: "单号" },
    ],
    rows: ["启明小学教务处", "启明小学", "市一中", "北京图文广告", "碧水小区物业", "老王面馆", LONG].map(
      (customer, index) => ({
        customer,
        unpaid: `${2360 - index * 300}.00`,
        total: "2480.00",
        date: `2026-12-${28 - index}`,
        code: index === 3 ? null : `GD26121${index}0006`,
      }),
    ),
    note: "合计：应收 9630.00，未结 6430.00",
  },
  {
    kind: "chart",
    title: "近三个月",
    labels: ["十月", "十一月", "十二月"],
    series: [
      { name: "营业额", data: [15_400, 16_300, 18_260] },
      { name: "支出", data: [9_100, 11_800, 9_600] },
    ],
  },
  {
    kind: "chart",
    chart: "line",
    title: "营业额走势",
    unit: "元",
    labels: ["第一周", "第二周", "第三周", "第四周"],
    series: [
      { name: "营业额", data: [3_900, 4_200, 5_100, 5_060] },
      { name: "支出", data: [2_100, 2_800, 1_900, 2_800] },
    ],
  },
  {
    kind: "chart",
    chart: "line",
    title: "每天单数",
    unit: "单",
    labels: Array.from({ length: 14 }, (_, day) => `12-${String(day + 1).padStart(2, "0")}`),
    series: [
      { name: "开单", data: [21, 34, 28, 40, 31, 12, 8, 26, 33, 37, 41, 36, 14, 9] },
      { name: "退单", data: [1, 0, 2, 0, 1, 0, 0, 3, 0, 1, 0, 2, 0, 0] },
    ],
  },
  {
    kind: "chart",
    title: "各店纸张用量",
    unit: "包",
    labels: ["A4", "A3", "蓝图纸"],
    series: ["旗舰店", "学府路店", "高新店", "城东店", "机场店"].map((name, shop) => ({
      name,
      data: [40 - shop * 6, 22 + shop * 3, shop === 1 ? -9 : 9],
    })),
  },
  { kind: "markdown", title: "小结", text: "生意在变好，\n先催两家老欠款的客户。" },
  {
    kind: "diff",
    title: "建议改动",
    fields: [
      { label: "账期", from: 60, to: 30 },
      { label: "备注", from: null, to: LONG },
    ],
    note: "只是建议，没有改动任何档案。",
  },
  {
    kind: "timeline",
    title: "最近往来",
    items: [
      { title: "晨光付款 800 元", at: "昨天 16:20", detail: "微信，抵 GD2612180006" },
      { title: "开单 1,480 元", at: "12-29 09:12" },
    ],
  },
  {
    kind: "actions",
    title: "接着看",
    actions: [
      { label: "打开应收账款", primary: true, hint: "只看未结的", action: { type: "navigate", page: "receivables" } },
      { label: "看这家的单据", action: { type: "filter", page: "orders", filters: { search: "晨光" } } },
    ],
  },
  { kind: "file", title: "未结客户名单", filename: "未结客户.xlsx", artifactId: "book-1", note: "3 位客户" },
  {
    kind: "fileGroup",
    title: "这次的文件",
    groups: [
      {
        label: "图纸",
        files: [
          { name: "一层平面.pdf", kind: "pdf", status: "parsed", pages: 4, tables: 1, summary: "A1 蓝图" },
          { name: "展板手稿.jpg", kind: "image", status: "parsed", pages: 1, ocr: 41 },
        ],
      },
      { label: "", files: [{ name: "画册文字.docx", kind: "word", status: "deferred" }] },
    ],
  },
];

/**
 * One card for each state that readConfirmation can tell apart. "write-off" is manual in the card
 * and has a red line in its draft, "customer" sets requiresConfirm to false and so demands no
 * check, "lacking" meets a draft with two missing entries, and "unknown" has no draft at all,
 * which blocks the press.
 */
const CONFIRMING = [
  {
    kind: "confirm",
    title: "修改单据 GD2612290014",
    draftId: "edit",
    fields: [
      { label: "交期", from: "2026-12-31 18:00", to: "2027-01-04 10:00" },
      { label: "备注", from: null, to: "寒假前送到教务处" },
    ],
  },
  {
    kind: "confirm",
    title: "客户折扣",
    draftId: "discount",
    fields: [{ label: "协议折扣率", from: 95, to: 85 }],
  },
  {
    kind: "confirm",
    title: "核销尾款 18.00 元",
    summary: "华美广告 · GD2612150002 · 喷绘布",
    draftId: "write-off",
    manual: true,
  },
  { kind: "confirm", title: "新客户", draftId: "customer", summary: "启明小学教务处", requiresConfirm: false },
  { kind: "confirm", title: "补一张支出", draftId: "lacking", fields: [{ label: "金额", from: null, to: 320 }] },
  { kind: "confirm", title: "草稿不见了", draftId: "unknown" },
];

/**
 * Each id is the draftId of a card in CONFIRMING. The pending dual-control approval holds back
 * "discount", while "lacking" is blocked by its missing list, which missingText turns into
 * "还缺：收款方、类别，先在对话里补上再试。".
 */
const DRAFTS = [
  { id: "edit", type: "order", title: "改单", update: { orderId: "o-1" } },
  {
    id: "discount",
    type: "customer",
    title: "折扣",
    approval: { id: "a-1", status: "pending", level: "dual-control" },
  },
  {
    id: "write-off",
    type: "order",
    title: "核销",
    redline: { text: "核销会改动已收金额，助手不执行", level: "manual" },
  },
  { id: "customer", type: "customer", title: "新客户" },
  { id: "lacking", type: "expense", title: "支出", missing: ["收款方", "类别"] },
];

/**
 * Spread before the card's own members, so a card below could still replace either of them.
 */
const texts = { title: LONG, note: LONG };
/**
 * The same long text in the places where a card shows words, to see wrapping and overflow. Its
 * redline makes the confirm card demand typing, so the long text and the input appear together.
 * The action is an empty object because only its label matters here.
 */
const LONG_TEXTS = [
  { kind: "kpi", ...texts, metrics: [{ label: LONG, value: LONG, unit: LONG, hint: LONG }] },
  { kind: "table", ...texts, columns: [{ key: "a", label: LONG }], rows: [{ a: LONG }] },
  { kind: "chart", ...texts, labels: [LONG, LONG], series: [{ name: LONG, data: [1, 2] }] },
  { kind: "markdown", ...texts, text: LONG.repeat(4) },
  { kind: "timeline", title: LONG, items: [{ title: LONG, at: "昨天", detail: LONG }] },
  { kind: "actions", ...texts, actions: [{ label: LONG, action: {} }] },
  { kind: "file", ...texts, filename: LONG },
  { kind: "fileGroup", ...texts, groups: [{ label: LONG, files: [{ name: LONG, kind: "pdf", summary: LONG }] }] },
  { kind: "confirm", ...texts, summary: LONG, redline: LONG, fields: [{ label: LONG, from: LONG, to: LONG }] },
];

/**
 * The kinds in order of first appearance, each once, though chart occurs four times among the
 * sound cards. "confirm" comes in through CONFIRMING alone.
 */
const KINDS = [...new Set([...SOUND, ...CONFIRMING].map(({ kind }) => kind))];
/**
 * The replacement is picked by place of the card plus place of the member, modulo 7. The first
 * card gets { a: 1 } as title, ["x"] as metrics and 7 as note; the second starts one further, with
 * ["x"] as title and 7 as columns. So a title meets different values from card to card. ["x"] is a
 * real array, so code that asks only for an array still meets a wrong entry. Adding or moving a
 * value here changes the pairings of the damaged cards.
 */
const ODD = [{ a: 1 }, ["x"], 7, null, "text", Number.NaN, true];

/** Every member of every sound card in turn replaced by a value of another kind. */
const WRONG_MEMBERS = SOUND.flatMap((block, at) =>
  Object.keys(block)
    .filter((member) => member !== "kind")
    .map((member, index) => ({ ...block, [member]: ODD[(at + index) % ODD.length] })),
);

/**
 * Here the lists mostly are lists and the damage sits one level deeper: null among the metrics, an
 * object as a cell, a series without data, a label that is null. Checking the outer member alone
 * would let these through to the card.
 */
const WRONG_ENTRIES = [
  { kind: "kpi", title: "数值不是数字", metrics: [null, 3, { label: {}, value: { yuan: 3 }, tone: "pink" }] },
  { kind: "table", title: "格子里是对象", columns: [{ key: "a" }, 5], rows: [{ a: { b: 1 } }, null, { a: [1] }, {}] },
  { kind: "chart", title: "少了几个月", labels: ["一月", null, "三月"], series: [{ name: "营业额" }, { data: ["x"] }] },
  { kind: "chart", chart: "pie", title: "没有这种图", labels: [1, 2], series: [{ data: [null, 4] }, "x"] },
  { kind: "confirm", title: { text: 1 }, fields: "none", draftId: 7 },
];

/**
 * The keys double as the names readSample accepts, so renaming one breaks its callers at compile
 * time. The last group ends with a kind that no other sample has and with two entries that are no
 * objects.
 */
export const BLOCK_SAMPLES = {
  各种卡片: SOUND,
  确认与审批: CONFIRMING,
  长文字: LONG_TEXTS,
  没有内容: KINDS.map((kind) => ({ kind })),
  残缺的回答: [...WRONG_ENTRIES, ...WRONG_MEMBERS, { kind: "video" }, null, "text"],
};

/**
 * Reads anew at each call, and takes the same way in as an answer does, so cards get normalised
 * blocks rather than the raw literals above.
 */
export const readSample = (name: keyof typeof BLOCK_SAMPLES) => filterSupportedBlocks(BLOCK_SAMPLES[name]);

/**
 * The type guard is what turns the list into HarnessDraft[]; a draft that readDraft rejects would
 * drop out silently and its card would look like the one with the unknown draft. map also hands
 * over the index, which a second parameter of readDraft would receive.
 */
export const SAMPLE_DRAFTS = DRAFTS.map(readDraft).filter((draft): draft is HarnessDraft => draft !== null);
