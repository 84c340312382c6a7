/*
 * Takes a draft the assistant has prepared from its card to the page that saves it, and keeps
 * three records in step meanwhile: the messages of the conversation, the kept drafts of the
 * current shop and user, and the approval held by the service. Confirming passes the checks first,
 * then registers the draft, fills the page, and only after the page has accepted it settles the
 * draft and records the handoff. Decisions of the owner flow the other way: they are read from the
 * service, compared with what has been saved, and written into the cards and kept drafts together.
 * Steps that wait for an answer check afterwards that the conversation or the user is still the
 * same.
 */
import { createLocalAction } from "../../../cloud/ai/assistantActions";
import { buildDraftDiff } from "../../../cloud/ai/draftDiff";
import { toDraftKind } from "../../../cloud/ai/draftFields";
import { forgetDraftHandoffs, recordDraftHandoff } from "../../../cloud/ai/draftHandoffs";
import { registerDraft } from "../../../cloud/ai/draftRegistry";
import { toDraftDiffWire } from "../../../cloud/ai/draftSummary";
import {
  decideHarnessApproval,
  getHarnessApproval,
  sendHarnessDraftDiff,
  sendHarnessFeedback,
} from "../../../cloud/ai/harness";
import type { DraftApproval, HarnessArtifact, HarnessDraft } from "../../../cloud/ai/harnessAnswers";
import {
  dropKeptDraft,
  isExpired,
  type KeptDraft,
  keepDraft,
  listKeptDrafts,
  needsOwner,
} from "../../../cloud/ai/keptDrafts";
import { findDraftSavedAs, findSavedAs, GIVEN_UP_LABELS } from "../../../cloud/ai/ownerRequests";
import { sendUndoFeedback } from "../../../cloud/ai/undoQueue";
import { isOutcomeUnknown } from "../../../cloud/cloudError";
import { getShopId } from "../../../cloud/session";
import { messageOf } from "../../../core/basics/texts";
import { asObject } from "../../../core/basics/values";
import { DRAFT_FORM_PAGES, type DraftKind, PAGE_TITLES, type PageKey } from "../../../core/pageTitles";
import { labelOf } from "../../../core/vocabulary";
import { exportWorkbook } from "../../../documents/exportWorkbook";
import { type OrderEditHandoff, publishOrderUpdateHandoff } from "../../../parts/handoff/handoffs";
import { recordRecentAction } from "../../../parts/handoff/pageStores";
import { runActions } from "../../tasks/actions/runActions";
import { describeDraftForAudit, draftListPage } from "../../tasks/draftAudit";
import { orderUpdateFromDraft } from "../../tasks/orderUpdate";
import { createActionHost } from "../actions/actionHost";
import { firstFailure, sendSampledReceipts } from "../actions/runTaskAction";
import { approvalText, isSaved, savedText } from "../blocks/approval";
import type { Panel } from "../panel";
import type { Service } from "../service/service";
import { bringQuoteDraft, bringToPage, mayTake, NOT_TAKEN, replaceTypedOrder } from "./bringToPage";
import { keptMessage, notInTalk } from "./keptDrafts";
import { isDraftSettled, settleDraft } from "./settledDrafts";

// What the user does with the records that a task or a plan has prepared. None of it saves a record.

const REFUSALS: Readonly<Record<string, string>> = {
  pending: "这份草稿还在等店主复核，批准后才能带入",
  rejected: "店主驳回了这张草稿，请调整后重新发起",
  expired: "审批已过期，请重新发起",
  applied: savedText({}),
};

/**
 * "applied" has no text here; tellDecision then falls back on approvalText, which gets the whole
 * approval.
 */
const STATUS_TEXTS: Readonly<Record<string, string>> = {
  approved: "店主已批准，可以带入了",
  pending: "还在等店主复核",
  rejected: "店主驳回了这张草稿",
  expired: "审批已过期，请重新发起",
};

