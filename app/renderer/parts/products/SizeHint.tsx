import { Fragment } from "react";
import { formatQty } from "../../core/basics/numbers";
import { brokenQtyText, hasWordsInQty, isAreaDoubtful, sizesInMetres } from "../../core/sizes";
import { Button } from "../../ui/Button";
import { onFirstPress } from "../../ui/firstPress";

interface SizedLine {
  name: string;
  unit: string;
  qtyExpr?: string;
  qty: number;
}

export const SIZE_RULE = "尺寸要按米填：60×90 厘米写成 0.6*0.9。";

interface SizeHintProps<Line> {
  lines: readonly Line[];
  /** The line's size in metres. */
  onCorrect: (line: Line, index: number, qtyExpr: string) => void;
}

/** Under the lines: the first of them that counts centimetres as metres, or cannot count what was typed at all. */
export function SizeHint<Line extends SizedLine>({ lines, onCorrect }: SizeHintProps<Line>) {
  const index = lines.findIndex(
    (line) => sizesInMetres(line).length > 0 || isAreaDoubtful(line) || hasWordsInQty(line),
  );
  const line = lines[index];
  if (!line) return null;
  const sizes = sizesInMetres(line);
  if (sizes.length === 0 && hasWordsInQty(line))
    return <p className="warn sheet-note">{brokenQtyText(line, index + 1)}</p>;
  return (
    <p className="warn sheet-note">
      {line.qty > 0
        ? `第 ${index + 1} 行的尺寸按米算，共 ${formatQty(line.qty)} ${line.unit}。`
        : `第 ${index + 1} 行的尺寸请按米写，不带单位。`}
      {sizes.length === 0 && SIZE_RULE}
      {sizes.map(({ unit, qtyExpr }, place) => (
        <Fragment key={unit}>
          {place > 0 && "，"}
          <Button kind="link" onClick={onFirstPress(() => onCorrect(line, index, qtyExpr))}>
            {unit ? `是${unit}：改成 ${qtyExpr}` : `改成 ${qtyExpr}`}
          </Button>
        </Fragment>
      ))}
    </p>
  );
}
