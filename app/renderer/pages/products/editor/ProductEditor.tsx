/*
 * Edits one product in a form whose state lives in the `RecordEditor` that the caller passes in.
 * The groups of fields read `form` and report each change as a patch through `set`, so they hold
 * no values of their own. On saving, `finishProduct` turns the form into a record or a refusal,
 * and only a record goes on to `saveProduct`. Rights decide which fields appear: cost, profit and
 * commission each have their own.
 */
import { useState } from "react";
import type { Product } from "../../../core/records/product";
import { SaveDialog } from "../../../parts/SaveDialog";
import { type RecordEditor, useRecordSaving } from "../../../parts/useRecordEditor";
import { useApp } from "../../../state/useApp";
import { Field } from "../../../ui/Field";
import { Notice } from "../../../ui/Notice";
import { NumberField } from "../../../ui/NumberField";
import { SegmentedControl } from "../../../ui/SegmentedControl";
import { SensitiveValue } from "../../../ui/SensitiveValue";
import { SuggestInput } from "../../../ui/SuggestInput";
import { TextField } from "../../../ui/TextField";
import { listCategories, listUnits } from "../nameLists";
import { finishProduct, marginOf, marginRate, performancePreview } from "../productForm";

/**
 * The groups of fields get just these two, so they can change the form but neither close nor save
 * the editor.
 */
type FormProps = Pick<RecordEditor<Product>, "form" | "set">;

/** One product with its prices and what its sale earns the staff. */
export function ProductEditor({ editor }: { editor: RecordEditor<Product> }) {
  const { products, can, saveProduct } = useApp();
  const { form, stored, set } = editor;
  const { saving, saveRecord } = useRecordSaving(editor);
  // State without a setter keeps the code with which a new product's form opened, while
  // `form.code` follows the typing. It is fresh for each opening because the page gives the editor
  // a new key; without that, a second new product would be finished with the first one's number.
  const [proposed] = useState(stored ? undefined : form.code);

  const save = async () => {
    const finished = finishProduct(form, products, proposed);
    // A refusal ends the save here, before the form or the shop has changed.
    if ("refusal" in finished) return saving.refuse(finished.refusal);
    const { product } = finished;
    // Finishing may settle on another code than the one typed, so the form takes it over before
    // the write starts and the field agrees with the record.
    set({ code: product.code });
    // `stored` is undefined for a new product; for an existing one it is the record as it was when
    // the editor opened.
    await saveRecord(() => saveProduct(product, stored), `货品「${product.name}」已保存`);
  };

  return (
    <SaveDialog
      title={stored ? "编辑货品" : "新增货品"}
      onClose={editor.close}
      saveText="保存货品"
      saving={saving}
      onSave={save}
    >
      <div className="editor">
        {form.builtin && (
          <div className="whole">
            <Notice icon="lock">
              这是出厂默认价目：<b>分组与名称不可修改</b>，可以改单价 / 成本 / 库存， 也可以停用或启用，但不能删除。
            </Notice>
          </div>
        )}
        <NameFields form={form} set={set} />
        <PriceFields form={form} set={set} />
        <hr />
        {can("viewPerformance") && <PerformanceFields form={form} set={set} />}
        <label className="check whole">
          <input type="checkbox" checked={form.active} onChange={(event) => set({ active: event.target.checked })} />
          启用该货品（停用后开单时不可选择）
        </label>
        <TextField className="whole" label="备注" rows={2} value={form.remark} onChange={(remark) => set({ remark })} />
      </div>
    </SaveDialog>
  );
}

/**
 * A built-in product has name and category locked, matching the import, which keeps the same two.
 * The focus isn't sent to the name then, since a disabled input can't take it.
 */
