import type { ShopCall } from "./backend";
import { fieldsOf, invalid, oneOf, optionalText, queryNumber } from "./input";
import { Refusal } from "./refusal";
import type { Approval } from "./state";

/** The owner's three lists: drafts to look through, drafts to settle by hand, and everything decided. */
const QUEUES: Record<string, (approval: Approval) => boolean> = {
  dual: ({ status, level }) => status === "pending" && level !== "manual",
  manual: ({ status, level }) => status === "pending" && level === "manual",
  done: ({ status }) => status !== "pending",
};

const DECISIONS = { approve: "approved", reject: "rejected", revoke: "revoked", resolve: "approved" } as const;
type Decision = keyof typeof DECISIONS;

export function listApprovals({ shop, query }: ShopCall) {
  const inQueue = QUEUES[query.get("queue") ?? ""] ?? (() => true);
  const status = query.get("status");
  const q = query.get("q") ?? "";
  const found = [...shop.approvals.values()].filter(
    (approval) =>
      inQueue(approval) &&
      (!status || approval.status === status) &&
      [approval.draftId, approval.traceId, String(approval.requesterName ?? "")].some((name) => name.includes(q)),
  );
  const page = queryNumber(query, "page", 1, 1, 10_000);
  const pageSize = queryNumber(query, "pageSize", 20, 1, 100);
  return { items: found.slice((page - 1) * pageSize, page * pageSize), total: found.length };
}

/** An approval that the signed-in user may see: an owner every one, staff their own. */
function approvalOf({ shop, params, account, member }: ShopCall): Approval {
  const approval = shop.approvals.get(params.id ?? "");
  if (!approval || (member.role !== "owner" && approval.requesterId !== account.id)) {
    throw new Refusal(404, "approval_not_found", "找不到这条审批");
  }
  if (Date.parse(approval.expiresAt) < Date.now() && ["pending", "approved"].includes(approval.status)) {
    approval.status = "expired";
  }
  return approval;
}

export const readApproval = (call: ShopCall) => ({ approval: approvalOf(call) });

export function decideApproval(call: ShopCall) {
  const { params, account, member, body } = call;
  const approval = approvalOf(call);
  const decision = oneOf(params, "decision", Object.keys(DECISIONS) as Decision[]);
  const fields = fieldsOf(body ?? {});
  const [reason, selfReason] = [optionalText(fields, "reason"), optionalText(fields, "selfApproveReason")];
  const own = approval.requesterId === account.id;

  if (decision === "revoke" ? !own : member.role !== "owner")
    throw new Refusal(403, "forbidden", "没有权限处理这条审批");
  if (approval.status !== "pending") throw new Refusal(409, "approval_closed", "这条审批已经处理过了");
  if (decision === "approve" && own && !selfReason) throw invalid("单店自审必须填写原因");
  if (decision === "resolve" && !reason) throw invalid("请填写处理说明");
  approval.status = DECISIONS[decision];
  approval.approverName = account.name;
  approval.approveReason = reason || selfReason;
  return { approval };
}

/** What a waiting draft changes, for the owner who decides about it. */
export function keepDraftDiff(call: ShopCall) {
  const { approvalId, diff } = fieldsOf(call.body);
  if (typeof approvalId === "string") approvalOf({ ...call, params: { id: approvalId } }).diff = diff;
}

/** Notes that the approved draft has been saved, so that it cannot be saved a second time. */
export function applyApproval(call: ShopCall) {
  const approval = approvalOf(call);
  if (approval.status !== "approved") throw new Refusal(409, "approval_not_granted", "审批已失效，请重新提交");
  approval.status = "applied";
}
