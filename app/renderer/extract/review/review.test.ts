import { describe, expect, test } from "vitest";
import { orderTotals } from "../../core/orderMath";
import { customer } from "../../core/records/samples/customer";
import { product } from "../../core/records/samples/product";
import { draftItemsToOrderItems, matchDraftCustomer, readOrderDraft } from "../../parts/handoff/orderDrafts";
import { sampleExtract } from "../samples";
import { buildResult } from "../session/buildResult";
import type { ExtractFileEntry } from "../session/extractState";
import {
  chooseProduct,
  leavePriceOpen,
  settleRow,
  takeSimilarPrice,
  tickFile,
  typePage,
  typePrice,
  typeSpec,
} from "./editRow";
import { checkReview, editRow, finishReview, mergeRows, settleConflict, startReview } from "./review";
import { nameCustomer } from "./reviewCustomer";
import type { ReviewInput, ReviewState } from "./reviewState";

const kt = product({ id: "kt", name: "KT板", spec: "", unit: "平米", price: 70, cost: 20, category: "写真喷绘" });
const color = product({ id: "color", name: "彩打", spec: "", unit: "张", price: 1.5, cost: 0.5, category: "彩色打印" });
const regular = customer({ id: "c1", name: "李四", discountRate: 70, prices: [{ productId: "color", price: 1 }] });
const other = customer({ id: "c2", name: "李四光学", prices: [{ productId: "color", price: 1.2 }] });
const customers = [regular, other, customer({ id: "c3", name: "散客-老李", discountRate: 80 })];
const products = [kt, color];

const entry = { id: "f1", role: "source", kind: "pdf", kindLabel: "PDF", hash: "h" } as ExtractFileEntry;

function inputOf(
  lines: readonly string[],
  { note = "", ...more }: { note?: string } & Record<string, unknown> = {},
): ReviewInput {
  const extract = sampleExtract(lines, more);
  const source = { fileName: "a.pdf", textChars: 100, usedVision: false, elapsedMs: 1, pageCount: 4 };
  const result = buildResult({
    read: [{ part: { fileId: "f1", fileName: "a.pdf", extract }, source, notes: [], alerts: [] }],
    files: [{ ...entry, pageCount: 4, file: new File(["x"], "a.pdf") }],
    failureLines: [],
    note,
    priceBook: null,
    customers,
    products,
  });
  return { result, note, customers, products, priceBook: null, showProfit: true };
}

const ticked = (state: ReviewState): ReviewState => ({
  ...state,
  customerChecked: true,
  quantitiesChecked: true,
  pricesChecked: true,
  overlapConfirmed: true,
});
const codes = (input: ReviewInput, state: ReviewState) =>
  checkReview(input, state).review.issues.map(({ code }) => code);

/** The order that order entry makes of the draft. */
function enter(input: ReviewInput, state: ReviewState) {
  const form = readOrderDraft(structuredClone(finishReview(input, state).draft));
  if (!form) throw new Error("no draft");
  return {
    lines: draftItemsToOrderItems(form, products),
    customer: matchDraftCustomer(form, { customers, customerId: "", rateTouched: false }),
  };
}

test("what was read correctly is taken over as it is, the list's prices at the customer's rate, and sums agree", () => {
  const input = inputOf(["彩打 | A4 | 100 张", "KT板 | 60×90cm | 2 张", "KT板 | 60×90cm | 2 张 | 45"], {
    customer: { name: "李四", confidence: 0.95 },
    order: { deliveryAt: "2025-06-03 09:30" },
    totals: { amountCents: 26560 },
  });
  const state = ticked(startReview(input));
  const check = checkReview(input, state);
  expect([check.canHandOff, check.total, check.discounted, check.review.showFinalTotal]).toEqual([
    true,
    265.6,
    212.92,
    true,
  ]);
  expect(codes(input, state)).toEqual(["discount_below_floor", "approval_required", "page_overlap"]);
  const { draft, correctedFields } = finishReview(input, state);
  expect([draft.total, correctedFields, draft.customerId, draft.deliveryAt]).toEqual([
    212.92,
    0,
    "c1",
    "2025-06-03 09:30",
  ]);
  const { lines, customer: found } = enter(input, state);
  expect(orderTotals(lines).totalAmount).toBe(212.92);
  expect(lines.map(({ qty, unit, price, cost }) => [qty, unit, price, cost])).toEqual([
    [100, "张", 0.7, 0.5],
    [1.08, "平米", 49, 20],
    [2, "张", 45, 10.8],
  ]);
  expect(found).toMatchObject({ customerId: "c1", discountRate: 70 });
});

