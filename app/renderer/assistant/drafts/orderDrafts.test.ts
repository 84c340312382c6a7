import { describe, expect, test } from "vitest";
import { parseDeliveryText } from "./deliveryText";
import { findServedCustomer } from "./draftCustomers";
import { buildOrderDraft } from "./orderDraft";
import { isOrderDraftRevision, reviseOrderDraft } from "./orderRevision";
import { isOrderIntent, parseAreaQty, parseCopies, parseOrderText, parseSizeText } from "./orderText";

const BOARD = { id: "board", name: "KT板", category: "广告制作", spec: "", unit: "平方米", price: 30 };
const CARD = { id: "card", name: "名片", category: "", spec: "铜版纸", unit: "", price: 0.5 };

const SHEET = { id: "sheet", name: "打印", category: "", spec: "", unit: "张", price: 0.2 };

const [tuesday, friday, sunday] = ["2026-03-10", "2026-03-13", "2026-03-15"].map((day) => new Date(`${day}T10:00`));

describe("the sentence", () => {
  test.each([
    ["下单", true],
    ["帮我开一张名片的单", true],
    ["KT板1.2×2.4", true],
    ["做KT板", true],
    ["KT板覆膜", true],
    ["KT板12平", true],
    ["打印500张A4黑白", true],
    ["晒蓝图20张", true],
    ["打印A1白图5张", true],
    ["KT板和亚克力", false],
    ["这个月开了多少单", false],
    ["开单怎么操作", false],
    ["做KT板和做亚克力有什么区别", false],
    ["做KT板的报价", false],
    ["A4×100张", false],
    [" ", false],
  ])("%s orders something: %s", (text, orders) => {
    expect(isOrderIntent(text)).toBe(orders);
  });

  test.each([
    ["1.2米×2.4米", "1.2*2.4"],
    ["120×60", "1.2*0.6"],
    ["20×30", "20*30"],
    ["1200mm×600mm", "1.2*0.6"],
    ["60×90cm", "0.6*0.9"],
    ["120公分 乘 2米", "1.2*2"],
    ["尺寸是1.2X2.4。", "1.2*2.4"],
    ["600×900mm 5张", "0.6*0.9"],
    ["600×900mm张贴画", "0.6*0.9"],
    ["A4×100张", undefined],
    ["5×100张", undefined],
    ["0×90", undefined],
    ["0.01mm×5m", undefined],
  ])("the size in %s is %s", (text, expr) => {
    expect(parseSizeText(text)?.expr).toBe(expr);
  });

  test.each([
    ["三张海报", 3],
    ["2张 5张", 5],
    ["1,200张", 1200],
    ["十张", null],
    ["十二张", null],
    ["12个平方", null],
    ["3个平面设计", 3],
    ["3个工作日", null],
    ["50块钱", null],
    ["A4张", null],
  ])("%s counts %s pieces", (text, copies) => {
    expect(parseCopies(text)).toBe(copies);
  });

  test.each([
    ["12.5平米", 12.5],
    ["12个平方", 12],
    ["30 M²", 30],
    ["二十五平米", 25],
    ["叁拾平方", 30],
    ["一百二十平米", 120],
    ["一点五平米", null],
    ["0平米", null],
    ["3个平面设计", null],
  ])("%s are %s square metres", (text, area) => {
    expect(parseAreaQty(text)).toBe(area);
  });

  test.each([
    ["明天下午取", tuesday, "2026-03-11 15:00 明天下午"],
    ["后天送", tuesday, "2026-03-12 18:00 后天"],
    ["大后天中午", tuesday, "2026-03-13 12:00 大后天中午"],
    ["周五交", friday, "2026-03-13 18:00 周五"],
    ["下周五", friday, "2026-03-20 18:00 下周五"],
    ["下周一", friday, "2026-03-16 18:00 下周一"],
    ["下星期天早上", friday, "2026-03-22 09:00 下星期日上午"],
    ["下下周一", sunday, "2026-03-30 18:00 下下周一"],
    ["3月20号上午要", friday, "2026-03-20 09:00 3月20号上午"],
    ["1月5日前送到", friday, "2027-01-05 18:00 1月5日"],
    ["60×91的KT板 2号取", friday, "2026-04-02 18:00 2号"],
    ["下个月20号要", friday, "2026-04-20 18:00 下个月20号"],
    ["5月1日的海报，交期改到28号", friday, "2026-03-28 18:00 28号"],
    ["正文5号字，要双面", friday, undefined],
    ["3日内要", friday, undefined],
    ["今晚8点前要", friday, "2026-03-13 20:00 今天晚上"],
    ["2月30号要", friday, undefined],
    ["下午", friday, undefined],
  ])("%s is a day", (text, now, day) => {
    const delivery = parseDeliveryText(text, now);
    expect(delivery ? `${delivery.date} ${delivery.time} ${delivery.text}` : undefined).toBe(day);
  });

  test.each([
    ["给晨光设计做一张展板", "晨光设计"],
    ["帮我做一张展板", ""],
    ["帮客户做一张展板", ""],
  ])("%s serves somebody", (text, name) => {
    expect(findServedCustomer(text)).toBe(name);
  });

  test("finds materials by their usual mistypes", () => {
    expect(parseOrderText("雪浮板复膜").materials).toEqual(["雪弗板", "雪浮板"]);
    expect(parseOrderText("给蓝图广告做展架", { customerNames: ["蓝图广告"] }).materials).toEqual(["展架"]);
  });
});

