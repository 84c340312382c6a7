import { asNumber, asObject, asOneOf } from "../../core/basics/values";

// What the service can do for the assistant.

const APPROVAL_MODES = ["off", "on", "shadow"] as const;
export type ApprovalMode = (typeof APPROVAL_MODES)[number];

const ABILITIES = [
  "citation",
  "productDraft",
  "priceOverride",
  "clarify",
  "snapshotV2",
  "approvalDiffStore",
  "sessionArchive",
] as const;
export type HarnessAbility = (typeof ABILITIES)[number];

/** An ability that the service did not tell of is absent. */
export type HarnessStatus = {
  enabled: boolean;
  actionReceipts: { rate: number };
  capabilities: Partial<Record<HarnessAbility, boolean>> & {
    approvals: { mode: ApprovalMode };
    sessionRetentionDays?: number;
  };
};

export function readHarnessStatus(value: unknown): HarnessStatus {
  const { enabled, actionReceipts, capabilities } = asObject(value);
  const told = asObject(capabilities);
  const abilities = ABILITIES.filter((ability) => typeof told[ability] === "boolean");
  return {
    enabled: enabled === true,
    actionReceipts: { rate: asNumber(asObject(actionReceipts).rate) ?? 0 },
    capabilities: {
      ...Object.fromEntries(abilities.map((ability) => [ability, told[ability] === true])),
      approvals: { mode: asOneOf(asObject(told.approvals).mode, APPROVAL_MODES) ?? "off" },
      sessionRetentionDays: asNumber(told.sessionRetentionDays),
    },
  };
}

/** An ability counts as there unless the service says that it is not. */
export const isServerFeatureOn = (flag: unknown) => flag !== false;
