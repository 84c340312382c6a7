import { asCell, type FieldChange } from "../../../cloud/ai/answerBlocks";
import { toDraftKind } from "../../../cloud/ai/draftFields";
import { getHarnessApproval } from "../../../cloud/ai/harness";
import type { HarnessDraft } from "../../../cloud/ai/harnessAnswers";
import {
  type DecidedDraft,
  findKeptDraft,
  type KeptDraft,
  keepDraft,
  listKeptDrafts,
  needsOwner,
} from "../../../cloud/ai/keptDrafts";
import { listOwnerRequests, type OwnerRequest, REQUEST_LABEL, requestSummary } from "../../../cloud/ai/ownerRequests";
import { getShopId } from "../../../cloud/session";
import { AUDIT_FIELD_LABELS } from "../../../core/auditFields";
import { type Can, fieldRightsOf } from "../../../core/figureRights";
import { describeDraftForOwner } from "../../tasks/draftAudit";
import { startTurn } from "../../tasks/turn";
import { isSaved } from "../blocks/approval";
import { type AssistantMessage, assistantMessage } from "../message";
import type { Panel } from "../panel";
import type { Service } from "../service/service";
import { createStore, type Store } from "../store";
import { closedPageOf } from "./bringToPage";

// What the owner still decides about, or has decided about since, is offered again after the window was closed.

interface KeptState {
  kept: readonly KeptDraft[];
  /** Those of other computers that wait for the owner, or to be taken in there. */
  elsewhere: readonly KeptDraft[];
}

export interface KeptDrafts extends Store<KeptState> {
  /** Reads what this user has left in this shop. */
  look(): void;
  lookElsewhere(): Promise<void>;
  /** What the user put before the owner between two moments, on whichever computer. */
  listAsked(from: number, to: number): Promise<KeptDraft[]>;
  /** Keeps the drafts of the conversation that the owner decides about. */
  follow(): void;
}

export function createKeptDrafts({ app, conversation }: Panel, service: Service): KeptDrafts {
  const store = createStore<KeptState>({ kept: [], elsewhere: [] });
  const noted = new Set<string>();
  let told = 0;
  const scope = () => ({ shopId: getShopId(), userId: app().currentUser?.id ?? "" });
  const look = () => store.set({ kept: listKeptDrafts(scope()) });
  /** The service passes on no values of a draft: the owner finds them in the shop's own log. */
  const tellOwner = (draft: DecidedDraft, traceId?: string) => {
    const { can, currentUser, recordAssistantAudit, toast } = app();
    const { changes, undo } = describeDraftForOwner(draft);
    const closed = closedPageOf(draft, can);
    if (closed) {
      const to = `${currentUser?.name}没有「${closed}」的权限，批准后也不能带入`;
      changes.unshift({ label: "注意", from: "", to });
      toast(`你没有「${closed}」的权限：店主批准后也不能带入，请店主来记`, "info");
    }
    recordAssistantAudit({
      summary: requestSummary(draft),
      entityId: draft.approval.id,
      entityLabel: REQUEST_LABEL,
      ...{ changes, undo, traceId, draftId: draft.id, approvalId: draft.approval.id },
    });
  };
  return {
    get state() {
      return store.state;
    },
    set: store.set,
    subscribe: store.subscribe,
    look,
    async lookElsewhere() {
      store.set({ elsewhere: [] });
      const mine = scope();
      const here = new Set(listKeptDrafts(mine).map(({ draft }) => draft.approval.id));
      const asked = (await listOwnerRequests(mine.userId)).filter(
        ({ approvalId: id, isOver }) => !isOver && !here.has(id),
      );
      const isToCome = async ({ approvalId }: OwnerRequest) => {
        const approval = await getHarnessApproval(approvalId).catch(() => undefined);
        return approval?.status === "pending" || approval?.status === "approved";
      };
      const open = await Promise.all(asked.map(isToCome));
      if (mine.shopId !== scope().shopId || mine.userId !== scope().userId) return;
      store.set({ elsewhere: asked.filter((_, place) => open[place]).map(draftElsewhere) });
    },
    async listAsked(from, to) {
      const here = new Map(listKeptDrafts(scope()).map((each) => [each.draft.approval.id, each]));
      const asked = (await listOwnerRequests(scope().userId)).filter(({ at }) => at >= from && at <= to);
      return asked.reverse().map((request) => here.get(request.approvalId) ?? draftElsewhere(request));
    },
    follow() {
      const { messages } = conversation.state;
      // Another conversation may lack a draft that this one held, and what was saved meanwhile is kept no more.
      if (messages.length !== told) look();
      told = messages.length;
      if (service.state.approvalMode !== "on") return;
      for (const { harness } of messages) {
        for (const draft of harness?.drafts ?? []) {
          if (!needsOwner(draft) || draft.isElsewhere || noted.has(draft.approval.id)) continue;
          noted.add(draft.approval.id);
          if (!["pending", "approved"].includes(draft.approval.status)) continue;
          // One that was taken up again is kept already.
          if (findKeptDraft(scope(), draft.approval.id)) continue;
          keepDraft(scope(), harness?.traceId ?? "", draft);
          if (draft.approval.status === "pending") tellOwner(draft, harness?.traceId);
        }
      }
    },
  };
}

