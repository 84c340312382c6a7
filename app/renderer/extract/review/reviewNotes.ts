import type { ExtractRunResult } from "../session/extractState";

const MOST_NOTES = 3;
const MOST_WARNINGS = 6;

/** What the card says beside the lines. `alerts` tell of something missing or doubled: none of them is ever left out. */
export const notesOf = ({ alerts, notes, mapped }: ExtractRunResult) => ({
  alerts,
  notes: notes.slice(0, MOST_NOTES),
  warnings: mapped.warnings.slice(0, MOST_WARNINGS),
});

/** One sentence for each line of the document that is no product for sure. */
export const unmatchedLines = ({ mapped }: ExtractRunResult): string[] =>
  mapped.archive.items
    .filter(({ status }) => status !== "matched")
    .map(({ index, candidates }) => {
      const known = candidates.map(({ name, spec }) => (spec ? `${name}（${spec}）` : name)).join("、");
      const line = `第 ${index + 1} 行：`;
      return known ? `${line}档案候选 ${known}，请手工核对` : `${line}货品档案里没匹配到，带入后请在开单页选货品`;
    });
