import { formatQty } from "../../core/basics/numbers";
import { sidesInMetres } from "../../core/sizes";
import { Button } from "../../ui/Button";

interface SizedLine {
  unit: string;
  qtyExpr?: string;
  qty: number;
}

interface CentimetreHintProps<Line> {
  lines: readonly Line[];
  /** The line's size in metres. */
  onCorrect: (line: Line, index: number, qtyExpr: string) => void;
}

/** Under the lines: the first of them that counts centimetres as metres, or cannot count what was typed at all. */
export function CentimetreHint<Line extends SizedLine>({ lines, onCorrect }: CentimetreHintProps<Line>) {
  const index = lines.findIndex((line) => sidesInMetres(line) !== "");
  const line = lines[index];
  if (!line) return null;
  const metres = sidesInMetres(line);
  return (
    <p className="warn sheet-note">
      {line.qty > 0
        ? `第 ${index + 1} 行的尺寸按米算，共 ${formatQty(line.qty)} ${line.unit}。`
        : `第 ${index + 1} 行的尺寸请按米写，不带单位。`}
      <Button kind="link" onClick={() => onCorrect(line, index, metres)}>
        {line.qty > 0 ? `是厘米：改成 ${metres}` : `改成 ${metres}`}
      </Button>
    </p>
  );
}