describe("the customer", () => {
  const input = inputOf(["彩打 | A4 | 100 张"], { customer: { name: "李四", confidence: 0.95 } });
  const state = ticked(startReview(input));

  test.each([
    ["李四广告", null, 100, 1.5],
    ["散客", null, 100, 1.5],
    ["", null, 100, 1.5],
    ["李四光学", "c2", 100, 1.2],
    ["李四", "c1", 70, 1],
  ])("named “%s” is the record %s, with its own discount and prices", (name, customerId, discountRate, price) => {
    const { lines, customer: found } = enter(input, nameCustomer(input, state, name));
    expect([found.customerId, found.discountRate, lines[0]?.price]).toEqual([customerId, discountRate, price]);
  });

  test("pays what the document or the card says, and gets the own discount on the list's prices", () => {
    const priced = inputOf(["彩打 | A4 | 100 张 | 2", "胶装 | A4 | 3 本 | 15"], {
      customer: { name: "李四", confidence: 1 },
    });
    const agreed = ticked(startReview(priced));
    const typed = editRow(agreed, agreed.rows[0]!.id, (row) => typePrice(row, "1"));
    const listed = editRow(agreed, agreed.rows[0]!.id, (row) => chooseProduct(row, "color"));
    const sums = [agreed, typed, listed].map((each) => {
      const { total, discounted } = checkReview(priced, each);
      return [total, discounted, finishReview(priced, each).draft.hasAgreedPrices];
    });
    expect(sums).toEqual([
      [245, 245, true],
      [145, 145, true],
      [145, 115, true], // 100 × 70 % + 45
    ]);
  });

  test("leaves the margin of what they pay, after their discount", () => {
    const costly = { ...input, products: [{ ...color, cost: 0.35 }] };
    const { discounted, profit, review } = checkReview(costly, state);
    expect([discounted, profit?.marginBp, review.marginBp]).toEqual([70, 5000, 5000]);
  });

  test("of another name than the matched one is told to be unknown, and to be checked anew", () => {
    const renamed = nameCustomer(input, state, "李四广告");
    expect(codes(input, renamed)).toContain("customer_unmatched");
    expect(checkReview(input, renamed).reasons).toEqual(["勾选确认"]);
  });

  test("keeps a price that was typed for the line", () => {
    const typed = editRow(state, state.rows[0]!.id, (row) => typePrice(row, "0.8"));
    expect(nameCustomer(input, typed, "李四光学").rows[0]?.price).toBe("0.8");
  });

  test("who may be several is chosen, or is a walk-in", () => {
    const unclear = inputOf(["彩打 | A4 | 100 张"], { customer: { name: "李四光", confidence: 0.9 } });
    const start = ticked(startReview(unclear));
    expect(unclear.result.mapped.archive.customer.status).toBe("ambiguous");
    expect(checkReview(unclear, start).reasons).toEqual(["系统校验阻断项"]);
    expect(checkReview(unclear, ticked(nameCustomer(unclear, start, "李四", "c1"))).canHandOff).toBe(true);
    const walkIn = nameCustomer(unclear, start, " ");
    expect(checkReview(unclear, walkIn)).toMatchObject({ canHandOff: true, customerName: "散客", isWalkIn: true });
    expect(finishReview(unclear, walkIn).draft.missing).toContain("客户");
  });
});

