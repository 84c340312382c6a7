import { useMemo, useState } from "react";
import { SaveDialog } from "../../../parts/SaveDialog";
import { useSaving } from "../../../parts/useSaving";
import { RefusedChange } from "../../../state/refusedChange";
import { useApp } from "../../../state/useApp";
import { ConfirmDialog } from "../../../ui/ConfirmDialog";
import {
  addTyped,
  countNames,
  listCategories,
  listUnits,
  type NameColumn,
  type NameKind,
  renameInProducts,
} from "../nameLists";
import { NameList } from "./NameList";
import "./names.css";

/** The field of a product that holds such a name, as the user calls it. */
const FIELD_NAMES: Record<NameKind, { short: string; long: string }> = {
  category: { short: "分组", long: "分组" },
  unit: { short: "单位", long: "计量单位" },
};

/** Products that would get another name, until the user has decided. */
interface Question {
  kind: NameKind;
  from: string;
  to: string;
  count: number;
  answer: (isDone: boolean) => void;
}

/** The names of categories and units: their order, which ones are offered, and what they are called. */
export function CategoryUnitManager({ onClose }: { onClose: () => void }) {
  const { products, settings, updateSettings, toast } = useApp();
  const [category, setCategory] = useState<NameColumn>(() => ({
    names: listCategories(products, settings),
    hidden: settings.hiddenCategories ?? [],
  }));
  const [unit, setUnit] = useState<NameColumn>(() => ({
    names: listUnits(products, settings),
    hidden: settings.hiddenUnits ?? [],
  }));
  const [typed, setTyped] = useState({ category: "", unit: "" });
  const categoryCounts = useMemo(() => countNames(products, "category"), [products]);
  const unitCounts = useMemo(() => countNames(products, "unit"), [products]);
  const [question, setQuestion] = useState<Question | null>(null);
  const saving = useSaving();

  /** Whether the products carry the new name now. */
  const rename = (kind: NameKind, from: string, to: string) => {
    const count = (kind === "category" ? categoryCounts : unitCounts).get(from) ?? 0;
    if (count === 0) return Promise.resolve(true);
    return new Promise<boolean>((answer) => setQuestion({ kind, from, to, count, answer }));
  };
  const answer = (isDone: boolean) => {
    question?.answer(isDone);
    setQuestion(null);
  };

  const save = async () => {
    // A name that was typed is meant, also without Enter.
    const [categories, units] = [addTyped(category, typed.category), addTyped(unit, typed.unit)];
    const isSaved = await saving.save(() =>
      updateSettings({
        productCategoryOrder: [...categories.names],
        productUnitOrder: [...units.names],
        hiddenCategories: [...categories.hidden],
        hiddenUnits: [...units.hidden],
      }),
    );
    if (!isSaved) return;
    toast("分组与单位已保存");
    onClose();
  };

  return (
    <>
      <SaveDialog
        title="管理分组与单位"
        size="manage"
        onClose={onClose}
        footNote={<small className="muted">排序只对这台电脑生效；新填的名称保存后会自动出现在下拉里。</small>}
        saving={saving}
        onSave={save}
      >
        <div className="product-names">
          <NameList
            kind="category"
            column={category}
            counts={categoryCounts}
            onChange={setCategory}
            typed={typed.category}
            onType={(category) => setTyped((old) => ({ ...old, category }))}
            onRename={rename}
          />
          <NameList
            kind="unit"
            column={unit}
            counts={unitCounts}
            onChange={setUnit}
            typed={typed.unit}
            onType={(unit) => setTyped((old) => ({ ...old, unit }))}
            onRename={rename}
          />
        </div>
      </SaveDialog>
      {question && <RenameQuestion {...question} answer={answer} />}
    </>
  );
}

function RenameQuestion({ kind, from, to, count, answer }: Question) {
  const { products, bulkSaveProducts, toast } = useApp();
  const { short, long } = FIELD_NAMES[kind];
  const write = async () => {
    try {
      await bulkSaveProducts(renameInProducts(products, kind, from, to), products);
    } catch (error) {
      if (!(error instanceof RefusedChange)) toast("改不了：写入失败，请稍后再试", "error");
      return answer(false);
    }
    toast(`已把 ${count} 个货品的${short}改成「${to}」`);
    answer(true);
  };
  return (
    <ConfirmDialog
      title={`改${short}名`}
      message={
        <>
          有 {count} 个货品在使用「{from}」。
          <br />
          确认后会把它们的{long}统一改成「{to}」，账单里已开出的单据不受影响。
        </>
      }
      confirmText="确认改名"
      onConfirm={write}
      onCancel={() => answer(false)}
    />
  );
}
