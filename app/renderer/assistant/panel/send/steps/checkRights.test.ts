/*
 * Tests which sentences reviseDraft takes for itself when an order draft already exists.
 * isCorrection builds a panel on the order page, puts a settled draft into both the conversation
 * and its memory, and returns what the step returns: true if it answers, false if it passes the
 * question on.
 */
import { expect, test } from "vitest";
import { customer } from "../../../../core/records/samples/customer";
import { order } from "../../../../core/records/samples/order";
import { product } from "../../../../core/records/samples/product";
import type { OrderDraft } from "../../../../extract/drafts/orderDraft";
import type { AppStore } from "../../../../state/appStore";
import { settleDraft } from "../../drafts/settledDrafts";
import { assistantMessage } from "../../message";
import { createPanel } from "../../panel";
import { createPanelView } from "../../panelView";
import type { Turn } from "../turn";
import { reviseDraft } from "./checkRights";

const CARDS = product({ id: "cards", name: "名片", unit: "盒", price: 30 });

/** Whether the sentence is taken for a correction of the draft that order entry has. */
async function isCorrection(question: string, orders: AppStore["orders"], since?: Partial<OrderDraft>) {
  const shop = { customers: [customer({ name: "光明小学" })], products: [CARDS], orders, expenses: [], suppliers: [] };
  const panel = createPanel({
    app: () => ({ ...shop, accounts: [], users: [], can: () => true }) as unknown as AppStore,
    page: () => "new",
    go: () => {},
    desktop: true,
    view: createPanelView(),
  });
  const lastOrderDraft = {
    id: "first",
    customerName: "光明小学",
    items: [{ productId: "cards", name: "名片", unit: "盒", spec: "", copies: 10, qty: 10, price: 30, amount: 300 }],
    missing: [],
  } as unknown as OrderDraft;
  settleDraft(lastOrderDraft);
  panel.conversation.add(assistantMessage("", { answer: { answer: "", orderDraft: lastOrderDraft } as never }));
  const memory = { task: "order", lastOrderDraft, isOrderDraftTaken: true };
  // With since, a second draft that is not taken yet replaces the first in memory, while the first
  // stays in the conversation. Without it next is undefined, which Object.assign skips.
  const next = since && { lastOrderDraft: { ...lastOrderDraft, ...since }, isOrderDraftTaken: false };
  Object.assign(panel.conversation.memory.current, memory, next);
  return reviseDraft({ panel, question, files: [], isCurrent: () => true } as unknown as Turn);
}

test("a payment corrects the draft in order entry until its order is saved", async () => {
  expect(await isCorrection("光明小学微信转了200", [])).toBe(true);
  // The far date places the order after the moment the draft was settled, so a payment no longer
  // belongs to the draft; a changed quantity still does.
  const saved = [order({ createdAt: "2999-01-01 10:00:00" })];
  expect(await isCorrection("光明小学微信转了200", saved)).toBe(false);
  expect(await isCorrection("改成5盒", saved)).toBe(true);
});

test("what is said of an earlier customer's order is no correction of the next one", async () => {
  const walkIn = { id: "second", customerName: "" };
  // The sentence names 光明小学, whose draft is the earlier one, while memory holds the nameless
  // second; the step still answers.
  expect(await isCorrection("刚才光明小学那单再加1盒名片", [], walkIn)).toBe(true);
});

test.each([
  "带我去统计报表",
  "打开客户档案",
  "最便宜的一单多少钱",
  "光明小学电话多少",
  "房租付了3800",
  "海报10张",
  "光明小学名片5盒，优惠10块，现金付了50",
])("%s corrects no draft", async (said) => expect(await isCorrection(said, [])).toBe(false));
