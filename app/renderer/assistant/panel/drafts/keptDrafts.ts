import {
  type DecidedDraft,
  findKeptDraft,
  type KeptDraft,
  keepDraft,
  listKeptDrafts,
  needsOwner,
} from "../../../cloud/ai/keptDrafts";
import { getShopId } from "../../../cloud/session";
import { describeDraftForOwner } from "../../tasks/draftAudit";
import { startTurn } from "../../tasks/turn";
import { type AssistantMessage, assistantMessage } from "../message";
import type { Panel } from "../panel";
import type { Service } from "../service/service";
import { createStore, type Store } from "../store";

// What the owner still decides about, or has decided about since, is offered again after the window was closed.

export interface KeptDrafts extends Store<{ kept: readonly KeptDraft[] }> {
  /** Reads what this user has left in this shop. */
  look(): void;
  /** Keeps the drafts of the conversation that the owner decides about. */
  follow(): void;
}

export function createKeptDrafts({ app, conversation }: Panel, service: Service): KeptDrafts {
  const store = createStore<{ kept: readonly KeptDraft[] }>({ kept: [] });
  const noted = new Set<string>();
  let told = 0;
  const scope = () => ({ shopId: getShopId(), userId: app().currentUser?.id ?? "" });
  const look = () => store.set({ kept: listKeptDrafts(scope()) });
  /** The service passes on no values of a draft: the owner finds them in the shop's own log. */
  const tellOwner = (draft: DecidedDraft) =>
    app().recordAssistantAudit({
      summary: `提交审批：${draft.title}｜${draft.summary}`,
      entityId: draft.approval.id,
      entityLabel: "高级助手 · 提交审批",
      ...describeDraftForOwner(draft),
    });
  return {
    get state() {
      return store.state;
    },
    set: store.set,
    subscribe: store.subscribe,
    look,
    follow() {
      const { messages } = conversation.state;
      // Another conversation may lack a draft that this one held, and what was saved meanwhile is kept no more.
      if (messages.length !== told) look();
      told = messages.length;
      if (service.state.approvalMode !== "on") return;
      for (const { harness } of messages) {
        for (const draft of harness?.drafts ?? []) {
          if (!needsOwner(draft) || noted.has(draft.approval.id)) continue;
          noted.add(draft.approval.id);
          // One that was taken up again is kept already, as taken or not.
          if (findKeptDraft(scope(), draft.approval.id)) continue;
          keepDraft(scope(), harness?.traceId ?? "", draft);
          if (draft.approval.status === "pending") tellOwner(draft);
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

const TAKEN = "这份草稿之前带入过页面。先看看是不是已经保存：保存过就点「取消」，不要再带入一次。";

/** The draft as a task's answer shows one, with everything that can be pressed there. */
export const keptMessage = ({ traceId, draft, isTaken }: KeptDraft): AssistantMessage =>
  assistantMessage(isTaken ? TAKEN : "这份草稿之前已经拟好，还没保存。", {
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
          fields: [],
          manual: false,
          requiresConfirm: true,
        },
      ],
    },
  });
