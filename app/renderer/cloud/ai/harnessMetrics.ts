import { asNumber, asObject, asOneOf, asText, isPlainObject } from "../../core/basics/values";

// How the assistant's tasks went, for the owner.

const FIGURES = [
  ...["okRate", "degradeRate", "toolSuccessRate", "confirmRate", "undoRate", "cancelRate", "manualRate"],
  ...["firstTokenP95Ms", "totalP95Ms", "complaints", "like", "denied"],
] as const;
type Figure = (typeof FIGURES)[number];

const ROLLOUT_STAGES = ["closed", "pilot", "expanded", "full"] as const;
export type RolloutStage = (typeof ROLLOUT_STAGES)[number];

/** Rates lie between 0 and 1. What the service did not tell is absent: a 0 in its place would be untrue. */
export type HarnessMetrics = Partial<Record<Figure, number>> & {
  /** How many tasks were looked at. */
  windowSize: number;
  gray?: { stage: RolloutStage; shops: number; included: boolean };
  quota?: Record<(typeof QUOTA)[number], number>;
  circuit?: { open: boolean; reason?: string };
};

const QUOTA = ["usedTasks", "limitTasks", "usedYuan", "limitYuan"] as const;

/** Null for what holds no figures at all. */
export function readHarnessMetrics(value: unknown): HarnessMetrics | null {
  if (!isPlainObject(value)) return null;
  const stage = asOneOf(asObject(value.gray).stage, ROLLOUT_STAGES);
  const { shops, included } = asObject(value.gray);
  const { quota, circuit } = value;
  return {
    ...readFigures(value, FIGURES),
    windowSize: asNumber(value.windowSize) ?? 0,
    gray: stage && { stage, shops: asNumber(shops) ?? 0, included: included === true },
    quota: isPlainObject(quota)
      ? { usedTasks: 0, limitTasks: 0, usedYuan: 0, limitYuan: 0, ...readFigures(quota, QUOTA) }
      : undefined,
    circuit: isPlainObject(circuit)
      ? { open: circuit.open === true, reason: asText(circuit.reason) || undefined }
      : undefined,
  };
}

/** Those of the figures that are numbers. */
const readFigures = <Key extends string>(from: Record<string, unknown>, keys: readonly Key[]) =>
  Object.fromEntries(keys.flatMap((key) => (asNumber(from[key]) === undefined ? [] : [[key, from[key]]]))) as Partial<
    Record<Key, number>
  >;