/** Those that the conversation does not hold already. */
export function notInTalk(kept: readonly KeptDraft[], messages: readonly AssistantMessage[]): readonly KeptDraft[] {
  const shown = new Set(messages.flatMap(({ harness }) => harness?.drafts.map(({ approval }) => approval?.id) ?? []));
  return kept.filter(({ draft }) => !shown.has(draft.approval.id));
}

/** A draft as another computer knows it: what it says, and not the values that a page would take. */
function draftElsewhere({ approvalId, at, title, summary, changes }: OwnerRequest): KeptDraft {
  const approval = { id: approvalId, status: "pending", level: "", shadow: false };
  const update = { changes: changes.map(({ label, from, to }) => ({ field: label, label, before: from, after: to })) };
  const draft = { id: approvalId, type: "order", title, summary, payload: null, missing: [], update, approval };
  return { traceId: "", at, draft: { ...draft, isElsewhere: true } };
}

/** Only what will not change: the card tells how it stands by then. */
function tellStanding({ draft: { approval } }: KeptDraft): string {
  if (isSaved(approval)) return "这份草稿已经保存。";
  if (approval.status === "rejected") return "店主驳回了这份草稿，请调整后重新发起。";
  if (approval.status === "expired") return "这份草稿的审批已过期，请重新发起。";
  return "这是之前拟好的草稿。";
}

/** What the draft says, as far as the user may see it. */
function fieldsOf(draft: HarnessDraft, can: Can): FieldChange[] {
  if (draft.update) {
    const { changes = [] } = draft.update;
    return changes.map(({ label, before, after }) => ({
      label,
      from: asCell(before) || null,
      to: asCell(after) ?? null,
    }));
  }
  const rights = Object.entries(fieldRightsOf(toDraftKind(draft.type)));
  const hidden = rights.flatMap(([field, cap]) => (cap && !can(cap) ? [AUDIT_FIELD_LABELS[field]] : []));
  const { changes } = describeDraftForOwner(draft);
  return changes.flatMap(({ label, to }) => (hidden.includes(label) ? [] : [{ label, from: null, to }]));
}

/** The draft as a task's answer shows one, with everything that can be pressed there. */
export const keptMessage = (kept: KeptDraft, can: Can): AssistantMessage => {
  const { traceId, draft } = kept;
  return assistantMessage(tellStanding(kept), {
    harness: {
      ...startTurn(""),
      live: false,
      phase: "",
      traceId,
      drafts: [draft],
      blocks: [
        {
          kind: "confirm",
          title: draft.title,
          summary: draft.summary,
          draftId: draft.id,
          fields: fieldsOf(draft, can),
          manual: false,
          requiresConfirm: true,
        },
      ],
    },
  });
};
