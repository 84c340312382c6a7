/*
 * Goes through the drafts in the conversation while the panel is open and sends one diff per
 * approval id, remembering the ids for as long as the returned function lives.
 */
import { buildDraftDiff } from "../../../cloud/ai/draftDiff";
import { toDraftDiffWire } from "../../../cloud/ai/draftSummary";
import { sendHarnessDraftDiff } from "../../../cloud/ai/harness";
import type { Panel } from "../panel";
import type { Service } from "../service/service";

/** Tells the owner's approval list what the waiting drafts change, without values; each once, whoever asked again. */
export function createDiffReports({ conversation, view }: Panel, service: Service): () => void {
  const sent = new Set<string>();
  return () => {
    if (!view.state.isOpen || service.state.approvalMode === "off") return;
    for (const { harness } of conversation.state.messages) {
      const traceId = harness?.traceId;
      if (!traceId) continue;
      for (const draft of harness.drafts) {
        const approvalId = draft.approval?.id;
        if (!approvalId || sent.has(approvalId)) continue;
        // Marked before the diff is built, so a call in the meantime does not send it twice. A
        // failure removes the mark and a later call tries again.
        sent.add(approvalId);
        buildDraftDiff({ draft })
          .then((diff) => sendHarnessDraftDiff({ traceId, approvalId, diff: toDraftDiffWire(diff) }))
          .catch(() => sent.delete(approvalId));
      }
    }
  };
}