describe("the draft", () => {
  const read = (text: string) => ({ ...parseOrderText(text), delivery: parseDeliveryText(text, tuesday) });
  const picks = [{ productId: "board", qty: 1 }];

  test("says what the sentence said", () => {
    const text = "做一张1.2米×2.4米KT板，覆膜，明天下午取";
    const parsed = read(text);
    expect(parsed).toMatchObject({ materials: ["KT板"], crafts: ["覆膜"], copies: 1 });
    expect(parsed.dims).toEqual([{ text: "1.2米×2.4米", expr: "1.2*2.4" }]);
    const draft = buildOrderDraft(parsed, [BOARD], picks, "local");
    expect(draft).toMatchObject({
      taskName: "KT板 · 覆膜",
      projectName: "1.2米×2.4米 KT板",
      requirement: text,
      deliveryAt: "2026-03-11 15:00",
      deliveryText: "2026-03-11 15:00（明天下午）",
      items: [{ qtyExpr: "1.2*2.4", qtyPerCopy: 2.88, copies: 1, qty: 2.88, price: 30, amount: 86.4, spec: "" }],
      total: 86.4,
      missing: ["覆膜"],
    });
    expect(draft.note).toContain("「覆膜」在货品档案里没找到对应项目");
  });

  test.each([
    ["KT板 60×90cm 5张", BOARD, 1, ["0.6*0.9", 5, 2.7, ""]],
    ["KT板 12.5平米", BOARD, 1, ["12.5", 1, 12.5, ""]],
    ["KT板", BOARD, 4, ["4", 1, 4, ""]],
    ["KT板5张", BOARD, 4, ["1", 5, 5, ""]],
    ["名片200张 9×5.4cm", CARD, 1, ["1", 200, 200, "铜版纸 9×5.4cm"]],
    ["名片", CARD, 3, ["1", 3, 3, "铜版纸"]],
    ["打印200份每份30页", SHEET, 1, ["30", 200, 6000, ""]],
    ["打印5份，每份300张", SHEET, 1, ["300", 5, 1500, ""]],
    ["一份25页，双面打10份", { ...SHEET, name: "打印，双面" }, 1, ["13", 10, 130, ""]],
    ["打印30页", SHEET, 1, ["30", 1, 30, ""]],
  ])("%s becomes a line", (text, product, qty, line) => {
    const { items } = buildOrderDraft(read(text), [product], [{ productId: product.id, qty }], "ai");
    expect(items.map(({ qtyExpr, copies, qty, spec }) => [qtyExpr, copies, qty, spec])).toEqual([line]);
  });

  test("says which money it has not taken", () => {
    const noteOf = (text: string) => buildOrderDraft(read(text), [BOARD], picks, "local").note;
    expect(noteOf("做2张60×90cm的KT板，每张60元，已付100")).toMatch(/^\*\*你说的「每张60元、已付100」还没有算进去/);
    expect(noteOf("做2张60×90cm的KT板")).toMatch(/^单价取自本店货品档案/);
  });

  test("leaves out products that are gone", () => {
    const draft = buildOrderDraft(read("做KT板"), [CARD], picks, "local");
    expect([draft.items, draft.total, draft.taskName]).toEqual([[], 0, "KT板"]);
  });

  test.each([
    [
      "做2张60×90cm的KT板和一张1.2×2.4米的",
      [
        [2, 1.08],
        [1, 2.88],
      ],
      [],
    ],
    [
      "KT板60×90两块，120×240，3块",
      [
        [2, 1.08],
        [3, 8.64],
      ],
      [],
    ],
    [
      "做3块KT板，60×90两块，120×240一块",
      [
        [2, 1.08],
        [1, 2.88],
      ],
      [],
    ],
    [
      "KT板两块，60×90和120×240",
      [
        [1, 0.54],
        [1, 2.88],
      ],
      [],
    ],
    ["KT板60×90两块120×240三块", [[3, 1.62]], ["尺寸"]],
    ["做KT板", [[1, 1]], ["尺寸"]],
  ])("%s becomes a line for each size", (text, lines, missing) => {
    const draft = buildOrderDraft(read(text), [BOARD], picks, "local");
    expect(draft.items.map(({ copies, qty }) => [copies, qty])).toEqual(lines);
    expect(draft.missing).toEqual(missing);
  });

  test.each([
    ["做3张60×90cm的KT板，再加名片500张", { KT板: [3, 1.62, 48.6], 名片: [500, 500, 250] }],
    ["KT板和名片各2张", { KT板: [2, 2, 60], 名片: [2, 2, 1] }],
    ["KT板 60×90 三张 名片 500张", { KT板: [3, 1.62, 48.6], 名片: [500, 500, 250] }],
    ["KT板1米2乘2米4两块", { KT板: [2, 5.76, 172.8] }],
    ["一张KT板和两张名片，60×90cm", { KT板: [1, 0.54, 16.2], 名片: [2, 2, 1] }],
    ["做一条0.7×5米的条幅，2张KT板", { 条幅: [1, 5, 35], KT板: [2, 2, 60] }],
    ["条幅10米", { 条幅: [1, 10, 70] }],
  ])("%s measures each thing by itself", (text, lines) => {
    const banner = { id: "banner", name: "条幅", category: "", spec: "", unit: "米", price: 7 };
    const products = [BOARD, CARD, banner].filter(({ name }) => name in lines);
    const all = products.map(({ id }) => ({ productId: id, qty: 1 }));
    const { items } = buildOrderDraft(read(text), products, all, "local");
    expect(Object.fromEntries(items.map(({ name, copies, qty, amount }) => [name, [copies, qty, amount]]))).toEqual(
      lines,
    );
  });
});

