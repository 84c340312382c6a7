import { toDraftKind } from "../../../cloud/ai/draftFields";
import type { HarnessDraft } from "../../../cloud/ai/harnessAnswers";
import { datePart } from "../../../core/basics/dates";
import { formatFixed } from "../../../core/basics/numbers";
import { asObject, asText } from "../../../core/basics/values";
import type { Can } from "../../../core/figureRights";
import { DRAFT_FORM_PAGES, PAGE_TITLES, type PageKey } from "../../../core/pageTitles";
import { ordersOfQuotes } from "../../../core/quotedOrders";
import type { OrderDraft } from "../../../extract/drafts/orderDraft";
import { offerDraft } from "../../../extract/drafts/publishDrafts";
import { draftAsSaved } from "../../../extract/drafts/quoteDraft";
import { offerOf } from "../../../extract/drafts/quoteRevision";
import { replaceOrderQuestion } from "../../../extract/drafts/replaceTypedOrder";
import { type EditEntity, type EditHandoff, publishEditHandoff } from "../../../parts/handoff/handoffs";
import { mayOpen } from "../../../parts/navigation";
import { requestNavigation } from "../../../parts/navigationBroker";
import { userLeavesFor } from "../actions/leaving";
import type { Panel } from "../panel";
import { isPerhapsBooked, settleDraft } from "./settledDrafts";

interface Target {
  page: PageKey;
  /** The record that the page is to show. */
  id?: string;
}

export const NOT_TAKEN = "没带入成功，请到对应页面手动处理";

/**
 * The one way of a draft into a page, on a press of the user: the page opens, then it is handed the draft. Only what the
 * page took counts. Unsaved work on the way is the user's to give up; then it goes on by itself, as `next` tells them.
 */
export async function bringToPage(
  panel: Panel,
  { page, id }: Target,
  hand: () => Promise<boolean>,
  next = "把草稿带过去",
): Promise<boolean> {
  const { toast, can } = panel.app();
  if (!mayOpen(page, can)) {
    toast("当前账号没有查看该页面的权限", "info");
    return false;
  }
  const way = await requestNavigation(page, id ? { id } : undefined);
  if (!way.ok) {
    if (way.reason !== "blocked-by-dirty") {
      toast(NOT_TAKEN, "error");
      return false;
    }
    const here = panel.page() === "new" ? "开单页" : "页面";
    toast(`当前${here}还有没保存的内容；点「放弃并离开」会自动${next}`, "info");
    if (!(await userLeavesFor(page))) return false;
  }
  const isTaken = await hand();
  if (isTaken) panel.stepAside();
  return isTaken;
}

/** The page that is closed to the user, so that the draft gets nowhere whatever the owner says; nothing when it is open. */
export function closedPageOf({ type, update }: HarnessDraft, can: Can): string | undefined {
  const kind = toDraftKind(type);
  const page = update ? "new" : DRAFT_FORM_PAGES[kind];
  const isOpen = mayOpen(page, can) && (kind !== "customer" || can("manageCustomers"));
  return isOpen ? undefined : PAGE_TITLES[page];
}

/** Asks before a page gets the same draft again that may have been saved there: it would be booked twice. */
export const mayTake = async (panel: Panel, draft: object): Promise<boolean> =>
  !isPerhapsBooked(draft, panel.app()) ||
  panel.askUser({
    title: "这份草稿已经带入过",
    message: "上次带入之后有新保存的账目。请先看看是不是这一笔：保存过再带入，就会重复记账。",
    confirmText: "再带入一次",
  });

/** Whether its quote has no order yet, or the user wants another one: the customer would owe it twice. */
async function isWantedOnce(panel: Panel, draft: OrderDraft): Promise<boolean> {
  const made = ordersOfQuotes(panel.app().orders).get(draft.quoteId ?? "");
  if (!made) return mayTake(panel, draft);
  return panel.askUser({
    title: "这份报价已经开过单",
    message: `${datePart(made.createdAt)} 已照它开了 ${made.code}。再开就是第二张单，客户要多付一次。`,
    confirmText: "再开一张",
  });
}

/** Asks before an order is made of what a quote said before it was changed, perhaps by a colleague. */
async function isAsQuoted(panel: Panel, { quoteId, quoted, total, due = total }: OrderDraft): Promise<boolean> {
  const { quotes, customers } = panel.app();
  const quote = quoteId && quotes.find(({ id }) => id === quoteId);
  if (!quote || offerOf(draftAsSaved({ items: [], source: "local" }, quote, customers)) === quoted) return true;
  return panel.askUser({
    title: "报价单改过了",
    message: `这张草稿应收 ${formatFixed(due)} 元，报价单现在是 ${formatFixed(quote.totalAmount)} 元。要按新的开单，请取消，再说一遍「按这个报价开单」。`,
    confirmText: "仍按草稿开单",
  });
}

/** Fills order entry; the page tells what it took. What is typed there is replaced only when the user agrees. */
export async function bringOrderDraft(panel: Panel, draft: OrderDraft): Promise<boolean> {
  if (!(await isWantedOnce(panel, draft)) || !(await isAsQuoted(panel, draft))) return false;
  const isTaken = await bringToPage(panel, { page: "new" }, async () => {
    const outcome = await offerDraft("order", draft);
    if (outcome === "done") return true;
    if (outcome === "blocked") return replaceTypedOrder(panel, draft);
    panel.app().toast(NOT_TAKEN, "error");
    return false;
  });
  if (isTaken) {
    settleDraft(draft);
    const { current: memory } = panel.conversation.memory;
    if (!memory.lastOrderDraft || memory.lastOrderDraft.id === draft.id) memory.isOrderDraftTaken = true;
  }
  return isTaken;
}

/** Order entry has refused the draft because something is typed there. */
export async function replaceTypedOrder(panel: Panel, draft: unknown): Promise<boolean> {
  const customerName = asText(asObject(draft).customerName);
  if (!(await panel.askUser(replaceOrderQuestion({ customerName })))) return false;
  if ((await offerDraft("order", draft, { replacesTyped: true })) === "done") return true;
  panel.app().toast("开单页现在不能接收草稿，请稍后再试", "error");
  return false;
}

/** Fills the quote editor; the page tells what it took. */
export const bringQuoteDraft = (panel: Panel, draft: unknown) =>
  bringToPage(panel, { page: "quoteEdit" }, async () => {
    const isTaken = (await offerDraft("quote", draft)) === "done";
    if (isTaken) settleDraft(asObject(draft));
    else panel.app().toast(NOT_TAKEN, "error");
    return isTaken;
  });

const EDITOR_PAGES: Readonly<Record<EditEntity, PageKey>> = {
  customer: "customers",
  product: "products",
  expense: "expenses",
};

/** Opens a record with changed values. */
export const bringEdit = (panel: Panel, edit: EditHandoff) =>
  bringToPage(panel, { page: EDITOR_PAGES[edit.entity] }, async () => {
    const isTaken = await publishEditHandoff(edit);
    if (isTaken) panel.app().toast("已打开页面并带入修改，请核对后保存（助手没有写库）", "info");
    else panel.app().toast(NOT_TAKEN, "error");
    return isTaken;
  });
