/*
 * Draws the cards for quotes, orders, queries, clarifying questions and screen actions from fixed
 * samples. Most handlers do nothing. The exception is the order with open prices: it keeps a
 * message list in state and runs the real functions for price gaps on it, so a click changes the
 * draft that is drawn next. The samples carry finished totals, which means that changing a line's
 * price or quantity calls for changing the sums by hand.
 */
import { useState } from "react";
import { product } from "../../../core/records/samples/product";
import type { OrderDraft, OrderDraftItem, PriceGap } from "../../../extract/drafts/orderDraft";
import type { QuoteDraft } from "../../../extract/drafts/quoteDraft";
import type { AssistantReply } from "../../answers/assistantReply";
import type { QueryResult } from "../../answers/querySpec";
import type { AssistantMessage } from "../message";
import { ClarifyCard } from "./ClarifyCard";
import { OrderDraftCard } from "./OrderDraftCard";
import { applyGapCandidate, skipPriceGap } from "./priceGaps";
import { QueryResultCard } from "./QueryResultCard";
import { QuoteDraftCard } from "./QuoteDraftCard";
import { Showcase } from "./Showcase";
import { UiPlanCard } from "./UiPlanCard";

export const title = "助手：草稿、查询与追问卡片";

const nothing = () => undefined;

/**
 * The lines add up to 2880 + 1000 + 300 = 4180, which is 180 over the budget of 4000, as the note
 * says. Two lines share the product p2, one of them without group and spec, so a product id does
 * not identify a line.
 */
const QUOTE: QuoteDraft = {
  title: "启明小学 报价",
  customerName: "启明小学",
  budget: 4000,
  items: [
    {
      productId: "p1",
      group: "复印打印",
      name: "彩色打印",
      spec: "A4 双面 157g 铜版纸",
      unit: "张",
      qty: 2400,
      price: 1.2,
      amount: 2880,
    },
    { productId: "p2", group: "后道加工", name: "胶装", spec: "A4", unit: "本", qty: 200, price: 5, amount: 1000 },
    { productId: "p2", group: "", name: "胶装", spec: "", unit: "本", qty: 60, price: 5, amount: 300 },
  ],
  total: 4180,
  overBudget: true,
  note: "合计 4180.00 元，超出预算 180.00 元。数量是**建议值**，都可以在报价单里改。",
  source: "ai",
};

/**
 * One sheet for each of 36 copies at 6 yuan makes 216. Nothing is recalculated from the given
 * fields, so whoever changes the quantity or price must pass the amount as well.
 */
const line = (fields: Partial<OrderDraftItem>): OrderDraftItem => ({
  productId: "p1",
  name: "蓝图 A1",
  category: "复印打印",
  unit: "张",
  spec: "A1",
  qtyExpr: "1",
  qtyPerCopy: 1,
  copies: 36,
  qty: 36,
  price: 6,
  amount: 216,
  remark: "",
  ...fields,
});
/**
 * A line that has no product and no price yet. Its gapKey must equal the key of an entry in
 * priceGaps, as that ties the line to its gap.
 */
const waiting = (gapKey: string, spec: string, qty: number) =>
  line({
    productId: "",
    name: "幼儿园改造施工图（含结构、给排水、电气三个专业）.pdf",
    category: "文件下单",
    spec,
    copies: qty,
    qty,
    price: 0,
    amount: 0,
    gapKey,
  });
/**
 * The suggested 7.5 is the 6 yuan of the A1 candidate plus a quarter, in step with the sheet's
 * length of 1051 mm against 841. The other candidate is priced by the square metre, so both units
 * appear.
 */
const gap = (fields: Partial<PriceGap>): PriceGap => ({
  key: "price-gap-1",
  itemIndex: 1,
  sizeLabel: "A1+1/4",
  sizeText: "594*1051mm",
  pages: 8,
  areaExpr: "0.594*1.051",
  suggestedName: "蓝图纸 A1+1/4",
  suggestedSpec: "594*1051mm",
  suggestedPrice: 7.5,
  suggestedFrom: "蓝图 A1",
  candidates: [
    { id: "p1", name: "蓝图 A1", spec: "594*841mm", unit: "张", price: 6, reason: "同系列不同幅面" },
    { id: "p2", name: "CAD 蓝图", spec: "", unit: "平方米", price: 12, reason: "按㎡通用价" },
  ],
  ...fields,
});

/**
 * 216 for the first line and 5.76 × 12 = 69.12 for the second give the total of 285.12.
 */
const ORDER: OrderDraft = {
  id: "odraft_1",
  customerName: "启明小学",
  taskName: "",
  projectName: "",
  requirement: "",
  deliveryAt: "2027-01-04 10:00",
  deliveryText: "2027-01-04 10:00",
  items: [line({}), line({ name: "覆膜", qtyExpr: "1.2*2.4", qty: 5.76, unit: "平方米", price: 12, amount: 69.12 })],
  total: 285.12,
  missing: [],
  note: "单价取自本店货品档案，数量、交期都可以在开单页改。",
  source: "local",
  risks: [{ level: "info", text: "该客户当前还有未结 360.00。" }],
};
/**
 * Each unpriced line comes with one entry in missing and one in priceGaps. The total of 216 is
 * that of the first line alone, since the waiting lines count 0. The second gap has neither
 * candidates nor a suggested price.
 */