describe("a line", () => {
  test("without a price stops the order until it is left open, and then comes without a sum", () => {
    const input = inputOf(["胶装 | A4 | 3 本", "彩打 | A4 | 10 张"]);
    const start = ticked(startReview(input));
    const [first] = start.rows;
    expect(checkReview(input, start).reasons).toEqual(["名称 / 数量 / 单价", "系统校验阻断项"]);
    const open = editRow(start, first!.id, leavePriceOpen);
    expect(checkReview(input, open).reasons).toEqual(["名称 / 数量 / 单价"]);
    const confirmed = editRow(open, first!.id, (row) => ({ ...row, pendingConfirmed: true }));
    expect(checkReview(input, confirmed)).toMatchObject({ canHandOff: true, total: 15, review: { totalCents: null } });
    const { draft } = finishReview(input, confirmed);
    expect(draft).toMatchObject({
      total: 0,
      items: [{ price: 0, amount: 0, gapKey: `pending-${first!.id}` }, { price: 1.5 }],
    });
    expect([draft.missing.includes("待定价"), draft.note.endsWith("有行待定价，未显示最终合计。")]).toEqual([
      true,
      true,
    ]);
    expect(readOrderDraft(draft)?.items.map(({ isPriceOpen }) => isPriceOpen)).toEqual([true, false]);
  });

  test("counts a typed price in whole cents everywhere", () => {
    const input = inputOf(["单页 | A4 | 10000 张 | | 680"]);
    const start = ticked(startReview(input));
    const typed = editRow(start, start.rows[0]!.id, (row) => typePrice(row, "0.068"));
    const { total, review } = checkReview(input, typed);
    expect([total, review.totalCents, finishReview(input, typed).draft.items[0]]).toEqual([
      700,
      70000,
      expect.objectContaining({ price: 0.07, amount: 700 }),
    ]);
    expect(settleRow(typed.rows[0]!).price).toBe("0.07");
  });

  test("has the area of a corrected size, unless that was measured", () => {
    const input = inputOf(["KT板 | 60×90cm | 4 张"]);
    const start = ticked(startReview(input));
    const correct = (qty = "") =>
      editRow(start, start.rows[0]!.id, (row) =>
        settleRow({ ...typeSpec(row, "120×240cm"), qty: qty || row.qty, name: "展板" }),
      );
    expect([start.rows[0]!.qty, correct().rows[0]!.qty, correct("11.5").rows[0]!.qty]).toEqual([
      "2.16",
      "11.52",
      "11.5",
    ]);
    expect(finishReview(input, correct()).draft).toMatchObject({ total: 806.4, taskName: "展板" });
    // A product's own words bring no other size.
    expect(settleRow({ ...start.rows[0]!, spec: "整板 120×240cm" }).qty).toBe("2.16");
  });

  test("that becomes another product is counted as that one is sold", () => {
    const input = inputOf(["KT板展板 | 60×90cm | 2 张"]);
    const row = { ...startReview(input).rows[0]!, productCandidates: [] };
    const offered = { productId: "kt", name: "KT板", spec: "5mm", unit: "平米", price: 70, confidence: 1, reason: "" };
    const counted = { ...row, unit: "张", qty: "2", productCandidates: [offered] };
    expect(chooseProduct(typeSpec(counted, "120×90cm"), "kt").qty).toBe("2.16");
    const chosen = chooseProduct(counted, "kt");
    expect(chosen).toMatchObject({ qty: "1.08", unit: "平米", price: "70", spec: "5mm 60×90cm", priceStatus: "ok" });
    const boxed = { ...row, unit: "张", qty: "500", productCandidates: [{ ...offered, unit: "盒" }] };
    expect(takeSimilarPrice(boxed).warnings).toEqual([expect.stringContaining("按「张」写，单价按「盒」算")]);
  });

  test("names the pages that it is made of", () => {
    const input = inputOf(["彩打 | A4 | 10 张"]);
    const [row] = startReview(input).rows;
    const ranged = typePage(typePage(row!, "f1", "pageFrom", "3"), "f1", "pageTo", "9");
    const state = editRow(ticked(startReview(input)), row!.id, () => ranged);
    expect(codes(input, state)).toContain("page_range_exceeds");
    expect(finishReview(input, state).draft.items[0]?.remark).toBe("a.pdf 第 3-9 页");
    const unsourced = editRow(state, row!.id, (each) => tickFile(each, "f1", false));
    expect(codes(input, unsourced)).toEqual(expect.arrayContaining(["source_file_missing", "file_unused"]));
  });
});

test("where note and file differ, the user decides once", () => {
  const input = inputOf(["KT板 | 60×90cm | 2 张"], { note: "KT板 3 张" });
  const start = ticked(startReview(input));
  const { openConflicts, canHandOff } = checkReview(input, start);
  expect([start.rows[0]?.qty, canHandOff]).toEqual(["1.62", false]);
  const settled = settleConflict(start, openConflicts[0]!, "file");
  expect([settled.rows[0]?.qty, checkReview(input, settled).canHandOff]).toEqual(["1.08", true]);
});

test("lines of the same goods can be joined, and no others", () => {
  const input = inputOf(["胶装 | | 2 本 | 5", "铁圈装订 | | 3 本 | 5", "胶装 | | 4 本 | 5"]);
  const state = startReview(input);
  expect(checkReview(input, state).mergeableGroups).toBe(1);
  expect(mergeRows(state).rows.map(({ name, qty }) => [name, qty])).toEqual([
    ["胶装", "6"],
    ["铁圈装订", "3"],
  ]);
});

test("questions are answered by the document where it can, and else by the user", () => {
  const question = (id: string, text: string, labels: string[]) => ({
    id,
    question: text,
    options: labels.map((label) => ({ label })),
    required: true,
  });
  const input = inputOf(["彩打 | A4 | 10 张"], {
    brief: { category: "标书", requirements: ["封面覆 哑膜"] },
    questions: [question("film", "覆什么膜？", ["哑膜", "亮膜"]), question("side", "单双面？", ["单面", "双面"])],
  });
  const start = ticked(startReview(input));
  expect([start.answers, checkReview(input, start).reasons]).toEqual([{ film: "哑膜" }, ["必答追问"]]);
  const { draft } = finishReview(input, { ...start, answers: { ...start.answers, side: "双面" } });
  expect(draft.requirement).toBe("封面覆 哑膜\n覆什么膜？ → 哑膜\n单双面？ → 双面");
});
