/**
 * Maps a confidence to a label and a tone: the first threshold it reaches wins, so the rows must
 * run from high to low.
 */
const LEVELS = [
  { from: 0.7, label: "较确定", tone: "ok" },
  { from: 0.4, label: "需确认", tone: "warn" },
  { from: 0, label: "把握低", tone: "bad" },
] as const;

/**
 * NaN or a negative number reaches no threshold and gets the lowest level.
 */
const levelOf = (confidence: number) => LEVELS.find(({ from }) => confidence >= from) ?? LEVELS[2];

/** How sure a reading is, in words. */
export const confidenceLabel = (confidence: number) => levelOf(confidence).label;

export const confidenceClass = (confidence: number) => levelOf(confidence).tone;
