/*
 * Draws one row of the price sheet and turns what is typed into changes of the form. Every change
 * finds its row by `key` among the rows that `edit` hands in, so a line needs no view of the
 * others and can be memoised. It also marks a row that is left half filled, as such a row does not
 * count towards the quote.
 */
import { memo } from "react";
import { formatMoney } from "../../../../core/basics/numbers";
import { trimmed } from "../../../../core/basics/texts";
import { slotLetter } from "../../../../core/bids/bidSubjects";
import { NumberInput } from "../../../../ui/NumberInput";
import { RemoveCell, TextCellInput } from "../../../../ui/sheetCells";
import { type BidPriceRow, isUsableRow, rowAmount } from "../priceRows";
import { changePrice, changeRow, type EditForm, removeRow } from "./packageForm";

interface PriceLineProps {
  row: BidPriceRow;
  /** Its place among all rows, from 1. */
  number: number;
  /** The same function every time, so that typing draws one line and not all of them. */
  edit: EditForm;
}

export const PriceLine = memo(function PriceLine({ row, number, edit }: PriceLineProps) {
  const { key, name, spec, unit, qty, prices } = row;
  // Goes by `key` and not by `number`, which shifts when a row above is removed. A memoised line
  // may be older than the form, so the rows must come from `edit`.
  const set = (fields: Partial<BidPriceRow>) => edit(({ rows }) => ({ rows: changeRow(rows, key, fields) }));
  const isNamed = trimmed(name) !== "";
  // Only a price makes a missing name a mistake: a name of spaces with prices 0, 12, 0 is marked,
  // while a fresh blank row is not. findMistake refuses to store a row like this.
  const hasNoName = !isNamed && prices.some((price) => price > 0);
  // A usable row needs a name and a quantity, so a named row that is not usable lacks the
  // quantity. The two marks exclude each other, since one needs a name and the other needs none.
  const hasNoQty = isNamed && !isUsableRow(row);

  // The index within `prices` is the firm's slot: it gives the letter, the amount and the place
  // that changePrice replaces, so the other firms' prices stay. Removing the only row changes
  // nothing, because removeRow keeps the last one.
  return (
    <tr>
      <td className="num line-no">{number}</td>
      <td className="bid-item">
        <TextCellInput
          label="项目名称"
          aria-invalid={hasNoName || undefined}
          title={hasNoName ? "没有名称的行不会计入报价" : name}
          placeholder="项目名称，如：消防疏散图 50×30cm"
          value={name}
          onChange={(typed) => set({ name: typed })}
        />
        <TextCellInput
          className="spec"
          label="规格 / 工艺"
          title={spec}
          placeholder="规格 / 工艺（可空）"
          value={spec}
          onChange={(typed) => set({ spec: typed })}
        />
      </td>
      <td>
        <TextCellInput label="单位" maxLength={6} value={unit} onChange={(typed) => set({ unit: typed })} />
      </td>
      <td className={hasNoQty ? "num wrong" : "num"} title={hasNoQty ? "没有数量的行不会计入报价" : undefined}>
        <NumberInput
          label="数量"
          decimals={0}
          allowNegative={false}
          value={qty}
          onChange={(next) => set({ qty: next })}
        />
      </td>
      {prices.map((price, slot) => (
        <td key={slotLetter(slot)} className="num bid-price">
          <NumberInput
            label={`${slotLetter(slot)} 家单价`}
            allowNegative={false}
            value={price}
            onChange={(next) => edit(({ rows }) => ({ rows: changePrice(rows, key, slot, next) }))}
          />
          <small>{formatMoney(rowAmount(row, slot))}</small>
        </td>
      ))}
      <RemoveCell onRemove={() => edit(({ rows }) => ({ rows: removeRow(rows, key) }))} />
    </tr>
  );
});