/** Why the draft may not be taken over yet; nothing when it may. */
function approvalRefusal(approval: DraftApproval | undefined): string | undefined {
  // Undefined means the draft may go on. A shadow approval never holds a draft back, whatever its
  // status.
  if (!approval || approval.shadow || approval.status === "approved") return undefined;
  // A status without an entry in REFUSALS still refuses, with the general text, so a new status
  // cannot slip through as permission.
  return labelOf(REFUSALS, approval.status, "这份草稿当前不能带入，请刷新审批状态后再试");
}

/**
 * bring names the customer file for a kind without an entry. Orders and quotes never get that far.
 */
const PLACES: Readonly<Partial<Record<DraftKind, string>>> = { product: "货品档案", expense: "支出页" };

/**
 * Taken by position: the first label marks a cancelled draft in the audit, the second one handed
 * over to the user. Reordering GIVEN_UP_LABELS would swap them.
 */
const [CANCEL_LABEL, MANUAL_LABEL] = GIVEN_UP_LABELS;

/**
 * Should buildDraftDiff reject, the result is undefined and confirm carries on without a hash; the
 * draft is not held back for it.
 */
const sealDraft = (draft: HarnessDraft) =>
  buildDraftDiff({ draft }).then(
    (diff) => ({ diffHash: diff.hash, wire: toDraftDiffWire(diff) }),
    () => undefined,
  );

