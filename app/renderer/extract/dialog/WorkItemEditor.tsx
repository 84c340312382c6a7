/*
 * Edits one line of the order under review. The inputs are controlled: what is typed goes as a
 * step through `alter` to `edit`, which applies it to the row with this id, and the changed row
 * comes back as a prop. Copying and removing touch the list of rows and therefore go through
 * `change`. Marks, amount and source texts are worked out anew on each render, so they cannot lag
 * behind the row.
 */
import type { ReactNode } from "react";
import { formatFixed } from "../../core/basics/numbers";
import { AmountInput } from "../../ui/AmountInput";
import { Button } from "../../ui/Button";
import { Field } from "../../ui/Field";
import { Icon } from "../../ui/icons/Icon";
import { Tag } from "../../ui/Tag";
import { PRODUCT_GROUPS, productGroupOf } from "../items/productGroups";
import { FIELD_SOURCE_LABELS, type ProductChoice } from "../items/workItem";
import { REVIEW_CONFIDENCE_MIN } from "../limits";
import {
  askForPriceEntry,
  chooseGroup,
  chooseProduct,
  leavePriceOpen,
  settleRow,
  takeSimilarPrice,
  typePrice,
  typeText,
} from "../review/editRow";
import { copyRow, isCopy, removeRow } from "../review/review";
import { rowAmountCents } from "../review/reviewRows";
import type { WorkItemRow } from "../review/reviewState";
import { FileUses } from "./FileUses";
import { marksOf } from "./rowMarks";
import type { Reviewing } from "./useReview";

interface WorkItemEditorProps {
  row: WorkItemRow;
  /**
   * Counts from zero; the texts show it plus one.
   */
  index: number;
  reviewing: Reviewing;
}

/** One line with everything that is known of it. */
export function WorkItemEditor({ row, index, reviewing }: WorkItemEditorProps) {
  const { input, check, change, edit } = reviewing;
  // With no files the part that assigns them to this line is left out.
  const { files } = input.result;
  // Begins the accessible name of the inputs, as the same labels recur in every line: index 0
  // gives 第 1 行.
  const line = `第 ${index + 1} 行`;
  // A step receives the row as it stands when it is applied. Build the new row from that argument
  // and not from `row`, or an edit made in between is lost.
  const alter = (step: (row: WorkItemRow) => WorkItemRow) => edit(row.id, step);
  // Strictly below: a row exactly at the minimum is not doubted.
  const isDoubted = row.confidence < REVIEW_CONFIDENCE_MIN;
  // These are class names as well as findings. The sign-off looks for `lack` to scroll to the
  // first gap.
  const marks = marksOf(row, check);
  // Feeds both the select and the template line at the bottom, so the two agree.
  const group = productGroupOf(row.groupKey);
  const { name, spec, qty, price } = row.fieldSources;
  // The keys are printed as they are, in this order, each followed by the label of its source.
  const sources = { 名称: name, 规格: spec, 数量: qty, 单价: price };
  const sourceTexts = Object.entries(sources).map(([field, source]) => `${field} ${FIELD_SOURCE_LABELS[source]}`);

  // React lets blur bubble, so one handler on the cells serves all the inputs in them. It compares
  // by identity: `settleRow` has to return the same object when there is nothing to settle, or
  // merely leaving a field would count as a change. In the product select, an extra option stands
  // for a chosen product that is not among the candidates; without it the select would have no
  // option for its value.
  return (
    <section className={isDoubted ? "item doubt" : "item"} role="group" aria-label={`第 ${index + 1} 个工作项`}>
      <header>
        {isDoubted && <Icon name="warn" size={15} />}
        <b>{`工作项 ${index + 1}`}</b>
        <small>{`来源：${FIELD_SOURCE_LABELS[row.source]}`}</small>
        {isDoubted && <Tag tone="warn">请核对</Tag>}
        <span className="spacer" />
        <Button small kind="ghost" icon="copy" onClick={() => change((state) => copyRow(state, row.id))}>
          复制为另一项
        </Button>
        {isCopy(input, row) && (
          <Button small kind="ghost" icon="trash" onClick={() => change((state) => removeRow(state, row.id))}>
            去掉这一项
          </Button>
        )}
      </header>
      <div className="cells" onBlur={() => settleRow(row) !== row && alter(settleRow)}>
        <Field label="货品分组">
          <select
            className="input"
            aria-label={`${line}货品分组`}
            value={group.key}
            onChange={({ target }) => alter((current) => chooseGroup(current, target.value))}
          >
            {PRODUCT_GROUPS.map(({ key, code, label }) => (
              <option key={key} value={key}>
                {`${code} ${label}`}
              </option>
            ))}
          </select>
        </Field>
        <Field label="货品 / 规则">
          <select
            className="input"
            aria-label={`${line}货品选择`}
            value={row.productId}
            onChange={({ target }) => alter((current) => chooseProduct(current, target.value))}
          >
            <option value="">待选 / 未匹配</option>
            {row.productCandidates.map((choice) => (
              <option key={choice.productId} value={choice.productId}>
                {choiceText(choice)}
              </option>
            ))}
            {row.productId && !row.productCandidates.some(({ productId }) => productId === row.productId) && (
              <option value={row.productId}>{`${row.name}（档案已匹配）`}</option>
            )}
          </select>
        </Field>
        <TextField field="name" label="项目" name={`${line}项目名称`} mark={marks.name} row={row} alter={alter} />
        <TextField field="spec" label="规格" name={`${line}规格`} mark={marks.spec} row={row} alter={alter} />
        <Field label="数量" className={marks.qty}>
          <AmountInput
            label={`${line}数量`}
            placeholder="数量"
            allowNegative={false}
            value={row.qty}
            onChange={(typed) => alter((current) => ({ ...current, qty: typed }))}
          />
        </Field>
        <TextField field="unit" label="单位" name={`${line}单位`} row={row} alter={alter} />
        <Field label="单价（元）" className={marks.price}>
          <AmountInput
            label={`${line}单价`}
            placeholder={row.priceStatus === "ok" ? "单价" : "待定价"}
            allowNegative={false}
            value={row.price}
            onChange={(typed) => alter((current) => typePrice(current, typed))}
          />
        </Field>
        <Field label="金额">
          <output className="num">{amountText(row)}</output>
        </Field>
        <TextField
          field="groupLabel"
          label="分组标签（可选）"
          name={`${line}分组标签`}
          placeholder="如 海报 / 标书A"
          row={row}
          alter={alter}
        />
      </div>
      {row.warnings.length > 0 && <Told>{row.warnings.join(" ")}</Told>}
      <p className="muted">
        {`字段来源：${sourceTexts.join(" · ")}`}
        {row.priceNote && `（${row.priceNote}）`}
      </p>
      {row.priceStatus !== "ok" && (
        <div className="ask" role="group" aria-label={`${line}缺价处理`}>
          <Icon name="warn" size={15} />
          <b>这一行没有价目，请三选一：</b>
          <Button small onClick={() => alter(askForPriceEntry)}>
            建价目
          </Button>
          <Button small onClick={() => alter(takeSimilarPrice)}>
            用相近价
          </Button>
          <Button small aria-pressed={row.priceStatus === "pending"} onClick={() => alter(leavePriceOpen)}>
            留空待定价
          </Button>
          {row.priceStatus === "pending" && (
            <label className="check">
              <input
                type="checkbox"
                aria-label={`${line}待定价确认`}
                checked={row.pendingConfirmed}
                onChange={({ target }) => alter((current) => ({ ...current, pendingConfirmed: target.checked }))}
              />
              我确认这一行待定价，先带入草稿
            </label>
          )}
        </div>
      )}
      {files.length > 0 && <FileUses row={row} line={line} files={files} alter={alter} />}
      <p className="muted">{`分组模板：${group.code} ${group.label} · ${group.formTemplate}`}</p>
    </section>
  );
}

