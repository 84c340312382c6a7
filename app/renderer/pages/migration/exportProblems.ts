import { exportWorkbook } from "../../documents/exportWorkbook";
import { IMPORT_KINDS } from "../../documents/imports/migration/kinds";
import type { ImportPreview } from "../../documents/imports/migration/preview";

/** Saves everything that the preview found to say about rows. False when the user chose not to. */
export const exportProblems = ({
  kind,
  errors,
  warnings = [],
  details = [],
}: Pick<ImportPreview, "kind" | "errors"> & Partial<ImportPreview>): Promise<boolean> =>
  exportWorkbook(
    [
      {
        name: "导入问题",
        rows: [["问题"], ...[...errors, ...warnings, ...details].map((text) => [text])],
        headerRows: [0],
        widths: [80],
      },
    ],
    `导入预演问题-${IMPORT_KINDS[kind].label}.xlsx`,
  );