export function createTaskDrafts(panel: Panel, service: Service) {
  const { conversation } = panel;
  const toast = (text: string, type: "info" | "error" | "success" = "info") => panel.app().toast(text, type);
  // Worked out anew on each call, so it follows a change of shop or user. Code that waits in
  // between has to compare the values itself, as hearDecisions does.
  const scope = () => ({ shopId: getShopId(), userId: panel.app().currentUser?.id ?? "" });
  const sendFeedback = (traceId: string | undefined, action: string) => {
    if (traceId) sendHarnessFeedback({ traceId, action }).catch(() => {});
  };

  /** Opens the draft's form and fills it. The pages of orders and quotes tell by themselves what they took. */
  async function bring(draft: HarnessDraft, traceId: string, change?: OrderEditHandoff): Promise<boolean> {
    // A change to an existing order goes to that order's page as a handoff; the form actions below
    // are only for new records.
    if (change) {
      return bringToPage(panel, { page: "new", id: change.orderId }, async () => {
        const isTaken = await publishOrderUpdateHandoff(change);
        if (!isTaken) toast(NOT_TAKEN, "error");
        return isTaken;
      });
    }
    const kind = toDraftKind(draft.type);
    if (kind === "quote") return bringQuoteDraft(panel, draft.payload);
    // Whoever may see customers gets to the page, which then refuses the form.
    if (kind === "customer" && !panel.app().can("manageCustomers")) {
      toast("当前账号没有新增客户的权限，请店长建档");
      return false;
    }
    const page = DRAFT_FORM_PAGES[kind];
    return bringToPage(panel, { page }, async () => {
      // Opening comes before filling. The actions name the draft by id and carry no payload;
      // confirm has called registerDraft with it by then.
      const actions = [
        createLocalAction("openDraft", { page, draftId: draft.id, kind, mode: "create" }),
        createLocalAction("prefillForm", { form: kind, draftId: draft.id }),
      ];
      const host = createActionHost(panel, { isPressed: true });
      // The user has already pressed the button on the card, so any question of the run is
      // answered with yes.
      const run = await runActions(actions, { host, confirm: async () => true, onReceipt: recordRecentAction });
      sendSampledReceipts(service.state.receiptRate, traceId, run);
      const failure = firstFailure(run);
      // An order form that already holds typed input is not a failure yet: replaceTypedOrder
      // settles what happens and its answer becomes the result. The id stands last so that it wins
      // over an id inside the payload.
      if (failure?.reason === "dirty_form" && kind === "order") {
        return replaceTypedOrder(panel, { ...asObject(draft.payload), id: draft.id });
      }
      if (failure) toast(failure.detail || NOT_TAKEN, "error");
      else if (kind !== "order") toast(`已带入${PLACES[kind] ?? "客户档案"}，请核对后保存（助手没有直接写库）`);
      return !failure;
    });
  }

  /** How the owner has decided by now, and as what the draft was saved. */
  async function readDecision(approval: DraftApproval): Promise<DraftApproval> {
    const found = await getHarnessApproval(approval.id);
    const { slaDueAt, expiresAt, approveReason } = found;
    // Expiry outweighs the status the service reports, so an approval that has run out no longer
    // counts as pending or approved.
    const status = isExpired(found) ? "expired" : found.status;
    // A pending or rejected draft is not looked up. An expired one is, because it may have been
    // saved in time: approved, saved and then run out ends as "applied", not "expired".
    const savedAs = status === "pending" || status === "rejected" ? "" : await findSavedAs(approval.id, scope());
    return {
      ...approval,
      // The service may not have heard of the save.
      status: savedAs ? "applied" : status,
      ...(slaDueAt && { slaDueAt }),
      ...(expiresAt && { expiresAt }),
      ...(approveReason && { approveReason }),
      ...(savedAs && { savedAs }),
    };
  }

  // The answer is read before anything is written, so a failed request leaves cards and kept
  // drafts as they were and rejects to the caller.
  const renewApproval = async (id: string, approval: DraftApproval): Promise<DraftApproval> =>
    enterDecision(id, approval, await readDecision(approval));

  function enterStanding(isMeant: (draft: HarnessDraft, traceId?: string) => boolean, approval: DraftApproval): void {
    conversation.changeMessages((messages) =>
      messages.map((message) => {
        const { harness } = message;
        const isOfTurn = (each: HarnessDraft) => isMeant(each, harness?.traceId);
        // Messages without such a draft are handed back as the same objects; only the affected
        // ones are copied.
        if (!harness?.drafts.some(isOfTurn)) return message;
        const renew = (drafts: readonly HarnessDraft[]) =>
          drafts.map((each) => (isOfTurn(each) ? { ...each, approval } : each));
        // The drafts stand twice in a message, in the harness and in its result. Both get the new
        // approval, or the two would contradict each other. Without a result list, the old result
        // stays untouched.
        const result = harness.result?.drafts && { ...harness.result, drafts: renew(harness.result.drafts) };
        return { ...message, harness: { ...harness, drafts: renew(harness.drafts), ...(result && { result }) } };
      }),
    );
  }

  /** Has every card of the draft say so. */
  function enterDecision(id: string, approval: DraftApproval, decided: DraftApproval): DraftApproval {
    // Two questions may lead to the same draft, each with an approval of its own.
    enterStanding((each) => each.id === id && each.approval?.id === approval.id, decided);
    const kept = listKeptDrafts(scope()).find(({ draft }) => draft.approval.id === approval.id);
    // A status outside these three leaves nothing to wait for, so "applied" or "expired" ends the
    // keeping. From "pending" to "approved" the kept copy is rewritten; an unchanged status writes
    // nothing. A rejected draft stays until takeUp has shown it.
    if (!["pending", "approved", "rejected"].includes(decided.status)) dropKeptDraft(scope(), approval.id);
    else if (kept && kept.draft.approval.status !== decided.status)
      keepDraft(scope(), kept.traceId, { ...kept.draft, approval: decided });
    return decided;
  }

  /** As what a draft is in the ledger by now, if nothing is left to be decided; its card says so from then on. */
  async function findSaved({ id, approval }: HarnessDraft, traceId = ""): Promise<DraftApproval | undefined> {
    // Without a real approval the ledger is searched by trace and draft id, so a draft without a
    // trace cannot be found. A failed search counts as not saved.
    if (!approval || approval.shadow) {
      const savedAs = traceId && (await findDraftSavedAs(traceId, id, scope()).catch(() => ""));
      if (!savedAs) return undefined;
      const saved = { id: "", status: "applied", level: "", shadow: false, savedAs };
      enterStanding((each, trace) => each.id === id && trace === traceId, saved);
      return saved;
    }
    // Other statuses need no search here. A failed reading below gives undefined too, which
    // confirm takes as not saved.
    if (approval.status !== "approved") return undefined;
    const found = await readDecision(approval).catch(() => undefined);
    return found && isSaved(found) ? enterDecision(id, approval, found) : undefined;
  }

  let isHearing = false;
  const tellDecision = (approval: DraftApproval, title = "") => {
    const { status, approveReason } = approval;
    // The reason is added for a rejection only. With title "A" and reason "价格不对" the toast reads
    // 助手的草稿「A」：店主驳回了这张草稿：价格不对.
    const why = status === "rejected" && approveReason ? `：${approveReason}` : "";
    const text = labelOf(STATUS_TEXTS, status, approvalText(approval)) + why;
    toast(title ? `助手的草稿「${title}」：${text}` : text);
  };

  /** The owner need not decide any more about what the user has given up. */
  async function withdraw({ id, approval }: HarnessDraft): Promise<void> {
    if (!approval) return;
    try {
      // Only a pending approval is revoked at the service; for others, dropping the kept copy is
      // enough.
      if (approval.status === "pending") {
        const { status } = await decideHarnessApproval(approval.id, "revoke");
        enterDecision(id, approval, { ...approval, status });
      }
    } catch (error) {
      // Whatever the service refuses, the owner has decided already. Without an answer the draft is offered again.
      if (isOutcomeUnknown(error)) {
        // Returning here skips the drop below. The kept copy is what allows takeUp to offer the
        // draft again.
        toast("草稿已取消，但审批单没能撤回；开新对话或重新打开程序后可以再取消一次", "error");
        return;
      }
    }
    dropKeptDraft(scope(), approval.id);
  }

  return {
    /** Brings the draft into its page; tells whether the page took it. */
    async confirm(draft: HarnessDraft, traceId = "", entityLabel = "高级助手 · 草稿确认"): Promise<boolean> {
      const { id, title, summary, approval, update } = draft;
      // Refuses without a toast when fields are missing or a redline applies.
      if (draft.missing.length > 0 || draft.redline) return false;
      const refusal = approvalRefusal(approval);
      if (refusal) {
        toast(refusal);
        return false;
      }
      // Three outcomes: falsy but not null for a new record, a handoff for a correction, and null
      // when the order to change cannot be told. Only null is refused.
      const change = update && orderUpdateFromDraft(draft);
      if (change === null) {
        toast("这份改单草稿缺少目标单据，请到「账目单据」页手动处理", "error");
        return false;
      }
      // Checked before anything is recorded, so that a draft already in the ledger is not brought
      // in twice.
      const saved = await findSaved(draft, traceId);
      if (saved) {
        toast(`「${title}」${savedText(saved)}`);
        return false;
      }
      // A correction that is made twice changes nothing more.
      if (!update && !(await mayTake(panel, draft))) return false;
      const approvalId = approval && !approval.shadow ? approval.id : undefined;
      sendFeedback(traceId, "confirm");
      const sealed = await sealDraft(draft);
      const diffHash = sealed?.diffHash;
      registerDraft(draft);
      // Written before the page is asked, so the entry stands for the user's consent and remains
      // even if the page then refuses.
      panel.app().recordAssistantAudit({
        summary: `确认带入：${title}｜${summary}｜traceId ${traceId || "无"}`,
        entityId: id,
        entityLabel,
        ...describeDraftForAudit(draft),
        ...{ traceId, draftId: id, diffHash, approvalId },
      });

      // Remembered before the wait: if the conversation changes while the page opens, the handoff
      // is still recorded, but lastHandoff of the new conversation stays untouched.
      const started = conversation.epoch.current;
      // A refusal ends here with the draft neither settled nor kept, so the user can confirm it
      // again.
      if (!(await bring(draft, traceId, change))) return false;
      settleDraft(draft);
      if (needsOwner(draft)) keepDraft(scope(), traceId, draft);
      // The page has the draft, hence true; without a trace there is nothing to tie a later save
      // or an undo to.
      if (!traceId) return true;
      const handoff = {
        ...{ traceId, draftId: id, entity: toDraftKind(draft.type), at: Date.now() },
        ...(diffHash && { diffHash }),
        ...(approvalId && { approvalId }),
      };
      // Only now: until its page has the draft, a save there is of something else.
      recordDraftHandoff(scope(), handoff);
      if (conversation.epoch.current === started) {
        const place = update ? { page: "new" as const, id: update.orderId } : { page: draftListPage(draft) };
        conversation.set({ lastHandoff: { ...handoff, ...place, title } });
      }
      // Only for drafts without any approval; createDiffReports sends the diffs of those that have
      // one.
      if (sealed && !approval && service.state.abilities.approvalDiffStore === true) {
        sendHarnessDraftDiff({ traceId, diff: sealed.wire });
      }
      return true;
    },

    /** Leaves the draft to the user, on its page. */
    handToManual(draft: HarnessDraft, traceId?: string): void {
      const { id, title, redline, update, approval } = draft;
      sendFeedback(traceId, "manual");
      // The owner still settles it, but nothing of it goes to a page any more.
      if (approval) dropKeptDraft(scope(), approval.id);
      const { changes, undo } = describeDraftForAudit(draft);
      panel.app().recordAssistantAudit({
        summary: `转人工：${title}｜${redline?.text || "需人工处理"}｜traceId ${traceId || "无"}`,
        entityId: id,
        entityLabel: MANUAL_LABEL,
        approvalId: approval?.id,
        changes,
        undo: { ...undo, hint: "已转人工，助手没有写库；请到对应页面手动处理并核对。" },
        traceId,
      });
      const kind = toDraftKind(draft.type);
      // A correction opens its own order; without an order id the page of the kind is used.
      // manualPage is a const further down, which works because this runs only after the module
      // has loaded.
      const target = update?.orderId ? { page: "new" as const, id: update.orderId } : { page: manualPage(kind) };
      const what = update?.orderId ? "这张单" : "对应页面";
      const tell = async () => {
        toast(`已打开${what}，请手动处理（助手没有直接写库）`);
        return true;
      };
      bringToPage(panel, target, tell, `打开「${PAGE_TITLES[target.page]}」`);
    },

    cancel(draft: HarnessDraft, traceId?: string): void {
      const { id, title } = draft;
      settleDraft(draft);
      // Not awaited: cancelling does not wait for the service, and withdraw reports an unclear
      // outcome by itself.
      withdraw(draft);
      sendFeedback(traceId, "cancel");
      panel.app().recordAssistantAudit({
        summary: `取消草稿：${title}｜traceId ${traceId || "无"}｜未写库，无需撤销`,
        entityId: id,
        entityLabel: CANCEL_LABEL,
        traceId,
        approvalId: draft.approval?.id,
      });
    },

    /** Asks whether the owner has decided about the draft meanwhile. */
    async refreshApproval({ id, approval }: HarnessDraft): Promise<void> {
      if (!approval) return;
      try {
        tellDecision(await renewApproval(id, approval));
      } catch (error) {
        toast(`审批状态获取失败：${messageOf(error)}`, "error");
      }
    },

    /** Tells once what the owner has decided since, wherever the user is by now. */
    async hearDecisions(): Promise<void> {
      // A second run alongside the first would find the same drafts still pending and tell the
      // same decision twice.
      if (isHearing) return;
      isHearing = true;
      const { shopId, userId } = scope();
      for (const { draft } of listKeptDrafts({ shopId, userId })) {
        // Decisions already known are skipped. Once enterDecision has turned a kept draft from
        // "pending" to "approved", the next round passes over it, which is why each decision is
        // told once.
        if (draft.approval.status !== "pending" && !isExpired(draft.approval)) continue;
        const found = await renewApproval(draft.id, draft.approval).catch(() => undefined);
        // The shop or user changed during the request; the remaining drafts belong to the earlier
        // one, so nothing more is told.
        if (shopId !== scope().shopId || userId !== scope().userId) break;
        if (found && found.status !== "pending") tellDecision(found, draft.title);
      }
      const turns = conversation.state.messages.flatMap(({ harness }) => harness ?? []);
      const shown = turns.flatMap(({ drafts }) => drafts);
      // Settled drafts are looked up in the ledger, so that their cards show a save made since.
      const taken = turns.flatMap(({ drafts, traceId }) =>
        drafts.filter(isDraftSettled).map((draft) => findSaved(draft, traceId)),
      );
      const renewElsewhere = async ({ id, approval, isElsewhere }: HarnessDraft) => {
        const isOpen = approval?.status === "pending" || approval?.status === "approved";
        // Renewed quietly: the card changes without a toast, and a failed request leaves it as it
        // is.
        if (isElsewhere && isOpen) await renewApproval(id, approval).catch(() => {});
      };
      await Promise.all([...taken, ...shown.map(renewElsewhere)]);
      isHearing = false;
    },

    /** Goes on with drafts of earlier, as the owner has decided about them by now. */
    async takeUp(kept: readonly KeptDraft[]): Promise<void> {
      const started = conversation.epoch.current;
      const renewed = await Promise.all(
        kept.map(async (each): Promise<KeptDraft> => {
          const { id, approval } = each.draft;
          return {
            ...each,
            draft: { ...each.draft, approval: await renewApproval(id, approval).catch(() => approval) },
          };
        }),
      );
      // The kept drafts were meant for the conversation that asked; a newer one does not get them.
      if (conversation.epoch.current !== started) return;
      for (const each of notInTalk(renewed, conversation.state.messages)) {
        conversation.add(keptMessage(each, panel.app().can));
        const { id, status } = each.draft.approval;
        // The message just added shows the rejection, so the draft need not come back next time.
        if (status === "rejected") dropKeptDraft(scope(), id);
      }
    },

    /** "去撤销": the user takes the record back on its page. */
    undoLast(): void {
      const { lastHandoff } = conversation.state;
      if (!lastHandoff) return;
      const { traceId, entity, page, id } = lastHandoff;
      sendUndoFeedback(traceId);
      // Gets the kind of record and no draft id, so it is not limited to the draft being undone.
      forgetDraftHandoffs(scope(), entity);
      // Cleared before the page opens, so pressing again does nothing.
      conversation.set({ lastHandoff: null });
      const tell = async () => {
        const who = panel.app().can("deleteRecords") ? "请" : "请店长";
        toast(`已记录撤销反馈；${who}在对应页面删除或冲正（助手不直接写库）`);
        return true;
      };
      bringToPage(panel, { page, id }, tell, `打开「${PAGE_TITLES[page]}」`);
    },

    async download({ filename: name, sheets }: HarnessArtifact): Promise<void> {
      // The system opens a file by its ending, and the service made up this one.
      const filename = /\.xlsx$/i.test(name) ? name : `${name}.xlsx`;
      try {
        // A falsy result is no error; it merely goes without the success toast.
        if (await exportWorkbook(sheets, filename)) toast(`已生成 ${filename}`, "success");
      } catch (error) {
        toast(`导出失败：${messageOf(error)}`, "error");
      }
    },
  };
}

export type TaskDrafts = ReturnType<typeof createTaskDrafts>;

/** Quotes are looked for in their list, not in an empty editor. */
const manualPage = (kind: DraftKind): PageKey => (kind === "quote" ? "quotes" : DRAFT_FORM_PAGES[kind]);