describe("the next sentence", () => {
  const parsed = parseOrderText("做3张60×90cm的KT板");
  const draft = {
    ...buildOrderDraft(parsed, [BOARD], [{ productId: "board", qty: 1 }], "local"),
    risks: [{ level: "info", text: "kept" } as const],
  };

  test.each([
    ["客户改成晨光设计", { customerName: "晨光设计" }, "客户改成 晨光设计"],
    [
      "应该是12平米",
      { total: 360, items: [expect.objectContaining({ qty: 12, copies: 1, amount: 360 })] },
      "数量 12 平米",
    ],
    [
      "KT板改成5块",
      { total: 81, items: [expect.objectContaining({ qty: 2.7, copies: 5, amount: 81 })] },
      "「KT板」改成 5 份",
    ],
    ["交期改成后天上午", { deliveryAt: "2026-03-12 09:00" }, "交期 后天上午"],
  ])("%s", (text, change, what) => {
    expect(isOrderDraftRevision(text, draft)).toBe(true);
    expect(reviseOrderDraft(draft, text, tuesday)).toEqual({
      ...draft,
      ...change,
      deliveryText: "deliveryAt" in change ? "2026-03-12 09:00（后天上午）" : "",
      note: `这是在你上一张开单草稿上改的：${what}。`,
    });
  });

  test("that corrects nothing leaves the draft as it is", () => {
    expect(isOrderDraftRevision("谢谢", draft)).toBe(false);
    // That order is stored: taken for the draft, it would be entered a second time.
    expect(isOrderDraftRevision("把GD2612310009的交期改到后天上午", draft)).toBe(false);
    expect(isOrderDraftRevision("给老王做两张60×90的KT板，明天下午要", draft)).toBe(false);
    expect(isOrderDraftRevision(`客户改成晨光设计${"啊".repeat(80)}`, draft)).toBe(false);
    expect(isOrderDraftRevision("客户改成晨光设计", { items: [] })).toBe(false);
    expect(reviseOrderDraft(draft, "时间要改", tuesday)).toBe(draft);
    expect(reviseOrderDraft(draft, "KT板的售价改成85", tuesday)).toBe(draft);
    expect(reviseOrderDraft(draft, "刚才那笔房租改成3600", tuesday)).toBe(draft);
  });
});