function NameFields({ form, set }: FormProps) {
  const { products, settings } = useApp();
  return (
    <>
      <TextField label="货品编号" digits value={form.code} onChange={(code) => set({ code })} />
      <TextField
        className="w4"
        label="货品名称"
        field="products-name"
        placeholder="如：黑白复印 A4 单面"
        autoFocus={!form.builtin}
        disabled={form.builtin}
        value={form.name}
        onChange={(name) => set({ name })}
      />
      <Field label="分类">
        {form.builtin ? (
          <input type="text" className="input" disabled value={form.category} />
        ) : (
          <ComboInput
            label="分类"
            placeholder="从下拉选，或直接输入新分组"
            value={form.category}
            options={() => listCategories(products, settings)}
            onChange={(category) => set({ category })}
          />
        )}
      </Field>
      <TextField
        label="规格 / 描述"
        placeholder="如：70g 双胶纸 / 覆膜"
        value={form.spec}
        onChange={(spec) => set({ spec })}
      />
      <Field className="w1" label="计量单位">
        <ComboInput
          label="计量单位"
          placeholder="从下拉选，或直接输入新单位"
          value={form.unit}
          options={() => listUnits(products, settings)}
          onChange={(unit) => set({ unit })}
        />
      </Field>
      <NumberField
        className="w1"
        label="库存数量"
        hint="开单时不扣"
        decimals={0}
        value={form.stock}
        onChange={(stock) => set({ stock })}
      />
    </>
  );
}

interface ComboInputProps {
  label: string;
  placeholder: string;
  value: string;
  /**
   * A function, so that the names are gathered from products and settings when `SuggestInput` asks
   * for suggestions rather than whenever the form renders.
   */
  options: () => readonly string[];
  onChange: (text: string) => void;
}

/** Any name may be typed; the shop's own are offered. */
const ComboInput = ({ options, ...input }: ComboInputProps) => (
  <SuggestInput
    {...input}
    toggleLabel="展开候选"
    emptyText="还没有候选，直接输入新值即可"
    suggest={() => options().map((name) => ({ name }))}
    shape={{ width: 170 }}
  />
);

function PriceFields({ form, set }: FormProps) {
  const { can } = useApp();
  // Undefined means that there is no rate to show, and the amount stands alone. The check below
  // compares with undefined because a rate of 0 is a real result and must appear.
  const rate = marginRate(form);
  return (
    <>
      {can("viewCost") && (
        <NumberField
          label="成本单价（进货成本）"
          hint="用于计算毛利与进货参考"
          value={form.cost}
          onChange={(cost) => set({ cost })}
        />
      )}
      <NumberField
        label="显示价格（对外售价）"
        hint="开单时自动带出的实价"
        field="products-price"
        value={form.price}
        onChange={(price) => set({ price })}
      />
      {can("viewProfit") && (
        <Field label="毛利 / 毛利率">
          <output>
            <SensitiveValue value={marginOf(form)} />
            &nbsp;元
            {rate !== undefined && (
              <>
                &nbsp;·&nbsp;
                <SensitiveValue value={rate} kind="percent" digits={1} />
              </>
            )}
          </output>
        </Field>
      )}
    </>
  );
}

/**
 * `as const` keeps the values as literals, so the choice can be put into `perfType` without a
 * cast.
 */
const PERFORMANCE_KINDS = [
  { value: "none", label: "不计绩效" },
  { value: "fixed", label: "按数量固定金额" },
  { value: "rate", label: "按金额比例提成" },
] as const;

function PerformanceFields({ form, set }: FormProps) {
  // `perfValue` is one number with two meanings: 5 is 5% of the amount under "rate", but 5 yuan
  // for each unit under "fixed". Changing the kind sets `perfType` alone, so the number stays and
  // the label has to tell how it is read now.
  const valueLabel = form.perfType === "rate" ? "提成比例（%）" : `每 ${form.unit} 绩效金额（元）`;
  return (
    <>
      <Field className="whole" label="员工绩效计算方式" hint="开单后按此规则自动计算经手人的绩效金额">
        <SegmentedControl
          value={form.perfType}
          options={PERFORMANCE_KINDS}
          onChange={(perfType) => set({ perfType })}
        />
      </Field>
      {form.perfType !== "none" && (
        <>
          <NumberField label={valueLabel} value={form.perfValue} onChange={(perfValue) => set({ perfValue })} />
          <Field className="w4" label="绩效预览" hint={form.perfType === "rate" ? "按折扣前的明细金额算" : undefined}>
            <output>{performancePreview(form)}</output>
          </Field>
        </>
      )}
    </>
  );
}
