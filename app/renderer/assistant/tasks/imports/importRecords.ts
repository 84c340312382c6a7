import type { ImportBatch } from "../../../core/records/importBatch";
import type { ImportKind } from "../../../core/vocabulary";
import type { ColumnMapping } from "../../../documents/imports/migration/columns";
import type { ImportTable } from "../../../documents/imports/migration/importTable";
import type { ImportPreview } from "../../../documents/imports/migration/preview";

/** How well the columns of a sheet fit one kind of records. */
export interface ImportDetection {
  kind: ImportKind;
  mapping: ColumnMapping;
  /** How many fields have a column. */
  mapped: number;
  /** Labels of required fields without one. */
  missingRequired: string[];
  score: number;
}

/** A sheet that was put into the conversation, from its preview to its import and back. */
export interface ChatImportPreview {
  fileName: string;
  table: ImportTable;
  kind: ImportKind;
  mapping: ColumnMapping;
  /** Absent while the user has no right to bring in this kind. */
  plan?: ImportPreview;
  /** The best one first. */
  detections: ImportDetection[];
  status: "preview" | "importing" | "done" | "rolledback" | "rollbackpartial" | "dismissed";
  /** Says so when the service had a hand in the columns. */
  sourceNote: string;
  /** What it is written as: the same one at a second try, until it is written or taken back. */
  batch?: ImportBatch;
  error: string;
  progress: string;
  result?: { created: number; failed: number; errors: string[] };
}