const Told = ({ children }: { children: ReactNode }) => (
  <p className="line-warning">
    <Icon name="warn" size={15} />
    {children}
  </p>
);

/**
 * A card of spec 300g at 20 per 盒 reads 名片（300g） · ¥20/盒. An empty spec or unit takes its brackets
 * or slash with it.
 */
const choiceText = ({ name, spec, price, unit }: ProductChoice) =>
  `${name}${spec ? `（${spec}）` : ""} · ¥${price}${unit && `/${unit}`}`;

function amountText(row: WorkItemRow): string {
  // Comes first, so a line left open shows no amount even if one could be worked out.
  if (row.priceStatus === "pending") return "待定价";
  const cents = rowAmountCents(row);
  // Null means that no amount can be told yet, while zero is a real amount and is printed. 1250
  // cents are formatted from 12.5.
  return cents === null ? "待填写" : formatFixed(cents / 100);
}

interface TextFieldProps {
  /**
   * Limited to fields that are plain text in the row, since `row[field]` goes straight into the
   * input. Quantity and price have their own input and steps.
   */
  field: "name" | "spec" | "unit" | "groupLabel";
  label: string;
  /** For those who cannot see which line it belongs to. */
  name: string;
  placeholder?: string;
  /**
   * The class from `marksOf`; unit and group label have none.
   */
  mark?: string;
  row: WorkItemRow;
  alter: (step: (row: WorkItemRow) => WorkItemRow) => void;
}

/**
 * Each keystroke passes through `typeText`; settling waits for the blur handler around the cells.
 */
const TextField = ({ field, label, name, placeholder, mark, row, alter }: TextFieldProps) => (
  <Field label={label} className={mark}>
    <input
      className="input"
      aria-label={name}
      placeholder={placeholder}
      value={row[field]}
      onChange={({ target }) => alter((current) => typeText(current, field, target.value))}
    />
  </Field>
);