const GAPS: OrderDraft = {
  ...ORDER,
  items: [line({}), waiting("price-gap-1", "A1+1/4", 8), waiting("price-gap-2", "A0", 2)],
  total: 216,
  missing: ["蓝图价目（A1+1/4）", "蓝图价目（A0）"],
  risks: [
    { level: "danger", text: "其中 1,860.00 已逾期（账期 30 天，最早一笔 46 天）。" },
    { level: "warn", text: "交期只剩半天。" },
    { level: "info", text: "该客户当前还有未结 3,240.00。" },
  ],
  priceGaps: [
    gap({}),
    gap({ key: "price-gap-2", sizeLabel: "A0", sizeText: "841*1189mm", pages: 2, suggestedPrice: 0, candidates: [] }),
  ],
};

/** The buttons of its price gaps work. */
function LiveOrderDraft() {
  // Made again on each render, but useState takes only the first one; later changes live in the
  // messages.
  const answer: AssistantReply = { answer: "", route: "", hint: "", followups: [], source: "local", orderDraft: GAPS };
  // The draft is wrapped in a message because the functions for price gaps take the whole list and
  // look for the message by its id. That is why the handlers below pass "m".
  const [messages, setMessages] = useState<AssistantMessage[]>([{ id: "m", role: "assistant", text: "", answer }]);
  // Read from the state, so a filled or skipped gap shows at once. The fallback satisfies the
  // type, as the list and its fields may be empty.
  const draft = messages[0]?.answer?.orderDraft ?? GAPS;
  return (
    <OrderDraftCard
      draft={draft}
      onUse={nothing}
      onDismiss={nothing}
      onCreatePrice={nothing}
      onUseCandidate={({ key }, { reason: _, ...fields }) =>
        setMessages(applyGapCandidate(messages, "m", key, product(fields), []))
      }
      onSkipGap={({ key }) => setMessages(skipPriceGap(messages, "m", key))}
    />
  );
}

/**
 * Dismissing is not among these, since one of the orders below is drawn with it and the other
 * without.
 */
const gapHandlers = { onUse: nothing, onCreatePrice: nothing, onUseCandidate: nothing, onSkipGap: nothing };

/**
 * The two rows add up to 3840 while the sum says 6430: sums cover all 7 matches, not only the rows
 * that are shown.
 */
const RESULT: QueryResult = {
  entity: "order",
  label: "单据",
  columns: [
    { key: "customerName", label: "客户", align: "left" },
    { key: "unpaidAmount", label: "未结", align: "right" },
    { key: "code", label: "单号", align: "left" },
  ],
  rows: [
    { customerName: "启明小学教务处", unpaidAmount: "2360.00", code: "GD2612180006" },
    { customerName: "启明小学", unpaidAmount: "1480.00", code: "GD2612290014" },
  ],
  total: 7,
  shown: 2,
  truncated: true,
  sums: [{ key: "unpaidAmount", label: "未结", value: "6430.00" }],
  route: "orders",
  handoff: {},
  describe: "单据 · 未结 > 0 · 2026-12-01 ~ 2026-12-31",
};

/**
 * Both questions have the same id, so an answer can be told apart only by its position. The last
 * option is long on purpose of the layout, to see it wrap.
 */
const CLARIFY: NonNullable<AssistantReply["clarify"]> = {
  intro: "还差两个信息，选一下我就能估算。",
  questions: [
    { id: "q", text: "大概要多少张？", options: ["50 张以内", "50~200 张", "200 张以上"] },
    {
      id: "q",
      text: "用什么纸？",
      options: ["250g 铜版纸", "彩色卡纸", "不确定，按你们平时给学校做奖状的那种纸来就行"],
    },
  ],
  state: {},
  question: "做一批奖状多少钱",
};

/**
 * Besides the full samples, this draws the sparse ones: a quote without lines, budget and note,
 * and an order whose line has no spec, category or price. The plan at the end has one step that
 * worked and one that failed.
 */
export const Section = () => (
  <>
    <Showcase
      cards={{
        报价: <QuoteDraftCard draft={QUOTE} onUse={nothing} onDismiss={nothing} />,
        空报价: (
          <QuoteDraftCard
            draft={{ ...QUOTE, items: [], total: 0, budget: 0, overBudget: false, note: "" }}
            onUse={nothing}
          />
        ),
        开单: <OrderDraftCard draft={ORDER} {...gapHandlers} onDismiss={nothing} />,
        "缺货品、缺内容": (
          <OrderDraftCard
            draft={{
              ...ORDER,
              items: [line({ spec: "", category: "", price: 0 })],
              missing: ["烫金", "异形模切"],
              deliveryText: "",
              note: "",
              risks: undefined,
            }}
            {...gapHandlers}
          />
        ),
      }}
    />
    <Showcase
      cards={{
        "缺价目（按钮可用）": <LiveOrderDraft />,
        查询: <QueryResultCard result={RESULT} onGoAll={nothing} />,
        追问: <ClarifyCard clarify={CLARIFY} onSubmit={nothing} />,
        只读动作: (
          <UiPlanCard
            plan={{
              title: "只读动作：跳页并定位",
              steps: [
                { type: "navigate", page: "receivables", label: "打开「应收账款」", status: "done" },
                {
                  type: "highlight",
                  anchor: "x",
                  label: "定位「收款」",
                  status: "failed",
                  detail: "没找到标记，可能当前页还没有这个字段",
                },
              ],
            }}
          />
        ),
      }}
    />
  </>
);
